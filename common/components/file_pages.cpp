/*
 * Reads files through the graphic filters in advance and keeps the result until take() fetches it
 * on the same thread. The FilePages of a thread form a stack, linked by `outer` with `held` on
 * top, so they must be destroyed on their own thread in reverse order.
 */
#include "common/components/file_pages.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "common/components/metafile_pages.h"

namespace {
thread_local FilePages* held = nullptr;
} // namespace

Result<GraphicFile> readFilePages(const std::string& path, const ReadOptions& options) {
    if (isMetafile(path)) return readMetafile(path, options);
    const auto filters = graphicFilters();
    if (!filters) return filters.error();
    return (*filters)->read(path, options);
}

FilePages::FilePages(const std::string& path, const FilterProgress& progress, Wanted wanted)
    : path(path)
    , outer(std::exchange(held, this)) {
    const DrawingFileFormat* format = drawingFormatOf(path);
    // `read` stays empty here, so failure() returns null.
    if (!format || format->reader != DrawingFileFormat::byFilters) return;
    const auto pages = wanted == firstPage ? std::vector{1} : std::vector<int>();
    read = readFilePages(path, {.pages = pages, .progress = progress});
    if (*read) messages = fmt::format("{}", fmt::join((*read)->messages, " "));
}

FilePages::~FilePages() { held = outer; }

Result<GraphicFile> FilePages::take(const std::string& path, const FilterProgress& progress) {
    for (FilePages* pages = held; pages; pages = pages->outer)
        if (pages->read && pages->path == path)
            return std::exchange(*pages->read, Error{-1, "These pages didn't become a drawing."});
    return readFilePages(path, {.progress = progress});
}

bool FilePages::canRead(const DrawingFileFormat& format) {
    if (format.id == wmfDrawing || format.id == emfDrawing) return true;
    // Filled at the first call that gets here and then kept, even if it is empty.
    static const std::vector<GraphicFormat> known = [] {
        const auto filters = graphicFilters();
        return filters ? (*filters)->formats() : std::vector<GraphicFormat>();
    }();
    return std::ranges::any_of(
        known, [&](const GraphicFormat& each) { return each.canRead && each.extension == format.extension; });
}
