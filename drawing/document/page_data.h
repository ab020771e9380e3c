// A page: its layers, its guidelines, and how many users show it.
#pragma once

#include "drawing/document/layer_data.h"

class IVnxMapper;

#pragma GCC visibility push(default)

struct tagVNXTRANSPORTHEADER;

// As it stands in files.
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

    HRESULT AddGuidelinesFromRecord(const tagVNXTRANSPORTHEADER& record); // E_INVALIDARG: it is damaged
    CStdNode* AddGuideline(int position, bool horizontal);
    CStdNode* AddGuideline(int position, int from, int to, bool horizontal); // bounded
    void EnsureMarginGuidelines();                                           // the first four, when there are none yet
    void DeleteGuideline(CStdNode* node);
    CStdNode* FindNearestGuideline(POINT point, int tolerance) const; // unbounded ones; the first of equal ones
    // The range is in pixels of the mapper's view. The distances are the best so far; true when a guideline is nearer.
    bool SnapPointToGuidelines(IVnxMapper* mapper, POINT point, POINT* snapped, POINT* distances, int range) const;

    // Counted. The objects hear of the first and the last one; the first that fails ends the walk.
    HRESULT Activate();
    HRESULT Deactivate();
    HRESULT OfferActivation(CCustomObject* object) const; // that came while the page is shown

    HRESULT WriteBeginRecord(IVnxRecordSink* sink, void* context) const;
    HRESULT WriteGuidelines(IVnxRecordSink* sink, void* context) const; // nothing when there are none

    tagVNXPAGESETTINGS settings;

private:
    const Holder<CStdServer> layerList = Holder<CStdServer>::take(new CStdServer);
    const Holder<CStdServer> guidelineList = Holder<CStdServer>::take(new CStdServer);
    int activations = 0;
};

inline CPageData* pageOf(const CStdNode* node) { return node ? static_cast<CPageData*>(node->data()) : nullptr; }

#pragma GCC visibility pop
