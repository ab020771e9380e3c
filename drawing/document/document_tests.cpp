/*
 * Runs whole documents through their public interfaces and compares what comes back: return codes,
 * page and palette contents, notification codes and a short text of the drawing. In that text an
 * object is its number and a space, and a group is a pair of parentheses around its members, as in
 * "((1 2 )3 )4 ". The undo tests make random edits from fixed seeds, so a failing seed, named by
 * the trace, can be run again alone. The last test moves documents between threads and needs this
 * thread to process calls until the others are done.
 */
#include "common/drawing/units.h"
#include "drawing/document/document.h"

#include <thread>

#include "common/components/component_calls.h"

#include "drawing/document/test_document.h"
#include "drawing/document/test_edits.h"
#include "drawing/services/ui_manager.h"
#include "platform/base/thread.h"

namespace {
using Names = std::vector<std::string>;

// Checks a document made by the library services against one that was created but never
// initialised.
TEST_F(DocumentTest, StartsWithAPageAndABaseLayer) {
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    Holder<IUnknown> made;
    const SIZE size = {5000000, 1000};
    ASSERT_EQ(services->CreateDocument(made.out(), &CLSID_VnxInch, &size), S_OK);
    const auto document = Holder<IVnxDocument>::query(made.get());
    const CKWDoc& data = *KmfGetKWDocFromIUnknownNR(made.get());
    EXPECT_EQ(document->GetPageCount(), 1);
    EXPECT_FALSE(data.IsDirty(false));
    EXPECT_TRUE(data.IsDirty(true));
    EXPECT_EQ(data.GetNumPalettes(), 1);
    EXPECT_EQ(data.GetPalette(0)->GetCount(), 153);
    EXPECT_EQ(data.GetPalette(0)->GetColor(4)->GetRGB(), 0x0000FFu);
    // The page is 5000000 wide and 1000 high around the centre (21213200, 15000000). That is ten
    // times the centre of the default desktop, (2121320, 1500000), so the desktop has grown with
    // the wide page.
    EXPECT_EQ(*data.GetPageRect(), (RECT{18713200, 14999500, 23713200, 15000500}));
    Holder<IVnxUnit> unit;
    CLSID unitId;
    ASSERT_EQ(document->GetUnit(unit.out()), S_OK);
    unit->GetClassId(&unitId);
    EXPECT_EQ(unitId, CLSID_VnxInch);
    tagVNXDOCSTATISTICS statistics;
    EXPECT_EQ(document->GetStatistics(&statistics), S_OK);
    EXPECT_EQ(statistics.pages, 1);
    EXPECT_EQ(statistics.layers, 1);
    // A document can be initialised only once; the services have already done it here.
    EXPECT_EQ(document->InitNew(1, true, true, nullptr, nullptr), E_UNEXPECTED);

    // Without InitNew there is no data. The page count is then -1, which tells this state from a
    // document with no pages, and the other calls fail.
    const auto empty = createObject<IVnxDocument>(CLSID_VnxDocument);
    EXPECT_EQ(empty->GetPageCount(), -1);
    EXPECT_EQ(empty->AddPage(0), E_UNEXPECTED);
    RECT rect;
    EXPECT_EQ(empty->GetPageRect(&rect), E_UNEXPECTED);
}

TEST_F(DocumentTest, KeepsPalettesApart) {
    TestDocument test;
    CKWDoc& data = test.data();
    data.InitDefaults();
    // Position -1 and a position past the end both append, 0 inserts at the front. The names are
    // numbered in the order of insertion, not of position: -1 makes Standard1, 0 makes Standard2
    // and 99 makes Standard3.
    for (const int position : {-1, 0, 99}) {
        auto* palette = new CKWPalette;
        palette->Create("Standard", ColorModel::rgb, false);
        EXPECT_EQ(data.InsertPalette(palette, position), 1);
    }
    Names names;
    for (int i = 0; i < data.GetNumPalettes(); ++i)
        names.push_back(data.GetPalette(i)->GetName());
    EXPECT_EQ(names, (Names{"Standard2", "Standard", "Standard1", "Standard3"}));
    // For a color, -1 means the front, unlike for a palette: the new color is found at index 0,
    // and deleting index 0 restores the count of 153.
    EXPECT_EQ(data.AddColorToPalette(1, -1, new CColor(0x123456)), 1);
    EXPECT_EQ(data.GetPalette(1)->GetColor(0)->GetRGB(), 0x123456u);
    EXPECT_EQ(data.AddColorToPalette(7, 0, new CColor), 0);
    EXPECT_EQ(data.DeleteColorFromPalette(1, 0), 1);
    EXPECT_EQ(data.GetPalette(1)->GetCount(), 153u);
    data.SetActivePalette(data.GetPalette(2));
    EXPECT_EQ(data.GetActivePalette(), 2);
    // Removing a palette before the active one shifts the active index from 2 to 1. Three palettes
    // remain, so index 3 is refused below.
    EXPECT_EQ(data.DeletePalette(0), 1);
    EXPECT_EQ(data.GetActivePalette(), 1); // the same palette is still active
    EXPECT_EQ(data.DeletePalette(3), 0);
}

// ---- undoing --------------------------------------------------------------------------------------------------------

TEST_F(DocumentTest, EveryStepIsUndoneAndRedone) {
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        SCOPED_TRACE(seed);
        TestDocument test;
        // Far more than the 60 edits below, so that the history can go back to the first state.
        test.undo->SetLimit(1000);
        std::mt19937 random(seed);
        int shapes = 0;
        Names states = {test.describe()};
        for (int i = 0; i < 60; ++i) {
            editAtRandom(test, random, shapes);
            // An edit may change nothing visible, so only a text that differs from the last one is
            // kept. The replay below drops repeated texts in the same way; otherwise the two lists
            // could not be compared one to one.
            if (const std::string state = test.describe(); state != states.back()) states.push_back(state);
        }
        // Records the current state, then one after each step until the manager no longer returns
        // S_OK.
        auto replay = [&](HRESULT (IVnxUndoManager::*step)()) {
            Names seen = {test.describe()};
            while ((test.undo.get()->*step)() == S_OK)
                if (const std::string state = test.describe(); state != seen.back()) seen.push_back(state);
            return seen;
        };
        // The second round undoes steps that were themselves redone, which shows that redoing
        // rebuilds a complete history.
        for (int round = 0; round < 2; ++round) {
            Names seen = replay(&IVnxUndoManager::Undo);
            // Undoing runs from the newest state to the oldest, while states is kept from the
            // oldest to the newest.
            std::ranges::reverse(seen);
            ASSERT_EQ(seen, states);
            ASSERT_EQ(replay(&IVnxUndoManager::Redo), states);
        }
    }
}

