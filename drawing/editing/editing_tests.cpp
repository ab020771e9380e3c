// Tests for editing selected objects. Each edit must be a single undo step.
#include <gtest/gtest.h>

#include "drawing/document/test_document.h"
#include "drawing/editing/curves.h"
#include "drawing/geometry/shapes.h"
#include "drawing/geometry/transform_path.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/pen_pack.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/painting/mapper.h"
#include "drawing/services/tool_events.h"
#include "platform/graphics/gdi.h"
#include "platform/windows/test_window.h"

namespace {
using Selection = IVnxSelection;

// Gives the tests one document with a selection and an undo manager. Objects are made by the test
// document, edited through the selection and then checked by their places or by the text from
// shown().
class EditingTest : public OneDocumentTest {
protected:
    Selection& selection() { return *test->selection; }
    // Lists the first layer of page 1 from the bottom to the top, with the members of a group in
    // parentheses. The numbers are left edges divided by 100: add(3) makes a square from 300 to
    // 350, which is shown as 3, and as 4 after a move by 100.
    std::string shown() const { return TestDocument::describe(pageOf(test->data().GetPage(1))->layer(0)); }
    // Starts from an empty selection and selects in the order of the list. That order matters
    // where the first object is the reference.
    void select(const std::vector<tagOBJECTDATA>& objects) {
        selection().DeselectAll();
        for (const tagOBJECTDATA& object : objects)
            EXPECT_EQ(selection().SelectObject(&object), S_OK);
    }
    static RECT place(const tagOBJECTDATA& object) {
        RECT own;
        object.object->GetBounds(&own, CCustomObject::own);
        return own;
    }
    std::vector<tagOBJECTDATA> selected() {
        std::vector<tagOBJECTDATA> objects;
        // Walks by positions, as there is no call that returns the whole selection; each new
        // element is filled in place.
        for (CStdNode* at = selection().GetFirstPosition(); at; at = selection().GetNextPosition(at, true))
            selection().GetObjectDataAt(at, &objects.emplace_back());
        return objects;
    }
};

// A selection that belongs to no document must answer calls without failing badly. Some edits
// report that there is nothing to do, others that they were called at a wrong time.
TEST_F(EditingTest, NothingIsSelectedWithoutADocument) {
    const auto alone = createObject<IVnxSelection>(CLSID_VnxSelection);
    EXPECT_EQ(alone->DeleteSelected(), S_FALSE);
    EXPECT_EQ(alone->Arrange(Selection::align, 0x11, Selection::toPage), S_FALSE);
    EXPECT_EQ(alone->MoveToLayer(-1), S_FALSE);
    EXPECT_EQ(alone->ConvertToShapes(), S_FALSE);
    for (const HRESULT result : {alone->Group(), alone->BreakApart(), alone->BringToFront(), alone->Lock()})
        EXPECT_EQ(result, E_UNEXPECTED);
}

TEST_F(EditingTest, ArrangesWholeGroupsToWhatIsAskedFor) {
    // The group covers 300 to 600 and 0 to 400, so it is 300 wide and 400 high.
    const tagOBJECTDATA one = test->add({100, 100, 200, 150}), two = test->add({300, 300, 340, 400}),
                        three = test->add({500, 0, 600, 50}), group = test->group({two, three});
    RECT page;
    test->document->GetPageRect(&page);
    select({one, group});
    EXPECT_EQ(selection().Arrange(Selection::align, Selection::lowX | Selection::lowY, Selection::toPage), S_OK);
    EXPECT_EQ(place(one), (RECT{page.left, page.top, page.left + 100, page.top + 50}));
    EXPECT_EQ(place(group), (RECT{page.left, page.top, page.left + 300, page.top + 400}));
    // 500 - 300 = 200, the same distance as before the group was moved.
    EXPECT_EQ(place(three).left - place(two).left, 200) << "the members keep their places in it";
    // Both axes and both objects are taken back by a single step.
    EXPECT_EQ(test->undo->Undo(), S_OK);
    EXPECT_EQ(place(two), (RECT{300, 300, 340, 400}));

    select({one, group});
    // The reference is the first selected object, whose lower edge is at 150. The group moves up
    // from 400.
    EXPECT_EQ(selection().Arrange(Selection::align, Selection::highY, Selection::toFirst), S_OK);
    EXPECT_EQ(place(one).top, 100) << "the others come to the first";
    EXPECT_EQ(place(group).bottom, 150);
    // Sizes are compared among the selected objects, so no reference is needed. The group is the
    // widest with 300.
    EXPECT_EQ(selection().Arrange(Selection::sameSize, Selection::largestWidth, Selection::noReference), S_OK);
    EXPECT_EQ(place(one).width(), 300);

    // Aligning does need a reference, and 4 is not a known way to arrange.
    EXPECT_EQ(selection().Arrange(Selection::align, Selection::lowX, Selection::noReference), E_INVALIDARG);
    EXPECT_EQ(selection().Arrange(4, Selection::lowX, Selection::toPage), E_INVALIDARG);
    select({one});
    // The first object is its own reference, so nothing is left to move. Distributing takes at
    // least two objects.
    EXPECT_EQ(selection().Arrange(Selection::align, Selection::lowX, Selection::toFirst), S_FALSE);
    EXPECT_EQ(selection().Arrange(Selection::distribute, Selection::lowX, Selection::toPage), S_FALSE);
}

// Each row changes the order, checks it and takes the change back, so the rows don't depend on
// each other. The objects are numbered from the bottom, and a group counts as one.
TEST_F(EditingTest, PutsObjectsAboveAndUnderOthers) {
    std::vector<tagOBJECTDATA> objects;
    for (int i = 0; i < 6; ++i)
        objects.push_back(test->add(i));
    const tagOBJECTDATA group = test->group({objects[2], objects[3]});
    // The order of selection doesn't matter: 1 and 0 come to the front as 0 and 1. Neighbours move
    // together, so 0 and 1 both pass the group. In the last row 0 is at the bottom already and
    // stays, while the group passes 1.
    const struct {
        HRESULT (Selection::*order)();
        std::vector<tagOBJECTDATA> selected;
        const char* expected;
        HRESULT result = S_OK;
    } cases[] = {
        {&Selection::BringToFront, {objects[1], objects[0]}, "(2 3 )4 5 0 1 "},
        {&Selection::SendToBack, {objects[4], group}, "(2 3 )4 0 1 5 "},
        {&Selection::BringForward, {objects[0], objects[1]}, "(2 3 )0 1 4 5 "},
        {&Selection::BringForward, {objects[4], objects[5]}, "0 1 (2 3 )4 5 ", S_FALSE},
        {&Selection::SendBackward, {objects[4]}, "0 1 4 (2 3 )5 "},
        {&Selection::SendBackward, {group, objects[0]}, "0 (2 3 )1 4 5 "},
    };
    for (const auto& each : cases) {
        select(each.selected);
        // Calls the method through its member pointer.
        EXPECT_EQ((selection().*each.order)(), each.result) << each.expected;
        EXPECT_EQ(shown(), each.expected);
        // Changing the order must not lose the selection.
        EXPECT_EQ(selected().size(), each.selected.size());
        // An edit that returns S_FALSE adds no undo step. Undoing after it would take back the
        // grouping from the beginning of the test.
        if (each.result == S_OK) test->undo->Undo();
        EXPECT_EQ(shown(), "0 1 (2 3 )4 5 ");
    }
}

TEST_F(EditingTest, GroupsAndBlendsAndTakesThemApart) {
    const tagOBJECTDATA one = test->add(1), two = test->add(2), three = test->add(3);
    select({one});
    // A group needs two objects, and a single rectangle can't be ungrouped.
    EXPECT_EQ(selection().Group(), S_FALSE);
    EXPECT_EQ(selection().Ungroup(), S_FALSE);
    select({three, one});
    EXPECT_EQ(selection().Group(), S_OK);
    // The members are in the order of the page, not in the order in which they were selected.
    EXPECT_EQ(shown(), "(1 3 )2 ");
    EXPECT_EQ(selected().size(), 1u);
    EXPECT_EQ(selection().Ungroup(), S_OK);
    // Ungrouping leaves the members together where the group was, so 3 stays below 2. Undo would
    // restore the old order, but Ungroup() doesn't.
    EXPECT_EQ(shown(), "1 3 2 ");
    EXPECT_EQ(selected().size(), 2u);

    EXPECT_EQ(selection().Blend(5, 0), S_OK);
    EXPECT_EQ(shown(), "(1 1 3 )2 ") << "the way lies between the two";
    const tagOBJECTDATA blend = selected().at(0);
    POINT way[2];
    // The way is the second member. It is looked up again after each change, because swapping may
    // put other nodes there.
    auto readWay = [&] { return nextMember(firstMember(blend.node)); };
    ASSERT_EQ(objectOf(readWay())->implementation()->GetLine(way), S_OK);
    // The way leads from centre to centre: the first square covers 100 to 150, so its centre is at
    // 125.
    EXPECT_EQ(way[0], (POINT{125, 25}));
    EXPECT_EQ(way[1], (POINT{325, 25}));
    EXPECT_EQ(selection().Ungroup(), S_FALSE) << "it is no group";
    // Swapping twice restores the order of the ends, with the way still between them.
    for (const char* expected : {"(3 1 1 )2 ", "(1 1 3 )2 "}) {
        EXPECT_EQ(selection().SwapBlend(), S_OK);
        EXPECT_EQ(shown(), expected);
    }
    // A third swap turns the way round, and one undo must restore both the order and the
    // direction.
    selection().SwapBlend();
    objectOf(readWay())->implementation()->GetLine(way);
    EXPECT_EQ(way[0], (POINT{325, 25})) << "it leads the other way now";
    test->undo->Undo();
    EXPECT_EQ(shown(), "(1 1 3 )2 ");
    objectOf(readWay())->implementation()->GetLine(way);
    EXPECT_EQ(way[0], (POINT{125, 25}));
    select({blend});
    EXPECT_EQ(selection().Unblend(), S_OK);
    EXPECT_EQ(shown(), "1 3 2 ") << "the way has gone";
    (void)two;
}

TEST_F(EditingTest, JoinsOutlinesAndKeepsTheSourcesWhenThatFails) {
    // The first two overlap from 50 to 100, and the third one touches neither.
    const tagOBJECTDATA left = test->add({0, 0, 100, 100}), right = test->add({50, 0, 150, 100}),
                        far = test->add({900, 0, 1000, 100});
    const struct {
        int mode;
        std::vector<tagOBJECTDATA> sources;
        std::vector<RECT> results;
    } cases[] = {
        {Selection::unite, {left, right}, {{0, 0, 150, 100}}},
        {Selection::intersect, {left, right}, {{50, 0, 100, 100}}},
        {Selection::intersect, {left, far}, {}},
    };
    for (const auto& each : cases) {
        select(each.sources);
        // With `false` the results replace the sources. An empty intersection is a success too:
        // the sources go and nothing comes in their place.
        EXPECT_EQ(selection().ShapeOperation(each.mode, false, nullptr, 0), S_OK);
        std::vector<RECT> results;
        for (const tagOBJECTDATA& object : selected())
            results.push_back(place(object));
        EXPECT_EQ(results, each.results) << each.mode;
        // The object that wasn't selected remains, so the count is one more than the results.
        EXPECT_EQ(test->data().CountPageObjects(1), 1 + int(results.size()));
        test->undo->Undo();
        EXPECT_EQ(test->data().CountPageObjects(1), 3);
    }

    // If several objects are selected, the given curves are subtracted from each.
    select({right});
    // The array and its records come from the selection and have to go back to FreeRecords(), with
    // the same count.
    tagVNXTRANSPORTHEADER** cutters = nullptr;
    uint32_t count = 0;
    ASSERT_EQ(selection().GetRecords(&cutters, &count, recordCurve, 1), S_OK);
    ASSERT_EQ(count, 1u);
    select({left, far});
    // Nothing was given to subtract, and with several selected objects the call needs the curves.
    EXPECT_EQ(selection().ShapeOperation(Selection::subtract, true, nullptr, 0), E_INVALIDARG);
    EXPECT_EQ(selection().ShapeOperation(Selection::subtract, true, cutters, count), S_OK);
    ASSERT_EQ(selected().size(), 2u);
    // The square from 50 to 150 is cut from the one from 0 to 100, which leaves the left half. The
    // far one doesn't meet it.
    EXPECT_EQ(place(selected()[0]), (RECT{0, 0, 50, 100}));
    EXPECT_EQ(test->data().CountPageObjects(1), 5) << "the sources are kept";
    cutters[0]->size = 80; // a damaged record
    // The results of the last operation are selected now, so the sources are selected again.
    select({left, far});
    EXPECT_EQ(selection().ShapeOperation(Selection::subtract, false, cutters, count), E_INVALIDARG);
    // The sources weren't meant to be kept this time, but the error must leave them in the
    // document.
    EXPECT_EQ(test->data().CountPageObjects(1), 5);
    EXPECT_EQ(selection().FreeRecords(cutters, count), S_OK);
    EXPECT_EQ(selection().ShapeOperation(3, false, nullptr, 0), E_INVALIDARG);
}

TEST_F(EditingTest, CombinesAndBreaksCurves) {
    const tagOBJECTDATA one = test->add(1), two = test->add(2), three = test->add(3);
    select({one});
    EXPECT_EQ(selection().BreakApart(), S_FALSE) << "a rectangle is no curve";
    // The rectangle is replaced by a curve. A second call finds nothing to convert.
    EXPECT_EQ(selection().ConvertToShapes(), S_OK);
    EXPECT_EQ(selected().at(0).object->kind(), ObjectKind::curve);
    EXPECT_EQ(selection().ConvertToShapes(), S_FALSE);
    EXPECT_EQ(selection().BreakApart(), S_FALSE) << "it has one line";
    // `one` describes the object that was replaced, so the data of the new one is read from the
    // selection.
    const tagOBJECTDATA curve = selected()[0];
    select({three, curve});
    EXPECT_EQ(selection().Combine(), S_OK);
    EXPECT_EQ(shown(), "2 1 ") << "where the first one was";
    // The combined curve reaches from the left edge of the first square to the right edge of the
    // third, 100 to 350.
    EXPECT_EQ(place(selected().at(0)), (RECT{100, 0, 350, 50}));
    EXPECT_EQ(selection().BreakApart(), S_OK);
    EXPECT_EQ(shown(), "2 3 1 ");
    EXPECT_EQ(selected().size(), 2u);
    // Undoes until no step is left. The page must be empty then, since adding the objects was
    // undone as well.
    while (test->undo->Undo() == S_OK) {
    }
    EXPECT_EQ(shown(), "");
    (void)two;
}

TEST_F(EditingTest, MovesDistortsAndStraightens) {
    const tagOBJECTDATA one = test->add(1), two = test->add(2), group = test->group({one, two});
    select({group});
    tagTRANSFORMMATRIX2D matrix;
    mtMakeOffsetMatrix(&matrix, nullptr, 100, 0);
    EXPECT_EQ(selection().Transform(&matrix), S_OK);
    // The squares moved from 100 and 200 to 200 and 300.
    EXPECT_EQ(shown(), "(2 3 )");
    EXPECT_EQ(selection().Transform(nullptr), E_INVALIDARG);
    // A move leaves the sides parallel to the axes, so there is nothing to straighten.
    EXPECT_EQ(selection().ConvertObjects(), S_FALSE) << "nothing is turned";
    // Turns by 30 degrees round the centre of the first square. Its bounds grow to 50 * (cos 30 +
    // sin 30), about 68.
    mtMakeRotationMatrix(&matrix, nullptr, 225, 25, 30);
    EXPECT_EQ(selection().Transform(&matrix), S_OK);
    EXPECT_GT(place(one).width(), 60);
    EXPECT_EQ(selection().ConvertObjects(), S_OK);
    // Straightening brings back the old width, with a tolerance for rounding.
    EXPECT_NEAR(place(one).width(), 50, 1);
    // Takes back the straightening and the rotation, but not the move.
    test->undo->Undo();
    test->undo->Undo();
    EXPECT_EQ(shown(), "(2 3 )");
    EXPECT_EQ(place(one), (RECT{200, 0, 250, 50}));

    select({group});
    // Maps the corners of the group to a rectangle twice as wide and high with the same upper left
    // corner. The first square lies in that corner, so it grows from 50 to 100 in both directions.
    const POINT from[] = {{200, 0}, {350, 0}, {350, 50}, {200, 50}},
                to[] = {{200, 0}, {500, 0}, {500, 100}, {200, 100}};
    EXPECT_EQ(selection().ApplyToObjects(from, to), S_OK);
    EXPECT_EQ(place(one), (RECT{200, 0, 300, 100}));
    EXPECT_EQ(selection().ApplyToObjects(from, nullptr), E_INVALIDARG);
}

// Scaling a group scales the widths of its pens as well, by giving its members other pen styles.
// The objects cover the cases that differ: a shared pen, a member of an inner group, a built-in
// pen, a width of 0, no pen, and an object outside of the group that uses the shared pen.
TEST_F(EditingTest, LinesOfAGroupKeepTheirProportions) {
    Holder<IVnxStyleList> styles;
    test->document->GetStyleTable(styles.out());
    const auto penOf = [](const tagOBJECTDATA& object) { return object.object->implementation()->GetStyle(penRole); };
    const auto widthOf = [&](int32_t pen) { return dataOf<tagVNXPENSTYLEDATA>(styleOf(styles.get(), pen))->width; };
    const auto addWithPen = [&](int number, int32_t pen) {
        const tagOBJECTDATA object = test->add(number);
        object.object->implementation()->SetStyle(penRole, pen);
        return object;
    };
    const auto penWith = [&](int width) {
        const tagVNXPENSTYLEDATA data{.width = width};
        // The arrow has no effect on the widths. It is there to check that the scaled pen keeps
        // the references of the old one.
        const StyleReference arrow[] = {{firstArrow, startArrow}};
        return AddedStyle(styles.get(), makeStyle(CLSID_VnxPenStyle, &data, sizeof data, arrow));
    };
    const AddedStyle shared = penWith(300), hairline = penWith(0);
    const tagOBJECTDATA one = addWithPen(1, shared.id()), two = addWithPen(2, shared.id()),
                        three = addWithPen(3, widePen), four = addWithPen(4, hairline.id()), five = test->add(5),
                        alone = addWithPen(6, shared.id()),
                        group = test->group({one, test->group({two, three}), four, five});
    const std::vector<tagOBJECTDATA> all = {one, two, three, four, five, alone};
    const auto pens = [&] {
        std::vector<int32_t> ids;
        std::ranges::transform(all, std::back_inserter(ids), penOf);
        return ids;
    };
    const auto widths = [&] { return std::vector{widthOf(penOf(one)), widthOf(penOf(three)), widthOf(penOf(four))}; };
    const std::vector<int32_t> before = pens();
    select({group, alone});
    tagTRANSFORMMATRIX2D matrix;
    mtMakeOffsetMatrix(&matrix, nullptr, 100, 50);
    selection().Transform(&matrix);
    mtMakeRotationMatrix(&matrix, nullptr, 225, 25, 30);
    selection().Transform(&matrix);
    // The ids are compared, not just the widths: a matrix that keeps lengths must not create new
    // styles.
    EXPECT_EQ(pens(), before) << "it was only moved and turned";

    const auto scale = [&](double factor) {
        mtMakeScaleMatrix(&matrix, nullptr, 0, 0, factor, factor);
        EXPECT_EQ(selection().Transform(&matrix), S_OK);
    };
    scale(0.5);
    const std::vector<int32_t> after = pens();
    // 300 becomes 150, the built-in pen comes out at 500, and a width of 0 stays 0.
    EXPECT_EQ(widths(), (std::vector{150, 500, 0}));
    // The pen is replaced once for both members, although one of them is in an inner group.
    EXPECT_EQ(penOf(one), penOf(two)) << "they still share a pen";
    EXPECT_EQ(penOf(five), IVnxStyleList::noStyle);
    // It was scaled by the same call, but pens are adapted for the members of groups alone.
    EXPECT_EQ(penOf(alone), shared.id()) << "it is no group";
    const StyleReference* arrow = nullptr;
    EXPECT_EQ(styleOf(styles.get(), penOf(one))->GetReferences(&arrow), 1u);
    test->undo->Undo();
    // One step takes back the matrix and the pens. Redoing brings back the same ids as the first
    // time.
    EXPECT_EQ(pens(), before);
    test->undo->Redo();
    EXPECT_EQ(pens(), after);
    select({group});
    // Shrinks and enlarges repeatedly. Rounded widths must not drift: 150 goes to 45 and back, and
    // after ten rounds it may be wrong by 2 at most.
    for (int i = 0; i < 10; ++i) {
        scale(0.3);
        scale(1 / 0.3);
    }
    EXPECT_NEAR(widths()[0], 150, 2);
    EXPECT_NEAR(widths()[1], 500, 2);
}

// Here the pen isn't a style of the object. The text style refers to fonts, and one of the fonts
// refers to a pen, so scaling has to reach through two levels.
TEST_F(EditingTest, OutlinedLettersOfAGroupKeepTheirOwnPens) {
    Holder<IVnxStyleList> styles;
    test->document->GetStyleTable(styles.out());
    const AddedStyle outlined(styles.get(), makeFont({.face = "Liberation Sans", .fill = blackFill, .pen = widePen})),
        plain(styles.get(), makeFont({.face = "Liberation Sans", .fill = blackFill}));
    // Two letters in one paragraph, the first with an outline and the second without.
    const AddedStyle letters(styles.get(), makeText({{plainParagraph, {{"A", outlined.id()}, {"B", plain.id()}}}}));
    const auto text = createObject<IVnxDrawObject>(CLSID_VnxTextObject);
    text->Init(test->document.get());
    const POINT frame[] = {{0, 0}, {50'000, 0}, {50'000, 20'000}, {0, 20'000}};
    text->SetFrame(frame);
    text->SetStyle(textRole, letters.id());
    tagOBJECTDATA object;
    ASSERT_EQ(test->document->InsertCustomObject(text.get(), 1, 0, &object), S_OK);
    // The text is grouped with a square, since pens are scaled only in groups.
    select({test->group({object, test->add(1)})});
    tagTRANSFORMMATRIX2D matrix;
    mtMakeScaleMatrix(&matrix, nullptr, 0, 0, 0.5, 0.5);
    EXPECT_EQ(selection().Transform(&matrix), S_OK);
    std::vector<int> widths;
    std::vector<StyledShape> shapes;
    text->GetShapes(&shapes);
    for (const StyledShape& shape : shapes) {
        // The styles of a shape start with the fill, so the index is one less than the role.
        const auto pen = styleOf(styles.get(), shape.styles[penRole - 1]);
        widths.push_back(pen ? dataOf<tagVNXPENSTYLEDATA>(pen)->width : 0);
    }
    // The outline of "A" is halved, and "B" must not get a pen from its neighbour.
    EXPECT_EQ(widths, (std::vector{500, 0}));
    test->undo->Undo();
    // Scaling gave the text another style; undoing must restore the old id, not just an equal
    // style.
    EXPECT_EQ(text->GetStyle(textRole), letters.id());
}

TEST_F(EditingTest, CopiesInRowsAndAlongACurve) {
    const tagOBJECTDATA one = test->add(1);
    select({one});
    // Without a matrix the copy lies exactly on the original. The copy is selected instead of it.
    EXPECT_EQ(selection().Duplicate(nullptr), S_OK);
    EXPECT_EQ(shown(), "1 1 ");
    EXPECT_FALSE(one.object->selected);
    test->undo->Undo();
    select({one});
    Holder<IVnxTransformPathEnum> grid;
    // Three columns at distances of 1000 and two rows at 500. With the original in the first place
    // this makes six objects, whose left edges are 100, 1100 and 2100 in both rows.
    ASSERT_EQ(mtGetArrayCopyTransformPath(grid.out(), 3, 2, 1000, 500), S_OK);
    EXPECT_EQ(selection().ArrayCopy(grid.get()), S_OK);
    EXPECT_EQ(shown(), "1 11 21 1 11 21 ");
    ASSERT_EQ(selected().size(), 1u);
    EXPECT_EQ(place(selected()[0]), (RECT{2100, 500, 2150, 550})) << "the last one is selected";
    EXPECT_EQ(test->undo->Undo(), S_OK);
    EXPECT_EQ(shown(), "1 ") << "all of them are one step";
    EXPECT_EQ(test->undo->Redo(), S_OK);
    EXPECT_EQ(shown(), "1 11 21 1 11 21 ");
    test->undo->Undo();

    // A group is copied with its members.
    const tagOBJECTDATA two = test->add(2), group = test->group({one, two});
    select({group});
    tagTRANSFORMMATRIX2D matrix;
    mtMakeOffsetMatrix(&matrix, nullptr, 500, 0);
    EXPECT_EQ(selection().Duplicate(&matrix), S_OK);
    EXPECT_EQ(shown(), "(1 2 )(6 7 )");
    test->undo->Undo();
    EXPECT_EQ(shown(), "(1 2 )");

    tagOBJECTDATA path;
    // It has a layer and a page but no node, so the line is added at the end of the layer.
    const tagOBJECTDATA end = {group.layer, group.page};
    ASSERT_EQ(createCurve(*test->document, lineBetween({0, 1000}, {3000, 1000}), end, IVnxDocument::before, &path),
              S_OK);
    select({path, group});
    EXPECT_EQ(selection().CopyAlongPath(3, false, false), S_OK);
    EXPECT_EQ(test->data().CountPageObjects(1), 5);
    // The group is 150 wide and its centre is placed on the end of the line, so its left edge is
    // at 3000 - 75 = 2925.
    EXPECT_NEAR(place(selected().at(0)).left, 2925, 1) << "the last one stands at its end";
    select({group});
    // With the group alone selected there is no path to follow.
    EXPECT_EQ(selection().CopyAlongPath(3, false, false), S_FALSE);
}

// An object that handles only the command with item 7.
class EditedObject final : public Component<IVnxDrawObject> {
public:
    HRESULT Init(IUnknown*) override { return S_OK; }
    HRESULT GetClassID(CLSID*) override { return E_NOTIMPL; }
    int GetType() override { return ObjectKind::table; }
    HRESULT CanGiveRecord(uint32_t, uint32_t) override { return S_FALSE; }
    HRESULT WriteData(const tagVNXTRANSPORTHEADER*) override { return E_NOTIMPL; }
    HRESULT GetDataSize(uint32_t, uint32_t*, uint32_t) override { return E_NOTIMPL; }
    HRESULT ReadData(uint32_t, uint32_t, void*, uint32_t) override { return E_NOTIMPL; }
    // Reports success and a change for its one command. S_FALSE leaves the command to others.
    HRESULT Edit(const ObjectCommand& command, bool* changed, RECT*) override {
        if (command.source != IVnxSelection::fromDocument || command.item != 7) return S_FALSE;
        *changed = true;
        return S_OK;
    }
};

TEST_F(EditingTest, PassesCommandsThatNoToolTakesToTheObjects) {
    tagOBJECTDATA object;
    const auto edited = Holder<EditedObject>::take(new EditedObject);
    ASSERT_EQ(test->document->InsertCustomObject(edited.get(), 1, 0, &object), S_OK);
    const tagOBJECTDATA other = test->add(1);
    // The commands enter through the tool host of the document, as they do from a menu, and not
    // through the selection.
    const auto tools = Holder<IVnxToolHost>::query(test->document.get());
    auto invoke = [&](int item) {
        InvokedItem command{.context = 1, .item = item};
        return tools->SendEvent(nullptr, ToolEvent::invokeItem, &command);
    };
    const tagSELECTIONINFO* info = nullptr;
    select({object, other});
    // Neither object takes item 6, so the last change is still the selection itself.
    EXPECT_EQ(invoke(6), S_FALSE);
    selection().GetInfo(&info);
    EXPECT_EQ(info->lastChange, SelectionCode::selectObject);
    EXPECT_EQ(invoke(7), S_OK);
    // The information is fetched again after each command instead of relying on the old pointer.
    selection().GetInfo(&info);
    EXPECT_EQ(info->lastChange, SelectionCode::editObjects);
    select({other});
    // The object that knows item 7 still exists but isn't selected, so it isn't asked.
    EXPECT_EQ(invoke(7), S_FALSE);
}

// The marks are drawn so that drawing them again restores the pixels. `progress` carries the state
// between the calls: 0 means that nothing is drawn, -1 that the marks are complete, and another
// value is the position where drawing stopped.
TEST_F(EditingTest, DrawsMarksThatVanishWhenTheyAreDrawnAgain) {
    select({test->add({0, 0, 50, 50}), test->add({60, 0, 90, 50})});
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, 200, 100);
    SelectObject(dc, bitmap);
    // Copies the pixels row by row, so the one at (x, y) has the index y * 200 + x.
    auto picture = [&] {
        std::vector<COLORREF> pixels;
        for (int i = 0; i < 200 * 100; ++i)
            pixels.push_back(GetPixel(dc, i % 200, i / 200));
        return pixels;
    };
    Holder<IVnxMapper> mapper;
    XVnxMapper places;
    places.CreateChildMapper(mapper.out(), true);
    tagTRANSFORMMATRIX2D matrix;
    // The marks show where the objects would be after this matrix: the first one from 100 to 150
    // and from 10 to 60.
    mtMakeOffsetMatrix(&matrix, nullptr, 100, 10);
    const auto empty = picture();
    intptr_t progress = 0;
    EXPECT_EQ(selection().DrawSelection(&matrix, &progress, dc, mapper.get()), S_OK);
    EXPECT_EQ(progress, -1);
    const auto marked = picture();
    EXPECT_NE(marked, empty);
    EXPECT_NE(marked[size_t(30) * 200 + 100], empty[0]) << "the left edge of the first, where it would be";
    // The pixel at (120, 30) is inside the first square, 20 to the right of its edge.
    EXPECT_EQ(marked[size_t(30) * 200 + 120], empty[0]) << "only outlines";
    EXPECT_EQ(selection().DrawSelection(&matrix, &progress, dc, mapper.get()), S_OK);
    // The second call completes the pair, and the state is back at 0.
    EXPECT_EQ(progress, 0);
    EXPECT_EQ(picture(), empty);
    EXPECT_EQ(selection().DrawSelection(&matrix, nullptr, dc, nullptr), E_INVALIDARG);

    // If a mouse movement is pending, nothing is drawn, and so nothing needs to be erased.
    const TestWindow window{"window", {0, 0, 100, 100}, {.style = WS_VISIBLE | WS_POPUP}};
    // The message stays in the queue, since nothing fetches it before the next call.
    PostMessage(window, WM_MOUSEMOVE, 0, 0);
    EXPECT_EQ(selection().DrawSelection(&matrix, &progress, dc, mapper.get()), S_OK);
    // Drawing stopped before the first object, so its position is kept.
    EXPECT_EQ(progress, reinterpret_cast<intptr_t>(selection().GetFirstPosition()));
    EXPECT_EQ(selection().DrawSelection(&matrix, &progress, dc, mapper.get()), S_OK);
    EXPECT_EQ(progress, 0);
    EXPECT_EQ(picture(), empty);
    // Empties the queue, or the pending movement would disturb tests that run later.
    memoryHost().pump();
    // The bitmap is still selected into the context, and GDI doesn't delete a selected bitmap, so
    // the context goes first.
    DeleteDC(dc);
    DeleteObject(bitmap);
}
} // namespace
