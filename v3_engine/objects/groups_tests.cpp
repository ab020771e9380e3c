/*
 * Builds a document in memory for each test and checks how groups and blends take in members,
 * measure and order them, and are saved or undone. The helpers insert an object first and then
 * tell the group its node, so that members can be added. The tests of blends extend the same
 * fixture with two boxes and a path between their middles. Changes that are to be taken back get a
 * place, the others get null.
 */
#include <gtest/gtest.h>

#include "v3_engine/document/document.h"
#include "v3_engine/objects/blend.h"
#include "v3_engine/objects/rectangle.h"

namespace {
using Nodes = std::vector<std::shared_ptr<CV3ObjectNode>>;

class Groups : public testing::Test {
protected:
    CV3DocData document{CV3PageSetup()};
    // Must stay below `document`, since its initializer already reads the pages from there.
    const std::shared_ptr<CV3PageNode> page = document.pages.GetAt(1)->shared_from_this();

    void SetUp() override { document.AddLayer({"Upper"}, false); }

    CV3ObjectNode& insert(std::shared_ptr<CV3Object> object, size_t layer = 0) {
        const CV3Place place{page, (*page)->layers.GetAt(layer)->shared_from_this(), nullptr};
        return document.InsertObject(place, std::move(object), nullptr, false);
    }
    CV3ObjectNode& box(LONG left, size_t layer = 0) {
        const auto made = std::make_shared<CV3Rectangle>();
        // The corners run clockwise from the upper left one. So box(500) covers 500 to 600 across
        // and 0 to 100 down.
        made->SetCorners({POINT{left, 0}, {left + 100, 0}, {left + 100, 100}, {left, 100}}, nullptr);
        return insert(made, layer);
    }
    template <typename Kind>
    CV3ObjectNode& group(std::initializer_list<CV3ObjectNode*> members) {
        const auto made = std::make_shared<Kind>();
        // The node exists only once the object is inserted, so inserting, SetNode() and
        // AddMember() have to follow in this order.
        CV3ObjectNode& node = insert(made);
        made->SetNode(node);
        for (CV3ObjectNode* member : members)
            EXPECT_TRUE(made->AddMember(*member));
        return node;
    }
    // The cast is unchecked: pass only nodes that hold a group.
    static CV3Group& at(CV3ObjectNode& node) { return static_cast<CV3Group&>(*node.object); }
};

TEST_F(Groups, membersHaveOneOwner) {
    CV3ObjectNode &first = box(0), &second = box(500);
    CV3ObjectNode& inner = group<CV3CombinedGroup>({&first, &second});
    CV3ObjectNode& outer = group<CV3Group>({&inner});
    EXPECT_EQ(first->membership, CV3Object::Membership::combined);
    // Refused because `first` belongs to `inner` already. The next two would make a group contain
    // itself, once through its member and once directly.
    EXPECT_FALSE(at(outer).AddMember(first));
    EXPECT_FALSE(at(inner).AddMember(outer));
    EXPECT_FALSE(at(outer).AddMember(outer));
    EXPECT_EQ(outer->GetBounds(), (CV3Bounds{0, 0, 600, 100, true}));
    // Moves the box to 600 to 700. The change has to pass through two levels, from the box to
    // `inner` and from there to `outer`, or the outer bounds would stay at 600.
    second->Move({100, 0}, nullptr);
    EXPECT_EQ(outer->GetBounds(), (CV3Bounds{0, 0, 700, 100, true}));
    at(inner).SetMembers({first.shared_from_this()}, nullptr);
    EXPECT_EQ(outer->GetBounds(), (CV3Bounds{0, 0, 100, 100, true}));
    EXPECT_EQ(second->membership, CV3Object::Membership::none);
    EXPECT_EQ(second->GetOwner(), nullptr);
}

TEST_F(Groups, nestOnlySoDeep) {
    CV3ObjectNode* inner = &box(0);
    size_t levels = 0;
    // Wraps the last group into a new one until a group refuses. The refused attempt is counted
    // too, so 101 means that 100 were accepted. The limit of 1000 ends the loop if nothing is
    // refused.
    for (bool fits = true; fits && levels < 1000; ++levels) {
        CV3ObjectNode& outer = group<CV3Group>({});
        fits = at(outer).AddMember(*inner);
        inner = &outer;
    }
    EXPECT_EQ(levels, 101);
}

TEST_F(Groups, knowTheOrderOfThePage) {
    CV3ObjectNode &upper = box(0, 1), &second = box(0), &third = box(0);
    // The layer counts first, then the index in the layer. So `upper` comes last, though it was
    // made and added first.
    const Nodes wanted = {second.shared_from_this(), third.shared_from_this(), upper.shared_from_this()};
    EXPECT_EQ(at(group<CV3Group>({&upper, &third, &second})).GetMembersInPageOrder(), wanted);
}

// Without the other objects, the members have other indexes in the file.
TEST_F(Groups, areSavedAloneWithTheirSelectedMembers) {
    // Isn't selected, so it is left out of the file. That moves `first` from index 1 of its layer
    // to 0, and the reference of the group must follow.
    box(0);
    CV3ObjectNode &first = box(200), &left = box(400), &last = box(600, 1);
    CV3ObjectNode& whole = group<CV3Group>({&last, &left, &first});
    for (CV3ObjectNode* node : {&first, &last, &whole})
        node->tags |= CV3ObjectNode::selected;
    CV3Archive writer;
    writer.context.selectedOnly = true;
    writer.Record(document);
    const std::vector<uint8_t> bytes = writer.TakeBytes();

    // Record() works in both directions: an archive made from bytes reads, one made without them
    // writes.
    CV3Archive reader(bytes);
    CV3DocData saved;
    reader.Record(saved);
    ASSERT_FALSE(reader.Failed());
    const Nodes members = (*saved.pages.GetAt(1))->layers.GetFirst()->object->objects.GetLast()->object->GetMembers();
    ASSERT_EQ(members.size(), 2);
    // The members keep the order in which they were added, without the unselected `left`: first
    // the box at 600, then the one at 200.
    EXPECT_EQ((*members[0])->GetBounds().left, 600);
    EXPECT_EQ((*members[1])->GetBounds().left, 200);
}

class Blends : public Groups {
protected:
    CV3ObjectNode &start = box(0), &end = box(1000);
    CV3ObjectNode& node = group<CV3Blend>({&start, &end});
    CV3Blend& blend = static_cast<CV3Blend&>(*node.object);
    // These members are built from top to bottom: the group needs both boxes, and the place needs
    // the inserted node.
    const CV3Place place = document.FindPlace(node);

