// Objects that exist once in a process, from the first request until the library stops.
#pragma once

#include "drawing/services/class_ids.h"

#pragma GCC visibility push(default)
extern "C" {
// With a reference; null when it doesn't exist and isn't to be created, or doesn't have the interface.
void* KmfGetStockClassObject(const CLSID& id, const IID& interfaceId, int create);
HRESULT KmfGetStockClassObjectQuery(const CLSID& id, const IID& interfaceId, void** out, int create);
}
#pragma GCC visibility pop

enum class WhenMissing { create, nothing };
template <typename Interface>
Holder<Interface> stockObject(const CLSID& id, WhenMissing missing = WhenMissing::create) {
    return Holder<Interface>::take(
        static_cast<Interface*>(KmfGetStockClassObject(id, Interface::iid, missing == WhenMissing::create)));
}
void releaseStockObjects();
