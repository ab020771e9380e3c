/*
 * Checks the undo manager's bookkeeping of steps and then the records for single kinds of changes.
 * The fixture gives each test a new document with an empty history; the first tests fill it with
 * records that do nothing and read step names back by really undoing and redoing. Later ones
 * compare descriptions of the document before and after a change, an undo and a redo. The last one
 * replaces the undo manager by one that refuses records, to see a deletion taken back.
 */
#include "drawing/document/undo.h"

#include "drawing/document/test_document.h"
#include "drawing/geometry/matrix.h"
#include "drawing/objects/test_objects.h"

namespace {
struct Undoing : DocumentTest {
    void SetUp() override {
        DocumentTest::SetUp();
        test = std::make_unique<TestDocument>();
        // The tests compare whole histories, so each has to begin with an empty one.
        test->undo->Flush(false);
    }
    void TearDown() override {
        test.reset();
        DocumentTest::TearDown();
    }
    IUnknown* document() const { return test->document.get(); }
    // Records a step with that many changes. A step without changes isn't added.
    void change(const char* name, int records = 1) const {
        const UndoStep step(document(), name);
        for (int i = 0; i < records; ++i)
            test->undo->AddRecord(Holder<Nothing>::take(new Nothing).get());
    }
    // The name has to be read before each move, since the move changes which step is next. The
    // moves are real: after undoAll() the steps wait to be redone. Names come in the order of the
    // moves, so steps A, B, C give "CBA" when undone; a null name shows as "-".
    std::string names(HRESULT (IVnxUndoManager::*next)(), HRESULT (IVnxUndoManager::*nameOf)(const char**)) const {
        std::string all;
        for (const char* name = nullptr; (test->undo.get()->*nameOf)(&name) == S_OK; (test->undo.get()->*next)())
            all += name ? name : "-";
        return all;
    }
    std::string undoAll() const { return names(&IVnxUndoManager::Undo, &IVnxUndoManager::GetUndoName); }
    std::string redoAll() const { return names(&IVnxUndoManager::Redo, &IVnxUndoManager::GetRedoName); }

