/*
 * Computes the size of a dialog and the rectangles of its controls from the tree of elements in a
 * template. The width and height functions first measure the tree from the inside out; then the
 * place functions divide the actual area from the outside in and append to `controls`. Piles stack
 * their elements, rows and columns put them side by side, and space that is left over or missing
 * is shared among the elements that can grow or stretch. Measuring and placing must use the same
 * gaps, indents and label widths, otherwise elements overlap or leave their area.
 */
#include "platform/windows/dialogs/dialog_layout.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "look_tokens.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control_styles.h"

namespace {
// Sizes before scaling; they go through px() where they are used.
constexpr int columnGap = 24, leastColumnGap = 16, markHeight = 16, narrowField = 84, wideField = 160, listLines = 6,
              factPitch = 20;
constexpr int innerEdge = 4; // between the frame of a list or multi-line field and its rows, above and below

class Layout {
public:
    explicit Layout(const TextRuler& ruler)
        : ruler(ruler) {}

    // The entries are made from the addresses of elements in the template, so the template has to
    // outlive them.
    std::vector<PlacedControl> controls;

    // A column of elements with a common left edge. Elements that belong to a control are in an indented scope.
    struct Scope {
        int labelWidth = 0; // width of the labels, including the gap behind them
    };

    // Finds the widest label of a pile, so that the fields behind the labels begin at the same x
    // in all its rows.
    Scope scopeFor(const std::vector<DialogElement>& children) const {
        Scope scope;
        collectLabels(children, 0, scope);
        return scope;
    }

    int pileWidth(const std::vector<DialogElement>& children, const Scope& scope) const {
        int width = 0;
        for (const DialogElement& child : children)
            width = std::max(width, blockWidth(child, scope));
        return width;
    }

    // Needs the width because texts may wrap, and a narrower pile can therefore be higher.
    int pileHeight(const std::vector<DialogElement>& children, const Scope& scope, int width) const {
        int height = 0;
        for (size_t i = 0; i < children.size(); ++i)
            height += gapBefore(children, i) + blockHeight(children[i], scope, width);
        return height;
    }

    void placePile(const std::vector<DialogElement>& children, const Scope& scope, RECT area) {
        // Negative if the pile is higher than its area. If no element can change its height, spare
        // room stays empty at the bottom.
        int spare = area.height() - pileHeight(children, scope, area.width());
        // If there isn't enough height, pictures and lists are reduced before rows that contain other controls, too.
        const bool takesFromControls = spare < 0 && std::ranges::any_of(children, isGrowingControl);
        const auto changes = takesFromControls ? isGrowingControl : grows;
        int changing = int(std::ranges::count_if(children, changes));
        int y = area.top;
        for (size_t i = 0; i < children.size(); ++i) {
            int height = blockHeight(children[i], scope, area.width());
            if (changing && changes(children[i])) {
                // Dividing by the number of elements still to come loses nothing to rounding: 10
                // spare pixels for three lists become 3, 3 and 4. What an element can't give up
                // passes to the next ones: with -50 for heights of 20 and 100, the first shrinks
                // by 20 to 0 and the second by 30 to 70.
                const int before = std::exchange(height, std::max(0, height + spare / changing));
                spare -= height - before;
                --changing;
            }
            y += gapBefore(children, i);
            placeBlock(children[i], scope, {area.left, y, area.right, y + height});
            y += height;
        }
    }

private:
    // The same distance as from the left edge of a check box to its text, so dependent controls
    // line up with that text.
    static int indent() { return px(look::check + look::spaceInline); }
    static bool is(const DialogElement& element, std::string_view windowClass) {
        return element.kind == DialogElement::Control && element.windowClass == windowClass;
    }
    static bool isMark(const DialogElement& element) { // a check box or radio button
        DWORD type = element.style & BS_TYPEMASK;
        // BS_GROUPBOX lies between the check box and radio button types and has to be excluded
        // separately. Push-like ones are measured as normal buttons.
        return is(element, "Button") && type >= BS_CHECKBOX && type <= BS_AUTORADIOBUTTON && type != BS_GROUPBOX &&
               !(element.style & BS_PUSHLIKE);
    }
    static bool isChoice(const DialogElement& element) {
        return isMark(element) && (element.style & BS_TYPEMASK) == BS_AUTORADIOBUTTON;
    }
    static bool isLabel(const DialogElement& element) {
        return isMark(element) || (is(element, "Static") && !(element.flags & DialogElement::Stretch));
    }
    // The element is displayed inside of the preceding field.
    static bool isInside(const DialogElement& element) { return is(element, "UpDown"); }
    // Containers count as growing if something inside them does. They receive the extra height and
    // pass it on when their own pile is placed.
    static bool grows(const DialogElement& element) {
        return (element.flags & DialogElement::Grow) ||
               std::any_of(element.children.begin(), element.children.end(), grows);
    }
    static bool isGrowingControl(const DialogElement& element) {
        return element.kind == DialogElement::Control && element.flags & DialogElement::Grow;
    }
    // Needs something visible behind the label; an UpDown doesn't count, as it lies in its field.
    // The count also guarantees that children[0] exists. In Even rows the cells decide the
    // positions, so their first element isn't a label.
    static bool hasLabel(const DialogElement& row) {
        size_t visible = size_t(std::count_if(row.children.begin(), row.children.end(),
                                              [](const DialogElement& child) { return !isInside(child); }));
        return visible > 1 && !(row.flags & DialogElement::Even) && isLabel(row.children[0]);
    }

