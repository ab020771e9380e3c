/*
 * Keeps a list with check boxes sorted and draws its items. The group number is stored as the item
 * data: AddItem() sorts by it, and OnDrawItem() takes the ground colour from it. SaveStates() and
 * IsModified() compare the check boxes by position, so inserting an item between these calls
 * shifts the comparison.
 */
#include "interface/check_list.h"

#include "interface/lines_and_frames.h"
#include "interface/readable_color.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/style.h"

namespace {
// Unscaled sizes; px() must be applied to them when drawing.
constexpr int secondColumn = 60, boxSize = 14, besideBox = 4;

COLORREF groundOf(intptr_t group) {
    constexpr COLORREF colors[] = {0xDCDCFC, 0xDCFCDC, 0xFCDCDC, 0xDCFFFF};
    // Other groups, such as 0, get the window colour.
    return group >= 1 && group <= 4 ? colors[group - 1] : GetSysColor(COLOR_WINDOW);
}
} // namespace

const MessageMap& CCheckList::GetMessageMap() const {
    static const MessageMap map{
        CCheckListBox::GetMessageMap(),
        reflected<WM_DRAWITEM>(&CCheckList::OnDrawItem),
        on<WM_LBUTTONUP>(&CCheckList::OnLButtonUp),
    };
    return map;
}

int CCheckList::AddItem(const std::string& text, int group) {
    int place = 0;
    // Pairs compare the group first, so (1, "Z") comes before (2, "A"). An item equal to an
    // existing one goes in front of it. The search relies on the items present being in this
    // order.
    while (place < GetCount() && std::pair(GetItemData(place), GetText(place)) < std::pair(intptr_t(group), text))
        ++place;
    place = InsertString(place, text);
    SetItemData(place, group);
    return place;
}

int CCheckList::FindItem(int behind, std::string_view prefix) const {
    // Passing the last result as behind finds the next match.
    for (int i = behind + 1; i < GetCount(); ++i)
        if (GetText(i).starts_with(prefix)) return i;
    return -1;
}

void CCheckList::SaveStates() {
    saved.clear();
    for (int i = 0; i < GetCount(); ++i)
        saved.push_back(GetCheck(i));
}

bool CCheckList::IsModified() const {
    // Before the first SaveStates() nothing is stored, and the result is false.
    for (size_t i = 0; i < saved.size(); ++i)
        if (GetCheck(int(i)) != saved[i]) return true;
    return false;
}

void CCheckList::OnLButtonUp() {
    SendMessage(GetParent(*this), WM_COMMAND, CheckListClicked);
    // The parent may have destroyed the list while handling the command; then there is no window
    // left for the default handling.
    if (*this) Default();
}

void CCheckList::OnDrawItem(const DRAWITEMSTRUCT& item) const {
    const std::string text = GetText(int(item.itemID));
    if (text.empty()) return;
    const RECT& rect = item.rcItem;
    const COLORREF ground = coloured ? groundOf(intptr_t(item.itemData)) : GetSysColor(COLOR_WINDOW);
    const SavedState state(item.hDC);
    FillSolidRect(item.hDC, rect, ground);
    SetBkMode(item.hDC, TRANSPARENT);
    SetTextColor(item.hDC, item.itemState & ODS_DISABLED ? GetSysColor(COLOR_GRAYTEXT) : readableBlack(ground));

    LookState look;
    look.disabled = item.itemState & ODS_DISABLED;
    // Without scaling, the text begins 4 + 14 + 4 = 22 pixels from the left edge.
    const int box = px(boxSize), textLeft = rect.left + px(besideBox) + box + px(besideBox);
    Style::checkMark(item.hDC, rect.left + px(besideBox), rect.top + (rect.height() - box) / 2,
                     MarkState(GetCheck(int(item.itemID))), look);
    const size_t tab = text.find('\t');
    SIZE size;
    // Measures the whole text, as just its height is used, to centre both columns vertically.
    GetTextExtentPoint(item.hDC, text, &size);
    const int y = rect.top + (rect.height() - size.cy) / 2;
    // Without a tab, the position is npos and substr() returns the whole text.
    TextOut(item.hDC, textLeft, y, text.substr(0, tab));
    if (tab != text.npos) TextOut(item.hDC, textLeft + px(secondColumn), y, text.substr(tab + 1));
}
