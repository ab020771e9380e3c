/*
 * Gives access to the parts of a cache file: header, index of 32-bit hashes, table of records, and
 * preview data. open() returns an object only if readHeader() finds the header consistent, and the
 * other methods rely on the offsets and the capacity stored by it. Changes to `header` stay in
 * memory until writeHeader() is called.
 */
#include "browser_core/thumbnails/open_cache.h"

std::optional<OpenCache> OpenCache::open(const std::string& path) {
    OpenCache opened;
    auto file = File::open(path, FileMode::readWrite);
    // A file that can't be opened for writing can still serve lookups; write() then refuses.
    if (!file) {
        opened.readOnly = true;
        file = File::open(path, FileMode::read);
    }
    if (!file) return std::nullopt;
    opened.file = std::move(*file);
    opened.size = opened.file.size().valueOr(0);
    if (!opened.readHeader()) return std::nullopt;
    return opened;
}

bool OpenCache::readHeader() {
    CacheHeader read;
    // Only the part common to both versions is read at first, because the version decides whether
    // the longer header is there.
    if (!this->read(0, &read, CacheHeader::oldSize)) return false;
    const bool old = read.size == CacheHeader::oldSize && read.version == 0;
    const bool current = read.size == CacheHeader::currentSize && read.version == 1;
    if (read.magic != CacheHeader().magic || (!old && !current)) return false;
    if (current && !this->read(0, &read, CacheHeader::currentSize)) return false;

    // Computed in 64 bits, so that a huge capacity in a damaged file can't wrap. The parts must
    // follow each other without gaps: with a capacity of 100, the table starts 400 bytes after the
    // header.
    const uint64_t dataStart = read.size + uint64_t(read.capacity) * bytesPerSlot;
    if (!read.hasUsablePreviews() || read.capacity == 0 || read.indexOffset != read.size || read.dataEnd < dataStart ||
        read.dataEnd > size || read.tableOffset != uint64_t(read.size) + uint64_t(read.capacity) * sizeof(uint32_t))
        return false;
    // The old version doesn't store it, and it can be larger if a writer was killed.
    read.freeTail = uint32_t(size - read.dataEnd);
    header = read;
    return true;
}

bool OpenCache::readIndex(std::vector<uint32_t>& index) {
    index.resize(header.capacity);
    return read(header.indexOffset, index.data(), index.size() * sizeof(uint32_t));
}

std::optional<CacheRecord> OpenCache::record(uint32_t slot) {
    CacheRecord record;
    if (!read(header.tableOffset + uint64_t(slot) * sizeof record, &record, sizeof record)) return std::nullopt;
    return record;
}

bool OpenCache::readBlock(const CacheRecord& record, std::vector<uint8_t>& block) {
    const uint64_t dataStart = header.size + uint64_t(header.capacity) * bytesPerSlot;
    // The sum needs 64 bits: offset 0xFFFFFFF0 plus length 0x20 would wrap to 0x10 in 32 bits and
    // pass.
    if (record.offset < dataStart || uint64_t(record.offset) + record.length > header.dataEnd) return false;
    block.resize(record.length);
    return read(record.offset, block.data(), block.size());
}

bool OpenCache::writeHeader() { return write(0, &header, header.size); }

bool OpenCache::writeIndex(const std::vector<uint32_t>& index) {
    return write(header.indexOffset, index.data(), index.size() * sizeof(uint32_t));
}

bool OpenCache::writeSlot(uint32_t slot, uint32_t hash) {
    return write(header.indexOffset + uint64_t(slot) * sizeof hash, &hash, sizeof hash);
}

bool OpenCache::writeRecord(uint32_t slot, const CacheRecord& record) {
    return write(header.tableOffset + uint64_t(slot) * sizeof record, &record, sizeof record);
}

bool OpenCache::writeBlock(uint32_t offset, const void* bytes, size_t count) { return write(offset, bytes, count); }

bool OpenCache::grow(uint32_t bytes) {
    // The file grows first, so a failure leaves `size` and the header unchanged.
    if (!file.setSize(size + bytes)) return false;
    size += bytes;
    header.freeTail += bytes;
    return true;
}

bool OpenCache::read(uint64_t offset, void* to, size_t count) {
    if (offset + count > size || !file.seek(int64_t(offset))) return false;
    const auto done = file.read(to, count);
    // A short read counts as failure, so callers never use a partly filled buffer.
    return done && *done == count;
}

bool OpenCache::write(uint64_t offset, const void* from, size_t count) {
    // `size` isn't updated here, and read() refuses anything beyond it, so space must be added
    // with grow() before it is written.
    return !readOnly && file.seek(int64_t(offset)) && file.write(from, count);
}
