// Tests for the selection: after any edit, undo and redo its info must match a simple count.

#include <random>

#include "common/drawing/library.h"
#include "drawing/document/notifications.h"
#include "drawing/document/test_edits.h"
#include "drawing/editing/selection.h"

namespace {
using Selection = IVnxSelection;

// Computes the contents of the info directly from the document.
struct PlainCount {
    // entries counts all nodes, including the ends of groups. objects are the outermost ones, and
    // groupMembers are the direct members of outermost groups.
    uint32_t entries = 0, groups = 0, objects = 0, simpleMembers = 0, innerGroups = 0, groupMembers = 0;
    std::array<uint32_t, tagSELECTIONINFO::kinds> ofKind = {}, membersOfKind = {};
    RECT bounds, visualBounds;
    // The values for an empty selection; layer is also -1 if the objects lie in several layers.
    int page = 0, layer = -1;
    bool operator==(const PlainCount&) const = default;

    static PlainCount of(const tagSELECTIONINFO& info) {
        PlainCount count{info.entries,       info.groups,      info.objects,
                         info.simpleMembers, info.innerGroups, info.groupMembers};
        std::copy_n(info.ofKind, count.ofKind.size(), count.ofKind.begin());
        std::copy_n(info.membersOfKind, count.membersOfKind.size(), count.membersOfKind.begin());
        count.bounds = info.bounds;
        count.visualBounds = info.visualBounds;
        count.page = info.page;
        count.layer = info.layer;
        return count;
    }
    // Goes through all nodes of all pages and layers, without using the list of entries, so that a
    // mistake there can't hide itself.
    static PlainCount of(const CKWDoc& data) {
        PlainCount count;
        std::vector<int> layers;
        for (int page = 0; data.GetPage(page); ++page)
            for (int layer = 0; const CStdNode* node = pageOf(data.GetPage(page))->layer(layer); ++layer) {
                int depth = 0;
                for (const CStdNode* each = layerOf(node)->objects()->GetFirst(); each; each = each->next()) {
                    const CCustomObject& object = *objectOf(each);
                    // The end of a group lowers the depth before it is counted, and the start
                    // raises it afterwards, so both are seen at the depth of the group itself.
                    depth -= object.isContainerEnd();
                    if (isSelected(each)) {
                        // An end counts as lying inside its group. For (1) the depths passed on
                        // are 0, 1 and 1, so the end is included in membersOfKind.
                        count.add(object, object.isContainerEnd() ? depth + 1 : depth);
                        count.page = page;
                        layers.push_back(layer);
                    }
                    depth += object.isContainer();
                }
            }
        // One layer is reported if all selected nodes have the layer number of the first.
        const bool isOne = !layers.empty() && std::ranges::count(layers, layers[0]) == std::ptrdiff_t(layers.size());
        count.layer = isOne ? layers[0] : -1;
        return count;
    }

private:
    // For a group of two shapes this gives 4 entries, 1 object, 1 group, 2 simple members and 2
    // group members.
    void add(const CCustomObject& object, int depth) {
        ++entries;
        ++ofKind[size_t(object.kind())];
        if (depth > 0) ++membersOfKind[size_t(object.kind())];
        // The end of a group is a node but not an object, so it adds nothing to the counts below.
        if (object.isContainerEnd()) return;
        if (depth == 0) {
            ++objects;
            groups += object.isContainer();
            object.GetBounds(&bounds, CCustomObject::own | CCustomObject::unite);
            object.GetBounds(&visualBounds, CCustomObject::withPen | CCustomObject::unite);
        } else {
            // For ((1 2) 3) this finds one inner group and three simple members, but two group
            // members: the inner group and 3.
            ++(object.isContainer() ? innerGroups : simpleMembers);
            groupMembers += depth == 1;
        }
    }
};

// Counts the notifications of the selection.
class Notices {
public:
    // The listener is given this object's address, so the object must stay in place until the
    // destructor has removed it.
    Notices() {
        services->ThreadAttach();
        auto hear = [](void* to, IUnknown*, uint32_t code, void*) {
            // The codes 430 and 431 are noted as an opening and a closing bracket. One complete
            // change reads (), while nested or repeated ones would show up as (()) or ()().
            if (code != 430 && code != 431) return;
            auto& text = static_cast<Notices*>(to)->heard;
            text += code == 430 ? "(" : ")";
        };
        services->AddListener(hear, this, &listener);
    }
    ~Notices() {
        // Removed while the thread is still attached, in the reverse order of the constructor.
        services->RemoveListener(listener);
        services->ThreadDetach();
    }
    // Returns what was heard and starts afresh, so that a step sees just its own notifications.
    std::string take() { return std::exchange(heard, {}); }

private:
    const Holder<IVnxLibraryServices> services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    IVnxLibraryServices::ListenerHandle listener = nullptr;
    std::string heard;
};

class SelectionTest : public DocumentTest {
protected:
    static std::string shown(const TestDocument& test, int layer = 0, int page = 1) {
        return TestDocument::describe(pageOf(test.data().GetPage(page))->layer(layer));
    }
    static const tagSELECTIONINFO& info(const TestDocument& test) {
        const tagSELECTIONINFO* found = nullptr;
        test.selection->GetInfo(&found);
        return *found;
    }
    static std::string selected(const TestDocument& test) { // the entries in their order
        std::string text;
        // Steps over outermost objects only, so a group appears as a single opening bracket.
        for (CStdNode* at = test.selection->GetFirstPosition(); at; at = test.selection->GetNextPosition(at, true))
            text += TestDocument::describe(*objectOf(at));
        return text;
    }
};

// Calls one selecting method with random arguments. The results are ignored, as the caller checks
// the state afterwards and a refusal is fine too.
void selectAtRandom(TestDocument& test, std::mt19937& random) {
    Selection& selection = *test.selection;
    auto below = [&](uint32_t limit) { return int(random() % limit); };
    const int page = 1 + below(uint32_t(test.document->GetPageCount()));
    // The left edge lies between 0 and 1999 and the right one between 1000 and 5999, so areas that
    // can hold nothing occur as well.
    const RECT area = {below(2000), -10, below(5000) + 1000, 100};
    // The tests find shape 1 from x = 100 and shape 4 at 400, so a point 20 beyond a multiple of
    // 100 can hit shapes that are still in their places.
    const POINT point = {below(50) * 100 + 20, 20};
    // Indexed by kind, with as many elements as the 9 passed to SelectByKind(). Kind 3 is wanted
    // in all calls, kinds 1 and 8 in about half of them.
    const int kinds[] = {0, below(2), 0, 1, 0, 0, 0, 0, below(2)};
    switch (below(10)) {
    case 0: selection.SelectAll(page); break;
    case 1: selection.DeselectAll(); break;
    case 2: selection.InvertSelection(page); break;
    case 3:
    case 4: selection.SelectInRect(page, &area, below(2)); break;
    case 5:
    // Any number but 0 means true, so three of four calls extend the selection.
    case 6: selection.SelectAtPoint(page, &point, 0, below(4)); break;
    case 7: selection.SelectLayer(page, below(3) - 1, below(2)); break;
    case 8: selection.SelectByKind(page, below(4), 9, kinds); break;
    default: below(2) ? selection.SelectNext() : selection.SelectPrevious();
    }
}

// Calls one editing method on whatever is selected. Many calls find too few or unsuitable objects,
// and then the info must still be right.
void editSelectionAtRandom(TestDocument& test, std::mt19937& random) {
    Selection& selection = *test.selection;
    auto below = [&](uint32_t limit) { return int(random() % limit); };
    tagTRANSFORMMATRIX2D matrix;
    // Moves by whole hundreds, from 0 to 1900, so that shapes still lie where the random points
    // can hit them.
    mtMakeOffsetMatrix(&matrix, nullptr, below(20) * 100, 0);
    // The second quadrilateral is slanted, higher and wider than the first, so that frames don't
    // stay rectangles.
    const POINT from[] = {{0, 0}, {5000, 0}, {5000, 50}, {0, 50}}, to[] = {{0, 0}, {5100, 0}, {5100, 60}, {100, 60}};
    switch (below(22)) {
    case 0: selection.DeleteSelected(); break;
    // Sets one flag at a time and takes any operation and reference from 0 to 3, including pairs
    // that Arrange() refuses.
    case 1: selection.Arrange(below(4), 1u << below(15), below(4)); break;
    case 2: selection.Duplicate(below(2) ? &matrix : nullptr); break;
    case 3: selection.MoveToLayer(below(3) - 1); break;
    case 4: selection.ConvertToShapes(); break;
    case 5: selection.BringToFront(); break;
    case 6: selection.BringForward(); break;
    case 7: selection.SendToBack(); break;
    case 8: selection.SendBackward(); break;
    case 9:
    case 10:
    // Three of the 22 cases group objects, so that groups within groups arise often enough for the
    // other commands to meet them.
    case 11: selection.Group(); break;
    case 12: selection.Ungroup(); break;
    case 13: selection.Combine(); break;
    case 14: selection.BreakApart(); break;
    case 15: selection.ShapeOperation(below(2) * 2, below(2), nullptr, 0); break;
    case 16: selection.Lock(); break;
    case 17: selection.UnlockAll(1); break;
    case 18: selection.Transform(&matrix); break;
    case 19: selection.ApplyToObjects(from, to); break;
    case 20: below(2) ? selection.Blend(3, 0) : selection.Unblend(); break;
    default: selection.ConvertObjects();
    }
}

// Of ten steps, about four select, three edit the selection, one edits the document directly, and
// two undo or redo. The info is compared after each step, so a failure points to the step that
// caused it.
TEST_F(SelectionTest, TellsWhatAPlainCountFindsAfterEveryEdit) {
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        // The seed determines the whole run, so the seed and step in a message are enough to
        // repeat a failure.
        std::mt19937 random(seed);
        TestDocument test;
        // Far more than the 400 steps need, as the final loop has to undo everything back to the
        // empty document.
        test.undo->SetLimit(100000);
        Notices notices;
        int shapes = 0;
        for (int i = 0; i < 12; ++i)
            test.add(++shapes);
        for (int i = 0; i < 400; ++i) {
            const uint32_t choice = random() % 10;
            // Deletions and combinations would slowly empty the page, so it is refilled while it
            // has fewer than 8 objects.
            if (test.data().CountPageObjects(1) < 8) test.add(++shapes);
            // Drops what adding a shape caused, so that only the step below is judged.
            notices.take();
            const bool isOwn = choice < 7;
            if (choice < 4)
                selectAtRandom(test, random);
            else if (choice < 7)
                editSelectionAtRandom(test, random);
            else if (choice < 8)
                editAtRandom(test, random, shapes);
            else
                choice < 9 ? test.undo->Undo() : test.undo->Redo();
            const std::string told = notices.take();
            // A method of the selection may announce one change or none, but no more. Direct
            // edits, undo and redo aren't held to this.
            ASSERT_TRUE(!isOwn || told.empty() || told == "()") << told << " seed " << seed << " step " << i;
            ASSERT_EQ(PlainCount::of(info(test)), PlainCount::of(test.data())) << "seed " << seed << " step " << i;
            test.expectSound();
            ASSERT_FALSE(HasFailure()) << "seed " << seed << " step " << i << "\n" << test.describe();
        }
        // The random steps may have ended after an undo, so the rest is redone first. The text
        // taken then describes the end of the history.
        while (test.undo->Redo() == S_OK) {
        }
        const std::string last = test.describe();
        while (test.undo->Undo() == S_OK) {
        }
        // Once everything is undone, the first page must have no objects in that layer.
        EXPECT_EQ(shown(test), "") << seed;
        while (test.undo->Redo() == S_OK) {
        }
        // Redoing all steps must lead to the same document, which shows that no step depended on
        // something outside the history.
        EXPECT_EQ(test.describe(), last) << seed;
    }
}