    // Has several lines, so its label is aligned with the first one.
    static bool isTall(const DialogElement& element) {
        return is(element, "ListBox") || is(element, "ListView") || is(element, "TreeView") ||
               (is(element, "Edit") && element.style & ES_MULTILINE) ||
               (is(element, "Button") && element.height > look::fieldHeight);
    }

    // Labels below a control begin further right, so their indent is added here and taken off
    // again by indentedScope(). With an indent of 24, a label of 60 and a gap of 8, the scope gets
    // 92; the nested pile uses 68 from x = 24, and its fields begin at 92 like the outer ones.
    // Columns aren't entered, because each Column gets a scope of its own.
    void collectLabels(const std::vector<DialogElement>& children, int indented, Scope& scope) const {
        for (const DialogElement& child : children) {
            if (child.kind == DialogElement::Row && hasLabel(child))
                scope.labelWidth =
                    std::max(scope.labelWidth, indented + controlWidth(child.children[0]) + px(look::spaceLabelGap));
            if (child.kind == DialogElement::Group) collectLabels(child.children, indented, scope);
            if (child.kind == DialogElement::Pages)
                for (const DialogElement& page : child.children)
                    collectLabels(page.children, indented, scope);
            if (child.kind == DialogElement::Control) collectLabels(child.children, indented + indent(), scope);
        }
    }

    // A label with a value that the user can't edit.
    static bool isFact(const DialogElement& element) {
        return element.kind == DialogElement::Row && element.children.size() > 1 &&
               std::ranges::all_of(element.children, [](const DialogElement& child) { return is(child, "Static"); });
    }