// The recorded steps refer to objects and pages that are changed while the history is paused.
// Undoing and redoing all of it must still come to an end with the right number of pages.
TEST_F(DocumentTest, HistorySurvivesWhatHappensWithoutIt) {
    TestDocument test;
    const tagOBJECTDATA first = test.add(1), second = test.add(2);
    test.document->AddPage(1);
    test.add(3, 2);
    test.document->DeleteObjects(&second, 1);
    {
        // The history is paused until the end of this block.
        const UndoPause pause(test.document.get());
        test.document->DeleteObjects(&first, 1); // deletes the predecessor of the removed object
        test.document->AddPage(2);
    }
    while (test.undo->Undo() == S_OK) {
    }
    while (test.undo->Redo() == S_OK) {
    }
    // The first page, the one whose insertion was undone and redone, and the one added during the
    // pause, which the history doesn't know.
    EXPECT_EQ(test.document->GetPageCount(), 3);
}

TEST_F(DocumentTest, MembersStayWhenTheirGroupIsUndoneInsideOfAnother) {
    TestDocument test;
    const tagOBJECTDATA inner = test.group({test.add(1), test.add(2)});
    {
        // Only the inner group is in the history. Object 3 and the outer group are made during the
        // pause, so the step undone below is the grouping of 1 and 2.
        const UndoPause pause(test.document.get());
        test.group({inner, test.add(3)});
    }
    test.undo->Undo();
    // The members go up into the outer group, to the place where their own group was, and redoing
    // puts them back into a group there.
    EXPECT_EQ(TestDocument::describe(inner.layer), "(1 2 3 )");
    test.undo->Redo();
    EXPECT_EQ(TestDocument::describe(inner.layer), "((1 2 )3 )");
}

