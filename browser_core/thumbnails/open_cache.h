// An opened cache file, for the duration of one operation. Offsets and lengths are checked against the real size of the
// file.
#pragma once

#include <optional>
#include <vector>

#include "browser_core/thumbnails/cache_layout.h"
#include "platform/base/file.h"

class OpenCache {
public:
    static std::optional<OpenCache> open(const std::string& path); // nothing if it isn't a valid cache file

    CacheHeader header;
    bool isReadOnly() const { return readOnly; }
    uint64_t fileSize() const { return size; }

    bool readIndex(std::vector<uint32_t>& index);
    std::optional<CacheRecord> record(uint32_t slot);
    bool readBlock(const CacheRecord& record, std::vector<uint8_t>& block); // false also if the record is invalid

    bool writeHeader();
    bool writeIndex(const std::vector<uint32_t>& index);
    bool writeSlot(uint32_t slot, uint32_t hash);
    bool writeRecord(uint32_t slot, const CacheRecord& record);
    bool writeBlock(uint32_t offset, const void* bytes, size_t count);
    bool grow(uint32_t bytes);

private:
    bool readHeader();
    bool read(uint64_t offset, void* to, size_t count);
    bool write(uint64_t offset, const void* from, size_t count);

    File file;
    uint64_t size = 0;
    bool readOnly = false;
};