    // The first matching case wins, so the closer spacing of facts and radio buttons must be
    // tested before the general rules. Both pileHeight() and placePile() use this gap.
    static int gapBefore(const std::vector<DialogElement>& children, size_t i) {
        if (i == 0) return 0;
        // factPitch is the distance from one line to the next, so the height of the text is
        // subtracted.
        if (isFact(children[i]) && isFact(children[i - 1])) return px(factPitch - look::textLine);
        // A check box with dependent controls is spaced like a group; a radio button stays close to the previous one.
        if (isChoice(children[i]) && isChoice(children[i - 1]) && children[i - 1].children.empty())
            return px(look::spaceInline);
        auto stands = [](const DialogElement& element) {
            return element.kind == DialogElement::Group || element.kind == DialogElement::Pages ||
                   (element.kind == DialogElement::Control && !element.children.empty());
        };
        // Columns that begin with a group heading need the same distance as a group that stands
        // alone.
        const bool beginsGroups =
            children[i].kind == DialogElement::Columns &&
            std::ranges::any_of(children[i].children, [](const DialogElement& column) {
                return !column.children.empty() && column.children[0].kind == DialogElement::Group;
            });
        if (stands(children[i]) || stands(children[i - 1]) || beginsGroups ||
            children[i].kind == DialogElement::Buttons)
            return px(look::spaceGroup);
        // Check boxes and radio buttons are lower than fields. Next to fields, they keep the usual distance between
        // lines.
        const bool nextToField = isMarkRow(children[i]) != isMarkRow(children[i - 1]) &&
                                 (isFieldRow(children[i]) || isFieldRow(children[i - 1]));
        // Adds the room that a mark would have above or below it if it were centred in a line as
        // high as a field. With a field height of 28 and no scaling, that is (28 - 16) / 2 = 6.
        return px(look::spaceInline) + (nextToField ? px(look::fieldHeight - markHeight) / 2 : 0);
    }

    static bool isMarkRow(const DialogElement& element) {
        if (element.kind != DialogElement::Row) return isMark(element);
        // An explicit height rules a row out, since it no longer has the low height of its marks.
        return !element.height && std::ranges::any_of(element.children, isMark) &&
               std::ranges::all_of(element.children,
                                   [](const DialogElement& child) { return isMark(child) || is(child, "Static"); });
    }
    static bool isFieldRow(const DialogElement& element) {
        if (element.kind == DialogElement::Row) return !isMarkRow(element) && !isFact(element);
        return element.kind == DialogElement::Control && !is(element, "Static") && !isMark(element) && !isTall(element);
    }

    // Two small lines beside a dialog's buttons may reach into the margins above and below.
    static bool isNoteBesideButtons(const DialogElement& row, const DialogElement& child) {
        return row.kind == DialogElement::Buttons && is(child, "Static");
    }

    // ---- an element of a column ----

    int blockWidth(const DialogElement& element, const Scope& scope) const {
        switch (element.kind) {
        case DialogElement::Control: {
            int inner = element.children.empty() ? 0 : indent() + pileWidth(element.children, indentedScope(scope));
            return std::max(controlWidth(element), inner);
        }
        case DialogElement::Group: return std::max(ruler.width(element.text, true), pileWidth(element.children, scope));
        case DialogElement::Column: return pileWidth(element.children, scopeFor(element.children));
        // All pages share one area, so the widest decides, and in blockHeight() the highest.
        // Changing the page then doesn't change the size of the dialog.
        case DialogElement::Pages: {
            int width = 0;
            for (const DialogElement& page : element.children)
                width = std::max(width, pileWidth(page.children, scope));
            return width;
        }
        case DialogElement::Columns: {
            // Asks for the full gap; columnsIn() reduces it if the dialog gets less width than
            // this.
            int width = px(columnGap) * std::max(0, int(element.children.size()) - 1);
            for (const DialogElement& column : element.children)
                width += std::max(px(column.width), blockWidth(column, scopeFor(column.children)));
            return width;
        }
        case DialogElement::Row:
        case DialogElement::Buttons: break;
        }
        return rowWidth(element, scope);
    }

