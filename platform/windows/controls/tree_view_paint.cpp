// The positions of rows in tree views, and their painting.
#include <algorithm>

#include "look_tokens.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/tree_view_control.h"
#include "platform/windows/image_list.h"

namespace {
// Lengths before scaling; each goes through px() where it is used. The first counts only while
// indent is 0.
constexpr int usualIndent = 18, atLeft = 4, arrowBeforeIcon = 10, behindIcon = 3;
}

// The taller of the theme's row and the icon with px(2) to spare. height starts at 0, so the
// theme's value decides when there is no icon height.
int TreeView::rowHeight() const {
    int height = 0;
    ImageList_GetIconSize(images, nullptr, &height);
    return std::max(px(look::treeRow), height + px(2));
}

// Counts from the left of the whole content, before scrolling. TVS_LINESATROOT moves all levels
// right by one step and px(4), which makes room for the arrows of level 0. At a scale of 1, level
// 2 lies at 36 without the style and at 58 with it.
int TreeView::iconLeft(int level) const {
    int step = indent ? indent : px(usualIndent);
    return step * level + (hasStyle(TVS_LINESATROOT) ? px(atLeft) + step : 0);
}

void TreeView::arrange() {
    RECT area = client();
    // Read before setRange changes it, because keepChosen has to know which rows fitted until now.
    const int before = down.pageSize();
    down.setRange(int(items.rows().size()), area.height() / rowHeight());
    keepTop();
    keepChosen(before);
    // 0 means that the width isn't known, as after a branch has closed. It is then measured from
    // the rows in sight, and painting raises it later when it meets longer names.
    if (!widest) widest = widthInSight();
    across.setRange(widest, area.width());
}

// Keeps the visible rows in place when rows above them were added or removed.
void TreeView::keepTop() {
    // If the top item moved from row 10 to row 13, the position grows by 3. If it is gone or
    // hidden in a closed branch, the position stays and the item that is there now is noted.
    const TreeNode* node = items.find(top.item);
    if (node && items.hasRow(*node)) down.scrollTo(down.position() + node->row - top.row);
    noteTop();
}

// Keeps the selected item visible when the height of the tree shrinks. That may happen as late as during painting, when
// a long name makes a scroll bar necessary.
void TreeView::keepChosen(int oldPage) {
    const TreeNode* node = chosen();
    if (!node || !items.hasRow(*node)) return;
    // With 10 rows in sight from position 0, row 9 was visible; if 9 fit now, it is scrolled into
    // view. An item that was already out of sight stays there, so the user's own scrolling isn't
    // undone.
    const int place = node->row - down.position();
    if (place >= 0 && place < oldPage && down.show(node->row)) noteTop();
}

void TreeView::noteTop() {
    const auto row = size_t(down.position());
    top = row < items.rows().size() ? TopRow{items.rows()[row]->handle, int(row)} : TopRow{};
}

int TreeView::widthInSight() {
    int right = 0;
    for (int row = down.position(); row < down.position() + down.pageSize(); ++row) {
        if (size_t(row) >= items.rows().size()) break; // the parent may change the tree while it answers a request
        right = std::max(right, int(partsOf(*items.rows()[size_t(row)]).label.right));
    }
    // partsOf gives window coordinates, so the sideways position is added to get a width that
    // doesn't depend on scrolling.
    return right + across.position();
}

// Measuring the label needs the text from ask, so this costs more than the row arithmetic in
// repaintRow.
TreeView::Parts TreeView::partsOf(TreeNode& node) {
    int y = (node.row - down.position()) * rowHeight(), bottom = y + rowHeight();
    int x = iconLeft(node.level) - across.position(), width = 0, height = 0;
    ImageList_GetIconSize(images, &width, &height);
    Parts parts;
    parts.row = {0, y, client().right, bottom};
    // At a scale of 1 with the usual indent and TVS_LINESATROOT, the icon of level 0 starts at 22,
    // the arrow's middle is at 12 and the button reaches from 4 to 20.
    int middle = x - px(arrowBeforeIcon);
    parts.button = {middle - px(8), y, middle + px(8), bottom};
    int top = y + (rowHeight() - height) / 2;
    parts.icon = {x, top, x + width, top + height};
    // Without icons the name takes their place and no gap is left.
    int left = width ? x + width + px(behindIcon) : x;
    parts.label = nameBox(left, parts.row, textSize(font(), ask(node, TVIF_TEXT).pszText).cx);
    return parts;
}

void TreeView::repaintRow(HTREEITEM item) {
    TreeNode* node = items.find(item);
    // A negative row means that the item has no place among the rows, so there is nothing to
    // repaint.
    if (!node || node->row < 0) return;
    int y = (node->row - down.position()) * rowHeight();
    RECT row{0, y, client().right, y + rowHeight()};
    repaint(&row);
}

// A drop target takes the highlight away from the selected item, even without the focus. That is
// why setDropTarget also repaints the selected row.
Style::Selection TreeView::selectionOf(const TreeNode& node) const {
    if (node.handle == dropTarget) return Style::Selection::Focused;
    if (node.handle != selected || dropTarget) return Style::Selection::None;
    if (focused()) return Style::Selection::Focused;
    return hasStyle(TVS_SHOWSELALWAYS) ? Style::Selection::Quiet : Style::Selection::None;
}

