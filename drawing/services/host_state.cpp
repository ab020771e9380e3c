/*
 * Registers a state with a UI manager and acts as the listener of its items. Commands go out
 * through the manager, while changes and data from tools come back through OnChange() and
 * PutData() and are kept here. Before registerIn() succeeds and after forget(), the outgoing
 * methods do nothing.
 */
#include "drawing/services/host_state.h"

#include <utility>

void HostState::registerIn(IVnxUIManager& shown, const GUID& id, int items, std::initializer_list<int> pointItems) {
    if (FAILED(shown.RegisterState(&id, uint32_t(items), nullptr, false, &state))) return;
    manager = Holder<IVnxUIManager>::query(&shown);
    // Creates empty entries, since PutData() takes an item for a point only if it has an entry.
    // They must exist before the listener is set.
    for (const int item : pointItems)
        points[item];
    for (int item = 0; item < items; ++item) {
        shown.SetItemValue(state, item, IVnxUIManager::enabled | IVnxUIManager::shown, false);
        shown.SetListener(state, uint32_t(item), this);
    }
}

void HostState::forget() {
    // Cleared first, so changes reported while the state is being unregistered no longer reach the
    // owner.
    changed = nullptr;
    const auto left = std::exchange(manager, {}); // the manager refers to this object, so it must be released here
    if (left) left->UnregisterState(state);
}

void HostState::invoke(int item) const {
    if (manager) manager->InvokeItem(state, item);
}
void HostState::put(int item, int32_t number) const {
    if (manager) manager->PutItemData(state, item, number, true);
}
void HostState::switchOn(int item) const {
    if (manager) manager->SetItemBits(state, item, 1, false);
}
void HostState::hide(int item) const {
    if (manager) manager->ClearItemBits(state, item, IVnxUIManager::shown, false);
}
int HostState::value(int item) const {
    int value = 0;
    if (manager) manager->GetItemValue(state, item, &value);
    return value;
}

int32_t HostState::number(int item) const {
    const auto found = numbers.find(item);
    return found == numbers.end() ? 0 : found->second;
}
// The address leads into the stored entry, so a later PutData() can change or clear what it points
// to.
const POINT* HostState::point(int item) const {
    const auto found = points.find(item);
    return found != points.end() && found->second ? &*found->second : nullptr;
}

HRESULT HostState::OnChange(int, int item, int) {
    if (changed) changed(item);
    return S_OK;
}

// A point is copied, so the tool's POINT needs to live only during the call.
HRESULT HostState::PutData(int, int item, intptr_t data) {
    if (const auto found = points.find(item); found == points.end())
        numbers[item] = int32_t(data);
    else if (const auto* given = reinterpret_cast<const POINT*>(data))
        found->second = *given;
    else
        found->second.reset();
    return S_OK;
}

// Items that hold points give 0, as they are never stored among the numbers.
HRESULT HostState::GetData(int, int item, void* data) {
    if (!data) return E_INVALIDARG;
    *static_cast<int32_t*>(data) = number(item);
    return S_OK;
}
