// Data of a file that the library doesn't read but mustn't lose, such as the colour profile of a JPEG. One section
// belongs to an image; the writer of its format puts the blocks back.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/base/types.h"

struct tagSpecialDataBlock {
    uint32_t tag;  // JPEG: the marker's code, 0xE2 for APP2, 0xFE for a comment
    uint32_t size; // bytes of data
    void* data;    // from malloc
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

    const uint32_t format; // the format that the blocks belong to, never 0
    const std::vector<tagSpecialDataBlock>& all() const { return blocks; }

private:
    std::vector<tagSpecialDataBlock> blocks;
};

struct KblImageRecord;
// Into the section of this format, which takes another one's place.
void keepSpecialData(KblImageRecord& image, uint32_t format, uint32_t tag, std::span<const uint8_t> data);

#pragma GCC visibility push(default)

// Positions and blocks are valid until the section changes; position 0 = none.
extern "C" {
int KblCreateSpecialDataSection(HIMAGE image, uint32_t format); // in place of the one that the image had
int KblDeleteSpecialDataSection(HIMAGE image);
uint32_t KblGetSpecialDataFormat(HIMAGE image);
int KblAddSpecialData(HIMAGE image, const tagSpecialDataBlock* block); // 1: the data belongs to the image from then on
uintptr_t KblGetSpecialDataPosFirst(HIMAGE image);
uintptr_t KblGetSpecialDataPosNext(HIMAGE image, uintptr_t position);
const tagSpecialDataBlock* KblGetSpecialDataAt(HIMAGE image, uintptr_t position);
int KblTransferSpecialData(HIMAGE from, HIMAGE to); // a copy; an image without a section leaves the other's in place
int KblDropExifAndSpecialData(HIMAGE image);
}

#pragma GCC visibility pop
