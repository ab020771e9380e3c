// Keeps the most recently used previews of the process in memory. Can be used on any thread.
#pragma once

#include <list>
#include <memory>
#include <mutex>
#include <stop_token>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/base/file_stamp.h"

class RecentPreviews {
public:
    static constexpr size_t mostEntries = 512;
    static constexpr size_t mostBytes = 16 << 20; // few, since the cache file is nearly as fast
    static RecentPreviews& shared();

    // Returns a new image; 0 if there is none or the file has changed.
    HIMAGE find(const std::string& path, const FileStamp& stamp);
    bool contains(const std::string& path) const; // doesn't access the disk
    // Stores a copy, unless `replaced` says that the preview was made for a replaced cache.
    void store(const std::string& path, const FileStamp& stamp, HIMAGE image, const std::stop_token& replaced = {});
    void forget(const std::string& path);
    void forgetBelow(std::string_view folder); // called when a disk was mounted or removed
    void clear();

private:
    struct Entry {
        std::string path;
        FileStamp stamp;
        std::shared_ptr<const std::vector<uint8_t>> block;
    };
    using Entries = std::list<Entry>; // the most recently used first
    void remove(Entries::iterator entry);

    mutable std::mutex lock;
    Entries entries;
    std::unordered_map<std::string_view, Entries::iterator> places; // the keys point to Entry::path
    size_t bytes = 0;
};
