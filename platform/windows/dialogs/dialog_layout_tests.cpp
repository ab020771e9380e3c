/*
 * Checks layOutDialog() with a ruler whose letters all have the same width, so that the expected
 * positions can be calculated by hand. Small helpers nest elements into a template, a test lays it
 * out, and placeOf() finds the resulting rectangles by control id. A layout holds only pointers to
 * elements, so each test keeps its template in a local variable while it uses the layout. The
 * expected numbers come from a margin of 12 pixels at the edges of the client area and 7 pixels
 * per letter, unless a test sets another width.
 */
#include "platform/windows/dialogs/dialog_layout.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "platform/windows/controls/control_styles.h"

namespace {
struct EvenLetters : TextRuler {
    int letter = 7;
    int width(std::string_view text, bool) const override { return int(text.size()) * letter; }
    int lineCount(std::string_view text, int width) const override {
        // Rounds up: 15 letters need 105 pixels, which makes (105 + 99) / 100 = 2 lines at a width
        // of 100. The parameter hides the method of the same name, hence this->. A width of 0 must
        // not reach the division.
        return width > 0 ? (this->width(text, false) + width - 1) / width : 1;
    }
};

DialogElement control(std::string windowClass, DWORD style, std::string text = {}, int id = -1) {
    DialogElement element;
    element.windowClass = std::move(windowClass);
    element.style = style;
    element.text = std::move(text);
    element.id = id;
    return element;
}
DialogElement label(std::string text) { return control("Static", SS_LEFT, std::move(text)); }
// Stretches to the right edge, unlike number(), which has no flag and so shows where a field of
// its own width ends up.
DialogElement edit(int id) {
    DialogElement element = control("Edit", ES_AUTOHSCROLL, {}, id);
    element.flags = DialogElement::Stretch;
    return element;
}
DialogElement number(int id) { return control("Edit", ES_NUMBER, {}, id); }
DialogElement group(DialogElement::Kind kind, std::vector<DialogElement> children, std::string text = {}) {
    DialogElement element;
    element.kind = kind;
    element.children = std::move(children);
    element.text = std::move(text);
    return element;
}
DialogElement row(std::vector<DialogElement> children) { return group(DialogElement::Row, std::move(children)); }

// Mixes the cases that have to agree on one column of labels: plain rows, a row with text behind
// its field, and rows that are children of a check box and therefore indented. The buttons have
// one on the left and two on the right.
DialogTemplate sample() {
    DialogElement check = control("Button", BS_AUTOCHECKBOX, "Date", 10);
    check.children = {row({control("Button", BS_AUTORADIOBUTTON, "In the last", 11), number(12),
                           control("UpDown", UDS_ALIGNRIGHT, {}, 13), label("days")}),
                      row({label("Look at a date"), edit(14)})};
    DialogElement reset = control("Button", BS_PUSHBUTTON, "Reset", 20);
    reset.flags = DialogElement::Left;
    DialogTemplate dialog;
    dialog.children = {
        group(DialogElement::Group,
              {row({label("Name"), edit(1)}), row({label("Thumbnails to keep"), number(2), label("in use")}), check},
              "Where"),
        group(DialogElement::Buttons, {reset, control("Button", BS_DEFPUSHBUTTON, "Search", 1001),
                                       control("Button", BS_PUSHBUTTON, "Cancel", 1002)})};
    return dialog;
}

// Labels keep the id -1 and can't be told apart here, so a control needs its own id to be looked
// up. An id that isn't found gives an empty rectangle at 0, 0.
RECT placeOf(const DialogLayout& layout, int id) {
    for (const PlacedControl& placed : layout.controls)
        if (placed.element->id == id) return placed.place;
    return {};
}
} // namespace