TEST_F(SelectionTest, PicksWhatCanBeSelected) {
    TestDocument test;
    const tagOBJECTDATA one = test.add(1), two = test.add(2), three = test.add(3), four = test.add(4);
    // The layer now holds 1, the group of 2 and 3, and 4, in this order.
    const tagOBJECTDATA group = test.group({two, three});
    Selection& selection = *test.selection;
    EXPECT_EQ(selection.SelectObject(&two), E_FAIL) << "it lies in a group";
    EXPECT_EQ(selection.SelectObject(&group), S_OK);
    EXPECT_EQ(selection.SelectObject(&group), S_FALSE);
    // The start of the group, its two members and its end.
    EXPECT_EQ(info(test).entries, 4u);
    EXPECT_EQ(info(test).objects, 1u);
    EXPECT_EQ(selection.DeselectObject(&group), S_OK);
    // Called without a target, GetInfo() just tells whether anything is selected.
    EXPECT_EQ(selection.GetInfo(nullptr), S_FALSE);

    // Shape 1 starts at 100, so the first area encloses it and the second one only touches its
    // edge. Both take in the group and end before 4.
    const RECT around = {99, -1, 351, 51}, atEdge = {100, -1, 351, 51};
    EXPECT_EQ(selection.SelectInRect(1, &around, false), S_OK);
    EXPECT_EQ(selected(test), "1 (");
    EXPECT_EQ(selection.SelectInRect(1, &atEdge, false), S_OK);
    EXPECT_EQ(selected(test), "(");
    const POINT onFour = {400, 20}, nowhere = {4000, 4000};
    EXPECT_EQ(selection.SelectAtPoint(1, &onFour, 5, true), S_OK);
    EXPECT_EQ(selected(test), "(4 ");
    // The same click again takes 4 out of the selection.
    EXPECT_EQ(selection.SelectAtPoint(1, &onFour, 5, true), S_OK);
    EXPECT_EQ(selected(test), "(");
    EXPECT_EQ(selection.SelectAtPoint(1, &nowhere, 5, true), S_FALSE);
    EXPECT_EQ(selected(test), "(") << "a miss that extends leaves all as it is";
    EXPECT_EQ(selection.InvertSelection(1), S_OK);
    // The group was selected, so its inverse is the two shapes outside it.
    EXPECT_EQ(selected(test), "1 4 ");

    // Locked objects can only be selected in the mode selectProtected.
    selection.Lock();
    EXPECT_EQ(selection.SelectObject(&one), E_FAIL);
    // The hit test passes over the locked shape, so the click is a miss.
    EXPECT_EQ(selection.SelectAtPoint(1, &onFour, 5, false), S_FALSE);
    selection.Control(Selection::selectProtected);
    EXPECT_EQ(selection.SelectAll(1), S_OK);
    EXPECT_EQ(selected(test), "1! (4! ");
    selection.Control(Selection::respectProtection);
    // Leaving the mode deselects the locked shapes at once, while the group stays.
    EXPECT_EQ(selected(test), "(");
    EXPECT_EQ(selection.SelectNext(), S_FALSE) << "four is locked";
    EXPECT_EQ(selection.UnlockAll(1), S_OK);
    EXPECT_EQ(selection.SelectNext(), S_OK);
    EXPECT_EQ(selected(test), "4 ");
    EXPECT_EQ(selection.SelectPrevious(), S_OK);
    EXPECT_EQ(selected(test), "(") << "a group is passed as a whole";

    // Selecting objects on another page deselects these.
    test.document->AddPage(1);
    const tagOBJECTDATA other = test.add(7, 2);
    // The group on page 1 is still selected, and a single object of another page can't be added to
    // it.
    EXPECT_EQ(selection.SelectObject(&other), E_INVALIDARG);
    EXPECT_EQ(selection.SelectAll(2), S_OK);
    EXPECT_EQ(info(test).page, 2);
    test.document->AddPage(0);
    // The new page is put in front, so the selected page moves from 2 to 3. The selection follows
    // the page and not its number.
    EXPECT_EQ(info(test).page, 3);
    test.document->DeletePage(3);
    EXPECT_EQ(selection.GetInfo(nullptr), S_FALSE);
    (void)four;
}

