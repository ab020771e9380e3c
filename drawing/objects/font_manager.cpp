// Manages the fonts for texts in drawings, from up to four providers.
#include <array>
#include <mutex>
#include <vector>

#include "common/drawing/fonts.h"
#include "drawing/objects/font_provider.h"
#include "drawing/services/class_table.h"
#include "platform/base/exported.h"
#include "platform/objects/component.h"

namespace {
// Joins the fonts of its providers under one numbering: their ranges follow each other in the
// order of registration. With providers of 12 and 10 fonts, index 15 is font 3 of the second one.
// Calls from several threads are serialized by one lock.
class CFontManager final : public Component<IVnxFontManager> {
public:
    CFontManager() {
        RegisterProvider(CLSID_VnxSystemFontProvider);
    } // so that fonts are available before the library is started

    int GetFontCount() override {
        const std::lock_guard guard(lock);
        int count = 0;
        for (const Provider& provider : providers)
            count += provider.object->GetFontCount();
        return count;
    }
    HRESULT GetFontName(int index, std::string* name) override {
        return ask(index, name, [&](IVnxFontProvider& from, int i) { return from.GetFontName(i, name); });
    }
    HRESULT GetTypeSymbol(int index, HBITMAP* symbol) override {
        return ask(index, symbol, [&](IVnxFontProvider& from, int i) { return from.GetTypeSymbol(i, symbol); });
    }
    HRESULT FillLogFont(int index, float size, int charSet, LOGFONT* font) override {
        return ask(index, font,
                   [&](IVnxFontProvider& from, int i) { return from.FillLogFont(i, size, charSet, font); });
    }

    HRESULT Advise(IVnxFontChanges* changes, int* cookie) override {
        // The cookie becomes -1 before the search, so a caller that finds no free slot doesn't
        // keep an old value.
        if (!changes || !cookie) return E_INVALIDARG;
        *cookie = -1;
        const std::lock_guard guard(lock);
        // The lowest free slot is taken, so the cookie of a removed listener may be given out
        // again.
        for (size_t i = 0; i < listeners.size(); ++i) {
            if (listeners[i]) continue;
            listeners[i] = changes;
            *cookie = int(i);
            return S_OK;
        }
        return noRoom;
    }
    HRESULT Unadvise(int cookie) override {
        const std::lock_guard guard(lock);
        // The sign is tested first, as a negative cookie would turn into a huge index in the cast.
        if (cookie < 0 || size_t(cookie) >= listeners.size() || !listeners[size_t(cookie)]) return E_INVALIDARG;
        listeners[size_t(cookie)].reset();
        return S_OK;
    }

    HRESULT RegisterProvider(const CLSID& id) override {
        {
            // The inner block releases the lock before listeners are called, so that other threads
            // aren't held up by them.
            const std::lock_guard guard(lock);
            // Duplicates are looked for before room is checked: a known provider gives S_FALSE
            // even when the list is full, and no listener is told.
            for (const Provider& provider : providers)
                if (provider.id == id) return S_FALSE;
            if (providers.size() == maximumProviders) return noRoom;
            Holder<IVnxFontProvider> provider;
            HRESULT result = createObject(id, IVnxFontProvider::iid, provider.outVoid());
            // Attach runs under the lock and before the provider is in the list. If it fails, the
            // holder releases the provider and the list is unchanged.
            if (SUCCEEDED(result)) result = provider->Attach(this);
            if (FAILED(result)) return result;
            providers.push_back({id, std::move(provider)});
        }
        const auto told = listeners; // a copy, as listeners may be added or removed by a call
        for (const auto& listener : told)
            if (listener) listener->FontsChanged();
        return S_OK;
    }

private:
    static constexpr HRESULT noRoom = HRESULT(0xE0000400);
    static constexpr size_t maximumProviders = 4;
    struct Provider {
        CLSID id;
        Holder<IVnxFontProvider> object;
    };

    template <typename Ask>
    HRESULT ask(int index, const void* out, Ask question) {
        if (!out) return E_INVALIDARG;
        const std::lock_guard guard(lock);
        for (const Provider& provider : providers) {
            const int count = provider.object->GetFontCount();
            // Subtracting the counts passed so far turns the index into one of this provider. A
            // negative index only gets smaller, so it matches nowhere and ends as E_INVALIDARG.
            if (index >= 0 && index < count)
                return exported([&] { return question(*provider.object, index); }, E_OUTOFMEMORY);
            index -= count;
        }
        return E_INVALIDARG;
    }

    // Recursive, so that a provider can call the manager from Attach or a query on the same thread
    // without a deadlock.
    std::recursive_mutex lock;
    std::vector<Provider> providers;
    std::array<Holder<IVnxFontChanges>, 64> listeners;
};

class CFontList final : public Component<IVnxFontList> {};

const LibraryClasses classes{{CLSID_VnxFontManager, makeComponent<CFontManager>, LibraryClass::stock},
                             {CLSID_VnxFontList, makeComponent<CFontList>, LibraryClass::stock}};
} // namespace
