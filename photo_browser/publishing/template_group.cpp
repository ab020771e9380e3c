/*
 * Lays out the controls of a template in one column or row. GetPreferredSize() adds up the
 * children along that direction and takes the largest across it, while Move() hands out the real
 * place in the same order. Both take their gaps from gapBefore() and their edges from the margins,
 * so a change to one must be matched in the other. A group is itself a control, so groups can be
 * nested and both methods then run down the tree.
 */
#include "photo_browser/publishing/template_group.h"

#include <algorithm>

#include "look_tokens.h"
#include "photo_browser/publishing/option_page.h"
#include "platform/base/numbers.h"
#include "platform/graphics/scale.h"
#include "platform/windows/dialogs/dialog.h"

// The factor is a double, so nothing is truncated before cutHalf(). With base units 8 pixels wide,
// 7 units across give 7 * 8 / 4 = 14 pixels.
int unitsAcross(double units) { return cutHalf(units * GetDialogBaseUnits().cx / 4); }
int unitsDown(double units) { return cutHalf(units * GetDialogBaseUnits().cy / 8); }

namespace {
int headingHeight() { return px(look::textLine + look::spaceInline); }
} // namespace

int CTemplateGroup::Layout::usualSpacing() { return px(look::spaceInline); }

CTemplateGroup::CTemplateGroup(COptionPage& page, const Layout& layout, const std::string& caption)
    : layout(layout) {
    if (caption.empty()) return;
    page.Add(heading, *this, SS_HEADING, caption);
    // The heading is counted as part of the top margin, so the size and the place of the children
    // allow for it without a special case. The member is changed here, not the constant parameter
    // of the same name.
    this->layout.margins.top += headingHeight();
}

int CTemplateGroup::gapBefore(size_t index) const {
    if (index == 0) return 0;
    // Looks at both neighbours, so a group with a heading gets the wider gap above and below it.
    // In a row the usual spacing is kept.
    const bool apart = !layout.horizontal && (children[index]->StandsApart() || children[index - 1]->StandsApart());
    return apart ? std::max(layout.spacing, px(look::spaceGroup)) : layout.spacing;
}

SIZE CTemplateGroup::GetPreferredSize() const {
    SIZE size{0, 0};
    for (size_t i = 0; i < children.size(); ++i) {
        const SIZE child = children[i]->GetPreferredSize();
        // References to the fields of the result let the same two lines serve rows and columns.
        LONG &along = layout.horizontal ? size.cx : size.cy, &across = layout.horizontal ? size.cy : size.cx;
        along += gapBefore(i) + (layout.horizontal ? child.cx : child.cy);
        across = std::max(across, layout.horizontal ? child.cy : child.cx);
    }
    const RECT& margins = layout.margins;
    return {size.cx + margins.left + margins.right, size.cy + margins.top + margins.bottom};
}

void CTemplateGroup::Move(const RECT& place) {
    if (heading) MoveWindow(heading, place.left, place.top, place.width(), px(look::textLine), true);
    const RECT& margins = layout.margins;
    RECT rest{place.left + margins.left, place.top + margins.top, place.right - margins.right,
              place.bottom - margins.bottom};
    for (size_t i = 0; i < children.size(); ++i) {
        const SIZE wanted = children[i]->GetPreferredSize();
        const bool isLast = i + 1 == children.size();
        RECT own = rest;
        LONG &start = layout.horizontal ? own.left : own.top, &end = layout.horizontal ? own.right : own.bottom;
        // Limited to the end, so that children that no longer fit get an empty rectangle, not a
        // reversed one. Example without margins: a column 100 high with spacing 6 and children
        // that want 30 and 20 gives 0 to 30 and, as the last one takes the rest, 36 to 100.
        start = std::min(start + gapBefore(i), end);
        if (!isLast) end = std::min(end, start + (layout.horizontal ? wanted.cx : wanted.cy));
        children[i]->Move(own);
        (layout.horizontal ? rest.left : rest.top) = end;
    }
}
