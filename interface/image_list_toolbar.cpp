/*
 * Draws a toolbar itself through custom draw and lets other controls take the place of buttons.
 * Create loads the buttons, AddImage fills two parallel image lists, and PlaceControl turns a
 * button into a wide separator with a control above it. The width of a separator is what tells the
 * two kinds apart: up to px(widestLine) it is drawn as a line, and beyond that it is a control's
 * place, which imageOf leaves out when it counts pictures.
 */
#include "interface/image_list_toolbar.h"

#include <algorithm>

#include "interface/disabled_look.h"
#include "interface/lines_and_frames.h"
#include "interface/own_messages.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace {
constexpr int imageWidth = 16, imageHeight = 15, widestLine = 8, checkedLighter = 40;
constexpr COLORREF maskColor = RGB(192, 192, 192);

CImageList createImages() { return ImageList_Create(px(imageWidth), px(imageHeight), ILC_COLOR24 | ILC_MASK, 20, 0); }
} // namespace

const MessageMap& CImageListToolBar::GetMessageMap() const {
    static const MessageMap map{
        CToolBar::GetMessageMap(),
        reflectedNotify(NM_CUSTOMDRAW, &CImageListToolBar::OnCustomDraw),
        on<MSG_SKIN_CHANGED>(&CImageListToolBar::OnSkinChanged),
    };
    return map;
}

CImageListToolBar::CImageListToolBar()
    : normal(createImages())
    , disabled(createImages()) {}

bool CImageListToolBar::Create(HWND parent, HWND owner, UINT menuId, HMODULE module) {
    constexpr int barId = 0xE800;
    constexpr DWORD style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | TBSTYLE_FLAT | TBSTYLE_CUSTOMERASE |
                            TBSTYLE_TRANSPARENT | TBSTYLE_TOOLTIPS;
    // The buttons can only be loaded into an existing window, so a failed creation ends the
    // condition before LoadToolBar.
    if (!CWnd::Create(parent, barId, {}, style) || !LoadToolBar(menuId, module)) return false;
    SetOwner(owner);
    return true;
}

// ---- pictures -----------------------------------------------------------------------------------------------------

void CImageListToolBar::ResetImages() {
    // Both lists are emptied together, because one index is used for both. The buttons keep their
    // numbers, so the pictures must be added again in the same order.
    normal = createImages();
    disabled = createImages();
}

void CImageListToolBar::AddImage(const ResourcePicture& picture) {
    const CBitmap bitmap = picture.Load();
    const int before = ImageList_GetImageCount(normal);
    ImageList_AddMasked(normal, bitmap, maskColor);
    // A strip adds several pictures at once, so the loop runs over all that are new. Each gets its
    // faint copy appended in the same order, which keeps the indices of `normal` and `disabled`
    // equal. If nothing was added, the loop does nothing.
    for (int i = before; i < ImageList_GetImageCount(normal); ++i) {
        const Owned<HICON> icon = ImageList_GetIcon(normal, i);
        const Owned<HICON> faint = BitmapOnBackground(icon);
        ImageList_AddIcon(disabled, faint);
    }
}

// The index of a button's picture doesn't change when other buttons are replaced by controls.
int CImageListToolBar::imageOf(int index) const {
    // The button's number still counts the places of controls, for which no picture was added. If
    // the second of three buttons became a control, the third has number 2 but uses picture 1. For
    // a separator, iBitmap holds the width instead of a picture.
    int image = GetButton(index).iBitmap;
    for (int i = 0; i < index; ++i)
        if (const TBBUTTON button = GetButton(i); button.fsStyle & TBSTYLE_SEP && button.iBitmap > px(widestLine))
            --image;
    return image;
}

// ---- controls between the buttons -----------------------------------------------------------------------------------

void CImageListToolBar::PlaceControl(HWND control, UINT command, int width, int offsetY) {
    PlaceControlAt(CommandToIndex(command), control, command, width, offsetY);
}