    Blends() { blend.SetPath({{{50, 50}, {}, NodeLink::straight}, {{1050, 50}, NodeLink::straight}}, false, nullptr); }
    std::pair<POINT, POINT> ends() const {
        const auto& nodes = blend.GetPathObject().GetNodes();
        return {nodes.front().point, nodes.back().point};
    }
};

// A horizontal path is adapted too.
TEST_F(Blends, pathsRunFromMiddleToMiddle) {
    end->Move({0, 300}, nullptr);
    EXPECT_EQ(ends(), (std::pair<POINT, POINT>({50, 50}, {1050, 350})));
    start->Move({10, 300}, nullptr);
    EXPECT_EQ(ends(), (std::pair<POINT, POINT>({60, 350}, {1050, 350})));
    // An end reports the bounds of the whole blend as its bounds. Its own are those of the box,
    // moved by 10 and 300.
    EXPECT_EQ(start->GetBounds(), blend.GetBounds());
    EXPECT_EQ(start->GetOwnBounds(), (CV3Bounds{10, 300, 110, 400, true}));
}

TEST_F(Blends, takeTheColoursOfTheirEnds) {
    blend.SetRamp({{CV3Color(1), 0}, {CV3Color(2), 40}, {CV3Color(3), 100}}, nullptr);
    CV3Fill fill;
    fill.SetKind(CV3Fill::solid);
    fill.color = CV3Color(RGB(9, 9, 9));
    end->SetFill(fill, nullptr);
    EXPECT_EQ(blend.GetRamp().front().color.rgb, 1);
    EXPECT_EQ(blend.GetRamp().back().color.rgb, RGB(9, 9, 9));

    blend.SetRamp({{CV3Color(1), 0}, {CV3Color(3), 100}}, nullptr); // the last colour isn't that of the end
    const CV3Place ofEnd = document.FindPlace(end);
    document.BeginUndoStep();
    // Removes the fill and sets another within one step, so the ramp has to cope with an end that
    // has no colour for a while.
    end->SetFill(CV3Fill(), &ofEnd);
    fill.color = CV3Color(RGB(7, 7, 7));
    end->SetFill(fill, &ofEnd);
    EXPECT_EQ(blend.GetRamp().back().color.rgb, RGB(7, 7, 7));
    document.EndUndoStep();
    EXPECT_TRUE(document.TakeBackStep());
    // The ramp gets its own former colour back, not the 9, 9, 9 of the restored end. So it isn't
    // enough to derive it from the fill again.
    EXPECT_EQ(blend.GetRamp().back().color.rgb, 3);
    EXPECT_EQ(end->GetFill().color.rgb, RGB(9, 9, 9));
}

TEST_F(Blends, changesHaveTheirWayBack) {
    blend.SetRamp({{CV3Color(1), 0}, {CV3Color(2), 40}, {CV3Color(3), 100}}, nullptr);
    document.BeginUndoStep();
    blend.SwapEnds(&place);
    EXPECT_EQ(&blend.GetStart(), end.object.get());
    EXPECT_EQ(ends().first, (POINT{1050, 50}));
    EXPECT_EQ(blend.GetRamp().front().color.rgb, 3);
    // Swapping mirrors the ramp: the colour at 40 is now at 100 - 40 = 60.
    EXPECT_EQ(blend.GetRamp()[1].position, 60);
    blend.SetSteps(9, 45, &place);
    blend.SetRamp({}, &place);
    blend.SetPath({{{50, 50}, {}, NodeLink::firstLeg},
                   {{50, 90}, NodeLink::firstLeg, NodeLink::middleLeg},
                   {{90, 90}, NodeLink::middleLeg, NodeLink::lastLeg},
                   {{1050, 50}, NodeLink::lastLeg}},
                  false, &place);
    const auto records = document.TakeUndoRecords();
    // The newest record goes first, since each one restores what its change found. The ramp that
    // was emptied, for example, was the mirrored one.
    for (auto record = records.rbegin(); record != records.rend(); ++record)
        record->takeBack();
    EXPECT_EQ(&blend.GetStart(), start.object.get());
    EXPECT_EQ(blend.GetStepCount(), 5);
    EXPECT_EQ(blend.GetRotation(), 0);
    EXPECT_EQ(blend.GetRamp().front().color.rgb, 1);
    EXPECT_EQ(blend.GetPathObject().GetNodes().size(), 2);
    EXPECT_EQ(ends().first, (POINT{50, 50}));
}
} // namespace
