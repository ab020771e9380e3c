// Previews of pictures in one file, which several processes may use at once: each operation opens it, under one lock of
// the whole system, and closes it again. From any thread.
#pragma once

#include <memory>
#include <span>

#include "browser_core/contexts.h"
#include "browser_core/thumbnails/open_cache.h"
#include "platform/base/file_stamp.h"

class CacheFile {
public:
    // An existing file keeps its own settings. Null when there is none and none can be made.
    static std::shared_ptr<CacheFile> openOrCreate(const std::string& path, const KpxPreviewParams& whenNew);
    static std::shared_ptr<CacheFile> create(const std::string& path, const KpxPreviewParams& params);

    const std::string path;

    // The block that was stored for this file; empty when there is none.
    std::vector<uint8_t> lookup(const std::string& picture, const FileStamp& stamp);
    bool insert(const std::string& picture, const FileStamp& stamp, std::span<const uint8_t> block);
    // Drops what is no longer used from the file; unless forced only when that is worth it.
    bool compact(bool forced);
    void
    remove(); // the file as well. Whoever still holds this finds nothing and stores nothing, also in a new file there
    std::optional<KpxPreviewParams> settings();

private:
    explicit CacheFile(std::string path)
        : path(std::move(path)) {}
    std::optional<OpenCache> open() const; // inside the lock
    bool makeRoom(std::optional<OpenCache>& opened, size_t bytes);
    std::optional<uint32_t> findFreeSlot(OpenCache& opened);
    bool copyLive(OpenCache& from, CacheHeader& header, class ReplaceFile& to);

    bool removed = false;
};
