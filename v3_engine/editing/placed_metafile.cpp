#include "v3_engine/editing/placed_metafile.h"

#include <algorithm>

#include "platform/base/reader.h"
#include "platform/classes/device_contexts.h"

namespace {
// Most files have a header with the size before the records. It is removed, since other programs that read old drawings
// expect only the records.
PlacedMetafile withPlacement(std::span<const uint8_t> file) {
    constexpr size_t size = 22;
    ByteReader in(file.subspan(6));
    const int left = in.i16(), top = in.i16(), right = in.i16(), bottom = in.i16(), unitsPerInch = in.u16();
    if (in.failed() || unitsPerInch == 0 || left == right || top == bottom || file.size() < size) return {};
    return {SetMetaFileBitsEx(file.subspan(size)),
            {left, top, right, bottom},
            std::abs(double(right) - left) / unitsPerInch,
            std::abs(double(bottom) - top) / unitsPerInch};
}

// Without that header, units of the first window extent in the records are taken as pixels of the screen.
PlacedMetafile withoutPlacement(std::span<const uint8_t> file) {
    constexpr uint32_t setWindowExtent = 0x020C;
    constexpr double pixelsPerInch = 96;
    PlacedMetafile metafile{SetMetaFileBitsEx(file)};
    if (!metafile.handle) return metafile;
    metafile.window = {0, 0, 1000, 1000};
    EnumMetaFile(CMemoryDC(nullptr), metafile.handle, [&](HDC, MetaHandles&, const MetaRecord& record) {
        if (record.function != setWindowExtent) return true;
        ByteReader in(record.parameters);
        const int height = in.i16(), width = in.i16();
        if (width != 0 && height != 0) metafile.window = {0, 0, width, height};
        return false;
    });
    metafile.width = std::abs(metafile.window.width()) / pixelsPerInch;
    metafile.height = std::abs(metafile.window.height()) / pixelsPerInch;
    return metafile;
}

// Records an enhanced metafile as an old one, whose coordinates are limited to 32767.
PlacedMetafile recorded(const Owned<HENHMETAFILE>& enhanced) {
    constexpr double perInch = 2540, largest = 32000;
    RECT frame;
    GetEnhMetaFileFrame(enhanced, &frame, nullptr);
    if (frame.empty()) return {};
    const double part = std::min(1.0, largest / std::max(frame.width(), frame.height()));
    const RECT window = {0, 0, std::max(int(frame.width() * part), 1), std::max(int(frame.height() * part), 1)};
    HDC dc = CreateMetaFile();
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowOrgEx(dc, 0, 0);
    SetWindowExtEx(dc, window.right, window.bottom);
    PlayEnhMetaFile(dc, enhanced, window);
    return {CloseMetaFile(dc), window, frame.width() / perInch, frame.height() / perInch};
}
} // namespace

PlacedMetafile readPlacedMetafile(std::span<const uint8_t> file) {
    constexpr uint32_t placed = 0x9AC6CDD7, plain = 0x00090001, enhanced = 1;
    ByteReader in(file);
    switch (in.u32()) {
    case placed: return withPlacement(file);
    case plain: return withoutPlacement(file);
    case enhanced:
        if (const Owned<HENHMETAFILE> metafile = SetEnhMetaFileBits(file)) return recorded(metafile);
        return {};
    default: return {};
    }
}
