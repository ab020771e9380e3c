#include "browser_core/thumbnails/drawings.h"

#include <algorithm>
#include <cstring>

#include "browser_core/load_failures.h"
#include "browser_core/load_progress.h"
#include "common/components/drawing_library.h"
#include "common/components/file_pages.h"
#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/selection.h"
#include "platform/base/exported.h"

// Records the progress of one load while it exists.
class Drawings::Advance {
public:
    Advance(Drawings& all, const std::string& path)
        : all(all) {
        const std::lock_guard guard(all.lock);
        mine = all.advances.emplace(path, 0);
    }
    ~Advance() {
        const std::lock_guard guard(all.lock);
        all.advances.erase(mine);
    }
    Advance(const Advance&) = delete;
    Advance& operator=(const Advance&) = delete;

    // The import filters take most of the time.
    void readPages(int percent) const { reach(percent * pagesShare / 100); }
    void madeDrawing(float part) const { reach(pagesShare + int(part * float(100 - pagesShare))); }

private:
    static constexpr int pagesShare = 85;
    void reach(int percent) const {
        const std::lock_guard guard(all.lock);
        mine->second = std::clamp(percent, mine->second, 100);
    }

    Drawings& all;
    std::multimap<std::string, int>::iterator mine;
};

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

Holder<IUnknown> Drawings::load(const std::string& path, std::stop_token stop) {
    const Advance advance(*this, path);
    const FilePages pages(path, [&](int percent) {
        advance.readPages(percent);
        return !stop.stop_requested();
    });
    keepFailure(path, pages.failure() ? pages.failure()->text : pages.missing());
    if (pages.failure()) return {};
    return open(path, [&](const float* part) {
        if (part) advance.madeDrawing(*part);
        return !stop.stop_requested();
    });
}

Holder<IUnknown> Drawings::open(const std::string& path, const GoesOn& goesOn) {
    const DrawingLibrary::Call library;
    Holder<IUnknown> document;
    if (!library) return {};
    const auto progress = Holder<IVnxProgress>::take(new AnsweredProgress(goesOn));
    if (SUCCEEDED(library->OpenDocument(path.c_str(), document.out(), {.progress = progress.get()}))) return document;
    if (!goesOn(nullptr)) return {};
    if (FAILED(library->CreateDocument(document.out(), nullptr, nullptr))) return {};
    return importInto(document.get(), path);
}

void Drawings::keepFailure(const std::string& path, const std::string& failure) {
    const std::lock_guard guard(lock);
    if (failure.empty())
        failures.erase(path);
    else
        failures[path] = failure;
}

std::string Drawings::failureOf(const std::string& path) const {
    const std::lock_guard guard(lock);
    const auto known = failures.find(path);
    return known == failures.end() ? "" : known->second;
}

int Drawings::progressOf(const std::string& path) const {
    const std::lock_guard guard(lock);
    const auto [first, last] = advances.equal_range(path);
    const auto least = std::min_element(first, last, [](auto& a, auto& b) { return a.second < b.second; });
    return least == last ? -1 : least->second;
}

int KpxGetLoadProgress(const std::string& path) {
    return exported([&] { return Drawings::shared().progressOf(path); }, -1);
}

std::string KpxGetLoadFailure(const std::string& path) {
    return exported([&] { return Drawings::shared().failureOf(path); });
}

bool Drawings::copyToClipboard(IUnknown* drawing) {
    const DrawingLibrary::Call library;
    const auto file = Holder<IVnxDocumentFile>::query(drawing);
    const auto document = Holder<IVnxDocument>::query(drawing);
    Holder<IVnxSelection> selection;
    if (!file || !document) return false;
    document->SetOwnerThread(); // otherwise it would call the thread that has loaded it, which may have ended
    if (FAILED(document->GetSelection(selection.out())) || !selection) return false;
    selection->SelectAll(1);
    const tagVNXCOPYOPTIONS options;
    const bool copied = SUCCEEDED(file->CopyToClipboard(&options));
    selection->DeselectAll();
    return copied;
}
