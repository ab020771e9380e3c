/*
 * Forwards each access to the UI manager, under the index of one state. The constructor drops the
 * manager if it doesn't know the state, so the methods need to test only `owner`; without it they
 * do nothing or return 0 or false.
 */
#include "drawing_tools/standard/command_set.h"

namespace {
constexpr int on = 1;
}

CommandSet::CommandSet(Holder<IVnxUIManager> manager, const GUID& id)
    : owner(std::move(manager)) {
    if (!owner || FAILED(owner->FindState(&id, &state))) owner.reset();
}

int CommandSet::value(int item) const {
    int value = 0;
    if (owner) owner->GetItemValue(state, item, &value);
    return value;
}
// The lowest two bits are read as one number, so 2 and 3 don't count as on.
bool CommandSet::isOn(int item) const { return (value(item) & 3) == on; }
bool CommandSet::isEnabled(int item) const { return value(item) & IVnxUIManager::enabled; }

void CommandSet::setOn(int item, bool isOn) const {
    // The whole value is replaced, so these bits must be given again even when turning a command
    // off.
    constexpr int usual = IVnxUIManager::enabled | IVnxUIManager::shown;
    if (owner) owner->SetItemValue(state, item, isOn ? usual | on : usual, false);
}
void CommandSet::enable(int item, bool enabled) const {
    if (!owner) return;
    enabled ? owner->SetItemBits(state, item, IVnxUIManager::enabled, true)
            : owner->ClearItemBits(state, item, IVnxUIManager::enabled, true);
}

int32_t CommandSet::data(int item) const {
    intptr_t value = 0; // hosts may write up to the size of a pointer
    // A failed request gives 0, just like a stored 0.
    return owner && owner->GetItemData(state, item, &value) == S_OK ? int32_t(value) : 0;
}
void CommandSet::put(int item, intptr_t data) const {
    if (owner) owner->PutItemData(state, item, data, true);
}
void CommandSet::putSilently(int item, intptr_t data) const {
    if (owner) owner->PutItemData(state, item, data, false);
}
void CommandSet::invoke(int item) const {
    if (owner) owner->InvokeItem(state, item);
}
void CommandSet::refresh() const {
    if (owner) owner->RefreshState(state);
}
