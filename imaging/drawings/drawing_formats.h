// Which drawing formats there are, and what the first bytes of a file say.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "imaging/core/formats.h"
#include "platform/objects/storage.h"

enum DrawingFormat : int {
    wmfDrawing = 1010,
    emfDrawing = 1020,
    kbrDrawing = 1030,
    kmfDrawing = 1040,
    kmfByNameDrawing = 1041,
    kmpDrawing = 1042,
    kclDrawing = 1050,
    cdrDrawing = 1060,
    dxfDrawing = 1070,
    pltDrawing = 1080,
    hglDrawing = 1081,
    epsDrawing = 1090,
    aiDrawing = 1100,
    pdfDrawing = 1110,
    dwgDrawing = 1120,
    cmxDrawing = 1130
};

// The two filter files of the suite decide what can be read and written.
struct DrawingFilters {
    bool plots = false, postScript = false;
    static DrawingFilters present();
};
std::vector<int> importedDrawings(DrawingFilters filters);
std::vector<int> exportedDrawings(DrawingFilters filters);

// The beginning of a drawing file.
class DrawingHead {
public:
    explicit DrawingHead(const char* path); // throws KxlError::cannotOpen
    explicit DrawingHead(std::span<const uint8_t> bytes);

    bool isPlacedMetafile() const; // begins with its size
    bool isMetafile() const;
    bool isKbr() const;
    bool isCompound() const;
    bool isZip() const;
    bool isPlainKmf() const; // with a header of its own, neither a compound file nor packed

    uint16_t u16(size_t at) const;
    uint32_t u32(size_t at) const;
    bool holds(size_t count) const { return count <= size; }

private:
    std::array<uint8_t, 92> bytes{};
    size_t size = 0;
};

// One stream of a compound file, empty when there is no such file or stream.
Holder<IStream> compoundStream(const char* path, const char* name);
// The header of a suite drawing in a compound file.
constexpr size_t kmfHeaderSize = 84;
std::optional<std::array<uint8_t, kmfHeaderSize>> compoundKmfHeader(const char* path);
