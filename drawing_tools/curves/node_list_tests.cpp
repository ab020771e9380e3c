// Editing the nodes of curves. Curves are written like SVG paths, with * behind selected nodes.
#include <gtest/gtest.h>

#include <functional>
#include <random>
#include <sstream>

#include "drawing/geometry/path.h"
#include "drawing/services/library.h"
#include "drawing/services/ui_manager.h"
#include "drawing_tools/base/test_page.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/curves/node_list.h"

namespace {
// Turns the text into nodes with the same Append methods that the drawing tools can use. A text
// must begin with M, because the other commands change the last path without checking that there
// is one. Commands, points and stars have to be separated by spaces.
CCurveNodeList parse(const std::string& text) {
    CCurveNodeList list;
    std::istringstream in(text);
    std::string command;
    POINT start;
    const auto point = [&](POINT& p) {
        char comma;
        in >> p.x >> comma >> p.y;
    };
    while (in >> command) {
        CNodePath* path = list.paths.empty() ? nullptr : &list.paths.back();
        if (command == "M") {
            point(start);
            list.paths.emplace_back().nodes.push_back({.at = start});
        } else if (command == "L") {
            POINT end;
            point(end);
            // The start can stay empty, since M has already added the first node and AppendLine
            // takes a start just for a path without nodes.
            path->AppendLine({}, end);
        } else if (command == "C") {
            POINT one, two, end;
            point(one), point(two), point(end);
            path->AppendCurve({}, one, two, end);
        } else if (command == "Z") { // merges the last point with the first one, which it repeats
            // The control point in front of the closing point belongs to the first node now. In "C
            // 2,2 1,1 0,0 Z" the first node gets 1,1 as `before`. This has to happen before
            // pop_back, which also drops a star behind the closing point, so the star must follow
            // M instead.
            path->nodes.front().before = path->nodes.back().before;
            path->nodes.pop_back();
            path->isClosed = true;
        } else if (command == "*") {
            path->nodes.back().isSelected = true;
        }
    }
    return list;
}

// The counterpart of parse: a text in this form comes back unchanged, which the tests below rely
// on where nothing may change. Every path needs at least one node, as nodes[0] is read unchecked.
std::string write(const CCurveNodeList& list) {
    std::string text;
    const auto add = [&](const char* command, std::initializer_list<POINT> points) {
        text += text.empty() ? command : std::string(" ") + command;
        for (const POINT& p : points)
            text += " " + std::to_string(p.x) + "," + std::to_string(p.y);
    };
    for (const CNodePath& path : list.paths) {
        add("M", {path.nodes[0].at});
        if (path.nodes[0].isSelected) text += " *";
        // In a closed path the last segment leads to node 0 again, so the first point is written a
        // second time before Z, as parse expects it.
        for (int i = 0; i < path.segments(); ++i) {
            const CurveNode &from = path.nodes[size_t(i)], &to = path.nodes[size_t(path.next(i))];
            from.startsCurve ? add("C", {from.behind, to.before, to.at}) : add("L", {to.at});
            // The star of node 0 was written behind M. Without the second condition a closed path
            // would show it twice.
            if (to.isSelected && path.next(i) != 0) text += " *";
        }
        if (path.isClosed) text += " Z";
    }
    return text;
}

TEST(NodeList, ChangesWhatIsSelected) {
    using Edit = std::function<bool(CCurveNodeList&)>;
    // A split puts the selection on the new node. In "L 9,0 * L 9,9 *" the segment between both
    // nodes is split once, at 9,4 (4.5 loses its fraction), and 9,9 remains selected because its
    // segment has been split already.
    const Edit insert = &CCurveNodeList::InsertNodes, toLines = &CCurveNodeList::ToLines;
    // Breaking a closed path moves its start: with 9,9 selected, the result begins and ends at 9,9
    // and passes the old start 0,0 as an ordinary node.
    const Edit toCurves = &CCurveNodeList::ToCurves, breaks = &CCurveNodeList::BreakAtNodes;
    // With control points 900 and 100 away on opposite sides, the node already counts as smooth
    // and stays as it is; symmetric gives both the mean distance, 500. Next to a straight segment
    // from -70,0 the control point goes to 70,0, the same length on the other side.
    const auto type = [](NodeKind kind) { return [kind](CCurveNodeList& list) { return list.SetNodeType(kind); }; };
    // Without mayEmpty the only line of a curve survives, but a line beside another path is
    // removed, so the limit applies to the whole list and not to each path.
    const auto remove = [](bool mayEmpty) { return [=](CCurveNodeList& list) { return list.DeleteNodes(mayEmpty); }; };
    // Without a segment the last node is moved onto the first, and its control point moves along:
    // 9,5 at the end 9,0 becomes 0,5 at 0,0.
    const auto close = [](bool segment) { return [=](CCurveNodeList& list) { return list.ClosePaths(segment); }; };
    // Reverse returns nothing, so the comma expression supplies the result that Edit needs.
    const Edit reverse = [](CCurveNodeList& list) { return list.paths[0].Reverse(), true; };
    const struct {
        const char* before;
        Edit edit;
        const char* after; // null if nothing changes
    } cases[] = {
        {"M 0,0 * C 0,80 100,80 100,0", insert, "M 0,0 C 0,40 25,60 50,60 * C 75,60 100,40 100,0"},
        {"M 0,0 L 9,0 * L 9,9 *", insert, "M 0,0 L 9,0 L 9,4 * L 9,9 *"},
        {"M 0,0 L 10,0 L 10,10 *", insert, "M 0,0 L 10,0 L 10,5 * L 10,10"},
        {"M 0,0 L 10,0", insert, nullptr},
        // Would lead back on itself, so it becomes an open line.
        {"M 0,0 * C 0,80 100,80 100,0 L 0,0 Z", toLines, "M 0,0 * L 100,0"},
        {"M 0,0 L 30,0 *", toCurves, "M 0,0 C 10,0 20,0 30,0 *"},
        {"M 0,0 C 1,1 2,2 3,3 * L 9,9", toLines, nullptr},
        {"M 0,0 C 1,1 2,2 3,3 L 9,9 *", toCurves, "M 0,0 C 1,1 2,2 3,3 C 5,5 7,7 9,9 *"},

        {"M 0,0 C 1,1 2,2 3,3 * C 4,4 5,5 9,9", remove(false), "M 0,0 C 1,1 5,5 9,9"},
        {"M 0,0 C 1,1 2,2 3,3 * L 9,9", remove(false), "M 0,0 C 1,1 2,2 9,9"},
        {"M 0,0 * L 3,3 L 9,9 *", remove(false), "M 3,3 L 9,9 *"},
        {"M 0,0 * L 3,3", remove(false), nullptr},
        {"M 0,0 * L 3,3", remove(true), ""},
        {"M 0,0 * L 3,3 M 5,5 L 6,6", remove(false), "M 5,5 L 6,6"},
        {"M 0,0 L 9,0 * L 9,9 L 0,0 Z", remove(false), "M 0,0 L 9,9"},

        {"M 0,0 L 9,0 L 9,9 * L 0,9 L 0,0 Z", breaks, "M 9,9 L 0,9 L 0,0 L 9,0 L 9,9"},
        {"M 0,0 L 9,0 * L 9,9 * L 0,9", breaks, "M 0,0 L 9,0 M 9,0 L 9,9 M 9,9 L 0,9"},

        {"M 0,0 L 9,0 L 9,9", close(true), "M 0,0 L 9,0 L 9,9 L 0,0 Z"},
        {"M 0,0 L 9,0 L 9,9 L 5,9 *", close(false), "M 0,0 * L 9,0 L 9,9 L 0,0 Z"},
        {"M 0,0 C 0,5 9,5 9,0", close(true), "M 0,0 C 0,5 9,5 9,0 C 9,-5 0,-5 0,0 Z"},
        {"M 0,0 C 0,5 9,5 9,0", close(false), "M 0,0 C 0,5 0,5 0,0 Z"},
        {"M 0,0 L 9,0", close(true), nullptr},
        {"M 0,0 L 9,0", close(false), nullptr},
        {"M 0,0 L 9,0 M 0,1 L 1,1 L 1,0", close(true), nullptr}, // several paths, and none is selected

        {"M 0,0 C 1,1 2,2 3,3 L 9,9 *", reverse, "M 9,9 * L 3,3 C 2,2 1,1 0,0"},
        {"M 0,0 C 1,1 2,2 3,3 * L 9,9 L 0,0 Z", reverse, "M 0,0 L 9,9 L 3,3 * C 2,2 1,1 0,0 Z"},

        {"M 0,0 C 0,0 -900,0 0,0 * C 100,0 0,0 500,0", type(NodeKind::smooth), nullptr},
        {"M 0,0 C 0,0 -900,0 0,0 * C 100,0 0,0 500,0", type(NodeKind::symmetric),
         "M 0,0 C 0,0 -500,0 0,0 * C 500,0 0,0 500,0"},
        {"M -70,0 L 0,0 * C 0,50 0,0 500,0", type(NodeKind::symmetric), "M -70,0 L 0,0 * C 70,0 0,0 500,0"},
        {"M -70,0 L 0,0 * L 0,50", type(NodeKind::symmetric), nullptr},
    };
    for (const auto& each : cases) {
        CCurveNodeList list = parse(each.before);
        // The result and the text are checked separately. An edit that reports no change but
        // alters the nodes fails at the second check, as does one that reports a change and makes
        // the wrong one.
        EXPECT_EQ(each.edit(list), each.after != nullptr) << each.before;
        EXPECT_EQ(write(list), each.after ? each.after : each.before) << each.before;
    }
}

// Random paths with all kinds of segments, in the form in which the drawing library stores them.
std::vector<Path> randomPaths(std::mt19937& random) {
    // The conversion to LONG comes before the subtraction; in the unsigned type of the generator,
    // values below 10000 would wrap around. The range is -10000 to 9999.
    const auto point = [&] { return POINT{LONG(random() % 20000) - 10000, LONG(random() % 20000) - 10000}; };
    std::vector<Path> paths(1 + random() % 4);
    for (Path& path : paths) {
        for (int left = 2 + int(random() % 5); left > 0; --left)
            random() % 2 ? path.addCurve(point(), point(), point()) : path.add(point(), nodeLine);
        path.closed = random() % 2;
        // A closed path ends with its first point again, because the comparison below expects the
        // points back exactly as they were given.
        path.add(path.closed ? path.points.front() : point(), nodeEnd);
    }
    return paths;
}

TEST(NodeList, GivesBackTheOutlineThatItWasGiven) {
    // The fixed seed gives the same generator values in each run, so a failure can be repeated.
    std::mt19937 random(7);
    for (int i = 0; i < 200; ++i) {
        const auto paths = randomPaths(random);
        CCurveNodeList list;
        list.Load(*toOutline(paths));
        for (int pass = 0; pass < 2; ++pass) { // also after reversing each path twice
            const OutlineHolder stored = list.Store();
            // Has to stop the test, since the loop below reads stored->lines up to the number of
            // the original paths.
            ASSERT_EQ(size_t(stored->count), paths.size());
            for (size_t p = 0; p < paths.size(); ++p) {
                const Path again(stored->lines[p]);
                EXPECT_EQ(again.points, paths[p].points);
                EXPECT_EQ(again.flags, paths[p].flags);
                EXPECT_EQ(again.closed, paths[p].closed);
            }
            for (CNodePath& path : list.paths)
                path.Reverse(), path.Reverse();
        }
    }
    // The holder returned by Store lives until the end of this statement, so the outline stays
    // valid while the record is made from it.
    auto record = makeCurveRecord(*parse("M 0,0 L 7,9").Store(), {});
    ObjectFrame frame;
    ASSERT_TRUE(record && readFrame(*record->header(), frame));
    EXPECT_EQ(frame, frameAround({0, 0, 7, 9})) << "the origin counts, too";
}

TEST(NodeList, FindsSegmentsAndEndsAndAddsNodesThere) {
    CCurveNodeList list = parse("M 0,0 * C 0,800 1000,800 1000,0 M 2000,0 L 3000,0 L 3000,500");
    // The middle of the curve is at 500,600, three quarters of the way to its control points at
    // height 800. So 500,500 is too far away for a tolerance of 30, while 500,610 is a hit.
    EXPECT_FALSE(list.HitTestSegments({500, 500}, 30));
    const auto onCurve = list.HitTestSegments({500, 610}, 30), onLine = list.HitTestSegments({2250, 10}, 30);
    ASSERT_TRUE(onCurve && onLine);
    EXPECT_EQ(onLine->path, 1);
    // 2250 is a quarter of the way from 2000 to 3000.
    EXPECT_NEAR(onLine->part, 0.25, 0.001);
    // A hit holds indices, which an insertion in the same path could shift. The two hits are on
    // different paths, so the second one is still valid after the first insertion.
    list.InsertNodeAt(*onLine);
    list.InsertNodeAt(*onCurve);
    EXPECT_EQ(list.paths[1].nodes[1].at, (POINT{2250, 0}));
    EXPECT_NEAR(list.paths[0].nodes[1].at.y, 600, 1);
    // Node 0 was selected before, so the insertion may not simply add the new node to the
    // selection.
    EXPECT_EQ(list.paths[0].selected(), 1);
    // The end is 5 units away in both directions, about 7 in all. It had index 2 and is now 3,
    // because of the node inserted at 2250,0. With path 1 excepted nothing is found, as the ends
    // of path 0 are far away.
    EXPECT_EQ(list.FindOpenEnd({2995, 505}, 10), (NodePlace{1, 3}));
    EXPECT_EQ(list.FindOpenEnd({2995, 505}, 10, 1), std::nullopt);
}

TEST(NodeList, TellsTheHostWhichCommandsMakeSense) {
    TestPage page;
    Holder<IVnxUIManager> commands;
    int state = -1;
    page.document->GetUIManager(commands.out());
    ASSERT_EQ(commands->RegisterState(&UIStates::document, 140, nullptr, false, &state), S_OK);
    // Tests a single bit, so other bits in the value don't matter. The value starts at 0, so an
    // item that isn't filled in counts as disabled.
    const auto isOn = [&](int item) {
        int value = 0;
        commands->GetItemValue(state, item, &value);
        return (value & IVnxUIManager::enabled) != 0;
    };
    // Editing needs a selected node. Closing needs an open path that is either the only one or has
    // a selected node, so the second case, with two paths and no selection, offers neither.
    const struct {
        const char* curve;
        bool canEdit, canClose;
    } cases[] = {{"M 0,0 L 9,9", false, true},
                 {"M 0,0 L 9,9 M 1,1 L 2,2", false, false},
                 {"M 0,0 L 9,9 M 1,1 L 2,2 *", true, true},
                 {"M 0,0 * L 9,9 L 9,0 L 0,0 Z", true, false}};
    // The cases share one command state, so a case also shows that commands enabled by the case
    // before are disabled again.
    for (const auto& each : cases) {
        parse(each.curve).PublishState(commands.get());
        EXPECT_EQ(isOn(ObjectCommands::deleteNodes), each.canEdit) << each.curve;
        EXPECT_EQ(isOn(ObjectCommands::closePaths), each.canClose) << each.curve;
    }
    // The control points lie in opposite directions but at distances of 900 and 100, which is
    // smooth and not symmetric.
    EXPECT_EQ(parse("M 0,0 C 0,0 -900,0 0,0 * C 100,0 0,0 500,0").SingleNodeType(), NodeKind::smooth);
    EXPECT_EQ(parse("M 0,0 L 9,9 * L 9,0").SingleNodeType(), std::nullopt);
}
} // namespace