// Objects that the history refers to may have been deleted or moved meanwhile. Then some steps can't be undone, but the
// drawing must remain consistent.
TEST_F(DocumentTest, HistorySurvivesAnythingThatHappensWithoutIt) {
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        SCOPED_TRACE(seed);
        TestDocument test;
        std::mt19937 random(seed);
        int shapes = 0;
        for (int i = 0; i < 150 && !HasFailure(); ++i) {
            std::optional<UndoPause> pause;
            // About a third of the edits go unrecorded. The pause ends before the steps below, so
            // that they run with the history switched on.
            if (random() % 3 == 0) pause.emplace(test.document.get());
            editAtRandom(test, random, shapes);
            pause.reset();
            // Remainders 4 and 5 give one and two steps, the others none, so two rounds in three
            // undo nothing. Below, only remainder 4 gives a step, a single redo.
            for (uint32_t steps = random() % 6; steps > 3; --steps)
                test.undo->Undo();
            for (uint32_t steps = random() % 5; steps > 3; --steps)
                test.undo->Redo();
            // Checked after each round, so that a failure points to the edit that caused it; the
            // loop then stops.
            test.expectSound();
        }
    }
}

// ---- groups ---------------------------------------------------------------------------------------------------------

TEST_F(DocumentTest, GroupsMoveAndDissolveAsAWhole) {
    TestDocument test;
    const tagOBJECTDATA one = test.add(1), two = test.add(2), three = test.add(3), four = test.add(4);
    tagOBJECTDATA inner = test.group({one, two}), outer = test.group({inner, three});
    const auto shown = [&] { return TestDocument::describe(outer.layer); };
    EXPECT_EQ(shown(), "((1 2 )3 )4 ");

    tagOBJECTDATA top;
    // The outermost group is returned, not the inner one that holds object 1 directly. S_FALSE
    // means that the object is in no group.
    EXPECT_EQ(test.document->GetTopLevelGroup(&one, &top), S_OK);
    EXPECT_EQ(top.node, outer.node);
    EXPECT_EQ(test.document->GetTopLevelGroup(&four, &top), S_FALSE);
    tagOBJECTDATA member = one;
    // A member can't leave its group or be deleted on its own. The two calls refuse this with
    // different codes.
    EXPECT_EQ(test.document->MoveObject(&member, &four, IVnxDocument::after), E_INVALIDARG);
    EXPECT_EQ(test.document->DeleteObjects(&member, 1), E_UNEXPECTED);
    // A group can't be moved into itself.
    EXPECT_EQ(test.document->MoveObject(&outer, &three, IVnxDocument::after), E_INVALIDARG);

    EXPECT_EQ(test.document->MoveObject(&outer, &four, IVnxDocument::after), S_OK);
    EXPECT_EQ(shown(), "4 ((1 2 )3 )");
    // The group is already behind object 4, so nothing changes, and S_FALSE says so.
    EXPECT_EQ(test.document->MoveObject(&outer, &four, IVnxDocument::after), S_FALSE);

    uint32_t members = 0;
    // Only direct members count: the inner group and object 3 make 2. With two members there is
    // nothing to simplify.
    EXPECT_EQ(test.document->SimplifyGroup(&outer, &members), S_FALSE);
    EXPECT_EQ(members, 2u);

    EXPECT_EQ(test.selection->SelectObject(&outer), S_OK);
    // Members of a selected group count as selected too, though info->objects counts the group as
    // one object.
    EXPECT_EQ(test.selection->IsSelected(&one), S_OK);
    const tagSELECTIONINFO* info = nullptr;
    ASSERT_EQ(test.selection->GetInfo(&info), S_OK);
    EXPECT_EQ(info->entries, 7u);
    EXPECT_EQ(info->objects, 1u);
    EXPECT_EQ(info->bounds, (RECT{100, 0, 350, 50}));
    // Dissolving the inner group leaves its members in the outer one, in the same order, and the
    // outer group stays selected.
    EXPECT_EQ(test.document->Ungroup(&inner), S_OK);
    EXPECT_EQ(shown(), "4 (1 2 3 )");
    EXPECT_EQ(test.selection->IsSelected(&outer), S_OK);
    // When the selected group itself is dissolved, the selection passes to its three members.
    EXPECT_EQ(test.document->Ungroup(&outer), S_OK);
    EXPECT_EQ(shown(), "4 1 2 3 ");
    test.selection->GetInfo(&info);
    EXPECT_EQ(info->objects, 3u);

    // Simplifies a group whose members were deleted one by one.
    outer = test.group({one, test.group({test.add(5)})});
    EXPECT_EQ(test.document->SimplifyGroup(&outer, &members), S_FALSE);
    EXPECT_EQ(members, 2u);
}

