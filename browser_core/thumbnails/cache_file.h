// A file with previews of pictures, which several processes may use at once: each operation acquires a system-wide
// lock, opens the file, and closes it again. Can be used on any thread.
#pragma once

#include <memory>
#include <span>

#include "browser_core/contexts.h"
#include "browser_core/thumbnails/open_cache.h"
#include "platform/base/file_stamp.h"

class CacheFile {
public:
    // An existing file keeps its settings. Returns null if the file can neither be opened nor created, or if no preview
    // can be stored there, as on the desktop's mounts of phones and servers.
    static std::shared_ptr<CacheFile> openOrCreate(const std::string& path, const KpxPreviewParams& whenNew);
    static std::shared_ptr<CacheFile> create(const std::string& path, const KpxPreviewParams& params);

    const std::string path;

    // The preview that was stored for this picture; empty if there is none.
    std::vector<uint8_t> lookup(const std::string& picture, const FileStamp& stamp);
    bool insert(const std::string& picture, const FileStamp& stamp, std::span<const uint8_t> block);
    // Rewrites the file without deleted previews. Unless forced, only if they take enough space.
    bool compact(bool forced);
    void
    remove(); // deletes the file. This object finds and stores nothing any more, even if a new file exists at the path
    std::optional<KpxPreviewParams> settings();

private:
    explicit CacheFile(std::string path)
        : path(std::move(path)) {}
    std::optional<OpenCache> open() const; // to be called while the system-wide lock is held
    bool makeRoom(std::optional<OpenCache>& opened, size_t bytes);
    std::optional<uint32_t> findFreeSlot(OpenCache& opened);
    bool copyLive(OpenCache& from, CacheHeader& header, class ReplaceFile& to);

    bool removed = false;
};
