/*
 * Tests the node lists, the calls on them and the iterator with numbered objects, so that an order
 * can be compared as a row of numbers. List builds a list of objects 0, 1, 2 and so on and
 * destroys it at the end of its scope. Constructor and destructor of Thing count the living
 * objects, which shows when the last reference to one has gone.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <vector>

#include "drawing/services/node_iterator.h"

namespace {
int living = 0;
struct Thing : CObjBase {
    explicit Thing(int number = 0)
        : number(number) {
        ++living;
    }
    ~Thing() override { --living; }
    const int number;
};
// -1 stands for null, so a search without a result fails the comparison instead of crashing.
int numberOf(CStdNode* node) { return node ? static_cast<Thing*>(node->data())->number : -1; }

struct List {
    explicit List(int count, bool fastIndex = false)
        : server(KDBECreateServer(fastIndex)) {
        for (int i = 0; i < count; ++i)
            KDBEAddToEnd(server, KDBECreateNode(new Thing(i)));
    }
    ~List() { KDBEDestroyServer(server); }
    std::vector<int> numbers() const {
        std::vector<int> all;
        KDBEForEach(server, [&](CStdNode* node) {
            all.push_back(numberOf(node));
            return 0;
        });
        return all;
    }
    CStdServer* const server;
};

// Random edits. The list is compared with a vector, in both directions and with every kind of index.
TEST(NodeLists, KeepTheirOrderThroughAnyEdits) {
    for (const bool fastIndex : {false, true}) {
        List list(20, fastIndex);
        std::vector<int> expected = list.numbers();
        // The fixed seed gives both kinds of list the same edits, so a failure can be repeated.
        std::mt19937 random(7);
        auto pick = [&] { return long(random() % expected.size()); };
        auto take = [&](long place) {
            const int number = expected[size_t(place)];
            expected.erase(expected.begin() + place);
            return number;
        };
        for (int step = 0; step < 2000; ++step) {
            const long a = pick(), b = pick(), last = long(expected.size()) - 1;
            CStdNode* node = list.server->GetNode(uint32_t(a));
            CStdNode* other = list.server->GetNode(uint32_t(b));
            switch (random() % 7) {
            case 0: {
                KDBEToEnd(node);
                expected.push_back(take(a));
                break;
            }
            case 1: {
                KDBEToBegin(node);
                // Taken first: as an argument of insert, it could run after begin() and make that
                // iterator invalid.
                const int number = take(a);
                expected.insert(expected.begin(), number);
                break;
            }
            case 2: {
                KDBEMoveForward(node);
                if (a < last) std::swap(expected[size_t(a)], expected[size_t(a + 1)]);
                break;
            }
            case 3: {
                KDBEMoveBackward(node);
                if (a > 0) std::swap(expected[size_t(a)], expected[size_t(a - 1)]);
                break;
            }
            case 4: {
                // Both may be the same node or neighbours, where the links of the two overlap.
                KDBESwapNodes(node, other);
                std::swap(expected[size_t(a)], expected[size_t(b)]);
                break;
            }
            case 5: {
                // Numbers from 100 differ from the first 20 and from each other, so a mix-up
                // shows.
                KDBEAddBefore(list.server, other, KDBECreateNode(new Thing(100 + step)));
                expected.insert(expected.begin() + b, 100 + step);
                break;
            }
            default:
                // Keeps at least five nodes: six have last = 5 and may lose one, five have last =
                // 4. So pick() doesn't divide by zero.
                if (last < 5) break;
                KDBEDelete(node);
                take(a);
            }
            ASSERT_EQ(list.numbers(), expected) << step;
            const uint32_t count = list.server->GetCount();
            ASSERT_EQ(count, expected.size());
            CStdNode* back = list.server->GetLast();
            // Runs from the tail, with i from count - 1 to 0, so the backward links are checked
            // against both lookups.
            for (uint32_t i = count; i-- > 0; back = back->previous()) {
                ASSERT_EQ(list.server->GetNode(i), back);
                ASSERT_EQ(list.server->GetAbsIndex(back), i);
            }
            ASSERT_EQ(list.server->GetNode(count), nullptr);
        }
    }
    EXPECT_EQ(living, 0);
}

TEST(NodeLists, ObjectsGoWithTheirLastNode) {
    List list(3);
    CStdNode* removed = KDBERemove(list.server->GetNode(1));
    EXPECT_EQ(living, 3);
    EXPECT_FALSE(removed->isAttached());
    EXPECT_EQ(KDBERemove(removed), nullptr);
    EXPECT_EQ(KDBEGetAbsIndex(list.server, removed), CServer::noIndex);
    KDBEDestroyNode(removed);
    EXPECT_EQ(living, 2);

    const Holder<CStdNode> kept = list.server->GetFirst(); // keeps a removed node, like undo records do
    KDBEDelete(list.server, kept->data());
    // Still 2, since `kept` holds the node and the node holds its object.
    EXPECT_EQ(living, 2);
    EXPECT_FALSE(kept->isAttached());

    EXPECT_EQ(KDBECreateNode(nullptr, 0x20000), nullptr);
    EXPECT_EQ(KDBECreateNode(nullptr, 0x40000), nullptr);
}

TEST(NodeLists, WalksMayDeleteWhatTheyVisitAndWhatFollows) {
    List list(6);
    std::vector<int> visited;
    KDBEForEach(list.server, [&](CStdNode* node) {
        visited.push_back(numberOf(node));
        // At 0 the next node, 1, goes, so a walk that had chosen its next step before the call
        // would go wrong.
        if (visited.back() == 0) KDBEDelete(node->next());
        // At 3 and 5 the visited node itself goes, and Detach clears its links, so they can't lead
        // the walk on.
        if (visited.back() % 2) KDBEDelete(node);
        return 0;
    });
    EXPECT_EQ(visited, (std::vector{0, 2, 3, 4, 5}));
    EXPECT_EQ(list.numbers(), (std::vector{0, 2, 4}));
}

TEST(NodeLists, FindByFlagsAndLabels) {
    List list(5);
    for (const int i : {1, 3}) {
        KDBESetUserFlags(list.server->GetNode(uint32_t(i)), 2);
        KDBESetLabel(list.server->GetNode(uint32_t(i)), "odd");
    }
    const auto all = [](CStdNode*) { return 1; };
    CStdNode* first = KDBEFindFirst(list.server, all, 2);
    EXPECT_EQ(numberOf(first), 1);
    // The search starts with the given node itself, so going on needs next().
    EXPECT_EQ(KDBEFindNext(first, all, 2), first);
    EXPECT_EQ(numberOf(KDBEFindNext(first->next(), all, 2)), 3);
    // The search by label starts behind the given node instead: from 1 it finds 3.
    EXPECT_EQ(numberOf(KDBEFindNextLabeled(list.server, KDBEFindFirstLabeled(list.server, "odd"), "odd")), 3);
    EXPECT_EQ(KDBEFindFirstLabeled(list.server, "Odd"), nullptr);
    KDBEResetUserFlags(first, 0xFFFF);
    KDBESetLabel(first, nullptr);
    EXPECT_EQ(numberOf(KDBEFindFirst(list.server, all, 2)), 3);
    EXPECT_EQ(KDBEGetLabel(first), nullptr);
}

TEST(NodeIterators, StandOnTheFirstNodeWhenTheirsGoes) {
    List list(3);
    CIterator place(list.server);
    place.LastPos();
    place.StorePos();
    // Deleting 2, the last node, leads back to 0, not to its neighbour 1.
    place.Delete();
    EXPECT_EQ(numberOf(place.GetPos()), 0);
    place.RestorePos(); // the stored position was deleted too
    EXPECT_EQ(numberOf(place.GetPos()), 0);
    place.Delete();
    EXPECT_EQ(numberOf(place.GetPos()), 1);
    place.Delete();
    EXPECT_EQ(place.GetPos(), nullptr);
    EXPECT_EQ(place(), nullptr);

    place.AddToEnd(place.CreateNode(new Thing(7)));
    place.AddBefore(place.CreateNode(new Thing(6)));
    place.AddAfterNode(list.server->GetLast(), place.CreateNode(new Thing(8)));
    EXPECT_EQ(list.numbers(), (std::vector{6, 7, 8}));
    place.FirstPos();
    EXPECT_EQ(static_cast<Thing*>(place++)->number, 6);
    EXPECT_EQ(static_cast<Thing*>(++place)->number, 8);
    // Looks back from 8 without moving: the next step forward already leaves the list.
    EXPECT_EQ(static_cast<Thing*>(place[-1])->number, 7);
    EXPECT_EQ(++place, nullptr);

    place.LockForRead();
    place.LockForWrite();
    // Locks are counted: two of them need two calls of Unlock.
    place.Unlock();
    EXPECT_TRUE(place.IsLocked());
    place.Unlock();
    EXPECT_FALSE(place.IsLocked());
}
} // namespace
