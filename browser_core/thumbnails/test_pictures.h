// Picture files for tests, and a host that records its notifications.
#pragma once

#include <vector>

#include "browser_core/contexts.h"
#include "browser_core/library.h"
#include "imaging/core/formats.h"
#include "imaging/core/images.h"
#include "imaging/core/saving.h"
#include "platform/base/test_folder.h"
#include "platform/base/thread.h"
#include "platform/base/time.h"

// Saves a picture of a single colour, so that its preview can be recognised.
inline void savePicture(const std::string& path, COLORREF color, int width = 320, int height = 200,
                        int format = jpegFormat) {
    const HIMAGE image = KBLCreateImage(width, height, 24);
    uint8_t* bits = KBLGetBits(image);
    const int rowBytes = KBLGetScanBytes(image);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            uint8_t* pixel = bits + y * rowBytes + x * 3;
            pixel[0] = GetBValue(color), pixel[1] = GetGValue(color), pixel[2] = GetRValue(color);
        }
    KBLSaveImage(image, path.c_str(), format, 0, 95, nullptr);
    KBLDeleteImage(image);
}

// The colour of a 24-bit image at a relative position from 0 to 1, measured from the top left corner.
inline COLORREF colorAt(HIMAGE image, double x, double y) {
    const int row = int(KBLHeight(image) * (1 - y)), column = int(KBLWidth(image) * x);
    const uint8_t* pixel = KBLGetBits(image);
    if (!pixel) return CLR_INVALID;
    pixel += row * KBLGetScanBytes(image) + column * 3;
    return RGB(pixel[2], pixel[1], pixel[0]);
}
inline COLORREF colorOf(HIMAGE image) { return colorAt(image, 0.5, 0.5); }

inline bool isNear(COLORREF a, COLORREF b) {
    const auto differ = [](int x, int y) { return x > y + 6 || y > x + 6; };
    return !differ(GetRValue(a), GetRValue(b)) && !differ(GetGValue(a), GetGValue(b)) &&
           !differ(GetBValue(a), GetBValue(b));
}

// Calls KpxCheckForEvents() until the condition is true. Returns false after a minute.
template <typename Condition>
bool pumpUntil(Condition condition) {
    const uint64_t end = GetTickCount64() + 60'000;
    while (!condition()) {
        if (GetTickCount64() > end) return false;
        KpxCheckForEvents(0);
        if (!condition()) Sleep(1);
    }
    return true;
}

struct RunningCore {
    RunningCore() { KpxInit(); }
    ~RunningCore() { KpxDone(); }
};
struct CoreWithCache : RunningCore {
    KpxContext cache = KpxContextCreate(nullptr, 100);
    ~CoreWithCache() { KpxContextClose(cache); }
};