void CImageListToolBar::PlaceControlAt(int index, HWND control, UINT command, int width, int offsetY) {
    // PlaceControl gets a negative index for a command that isn't in the toolbar; nothing is
    // changed then.
    if (index < 0) return;
    // This must come before GetItemRect, because it sets the width of the place. The width should
    // exceed px(widestLine), or the place is treated as a separator line and imageOf doesn't skip
    // it.
    SetButtonInfo(index, command, TBSTYLE_SEP, width);
    const RECT place = GetItemRect(index);
    RECT size;
    GetWindowRect(control, &size);
    // The control keeps its own width, as `width` only reserves space; its height is cut to that
    // of the toolbar's items.
    SetWindowPos(control, nullptr, place.left, place.top + offsetY, size.width(),
                 std::min(size.height(), place.height()), SWP_NOZORDER | SWP_NOACTIVATE);
    ShowWindow(control, SW_SHOWNA);
    if (!toolTip) toolTip.Create(*this);
    toolTip.AddTool(control, nameOf(command));
}

std::string CImageListToolBar::nameOf(UINT command) {
    // Asks the toolbar for the text as a tooltip would. The answer is returned as a string, since
    // lpszText may point into the buffer inside `question`, which ends with this function.
    NMTTDISPINFO question;
    question.hdr = {*this, command, TTN_NEEDTEXT};
    SendMessage(*this, WM_NOTIFY, command, LPARAM(&question));
    return question.lpszText;
}

// ---- painting -------------------------------------------------------------------------------------------------------

LRESULT CImageListToolBar::OnCustomDraw(NMCUSTOMDRAW& draw) {
    if (draw.dwDrawStage == CDDS_PREPAINT) {
        FillSolidRect(draw.hdc, draw.rc, GetSysColor(COLOR_BTNFACE));
        // Without this answer, the toolbar would send no notifications for the single items.
        return CDRF_NOTIFYITEMDRAW;
    }
    if (draw.dwDrawStage != CDDS_ITEMPREPAINT) return CDRF_DODEFAULT;
    // For toolbars, dwItemSpec contains the command, while GetButton and imageOf need the index.
    const int index = CommandToIndex(UINT(draw.dwItemSpec));
    if (GetButton(index).fsStyle & TBSTYLE_SEP)
        drawSeparator(draw.hdc, draw.rc);
    else
        drawButton(draw, index);
    // Keeps the toolbar from drawing its own button over this one.
    return CDRF_SKIPDEFAULT;
}

void CImageListToolBar::drawSeparator(HDC dc, const RECT& rect) const {
    if (rect.width() > px(widestLine)) return; // a wide separator reserves the place of a control
    const int middle = (rect.left + rect.right) / 2;
    Style::edge(dc, {middle - px(1), rect.top, middle + px(1), rect.bottom}, false);
}

void CImageListToolBar::drawButton(const NMCUSTOMDRAW& draw, int index) const {
    const bool isChecked = draw.uItemState & CDIS_CHECKED, isDisabled = draw.uItemState & CDIS_DISABLED;
    // A checked button looks pressed even when the mouse isn't on it, and therefore never gets the
    // hot colour.
    const bool isPressed = isChecked || draw.uItemState & CDIS_SELECTED;
    const RECT& rect = draw.rc;
    if (isChecked)
        FillSolidRect(draw.hdc, rect, AdjustColor(GetSysColor(COLOR_BTNFACE), checkedLighter));
    else if (draw.uItemState & CDIS_HOT && !isPressed)
        FillSolidRect(draw.hdc, rect, themeColor(Color::Button));

    // A button that isn't pressed has its picture px(1) further up and left, so pressing it seems
    // to push the picture in. With a width of 23, a picture of 16 and px(1) = 1, x is 4 when
    // pressed and 3 otherwise.
    const int raised = isPressed ? 0 : px(1);
    const int x = rect.left + (rect.width() - px(imageWidth) + 1) / 2 - raised;
    const int y = rect.top + (rect.height() - px(imageHeight) + 1) / 2 - raised;
    ImageList_Draw(isDisabled ? disabled : normal, imageOf(index), draw.hdc, x, y);
    if (isPressed) Style::edge(draw.hdc, rect, false);
}

void CImageListToolBar::OnSkinChanged() {
    InvalidateRect(*this);
    UpdateWindow(*this);
}
