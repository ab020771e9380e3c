/*
 * Draws a check box into each tab as an image and turns clicks on it, or Space, into switching the
 * page. The tabs only report the index through boxClicked; the sheet decides in SwitchPage()
 * whether anything changes. The state itself is kept by the page, and the picture is derived from
 * it by ShowState(), which must run after each change. A page that has no window yet is switched
 * directly and told its state again once it is created.
 */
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
    // The second of two quick clicks arrives as a double click. It needs the same handler, or it
    // wouldn't switch the box back.
    static const MessageMap map{
        CTabCtrl::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&Tabs::OnLButtonDown),
        on<WM_LBUTTONDBLCLK>(&Tabs::OnLButtonDown),
        on<WM_KEYDOWN>(&Tabs::OnKeyDown),
    };
    return map;
}

// A click on the check box also selects the page.
void CResizePropertySheet::Tabs::OnLButtonDown(UINT, POINT point) {
    for (int i = 0; i < GetItemCount(); ++i) {
        const RECT tab = GetItemRect(i);
        const int x = tab.left + px(besideBox), y = tab.top + px(aboveBox);
        if (RECT{x, y, x + px(boxSize), y + px(boxSize)}.contains(point)) boxClicked(i);
    }
    // Comes after the switch, so a page that is created by this selection already learns its new
    // state in OnPageCreated().
    Default();
}

void CResizePropertySheet::Tabs::OnKeyDown(int key) {
    // Without a selection the index is -1, which SwitchPage() ignores just as it ignores the first
    // page.
    if (key == VK_SPACE) boxClicked(GetCurSel());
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
    // Pixels of this grey become transparent, so the tab shows through around the box.
    ImageList_AddMasked(fresh, boxes, RGB(192, 192, 192));
    // The tabs get the new list before the old one is replaced in the next line, so they never
    // refer to a list that is gone.
    tabs.SetImageList(fresh);
    images = std::move(fresh);
}

void CResizePropertySheet::OnColorChange() {
    // Without images the dialog hasn't been initialised, and there are no tabs to give them to.
    if (images) loadBoxes();
    Default();
}

bool CResizePropertySheet::OnInitDialog() {
    // Must come first: the tab control that is attached next belongs to the initialised sheet.
    const bool result = CPropertySheet::OnInitDialog();
    tabs.Attach(GetTabControl());
    tabs.boxClicked = [this](int index) { SwitchPage(index, !IsPageOn(index)); };

    loadBoxes();
    SendMessage(tabs, TCM_SETPADDING, 0, MAKELPARAM(px(besideBox), px(aboveBox)));

    // Starts at 1 because the first page stays on. The pages don't update their tabs here; the
    // second loop sets all pictures, including that of the first page.
    for (int i = 1; i < GetPageCount(); ++i)
        pageAt(i)->SetEnabled(false, false);
    for (int i = 0; i < GetPageCount(); ++i)
        ShowState(i);
    return result;
}

bool CResizePropertySheet::ShowState(int index) const {
    // The values are the indices of the pictures in the image list, so their order must match the
    // bitmap.
    enum Picture { Off, On, AlwaysOn };
    const Picture picture = index == 0 ? AlwaysOn : IsPageOn(index) ? On : Off;
    const TCITEM item{.mask = TCIF_IMAGE, .iImage = picture};
    return tabs && SendMessage(tabs, TCM_SETITEM, WPARAM(index), LPARAM(&item));
}

bool CResizePropertySheet::IsPageOn(int index) const {
    const CCheckPropertyPage* page = pageAt(index);
    return page && (index == 0 || page->IsOn());
}

void CResizePropertySheet::SwitchPage(int index, bool on) {
    if (index <= 0 || index >= GetPageCount() || IsPageOn(index) == on) return;
    CCheckPropertyPage& page = *pageAt(index);
    // A page with a window is told by message, so that it can react. Without one, only its state
    // is stored.
    if (page)
        SendMessage(page, MSG_TAB_SWITCHED, on);
    else
        page.SetEnabled(on, false);
    ShowState(index);
}

void CResizePropertySheet::OnPageCreated(int index) {
    if (index > 0) SendMessage(*GetPage(index), MSG_TAB_SWITCHED, IsPageOn(index));
}
