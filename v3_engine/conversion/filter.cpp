// How the drawing library opens and imports drawings of the earlier version.
#include <algorithm>
#include <memory>

#include "common/drawing/files.h"
#include "drawing/document/document_filter.h"
#include "drawing/files/native_file.h"
#include "drawing/files/record_target.h"
#include "platform/base/exported.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/objects/component.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/conversion/document_conversion.h"
#include "v3_engine/document/document_file.h"

namespace {
// What lives from Open() to Close() behind the `void*` context: made and filled by Open(), read by
// each import, deleted by Close().
struct Opened {
    CV3DocData document;
    Holder<IVnxProgress> progress; // may be null
    intptr_t importChoice = 0;

    // Without a progress display the work can't be cancelled, so the answer is always to go on.
    bool tell(float done) const { return !progress || progress->SetPos(&done, nullptr) != IVnxProgress::cancelled; }
};

HRESULT read(const std::string& path, Opened& opened) {
    constexpr const char* endings[] = {".kmf", ".kcl", version3Backup};
    // Files with other endings are turned down by name alone, before anything is opened.
    if (std::ranges::none_of(endings, [&](const char* ending) { return path::hasExtension(path, ending); }))
        return E_FAIL;
    Holder<IStorage> file;
    // Others may still read the file meanwhile, but a program that has it open for writing makes
    // this fail.
    HRESULT result = StgOpenStorage(path, STGM_READ | STGM_SHARE_DENY_WRITE, file.out());
    if (FAILED(result)) return result;
    ArchiveContext context;
    bool isCancelled = false;
    // Notes the cancellation as well as returning it, since the error that readDocument() gives
    // for a stopped reading needn't be E_ABORT. The last line uses the note to report it as such.
    context.progress = [&](double done) { return !(isCancelled = !opened.tell(float(done))); };
    result = readDocument(*file, context, opened.document);
    return isCancelled ? E_ABORT : result;
}

// Conversion doesn't change the document, so it can be imported repeatedly.
class CV3Filter final : public Component<IVnxDocFilter> {
public:
    // The context is written only on success. After an error the unique_ptr frees what was read,
    // and there is nothing to close.
    HRESULT Open(IVnxDocumentFile* host, IVnxProgress* progress, const CSourceRef* source, intptr_t, uint32_t* flags,
                 void** context) override {
        if (!host || !source || !flags || !context || source->kind != CSourceRef::file) return E_INVALIDARG;
        return exported(
            [&] {
                auto opened = std::make_unique<Opened>();
                opened->progress = progress;
                if (progress) {
                    // The shares of the two phases. Each phase reports from 0 to 1 through
                    // Opened::tell(), so NextPhase() has to come between them.
                    constexpr float readingAndConversion[] = {0.2f, 0.8f};
                    progress->SetPhases(2, readingAndConversion, false);
                    progress->Show(true);
                }
                const HRESULT result = read(source->path, *opened);
                if (FAILED(result)) return result;
                // From the next line on the caller owns the opened drawing and must give it back
                // to Close().
                if (progress) progress->NextPhase();
                *context = opened.release();
                return S_OK;
            },
            E_OUTOFMEMORY);
    }
    HRESULT Prepare(intptr_t, uint32_t* flags, void* context) override {
        return flags && context ? S_OK : E_INVALIDARG;
    }
    // Always 2 pages, since an import into a drawing only takes the first one.
    HRESULT GetDocumentInfo(int* pages, int* hasPages, int* unitsPerInch, uint32_t* flags, void* context) override {
        if (!flags || !context) return E_INVALIDARG;
        if (pages) *pages = importablePages;
        if (hasPages) *hasPages = true;
        // A unit is thus a thousandth of a millimetre, as an inch has 25.4 mm.
        if (unitsPerInch) *unitsPerInch = 25400;
        return S_OK;
    }
    HRESULT GetPageInfo(int page, int* a, int* b, int* c, uint32_t* flags, void* context) override {
        // Pages count from 0 here, so 0 and 1 are accepted.
        if (!flags || !context || page < 0 || page >= importablePages) return E_INVALIDARG;
        for (int* out : {a, b, c})
            if (out) *out = 0;
        return S_OK;
    }
    HRESULT SetOption(int id, intptr_t value, uint32_t*, void* context) override {
        // Tested before the context, so an unknown option gives S_FALSE even without one. A known
        // option is kept and applies to later imports.
        if (id != importChoice) return S_FALSE;
        if (!context) return E_INVALIDARG;
        static_cast<Opened*>(context)->importChoice = value;
        return S_OK;
    }

    HRESULT ImportPage(IVnxDocumentFile* host, CRecordTarget* target, const RECT* position, const tagVNXOPENRECORD*,
                       const POINT*, uint32_t* flags, void* context) override {
        if (!host || !position || !flags || !context) return E_INVALIDARG;
        const Opened& opened = *static_cast<const Opened*>(context);
        // A position counts only if all four sides are negative and no whole document is wanted.
        // {-10, -20, -1, -1} passes on (-10, -20), which moves the drawing by 10 and 20; {-10, 5,
        // -1, -1} leaves it in place.
        const bool isPlaced = !(*flags & tagVNXOPENRECORD::wholeDocument) && position->left < 0 && position->top < 0 &&
                              position->right < 0 && position->bottom < 0;
        return exported(
            [&] {
                // Styles are referred to by the ids that the receiver returned.
                host->SetTargetOption(target, CRecordTarget::dropMap, 0);
                // New for each import, because it remembers the ids of styles already sent, and
                // those mean nothing to the next receiver.
                V3Conversion conversion(*host, target);
                conversion.ungroups = opened.importChoice != 0;
                return sendDocument(opened.document, conversion,
                                    isPlaced ? POINT{position->left, position->top} : POINT(),
                                    [&](float done) { return opened.tell(done); });
            },
            E_OUTOFMEMORY);
    }
    // Ends the life of the context; the caller must not pass it to any method afterwards.
    HRESULT Close(uint32_t* flags, void* context) override {
        if (!flags || !context) return E_INVALIDARG;
        delete static_cast<Opened*>(context);
        return S_OK;
    }

private:
    static constexpr int importablePages = 2; // including the master page
};

// Ties the class id to a function that makes a new filter for each request, which is how
// DllGetClassObject() finds it.
const EngineClass filters(CLSID_VnxVersion3Filter, []() -> IUnknown* { return new CV3Filter; });
} // namespace
