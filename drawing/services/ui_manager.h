// Connects the commands and panes of the drawing library, its tools and the hosts. A UI manager contains states with
// numbered items. Each item has flags and optionally a listener in the host.
#pragma once

#include "platform/objects/unknown.h"

#pragma GCC visibility push(default)

class IVnxUIListener : public IUnknown {
public:
    static constexpr IID iid = {0x2DBFB321, 0x94F6, 0x11D2, {0xAC, 0xDC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    virtual HRESULT OnChange(int state, int item, int value) = 0;
    virtual HRESULT PutData(int state, int item, intptr_t data) = 0;
    virtual HRESULT GetData(int state, int item, void* data) = 0;
};

// States are identified by the index that RegisterState() and FindState() return; -1 stands for none. Values may be set
// on any thread. Listeners are called only on the manager's thread; PutItemData(), GetItemData() and RefreshState()
// return S_FALSE on others. This is the thread that has created the manager or was the last to call SetContext(), as
// for a document that was loaded on another thread.
class IVnxUIManager : public IUnknown {
public:
    static constexpr IID iid = {0x2DBFB320, 0x94F6, 0x11D2, {0xAC, 0xDC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
    enum ItemBits : int { enabled = 4, shown = 8 };
    virtual HRESULT SetContext(intptr_t value, IUnknown* view, IUnknown* toolHost) = 0; // borrowed
    // If `values` isn't null, it must live as long as the state; its items are initialised to enabled and shown, or to
    // 0 if `clear` is set. If it is null, the manager allocates the values and sets them to 0.
    virtual HRESULT RegisterState(const GUID* id, uint32_t count, int* values, bool clear, int* index) = 0;
    virtual HRESULT UnregisterState(int index) = 0;
    virtual HRESULT FindState(const GUID* id, int* index) = 0;
    virtual HRESULT GetStateValues(int index, int** values) = 0;
    virtual HRESULT SetListener(int index, uint32_t item, IUnknown* listener) = 0; // null removes it
    virtual HRESULT InvokeItem(int index, int item) = 0; // notifies the tools if the item is enabled
    virtual HRESULT SetItemValue(int index, int item, int value, bool notify) = 0; // S_FALSE: the value is the same
    virtual HRESULT SetItemBits(int index, int item, int bits, bool notify) = 0;
    virtual HRESULT ClearItemBits(int index, int item, int bits, bool notify) = 0;
    virtual HRESULT GetItemValue(int index, int item, int* value) = 0;
    virtual HRESULT PutItemData(int index, int item, intptr_t data, bool refresh) = 0;
    virtual HRESULT GetItemData(int index, int item, void* data) = 0;
    virtual HRESULT RefreshState(int index) = 0;
};

#pragma GCC visibility pop

namespace UIStates {
constexpr GUID state(uint32_t number) {
    return {number, 0x9672, 0x11D2, {0xAC, 0xE1, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
}
constexpr GUID progress = state(0xD0A0A0F1); // item 4: the percentage, item 5: name of the operation
constexpr GUID view = state(0xD0A0A0F2);     // in the view's own manager
constexpr GUID document = state(0xD0A0A0F3);
constexpr GUID dialogs = state(0xD0A0A0F4); // settings that several dialogs use
} // namespace UIStates