    int blockHeight(const DialogElement& element, const Scope& scope, int width) const {
        // The height from the template is a minimum for controls, pages, columns and rows. Groups
        // and single columns ignore it and follow their contents.
        int height = px(element.height);
        switch (element.kind) {
        case DialogElement::Control:
            height = std::max(height, controlHeight(element, width));
            if (!element.children.empty())
                height += px(look::spaceInline) + pileHeight(element.children, indentedScope(scope), width - indent());
            return height;
        case DialogElement::Group:
            return px(look::textLine) + px(look::spaceInline) + pileHeight(element.children, scope, width);
        case DialogElement::Column: return pileHeight(element.children, scopeFor(element.children), width);
        case DialogElement::Pages:
            for (const DialogElement& page : element.children)
                height = std::max(height, pileHeight(page.children, scope, width));
            return height;
        case DialogElement::Columns: {
            // Uses the same division as placeBlock(), so wrapped texts are measured with the width
            // that their column really gets.
            const std::vector<int> widths = columnsIn(element, width).widths;
            for (size_t i = 0; i < widths.size(); ++i)
                height = std::max(height, blockHeight(element.children[i], {}, widths[i]));
            return height;
        }
        case DialogElement::Row:
        case DialogElement::Buttons:
            for (const DialogElement& child : element.children)
                if (!isNoteBesideButtons(element, child))
                    height = std::max(height, blockHeight(child, {}, rowChildWidth(child)));
            // The separating line and its margin belong to the height of the block; placeButtons()
            // skips them again at the top.
            if (element.flags & DialogElement::Line) height += px(look::spaceMargin + look::lineWidth);
            return height;
        }
        return height;
    }

    void placeBlock(const DialogElement& element, const Scope& scope, RECT area) {
        switch (element.kind) {
        case DialogElement::Control: {
            RECT own = area, below = area;
            if (!element.children.empty()) {
                // The same height as in blockHeight(). A control with dependent ones doesn't take
                // extra height itself; it goes to the pile below.
                own.bottom = own.top + std::max(px(element.height), controlHeight(element, area.width()));
                below = {area.left + indent(), own.bottom + px(look::spaceInline), area.right, area.bottom};
            }
            // Without Stretch, a control keeps its natural width even if the pile is wider, but
            // doesn't go beyond the area.
            if (!(element.flags & DialogElement::Stretch))
                own.right = std::min(own.right, own.left + controlWidth(element));
            controls.push_back({&element, own});
            if (!element.children.empty()) placePile(element.children, indentedScope(scope), below);
            return;
        }
        case DialogElement::Group: {
            int below = area.top + px(look::textLine);
            // The entry of a group covers just its heading. The children follow as separate
            // entries below it, without an indent.
            controls.push_back({&element, {area.left, area.top, area.right, below}});
            placePile(element.children, scope, {area.left, below + px(look::spaceInline), area.right, area.bottom});
            return;
        }
        case DialogElement::Column: placePile(element.children, scopeFor(element.children), area); return;
        case DialogElement::Pages:
            // The pages are placed on top of each other in the same area; ShowDialogPage() later
            // shows one of them.
            for (const DialogElement& page : element.children)
                placePile(page.children, scope, area);
            return;
        case DialogElement::Columns: {
            int x = area.left;
            const auto [widths, gap] = columnsIn(element, area.width());
            for (size_t i = 0; i < widths.size(); ++i) {
                placeBlock(element.children[i], {}, {x, area.top, x + widths[i], area.bottom});
                x += widths[i] + gap;
            }
            return;
        }
        case DialogElement::Buttons: placeButtons(element, area); return;
        case DialogElement::Row: placeRow(element, scope, area); return;
        }
    }

    // Elements that belong to a control are indented, and their column of labels becomes narrower by the same amount.
    static Scope indentedScope(const Scope& scope) { return {std::max(0, scope.labelWidth - indent())}; }

