/*
 * Reads and writes graphics files by handing each request to the loaded filter library whose kind
 * and extension fit, while metafiles are read without one. A filter gets a Session with each read
 * or write and calls it back with progress and messages; afterwards the session supplies the
 * messages that go with the file or the error for the caller. The libraries are loaded once, in
 * the constructor, and the list stays unchanged after that.
 */
#include "common/graphic_filters.h"

#include <algorithm>

#include "FltGdi32Res_messages_ids.h"
#include "common/components/metafile_pages.h"
#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/host/filter_library.h"
#include "graphic_filters/host/texts.h"
#include "graphic_filters/settings/texts.h"
#include "platform/base/exported.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
namespace ids = FltGdi32Res_ids;

constexpr const char* filterNames[] = {"psimport", "tiffimport", "pdfexport", "psexport", "tiffexport"};

// Filters are looked up under one spelling: "Scan.TIFF" gives ".tiff" and then ".tif".
std::string extensionOf(const std::string& path) {
    const std::string extension = lowerText(path::extension(path));
    return extension == ".tiff" ? ".tif" : extension;
}

class Session : public HostSession {
public:
    explicit Session(const FilterProgress& listener)
        : listener(listener) {}
    bool progress(int percent) override {
        // The listener gets the highest number so far, so that 40, 30, 50 from a filter arrive as
        // 40, 40, 50.
        lastPercent = std::max(lastPercent, percent);
        // Once the listener has declined, it is not called again, and progress() and message()
        // keep returning false.
        if (listener && !isCancelled) isCancelled = !listener(lastPercent);
        return !isCancelled;
    }
    bool message(Severity, int code, const std::string& text) override {
        std::string told = text.empty() ? textOfResult(code) : text;
        // A text that a filter repeats, for example for several pages, is kept once. The order
        // matters because errorOf() picks the first.
        if (std::ranges::find(messages, told) == messages.end()) messages.push_back(std::move(told));
        return !isCancelled;
    }
    Error errorOf(int code) const {
        // A cancelled job reports the cancellation even if messages came before it. Otherwise the
        // first message is preferred to the general text for the code.
        if (code == cancelledByUser || messages.empty()) return {code, textOfResult(code)};
        return {code, messages.front()};
    }
    std::vector<std::string> messages;

private:
    // Refers to the function in the caller's options, so a session must not outlive the call that
    // made it.
    const FilterProgress& listener;
    int lastPercent = 0;
    bool isCancelled = false;
};

class Filters : public GraphicFilters {
public:
    Filters() {
        // A filter that can't be loaded is left out without an error; whyNoFilter() later notices
        // it from the number of libraries.
        for (const char* name : filterNames)
            if (auto library = FilterLibrary::load(name)) libraries.push_back(std::move(library));
    }

    std::vector<GraphicFormat> formats() override {
        std::vector<GraphicFormat> all = {{".emf", filterText(ids::MetafileName), true, false},
                                          {".wmf", filterText(ids::OldMetafileName), true, false}};
        for (const auto& library : libraries)
            for (const GraphicFormat& format : library->formats()) {
                // Import and export filters for the same extension share one entry: ".tif" from
                // both gets both flags.
                const auto known = std::ranges::find(all, format.extension, &GraphicFormat::extension);
                if (known == all.end()) {
                    all.push_back(format);
                    continue;
                }
                known->canRead |= format.canRead;
                known->canWrite |= format.canWrite;
                // Export filters have a separate name for each extension.
                if (format.canWrite) known->name = format.name;
            }
        return all;
    }

    Result<GraphicFile> read(const std::string& path, const ReadOptions& options) override {
        const std::string extension = extensionOf(path);
        if (isMetafile(path)) return toldHere(readMetafile(path, options));
        FilterLibrary* filter = find(extension, FilterKind::Import);
        if (!filter) return Error{cannotOpen, whyNoFilter()};
        Session session(options.progress);
        GraphicFile file;
        const FilterRequest request{.fileName = path,
                                    .pages = options.pages,
                                    .keepsSource = options.keepsSource,
                                    .limits = options.limits,
                                    .session = &session};
        const int result = filter->importPages(request, file.pages);
        if (result || file.pages.empty()) return session.errorOf(result);
        file.messages = std::move(session.messages);
        return file;
    }

    Result<void> write(const std::string& path, std::span<const GraphicPage> pages,
                       const WriteOptions& options) override {
        FilterLibrary* filter = find(extensionOf(path), FilterKind::Export);
        if (!filter) return Error{driverFile, whyNoFilter()};
        Session session(options.progress);
        const int result =
            filter->exportPages({.fileName = path, .profile = options.profile, .session = &session}, pages);
        if (result) return session.errorOf(result);
        return {};
    }

    Result<bool> editSettings(const std::string& extension, HWND parent) override {
        const std::string file = "page" + extension;
        FilterLibrary* filter = find(extensionOf(file), FilterKind::Export);
        if (!filter) return Error{driverFile, whyNoFilter()};
        const int result = filter->editSettings(file, parent);
        // A refusal by the user is an answer, not a failure, so it becomes false instead of an
        // error.
        if (result && result != refused) return Error{result, textOfResult(result)};
        return result != refused;
    }

private:
    static Result<GraphicFile> toldHere(Result<GraphicFile> file) { // replaces messages by those of the filters
        if (file) return file;
        // Only damage and cancellation get the filters' wording; other errors keep the text that
        // came with them.
        const int code = file.error().code == damagedMetafile ? missingData : file.error().code;
        const bool isOurs = code == missingData || code == cancelledByUser;
        return isOurs ? Error{code, textOfResult(code)} : file.error();
    }

    std::string whyNoFilter() const {
        // With four of the five libraries, the absent one might have known the extension; with all
        // five, none of them does.
        const bool areAllThere = libraries.size() == std::size(filterNames);
        return filterText(areAllThere ? ids::NoFormat : ids::NotInstalled);
    }

    // The kind is compared too, because both an import and an export filter can have ".tif". The
    // library stays owned by `libraries`.
    FilterLibrary* find(std::string_view extension, FilterKind kind) {
        const auto found = std::ranges::find_if(
            libraries, [&](const auto& library) { return library->kind() == kind && library->has(extension); });
        return found == libraries.end() ? nullptr : found->get();
    }

    std::vector<std::unique_ptr<FilterLibrary>> libraries;
};
} // namespace

#pragma GCC visibility push(default)
extern "C" GraphicFilters* GetGraphicFilters();
#pragma GCC visibility pop

GraphicFilters* GetGraphicFilters() {
    return exported([]() -> GraphicFilters* {
        // The first call loads the filters. The object is never deleted, so pointers that callers
        // hold remain valid until the process ends.
        static auto* filters = new Filters;
        return filters;
    });
}
