/*
 * Lays out a panel that holds a strip of files, paints its background and passes the strip's
 * choice on to its parent. Create() makes the panel first and the strip within it, then arranges
 * them through the derived class; later changes of size take the same path.
 */
#include "interface/mass_file_frame.h"

#include "interface/own_messages.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/theme.h"

namespace {
constexpr int margin = 7;
}

const MessageMap& CFileStripPanel::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_SIZE>(&CFileStripPanel::OnSize),
                                on<WM_PAINT>(&CFileStripPanel::OnPaint),
                                on(MSG_STRIP_FILE_CHOSEN, &CFileStripPanel::OnFileChosen)};
    return map;
}

bool CFileStripPanel::Create(HWND parent, const RECT& place) {
    if (!CWnd::Create(parent, 0, place, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, "MassFile")) return false;
    SetWindowLong(*this, GWL_EXSTYLE, WS_EX_CONTROLPARENT); // so that Tab reaches the strip
    strip.Create(*this, -1, {}, WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP, "MassFileView");
    OnSize();
    return true;
}

void CFileStripPanel::OnSize() {
    // WM_SIZE can arrive while the panel is being created and the strip has no window yet. That is
    // why Create() calls OnSize() again at its end.
    if (strip) Arrange(GetClientRect(*this));
}

void CFileStripPanel::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
}

void CFileStripPanel::OnFileChosen(WPARAM wParam, LPARAM item) {
    SendMessage(GetParent(*this), MSG_STRIP_FILE_CHOSEN, wParam, item);
}

void CMassFileFrame::Arrange(const RECT& client) {
    MoveWindow(list, px(margin), px(margin), client.right - 2 * px(margin), client.bottom - 2 * px(margin), true);
}