TEST_F(DocumentTest, FindsTheTopmostObjectFirst) {
    TestDocument test;
    test.layers->AddLayer(0, nullptr, nullptr, nullptr, 0);
    const int shownId = IVnxVirtualLayers::visible;
    intptr_t on = 1, off = 0;
    // Layer 1 is made visible explicitly, because a later check hides it again.
    test.layers->AccessLayerProperties(true, 1, &shownId, &on, 1);
    const tagOBJECTDATA low = test.add(RECT{0, 0, 100, 100}), high = test.add(RECT{0, 0, 100, 100}, 1, 1);
    const tagOBJECTDATA other = test.add(RECT{0, 0, 100, 100});
    const tagOBJECTDATA group = test.group({low, other});
    // All three rectangles are the same and the point lies on their common left edge, so only the
    // stacking order decides which is found first.
    const POINT edge = {0, 50};
    auto hits = [&](uint32_t flags) {
        std::vector<CStdNode*> found;
        tagOBJECTDATA object;
        // The object found last goes back in as the starting point: behindGiven makes the next
        // search continue behind it. The first search runs without the flag, as object isn't set
        // yet.
        while (test.document->HitTest({edge, 2, 1, flags}, &object, nullptr) == S_OK) {
            found.push_back(object.node);
            flags |= behindGiven;
        }
        return found;
    };
    EXPECT_EQ(hits(0), (std::vector{high.node, other.node, low.node}));
    // The group is reported once, in place of its two members.
    EXPECT_EQ(hits(wholeGroups), (std::vector{high.node, group.node}));
    test.layers->AccessLayerProperties(true, 1, &shownId, &off, 1);
    // Only the group is locked, not its members. They are still found until notLocked is given,
    // and then the lock of the group covers them.
    group.object->locked = true;
    EXPECT_EQ(hits(notOnHiddenLayers), (std::vector{other.node, low.node}));
    EXPECT_TRUE(hits(notOnHiddenLayers | notLocked).empty());
}

// ---- notifications --------------------------------------------------------------------------------------------------

TEST_F(DocumentTest, TellsOfChangesInOrder) {
    TestDocument test(2);
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    ASSERT_EQ(services->ThreadAttach(), S_OK);
    std::vector<uint32_t> heard;
    // Captures nothing, so that it can be passed as a plain function; the vector arrives through
    // the first argument.
    auto hear = [](void* to, IUnknown*, uint32_t code, void*) {
        static_cast<std::vector<uint32_t>*>(to)->push_back(code);
    };
    IVnxLibraryServices::ListenerHandle listener = nullptr;
    ASSERT_EQ(services->AddListener(hear, &heard, &listener), S_OK);
    const int id = IVnxVirtualLayers::printable;
    intptr_t value = 1;
    tagOBJECTDATA object = test.add(1), other = test.add(2);
    const tagVNXDOCSETTINGS settings;
    const SIZE size = {1000, 1000};
    // The property travels as an address in an integer, so size must live until the case that uses
    // it has run.
    intptr_t sizeValue = reinterpret_cast<intptr_t>(&size);
    const int sizeId = IVnxVirtualLayers::pageSize;
    // The cases share one document and run in this order, each starting from what the earlier ones
    // left. Deleting reports a changed selection first because the object was selected just
    // before, and undoing brings that object back. A move to the place where the object already is
    // still sends both codes.
    const struct {
        const char* what;
        std::function<void()> change;
        std::vector<uint32_t> codes;
    } cases[] = {
        {"add layer", [&] { test.layers->AddLayer(0, nullptr, &id, &value, 1); }, {401, 402, 404}},
        {"move layer", [&] { test.layers->MoveLayer(0, 1); }, {407, 408}},
        {"activate layer", [&] { test.layers->SetActiveLayer(1); }, {403}},
        {"delete the active layer", [&] { test.layers->DeleteLayer(0); }, {405, 406}},
        {"insert", [&] { test.add(3); }, {423}},
        {"move", [&] { test.document->MoveObject(&object, &other, IVnxDocument::after); }, {426, 427}},
        {"move nowhere", [&] { test.document->MoveObject(&object, &other, IVnxDocument::after); }, {426, 427}},
        {"select", [&] { test.selection->SelectObject(&object); }, {430, 431}},
        {"delete", [&] { test.document->DeleteObjects(&object, 1); }, {430, 431, 424}},
        {"undo", [&] { test.undo->Undo(); }, {413, 430, 431, 414}},
        {"add page", [&] { test.document->AddPage(2); }, {433}},
        {"delete page", [&] { test.document->DeletePage(2); }, {434, 435}},
        {"settings", [&] { test.layers->SetSettings(&settings); }, {439, 440, 439, 440, 439, 440, 439, 440, 409}},
        {"page size",
         [&] { test.layers->AccessLayerProperties(true, IVnxVirtualLayers::documentGeometry, &sizeId, &sizeValue, 1); },
         {401, 439, 440, 439, 440, 439, 440, 439, 440, 402}},
        {"activate", [&] { test.document->Activate(); }, {410}},
        {"deactivate", [&] { test.document->Deactivate(); }, {411}},
        {"silence",
         [&] {
             // Nothing is reported for the two changes in between. Ending the suspension sends a
             // single 409 in their place.
             test.layers->SuspendNotifications(true);
             test.layers->AddLayer(0, nullptr, nullptr, nullptr, 0);
             test.layers->DeleteLayer(1);
             test.layers->SuspendNotifications(false);
         },
         {409}},
    };
    // The listener has already heard the two objects being added above, which belong to no case.
    heard.clear();
    for (const auto& each : cases) {
        each.change();
        // Taking the codes out also empties the list for the next case.
        EXPECT_EQ(std::exchange(heard, {}), each.codes) << each.what;
    }
    EXPECT_EQ(services->RemoveListener(listener), S_OK);
    services->ThreadDetach();
}

