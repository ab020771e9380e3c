/*
 * Fills an 8-bit image with a random texture by repeated halving. KITCreatePlasma() creates the
 * image, paint() sets its corners and divide() works inwards from them, reading pixels that
 * earlier steps left in the image. All steps draw from one generator, so the result depends on
 * their order.
 */
#include "drawing/services/plasma.h"

#include <algorithm>

#include "imaging/core/images.h"
#include "platform/base/exported.h"
#include "platform/base/random.h"

namespace {
// Computes the middle of each edge of a rectangle from its ends and a random offset, and the centre from these four
// points. Then it continues with the four quarters. Pixels that aren't computed yet are 0.
class Plasma {
public:
    Plasma(HIMAGE image, bool tileable, int seed)
        : bits(KBLGetBits(image))
        , rowBytes(KBLGetScanBytes(image))
        , right(KBLWidth(image) - 1)
        , bottom(KBLHeight(image) - 1)
        , tileable(tileable)
        , random(uint32_t(seed)) {}

    void paint(int roughness) {
        const POINT corners[] = {{0, 0}, {0, bottom}, {right, bottom}, {right, 0}};
        int value = 0;
        // A tileable texture draws one number for all four corners; otherwise each corner gets its
        // own.
        for (const POINT& corner : corners) {
            if (!tileable || &corner == corners) value = random.next();
            at(corner.x, corner.y) = uint8_t(value);
        }
        divide({0, 0, right, bottom}, roughness);
    }

private:
    uint8_t& at(int x, int y) { return bits[ptrdiff_t(y) * rowBytes + x]; }

    // Neighbouring areas share an edge, so a pixel that is already set is kept. The clamp starts
    // at 1 because 0 marks a pixel without a value.
    int middle(int x, int y, int first, int second, int shift) {
        return at(x, y) != 0 ? at(x, y) : store(x, y, std::clamp((first + second) / 2 + shift, 1, 255));
    }
    // Copies go from the left edge to the right and from the top to the bottom, not the other way.
    int store(int x, int y, int value) {
        at(x, y) = uint8_t(value);
        if (tileable && x == 0) at(right, y) = uint8_t(value);
        if (tileable && y == 0) at(x, bottom) = uint8_t(value);
        return value;
    }

    void divide(const RECT& area, int roughness) {
        const auto& [x1, y1, x2, y2] = area;
        const int mx = (x1 + x2) / 2, my = (y1 + y2) / 2;
        if (mx == x1 && my == y1) return;
        // The range halves at each level: 200 gives 100, then 50. With 100 a shift lies between
        // -50 and 50.
        const int range = roughness / 2 & 127;
        int shifts[4];
        // Four numbers are drawn even if middle() then keeps existing pixels, so pixel values
        // don't influence the sequence.
        for (int& shift : shifts)
            shift = (random.next() & range) - range / 2;
        const int leftTop = at(x1, y1), leftBottom = at(x1, y2), rightBottom = at(x2, y2), rightTop = at(x2, y1);
        const int top = middle(mx, y1, leftTop, rightTop, shifts[0]);
        const int rightSide = middle(x2, my, rightBottom, rightTop, shifts[1]);
        const int lower = middle(mx, y2, rightBottom, leftBottom, shifts[2]);
        const int leftSide = middle(x1, my, leftTop, leftBottom, shifts[3]);
        store(mx, my, (top + rightSide + lower + leftSide) / 4);
        // The order of the quarters must not change, since each uses the next random numbers.
        const RECT quarters[] = {{x1, y1, mx, my}, {mx, y1, x2, my}, {mx, my, x2, y2}, {x1, my, mx, y2}};
        // Tileable textures take the left quarters first, and the upper before the lower one on
        // each side. So store() has already filled the right and bottom edges when the quarters
        // there are divided.
        constexpr int plainOrder[] = {0, 1, 2, 3}, tileableOrder[] = {0, 3, 1, 2};
        for (int quarter : tileable ? tileableOrder : plainOrder)
            divide(quarters[quarter], range);
    }

    uint8_t* const bits;
    const int rowBytes, right, bottom;
    const bool tileable;
    Random random;
};
} // namespace

HIMAGE KITCreatePlasma(int width, int height, int tileable, uint8_t roughness, int seed) {
    return exported([&] {
        const HIMAGE image = KBLCreateImage(width, height, 8);
        if (image) Plasma(image, tileable, seed).paint(roughness);
        return image;
    });
}