TEST_F(SelectionTest, IsKeptAndComesBackWithoutWhatWasDeleted) {
    TestDocument test;
    tagOBJECTDATA one = test.add(1);
    test.add(2);
    test.add(3);
    Selection& selection = *test.selection;
    tagSELECTIONSNAPSHOT *kept = nullptr, *other = nullptr;
    EXPECT_EQ(selection.CreateSnapshot(1, &kept), E_NOTIMPL);
    ASSERT_EQ(selection.CreateSnapshot(0, &kept), S_OK);
    ASSERT_EQ(selection.CreateSnapshot(0, &other), S_OK);
    // Nothing is selected yet, so the snapshot stays empty, and S_FALSE says so.
    EXPECT_EQ(selection.TakeSnapshot(kept, true), S_FALSE);
    selection.SelectAll(1);
    EXPECT_EQ(selection.TakeSnapshot(kept, true), S_OK);
    test.document->DeleteObjects(&one, 1);
    selection.DeselectAll();
    EXPECT_EQ(selection.SelectSnapshot(kept, true), S_OK);
    // The snapshot still holds the deleted shape 1 but skips it, as it is on no page.
    EXPECT_EQ(selected(test), "2 3 ");
    test.undo->Undo();
    EXPECT_EQ(selection.CombineSnapshots(kept, nullptr, other, Selection::copyFirst), S_OK);
    // Undo has brought shape 1 back under the node that was kept, so the copy finds it and adds it
    // to 2 and 3.
    EXPECT_EQ(selection.SelectSnapshot(other, false), S_OK);
    EXPECT_EQ(info(test).objects, 3u);
    EXPECT_EQ(selection.CombineSnapshots(kept, kept, other, Selection::joinBoth), E_INVALIDARG);
    // Operation 1 lies in the known range but is neither copyFirst nor joinBoth.
    EXPECT_EQ(selection.CombineSnapshots(kept, other, other, 1), E_NOTIMPL);
    EXPECT_EQ(selection.FreeSnapshot(kept), S_OK);
    EXPECT_EQ(selection.FreeSnapshot(other), S_OK);
}

