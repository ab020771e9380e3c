/*
 * Holds two objects of the drawing library from Start() to Stop(): one for its lifetime, one for
 * its services.
 */
#include "photo_browser/shell/drawing_library.h"

#include "common/components/component_calls.h"
#include "common/drawing_interfaces.h"

Result<void> DrawingLibrary::Start() {
    constexpr uint32_t insideProcess = 1;
    void* object = nullptr;
    HRESULT result = KceCreateInstance(CLSID_VnxLibraryLifetime, nullptr, insideProcess, IUnknown::iid, &object);
    // Not installed, which counts as success.
    if (result == CLASS_E_CLASSNOTAVAILABLE) return {};
    if (FAILED(result)) return Error{result, "The drawing library doesn't start."};
    lifetime = Holder<IUnknown>::take(static_cast<IUnknown*>(object));
    result = KceCreateInstance(CLSID_VnxLibraryServices, nullptr, insideProcess, IVnxLibraryServices::iid, &object);
    if (FAILED(result)) {
        // Releases the lifetime object, so a failed start holds nothing.
        Stop();
        return Error{result, "The drawing library's services don't start."};
    }
    services = Holder<IUnknown>::take(static_cast<IUnknown*>(object));
    return {};
}

void DrawingLibrary::Stop() {
    // Reverse order of Start(): the services go before the lifetime object they were created
    // under.
    services = {};
    lifetime = {};
}
