/*
 * Places the thumbnail strip above a button and takes the current file out of the strip when the
 * button is pressed. Create() lets the base class make the panel first, then adds the button and
 * arranges both.
 */
#include "photo_browser/previews/mass_file_view.h"

#include "KPX5Res_previews_ids.h"
#include "photo_browser/base/application.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
constexpr int removeCommand = 23456;
constexpr int left = 7, top = 12, buttonHeight = 26; // `top` is also the distance from the dialog's bottom edge
} // namespace

const MessageMap& CMassFileView::GetMessageMap() const {
    static const MessageMap map{CFileStripPanel::GetMessageMap(), command(removeCommand, &CMassFileView::OnRemove)};
    return map;
}

bool CMassFileView::Create(HWND parent, const RECT& place) {
    if (!CFileStripPanel::Create(parent, place)) return false;
    removeButton.Create(*this, removeCommand, {}, WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                        GetAppText(KPX5Res_ids::RemoveFile));
    Arrange(GetClientRect(*this));
    return true;
}

// The strip ends one `top` above the button. With a client height of 280 at 96 dpi, buttonTop is
// 280 - 38 = 242 and the strip spans 12 to 230.
void CMassFileView::Arrange(const RECT& client) {
    const int width = client.right - px(left), buttonTop = client.bottom - px(top + buttonHeight);
    MoveWindow(strip, px(left), px(top), width, buttonTop - 2 * px(top), true);
    if (removeButton) MoveWindow(removeButton, px(left), buttonTop, width, px(buttonHeight), true);
}

void CMassFileView::OnRemove() {
    strip.RemoveSelected();
    if (strip.GetCount() == 0) EndDialog(GetParent(*this), IDCANCEL);
}
