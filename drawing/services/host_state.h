// A state of a UI manager on the host's side: the flags of its items, and the data that tools store there.
#pragma once

#include <functional>
#include <map>
#include <optional>

#include "drawing/services/ui_manager.h"
#include "platform/objects/component.h"

#pragma GCC visibility push(default)

class HostState : public Component<IVnxUIListener> {
public:
    using Changed = std::function<void(int item)>;
    explicit HostState(Changed changed)
        : changed(std::move(changed)) {}
    // All items are enabled at first. Those in `points` hold a POINT, which tools set by its address or clear by null.
    void registerIn(IVnxUIManager& manager, const GUID& id, int items, std::initializer_list<int> points);

    void invoke(int item) const; // like a command of the user
    void put(int item, int32_t number) const;
    void switchOn(int item) const;
    void hide(int item) const;
    int value(int item) const; // IVnxUIManager::ItemBits; odd if it is switched on
    int32_t number(int item) const;
    const POINT* point(int item) const; // null: not set
    void forget();                      // unregisters the state

    HRESULT OnChange(int state, int item, int value) override;
    HRESULT PutData(int state, int item, intptr_t data) override;
    HRESULT GetData(int state, int item, void* data) override;

private:
    Changed changed;
    Holder<IVnxUIManager> manager;
    int state = -1;
    std::map<int, int32_t> numbers;
    std::map<int, std::optional<POINT>> points;
};

#pragma GCC visibility pop
