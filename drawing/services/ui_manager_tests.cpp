/*
 * Tests the UI manager and the progress control through their interfaces. A Listener appends each
 * change and each piece of data to a string, so one comparison checks the order, the values and
 * the absence of further calls. take() also empties the string, so an expectation covers just the
 * calls since the previous one. The Manager tests create a manager of their own, while the
 * Progress tests listen to the global one.
 */
#include "drawing/services/ui_manager.h"

#include <gtest/gtest.h>

#include <thread>

#include "drawing/services/class_table.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/progress.h"
#include "drawing/services/tool_events.h"
#include "platform/base/thread.h"
#include "platform/objects/component.h"

namespace {
constexpr GUID someId = {1, 2, 3, {}};

// Records the calls: "c4=12 " for a change, "p4=30 " for data. The data of item 5 is a text.
struct Listener final : Component<IVnxUIListener> {
    HRESULT OnChange(int, int item, int value) override {
        heard += "c" + std::to_string(item) + "=" + std::to_string(value) + " ";
        return S_OK;
    }
    HRESULT PutData(int, int item, intptr_t data) override {
        const std::string text = item == 5 ? reinterpret_cast<const char*>(data) : std::to_string(data);
        heard += "p" + std::to_string(item) + "=" + text + " ";
        // Not S_OK, so PutItemData() doesn't add a change even if it is asked to refresh.
        return S_FALSE;
    }
    HRESULT GetData(int, int item, void* data) override {
        *static_cast<intptr_t*>(data) = 100 + item;
        return S_OK;
    }
    std::string take() { return std::exchange(heard, {}); }
    std::string heard;
};

struct Manager : testing::Test {
    int add(uint32_t count, int* values = nullptr, bool clear = false) {
        int index = -1;
        EXPECT_EQ(manager->RegisterState(&someId, count, values, clear, &index), S_OK);
        return index;
    }
    const Holder<IVnxUIManager> manager = createObject<IVnxUIManager>(CLSID_VnxUIManager);
    const Holder<Listener> listener = Holder<Listener>::take(new Listener);
};

TEST_F(Manager, TellsListenersWhatChanges) {
    int values[3] = {};
    const int state = add(3, values);
    // 12 is enabled (4) and shown (8), which replace the zeros in the caller's array.
    EXPECT_EQ(values[2], 12);
    EXPECT_EQ(manager->SetListener(state, 1, listener.get()), S_OK);
    EXPECT_EQ(manager->SetListener(state, 3, listener.get()), E_INVALIDARG);
    // The value is 12, so bit 4 is set already and the listener hears nothing.
    EXPECT_EQ(manager->SetItemBits(state, 1, 4, true), S_FALSE);
    EXPECT_EQ(manager->ClearItemBits(state, 1, 4, true), S_OK);
    EXPECT_EQ(values[1], 8);
    EXPECT_EQ(manager->SetItemValue(state, 1, 5, true), S_OK);
    // Not announced. The "c1=6" in the expected text comes from RefreshState(), as PutItemData()
    // adds only "p1=77".
    EXPECT_EQ(manager->SetItemValue(state, 1, 6, false), S_OK);
    EXPECT_EQ(manager->PutItemData(state, 1, 77, true), S_FALSE);
    EXPECT_EQ(manager->RefreshState(state), S_OK);
    EXPECT_EQ(listener->take(), "c1=4 c1=5 p1=77 c1=6 ");

    std::thread([&] { // listeners aren't called on other threads
        EXPECT_EQ(manager->PutItemData(state, 1, 1, true), S_FALSE);
        EXPECT_EQ(manager->SetItemValue(state, 1, 9, true), S_OK);
        EXPECT_EQ(manager->SetListener(state, 2, listener.get()), S_OK);
    })
        .join();
    EXPECT_EQ(values[1], 9);
    EXPECT_EQ(listener->take(), "");
    EXPECT_EQ(manager->RefreshState(state), S_OK);
    EXPECT_EQ(listener->take(), "c1=9 c2=12 ") << "all of them, whatever thread has set them";
}

TEST_F(Manager, RefusesWhatIsNotThere) {
    const int first = add(1);
    int value = -1, index = 0;
    EXPECT_EQ(manager->GetItemValue(first, 0, &value), S_OK);
    EXPECT_EQ(value, 0);
    // Fills entries 1 to 31, all with the same GUID, so the next registration finds no room.
    for (int i = 1; i < 32; ++i)
        add(1);
    EXPECT_EQ(manager->RegisterState(&someId, 1, nullptr, false, &index), E_FAIL);
    EXPECT_EQ(manager->UnregisterState(3), S_OK);
    EXPECT_EQ(manager->UnregisterState(3), E_INVALIDARG);
    // An entry that was freed, a negative index and the first one beyond the table.
    for (const int state : {3, -5, 32}) {
        EXPECT_EQ(manager->SetItemValue(state, 0, 1, true), E_INVALIDARG);
        EXPECT_EQ(manager->RefreshState(state), E_INVALIDARG);
    }
    EXPECT_EQ(manager->SetItemValue(first, 1, 1, true), E_INVALIDARG);
    EXPECT_EQ(manager->SetItemValue(-1, 0, 1, true), E_FAIL);
    // The freed entry is the only unused one, so its index is given out again.
    EXPECT_EQ(add(1), 3);
    const GUID unknown = {};
    EXPECT_EQ(manager->FindState(&unknown, &index), E_FAIL);
    // FindState() sets the index even when it fails; before the call it was 0.
    EXPECT_EQ(index, -1);
}

// ---- progress in the global UI manager ------------------------------------------------------------------------------

struct Progress : testing::Test {
    Progress() {
        int state = -1;
        global->RegisterState(&UIStates::progress, 6, nullptr, false, &state);
        // The listeners must be there before the control is created, since that already reports
        // "p4=0 p5= ".
        for (const uint32_t item : {4, 5})
            global->SetListener(state, item, listener.get());
        KmfCreateProgressControl(progress.out(), &cancel);
    }
    ~Progress() override { releaseGlobalUIManager(); }
    HRESULT set(float fraction, const char* text = nullptr) { return progress->SetPos(&fraction, text); }
    const Holder<IVnxUIManager> global = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(true));
    const Holder<Listener> listener = Holder<Listener>::take(new Listener);
    // Declared before `progress`, so it is destroyed after the control that has its address.
    Event cancel{Event::manualReset};
    Holder<IVnxProgress> progress;
};

