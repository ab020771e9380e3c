#include "drawing/plugins/tool_providers.h"

#include <algorithm>

#include "common/drawing/library.h"
#include "drawing/services/class_table.h"
#include "drawing/services/stock_objects.h"
#include "platform/base/exported.h"

namespace {
struct Providers {
    std::vector<Holder<IVnxToolProvider>> loaded;
    std::vector<CLSID> asked; // all that were loaded, including those that have refused
};
Providers& providers() {
    static auto* state = new Providers;
    return *state;
}

Holder<IVnxLibraryServices> services() { return stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices); }

struct Place {
    Holder<IVnxToolProvider> provider; // empty: there is no such index
    uint32_t index;                    // the provider's own index
};
Place placeOf(uint32_t index) {
    for (const auto& provider : providers().loaded) {
        const uint32_t count = provider->GetCount();
        if (index < count) return {provider, index};
        index -= count;
    }
    return {};
}
} // namespace

std::vector<Holder<IVnxToolProvider>> toolProviders() { return providers().loaded; }

HRESULT loadToolProvider(const CLSID& id) {
    auto& [loaded, asked] = providers();
    if (std::ranges::find(asked, id) != asked.end()) return S_FALSE;
    Holder<IVnxToolProvider> provider;
    const HRESULT result = createObject(id, IVnxToolProvider::iid, provider.outVoid());
    if (FAILED(result)) return result;
    int32_t refuses = 1;
    provider->Init(services().get(), &refuses);
    asked.push_back(id);
    if (!refuses) loaded.push_back(std::move(provider));
    return S_OK;
}

void unloadToolProviders() {
    const Providers old = std::exchange(providers(), {});
    for (const auto& provider : old.loaded)
        provider->Done(services().get());
}

uint32_t KmfCAPGetStdShapeToolCount() {
    uint32_t count = 0;
    for (const auto& provider : providers().loaded)
        count += provider->GetCount();
    return count;
}

HRESULT KmfCAPGetStdShapeToolInfo(uint32_t index, HBITMAP* picture, const char** text) {
    const Place place = placeOf(index);
    return place.provider ? place.provider->GetInfo(place.index, picture, text) : E_INVALIDARG;
}

HRESULT KmfCAPStartStdShapeCreateTool(IVnxToolHost* host, uint32_t index, ToolPosition where, int after,
                                      ToolPosition* started) {
    const Place place = placeOf(index);
    return place.provider ? place.provider->Start(host, place.index, where, after != 0, started) : E_INVALIDARG;
}

HRESULT KmfCAPGetStdShapeIndex(uint32_t* index, const CLSID& shape) {
    if (!index) return E_INVALIDARG;
    uint32_t before = 0;
    for (const auto& provider : providers().loaded) {
        if (provider->GetIndex(index, shape) == S_OK) {
            *index += before;
            return S_OK;
        }
        before += provider->GetCount();
    }
    *index = uint32_t(-1);
    return S_FALSE;
}
