// A host that stores values for its commands and dialogs, for tests.
#pragma once

#include <bit>
#include <functional>
#include <map>

#include "drawing/services/ui_manager.h"
#include "platform/objects/component.h"

// Registers one state in the manager and listens to each of its items, so the manager reads from
// and writes to `values` directly.
class TestValues final : public Component<IVnxUIListener> {
public:
    TestValues(IVnxUIManager& manager, const GUID& id)
        : manager(manager) {
        constexpr int items = 140;
        manager.RegisterState(&id, items, nullptr, false, &state);
        for (int item = 0; item < items; ++item) {
            manager.SetItemBits(state, item, IVnxUIManager::enabled, false);
            manager.SetListener(state, uint32_t(item), this);
        }
    }
    void put(int item, float value) { values[item] = std::bit_cast<int32_t>(value); }
    // Stores the value first, so that a handler of the command finds it. put() only stores and
    // invokes nothing.
    void invoke(int item, int32_t value) {
        values[item] = value;
        manager.InvokeItem(state, item);
    }
    // The destructor doesn't do this, so the test has to.
    void unregister() { manager.UnregisterState(state); }

    std::map<int, int32_t> values;
    int dialog = -1; // the item that opens the dialog
    std::function<void()> onDialog;

private:
    HRESULT OnChange(int, int, int) override { return S_OK; }
    HRESULT GetData(int, int item, void* data) override {
        *static_cast<int32_t*>(data) = values[item];
        return S_OK;
    }
    HRESULT PutData(int, int item, intptr_t data) override {
        values[item] = int32_t(data);
        // Runs after the value is stored, so the function can read or replace it. Set `onDialog`
        // together with `dialog`, because calling an empty std::function throws.
        if (item == dialog) onDialog();
        return S_OK;
    }
    IVnxUIManager& manager;
    int state = -1;
};