    static bool takesWidth(const DialogElement& column) { return !(column.flags & DialogElement::Fixed); }
    struct PlacedColumns {
        std::vector<int> widths;
        int gap;
    };
    PlacedColumns columnsIn(const DialogElement& columns, int width) const {
        std::vector<int> widths;
        for (const DialogElement& column : columns.children)
            widths.push_back(std::max(px(column.width), blockWidth(column, {})));
        int count = int(widths.size());
        int spare = width - std::accumulate(widths.begin(), widths.end(), 0);
        // If there isn't enough width, the gap is reduced first.
        const int gap = std::clamp(spare / std::max(count - 1, 1), px(leastColumnGap), px(columnGap));
        spare -= gap * (count - 1);
        int shares = int(std::ranges::count_if(columns.children, takesWidth));
        for (int i = 0; i < count && spare != 0 && shares > 0; ++i) {
            if (!takesWidth(columns.children[size_t(i)])) continue;
            // Each share is taken from what is left, so the sum is exact: 7 pixels for two columns
            // become 4 and 3, and -7 become -3 and -4. Fixed columns keep their width.
            int share = (spare + shares - 1) / shares;
            widths[size_t(i)] += share;
            spare -= share;
            --shares;
        }
        return {std::move(widths), gap};
    }

    // ---- rows ----

    int rowChildWidth(const DialogElement& child) const {
        // An UpDown takes no width of its own, because it is displayed in the field before it.
        if (isInside(child)) return 0;
        return std::max(px(child.width), blockWidth(child, {}));
    }

    // A check box or radio button keeps more distance from the text before it, which may belong to another one.
    static int gapBehind(const DialogElement& row, size_t i) {
        // Skips an UpDown, so the gap depends on the next element that takes room. The last one
        // has no gap behind it.
        const auto next = std::find_if_not(row.children.begin() + std::ptrdiff_t(i) + 1, row.children.end(), isInside);
        const bool isEven = row.flags & DialogElement::Even;
        return next == row.children.end() ? 0 : px(isMark(*next) && !isEven ? look::spaceLabelGap : look::spaceInline);
    }

    int rowWidth(const DialogElement& row, const Scope& scope) const {
        int width = 0, widest = 0, count = 0;
        for (size_t i = 0; i < row.children.size(); ++i) {
            if (isInside(row.children[i])) continue;
            int own = rowChildWidth(row.children[i]);
            bool label = i == 0 && hasLabel(row);
            // A label takes at least the common label width of the pile, even if its own text is
            // shorter.
            width += label ? std::max(scope.labelWidth, own + px(look::spaceLabelGap)) : own + gapBehind(row, i);
            widest = std::max(widest, own);
            ++count;
        }
        // Even cells are as wide as the widest element, so the sum of the single widths doesn't
        // apply.
        return row.flags & DialogElement::Even ? widest * count + px(look::spaceInline) * std::max(0, count - 1)
                                               : width;
    }

    void placeRow(const DialogElement& row, const Scope& scope, RECT area) {
        int spare = area.width() - rowWidth(row, scope);
        int shares = 0, count = 0;
        for (const DialogElement& child : row.children) {
            shares += stretches(child);
            count += !isInside(child);
        }
        // The width of a cell, from the actual width of the row: with 316 pixels, a gap of 8 and
        // three elements, (316 - 16) / 3 = 100, and the cells begin at 0, 108 and 216. The
        // elements keep their own width at the left of their cells.
        int even = (area.width() - px(look::spaceInline) * (count - 1)) / std::max(count, 1);
        int x = area.left;
        const bool besideFirstLine = std::ranges::any_of(row.children, isTall);
        for (size_t i = 0; i < row.children.size(); ++i) {
            const DialogElement& child = row.children[i];
            if (isInside(child)) {
                // Gets an empty rectangle, but stays in the list directly behind its field.
                controls.push_back({&child, {}});
                continue;
            }
            int width = rowChildWidth(child), next;
            if (row.flags & DialogElement::Even) {
                next = x + even + px(look::spaceInline);
            } else if (i == 0 && hasLabel(row)) {
                // Counted from the left edge of the row and not from the label's own end, which
                // aligns the fields of several rows.
                next = area.left + std::max(scope.labelWidth, width + px(look::spaceLabelGap));
            } else {
                if (stretches(child)) {
                    // Shares the spare width like placePile() shares the height. It is negative if
                    // the row is too narrow; an element shrinks to 0 at most, and the rest passes
                    // to the following ones.
                    const int before = std::exchange(width, std::max(0, width + spare / shares));
                    spare -= width - before;
                    --shares;
                }
                next = x + width + gapBehind(row, i);
            }
            const bool isLine = child.kind == DialogElement::Control && !isTall(child) && !grows(child) &&
                                child.height <= look::fieldHeight;
            // Beside a list or another tall control, a single line is centred in the height of one
            // field at the top instead of the whole row.
            const int bottom = besideFirstLine && isLine ? area.top + px(look::fieldHeight) : area.bottom;
            placeInRow(child, {x, area.top, x + width, bottom});
            x = next;
        }
    }