void TreeView::paint(HDC dc, const RECT& area) {
    // Comes before the notification, so that the parent can draw on the ground and a parent that
    // skips the rest still gets a filled area.
    FillSolidRect(dc, area, groundColor());
    NMTVCUSTOMDRAW draw;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = area;
    draw.nmcd.dwDrawStage = CDDS_PREPAINT;
    LRESULT answers = notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
    if (answers & CDRF_SKIPDEFAULT) return;
    noteTop();
    int saved = SaveDC(dc), height = rowHeight(), before = widest;
    for (int i = 0; i * height < area.bottom; ++i) {
        size_t row = size_t(down.position() + i);
        if (row >= items.rows().size()) break; // the parent may change the tree while it answers a request
        // Clipping set while one row was painted must not cut off the next. RestoreDC brings back
        // the state from before the loop.
        SelectClipRgn(dc, nullptr);
        if (RectVisible(dc, {0, i * height, area.right, (i + 1) * height})) paintItem(dc, *items.rows()[row], answers);
    }
    RestoreDC(dc, saved);
    draw.nmcd.dwDrawStage = CDDS_POSTPAINT;
    if (answers & CDRF_NOTIFYPOSTPAINT) notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
    // A name wider than all known ones needs a new arrangement, perhaps with a scroll bar.
    // Comparing with the old value keeps each later painting from asking for it again.
    if (widest > before && widest > area.width()) changed();
}

void TreeView::paintItem(HDC dc, TreeNode& node, LRESULT answers) {
    HTREEITEM item = node.handle;
    Parts parts = partsOf(node);
    widest = std::max<int>(widest, parts.label.right + across.position());
    auto selection = selectionOf(node);
    NMTVCUSTOMDRAW draw;
    draw.nmcd.hdc = dc;
    draw.nmcd.rc = parts.row;
    draw.nmcd.dwItemSpec = uintptr_t(item);
    draw.nmcd.lItemlParam = node.item.lParam;
    draw.nmcd.uItemState =
        (item == selected ? UINT(CDIS_SELECTED) : 0) | (item == selected && focused() ? UINT(CDIS_FOCUS) : 0);
    draw.iLevel = node.level;
    LRESULT answer = 0;
    if (answers & CDRF_NOTIFYITEMDRAW) {
        draw.nmcd.dwDrawStage = CDDS_ITEMPREPAINT;
        answer = notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
    }
    // The parent may have deleted the item during the notification. node would then refer to
    // nothing, so the handle copied at the start is looked up.
    if (!items.find(item)) return;
    if (!(answer & CDRF_SKIPDEFAULT)) {
        paintBranch(dc, node, parts);
        bool marked = selection != Style::Selection::None;
        TVITEM shown = ask(node, TVIF_TEXT | (marked ? TVIF_SELECTEDIMAGE : TVIF_IMAGE));
        int image = marked && shown.iSelectedImage >= 0 ? shown.iSelectedImage : shown.iImage;
        if (image >= 0) ImageList_Draw(images, image, dc, parts.icon.left, parts.icon.top);
        COLORREF ground = selection == Style::Selection::Focused ? themeColor(Color::Highlight)
                          : selection == Style::Selection::Quiet ? themeColor(Color::Face)
                                                                 : groundColor();
        COLORREF text = selection == Style::Selection::Focused ? themeColor(Color::HighlightText) : lettersColor();
        // Colors that the parent has set in the notification win over those of the selection;
        // CLR_DEFAULT keeps the latter.
        if (draw.clrTextBk != CLR_DEFAULT) ground = draw.clrTextBk;
        if (draw.clrText != CLR_DEFAULT) text = draw.clrText;
        // paint has already filled the area with the usual ground, so only another color needs
        // filling, and only behind the name.
        if (ground != groundColor()) FillSolidRect(dc, parts.label, ground);
        paintName(dc, parts.label, shown.pszText, text);
    }
    draw.nmcd.dwDrawStage = CDDS_ITEMPOSTPAINT;
    if (answer & CDRF_NOTIFYPOSTPAINT) notify(NM_CUSTOMDRAW, draw.nmcd.hdr);
}

// Draws thin vertical lines below the arrows of all parents.
void TreeView::paintBranch(HDC dc, TreeNode& node, const Parts& parts) {
    int first = hasStyle(TVS_LINESATROOT) ? 0 : 1;
    for (int level = first; level < node.level && hasStyle(TVS_HASLINES); ++level) {
        // The line stands at the middle of the parent's arrow. At a scale of 1 with lines at the
        // root, an item of level 2 gets lines at 12 and 30.
        int x = iconLeft(level) - across.position() - px(arrowBeforeIcon);
        FillSolidRect(dc, {x, parts.row.top, x + px(look::lineWidth), parts.row.bottom}, themeColor(Color::Guide));
    }
    if (!hasStyle(TVS_HASBUTTONS) || node.level < first || !hasChildren(node)) return;
    Style::arrow(dc, parts.button, node.open() ? Arrow::Down : Arrow::Right, themeColor(Color::IconQuiet));
}