TEST_F(SelectionTest, HoldsNothingOfADeletedPage) {
    TestDocument test(2);
    const tagOBJECTDATA lost = test.add(1, 2), stays = test.add(2, 1);
    Selection& selection = *test.selection;
    // A tool that selects its objects again while their page is being deleted.
    struct Tool {
        static void hear(void* to, IUnknown*, uint32_t code, void*) {
            const auto& tool = *static_cast<Tool*>(to);
            if (code == CoreNotify::pagePreDelete) tool.selection.SelectObject(&tool.object);
        }
        Selection& selection;
        const tagOBJECTDATA& object;
    } tool{selection, lost};
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    IVnxLibraryServices::ListenerHandle listener = nullptr;
    services->ThreadAttach();
    services->AddListener(Tool::hear, &tool, &listener);
    // The page to be deleted is also the page of the selection, so the entries have to be dropped
    // during the deletion, and again after the tool's attempt.
    selection.SelectAll(2);
    test.document->DeletePage(2);
    services->RemoveListener(listener);
    services->ThreadDetach();

    EXPECT_EQ(selection.GetInfo(nullptr), S_FALSE);
    // The object still exists for this handle but is no longer on a page, so it is refused without
    // an error.
    EXPECT_EQ(selection.SelectObject(&lost), S_FALSE);
    // This would give E_INVALIDARG if entries of the deleted page were left.
    EXPECT_EQ(selection.SelectObject(&stays), S_OK);
    EXPECT_EQ(info(test).page, 1);
    test.undo->Undo();
    EXPECT_EQ(selection.SelectAll(2), S_OK);
    // Undo restores the page with its object, which can then be selected like any other.
    EXPECT_EQ(info(test).objects, 1u);
}

