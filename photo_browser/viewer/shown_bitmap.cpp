#include "imaging/core/images.h"
#include "imaging/effects/painting.h"
#include "photo_browser/viewer/picture_painting.h"
#include "photo_browser/viewer/shown_kinds.h"

namespace {
constexpr int linear = 1, meanOfArea = 3;
constexpr int64_t largestFewColors = 0x800000; // bytes in true colour

// Keeps a copy of the picture in the displayed size, since resizing with good quality is too slow for each painting.
class ShownBitmap : public ShownItem {
public:
    ShownBitmap(HIMAGE image, SIZE wholeSize, const ShownItemOptions& options)
        : image(image)
        , size{KBLWidth(image), KBLHeight(image)}
        , wholeSize(wholeSize)
        , interpolation(options.inSlideShow ? linear : meanOfArea) {
        Improve(options.area);
    }
    ~ShownBitmap() override { KBLDeleteImage(copy); }

    void Draw(HDC dc, const RECT& area, COLORREF ground) override {
        const RECT place = FitPicture(area, wholeSize.cx, wholeSize.cy);
        const bool fits = copy && KBLWidth(copy) == place.width() && KBLHeight(copy) == place.height();
        paintImage(dc, fits ? copy : image, place);
        FillAround(dc, area, place, ground);
    }

    void Improve(const RECT& area) override {
        const RECT place = FitPicture(area, wholeSize.cx, wholeSize.cy);
        const SIZE wanted{place.width(), place.height()};
        const bool isCopy = copy && KBLWidth(copy) == wanted.cx && KBLHeight(copy) == wanted.cy;
        if (isCopy || wanted.cx < 1 || wanted.cy < 1) return;
        KBLDeleteImage(copy);
        copy = 0;
        const bool mayCopy = KBLbpp(image) > 8 || int64_t(size.cx) * size.cy * 3 <= largestFewColors;
        if (mayCopy && wanted != size) copy = ResizedPicture(image, wanted, interpolation);
    }

private:
    const HIMAGE image;
    const SIZE size, wholeSize; // `size` is smaller than wholeSize if the picture was reduced while loading
    const int interpolation;
    HIMAGE copy = 0;
};
} // namespace

std::unique_ptr<ShownItem> ShowBitmap(HIMAGE image, SIZE wholeSize, const ShownItemOptions& options) {
    if (!image) return nullptr;
    return std::make_unique<ShownBitmap>(image, wholeSize, options);
}
