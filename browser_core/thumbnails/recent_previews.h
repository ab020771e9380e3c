// Previews that were made or shown lately, for the whole process. From any thread.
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
    static constexpr size_t mostBytes = 16 << 20; // the cache file is nearly as fast
    static RecentPreviews& shared();

    HIMAGE find(const std::string& path, const FileStamp& stamp); // a new image; 0 when the file has changed since
    bool contains(const std::string& path) const;                 // costs no look at the disk
    // Keeps a copy, unless it was made for a cache that has been replaced since.
    void store(const std::string& path, const FileStamp& stamp, HIMAGE image, const std::stop_token& replaced = {});
    void forget(const std::string& path);
    void forgetBelow(std::string_view folder); // of a volume that comes or goes
    void clear();

private:
    struct Entry {
        std::string path;
        FileStamp stamp;
        std::shared_ptr<const std::vector<uint8_t>> block;
    };
    using Entries = std::list<Entry>; // the latest first
    void remove(Entries::iterator entry);

    mutable std::mutex lock;
    Entries entries;
    std::unordered_map<std::string_view, Entries::iterator> places; // the texts are the entries' own
    size_t bytes = 0;
};
