/*
 * Translates stored document settings into display flags of views. Each Apply function works out
 * which flags of its group should be on; apply() then sets those and clears the rest of the group,
 * so flags outside it keep their state. The two conversion functions map page marks to display
 * flags and back.
 */
#include "drawing/document/view_bits.h"

#include "common/drawing/printing.h"
#include "common/drawing/views.h"

namespace {
void apply(IVnxDocumentViews& views, uint32_t group, uint32_t shown) {
    if (shown) views.SetDrawStateBits(shown);
    if (group & ~shown) views.ClearDrawStateBits(group & ~shown);
}
constexpr uint32_t when(uint32_t condition, uint32_t bits) { return condition ? bits : 0; }
} // namespace

uint32_t displayElementBits(uint32_t marks) {
    static_assert(showDateAndTime == uint32_t(dateAndTime) * showRegistrationMarks);
    // The multiplication shifts the marks up to their display flags, which lie in the same order.
    // colorBars is mapped separately because its display flag doesn't follow that order.
    return (marks & ~colorBars & allPageMarks) * showRegistrationMarks | when(marks & colorBars, showColorBars);
}
uint32_t shownPageMarks(uint32_t state) {
    return (state / showRegistrationMarks & ~colorBars & allPageMarks) | when(state & showColorBars, colorBars);
}

void ApplyGridViewBits(const tagVNXGRIDSETTINGS& grid, IVnxDocumentViews& views) {
    using Grid = tagVNXGRIDSETTINGS;
    const uint32_t type = when(grid.flags & Grid::dots, showDots) | when(grid.flags & Grid::lines, showLines);
    // While the grid is hidden both flags are cleared, whatever its type.
    apply(views, showDots | showLines, when(grid.flags & Grid::visible, type));
}

void ApplyGuidelineViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views) {
    using Settings = tagVNXDOCSETTINGS;
    apply(views, showGuidelines | showMasterGuidelines,
          when(settings.flags & Settings::guidelinesVisible, showGuidelines) |
              when(settings.flags & Settings::masterGuidelinesVisible, showMasterGuidelines));
}

void ApplyLayerViewBits(const tagVNXDOCSETTINGS& settings, IVnxDocumentViews& views) {
    using Settings = tagVNXDOCSETTINGS;
    apply(views, showGeometry | showMasterPage | displayElementBits(allPageMarks),
          when(settings.flags & Settings::geometryVisible, showGeometry) |
              when(settings.flags & Settings::masterVisible, showMasterPage) |
              when(settings.flags & Settings::displayVisible, displayElementBits(settings.displayElements)));
}
