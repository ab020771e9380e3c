// Fuzzes packed bitmaps: a header with its colours, followed by the rows.
#include <cstring>

#include "platform/graphics/dib.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Large enough for the largest header with a full colour table.
    alignas(8) uint8_t head[124 + 256 * sizeof(RGBQUAD)] = {};
    std::memcpy(head, data, std::min(size, sizeof head));
    const auto& info = *reinterpret_cast<const BITMAPINFO*>(head);
    auto layout = layoutOf(info);
    if (!layout || uint64_t(layout->width) * uint64_t(layout->height) > 1 << 22) return 0;
    size_t start =
        std::min(size, size_t(info.bmiHeader.biSize) + (layout->depth <= 8 ? sizeof(RGBQUAD) << layout->depth : 12));
    if (HBITMAP bitmap = CreateDIBitmap(nullptr, info, data + start, size - start)) {
        HDC dc = CreateCompatibleDC(nullptr);
        SelectObject(dc, bitmap);
        if (!layout->runLength && size - start >= layout->imageBytes) {
            SetDIBits(dc, bitmap, 0, layout->height, data + start, info);
            StretchDIBits(dc, 1, 1, 40, -30, -3, 2, 17, 900, data + start, info, SRCINVERT);
        }
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    return 0;
}
