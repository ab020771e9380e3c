/*
 * Arranges the bands of a command bar and keeps that arrangement in the settings. A derived bar is
 * created, gets its bands through InsertChild() and InsertToolBar(), and then restores the stored
 * order and widths with LoadLayout(). When the window is destroyed, the layout is stored again.
 * The bar paints its background and grippers itself, and tells its parent when its height changes.
 */
#include "photo_browser/widgets/persistent_rebar.h"

#include <algorithm>

#include "interface/own_messages.h"
#include "photo_browser/base/skin.h"
#include "photo_browser/widgets/rebar_bands.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"

const MessageMap& CPersistentReBar::GetMessageMap() const {
    static const MessageMap map{
        CReBarCtrl::GetMessageMap(),
        on<WM_DESTROY>(&CPersistentReBar::OnDestroy),
        on<WM_PAINT>(&CPersistentReBar::OnPaint),
        on<MSG_SKIN_CHANGED>(&CPersistentReBar::OnSkinChanged),
        reflectedNotify(RBN_HEIGHTCHANGE, &CPersistentReBar::OnHeightChange),
    };
    return map;
}

// A rebar calculates its height itself, but its bands need the width, which is lost if the initial rectangle is empty.
bool CPersistentReBar::Create(const RECT& place, HWND parent, int id) {
    const RECT notEmpty{place.left, place.top, place.right, std::max(place.bottom, place.top + 1)};
    return CWnd::Create(parent, id, notEmpty,
                        WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | CCS_NODIVIDER);
}

// The widths are used as they are given, in pixels of the screen; only the height is scaled here.
// The id identifies the band in the stored layout, so it must be unique in the bar and stay the
// same between program runs.
void CPersistentReBar::InsertChild(HWND child, UINT id, int leastWidth, int width) {
    constexpr int height = 22;
    InsertBand(-1, {.fMask = RBBIM_STYLE | RBBIM_CHILD | RBBIM_CHILDSIZE | RBBIM_SIZE | RBBIM_ID,
                    .fStyle = RBBS_CHILDEDGE | RBBS_GRIPPERALWAYS,
                    .hwndChild = child,
                    .cxMinChild = leastWidth,
                    .cyMinChild = px(height),
                    .cx = width,
                    .wID = id});
}

void CPersistentReBar::InsertToolBar(const CToolBar& toolbar, UINT id, int leastWidth, int width) {
    SIZE buttons;
    // The toolbar must have its buttons by now, since their total size is asked only once. With
    // buttons 300 pixels wide and a leastWidth of 100, the band gets at least 300.
    SendMessage(toolbar, TB_GETMAXSIZE, 0, LPARAM(&buttons));
    InsertChild(toolbar, id, std::max<int>(leastWidth, buttons.cx), width);
}

void CPersistentReBar::LoadLayout() {
    CReBarBands bands;
    // If nothing is stored, the bands stay as they were inserted.
    if (bands.Load(section)) bands.Apply(*this);
}

void CPersistentReBar::SaveLayout() {
    CReBarBands bands;
    bands.Capture(*this);
    bands.Save(section);
}

// Buttons apply to the pane around the bar, and keys pressed afterwards should, too. Toolbars don't take the focus
// themselves, so it could stay in another pane.
bool CPersistentReBar::PreTranslateMessage(MSG& message) {
    const HWND pane = GetParent(*this);
    const bool isPress = message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK;
    // Clicks on the bar itself, such as on a gripper, leave the focus alone, and so do clicks
    // while a child of the pane has it.
    if (isPress && message.hwnd != HWND(*this) && !IsChild(pane, GetFocus())) SetFocus(pane);
    return CReBarCtrl::PreTranslateMessage(message);
}

void CPersistentReBar::OnDestroy() {
    // Comes before the default handling, while the bands can still be read.
    SaveLayout();
    Default();
}

// Makes the parent place its other children below the bar again.
void CPersistentReBar::OnHeightChange() {
    const HWND parent = GetParent(*this);
    RECT place;
    GetWindowRect(parent, &place);
    // Posted rather than sent, so the parent moves its children only after the rebar has finished
    // the current change.
    PostMessage(parent, WM_SIZE, SIZE_RESTORED, MAKELPARAM(place.width(), place.height()));
}

void CPersistentReBar::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
    for (int i = 0; i < GetBandCount(); ++i) {
        const RECT band = GetBandRect(i);
        if (band.empty()) continue;
        Style::edge(dc, band, true);
        // The gripper: for a band from 0 to 26 in height at 96 dpi, a raised bar from 3 to 5
        // across and from 2 to 24 down.
        Style::edge(dc, {band.left + px(3), band.top + px(2), band.left + px(5), band.bottom - px(2)}, true);
    }
}

void CPersistentReBar::OnSkinChanged() {
    ReloadImages();
    // The background needn't be erased, as OnPaint() fills the whole area. The images must be
    // reloaded first, because UpdateWindow() paints at once.
    InvalidateRect(*this, nullptr, false);
    UpdateWindow(*this);
}