TEST_F(Progress, RisesInStepsAndNeverFalls) {
    for (const float fraction : {0.1f, 0.12f, 0.2f, 0.95f, 0.5f})
        EXPECT_EQ(set(fraction), S_OK);
    // 0.12 is too close to 10 percent to be reported and 0.5 would be a step back, yet SetPos()
    // returns S_OK for both. 0.95 is reported as 100.
    EXPECT_EQ(listener->take(), "p4=0 p5= p4=10 p4=20 p4=100 ");
    cancel.set();
    // The text is passed on although the operation is cancelled.
    EXPECT_EQ(set(1, "Still there"), IVnxProgress::cancelled);
    progress->Show(true);
    progress.reset();
    EXPECT_EQ(listener->take(), "p5=Still there c4=8 c4=0 p5= ");
}

TEST_F(Progress, HasPhasesWithinPhases) {
    // The phases end at 25, 30, 35, 40 and 100 percent. Half of the first is 12.5, reported as 12.
    // Of the next three ends only 35 is reported, as 30 and 40 are just 5 above the last report.
    const float weights[] = {0.25f, 0.05f, 0.05f, 0.05f, 0.6f};
    progress->SetPhases(5, weights, false);
    set(0.5);
    progress->NextPhase();
    set(1); // too small a step to be reported
    progress->NextPhase();
    progress->NextPhase();
    progress->NextPhase();
    // Splits the last phase, from 40 to 100, into equal halves, so the end of the first is 70. The
    // text "Locked" doesn't appear in the expected calls.
    progress->SetPhases(2, nullptr, true);
    set(1, "Locked");
    EXPECT_EQ(progress->NextPhase(), S_OK);
    EXPECT_EQ(progress->NextPhase(), S_FALSE);
    EXPECT_EQ(progress->SetPhases(0, nullptr, false), E_INVALIDARG);
    EXPECT_EQ(listener->take(), "p4=0 p5= p4=12 p4=25 p4=35 p4=70 p4=100 ");
}

TEST_F(Progress, CanWaitBeforeItShows) {
    // Drops what the creation of the control has reported.
    listener->take();
    EXPECT_EQ(progress->SetDelay(3'600'000, false), S_OK);
    // A delay is already set, so this one is refused; -1 removes it, and then another can be set.
    EXPECT_EQ(progress->SetDelay(10, false), S_FALSE);
    progress->Show(true);
    set(0);
    EXPECT_EQ(listener->take(), "");
    EXPECT_EQ(progress->SetDelay(-1, false), S_OK);
    EXPECT_EQ(progress->SetDelay(1, false), S_OK);
    Sleep(5);
    set(0);
    // Only the flag for shown: the percentage is still 0 and isn't repeated.
    EXPECT_EQ(listener->take(), "c4=8 ");
    EXPECT_EQ(progress->SetDelay(-1, false), S_FALSE);
}
} // namespace
