// Draws the items of the folder combo box, and shows the field for typing a path.
#include "browser_core/shell_commands.h"
#include "photo_browser/widgets/folder_combo.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/image_list.h"
#include "platform/windows/style.h"

namespace {
// The lengths are scaled by px() where they are used. editId links the field that OnLButtonDown()
// creates to its entry in the message map.
constexpr int rowHeight = 22, indentWidth = 15, iconWidth = 16, arrowArea = 26, editId = 25032;
}

// Windows sends the notices of the list to the parent, which reflects them. EN_KILLFOCUS comes
// from the field, a child of this window, and so needs no reflection.
const MessageMap& CFolderCombo::GetMessageMap() const {
    static const MessageMap map{
        CBrushComboBox::GetMessageMap(),
        reflectedNotice(CBN_DROPDOWN, &CFolderCombo::addOtherPlaces),
        reflectedNotice(CBN_CLOSEUP, &CFolderCombo::backToBrowser),
        reflectedNotice(CBN_SELCHANGE, &CFolderCombo::OnSelChange),
        on<WM_LBUTTONDOWN>(&CFolderCombo::OnLButtonDown),
        notice(EN_KILLFOCUS, editId, &CFolderCombo::OnEditDone),
        reflected<WM_MEASUREITEM>(&CFolderCombo::OnMeasureItem),
        reflected<WM_DRAWITEM>(&CFolderCombo::OnDrawItem),
    };
    return map;
}

bool CFolderCombo::PreCreateWindow(CREATESTRUCT& create) {
    create.style |= WS_CHILD | WS_VSCROLL | CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS;
    return true;
}

// A click on the path starts editing it; a click on the arrow opens the list.
void CFolderCombo::OnLButtonDown(UINT, POINT point) {
    RECT client;
    GetClientRect(*this, &client);
    // Without a browser or a selected item there is no path to edit, so a click anywhere opens the
    // list.
    if (!browser || GetCurSel() < 0 || point.x >= client.right - px(arrowArea)) {
        Default();
        return;
    }
    if (edit) return;
    auto field = std::make_unique<CInPlaceEdit>();
    field->Create(*this, editId, {px(24), px(3), client.right - px(arrowArea), client.bottom - px(3)},
                  WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, GetItemPath(GetCurSel()));
    edit = std::move(field);
    SetFocus(*edit);
    edit->SelectAll();
    SendMessage(*edit, EM_SCROLLCARET);
    edit->StartCapture();
}

void CFolderCombo::OnMeasureItem(MEASUREITEMSTRUCT& item) { item.itemHeight = UINT(px(rowHeight)); }

void CFolderCombo::OnDrawItem(const DRAWITEMSTRUCT& draw) {
    // The system passes -1 if there is no item to draw. As an unsigned number it fails the check
    // below, and nothing is painted.
    const auto index = size_t(draw.itemID);
    if (index >= items.size()) return;
    const CFolderComboItem& item = items[index];
    const bool inField = draw.itemState & ODS_COMBOBOXEDIT;
    const bool marked = draw.itemState & ODS_SELECTED && !inField;
    RECT rect = draw.rcItem;
    FillSolidRect(draw.hDC, rect, GetSysColor(marked ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    // At 96 dpi, an item with indent 2 starts 2 + 2 * 15 = 32 pixels from the left. The field
    // shows no tree and needs no indent.
    if (!inField) rect.left += px(2) + item.indent * px(indentWidth);
    if (item.icon >= 0) {
        const HIMAGELIST icons = KpxFolderGetImageList(false);
        // Centres the icon: in a row of 22 pixels, one of 16 starts 3 below the top.
        const int y = rect.top + (rect.height() - px(iconWidth)) / 2;
        marked ? ImageList_DrawChosen(icons, item.icon, draw.hDC, rect.left + px(2), y)
               : ImageList_Draw(icons, item.icon, draw.hDC, rect.left + px(2), y);
        rect.left += px(18);
    }
    rect.left += px(4);
    // The field shows the path, the list only the item's text. DT_NOPREFIX keeps an ampersand in a
    // folder's name visible.
    Style::text(draw.hDC, rect, inField ? GetItemPath(int(index)) : item.text,
                GetSysColor(marked ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT), DT_NOPREFIX | DT_PATH_ELLIPSIS);
}
