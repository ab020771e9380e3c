// One state of a UI manager as its host keeps it: how its items are switched, and the data that tools leave there.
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
    // All items start as enabled. Those in "points" get the address of a POINT, or null.
    void registerIn(IVnxUIManager& manager, const GUID& id, int items, std::initializer_list<int> points);

    void invoke(int item) const; // as a user's command
    void put(int item, int32_t number) const;
    void switchOn(int item) const;
    void hide(int item) const;
    int value(int item) const; // IVnxUIManager::ItemBits; odd: it is switched on
    int32_t number(int item) const;
    const POINT* point(int item) const; // null: none
    void forget();                      // the state is left to others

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