TEST(DialogLayout, FieldsBeginAndEndOnOneLine) {
    DialogTemplate dialog = sample();
    DialogLayout layout = layOutDialog(dialog, {520, 0}, EvenLetters());
    EXPECT_EQ(layout.size.cx, 520);
    // "Thumbnails to keep" has 18 letters: 12 + 126 + 16 = 154. The indented "In the last" begins
    // at 34 and ends at 111, so it doesn't push the column further.
    int fields = 12 + 18 * 7 + 16; // behind the longest label and the gap
    for (int id : {1, 2, 12, 14})
        EXPECT_EQ(placeOf(layout, id).left, fields) << id;
    // The right margin: 520 - 12. The field below the check box must end there too, although its
    // row begins further right.
    EXPECT_EQ(placeOf(layout, 1).right, 508);
    EXPECT_EQ(placeOf(layout, 14).right, 508);
    EXPECT_EQ(placeOf(layout, 2).top - placeOf(layout, 1).top, 34);
    EXPECT_EQ(placeOf(layout, 11).left, 12 + 22);
    EXPECT_EQ(placeOf(layout, 20).left, 12);
    EXPECT_EQ(placeOf(layout, 1002).right, 508);
    EXPECT_EQ(placeOf(layout, 1001).right, placeOf(layout, 1002).left - 8);
}

TEST(DialogLayout, LongTranslationsMakeTheDialogWiderAndNothingOverlaps) {
    DialogTemplate dialog = sample();
    // At 40 pixels a letter, the longest label alone takes 18 * 40 = 720 pixels, so the dialog
    // can't stay at the 520 it was given as its minimum.
    for (int letter : {7, 15, 40}) {
        EvenLetters ruler;
        ruler.letter = letter;
        DialogLayout layout = layOutDialog(dialog, {520, 0}, ruler);
        for (size_t i = 0; i < layout.controls.size(); ++i) {
            const RECT& a = layout.controls[i].place;
            // An up-down control is left out only as a; controls later in the list are still
            // compared with it as b.
            if (layout.controls[i].element->windowClass == "UpDown") continue;
            EXPECT_FALSE(a.empty());
            EXPECT_GE(a.left, 12);
            EXPECT_LE(a.right, layout.size.cx - 12);
            EXPECT_LE(a.bottom, layout.size.cy - 12);
            for (size_t j = 0; j < i; ++j) {
                const RECT& b = layout.controls[j].place;
                // Rectangles that merely touch don't count as overlapping, because right and
                // bottom are the first pixels outside.
                EXPECT_FALSE(a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom) << i << j;
            }
            const DialogElement& element = *layout.controls[i].element;
            EXPECT_GE(a.width(), ruler.width(element.text, false)) << element.text;
        }
    }
}

// "Colours" on the second page is the longest label, yet it also moves the fields of the first
// page and of the row below the pages. That row has to stand below the taller page, the one with
// two rows, whichever page is visible.
TEST(DialogLayout, PagesShareTheirPlaceAndTheColumnOfLabels) {
    DialogTemplate dialog;
    dialog.children = {group(DialogElement::Pages, {group(DialogElement::Column, {row({label("A"), edit(1)})}),
                                                    group(DialogElement::Column, {row({label("Colours"), edit(2)}),
                                                                                  row({label("B"), edit(3)})})}),
                       row({label("File"), edit(4)})};
    DialogLayout layout = layOutDialog(dialog, {300, 0}, EvenLetters());
    EXPECT_EQ(placeOf(layout, 1), placeOf(layout, 2));
    EXPECT_EQ(placeOf(layout, 4).left, placeOf(layout, 1).left);
    EXPECT_EQ(placeOf(layout, 4).top, placeOf(layout, 3).bottom + 20);
}