// ---- threads --------------------------------------------------------------------------------------------------------

TEST_F(DocumentTest, OtherThreadsMakeDocumentsOfTheirOwnAndTellThisOne) {
    TestDocument test;
    std::atomic<int> running = 4;
    std::vector<std::thread> threads;
    // Sized before the threads start, so the references to its elements stay valid. Each thread
    // writes only to its own element, and this thread reads them after joining.
    std::vector<Holder<IVnxDocument>> handedOver(4);
    const ThreadId owner = GetCurrentThreadId();
    for (auto& last : handedOver)
        threads.emplace_back([&] {
            // Each thread acts as the main thread while it works with its documents, and gives the
            // token back before it counts itself as finished.
            const int token = KmfImpersonateMainThread();
            for (int round = 0; round < 20; ++round) {
                TestDocument own;
                own.group({own.add(1), own.add(2)});
                own.undo->Undo();
                EXPECT_EQ(own.undo->Redo(), S_OK);
                KmfToolSendEventToDocument(test.document.get(), nullptr, CoreNotify::settingsChange, nullptr);
                openDocuments();
                // Replaces the document of the round before. The one from the last round outlives
                // its TestDocument through this reference.
                last = own.document;
            }
            KmfRevertImpersonation(token);
            // The last thread to finish posts a call that does nothing, which gives the loop below
            // something to process when running has reached 0.
            if (--running == 0)
                KcePostCall(
                    owner, [](void*, void*) -> intptr_t { return 0; }, nullptr, nullptr);
        });
    while (running > 0)
        KceProcessCalls(1);
    for (auto& thread : threads)
        thread.join();
    struct Listener final : Component<IVnxUIListener> {
        HRESULT OnChange(int, int, int) override { return S_OK; }
        HRESULT PutData(int, int, intptr_t) override { return S_OK; }
        HRESULT GetData(int, int, void*) override { return S_OK; }
    };
    for (auto& document : handedOver) {
        // The document was made on a thread that has ended, so this thread has to take it over
        // before using it.
        document->SetOwnerThread();
        Holder<IVnxUIManager> commands;
        document->GetUIManager(commands.out());
        int state = -1;
        commands->RegisterState(&UIStates::document, 1, nullptr, false, &state);
        // The temporary holder gives up its reference at the end of this statement; from then on
        // the listener lives only by references held elsewhere.
        commands->SetListener(state, 0, Holder<IUnknown>::take(new Listener).get());
        EXPECT_EQ(commands->RefreshState(state), S_OK) << "listeners are called on this thread now";
        Holder<IVnxUndoManager> undo;
        document->GetUndoManager(undo.out());
        // The grouping that was redone on the other thread is still in the history and can be
        // undone here.
        EXPECT_EQ(undo->Undo(), S_OK);
        document.reset();
    }
}
} // namespace
