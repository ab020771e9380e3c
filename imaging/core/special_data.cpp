/*
 * Keeps blocks of uninterpreted file data with an image and hands them out by position. A section
 * owns the memory of its blocks, whether it copied the data or took it over. The exported
 * functions lock the image for each call, while keepSpecialData() works on a record directly and
 * takes no lock itself. Positions are indexes plus 1, so that 0 can stand for none.
 */
#include "imaging/core/special_data.h"

#include <cstdlib>
#include <cstring>

#include "imaging/core/errors.h"
#include "imaging/core/frame_extra.h"
#include "imaging/core/image_store.h"

// Frees copied and adopted data alike, which is why adopted data must come from malloc(). Empty
// blocks hold a null pointer, which free() accepts.
SpecialDataSection::~SpecialDataSection() {
    for (tagSpecialDataBlock& block : blocks)
        std::free(block.data);
}

void SpecialDataSection::add(uint32_t tag, std::span<const uint8_t> data) {
    // The entry is made before the memory is allocated, so an exception from the growing vector
    // can't leak the data. If malloc() fails, the entry is removed again; otherwise a block with a
    // size but no data would remain.
    tagSpecialDataBlock& block = blocks.emplace_back(tagSpecialDataBlock{tag, uint32_t(data.size()), nullptr});
    if (data.empty()) return;
    block.data = std::malloc(data.size());
    if (!block.data) {
        blocks.pop_back();
        throw KxlError::outOfMemory;
    }
    std::memcpy(block.data, data.data(), data.size());
}

std::unique_ptr<SpecialDataSection> SpecialDataSection::copy() const {
    auto result = std::make_unique<SpecialDataSection>(format);
    // An adopted block may have a size but a null pointer. Its copy gets size 0, so that nothing
    // is read through the pointer.
    for (const tagSpecialDataBlock& block : blocks)
        result->add(block.tag, {static_cast<const uint8_t*>(block.data), block.data ? block.size : 0});
    return result;
}

void keepSpecialData(KblImageRecord& image, uint32_t format, uint32_t tag, std::span<const uint8_t> data) {
    // One section holds blocks of a single format, so the first block of another format discards
    // all earlier ones.
    if (!image.specialData || image.specialData->format != format)
        image.specialData = std::make_unique<SpecialDataSection>(format);
    image.specialData->add(tag, data);
}

int KblCreateSpecialDataSection(HIMAGE image, uint32_t format) {
    return kxlExported([&] {
        WriteLock writing(image);
        // Format 0 is refused because KblGetSpecialDataFormat() returns 0 for an image without a
        // section.
        if (!writing || format == 0) return 0;
        writing->specialData = std::make_unique<SpecialDataSection>(format);
        return 1;
    });
}

int KblDeleteSpecialDataSection(HIMAGE image) {
    return kxlExported([&] {
        WriteLock writing(image);
        if (!writing || !writing->specialData) return 0;
        writing->specialData.reset();
        return 1;
    });
}

uint32_t KblGetSpecialDataFormat(HIMAGE image) {
    return kxlExported([&] {
        ReadLock reading(image);
        return reading && reading->specialData ? reading->specialData->format : 0u;
    });
}

int KblAddSpecialData(HIMAGE image, const tagSpecialDataBlock* block) {
    return kxlExported([&] {
        WriteLock writing(image);
        // Unlike keepSpecialData(), this doesn't create a section, so
        // KblCreateSpecialDataSection() has to come first.
        if (!writing || !writing->specialData || !block) return 0;
        writing->specialData->adopt(*block);
        return 1;
    });
}

uintptr_t KblGetSpecialDataPosFirst(HIMAGE image) {
    return kxlExported([&] {
        ReadLock reading(image);
        // The comparison gives 1, the position of the first block, or 0 if there is none.
        return uintptr_t(reading && reading->specialData && !reading->specialData->all().empty());
    });
}

uintptr_t KblGetSpecialDataPosNext(HIMAGE image, uintptr_t position) {
    return kxlExported([&]() -> uintptr_t {
        ReadLock reading(image);
        if (!reading || !reading->specialData || position == 0) return 0;
        // With 3 blocks, position 1 leads to 2, 2 to 3, and 3 to 0, which ends the loop of the
        // caller.
        return position < reading->specialData->all().size() ? position + 1 : 0;
    });
}

const tagSpecialDataBlock* KblGetSpecialDataAt(HIMAGE image, uintptr_t position) {
    return kxlExported([&]() -> const tagSpecialDataBlock* {
        ReadLock reading(image);
        if (!reading || !reading->specialData || position == 0) return nullptr;
        const auto& blocks = reading->specialData->all();
        // Position 1 is index 0. The pointer leads into the vector itself, so adding a block can
        // invalidate it.
        return position <= blocks.size() ? &blocks[position - 1] : nullptr;
    });
}

int KblTransferSpecialData(HIMAGE from, HIMAGE to) {
    return kxlExported([&] {
        // The same image is refused, since its read lock would still be held when the write lock
        // is requested.
        if (!from || !to || from == to) return 0;
        ReadLock reading(from);
        if (!reading) return 0;
        if (!reading->specialData) return 1;
        // The copy is finished before the target is touched, so running out of memory leaves the
        // target's section as it was.
        auto copy = reading->specialData->copy();
        WriteLock writing(to);
        if (!writing) return 0;
        writing->specialData = std::move(copy);
        return 1;
    });
}

int KblDropExifAndSpecialData(HIMAGE image) {
    return kxlExported([&] {
        WriteLock writing(image);
        if (!writing) return 0;
        writing->specialData.reset();
        writing->exif.reset();
        // Only the texts are cleared; the rest of the animation data stays. An image with nothing
        // to remove still counts as a success.
        if (AnimFrameExtra* const texts = writing->animInfo.get()) {
            texts->comment.clear();
            texts->frameTitle.clear();
            texts->animationText.clear();
        }
        return 1;
    });
}