TEST_F(SelectionTest, WalksOverGroupsAndTheirMembers) {
    TestDocument test;
    const tagOBJECTDATA one = test.add(1), two = test.add(2), three = test.add(3);
    // Makes a group within a group, so that the walk has to pass two starts and two ends.
    test.group({test.group({one, two}), three});
    test.add(4);
    test.selection->SelectAll(1);
    std::string forth, back;
    CStdNode* last = nullptr;
    for (CStdNode* at = test.selection->GetFirstPosition(); at; at = test.selection->GetNextPosition(at, false)) {
        forth += TestDocument::describe(*objectOf(at));
        last = at;
    }
    // All starts, members and ends appear in document order, followed by the next entry.
    EXPECT_EQ(forth, "((1 2 )3 )4 ");
    // The walk must end exactly at the node where the one backwards begins.
    EXPECT_EQ(last, test.selection->GetLastPosition());
    for (CStdNode* at = last; at; at = test.selection->GetPrevPosition(at, false))
        back = TestDocument::describe(*objectOf(at)) + back;
    EXPECT_EQ(back, forth);
    // Over outermost objects, the step back from 4 passes the whole group and reaches its start,
    // not its end.
    EXPECT_EQ(test.selection->GetPrevPosition(last, true), test.selection->GetFirstPosition());

    Holder<IUnknown> object;
    tagOBJECTDATA data;
    EXPECT_EQ(test.selection->GetObjectAt(last, object.out()), S_OK);
    EXPECT_TRUE(Holder<IVnxDrawObject>::query(object.get()));
    EXPECT_EQ(test.selection->GetObjectDataAt(last, &data), S_OK);
    EXPECT_EQ(data.node, last);
    test.selection->DeselectAll();
    // The position was valid before, but its object isn't selected any more.
    EXPECT_EQ(test.selection->GetObjectAt(last, object.out()), E_INVALIDARG);
}