    // Containers take spare width unless they are Fixed. Controls need the Stretch flag, and a
    // width in the template overrides it.
    static bool stretches(const DialogElement& element) {
        return !isInside(element) &&
               (element.kind == DialogElement::Control ? (element.flags & DialogElement::Stretch) && !element.width
                                                       : !(element.flags & DialogElement::Fixed));
    }

    // Elements are vertically centred in their row.
    void placeInRow(const DialogElement& child, RECT area) {
        // Growing elements keep the full height of the row. Others keep their own: a height of 16
        // in a row of 28 begins 6 pixels lower.
        if (!grows(child)) {
            int height = blockHeight(child, {}, area.width());
            area.top += (area.height() - height) / 2;
            area.bottom = area.top + height;
        }
        placeBlock(child, {}, area);
    }

    void placeButtons(const DialogElement& row, RECT area) {
        // Leaves out the room for the separating line that blockHeight() added.
        if (row.flags & DialogElement::Line) area.top += px(look::spaceMargin + look::lineWidth);
        int x = area.left;
        for (const DialogElement& child : row.children) {
            if (!(child.flags & DialogElement::Left)) continue;
            int width = rowChildWidth(child);
            placeInRow(child, {x, area.top, x + width, area.bottom});
            x += width + px(look::spaceInline);
        }
        // Begins one gap beyond the right edge, because the loop subtracts a gap for each button.
        // With the edge at 400, a gap of 8 and widths of 90 and 80, x becomes 408 - 98 - 88 = 222,
        // and the buttons cover 222 to 312 and 320 to 400. Elements with the Left flag were placed
        // before, so they also come first in the list.
        x = area.right + px(look::spaceInline);
        for (const DialogElement& child : row.children)
            if (!(child.flags & DialogElement::Left)) x -= rowChildWidth(child) + px(look::spaceInline);
        for (const DialogElement& child : row.children) {
            if (child.flags & DialogElement::Left) continue;
            int width = rowChildWidth(child);
            // Fills the height of the row, unlike the elements on the left, which placeInRow()
            // centres.
            controls.push_back({&child, {x, area.top, x + width, area.bottom}});
            x += width + px(look::spaceInline);
        }
    }

    // ---- controls ----

    int controlWidth(const DialogElement& control) const {
        if (isInside(control)) return 0;
        int least = px(control.width);
        // A text that begins with # adds no width.
        int text = control.text.starts_with('#')
                       ? 0
                       : ruler.width(control.text, control.style & SS_HEADING && is(control, "Static"));
        if (isMark(control)) return std::max(least, px(look::check + look::spaceInline) + text);
        if (is(control, "Button")) {
            if (control.style & (BS_ICON | BS_BITMAP)) return std::max(least, px(look::buttonHeight + 2));
            // Otherwise the text is its tooltip.
            const bool showsText = text && (control.style & BS_TYPEMASK) != BS_OWNERDRAW;
            // A width from the template is exact for a button without visible text, but only a
            // minimum for one with text: without scaling, a width of 30 and a text of 50 give 50 +
            // 24 = 74. If the template has no width, look::buttonWidth is the minimum.
            return least && !showsText ? least : std::max(least ? least : px(look::buttonWidth), text + px(24));
        }
        if (is(control, "Static")) {
            if (isLine(control)) return least;
            if (isPicture(control)) return least ? least : px(16);
            // Long texts are wrapped instead of making the dialog wider.
            return control.flags & DialogElement::Stretch ? std::max(least, std::min(text, px(wideField)))
                                                          : std::max(least, text);
        }
        // Other controls take the width from the template as it is; their text doesn't matter,
        // since it is content that can change.
        if (least) return least;
        bool number = is(control, "Edit") && (control.style & ES_NUMBER);
        return px(number ? narrowField : wideField);
    }

