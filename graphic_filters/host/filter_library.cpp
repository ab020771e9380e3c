/*
 * Loads a graphic filter from a module and calls its functions by name. load() accepts a module
 * only if its version fits, its definitions can be found and it reports itself usable; formatsOf()
 * turns the definitions into the list that has() searches. The import, export and settings calls
 * go through run(), which looks up the function each time.
 */
#include "graphic_filters/host/filter_library.h"

#include <algorithm>

#include "platform/base/text.h"

namespace {
// Removes and returns the text up to the separator.
std::string_view part(std::string_view& text, char separator) {
    // Without a separator the rest of the text is taken and nothing is left, which ends the loops
    // in formatsOf().
    const size_t end = std::min(text.find(separator), text.size());
    const std::string_view taken = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return taken;
}
} // namespace

// Entries end with a semicolon. "Drawing,0,*.ABC.XYZ" gives the formats ".abc" and ".xyz" named
// Drawing, both for reading; any other second field than "0" marks the entry as not for reading.
std::vector<GraphicFormat> formatsOf(std::string_view definitions) {
    std::vector<GraphicFormat> formats;
    while (!definitions.empty()) {
        std::string_view entry = part(definitions, ';');
        const std::string_view name = part(entry, ',');
        const bool isRead = part(entry, ',') == "0";
        part(entry, '.');
        while (!entry.empty())
            formats.push_back({"." + lowerText(part(entry, '.')), std::string(name), isRead, !isRead});
    }
    return formats;
}

std::unique_ptr<FilterLibrary> FilterLibrary::load(const std::string& name) {
    const auto module = loadModule(name);
    if (!module) return nullptr;
    auto* version = procAddress<decltype(JQFGetFilterVersion)>(*module, "JQFGetFilterVersion");
    auto* info = procAddress<decltype(GetFilterInfo)>(*module, "GetFilterInfo");
    const auto* definitions = static_cast<const char*>(procAddress(*module, "FilterDefinitions"));
    constexpr int sameKind = 16;
    // The pointers are tested before version() is called. The lower 16 bits of the version may
    // differ.
    if (!version || !info || !definitions || version() >> sameKind != filterVersion >> sameKind) return nullptr;
    std::unique_ptr<FilterLibrary> library(new FilterLibrary);
    library->module = *module;
    library->ability = info();
    library->known = formatsOf(definitions);
    if (library->ability == FilterKind::Unusable) return nullptr;
    return library;
}

// Compares exactly, so the extension must be in lower case and begin with the dot, as formatsOf()
// stores it.
bool FilterLibrary::has(std::string_view extension) const {
    return std::ranges::find(known, extension, &GraphicFormat::extension) != known.end();
}

template <typename Function, typename... Arguments>
int FilterLibrary::run(const char* name, Arguments&&... arguments) const {
    auto* function = procAddress<Function>(module, name);
    // A module may lack some of the functions; the caller then gets this code instead of a result.
    if (!function) return noSiblingFilter;
    return function(std::forward<Arguments>(arguments)...);
}

int FilterLibrary::importPages(const FilterRequest& request, GR& out) const {
    return run<decltype(ImportGR)>("ImportGR", request, out);
}
int FilterLibrary::exportPages(const FilterRequest& request, std::span<const GraphicPage> pages) {
    // Shares its lock with editSettings(), so an export and the settings of this library don't run
    // at the same time.
    const std::lock_guard guard(running);
    return run<decltype(ExportGR)>("ExportGR", request, pages);
}
int FilterLibrary::editSettings(const std::string& fileName, HWND parent) {
    const std::lock_guard guard(running);
    return run<decltype(EditSetup)>("EditSetup", fileName, parent);
}
