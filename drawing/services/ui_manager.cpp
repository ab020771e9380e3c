/*
 * Keeps a table of at most 32 states, each with a GUID, an array of int values and one optional
 * listener for each item. Calls that name an item pass through find(), which checks both indices
 * and returns a pointer to the value with a counted reference to the listener. The setters first
 * compare, then let change() store the value and tell the listener. Values can be set on any
 * thread, but listeners are called only on the thread in `owner`, so a change made elsewhere
 * reaches them with the next RefreshState().
 */
#include "drawing/services/ui_manager.h"

#include <atomic>
#include <memory>
#include <vector>

#include "common/drawing/views.h"
#include "drawing/services/class_table.h"
#include "drawing/services/tool_events.h"
#include "platform/base/thread.h"
#include "platform/objects/component.h"

namespace {
class CUIManager final : public Component<IVnxUIManager> {
public:
    HRESULT SetContext(intptr_t value, IUnknown* newView, IUnknown* newHost) override {
        context = value;
        // Only plain pointers are kept, here and for the tool host, so the caller must keep both
        // objects alive until it sets others.
        view = Holder<IVnxView>::query(newView).get();
        toolHost = Holder<IVnxToolHost>::query(newHost).get();
        owner = GetCurrentThreadId();
        return S_OK;
    }
    HRESULT RegisterState(const GUID* id, uint32_t count, int* values, bool clear, int* index) override;
    HRESULT UnregisterState(int index) override;
    HRESULT FindState(const GUID* id, int* index) override;
    HRESULT GetStateValues(int index, int** values) override;
    HRESULT SetListener(int index, uint32_t item, IUnknown* listener) override;
    HRESULT InvokeItem(int index, int item) override;
    HRESULT SetItemValue(int index, int item, int value, bool notify) override;
    HRESULT SetItemBits(int index, int item, int bits, bool notify) override;
    HRESULT ClearItemBits(int index, int item, int bits, bool notify) override;
    HRESULT GetItemValue(int index, int item, int* value) override;
    HRESULT PutItemData(int index, int item, intptr_t data, bool refresh) override;
    HRESULT GetItemData(int index, int item, void* data) override;
    HRESULT RefreshState(int index) override;

private:
    struct State {
        GUID id;
        // Empty if the caller has supplied the array. Moving a State moves the buffer of this
        // vector along, so `values` still points into it afterwards.
        std::vector<int> ownValues;
        int* values = nullptr; // null: unused entry
        // Has one entry per item, null where nobody listens. Its size is therefore also the number
        // of items.
        std::vector<Holder<IVnxUIListener>> listeners;
    };
    struct Item {
        HRESULT result = S_OK; // a failure: there is no such item
        int* value = nullptr;
        Holder<IVnxUIListener> listener; // keeps the listener alive if it is replaced during a call
    };
    Item find(int index, int item) const;
    bool onOwnThread() const { return GetCurrentThreadId() == owner; }
    // Stores `value`, but passes `told` to the listener: the new value for SetItemValue(), only
    // the affected bits for the other two. Clearing 4 in 12 stores 8 and tells 4.
    HRESULT change(int index, int number, int value, int told, bool notify);

