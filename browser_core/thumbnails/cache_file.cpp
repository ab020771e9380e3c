#include "browser_core/thumbnails/cache_file.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstring>

#include "browser_core/thumbnails/cache_eviction.h"
#include "platform/base/events.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/graphics/scale.h"

namespace {
// Offsets in the file are 32-bit numbers.
constexpr uint64_t largestFile = 0xFFFFFFFF;

class SystemLock {
public:
    SystemLock()
        : held(mutex().lock()) {}
    ~SystemLock() {
        if (held) mutex().unlock();
    }
    SystemLock(const SystemLock&) = delete;
    explicit operator bool() const { return held; }

private:
    static NamedMutex& mutex() {
        static NamedMutex* mutex = new NamedMutex("{3DF44632-0C5B-42fb-A570-0F1C495CA75C}");
        return *mutex;
    }
    bool held;
};

// Cuts long names and appends a hash of the full name.
std::string shortName(std::string name) {
    constexpr size_t room = CacheRecord::nameSize - 1, digits = 16;
    if (name.size() <= room) return name;
    uint64_t sum = 0xCBF29CE484222325;
    for (const char byte : name)
        sum = (sum ^ uint8_t(byte)) * 0x100000001B3;
    return name.substr(0, room - digits) + fmt::format("{:016x}", sum);
}

// Identifies the scale of the screen, since previews are made for a certain scale.
char scaleMark() {
    const double scale = screenScale();
    return scale == 1 ? 0 : char(uint8_t(std::lround(scale * 16)));
}

CacheRecord recordOf(const CacheHeader& header, const std::string& picture, const FileStamp& stamp) {
    CacheRecord record;
    record.stamp = uint32_t((currentFileTime().ticks - header.created()) / 1'000'000);
    record.fileSize = uint32_t(stamp.size);
    record.written = stamp.written;
    const std::string name = shortName(path::fileName(picture));
    std::memcpy(record.name, name.data(), name.size());
    record.name[CacheRecord::nameSize - 1] = scaleMark();
    return record;
}

uint32_t hashOf(const CacheRecord& record) {
    uint32_t sum = 0;
    for (char byte : record.name)
        sum += uint32_t(int32_t(int8_t(byte)));
    const uint32_t hash = (sum << 16) + uint32_t((record.written.ticks >> 8 & 0xFF) << 8) + (record.fileSize & 0xFF);
    return hash & ~freeSlot;
}

bool isSamePicture(const CacheRecord& a, const CacheRecord& b) {
    return a.fileSize == b.fileSize && a.written == b.written && std::memcmp(a.name, b.name, sizeof a.name) == 0;
}

CacheHeader newHeader(const KpxPreviewParams& params) {
    CacheHeader header;
    const uint64_t now = currentFileTime().ticks;
    header.createdLow = uint32_t(now);
    header.createdHigh = uint32_t(now >> 32);
    header.capacity = uint32_t(params.capacity);
    header.indexOffset = header.size;
    header.tableOffset = header.indexOffset + header.capacity * uint32_t(sizeof(uint32_t));
    header.dataEnd = header.size + header.capacity * bytesPerSlot;
    header.previewWidth = uint32_t(params.width);
    header.previewHeight = uint32_t(params.height);
    header.storage = uint32_t(params.storage);
    header.quality = uint32_t(params.quality);
    return header;
}
} // namespace

std::shared_ptr<CacheFile> CacheFile::openOrCreate(const std::string& path, const KpxPreviewParams& whenNew) {
    SystemLock lock; // otherwise, two processes could create the file at once
    if (!lock) return nullptr;
    auto existing = OpenCache::open(path);
    if (!existing) return create(path, whenNew);
    // A file that can't be changed is only of use if it has previews.
    const bool isUsable = existing->header.used > 0 || existing->writeHeader();
    return isUsable ? std::shared_ptr<CacheFile>(new CacheFile(path)) : nullptr;
}

std::shared_ptr<CacheFile> CacheFile::create(const std::string& path, const KpxPreviewParams& params) {
    constexpr int32_t mostSlots = 1 << 24;
    if (params.capacity < 1 || params.capacity > mostSlots) return nullptr;
    SystemLock lock;
    if (!lock || !createFolders(path::parent(path))) return nullptr;
    const CacheHeader header = newHeader(params);
    if (!header.hasUsablePreviews()) return nullptr;
    const std::vector<uint32_t> index(header.capacity, freeSlot);
    auto file = ReplaceFile::openPrivate(path); // readable by its user only, since it reveals which pictures they have
    if (file) file->skipSync();                 // needn't be safe: previews can be made again
    const bool written = file && file->write(&header, sizeof header) &&
                         file->write(index.data(), index.size() * sizeof(uint32_t)) &&
                         file->file().setSize(header.dataEnd) && file->commit();
    if (!written) return nullptr;
    // The desktop's mounts take whole files, but refuse to change them.
    auto made = OpenCache::open(path);
    if (made && made->writeHeader()) return std::shared_ptr<CacheFile>(new CacheFile(path));
    made.reset();
    (void)deleteFile(path);
    return nullptr;
}

std::optional<OpenCache> CacheFile::open() const { return removed ? std::nullopt : OpenCache::open(path); }

void CacheFile::remove() {
    SystemLock lock;
    removed = true;
    (void)deleteFile(path);
}

