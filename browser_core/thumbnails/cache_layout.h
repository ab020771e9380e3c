// The layout of a cache file: a header, an index with the hashes of the records, the records, and then the previews one
// after the other. All numbers are little-endian.
#pragma once

#include <cstddef>

#include "platform/base/types.h"

struct CacheHeader {
    static constexpr uint32_t currentSize = 92, oldSize = 72; // the old version has no preview settings

    uint32_t size = currentSize;
    uint32_t magic = 0x9485632A;
    uint32_t version = 1;                     // 0 in the old version
    uint32_t createdLow = 0, createdHigh = 0; // an unaligned FILETIME; the stamps of records are relative to it
    uint32_t liveBytes = 0, deadBytes = 0;
    uint32_t capacity = 0, used = 0;
    uint32_t indexOffset = 0, tableOffset = 0;
    uint32_t dataEnd = 0;
    uint32_t hits = 0, misses = 0, inserts = 0, evictions = 0, compactions = 0;
    uint32_t reserved = 0;

    uint32_t previewWidth = 92, previewHeight = 69;
    uint32_t storage = 0;
    uint32_t quality = 75;
    uint32_t freeTail = 0; // bytes between the last preview and the end of the file

    uint64_t created() const { return createdLow | uint64_t(createdHigh) << 32; }
    bool hasUsablePreviews() const {
        constexpr uint32_t longestSide = 1024;
        return previewWidth - 1 < longestSide && previewHeight - 1 < longestSide && quality - 1 < 100;
    }
};
static_assert(sizeof(CacheHeader) == 92 && offsetof(CacheHeader, previewWidth) == CacheHeader::oldSize);

struct CacheRecord {
    static constexpr size_t nameSize = 32; // the last byte holds the scale of the screen; 0 at 96 dpi

    uint32_t offset = 0, length = 0;
    uint32_t stamp = 0; // time of the last use, in tenths of a second
    uint32_t fileSize = 0;
    FILETIME written;
    char name[nameSize] = {}; // file name without its folder, so copies in other folders share the preview
};
static_assert(sizeof(CacheRecord) == 56);

constexpr uint32_t freeSlot = 0x80000000; // never set in hashes
constexpr uint32_t bytesPerSlot = sizeof(uint32_t) + sizeof(CacheRecord);
constexpr uint32_t cacheGrowth = 0x200000;