    static constexpr int mostStates = 32;
    static constexpr uint32_t mostItems = 65536;
    State states[mostStates];
    IVnxToolHost* toolHost = nullptr; // borrowed, like the view
    IVnxView* view = nullptr;
    intptr_t context = 0;
    // Atomic because any thread may compare itself with it while SetContext() replaces it.
    std::atomic<ThreadId> owner = GetCurrentThreadId();
};

CUIManager::Item CUIManager::find(int index, int item) const {
    // -1 is what a failed search returns, so it gives E_FAIL; other bad indices, such as -5 or 32,
    // give E_INVALIDARG.
    if (index == -1) return {E_FAIL};
    if (index < 0 || index >= mostStates || !states[index].values) return {E_INVALIDARG};
    const State& state = states[index];
    if (item < 0 || size_t(item) >= state.listeners.size()) return {E_INVALIDARG};
    return {S_OK, state.values + item, state.listeners[size_t(item)]};
}

// Takes the lowest unused entry. The GUID may already be registered: FindState() then returns the
// state with the lowest index.
HRESULT CUIManager::RegisterState(const GUID* id, uint32_t count, int* values, bool clear, int* index) {
    if (!id || count > mostItems) return E_INVALIDARG;
    for (State& state : states) {
        if (state.values) continue;
        State added{.id = *id};
        added.listeners.resize(count);
        // At least one int even for a state without items, as data() of an empty vector may be
        // null, and null would mark the entry as unused.
        if (!values) added.ownValues.resize(std::max(count, 1u));
        added.values = values ? values : added.ownValues.data();
        if (values) std::fill_n(values, count, clear ? 0 : enabled | shown);
        state = std::move(added);
        if (index) *index = int(&state - states);
        return S_OK;
    }
    return E_FAIL;
}

HRESULT CUIManager::UnregisterState(int index) {
    if (index == -1) return E_FAIL;
    if (index < 0 || index >= mostStates || !states[index].values) return E_INVALIDARG;
    // Destroyed after the entry was reset, as its listeners may call back.
    const State old = std::exchange(states[index], {});
    return S_OK;
}

HRESULT CUIManager::FindState(const GUID* id, int* index) {
    if (!id || !index) return E_INVALIDARG;
    *index = -1;
    for (int i = 0; i < mostStates && *index < 0; ++i)
        if (states[i].values && states[i].id == *id) *index = i;
    return *index < 0 ? E_FAIL : S_OK;
}

HRESULT CUIManager::GetStateValues(int index, int** values) {
    if (index == -1) return E_FAIL;
    if (index < 0 || index >= mostStates || !states[index].values || !values) return E_INVALIDARG;
    *values = states[index].values;
    return S_OK;
}

HRESULT CUIManager::SetListener(int index, uint32_t item, IUnknown* listener) {
    // Numbers that don't fit in an int become INT32_MAX, which is beyond the largest state and is
    // refused by find().
    const Item found = find(index, int(std::min<uint32_t>(item, INT32_MAX)));
    if (FAILED(found.result)) return found.result;
    // `found` still refers to the previous listener, so that one is released only after the entry
    // has its new value.
    states[index].listeners[item] = Holder<IVnxUIListener>::query(listener);
    return S_OK;
}

HRESULT CUIManager::InvokeItem(int index, int item) {
    const Item found = find(index, item);
    if (FAILED(found.result)) return found.result;
    // Being shown isn't enough: a value of 8 gives S_FALSE, 4 or 12 sends the event.
    if (!(*found.value & enabled) || !toolHost) return S_FALSE;
    InvokedItem record{.context = context, .view = view, .manager = this, .state = index, .item = item};
    return KmfToolSendEvent(toolHost, nullptr, ToolEvent::invokeItem, &record);
}

HRESULT CUIManager::change(int index, int number, int value, int told, bool notify) {
    // The result isn't checked, so callers must have checked the same indices. The value is stored
    // before the call, so a listener that asks for it gets the new one. On other threads it is
    // stored without a call, and the result is S_OK all the same.
    const Item item = find(index, number);
    *item.value = value;
    if (notify && item.listener && onOwnThread()) item.listener->OnChange(index, number, told);
    return S_OK;
}
HRESULT CUIManager::SetItemValue(int index, int item, int value, bool notify) {
    const Item found = find(index, item);
    if (FAILED(found.result)) return found.result;
    return *found.value == value ? S_FALSE : change(index, item, value, value, notify);
}
HRESULT CUIManager::SetItemBits(int index, int item, int bits, bool notify) {
    const Item found = find(index, item);
    if (FAILED(found.result)) return found.result;
    // S_FALSE only if all the bits are set already: with a value of 8, setting 12 stores 12 and
    // tells 12.
    return (*found.value & bits) == bits ? S_FALSE : change(index, item, *found.value | bits, bits, notify);
}
HRESULT CUIManager::ClearItemBits(int index, int item, int bits, bool notify) {
    const Item found = find(index, item);
    if (FAILED(found.result)) return found.result;
    return (*found.value & bits) == 0 ? S_FALSE : change(index, item, *found.value & ~bits, bits, notify);
}

HRESULT CUIManager::GetItemValue(int index, int item, int* value) {
    const Item found = find(index, item);
    if (FAILED(found.result)) return found.result;
    if (!value) return E_INVALIDARG;
    *value = *found.value;
    return S_OK;
}

HRESULT CUIManager::PutItemData(int index, int number, intptr_t data, bool refresh) {
    const Item item = find(index, number);
    if (FAILED(item.result)) return item.result;
    if (!item.listener) return E_FAIL;
    if (!onOwnThread()) return S_FALSE;
    const HRESULT result = item.listener->PutData(index, number, data);
    // Only S_OK leads to the second call. A listener that returns S_FALSE from PutData()
    // suppresses it.
    if (refresh && result == S_OK) item.listener->OnChange(index, number, *item.value);
    return result;
}
HRESULT CUIManager::GetItemData(int index, int number, void* data) {
    const Item item = find(index, number);
    if (FAILED(item.result)) return item.result;
    if (!item.listener) return E_FAIL;
    return onOwnThread() ? item.listener->GetData(index, number, data) : S_FALSE;
}

HRESULT CUIManager::RefreshState(int index) {
    if (index < 0 || index >= mostStates || !states[index].values) return E_INVALIDARG;
    // Stays S_FALSE if no item has a listener; otherwise the result is that of the last listener
    // called.
    HRESULT result = S_FALSE;
    if (!onOwnThread()) return result;
    // The size is read again in each round, as a listener may unregister the state: the entry is
    // then empty and the loop ends. A failure of a listener ends it too.
    for (int i = 0; size_t(i) < states[index].listeners.size() && SUCCEEDED(result); ++i)
        if (const Item item = find(index, i); item.listener) result = item.listener->OnChange(index, i, *item.value);
    return result;
}

const LibraryClasses classes{{CLSID_VnxUIManager, makeComponent<CUIManager>}};
} // namespace
