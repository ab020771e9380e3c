// Runs each call for the selection on every kind of object, alone and together with each other kind. A single undo step
// must restore the drawing.
#include <functional>

#include "v3_engine/document/document.h"
#include "v3_engine/editing/test_hand.h"
#include "v3_engine/interfaces/test_calls.h"

// Each command runs on each selection and is then taken back, so every run starts with the same
// drawing and the references collected at the beginning stay usable.
TEST(EveryOldObject, CanBeTakenBackAfterEveryCall) {
    Calls calls;
    calls.start();
    draw(calls);
    IV3Objects& objects = *calls.objects;
    CV3DocData& data = *static_cast<CV3Document&>(*Holder<IPersistStorage>::query(calls.document.get())).GetData();
    // Targets for the last three commands. They differ only in being visible and locked; the
    // printable state keeps its default.
    for (const auto& [name, state] : {std::pair{"Open", V3LayerState{.isVisible = true, .isLocked = false}},
                                      {"Locked", V3LayerState{.isVisible = true, .isLocked = true}},
                                      {"Hidden", V3LayerState{.isVisible = false, .isLocked = false}}}) {
        EXPECT_EQ(S_OK, calls.document->AddLayer(name, "Main"));
        EXPECT_EQ(S_OK, calls.document->SetLayerState(name, &state));
    }

    std::vector<V3ObjectRef> all;
    V3ObjectRef each;
    for (HRESULT found = objects.GetFirstObject(&each, &calls.layer); found == S_OK;
         found = objects.GetNextObject(&each, &calls.layer))
        all.push_back(each);
    std::vector<std::vector<V3ObjectRef>> selections = {{}, all};
    // Starting j at i makes the pair of an object with itself, which is that object alone. Eight
    // objects give 36 pairs, so 38 selections with the empty one and the full one.
    for (size_t i = 0; i < all.size(); ++i)
        for (size_t j = i; j < all.size(); ++j)
            selections.push_back({all[i], all[j]});

    const CV3Mapper* const mapper = calls.mapper;
    const RealPoint near{20, 30}, far{150, 200};
    const std::pair<const char*, std::function<HRESULT()>> commands[] = {
        {"delete", [&] { return objects.DeleteSelection(1); }},
        {"duplicate", [&] { return objects.DuplicateSelection(); }},
        {"move by", [&] { return objects.MoveSelectionBy(mapper, &near); }},
        {"move to", [&] { return objects.MoveSelectionTo(mapper, &far); }},
        {"resize", [&] { return objects.ResizeSelection(mapper, &near); }},
        {"rotate", [&] { return objects.RotateSelection(mapper, &near, 30); }},
        {"mirror", [&] { return objects.MirrorSelection(mapper, &near, &far); }},
        {"copy in rows", [&] { return objects.CopySelectionArray(mapper, 2, 2, 10, 20); }},
        {"group", [&] { return objects.GroupSelection(); }},
        {"to an open layer", [&] { return objects.MoveSelectionToLayer("Open"); }},
        {"to a locked layer", [&] { return objects.MoveSelectionToLayer("Locked"); }},
        {"to a hidden layer", [&] { return objects.MoveSelectionToLayer("Hidden"); }},
    };
    for (size_t i = 0; i < selections.size(); ++i)
        for (const auto& [name, run] : commands) {
            SCOPED_TRACE(std::string(name) + ", selection " + std::to_string(i));
            objects.DeselectAll();
            for (const V3ObjectRef& ref : selections[i])
                EXPECT_EQ(S_OK, objects.SelectObject(&ref));
            // Without earlier steps, the one step taken back below can only come from this
            // command.
            data.ClearUndo();
            const std::vector<uint8_t> before = written(data);
            // S_FALSE passes too. Even the empty selection and a locked or hidden target must not
            // give an error.
            EXPECT_TRUE(SUCCEEDED(run()));
            const bool hasChanged = written(data) != before;
            // Whatever is still selected must lie in an open layer, which matters most after the
            // moves to "Locked" and "Hidden".
            for (const CV3Place& place : data.selection.GetObjects())
                EXPECT_TRUE((*place.layer)->settings.IsOpen());
            // With nothing selected, no command may change the drawing.
            EXPECT_TRUE(!hasChanged || !selections[i].empty());
            // TakeBackStep is only called after a change. It must find a step then, and the
            // comparison below fails if the command had split its work into several steps.
            EXPECT_TRUE(!hasChanged || data.TakeBackStep());
            EXPECT_TRUE(written(data) == before);
        }
}
