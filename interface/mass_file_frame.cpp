#include "interface/mass_file_frame.h"

#include "interface/own_messages.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int margin = 7;
}

const MessageMap& CMassFileFrame::GetMessageMap() const {
    static const MessageMap map{CWnd::GetMessageMap(), on<WM_SIZE>(&CMassFileFrame::OnSize),
                                on(MSG_STRIP_FILE_CHOSEN, &CMassFileFrame::OnFileChosen)};
    return map;
}

bool CMassFileFrame::Create(HWND parent, const RECT& place) {
    return CWnd::Create(parent, 0, place, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, "MassFile") &&
           list.Create(*this, -1, {}, WS_CHILD | WS_VISIBLE | WS_BORDER, "MassFileView") && (OnSize(), true);
}

void CMassFileFrame::OnSize() {
    RECT client;
    GetClientRect(*this, &client);
    if (list)
        MoveWindow(list, px(margin), px(margin), client.right - 2 * px(margin), client.bottom - 2 * px(margin), true);
}

void CMassFileFrame::OnFileChosen(WPARAM wParam, LPARAM item) {
    SendMessage(GetParent(*this), MSG_STRIP_FILE_CHOSEN, wParam, item);
}
