// The supported drawing formats, and their detection by the first bytes of a file.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "common/drawing/formats.h"
#include "imaging/core/formats.h"
#include "platform/objects/storage.h"

// The first bytes of a drawing file.
class DrawingHead {
public:
    explicit DrawingHead(const char* path); // throws KxlError::cannotOpen
    explicit DrawingHead(std::span<const uint8_t> bytes);

    bool isPlacedMetafile() const; // begins with a header that contains the size of the picture
    bool isMetafile() const;
    bool isKbr() const;
    bool isCompound() const;
    bool isZip() const;
    bool isPlainKmf() const; // has its own header, so it is neither a compound file nor a ZIP archive

    uint16_t u16(size_t at) const;
    uint32_t u32(size_t at) const;
    bool holds(size_t count) const { return count <= size; }

private:
    std::array<uint8_t, 92> bytes{};
    size_t size = 0;
};

// Opens a stream of a compound file; null if there is no such file or stream.
Holder<IStream> compoundStream(const char* path, const char* name);
// The header of a drawing that the suite has saved as a compound file.
constexpr size_t kmfHeaderSize = 84;
std::optional<std::array<uint8_t, kmfHeaderSize>> compoundKmfHeader(const char* path);
