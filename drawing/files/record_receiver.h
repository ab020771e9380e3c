// Receives records for a document. Creates pages, layers, styles and objects from them, or applies them to existing
// objects. To be used on the document's thread while its views can't read it.
#pragma once

#include <optional>
#include <unordered_set>
#include <vector>

#include "drawing/document/document.h"
#include "drawing/document/transport_record.h"

// Options of an import, for SetImportOption.
namespace ImportOption {
enum : int {
    selectInserted = 1,
    deselectAll = 2, // takes effect immediately
    layers = 3,      // uses or creates the layers that the records name; else all visible objects get into one layer
    wantedPageIsNew = 4,
    guidelines = 5,
    allPages = 6, // adds all pages to the document
    wantedPage = 7,
    position = 8, // const POINT*: the objects here are changed by records that change objects
    hitParameter = 9,
    settings = 10, // including palettes
    progress = 11, // IVnxProgress*: after it is cancelled, no more objects are accepted
};
}

struct tagIMPORTCONTEXT {
    int page = 1;      // current target
    int pagesRead = 0; // including the master page
    int wantedPage = 0;
    int layer = 0;
    intptr_t owner = 0;
    std::optional<POINT> position;
    IVnxProgress* progress = nullptr;
    int hitParameter = 0;
    bool selects = false, usesLayers = true, wantedPageIsNew = true, takesGuidelines = false, takesAllPages = false,
         takesSettings = false;
    bool isHidden = false; // the current layer of the stream, whose objects would become visible in another one
    std::optional<tagVNXDOCSETTINGS> settings; // applied at the end

    std::vector<int32_t> styles;            // the import owns one use of each
    std::vector<tagOBJECTDATA> containers;  // not yet closed; the innermost is the last one
    std::unordered_set<int> pageLayers;     // layers used by the current page of the stream
    std::vector<Holder<CStdNode>> inserted; // excluding members of groups

    bool wantsPage() const { return takesAllPages || pagesRead == wantedPage; }
    bool wantsObjects() const { return wantsPage() && !isHidden; }
};

class CDocRecordSink final : public DocumentMember<IVnxRecordSink> {
public:
    explicit CDocRecordSink(CDocUnknown& document)
        : DocumentMember(document)
        , document(document) {}

    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t flags, void* context) override;
    HRESULT BeginImport(void** context, intptr_t owner) override;
    HRESULT EndImport(void* context) override;
    HRESULT SetImportOption(void* context, int option, intptr_t value) override;

private:
    using Record = tagVNXTRANSPORTHEADER;
    using Import = tagIMPORTCONTEXT;
    HRESULT handle(Record& record, uint32_t flags, Import& import);
    HRESULT applyToSelection(const Record& record);
    HRESULT applyAtPosition(Record& record, uint32_t flags, const Import& import);

    HRESULT addStyle(const CLSID& id, Record& record, Import& import);
    HRESULT beginPage(const Record& record, Import& import);
    HRESULT endPage(Import& import);
    HRESULT beginLayer(const Record& record, Import& import);
    HRESULT addPalette(const Record& record);

    HRESULT insert(const CLSID& id, const Record& record, Import& import, tagOBJECTDATA& inserted);
    HRESULT addObject(const CLSID& id, const Record& record, uint32_t flags, Import& import);
    HRESULT beginContainer(const CLSID& id, const Record& record, Import& import);
    HRESULT endContainer(const Record& record, uint32_t flags, Import& import);
    void finishContainer(const tagOBJECTDATA& container, uint32_t flags, Import& import);
    void select(const tagOBJECTDATA& object, uint32_t flags, const Import& import);

    CDocUnknown& document;
};

// Converts a record with a metafile into records of objects, and passes them to the sink. Implemented by the renderer
// in a higher folder; if null, metafiles can't be imported.
using ImportMetafile = HRESULT (*)(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags,
                                   void* context);
inline ImportMetafile importMetafile = nullptr;
