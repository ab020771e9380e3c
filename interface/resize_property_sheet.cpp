#include "interface/resize_property_sheet.h"

#include "Platform_controls_ids.h"
#include "interface/own_messages.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace {
constexpr int boxSize = 13, besideBox = 6, aboveBox = 4;
}

// ---- the tabs -------------------------------------------------------------------------------------------------------

const MessageMap& CResizePropertySheet::Tabs::GetMessageMap() const {
    static const MessageMap map{
        CTabCtrl::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&Tabs::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&Tabs::OnLButtonDown),
    };
    return map;
}

// The click also opens the page.
void CResizePropertySheet::Tabs::OnLButtonDown(UINT, POINT point) {
    for (int i = 0; i < GetItemCount(); ++i) {
        const RECT tab = GetItemRect(i);
        const int x = tab.left + px(besideBox), y = tab.top + px(aboveBox);
        if (RECT{x, y, x + px(boxSize), y + px(boxSize)}.contains(point)) boxClicked(i);
    }
    Default();
}

// ---- the sheet ------------------------------------------------------------------------------------------------------

const MessageMap& CResizePropertySheet::GetMessageMap() const {
    static const MessageMap map{CPropertySheet::GetMessageMap(),
                                on<WM_SYSCOLORCHANGE>(&CResizePropertySheet::OnColorChange)};
    return map;
}

void CResizePropertySheet::loadBoxes() {
    const CBitmap boxes = LoadBitmap(platformResources(), Platform_ids::TabChecks);
    CImageList fresh = ImageList_Create(px(boxSize), px(boxSize), ILC_COLOR24 | ILC_MASK, 3, 0);
    ImageList_AddMasked(fresh, boxes, RGB(192, 192, 192));
    tabs.SetImageList(fresh);
    images = std::move(fresh);
}

void CResizePropertySheet::OnColorChange() {
    if (images) loadBoxes();
    Default();
}

bool CResizePropertySheet::OnInitDialog() {
    const bool result = CPropertySheet::OnInitDialog();
    tabs.Attach(GetTabControl());
    tabs.boxClicked = [this](int index) { SwitchPage(index, !IsPageOn(index)); };

    loadBoxes();
    SendMessage(tabs, TCM_SETPADDING, 0, MAKELPARAM(px(besideBox), px(aboveBox)));

    states.assign(size_t(tabs.GetItemCount()), Off);
    if (!states.empty()) states.front() = AlwaysOn;
    for (int i = 0; i < int(states.size()); ++i)
        showState(i);
    return result;
}

void CResizePropertySheet::showState(int index) {
    tabs.SetItem(index, TCITEM{.mask = TCIF_IMAGE, .iImage = states[size_t(index)]});
}

bool CResizePropertySheet::IsPageOn(int index) const {
    return index >= 0 && size_t(index) < states.size() && states[size_t(index)] != Off;
}

void CResizePropertySheet::SwitchPage(int index, bool on) {
    if (index < 0 || size_t(index) >= states.size() || states[size_t(index)] == AlwaysOn || IsPageOn(index) == on)
        return;
    states[size_t(index)] = on ? On : Off;
    showState(index);
    if (CPropertyPage* page = GetPage(index); page && *page) SendMessage(*page, MSG_TAB_SWITCHED, on);
}

// Its tab may have been switched before anybody looked at it.
void CResizePropertySheet::OnPageCreated(int index) {
    if (size_t(index) < states.size() && states[size_t(index)] != AlwaysOn)
        SendMessage(*GetPage(index), MSG_TAB_SWITCHED, IsPageOn(index));
}
