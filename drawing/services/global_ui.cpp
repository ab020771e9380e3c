// The global UI manager of the process, and the settings that dialogs store in it.
#include <mutex>

#include "common/drawing/files.h"
#include "common/drawing/library.h"
#include "drawing/services/class_table.h"
#include "drawing/services/global_ui.h"
#include "drawing/services/stock_objects.h"
#include "drawing/services/tool_events.h"
#include "platform/base/exported.h"

namespace {
// The lock guards the holder only. Callers use the manager through references of their own,
// without the lock.
struct GlobalUI {
    std::mutex lock;
    Holder<IVnxUIManager> manager;
};
// Never destroyed, so it can still be used while static objects are destroyed at the end of the
// process.
GlobalUI& globalUI() {
    static auto* ui = new GlobalUI;
    return *ui;
}

// Returns the index of the state for dialogs, or -1 if the host hasn't registered it.
int dialogState(IVnxUIManager* manager) {
    int state = -1;
    if (manager) manager->FindState(&UIStates::dialogs, &state);
    return state;
}
} // namespace

// Checking and creating happen under one lock, so threads that ask at the same time get the same
// manager.
IVnxUIManager* KmfGetGlobalUIManager(int create) {
    return exported([&] {
        std::lock_guard guard(globalUI().lock);
        if (!globalUI().manager && create) globalUI().manager = createObject<IVnxUIManager>(CLSID_VnxUIManager);
        // The copied holder adds a reference, which release() hands to the caller. The stored one
        // remains.
        return Holder(globalUI().manager).release();
    });
}

void releaseGlobalUIManager() {
    // The manager is moved out under the lock but released after it. If its destruction called
    // KmfGetGlobalUIManager(), holding this non-recursive lock would block the thread forever.
    std::unique_lock guard(globalUI().lock);
    const auto old = std::move(globalUI().manager);
    guard.unlock();
}

intptr_t KmfGetDialogData(int item) {
    const auto manager = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(false));
    const int state = dialogState(manager.get());
    intptr_t value = 0;
    // A state of 0 or more implies that there is a manager, as dialogState() returns -1 for null.
    return state >= 0 && SUCCEEDED(manager->GetItemData(state, item, &value)) ? value : 0;
}

// The caller must fill in the size first. The options are reset before the host is asked, so they
// don't keep old values.
HRESULT KmfInitDialogData(tagVNXCOPYOPTIONS* options) {
    if (!options || options->size != sizeof *options) return E_INVALIDARG;
    *options = {};
    const auto manager = Holder<IVnxUIManager>::take(KmfGetGlobalUIManager(false));
    // Without the state the defaults stay. With it, the loop overwrites all seven options, and an
    // item that can't be read becomes 0.
    if (dialogState(manager.get()) < 0) return S_OK;
    struct Setting {
        int32_t tagVNXCOPYOPTIONS::*option;
        int item;
    };
    using Options = tagVNXCOPYOPTIONS;
    for (const auto& [option, item] :
         {Setting{&Options::keepLayers, 40}, Setting{&Options::metafile, 43}, Setting{&Options::metafileFlag, 41},
          Setting{&Options::metafileWidePens, 42}, Setting{&Options::bitmap, 44}, Setting{&Options::bitmapDpi, 46},
          Setting{&Options::enhancedMetafile, 45}})
        options->*option = int32_t(KmfGetDialogData(item));
    return S_OK;
}

HRESULT KmfInvokeAppHelp(intptr_t a, intptr_t b) {
    // Lives on the stack, so the receiver may use its address only during the call.
    struct {
        int32_t size, reserved;
        intptr_t a, b;
    } topic = {sizeof topic, 0, a, b};
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    return services ? services->Notify(nullptr, ToolEvent::help, &topic) : E_FAIL;
}
