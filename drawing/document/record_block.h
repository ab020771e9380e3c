// Helpers to build and to parse records.
#pragma once

#include <vector>

#include "drawing/document/transport_record.h"

// Writes into existing memory that has room for the whole record.
class RecordWriter {
public:
    RecordWriter(void* record, uint32_t type, uint32_t size)
        : bytes(static_cast<char*>(record)) {
        std::memset(bytes, 0, size);
        put(0, tagVNXTRANSPORTHEADER{.size = size, .type = type});
    }
    template <typename Value>
    void put(size_t offset, const Value& value) {
        std::memcpy(bytes + offset, &value, sizeof value);
    }
    void putBytes(size_t offset, const void* data, size_t size) { // the pointer of an empty table may be null
        if (size) std::memcpy(bytes + offset, data, size);
    }
    tagVNXTRANSPORTHEADER* header() { return reinterpret_cast<tagVNXTRANSPORTHEADER*>(bytes); }

private:
    char* bytes;
};

// Allocates the memory of a record.
class RecordBlock {
public:
    explicit RecordBlock(uint32_t size)
        : words((size_t(size) + 7) / 8) {}
    void* data() { return words.data(); }
    tagVNXTRANSPORTHEADER* header() { return reinterpret_cast<tagVNXTRANSPORTHEADER*>(words.data()); }

private:
    std::vector<uint64_t> words;
};

// The styles that a record uses are stored in two tables of the same length: ids and roles.
struct StyleReference {
    int32_t id = -1; // -1: none
    uint32_t role = 0;
};
constexpr uint32_t referenceSize = 8;

inline bool hasSoundReferences(const tagVNXTRANSPORTHEADER& record) {
    if (record.references == 0) return true;
    const uint64_t length = uint64_t(record.references) * 4;
    auto inside = [&](uint32_t start) { // the tables mustn't overlap the header, as ids are replaced while it is read
        return start >= sizeof record && start % 4 == 0 && start + length <= record.size;
    };
    return inside(record.referenceIds) && inside(record.referenceKinds);
}
// Requires hasSoundReferences().
inline StyleReference referenceAt(const tagVNXTRANSPORTHEADER& record, uint32_t index) {
    StyleReference reference;
    readRecord(record, record.referenceIds + uint64_t(index) * 4, reference.id);
    readRecord(record, record.referenceKinds + uint64_t(index) * 4, reference.role);
    return reference;
}
template <typename References>
void putReferences(RecordWriter& record, uint32_t at, const References& references) {
    const auto count = uint32_t(std::size(references));
    if (count == 0) return;
    record.header()->references = count;
    record.header()->referenceIds = at;
    record.header()->referenceKinds = at + count * 4;
    for (const StyleReference& reference : references) {
        record.put(at, reference.id);
        record.put(at + count * 4, reference.role);
        at += 4;
    }
}
