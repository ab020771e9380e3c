/*
 * Gives callers access to the guidelines of a page through a cursor, and switches pages on and
 * off. A cursor is opened for one page, passed to the calls that list, add, change, delete or find
 * guidelines, and freed by closing it. Edits notify the document's listeners and mark the document
 * as modified. Page activation needs no cursor: it looks up the page by its number and forwards to
 * the page data.
 */
#include "drawing/document/document_members.h"

#include "drawing/document/document.h"
#include "drawing/document/guideline.h"
#include "drawing/document/notifications.h"
#include "drawing/services/node_calls.h"
#include "platform/base/exported.h"

// `pageNode` keeps a reference to the node from which `page` was obtained. `index` is the page
// number given at opening; it is passed on in the notifications.
struct GuidelineCursor {
    Holder<CStdNode> pageNode;
    CPageData* page;
    int index;
    Holder<CStdNode> current; // the node that NextGuideline() returns next
    // Rejects null and guidelines of other pages, before a change or deletion touches the node.
    bool has(const CStdNode* node) const { return node && node->server() == page->guidelines(); }
};

CGuidelines::CGuidelines(CDocUnknown& document)
    : DocumentMember(document)
    , document(document) {}

HRESULT CGuidelines::OpenPageCursor(int page, GuidelineCursor** cursor) {
    return exported(
        [&]() -> HRESULT {
            if (!cursor) return E_INVALIDARG;
            *cursor = nullptr;
            if (!document.data()) return E_UNEXPECTED;
            CStdNode* node = document.data()->GetPage(page);
            if (!node) return E_INVALIDARG;
            *cursor = new GuidelineCursor{node, pageOf(node), page, pageOf(node)->guidelines()->GetFirst()};
            return S_OK;
        },
        E_OUTOFMEMORY);
}
// Null is accepted, since delete ignores it.
HRESULT CGuidelines::CloseCursor(GuidelineCursor* cursor) {
    delete cursor;
    return S_OK;
}
HRESULT CGuidelines::ResetCursor(GuidelineCursor* cursor) {
    if (!cursor) return E_INVALIDARG;
    cursor->current = cursor->page->guidelines()->GetFirst();
    return S_OK;
}

HRESULT CGuidelines::NextGuideline(GuidelineCursor* cursor, CStdNode** node, int* horizontal, int* position) {
    if (!cursor) return E_INVALIDARG;
    CStdNode* next = cursor->current.get();
    // Bounded guidelines are not listed. With a bounded A followed by free B and C, the first call
    // returns B and leaves the cursor at C. At the end *node is null, and the other results stay
    // unchanged.
    while (next && guidelineOf(next)->bounded)
        next = next->next();
    cursor->current = next ? next->next() : nullptr;
    if (node) *node = next;
    return next ? GetGuideline(cursor, next, horizontal, position) : S_FALSE;
}

HRESULT CGuidelines::AddGuideline(GuidelineCursor* cursor, int horizontal, int position, CStdNode** node) {
    return exported(
        [&]() -> HRESULT {
            if (!cursor) return E_INVALIDARG;
            CStdNode* added = cursor->page->AddGuideline(position, horizontal != 0);
            if (node) *node = added;
            document.notify(CoreNotify::guidelinePostAdd, CoreNotify::Guideline(cursor->index, added));
            document.markModified();
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CGuidelines::DeleteGuideline(GuidelineCursor* cursor, CStdNode* node) {
    if (!cursor || !cursor->has(node)) return E_INVALIDARG;
    // Sent while the node is still in the list, so that receivers can read it.
    document.notify(CoreNotify::guidelinePreDelete, CoreNotify::Guideline(cursor->index, node));
    // If this guideline is the next one to be listed, the cursor steps past it; otherwise
    // NextGuideline() would continue from a removed node.
    if (cursor->current.get() == node) cursor->current = node->next();
    {
        const DatabaseLock lock(*document.views());
        cursor->page->DeleteGuideline(node);
    }
    // There is no notification after a guideline was deleted.
    document.views()->forEach([](IVnxView& view) { view.DrawDocument(nullptr); });
    document.markModified();
    return S_OK;
}

HRESULT CGuidelines::ChangeGuideline(GuidelineCursor* cursor, CStdNode* node, int horizontal, int position) {
    if (!cursor || !cursor->has(node)) return E_INVALIDARG;
    document.notify(CoreNotify::guidelinePreChange, CoreNotify::Guideline(cursor->index, node));
    CGuideLine& line = *guidelineOf(node);
    line.horizontal = horizontal != 0;
    line.position = position;
    // The old ends of a bounded line don't fit its new position, so both are reset.
    if (line.bounded) line.from = line.to = -1;
    document.notify(CoreNotify::guidelinePostChange, CoreNotify::Guideline(cursor->index, node));
    document.markModified();
    return S_OK;
}

// The cursor isn't used, and both results are optional.
HRESULT CGuidelines::GetGuideline(GuidelineCursor*, CStdNode* node, int* horizontal, int* position) {
    if (!node) return E_INVALIDARG;
    if (horizontal) *horizontal = guidelineOf(node)->horizontal;
    if (position) *position = guidelineOf(node)->position;
    return S_OK;
}

HRESULT CGuidelines::FindGuideline(GuidelineCursor* cursor, const POINT* point, int tolerance, CStdNode** node) {
    if (!cursor || !point || !node) return E_INVALIDARG;
    *node = cursor->page->FindNearestGuideline(*point, tolerance);
    // If no guideline is found within the tolerance, *node is null and the result is S_FALSE.
    return *node ? S_OK : S_FALSE;
}

CPageActivation::CPageActivation(CDocUnknown& document)
    : DocumentMember(document)
    , document(document) {}

HRESULT CPageActivation::forPage(int page, HRESULT (CPageData::*operation)()) const {
    // Answered before the data is checked, so this succeeds even while the document has none.
    if (page == 0) return S_OK; // the master page is always active
    if (!document.data()) return E_UNEXPECTED;
    CPageData* data = pageOf(document.data()->GetPage(page));
    return data ? (data->*operation)() : E_INVALIDARG;
}
HRESULT CPageActivation::ActivatePage(int page) { return forPage(page, &CPageData::Activate); }
HRESULT CPageActivation::DeactivatePage(int page) { return forPage(page, &CPageData::Deactivate); }
