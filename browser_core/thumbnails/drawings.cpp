#include "browser_core/thumbnails/drawings.h"

#include <cstring>

#include "common/components/drawing_library.h"
#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/selection.h"

namespace {
Holder<IUnknown> importInto(IUnknown* document, const std::string& path) {
    const auto file = Holder<IVnxDocumentFile>::query(document);
    if (!file || FAILED(file->ImportFileIntoView(nullptr, path.c_str(), nullptr, false))) return {};
    return document;
}
} // namespace

Drawings& Drawings::shared() {
    static Drawings drawings;
    return drawings;
}

void Drawings::bind() {
    if (!DrawingLibrary::open()) return;
    const DrawingLibrary::Call library;
    char text[1024] = {};
    uint32_t size = sizeof text;
    if (library && SUCCEEDED(library->GetExtensionList(0, 2, 4, text, &size)))
        extensionList.assign(text, strnlen(text, sizeof text));
}

void Drawings::unbind() {
    extensionList.clear();
    DrawingLibrary::close();
}

Holder<IUnknown> Drawings::load(const std::string& path) {
    const DrawingLibrary::Call library;
    Holder<IUnknown> document;
    if (!library) return {};
    if (SUCCEEDED(library->OpenDocument(path.c_str(), document.out()))) return document;
    if (FAILED(library->CreateDocument(document.out(), nullptr, nullptr))) return {};
    return importInto(document.get(), path);
}

bool Drawings::copyToClipboard(IUnknown* drawing) {
    const DrawingLibrary::Call library;
    const auto file = Holder<IVnxDocumentFile>::query(drawing);
    const auto document = Holder<IVnxDocument>::query(drawing);
    Holder<IVnxSelection> selection;
    if (!file || !document || FAILED(document->GetSelection(selection.out())) || !selection) return false;
    selection->SelectAll(1);
    const tagVNXCOPYOPTIONS options;
    const bool copied = SUCCEEDED(file->CopyToClipboard(&options));
    selection->DeselectAll();
    return copied;
}
