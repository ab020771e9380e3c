// A host that stores all data that its commands receive, for tests.
#pragma once

#include <map>

#include "drawing_tools/base/test_page.h"
#include "drawing_tools/standard/command_set.h"
#include "platform/objects/component.h"

class TestCommands final : public Component<IVnxUIListener> {
public:
    // Makes items 0 to 139 enabled and shown, and gives them all the same listener, so one map
    // holds the data of the whole state.
    static CommandSet registerIn(const Holder<IVnxUIManager>& manager, const GUID& id) {
        constexpr uint32_t count = 140;
        int state = -1;
        manager->RegisterState(&id, count, nullptr, false, &state);
        const auto host = Holder<TestCommands>::take(new TestCommands);
        for (uint32_t item = 0; item < count; ++item) {
            manager->SetItemValue(state, int(item), IVnxUIManager::enabled | IVnxUIManager::shown, false);
            manager->SetListener(state, item, host.get());
        }
        return {manager, id};
    }

private:
    HRESULT OnChange(int, int, int) override { return S_OK; }
    // Keeps only the low 32 bits. Numbers and float bits survive this, but a pointer put by a
    // 64-bit program can't be used afterwards.
    HRESULT PutData(int, int item, intptr_t given) override {
        data[item] = int32_t(given);
        return S_OK;
    }
    // The caller must pass room for an int32_t. An item that was never put reads as 0.
    HRESULT GetData(int, int item, void* out) override {
        *static_cast<int32_t*>(out) = data[item];
        return S_OK;
    }
    std::map<int, int32_t> data;
};
