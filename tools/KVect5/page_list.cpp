/*
 * Fills a drop-down list in the toolbar with the pages of a drawing, so that the index of an entry
 * equals the number of its page.
 */
#include "tools/KVect5/page_list.h"

#include "KVect5_window_ids.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

namespace ids = KVect5_ids;

void PageList::place(CImageListToolBar& bar) {
    constexpr int width = 110, height = 300; // with the open list
    Create(bar, ids::PageList, {0, 0, px(width), px(height)},
           WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_HASSTRINGS);
    bar.PlaceControl(*this, ids::PageList, px(width));
}

void PageList::show(IVnxDocument* document, IVnxView* view) {
    ResetContent();
    if (!document || !view) return;
    const std::string count = std::to_string(document->GetPageCount());
    // The master page takes index 0. Page 1 therefore gets index 1, and the view's page number can
    // select its entry directly.
    AddString(LoadString(GetResourceModule(), ids::MasterPage));
    for (int page = 1; page <= document->GetPageCount(); ++page)
        AddString(FormatString(GetResourceModule(), ids::PageNumber, std::to_string(page), count));
    int current = 1;
    view->GetCurrentPage(&current);
    SetCurSel(current);
}