std::vector<uint8_t> CacheFile::lookup(const std::string& picture, const FileStamp& stamp) {
    SystemLock lock;
    auto opened = lock ? open() : std::nullopt;
    std::vector<uint32_t> index;
    if (!opened || !opened->readIndex(index)) return {};
    const CacheRecord wanted = recordOf(opened->header, picture, stamp);
    const uint32_t hash = hashOf(wanted);
    for (auto found = index.begin(); (found = std::find(found, index.end(), hash)) != index.end(); ++found) {
        const uint32_t slot = uint32_t(found - index.begin());
        auto record = opened->record(slot);
        std::vector<uint8_t> block;
        if (!record || !isSamePicture(*record, wanted) || !opened->readBlock(*record, block)) continue;
        record->stamp = wanted.stamp;
        opened->writeRecord(slot, *record);
        ++opened->header.hits;
        opened->writeHeader();
        return block;
    }
    ++opened->header.misses;
    opened->writeHeader();
    return {};
}

// Near the maximum file size, compacts the file if that helps; if that isn't enough, removes old previews.
bool CacheFile::makeRoom(std::optional<OpenCache>& opened, size_t bytes) {
    for (int step = 0;; ++step) {
        const uint64_t needed = std::max<uint64_t>(bytes, cacheGrowth);
        if (bytes <= opened->header.freeTail || opened->fileSize() + needed <= largestFile) return true;
        if (step == 2) return false;
        // Compacting wouldn't help: nearly everything is in use.
        if (step == 0 && opened->header.liveBytes + needed > opened->fileSize()) continue;
        const uint32_t capacity = opened->header.capacity;
        if (step == 1 && !evictOldest(*opened, capacity - opened->header.used + std::max(capacity / 10, 1u)))
            return false;
        opened.reset();
        compact(true);
        opened = open();
        if (!opened) return false;
    }
}

std::optional<uint32_t> CacheFile::findFreeSlot(OpenCache& opened) {
    std::vector<uint32_t> index;
    for (int attempt = 0; attempt < 2; ++attempt) {
        const uint32_t capacity = opened.header.capacity;
        if (opened.header.used >= capacity && !evictOldest(opened, std::max(capacity / 10, 1u))) break;
        if (!opened.readIndex(index)) break;
        const auto found = std::ranges::find(index, freeSlot);
        if (found != index.end()) return uint32_t(found - index.begin());
        if (!recount(opened)) break;
    }
    return std::nullopt;
}

bool CacheFile::insert(const std::string& picture, const FileStamp& stamp, std::span<const uint8_t> block) {
    SystemLock lock;
    auto opened = lock ? open() : std::nullopt;
    if (!opened || opened->isReadOnly() || block.empty() || !makeRoom(opened, block.size())) return false;
    const auto slot = findFreeSlot(*opened);
    if (!slot) return false;

    CacheHeader& header = opened->header;
    const uint32_t length = uint32_t(block.size());
    CacheRecord record = recordOf(header, picture, stamp);
    record.offset = header.dataEnd;
    record.length = length;
    if (header.freeTail < length && !opened->grow(std::max(length, cacheGrowth))) return false;
    // The slot is written last, so that the process can be killed at any point: a record without a slot is ignored.
    if (!opened->writeRecord(*slot, record) || !opened->writeBlock(record.offset, block.data(), length)) return false;
    header.freeTail -= length;
    header.dataEnd += length;
    header.liveBytes += length;
    ++header.used;
    ++header.inserts;
    return opened->writeHeader() && opened->writeSlot(*slot, hashOf(record));
}

bool CacheFile::compact(bool forced) {
    SystemLock lock;
    auto opened = lock ? open() : std::nullopt;
    if (!opened || opened->isReadOnly()) return false;
    CacheHeader header = opened->header;
    const bool worthIt = header.used >= header.capacity / 2 && header.deadBytes >= 2 * uint64_t(header.liveBytes);
    if (!forced && !worthIt) return false;
    auto file = ReplaceFile::open(path);
    if (!file || !copyLive(*opened, header, *file)) return false;
    opened.reset();
    file->skipSync(); // needn't be safe: previews can be made again
    return bool(file->commit());
}

bool CacheFile::copyLive(OpenCache& from, CacheHeader& header, ReplaceFile& to) {
    std::vector<uint32_t> oldIndex, index(header.capacity, freeSlot);
    if (!from.readIndex(oldIndex)) return false;
    std::vector<CacheRecord> records(header.capacity);
    header.used = header.liveBytes = header.deadBytes = 0;
    header.dataEnd = header.size + header.capacity * bytesPerSlot;
    ++header.compactions;

    if (!to.file().seek(header.dataEnd)) return false;
    std::vector<uint8_t> block;
    for (uint32_t slot = 0; slot < oldIndex.size(); ++slot) {
        if (oldIndex[slot] & freeSlot) continue;
        auto record = from.record(slot);
        if (!record || !from.readBlock(*record, block)) continue; // damaged record
        if (!to.write(block.data(), block.size())) return false;
        record->offset = header.dataEnd;
        records[header.used] = *record;
        index[header.used++] = oldIndex[slot];
        header.dataEnd += record->length;
        header.liveBytes += record->length;
    }
    header.freeTail = 0;
    return to.file().setSize(header.dataEnd) && to.file().seek(0) && to.write(&header, header.size) &&
           to.write(index.data(), index.size() * sizeof(uint32_t)) &&
           to.write(records.data(), records.size() * sizeof(CacheRecord));
}

std::optional<KpxPreviewParams> CacheFile::settings() {
    SystemLock lock;
    const auto opened = lock ? open() : std::nullopt;
    if (!opened) return std::nullopt;
    const CacheHeader& header = opened->header;
    return KpxPreviewParams{.used = int32_t(header.used),
                            .capacity = int32_t(header.capacity),
                            .width = int32_t(header.previewWidth),
                            .height = int32_t(header.previewHeight),
                            .storage = int32_t(header.storage),
                            .quality = int32_t(header.quality)};
}