TEST(DialogLayout, FixedColumnsLeaveTheRoomToTheOthers) {
    DialogElement wide = group(DialogElement::Column, {edit(1)}), fixed = group(DialogElement::Column, {edit(2)});
    fixed.flags = DialogElement::Fixed;
    fixed.width = 200;
    DialogTemplate dialog;
    dialog.children = {group(DialogElement::Columns, {wide, fixed})};
    DialogLayout layout = layOutDialog(dialog, {800, 0}, EvenLetters());
    EXPECT_EQ(placeOf(layout, 2).width(), 200);
    EXPECT_EQ(placeOf(layout, 2).right, 788);
    // The fixed column begins at 788 - 200 = 588, and the gap of 24 before it leaves 564 as the
    // right edge of the other.
    EXPECT_EQ(placeOf(layout, 1).right, 788 - 200 - 24);
    const int natural = layOutDialog(dialog, {}, EvenLetters()).size.cx;
    // With no minimum, the first layout gives the width that the controls need. Taking away 8
    // pixels must cost only the gap, which goes from 24 to 16.
    layout = layOutDialog(dialog, {}, EvenLetters(), {natural - 8, 800});
    EXPECT_EQ(placeOf(layout, 2).left - placeOf(layout, 1).right, 16) << "columns come closer before they shrink";
}

TEST(DialogLayout, WhatGrowsOrStretchesMakesRoomOnASmallScreen) {
    DialogElement picture = control("Static", 0, {}, 1), wide = edit(2);
    picture.height = 350;
    picture.flags = DialogElement::Stretch | DialogElement::Grow;
    // The copy is made before the id is changed, so both columns have the same content but their
    // fields can be told apart.
    DialogElement left = group(DialogElement::Column, {row({label("Red"), wide})}), right = left;
    right.children[0].children[1].id = 3;
    left.width = right.width = 264;
    DialogTemplate dialog;
    DialogElement growing = row({control("Static", 0, {}, 5), control("Static", 0, {}, 6)});
    growing.children[1].flags = DialogElement::Grow;
    growing.height = 90;
    dialog.children = {picture, growing, group(DialogElement::Columns, {left, right}),
                       group(DialogElement::Buttons, {control("Button", BS_DEFPUSHBUTTON, "Apply", 4)})};
    const DialogLayout natural = layOutDialog(dialog, {1000, 0}, EvenLetters());
    // Both directions are too small: the two columns of 264 need 528 pixels without gap or
    // margins, and the height lacks 100. The maximum also has to win over the minimum width of
    // 1000.
    const SIZE screen{400, natural.size.cy - 100};
    const DialogLayout small = layOutDialog(dialog, {1000, 0}, EvenLetters(), screen);
    EXPECT_EQ(small.size, screen);
    // The picture gives up all of the missing height: 350 - 100. Control 6 grows as well but
    // shares its row with control 5, so it must keep its height.
    EXPECT_EQ(placeOf(small, 1).height(), 250);
    EXPECT_EQ(placeOf(small, 6).height(), placeOf(natural, 6).height()) << "other things stand beside it";
    EXPECT_EQ(placeOf(small, 4).bottom, screen.cy - 12);
    EXPECT_EQ(placeOf(small, 3).right, screen.cx - 12);
    EXPECT_GT(placeOf(small, 2).width(), 80);
}

// Lines with a field are 34 pixels apart, lines with only check boxes 24; one field in either of
// two neighbouring lines is enough for the larger distance. Middles are compared so that the
// heights of the controls don't matter.
TEST(DialogLayout, MarksKeepTheDistanceFromLineToLineAndAwayFromOtherTexts) {
    const auto check = [](int id) { return control("Button", BS_AUTOCHECKBOX, "Smooth", id); };
    DialogTemplate dialog;
    dialog.children = {row({label("Quality"), number(1)}), row({check(2), check(3)}), check(4),
                       row({label("Colours"), number(5)})};
    const DialogLayout layout = layOutDialog(dialog, {300, 0}, EvenLetters());
    const auto middle = [&](int id) { return (placeOf(layout, id).top + placeOf(layout, id).bottom) / 2; };
    EXPECT_EQ(middle(2) - middle(1), 34);
    EXPECT_EQ(middle(4) - middle(2), 24);
    EXPECT_EQ(middle(5) - middle(4), 34);
    EXPECT_EQ(placeOf(layout, 3).left - placeOf(layout, 2).right, 16);
}
