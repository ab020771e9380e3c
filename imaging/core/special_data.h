// File data that the library doesn't interpret but has to preserve, for example the colour profile of a JPEG file. Each
// image has at most one section of such blocks, which the writer of the same format writes back.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/base/types.h"

struct tagSpecialDataBlock {
    uint32_t tag;  // JPEG: the marker's code, 0xE2 for APP2, 0xFE for a comment
    uint32_t size; // bytes of data
    void* data;    // allocated with malloc()
};

class SpecialDataSection {
public:
    explicit SpecialDataSection(uint32_t format)
        : format(format) {}
    SpecialDataSection(const SpecialDataSection&) = delete;
    ~SpecialDataSection();

    std::unique_ptr<SpecialDataSection> copy() const;
    void add(uint32_t tag, std::span<const uint8_t> data); // copies the data
    void adopt(const tagSpecialDataBlock& block) { blocks.push_back(block); }

    const uint32_t format; // the file format of the blocks, never 0
    const std::vector<tagSpecialDataBlock>& all() const { return blocks; }

private:
    std::vector<tagSpecialDataBlock> blocks;
};

struct KblImageRecord;
// Adds a block to the image's section. A section of another format is replaced.
void keepSpecialData(KblImageRecord& image, uint32_t format, uint32_t tag, std::span<const uint8_t> data);

#pragma GCC visibility push(default)

// Positions and blocks are valid until the section changes. Position 0 = none.
extern "C" {
int KblCreateSpecialDataSection(HIMAGE image, uint32_t format); // replaces an existing section
int KblDeleteSpecialDataSection(HIMAGE image);
uint32_t KblGetSpecialDataFormat(HIMAGE image);
// If it returns 1, the image takes the ownership of the data.
int KblAddSpecialData(HIMAGE image, const tagSpecialDataBlock* block);
uintptr_t KblGetSpecialDataPosFirst(HIMAGE image);
uintptr_t KblGetSpecialDataPosNext(HIMAGE image, uintptr_t position);
const tagSpecialDataBlock* KblGetSpecialDataAt(HIMAGE image, uintptr_t position);
int KblTransferSpecialData(HIMAGE from, HIMAGE to); // copies the section; if `from` has none, that of `to` stays
int KblDropExifAndSpecialData(HIMAGE image);
}

#pragma GCC visibility pop
