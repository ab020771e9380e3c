/*
 * Keeps the open page as large as the sheet in two ways: OnSize() adapts the current page when the
 * sheet changes, and OnNotify() adapts a page when it is opened, since it has missed any change
 * while another page was current.
 */
#include "interface/sizeable_property_sheet.h"

namespace {
void fill(HWND page, int width, int height) {
    SetWindowPos(page, nullptr, 0, 0, width, height, SWP_NOZORDER | SWP_NOACTIVATE);
}
} // namespace

Answer CSizeablePropertyPage::OnNotify(NMHDR& notice) {
    if (notice.code == PSN_SETACTIVE) {
        RECT sheet;
        GetClientRect(notice.hwndFrom, &sheet);
        fill(*this, sheet.width(), sheet.height());
    }
    return CPropertyPage::OnNotify(notice);
}

const MessageMap& CSizeablePropertySheet::GetMessageMap() const {
    static const MessageMap map{CPropertySheet::GetMessageMap(), on<WM_SIZE>(&CSizeablePropertySheet::OnSize)};
    return map;
}

void CSizeablePropertySheet::OnSize(int, SIZE client) {
    // There may be no active page yet when the first size arrives.
    if (CPropertyPage* page = GetActivePage()) fill(*page, client.cx, client.cy);
}