TEST_F(SelectionTest, KnowsWhichCommandsMakeSense) {
    using namespace SelectionCode;
    TestDocument test;
    const int id = IVnxVirtualLayers::visible;
    intptr_t on = true;
    test.layers->AddLayer(0, nullptr, &id, &on, 1);
    auto states = [&] { // returns the codes of enabled commands
        std::string text;
        // The codes are listed in this order, so the expected texts can be compared as a whole.
        for (const uint32_t command : {selectAll, deleteObjects, moveToLayer, convertToShapes, group, ungroup, combine,
                                       breakApart, blend, unblend, shapeOperation, distort, layerLeft}) {
            // Asks for one command at a time, so that each answer stands alone.
            SelectionCommand asked{command};
            EXPECT_EQ(test.selection->GetCommandStates(&asked, 1, 1), S_OK);
            if (asked.isEnabled) text += std::to_string(command) + " ";
        }
        return text;
    };
    const tagOBJECTDATA one = test.add(1), two = test.add(2);
    // With nothing selected, just selecting all and the command for the layer remain.
    EXPECT_EQ(states(), "2 44 ");
    test.selection->SelectObject(&one);
    // One shape can be deleted, moved to a layer, converted and distorted, but commands that join
    // objects stay disabled.
    EXPECT_EQ(states(), "2 12 17 18 36 44 ");
    test.selection->SelectObject(&two);
    // The second object enables 23, 25, 27 and 32: grouping, combining, blending and shape
    // operations.
    EXPECT_EQ(states(), "2 12 17 18 23 25 27 32 36 44 ");
    test.selection->ConvertToShapes();
    // Converted shapes can't be converted again, so 18 goes, and 26 appears because they can be
    // broken apart.
    EXPECT_EQ(states(), "2 12 17 23 25 26 27 32 36 44 ");
    test.selection->Blend(3, 0);
    // The blend counts as one grouped object: 24 and 28 can take it apart again, while the
    // commands that need two objects are disabled.
    EXPECT_EQ(states(), "2 12 17 24 28 36 44 ");
}
} // namespace
