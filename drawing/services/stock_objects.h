// Objects that exist once in a process, from the first request until the library is stopped.
#pragma once

#include "drawing/services/class_ids.h"

#pragma GCC visibility push(default)
extern "C" {
// The caller owns the reference. Null if the object doesn't exist and `create` is 0, or if it doesn't have the
// interface.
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
