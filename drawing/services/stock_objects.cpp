#include "drawing/services/stock_objects.h"

#include <vector>

#include "drawing/services/class_table.h"
#include "platform/base/events.h"
#include "platform/base/exported.h"

namespace {
struct StockObject {
    CLSID id;
    Holder<IUnknown> object;
};

// The lock is held while an object is created, so that all threads get the same one. It is recursive, as creating an
// object may request others.
struct StockObjects {
    CriticalSection lock;
    std::vector<StockObject> all;

    IUnknown* find(const CLSID& id) const {
        for (const StockObject& entry : all)
            if (entry.id == id) return entry.object.get();
        return nullptr;
    }
};
StockObjects& stock() {
    static auto* objects = new StockObjects;
    return *objects;
}
} // namespace

void* KmfGetStockClassObject(const CLSID& id, const IID& interfaceId, int create) {
    return exported([&]() -> void* {
        std::lock_guard guard(stock().lock);
        IUnknown* object = stock().find(id);
        if (!object && create) {
            const LibraryClass* known = LibraryClasses::find(id);
            auto made = Holder<IUnknown>::take(known ? known->make() : nullptr);
            if (!known) createObject(id, IUnknown::iid, made.outVoid());
            if (!made) return nullptr;
            object = made.get();
            stock().all.push_back({id, std::move(made)});
        }
        void* answer = nullptr;
        if (object) object->QueryInterface(interfaceId, &answer);
        return answer;
    });
}

HRESULT KmfGetStockClassObjectQuery(const CLSID& id, const IID& interfaceId, void** out, int create) {
    if (!out) return E_INVALIDARG;
    *out = KmfGetStockClassObject(id, interfaceId, create);
    return *out ? S_OK : E_FAIL;
}

void releaseStockObjects() {
    std::vector<StockObject> old;
    {
        std::lock_guard guard(stock().lock);
        old.swap(stock().all);
    }
    while (!old.empty())
        old.pop_back(); // in reverse order of creation, as an object may use older ones
}
