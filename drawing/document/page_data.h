// A page with its layers and guidelines, and the number of users that show it.
#pragma once

#include "drawing/document/layer_data.h"

class IVnxMapper;

#pragma GCC visibility push(default)

struct tagVNXTRANSPORTHEADER;

// Format of files.
struct tagVNXPAGESETTINGS {
    uint32_t flags = 0;
    RECT rect;
};
static_assert(sizeof(tagVNXPAGESETTINGS) == 20);

class CPageData final : public CObjBase {
public:
    CStdServer* layers() const { return layerList.get(); }
    CStdServer* guidelines() const { return guidelineList.get(); }
    CStdNode* layer(int index) const { return index < 0 ? nullptr : layerList->GetNode(uint32_t(index)); }

    HRESULT AddGuidelinesFromRecord(const tagVNXTRANSPORTHEADER& record); // E_INVALIDARG: the record is damaged
    CStdNode* AddGuideline(int position, bool horizontal);
    CStdNode* AddGuideline(int position, int from, int to, bool horizontal); // bounded
    void EnsureMarginGuidelines();                                           // adds the first four if they don't exist
    void DeleteGuideline(CStdNode* node);
    // Excluding bounded ones; the first one if several are equally near.
    CStdNode* FindNearestGuideline(POINT point, int tolerance) const;
    // The range is in pixels of the mapper's view. `distances` contains the best ones so far. Returns true if a
    // guideline is nearer than these.
    bool SnapPointToGuidelines(IVnxMapper* mapper, POINT point, POINT* snapped, POINT* distances, int range) const;

    // Calls are counted. The first activation and the last deactivation are passed to the objects, until one of them
    // fails.
    HRESULT Activate();
    HRESULT Deactivate();
    HRESULT OfferActivation(CCustomObject* object) const; // for an object that was added while the page is shown

    HRESULT WriteBeginRecord(IVnxRecordSink* sink, void* context) const;
    HRESULT WriteGuidelines(IVnxRecordSink* sink, void* context) const; // writes nothing if there are none

    tagVNXPAGESETTINGS settings;

private:
    const Holder<CStdServer> layerList = Holder<CStdServer>::take(new CStdServer);
    const Holder<CStdServer> guidelineList = Holder<CStdServer>::take(new CStdServer);
    int activations = 0;
};

inline CPageData* pageOf(const CStdNode* node) { return node ? static_cast<CPageData*>(node->data()) : nullptr; }

#pragma GCC visibility pop
