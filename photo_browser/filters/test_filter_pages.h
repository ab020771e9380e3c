// For tests: filter pages in a window, with given settings.
#pragma once

#include "KPX5Res_filters_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/filter_pages.h"
#include "photo_browser/widgets/test_widgets.h"
#include "platform/base/random.h"

constexpr int width = 60, height = 40; // of the default picture
// The right and bottom edges are the last column and row, 59 and 39, not the ones behind them.
constexpr RECT whole{0, 0, width - 1, height - 1};

// Soft colours with noise, so that the automatic corrections have something to do.
inline OwnedImage picture(int wide = width, int high = height) {
    OwnedImage image(KBLCreateImage(wide, high, 24));
    // The fixed seed gives the same noise in each call, so pictures of the same size can be
    // compared.
    Random random(3);
    uint8_t* bits = KBLGetBits(image.get());
    for (int y = 0; y < high; ++y)
        for (int x = 0; x < wide * 3; ++x)
            bits[y * KBLGetScanBytes(image.get()) + x] = uint8_t(40 + x + y + x % 3 * 20 + random.next() % 8);
    return image;
}

inline std::string pixelsOf(HIMAGE image) {
    return {reinterpret_cast<const char*>(KBLGetBits(image)), KBLSizeImage(image)};
}

// The image is freed again before the caller gets the handle. It is a number to compare, not an
// image to use.
inline HIMAGE firstFreeHandle() { return OwnedImage(KBLCreateImage(1, 1, 24)).get(); }

struct Page {
    // Declared before the page, so it is destroyed after it and the page never outlives its parent
    // window.
    WidgetGround ground;
    std::unique_ptr<CFilterPage> page;
    explicit Page(int id)
        : page(MakeFilterPage(id)) {
        page->Create(ground);
        ShowWindow(*page, SW_SHOWNA);
    }
    // The caller owns the result. It starts as 0, so a page that sets none gives an empty image.
    OwnedImage apply(HIMAGE image) const {
        HIMAGE result = 0;
        page->ApplyToImage(image, &result, 1);
        return OwnedImage(result);
    }
};

struct Kept {
    const char *section, *name;
    int value;
};
inline void keep(const std::vector<Kept>& settings) {
    for (const Kept& each : settings)
        SettingsWriteInt(std::string("Dialogs\\Filters\\") + each.section, each.name, each.value);
}
