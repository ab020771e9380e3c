// Runs each command on drawings of all kinds. After undoing it, the document must be saved as before.
#include <random>

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "v3_engine/conversion/test_conversion.h"
#include "v3_engine/document/change.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/editing/selection_commands.h"
#include "v3_engine/editing/selection_summary.h"
#include "v3_engine/editing/snapping.h"
#include "v3_engine/editing/status_texts.h"
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/objects/blend.h"
#include "v3_engine/objects/ellipse.h"
#include "v3_engine/objects/rectangle.h"

namespace {
using Node = std::shared_ptr<CV3ObjectNode>;
using Others = CV3Selection::Others;
using Again = CV3Selection::Again;

// Works on one page with the layers "Main", number 0, and "Upper", number 1, which lies above it.
// Objects are squares in a row along the top, so a single x is enough to click one.
class Editing : public testing::Test {
protected:
    CV3DocData document{CV3PageSetup()};
    const std::shared_ptr<CV3PageNode> page = document.pages.GetAt(1)->shared_from_this();
    CV3Selection& selection = document.selection;

    void SetUp() override { document.AddLayer({"Upper"}, false); }

    Node insert(const std::shared_ptr<CV3Object>& object, size_t layer = 0) {
        const CV3Place place{page, (*page)->layers.GetAt(layer)->shared_from_this(), nullptr};
        return document.InsertObject(place, object, nullptr, false).shared_from_this();
    }
    template <typename Kind = CV3Rectangle>
    Node box(LONG left, size_t layer = 0) {
        // Spans 100 units from left, so box(500) is hit at 550. The fill gives the clicks an area
        // to hit.
        const auto made = std::make_shared<Kind>();
        made->SetCorners({POINT{left, 0}, {left + 100, 0}, {left + 100, 100}, {left, 100}}, nullptr);
        CV3Fill fill;
        fill.SetKind(CV3Fill::solid);
        made->SetFill(fill, nullptr);
        return insert(made, layer);
    }
    template <typename Kind>
    Node group(const CV3Group::Members& members, size_t layer = 0) {
        const auto made = std::make_shared<Kind>();
        // The group gets its node before its members, since the members name this node as their
        // owner.
        const Node node = insert(made, layer);
        made->SetNode(*node);
        made->SetMembers(members, nullptr);
        return node;
    }
    CV3Place at(const Node& node) const { return document.FindPlace(*node); }
    // By default a click replaces the selection, and a click on the selected object deselects it.
    void click(LONG x, Others others = Others::leave, Again again = Again::deselects) {
        selection.Click(page, {{x, 50}}, others, again);
    }
    std::vector<const CV3ObjectNode*> selected() const {
        std::vector<const CV3ObjectNode*> nodes;
        for (const CV3Place& place : selection.GetObjects())
            nodes.push_back(place.object.get());
        return nodes;
    }
    bool areSelected(const CV3Group::Members& nodes) const {
        // The order doesn't matter, but each node must occur exactly once and no other may be
        // selected.
        auto found = selected();
        return found.size() == nodes.size() &&
               std::ranges::all_of(nodes, [&](const Node& node) { return std::ranges::count(found, node.get()) == 1; });
    }
    // Counts the lower layer only. Groups and their members are separate entries in its list.
    size_t count() const { return (*(*page)->layers.GetFirst())->objects.GetCount(); }
};

TEST_F(Editing, clicksTakeWhatLiesOnTopOfOpenLayers) {
    // low and high lie at the same place, so only the layers decide which of them a click takes.
    const Node low = box(0), other = box(500), high = box(0, 1);
    click(50);
    EXPECT_TRUE(areSelected({high}));
    // Locking a layer also deselects its objects, and the next click reaches through to the layer
    // below.
    document.ModifyLayer("Upper", {.name = "Upper", .isLocked = true}, {});
    EXPECT_TRUE(selection.IsEmpty());
    click(50);
    EXPECT_TRUE(areSelected({low}));
    click(550, Others::stay);
    EXPECT_TRUE(areSelected({low, other}));
    // Neither a click that keeps a selected object nor one on an empty place changes the
    // selection.
    click(50, Others::leave, Again::keeps);
    click(5000);
    EXPECT_TRUE(areSelected({low, other}));
    click(550, Others::stay);
    EXPECT_TRUE(areSelected({low}));
    // The object on the locked layer isn't selected by inverting either.
    selection.Invert(page);
    EXPECT_TRUE(areSelected({other}));
    click(550);
    EXPECT_TRUE(selection.IsEmpty());
    // The second square reaches to 600, so a frame to 599 doesn't contain it and one to 600 does.
    selection.SelectInside(page, {0, 0, 599, 100}, Others::leave);
    EXPECT_TRUE(areSelected({low}));
    selection.SelectInside(page, {500, 0, 600, 100}, Others::stay);
    EXPECT_TRUE(areSelected({low, other}));
}

TEST_F(Editing, groupsAreSelectedWhole) {
    const Node first = box(0), second = box(200), third = box(400), free = box(600), upper = box(800, 1);
    // A group within a group, with one member on another layer.
    const Node inner = group<CV3Group>({first, second}), outer = group<CV3Group>({inner, third, upper});
    click(50);
    EXPECT_TRUE(areSelected({first, second, third, upper, inner, outer}));
    // Counts the four simple objects at all depths, but not the inner group.
    EXPECT_EQ(describeSelection(selection), "1× Group (4)");
    click(650, Others::stay);
    EXPECT_EQ(describeSelection(selection), "2× Object");
    // A click on any member deselects the whole outer group, and only the free square is left.
    click(250, Others::stay);
    EXPECT_TRUE(areSelected({free}));
    selection.Invert(page);
    EXPECT_TRUE(areSelected({first, second, third, upper, inner, outer}));
    // The inner group lies within this frame, but the outer one reaches to 900, so none of its
    // members is taken.
    selection.SelectInside(page, {0, 0, 700, 100}, Others::leave);
    EXPECT_TRUE(areSelected({free}));
}

// Each end can be moved alone. If both are moved, the blend moves with them.
TEST_F(Editing, endsOfBlendsArePickedAlone) {
    const Node start = box(0), end = box(1000), blend = group<CV3Blend>({start, end});
    click(50);
    EXPECT_TRUE(areSelected({start}));
    // With one end selected, inverting gives the other end but not the blend itself.
    selection.Invert(page);
    EXPECT_TRUE(areSelected({end}));
    // The second end completes the pair, so the blend is selected too. One more click on an end
    // then deselects all three.
    click(50, Others::stay);
    EXPECT_TRUE(areSelected({start, end, blend}));
    EXPECT_EQ(describeSelection(selection), "1× Blend");
    click(50, Others::stay);
    EXPECT_TRUE(selection.IsEmpty());
    selection.Select(at(blend));
    EXPECT_TRUE(areSelected({start, end, blend}));
}

TEST_F(Editing, tellsWhatIsSelected) {
    EXPECT_EQ(describeSelection(selection), "---");
    const Node single = box(0);
    click(50);
    EXPECT_EQ(describeSelection(selection), "Rectangle on Main");
    // Two are on the lower layer and one on the upper, hence "multiple layers". They are called
    // circles since width and height are equal.
    const Node circles[] = {box<CV3Ellipse>(200), box<CV3Ellipse>(400), box<CV3Ellipse>(600, 1)};
    selection.Clear();
    for (const Node& each : circles)
        selection.Select(at(each));
    EXPECT_EQ(describeSelection(selection), "3× Circle multiple layers");
    // With a rectangle among them, the common name is the general "Object".
    selection.Select(at(single));
    EXPECT_EQ(describeSelection(selection), "4× Object multiple layers");
    // All four objects are now in two groups of different kinds, and only the groups are counted.
    group<CV3CombinedGroup>({single, circles[0]});
    group<CV3Group>({circles[1], circles[2]});
    selection.SelectAll(page);
    EXPECT_EQ(describeSelection(selection), "2× Different group");

    const CV3Mapper mapper(document.GetMeasure(), CV3Unit::Of(CV3Unit::millimetres));
    // A unit is a thousandth of a millimetre, so 1500 gives 1.50 mm and -20 gives -0.02 mm.
    EXPECT_EQ(positionText(POINT{1500, -20}, &mapper), "x: 1.50 mm y: -0.02 mm");
    // Without a point, placeholders are shown, and no mapper is needed.
    EXPECT_EQ(positionText({}, nullptr), "x: ---.--    y: ---.--   ");
    EXPECT_EQ(distanceText(POINT{1500, -20}, &mapper), "dx: 1.50 mm dy: -0.02 mm");
    EXPECT_EQ(angleText(45), "Angle: 45.0°");
    EXPECT_EQ(radiusText(25400, &mapper), "r: 25.40 mm");
}

// Copies of members belong to the copy of their group, not to the original group.
TEST_F(Editing, copiesComeInRows) {
    const Node first = box(0), second = box(200), whole = group<CV3Group>({first, second});
    selection.Select(at(whole));
    repeatSelection(document, {3, 2}, {1000, 500});
    // Three columns by two rows are six groups, the original included, each with a node of its own
    // and two members.
    EXPECT_EQ(count(), 18);
    std::vector<POINT> corners;
    // Only groups have members, so the loop skips the squares.
    for (const Node& node : (*(*page)->layers.GetFirst())->objects)
        if (const auto members = (*node)->GetMembers(); !members.empty()) {
            ASSERT_EQ(members.size(), 2);
            for (const Node& member : members)
                EXPECT_EQ((*member)->GetOwner(), node);
            const CV3Bounds& bounds = (*node)->GetShapeBounds();
            EXPECT_EQ(bounds.Width(), 300);
            corners.push_back({bounds.left, bounds.top});
        }
    EXPECT_EQ(corners, (std::vector<POINT>{{0, 0}, {1000, 0}, {2000, 0}, {0, 500}, {1000, 500}, {2000, 500}}));
    // The originals stay selected, not the copies.
    EXPECT_TRUE(areSelected({first, second, whole}));
    // A single column and row is the original alone, so nothing is added.
    repeatSelection(document, {1, 1}, {1000, 500});
    EXPECT_EQ(count(), 18);
    duplicateSelection(document, CopySide::below);
    EXPECT_EQ(count(), 21);
    // Objects further down come earlier in the list, so the copy stands right before the original.
    EXPECT_EQ(first->GetPrev()->object->GetShapeBounds().left, 0);
}

TEST_F(Editing, groupsGoWithTheirLastButOneMember) {
    const Node first = box(0), second = box(200), third = box(400);
    selection.Select(at(first));
    // One object is no group, and below, neither is a single group that is selected whole.
    EXPECT_FALSE(groupSelection(document));
    selection.SelectAll(page);
    EXPECT_TRUE(groupSelection(document));
    EXPECT_FALSE(groupSelection(document));
    const Node whole = (*first)->GetOwner();
    EXPECT_TRUE(areSelected({first, second, third, whole}));
    // Four nodes become three, and the group lives on with two members.
    document.RemoveObject(at(third));
    EXPECT_EQ((*whole)->GetMembers().size(), 2);
    // With one member left the group disappears as well, so the count drops from 3 to 1. The last
    // member stays selected without an owner.
    document.RemoveObject(at(second));
    EXPECT_EQ(count(), 1);
    EXPECT_EQ((*first)->GetOwner(), nullptr);
    EXPECT_TRUE(areSelected({first}));
}

TEST_F(Editing, twentyStepsLeadBack) {
    box(0);
    selection.SelectAll(page);
    for (int i = 0; i < 21; ++i) {
        // Joins both moves into one step, so each round moves by 2 and is taken back at once.
        const CV3UndoStep both(document);
        moveSelection(document, {1, 0});
        moveSelection(document, {1, 0});
    }
    for (int i = 0; i < 20; ++i)
        EXPECT_TRUE(document.TakeBackStep());
    // Of 21 steps the oldest was forgotten, so its 2 units remain.
    EXPECT_FALSE(document.TakeBackStep());
    EXPECT_EQ((*selection.GetObjects().front().object)->GetShapeBounds().left, 2);
    // Records a step again, so that the check below shows that changing the pages discards it.
    moveSelection(document, {1, 0});
    document.settings.hasArea = true;
    document.settings.areaPage = 2;
    CV3PageNode& added = document.AddPage(page.get(), true);
    // The number follows its page: a page inserted before it makes 3 of 2, and a removed one makes
    // it 2 again.
    EXPECT_EQ(document.settings.areaPage, 3);
    EXPECT_TRUE(document.RemovePage(*page));
    EXPECT_EQ(document.settings.areaPage, 2);
    // The selected object went with its page.
    EXPECT_TRUE(selection.IsEmpty());
    EXPECT_FALSE(document.TakeBackStep());
    while (document.GetPageCount() > 1)
        EXPECT_TRUE(document.RemovePage(*document.pages.GetLast()));
    // The last page must stay, and so must the master page.
    EXPECT_FALSE(document.RemovePage(added));
    EXPECT_FALSE(document.RemovePage(document.GetMasterPage()));
}

// Random commands in random order. After each, the selection must agree with the tags on the page, and undoing all of
// them must restore the file.
TEST_F(Editing, everythingCanBeTakenBack) {
    // A fixed seed gives the same commands in each run, so a failure can be repeated.
    std::minstd_rand random(1);
    // Gives 0 to most - 1, so most itself never occurs.
    const auto upTo = [&](int most) { return int(random() % unsigned(most)); };
    // Every third object is an ellipse, and the layers alternate.
    for (LONG i = 0; i < 12; ++i)
        i % 3 == 0 ? box<CV3Ellipse>(i * 200, size_t(i % 2)) : box(i * 200, size_t(i % 2));
    const Node blend = group<CV3Blend>({box(0), box(3000)});
    // The path leads from the centre of one end, (50, 50), to that of the other, (3050, 50), with
    // a bend between them. So the commands must also restore a path that was set by hand.
    static_cast<CV3Blend&>(*blend->object)
        .SetPath({{{50, 50}, NodeLink::none, NodeLink::straight},
                  {{1111, 377}, NodeLink::straight, NodeLink::straight},
                  {{3050, 50}, NodeLink::straight}},
                 false, nullptr);
    using Command = std::function<void()>;
    const std::pair<const char*, Command> commands[] = {
        {"move",
         [&] {
             moveSelection(document, {upTo(99), upTo(99)});
         }},
        {"scale",
         [&] {
             // The left edge lands at 0 to 98 and the right one at 700 to 1199, so the objects
             // shrink or grow at random.
             scaleSelection(document, {0, 0, 1000, 1000}, {upTo(99), 0, 700 + upTo(500), 900});
         }},
        {"rotate",
         [&] {
             rotateSelection(document, {500, 50}, float(upTo(360)));
         }},
        {"mirror",
         [&] {
             mirrorSelection(document, {0, 0}, {upTo(99), 100});
         }},
        {"duplicate", [&] { duplicateSelection(document, upTo(2) ? CopySide::above : CopySide::below); }},
        {"repeat",
         [&] {
             repeatSelection(document, {2, 2}, {upTo(3000), 300});
         }},
        {"group", [&] { groupSelection(document); }},
        {"ungroup", [&] { ungroupSelection(document); }},
        {"delete", [&] { deleteSelection(document); }},
    };
    const auto objectOn = [&](size_t layer) -> Node {
        const auto& objects = (*(*page)->layers.GetAt(layer))->objects;
        // nullptr for an empty layer, which the caller skips.
        return objects.IsEmpty() ? nullptr : objects.GetAt(size_t(upTo(int(objects.GetCount()))))->shared_from_this();
    };
    const auto checkSelection = [&] {
        // The selection is kept twice, as a list and as tags on the nodes. The loop compares them
        // node by node, and the total shows whether the list has entries that aren't on the page.
        size_t tagged = 0;
        for (const auto& layer : (*page)->layers)
            for (const Node& node : (*layer)->objects) {
                const bool isSelected = node->tags & CV3ObjectNode::selected;
                tagged += isSelected;
                EXPECT_EQ(isSelected, std::ranges::count(selected(), node.get()) == 1);
                for (const Node& member : (*node)->GetMembers()) {
                    EXPECT_EQ((*member)->GetOwner(), node);
                    // A member must still be in a list of the document, not only known to its
                    // group.
                    EXPECT_NE(member->GetList(), nullptr);
                    // A selected group has all its members selected, but a member may be selected
                    // without its group, as the end of a blend.
                    EXPECT_TRUE(!isSelected || member->tags & CV3ObjectNode::selected);
                }
            }
        EXPECT_EQ(tagged, selection.GetObjects().size());
    };
    for (int round = 0; round < 400 && !HasFailure(); ++round) {
        // Two of three rounds add to the selection that the round before has left.
        if (upTo(3) == 0) selection.Clear();
        // Picks one to four objects; the same one may come twice.
        for (int i = upTo(4); i >= 0; --i)
            if (const Node node = objectOn(size_t(upTo(2)))) selection.Select(at(node));
        const auto before = written(document);
        const size_t steps = document.GetUndoStepCount();
        const auto& [name, run] = commands[upTo(int(std::size(commands)))];
        SCOPED_TRACE(std::to_string(round) + ' ' + name);
        // With few or many objects each recorded change is taken back, so that the page neither
        // runs empty nor fills up. From 7 to 149 objects, about half of the changes stay for later
        // rounds.
        const bool isTried = document.CountObjects() > 6 && document.CountObjects() < 150;
        run();
        checkSelection();
        // At the limit the count no longer grows when a step is added, so there a step is assumed,
        // and the comparison of the file decides.
        const bool isRecorded = document.GetUndoStepCount() != steps || steps == CV3DocData::mostUndoSteps;
        if (isRecorded && written(document) != before && (!isTried || upTo(2))) {
            EXPECT_TRUE(document.TakeBackStep());
            EXPECT_TRUE(written(document) == before);
            // Taking back a step must leave the list and the tags in agreement too.
            checkSelection();
        }
    }
}

TEST(EditingOldDrawings, allKindsOfObjectsComeBack) {
    for (const char* name : {"shapes", "groups", "looks", "texts", "table", "embedded", "pages"}) {
        const auto old = loadOldDrawing(name);
        CV3DocData& document = *old->GetData();
        const RECT from = document.GetMeasure().page;
        const POINT corner = {from.left, from.top};
        const std::pair<const char*, std::function<void()>> commands[] = {
            {"move",
             [&] {
                 moveSelection(document, {1234, 567});
             }},
            {"scale",
             [&] {
                 // Stretches only the width, by 777 units.
                 scaleSelection(document, from, {from.left, from.top, from.right + 777, from.bottom});
             }},
            {"flip",
             [&] {
                 // Left and right change places, which mirrors the objects.
                 scaleSelection(document, from, {from.right, from.top, from.left, from.bottom});
             }},
            {"rotate", [&] { rotateSelection(document, corner, 33.5f); }},
            {"mirror",
             [&] {
                 mirrorSelection(document, corner, {from.right, from.bottom});
             }},
            {"duplicate", [&] { duplicateSelection(document, CopySide::above); }},
            {"repeat",
             [&] {
                 repeatSelection(document, {3, 1}, {1000, 1000});
             }},
            {"group", [&] { groupSelection(document); }},
            {"ungroup", [&] { ungroupSelection(document); }},
            {"delete", [&] { deleteSelection(document); }},
        };
        for (const auto& page : document.pages.GetNodes())
            for (const auto& [command, run] : commands) {
                SCOPED_TRACE(fmt::format("{} {}", name, command));
                // Selected anew for each command, since the one before may have changed the
                // selection.
                document.selection.SelectAll(page);
                const auto before = written(document);
                run();
                // Each earlier step was taken back, so 0 means that this command recorded nothing,
                // as on an empty page.
                if (document.GetUndoStepCount() == 0) continue;
                EXPECT_TRUE(document.TakeBackStep());
                EXPECT_TRUE(written(document) == before);
            }
    }
}

TEST_F(Editing, linesGoOnFromTheirOpenEnds) {
    const auto line = [&](std::vector<PathNode> nodes, size_t layer) {
        const auto made = std::make_shared<CV3Polyline>();
        made->SetNodes(std::move(nodes), false, nullptr);
        return insert(made, layer);
    };
    const auto nodes = [](std::initializer_list<POINT> points) {
        NodePath path;
        path.moveTo(*points.begin());
        for (const POINT point : std::span(points).subspan(1))
            path.lineTo(point);
        return path.nodes;
    };
    // Both lines start at the origin, so there only the layer decides.
    const Node low = line(nodes({{0, 0}, {90000, 0}}), 0), high = line(nodes({{0, 0}, {0, 90000}}), 1);
    // Starts and ends at (90000, 0), on the open end of low. Being closed, it offers no end there,
    // although it lies above.
    line(nodes({{90000, 0}, {0, 90000}, {50000, 50000}, {90000, 0}}), 1); // closed
    CV3Mapper mapper(document.GetMeasure(), CV3Unit::Of(CV3Unit::millimetres));
    mapper.SetScale(254, 1); // a pixel is 100 units
    const auto found = [&](POINT point) {
        const auto end = findLineEnd(page, mapper, point);
        // Without an end the pair holds no node, and its second part means nothing.
        return end ? std::pair(end->line.object, end->end) : std::pair(Node(), PathEnd::start);
    };
    // Four pixels from the common start, the line on the upper layer is found.
    EXPECT_EQ(found({400, 0}), std::pair(high, PathEnd::start));
    EXPECT_EQ(found({89600, 0}), std::pair(low, PathEnd::end));
    // Eleven pixels from the origin are too far.
    EXPECT_EQ(found({1100, 0}).first, nullptr);

    CV3GuideLine guide(true, 1000, 0, 1);
    // Two pixels beside the guide still hit it, three don't.
    EXPECT_EQ(guide.HitDistance({0, 1200}, mapper), 200);
    EXPECT_EQ(guide.HitDistance({0, 1300}, mapper), std::nullopt);
    guide.isFixed = true;
    // A fixed guide can't be hit, even by a point exactly on it.
    EXPECT_EQ(guide.HitDistance({0, 1000}, mapper), std::nullopt);
}

TEST_F(Editing, pointsSnap) {
    const CV3Mapper fine(document.GetMeasure(), CV3Unit::Of(CV3Unit::millimetres), {0, 0, 500, 500});
    CV3Mapper mapper = fine;
    mapper.SetRulerOrigin({0, 0});
    CV3DocumentSettings& settings = document.settings;
    // Switches off snapping to guides; the grid below works without it.
    settings.snaps = false;
    const auto snapped = [&](POINT point) {
        return snapPoint(document, *page, mapper, point, RulerSteps::ignored).point;
    };
    // No grid is shown yet, so the point stays as it is.
    EXPECT_EQ(snapped({12000, 1}), (POINT{12000, 1}));
    document.ShowGrid(true);
    // The lines of the grid are 10000 apart. A point halfway goes away from zero: 15000 becomes
    // 20000 and -5000 becomes -10000.
    for (const auto& [from, to] :
         {std::pair{12000, 10000}, {16000, 20000}, {15000, 20000}, {-6000, -10000}, {-5000, -10000}, {-3000, 0}})
        EXPECT_EQ(snapped({from, 0}), (POINT{to, 0}));
    settings.snaps = settings.snapsToGuides = true;
    settings.snapDistance = 1;
    // A guide on the master page works on the other pages too.
    document.GetMasterPage()->guides.Append(std::make_shared<CV3GuideLine>(false, 12345, 0, 1));
    // In x the guide is near enough and wins over the grid line at 10000. In y there is no guide,
    // so 4000 goes to the grid line at 0.
    EXPECT_EQ(snapped({12346, 4000}), (POINT{12345, 0}));
    settings.snaps = false;
    // A step of 0 in x turns off the grid in both directions, since y stays at 4000 too.
    settings.gridX = 0;
    EXPECT_EQ(snapped({7000, 4000}), (POINT{7000, 4000}));
}
} // namespace
