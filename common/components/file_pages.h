// Files of other programs are converted to pages by graphic filters before they become drawings. That may take long,
// and a thread that uses the drawing library blocks all others. So a thread first reads such a file, and then opens it
// as a drawing:
//     const FilePages pages(path, progress);
//     if (const Error* failure = pages.failure()) return *failure;
//     const DrawingLibrary::Call library;
//     library->OpenDocument(path, ...); // takes these pages
#pragma once

#include <optional>

#include "common/drawing/formats.h"
#include "common/graphic_filters.h"

#pragma GCC visibility push(default)

// Uses the graphic filters, which metafiles don't need.
Result<GraphicFile> readFilePages(const std::string& path, const ReadOptions& options);

class FilePages {
public:
    enum Wanted { allPages, firstPage }; // firstPage: for thumbnails, which needn't wait for a whole book
    // Reads nothing if the drawing library supports the format itself.
    explicit FilePages(const std::string& path, const FilterProgress& progress = {}, Wanted wanted = allPages);
    ~FilePages();
    FilePages(const FilePages&) = delete;
    FilePages& operator=(const FilePages&) = delete;

    const Error* failure() const { return read && !*read ? &read->error() : nullptr; }
    // A message for the user if some pages couldn't be read; "" if all were.
    const std::string& missing() const { return messages; }

    // Returns the pages that the calling thread has read from this file, which can be taken once. Otherwise it reads
    // them now.
    static Result<GraphicFile> take(const std::string& path, const FilterProgress& progress = {});
    // Whether the filters for this format are installed.
    static bool canRead(const DrawingFileFormat& format);

private:
    const std::string path;
    std::optional<Result<GraphicFile>> read;
    std::string messages;
    FilePages* const outer; // the surrounding FilePages of this thread
};

#pragma GCC visibility pop
