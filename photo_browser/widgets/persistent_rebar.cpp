#include "photo_browser/widgets/persistent_rebar.h"

#include "photo_browser/base/own_messages.h"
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

bool CPersistentReBar::Create(const RECT& place, HWND parent, int id) {
    return CWnd::Create(parent, id, place, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | WS_CLIPCHILDREN | CCS_NODIVIDER);
}

void CPersistentReBar::LoadLayout() {
    CReBarBands bands;
    if (bands.Load(section)) bands.Apply(*this);
}

void CPersistentReBar::SaveLayout() {
    CReBarBands bands;
    bands.Capture(*this);
    bands.Save(section);
}

void CPersistentReBar::OnDestroy() {
    SaveLayout();
    Default();
}

// The parent places its other children below the bar.
void CPersistentReBar::OnHeightChange() {
    const HWND parent = GetParent(*this);
    RECT place;
    GetWindowRect(parent, &place);
    PostMessage(parent, WM_SIZE, SIZE_RESTORED, MAKELPARAM(place.width(), place.height()));
}

void CPersistentReBar::OnPaint() {
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, SkinGetSysColor(COLOR_BTNFACE));
    for (int i = 0; i < GetBandCount(); ++i) {
        const RECT band = GetBandRect(i);
        if (band.empty()) continue;
        Style::edge(dc, band, true);
        Style::edge(dc, {band.left + px(3), band.top + px(2), band.left + px(5), band.bottom - px(2)}, true);
    }
}

void CPersistentReBar::OnSkinChanged() {
    ReloadImages();
    InvalidateRect(*this, nullptr, false);
    UpdateWindow(*this);
}
