#include "browser_core/thumbnails/drawings.h"

#include <cstring>

#include "common/components/component_calls.h"

namespace {
Holder<IVnxLibraryServices> services() {
    Holder<IVnxLibraryServices> result;
    KceCreateInstance(CLSID_VnxLibraryServices, nullptr, 1, IVnxLibraryServices::iid, result.outVoid());
    return result;
}

Holder<IUnknown> importInto(IVnxLibraryServices& library, const std::string& path) {
    Holder<IUnknown> document;
    if (FAILED(library.CreateDocument(document.out(), nullptr, nullptr))) return {};
    const auto file = Holder<IVnxDocumentFile>::query(document.get());
    if (!file || FAILED(file->ImportFileIntoView(nullptr, path.c_str(), nullptr, false, 0))) return {};
    return document;
}
} // namespace

Drawings& Drawings::shared() {
    static Drawings drawings;
    return drawings;
}

void Drawings::bind() {
    if (module) return;
    const auto loaded = loadModule("KMF5");
    if (!loaded) return;
    module = *loaded;
    KceCreateInstance(CLSID_VnxLibraryLifetime, nullptr, 1, IUnknown::iid, lifetime.outVoid());
    if (lifetime) readExtensions();
}

void Drawings::readExtensions() {
    const auto library = services();
    char text[1024] = {};
    uint32_t size = sizeof text;
    if (library && SUCCEEDED(library->GetExtensionList(0, 2, 4, text, &size)))
        extensionList.assign(text, strnlen(text, sizeof text));
}

void Drawings::unbind() {
    std::lock_guard guard(lock);
    extensionList.clear();
    lifetime.reset();
    if (module) freeModule(std::exchange(module, nullptr));
}

// The library's objects belong to its main thread; for the time of a call this one passes for it.
template <typename Work>
auto Drawings::asMainThread(Work work) {
    std::lock_guard guard(lock);
    using Result = decltype(work());
    if (!module || !lifetime) return Result();
    const auto impersonate = procAddress<intptr_t()>(module, "KmfImpersonateMainThread");
    const auto revert = procAddress<intptr_t(intptr_t)>(module, "KmfRevertImpersonation");
    const intptr_t token = impersonate ? impersonate() : 0;
    Result result = work();
    if (revert) revert(token);
    return result;
}

Holder<IUnknown> Drawings::load(const std::string& path) {
    return asMainThread([&]() -> Holder<IUnknown> {
        const auto library = services();
        if (!library) return {};
        Holder<IUnknown> document;
        if (SUCCEEDED(library->OpenDocument(0, path.c_str(), document.out(), 0, 0, 0, 0, 0))) return document;
        return importInto(*library, path);
    });
}

bool Drawings::copyToClipboard(IUnknown* drawing) {
    return asMainThread([&] {
        const auto file = Holder<IVnxDocumentFile>::query(drawing);
        const auto document = Holder<IVnxDocument>::query(drawing);
        Holder<IVnxSelection> selection;
        if (!file || !document || FAILED(document->GetSelection(selection.out())) || !selection) return false;
        selection->SelectAll(1);
        const tagVNXCOPYOPTIONS options;
        const bool copied = SUCCEEDED(file->CopyToClipboard(&options));
        selection->DeselectAll();
        return copied;
    });
}
