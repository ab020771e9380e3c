// Adds and deletes pages. Page 0 is the master page, which can't be deleted.
#include "KVect5Res_documents_ids.h"
#include "drawing/document/document.h"
#include "drawing/document/transport_record.h"
#include "platform/base/exported.h"

// While there is no document data this returns -1, so that callers can tell this state from a
// count. The master page isn't counted: a document with pages 0, 1 and 2 gives 2.
int XVnxDocument::GetPageCount() { return document.data() ? document.data()->GetPageCount() : -1; }

// The new page follows page `after`, which must exist. The modified flag is set only once the page
// is there, so a refused call leaves it alone.
HRESULT XVnxDocument::AddPage(int after) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            CStdNode* page = document.data()->GetPage(after);
            if (!page) return E_INVALIDARG;
            if (!document.data()->AddPage(page, true)) return E_OUTOFMEMORY;
            document.markModified();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

// Unlike AddPage(), this accepts -1 for `after`, and then passes on no node to insert behind.
HRESULT XVnxDocument::InsertPageFromRecord(int after, int* index, const tagVNXTRANSPORTHEADER* record) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            CStdNode* place = document.data()->GetPage(after);
            tagVNXPAGESETTINGS settings;
            // The record is decoded before a page is added, so that an unreadable one is refused
            // while the document is still unchanged.
            if (!record || (!place && after != -1) || !readRecord(*record, sizeof *record, settings))
                return E_INVALIDARG;
            CStdNode* page = document.data()->AddPage(place, true);
            if (!page) return E_OUTOFMEMORY;
            pageOf(page)->settings = settings;
            // Callers learn the number of the new page from this: `after` = 1 gives 2, and -1
            // gives 0.
            if (index) *index = after + 1;
            document.markModified();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT XVnxDocument::AddPageGuidelines(int page, const tagVNXTRANSPORTHEADER* record) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            CPageData* data = pageOf(document.data()->GetPage(page));
            if (!data || !record) return E_INVALIDARG;
            // Held until the guidelines have been added, since the lock lives to the end of the
            // function.
            const DatabaseLock lock(*document.views());
            return data->AddGuidelinesFromRecord(*record);
        },
        E_OUTOFMEMORY);
}

// Shared by DeletePage() and RemovePage(). A page that doesn't exist gives E_INVALIDARG, while one
// that exists but has to stay, such as the only page besides the master page, gives E_FAIL.
HRESULT XVnxDocument::canRemovePage(int page) const {
    if (!document.data()) return E_UNEXPECTED;
    if (!document.data()->GetPage(page)) return E_INVALIDARG;
    return page == 0 || document.data()->GetPageCount() <= 1 ? E_FAIL : S_OK;
}

HRESULT XVnxDocument::DeletePage(int page) {
    if (const HRESULT result = canRemovePage(page); FAILED(result)) return result;
    // The step is opened after the check, so a refused deletion doesn't begin one.
    const UndoStep step(&document, KVect5Res_ids::DeletePageStep);
    // While undo is tracking, the deletion is left to the undo record. Otherwise the page is taken
    // out below and its record is freed at once, as nobody could restore it.
    if (KmfUndoIsTracking(&document)) return KmfUndoRecord_AddDelPage(&document, uint32_t(page), false);
    PageRemoval* removal = nullptr;
    const HRESULT result = RemovePage(page, &removal);
    return FAILED(result) ? result : FreePageRecord(removal);
}

// On success the caller owns the record and must pass it to either RestorePage() or
// FreePageRecord(), not both.
HRESULT XVnxDocument::RemovePage(int page, PageRemoval** removal) {
    return exported(
        [&]() -> HRESULT {
            if (!document.data()) return E_UNEXPECTED;
            if (!removal) return E_INVALIDARG;
            *removal = nullptr;
            if (const HRESULT result = canRemovePage(page); FAILED(result)) return result;
            // Allocated before listeners are told and the page is taken out, so that a lack of
            // memory here changes nothing.
            auto removed = std::make_unique<PageRemoval>(page);
            // Listeners hear of the deletion twice: now, while the page can still be looked up,
            // and again when it has gone. The lock below covers just the removal and is released
            // before the second call.
            document.notify(CoreNotify::pagePreDelete, CoreNotify::Page(page));
            {
                const DatabaseLock lock(*document.views());
                removed->page = RemovedNode::take(document.data()->GetPage(page), nullptr);
            }
            document.markModified();
            document.notify(CoreNotify::pagePostDelete, CoreNotify::Page(page));
            *removal = removed.release();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT XVnxDocument::RestorePage(PageRemoval* removal) {
    return exported(
        [&]() -> HRESULT {
            if (!removal) return E_INVALIDARG;
            // The record is consumed from here on, even if restoring fails, so the caller mustn't
            // use or free it afterwards.
            const std::unique_ptr<PageRemoval> owned(removal);
            {
                const DatabaseLock lock(*document.views());
                removal->page.restore();
                // Layers may have been added or deleted since the page was removed.
                const CStdNode* page = removal->page.node.get();
                // The page at the front has no previous one, so the next page serves as the model
                // for its layers.
                const CStdNode* neighbour = page->previous() ? page->previous() : page->next();
                if (neighbour) document.data()->MatchLayers(*pageOf(page), *pageOf(neighbour));
            }
            document.markModified();
            // The number is looked up again because pages may have come or gone since the removal.
            document.notify(CoreNotify::pagePostAdd,
                            CoreNotify::Page(int(document.data()->GetPageNum(removal->page.node.get()))));
            return S_OK;
        },
        E_OUTOFMEMORY);
}

// For removals that won't be restored. RestorePage() has already deleted the records that were
// given to it.
HRESULT XVnxDocument::FreePageRecord(PageRemoval* removal) {
    if (!removal) return E_INVALIDARG;
    delete removal;
    return S_OK;
}
