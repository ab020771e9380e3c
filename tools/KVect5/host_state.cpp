/*
 * Keeps numbers and points for the items of one state of a UI manager. After registerIn() the
 * object is the listener of these items: PutData() stores what arrives, number(), point() and
 * GetData() read it back, and OnChange() passes changes on to a callback.
 */
#include "tools/KVect5/host_state.h"

void HostState::registerIn(IVnxUIManager& manager, const GUID& id, int items, std::initializer_list<int> pointItems) {
    int state = -1;
    if (FAILED(manager.RegisterState(&id, uint32_t(items), nullptr, false, &state))) return;
    // Creates empty entries before listening starts, since PutData() recognizes point items only
    // by their presence in this map.
    for (const int item : pointItems)
        points[item];
    for (int item = 0; item < items; ++item) {
        manager.SetItemValue(state, item, IVnxUIManager::enabled | IVnxUIManager::shown, false);
        manager.SetListener(state, uint32_t(item), this);
    }
}

int32_t HostState::number(int item) const {
    const auto found = numbers.find(item);
    return found == numbers.end() ? 0 : found->second;
}
const POINT* HostState::point(int item) const {
    const auto found = points.find(item);
    return found != points.end() && found->second ? &*found->second : nullptr;
}

HRESULT HostState::OnChange(int, int item, int) {
    if (changed) changed(item);
    return S_OK;
}

// For point items the data is an address whose content is copied, and null clears the point. Other
// items store the data itself, cut to 32 bits.
HRESULT HostState::PutData(int, int item, intptr_t data) {
    if (const auto found = points.find(item); found == points.end())
        numbers[item] = int32_t(data);
    else if (const auto* given = reinterpret_cast<const POINT*>(data))
        found->second = *given;
    else
        found->second.reset();
    return S_OK;
}

HRESULT HostState::GetData(int, int item, void* data) {
    if (!data) return E_INVALIDARG;
    *static_cast<int32_t*>(data) = number(item);
    return S_OK;
}
