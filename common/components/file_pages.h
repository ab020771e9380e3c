// Files of other programs become pages before they become drawings. Their filters may take long, and whoever has the
// drawing library keeps all others waiting. So a thread reads such a file first, and opens it as a drawing then:
//     const FilePages pages(path, progress);
//     if (const Error* failure = pages.failure()) return *failure;
//     const DrawingLibrary::Call library;
//     library->OpenDocument(path, ...); // takes these pages
#pragma once

#include <optional>

#include "common/drawing/formats.h"
#include "common/graphic_filters.h"

#pragma GCC visibility push(default)

// Through the filters; metafiles also without them.
Result<GraphicFile> readFilePages(const std::string& path, const ReadOptions& options);

class FilePages {
public:
    enum Wanted { allPages, firstPage }; // who shows one picture needn't wait for a whole book
    // Reads nothing when the drawing library knows the format by itself.
    explicit FilePages(const std::string& path, const FilterProgress& progress = {}, Wanted wanted = allPages);
    ~FilePages();
    FilePages(const FilePages&) = delete;
    FilePages& operator=(const FilePages&) = delete;

    const Error* failure() const { return read && !*read ? &read->error() : nullptr; }
    const std::string& missing() const { return messages; } // why some pages didn't come, for the user; "": all did

    // What the calling thread holds of this file, once; else it is read now.
    static Result<GraphicFile> take(const std::string& path, const FilterProgress& progress = {});
    // Whether the filters are installed that do.
    static bool canRead(const DrawingFileFormat& format);

private:
    const std::string path;
    std::optional<Result<GraphicFile>> read;
    std::string messages;
    FilePages* const outer; // of the same thread
};

#pragma GCC visibility pop
