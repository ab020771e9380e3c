// The document's end of a stream of records. It makes pages, layers, styles and objects of them, or lets objects that
// are there take them. On the document's thread, with its views kept away.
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
    deselectAll = 2, // at once
    layers = 3,      // finds or makes the layers that the records name; else all goes to one
    wantedPageIsNew = 4,
    guidelines = 5,
    allPages = 6, // each becomes a page of the document
    wantedPage = 7,
    position = 8, // const POINT*: where records that change objects find them
    hitParameter = 9,
    settings = 10, // and palettes
    progress = 11, // IVnxProgress*: once it is cancelled, no further object comes
};
}

struct tagIMPORTCONTEXT {
    int page = 1;      // where things go now
    int pagesRead = 0; // with the master page
    int wantedPage = 0;
    int layer = 0;
    intptr_t owner = 0;
    std::optional<POINT> position;
    IVnxProgress* progress = nullptr;
    int hitParameter = 0;
    bool selects = false, usesLayers = true, wantedPageIsNew = true, takesGuidelines = false, takesAllPages = false,
         takesSettings = false;
    std::optional<tagVNXDOCSETTINGS> settings; // they apply when everything is there

    std::vector<int32_t> styles;            // one use of each is the import's
    std::vector<tagOBJECTDATA> containers;  // begun, the innermost last
    std::unordered_set<int> pageLayers;     // that the current page of the stream has named
    std::vector<Holder<CStdNode>> inserted; // objects that lie in no group

    bool wantsPage() const { return takesAllPages || pagesRead == wantedPage; }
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

// Turns a record with a metafile into others, which it puts into the sink. The renderer stands above this folder;
// without it there are no such pictures.
using ImportMetafile = HRESULT (*)(const tagVNXTRANSPORTHEADER& record, IVnxRecordSink& sink, uint32_t flags,
                                   void* context);
inline ImportMetafile importMetafile = nullptr;