    int controlHeight(const DialogElement& control, int width) const {
        if (control.height) return px(control.height);
        if (isMark(control)) return px(markHeight);
        if (is(control, "Static")) {
            if (isLine(control)) return px(look::lineWidth);
            if (isPicture(control)) return control.width ? px(control.width) : px(16);
            // Texts shortened with an ellipsis stay on one line, so they aren't measured for
            // wrapping. A number of lines in the template takes precedence over both.
            bool breaks =
                (control.flags & DialogElement::Stretch) && !(control.style & (SS_ENDELLIPSIS | SS_PATHELLIPSIS));
            int lines = control.lines ? control.lines : breaks ? ruler.lineCount(control.text, width) : 1;
            return px(look::textLine) * std::max(lines, 1);
        }
        if (is(control, "Edit") && (control.style & ES_MULTILINE))
            return px(look::textLine) * (control.lines ? control.lines : 4) + 2 * px(innerEdge + 1);
        // A simple combo box shows its list permanently, so it needs the height of a list. The
        // types of combo boxes are numbers in the lowest two bits, not single flags, hence the
        // comparison.
        if (is(control, "ListBox") || is(control, "ListView") || is(control, "TreeView") ||
            (is(control, "ComboBox") && (control.style & 3) == CBS_SIMPLE))
            return px(look::listRow) * (control.lines ? control.lines : listLines) + 2 * px(innerEdge);
        if (is(control, "Progress")) return px(look::progress);
        if (is(control, "ScrollBar")) return px(look::scrollBar);
        return px(look::fieldHeight);
    }
    static bool isLine(const DialogElement& control) {
        // The types of a Static are consecutive numbers, so the range also includes the vertical
        // line between these two.
        DWORD type = control.style & SS_TYPEMASK;
        return type >= SS_ETCHEDHORZ && type <= SS_ETCHEDFRAME;
    }
    static bool isPicture(const DialogElement& control) {
        DWORD type = control.style & SS_TYPEMASK;
        return type == SS_ICON || type == SS_BITMAP;
    }

    const TextRuler& ruler;
};
} // namespace

DialogLayout layOutDialog(const DialogTemplate& dialog, SIZE least, const TextRuler& ruler, SIZE most) {
    Layout layout(ruler);
    // A page gets the smaller inner distance as its margin, because it is a child of another
    // window.
    int margin = dialog.flags & DialogTemplate::Page ? px(look::spaceInline) : px(look::spaceMargin);
    auto scope = layout.scopeFor(dialog.children);
    // `least` and `most` include the margins, which are taken off for the contents and added again
    // in the result. With a least width of 300, margins of 16 and contents of 250, the contents
    // get 268 and the dialog 300.
    int width = std::max(least.cx - 2 * margin, layout.pileWidth(dialog.children, scope));
    // Applied after `least`, so the upper limit wins if they contradict. It must also come before
    // the height is measured, because a narrower dialog may need more lines.
    width = std::min(width, most.cx - 2 * margin);
    int height = std::max(least.cy - 2 * margin, layout.pileHeight(dialog.children, scope, width));
    // If this cuts the height, placePile() gets less than it measured and reduces the growing
    // elements.
    height = std::min(height, most.cy - 2 * margin);
    layout.placePile(dialog.children, scope, {margin, margin, margin + width, margin + height});
    return {{width + 2 * margin, height + 2 * margin}, std::move(layout.controls)};
}
