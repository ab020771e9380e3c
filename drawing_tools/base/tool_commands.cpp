/*
 * Lets tools reach a host's commands by the GUID of their state instead of by index. Each call
 * looks up the index in the given manager again, so nothing is cached. A null manager or an
 * unregistered state gives -1, which turns the call into a no-op, 0 or false.
 */
#include "drawing_tools/base/tool_commands.h"

namespace {
int indexOf(IVnxUIManager* manager, const GUID& state) {
    int index = -1;
    if (manager && FAILED(manager->FindState(&state, &index))) index = -1;
    return index;
}
} // namespace

void invokeCommand(IVnxUIManager* manager, const GUID& state, int item) {
    if (const int index = indexOf(manager, state); index >= 0) manager->InvokeItem(index, item);
}

void putCommandData(IVnxUIManager* manager, const GUID& state, int item, intptr_t data) {
    if (const int index = indexOf(manager, state); index >= 0) manager->PutItemData(index, item, data, true);
}

int32_t commandData(IVnxUIManager* manager, const GUID& state, int item) {
    intptr_t value = 0; // hosts may write up to the size of a pointer
    const int index = indexOf(manager, state);
    return index >= 0 && manager->GetItemData(index, item, &value) == S_OK ? int32_t(value) : 0;
}

bool isSwitchedOn(IVnxUIManager* manager, const GUID& state, int item) {
    int value = 0;
    const int index = indexOf(manager, state);
    // The lowest bit must be set and the next one clear; higher bits don't matter. So 1 and 5
    // count as on, 3 doesn't.
    return index >= 0 && SUCCEEDED(manager->GetItemValue(index, item, &value)) && (value & 3) == 1;
}

void switchCommand(IVnxUIManager* manager, const GUID& state, int item, int bits, bool on) {
    const int index = indexOf(manager, state);
    if (index < 0) return;
    on ? manager->SetItemBits(index, item, bits, true) : manager->ClearItemBits(index, item, bits, true);
}

bool isOf(const InvokedItem& command, IVnxUIManager* manager, const GUID& state) {
    // A null manager is ruled out first, as it would equal a command without one.
    return manager && command.manager == manager && command.state == indexOf(manager, state);
}
