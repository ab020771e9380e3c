// A stream of the imaging library that reads from or writes to memory.
#pragma once

#include <span>
#include <vector>

#include "imaging/core/image_types.h"

class MemoryFile : public tagSTREAMCB {
public:
    MemoryFile(); // for writing
    explicit MemoryFile(std::span<const uint8_t> bytes);
    MemoryFile(const MemoryFile&) = delete;
    const std::vector<uint8_t>& bytes() const { return written; }

private:
    static MemoryFile& of(tagSTREAMCB* stream) { return *static_cast<MemoryFile*>(stream); }
    std::span<const uint8_t> content() const { return borrowed.data() ? borrowed : written; }
    int readBytes(void* buffer, int count);
    int writeBytes(const void* buffer, int count);
    int moveTo(int64_t offset, int origin);

    std::span<const uint8_t> borrowed;
    std::vector<uint8_t> written;
    size_t at = 0;
};