    struct Nothing final : Component<IVnxUndoRecord> {
        HRESULT Undo(RECT*, IUnknown*) override { return S_OK; }
        HRESULT Redo(RECT*, IUnknown*) override { return S_OK; }
    };
    std::unique_ptr<TestDocument> test;
};

TEST_F(Undoing, BracketsMakeOneStepWithTheNameOfTheOutermost) {
    const auto undo = test->undo;
    const auto record = Holder<Nothing>::take(new Nothing);
    EXPECT_EQ(undo->AddRecord(record.get()), E_UNEXPECTED);
    EXPECT_EQ(undo->StartTracking("A", 0), S_OK);
    EXPECT_EQ(undo->StartTracking("B", 0), S_OK);
    EXPECT_EQ(undo->AddRecord(record.get()), S_OK);
    EXPECT_EQ(undo->AddRecord(nullptr), E_INVALIDARG);
    EXPECT_EQ(undo->AddRecord(undo.get()), E_INVALIDARG);
    undo->DisableTracking();
    EXPECT_FALSE(undo->IsTracking());
    EXPECT_EQ(undo->AddRecord(record.get()), S_OK); // recording is disabled, so it isn't stored
    EXPECT_EQ(undo->StartTracking("C", 0), S_FALSE);
    undo->EnableTracking();
    EXPECT_EQ(undo->StopTracking(), S_FALSE) << "that of C, which never recorded";
    undo->DisableTracking();
    EXPECT_EQ(undo->StopTracking(), S_OK) << "that of B";
    undo->EnableTracking();
    const char* name = nullptr;
    for (const HRESULT result : {undo->Undo(), undo->Redo(), undo->Flush(false), undo->GetUndoName(&name)})
        EXPECT_EQ(result, E_UNEXPECTED) << "a step is open";
    EXPECT_EQ(undo->StopTracking(), S_OK);
    EXPECT_EQ(undo->StopTracking(), E_UNEXPECTED);
    EXPECT_EQ(undo->EnableTracking(), E_UNEXPECTED);
    change("empty", 0);
    change("D");
    // B has become part of A, and a step without records leaves no trace.
    EXPECT_EQ(undoAll(), "DA");
}

TEST_F(Undoing, GoesBackAndForthUntilSomethingNewIsDone) {
    for (const char* name : {"A", "B", "C"})
        change(name);
    test->undo->Undo();
    test->undo->Undo();
    // B and C wait to be redone here, which rules out Revert().
    EXPECT_EQ(test->undo->Revert(false), E_UNEXPECTED);
    test->undo->Redo();
    // Redoing B left A and B done. undoAll() takes both back, so redoAll() then runs through all
    // three.
    EXPECT_EQ(undoAll(), "BA");
    EXPECT_EQ(redoAll(), "ABC");
    test->undo->Undo();
    test->document->SetModified(false);
    // An empty step neither marks the document as changed nor drops C, which can still be redone.
    change("empty", 0);
    EXPECT_FALSE(test->data().IsDirty(false));
    EXPECT_EQ(redoAll(), "C");
    test->undo->Undo();
    // D takes the place of C, so nothing is left to redo. Reverting D then leaves A and B.
    change("D");
    EXPECT_EQ(test->undo->Redo(), S_FALSE);
    EXPECT_EQ(test->undo->Revert(false), S_OK);
    EXPECT_EQ(undoAll(), "BA");
    EXPECT_EQ(test->undo->Flush(true), S_OK);
    EXPECT_EQ(test->undo->Revert(false), S_FALSE);
}

TEST_F(Undoing, TakesAStepBackAsIfItHadNeverBeen) {
    change("A");
    test->document->SetModified(false);
    change("B");
    EXPECT_EQ(test->undo->Revert(true), S_OK);
    EXPECT_FALSE(test->data().IsDirty(false));
    EXPECT_EQ(redoAll(), "");
    change("C");
    change("D");
    test->document->SetModified(false); // saved after step D
    // The saved state contained D, so the document differs from it once D is gone.
    EXPECT_EQ(test->undo->Revert(true), S_OK);
    EXPECT_TRUE(test->data().IsDirty(false));
    EXPECT_EQ(undoAll(), "CA");
}

TEST_F(Undoing, ForgetsOldStepsWhenBothTheyAndTheirChangesAreMany) {
    const struct {
        int steps, records;
        // 21 steps of 60 records make 1260 and lose one step, while 20 steps keep all their 12000
        // records. 30 steps with one record each stay as well: many steps or many records alone
        // drop nothing.
        size_t left;
    } cases[] = {{30, 1, 30}, {21, 60, 20}, {20, 600, 20}};
    for (const auto& each : cases) {
        test->undo->Flush(false);
        for (int i = 0; i < each.steps; ++i)
            change("x", each.records);
        EXPECT_EQ(undoAll().size(), each.left);
    }
}

// ---- types of records -----------------------------------------------------------------------------------------------

struct Change {
    const char* what;
    std::function<void(IUnknown*, tagOBJECTDATA&)> make;
};
const Change changes[] = {
    {"frame",
     [](IUnknown* document, tagOBJECTDATA& object) {
         POINT old[4];
         const POINT next[4] = {{700, 0}, {800, 0}, {800, 90}, {700, 90}};
         object.object->implementation()->GetFrame(old);
         object.object->implementation()->SetFrame(next);
         // This record is given the old frame, so it can be made after the change.
         KmfUndoRecord_4Point(document, &object, old);
     }},
    {"data",
     [](IUnknown* document, tagOBJECTDATA& object) {
         // Must come before the changes, as it is told nothing about the earlier state.
         KmfUndoRecord_Data(document, &object, 0);
         tagTRANSFORMMATRIX2D turn;
         mtMakeRotationMatrix(&turn, nullptr, 0, 0, 33);
         object.object->Transform(turn);
         object.object->implementation()->SetStyle(fillRole, 0);
     }},
    {"lock",
     [](IUnknown* document, tagOBJECTDATA& object) {
         KmfUndoRecord_LockUnlock(document, &object, true);
         object.object->locked = true;
     }},
    {"order",
     [](IUnknown* document, tagOBJECTDATA& object) {
         const tagOBJECTDATA front = {object.layer, object.page, nullptr, nullptr};
         // The document records moves and deletions itself, so no record is made here.
         Holder<IVnxDocument>::query(document)->MoveObject(&object, &front, IVnxDocument::after);
     }},
    {"deletion", [](IUnknown* document,
                    tagOBJECTDATA& object) { Holder<IVnxDocument>::query(document)->DeleteObjects(&object, 1); }},
};

TEST_F(Undoing, TakesEachKindOfChangeBackAndPutsItAgain) {
    for (const Change& change : changes) {
        SCOPED_TRACE(change.what);
        test->add(1);
        tagOBJECTDATA object = test->add(2);
        // Keeps the node alive, so that the object's state can be read even while it is deleted.
        const Holder<CStdNode> kept(object.node);
        auto state = [&] {
            // Joins the document's description with the object's own data, so that a change in
            // either is noticed.
            const Bytes record = recordOf(*objectOf(kept.get())->implementation());
            return test->describe() + std::string(record.begin(), record.end());
        };
        const std::string before = state();
        {
            const UndoStep step(document(), "change");
            change.make(document(), object);
        }
        const std::string after = state();
        EXPECT_NE(before, after);
        // Each undo or redo exchanges states, so a second round shows that the first left the
        // record with the right ones.
        for (int round = 0; round < 2; ++round) {
            EXPECT_EQ(test->undo->Undo(), S_OK);
            EXPECT_EQ(state(), before);
            EXPECT_EQ(test->undo->Redo(), S_OK);
            EXPECT_EQ(state(), after);
        }
    }
}

TEST_F(Undoing, LeavesAloneWhatWentWithoutARecord) {
    for (const Change& change : changes)
        for (const bool wholeLayer : {false, true}) {
            SCOPED_TRACE(change.what);
            TestDocument other;
            other.layers->AddLayer(0, nullptr, nullptr, nullptr, 0);
            other.add(1);
            tagOBJECTDATA object = other.add(2);
            {
                const UndoStep step(other.document.get(), "change");
                change.make(other.document.get(), object);
            }
            // A deletion has already detached the object. Undoing it brings the object back, so
            // that it can vanish without a record like the others.
            if (!object.node->isAttached()) other.undo->Undo();
            {
                const UndoPause pause(other.document.get());
                if (wholeLayer)
                    other.layers->DeleteLayer(0);
                else
                    other.document->DeleteObjects(&object, 1);
            }
            const std::string left = other.describe();
            // After the deletion case this step is already undone, so a result other than S_OK is
            // accepted too.
            EXPECT_NE(other.undo->Undo(), E_UNEXPECTED);
            EXPECT_EQ(other.undo->Redo(), S_OK);
            EXPECT_EQ(other.describe(), left);
            while (other.undo->Undo() == S_OK) {
            }
        }
}

TEST_F(Undoing, SwapsTheEndsOfABlendWithAllThatLiesInThem) {
    const tagOBJECTDATA blend = test->group({test->group({test->add(1), test->add(2)}), test->add(3), test->add(4)});
    auto shown = [&] { return TestDocument::describe(blend.layer); };
    ASSERT_EQ(shown(), "((1 2 )3 4 )");
    {
        const UndoStep step(document(), "swap");
        // Only records the swap; the members are still in their old order. The first undo
        // therefore shows them swapped: the group of 1 and 2 changes places with 4, but 1 and 2
        // keep their order within it.
        KmfUndoRecord_SwapBlend(document(), &blend);
    }
    test->undo->Undo();
    EXPECT_EQ(shown(), "(4 3 (1 2 ))");
    test->undo->Redo();
    EXPECT_EQ(shown(), "((1 2 )3 4 )");
}

// An undo manager that can't store records.
class Refusing final : public Component<IVnxUndoManager> {
public:
    HRESULT Undo() override { return E_FAIL; }
    HRESULT Redo() override { return E_FAIL; }
    HRESULT Revert(bool) override { return E_FAIL; }
    HRESULT GetUndoName(const char**) override { return E_FAIL; }
    HRESULT GetRedoName(const char**) override { return E_FAIL; }
    HRESULT Flush(bool) override { return E_FAIL; }
    HRESULT StartTracking(const char*, uint32_t) override { return S_OK; }
    HRESULT StopTracking() override { return S_OK; }
    // Has to be true, or addUndoRecord() would return before performing the deletion.
    bool IsTracking() override { return true; }
    uint64_t GetOpenStep() override { return 1; }
    HRESULT AddRecord(IUnknown*) override { return E_OUTOFMEMORY; }
    HRESULT DisableTracking() override { return S_OK; }
    HRESULT EnableTracking() override { return S_OK; }
    HRESULT SetLimit(uint32_t) override { return S_OK; }
    void Close() override {}
};
class FullDocument final : public StylesOnly {
public:
    explicit FullDocument(IVnxDocument* real)
        : real(real) {}
    HRESULT GetUndoManager(IVnxUndoManager** out) override {
        *out = new Refusing;
        return S_OK;
    }
    HRESULT RemoveObjects(const tagOBJECTDATA* objects, uint32_t count, ObjectsRemoval** removal) override {
        return real->RemoveObjects(objects, count, removal);
    }
    HRESULT RestoreObjects(ObjectsRemoval* removal) override { return real->RestoreObjects(removal); }

private:
    IVnxDocument* const real;
};

TEST_F(Undoing, ARefusedDeletionLeavesTheObjects) {
    const tagOBJECTDATA objects[] = {test->add(1), test->add(2)};
    const std::string before = test->describe();
    const auto full = Holder<FullDocument>::take(new FullDocument(test->document.get()));
    // The manager's error must reach the caller, and the objects must be back where they were.
    EXPECT_EQ(KmfUndoRecord_AddDelObject(full.get(), objects, 2, false), E_OUTOFMEMORY);
    EXPECT_EQ(test->describe(), before);
}
} // namespace
