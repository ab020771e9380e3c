/*
 * Keeps a bitmap of the page and gives back parts of it as cells. The constructor chooses the
 * scale and sets `place`, which every later step uses to get from units to pixels or back.
 * perform() repeats the target's operations, draw() adds cells with a raster operation, and
 * picture() copies out the result, so the order of the calls decides what it shows.
 */
#include "graphic_filters/import/wmfimport/ground.h"

#include <algorithm>
#include <cmath>

#include "graphic_filters/driver_support/cell_picture.h"

namespace {
constexpr double usualDotsPerInch = 300, mostPixels = 40e6;
}

Ground::Ground(double width, double height, double unitsPerInch, COLORREF paper)
    : dc(CreateCompatibleDC(nullptr)) {
    // Pixels per unit. For 40000 by 40000 units at 1000 per inch, 0.3 would give 144 million
    // pixels, so the root lowers it to about 0.158, or 6325 pixels each way.
    const double scale = std::min(usualDotsPerInch / unitsPerInch, std::sqrt(mostPixels / (width * height)));
    const auto whole = [&](double units) { return std::max(int(std::ceil(units * scale)), 1); };
    pixels = createPixels({whole(width), whole(height), 32, true});
    // Without memory the painter stays empty: perform() then does nothing and picture() returns
    // nothing.
    if (!pixels) return;
    bitmap = bitmapFromPixels(pixels);
    SelectObject(dc, HBITMAP(bitmap));
    FillSolidRect(dc, {0, 0, pixels->width, pixels->height}, paper);
    // Units go upwards and pixel rows downwards, so y = 0 lands at height * scale and the top of
    // the page at 0.
    place = {scale, -scale, 0, height * scale};
    painter.emplace(dc, place);
}

Ground::~Ground() {
    // The painter uses the context, so it must go first; as a member it would otherwise outlive
    // it.
    painter.reset();
    DeleteDC(dc);
}

void Ground::perform(const Operation& operation) {
    if (painter) painter->perform(operation);
}

void Ground::useMode(int mode) { SetROP2(dc, mode); }

void Ground::draw(const Cells& cells, DWORD rop) {
    const auto onGround = [this](const RealPoint& point) { return RealPoint{place.x(point.x), place.y(point.y)}; };
    const auto picture = pictureOf(cells, {onGround(cells.first), onGround(cells.last), onGround(cells.rowEnd)}, 0,
                                   [](int) { return COLORREF(); });
    if (picture) drawPicture(dc, *picture, rop);
}

std::optional<Cells> Ground::picture(const RealPoint& lowerLeft, const RealPoint& upperRight) const {
    if (!pixels) return std::nullopt;
    // Widens the box to whole pixels and cuts it to the page. The upper corner gives the top row
    // because y is turned over.
    const int left = std::max(int(std::floor(place.x(lowerLeft.x))), 0),
              top = std::max(int(std::floor(place.y(upperRight.y))), 0),
              right = std::min(int(std::ceil(place.x(upperRight.x))), pixels->width),
              bottom = std::min(int(std::ceil(place.y(lowerLeft.y))), pixels->height);
    if (left >= right || top >= bottom) return std::nullopt;
    // The reverse of `place`. The corners follow the whole pixels, not the requested box, so that
    // the picture isn't shifted or stretched.
    const auto corner = [this](int x, int y) {
        return RealPoint{(x - place.left) / place.scaleX, (y - place.top) / place.scaleY};
    };
    Cells cells{corner(left, top), corner(right, bottom), corner(right, top), right - left, bottom - top, 24};
    const size_t rowBytes = cellRowBytes(cells.columns, cells.bits);
    cells.data.resize(rowBytes * size_t(cells.rows));
    for (int y = 0; y < cells.rows; ++y) {
        const uint8_t* in = pixels->row(top + y) + size_t(left) * 4;
        uint8_t* out = &cells.data[rowBytes * size_t(y)];
        for (int x = 0; x < cells.columns; ++x, in += 4, out += 3) {
            // The bitmap has 4 bytes per pixel with blue first, while cells have 3 with red first.
            out[0] = in[2];
            out[1] = in[1];
            out[2] = in[0];
        }
    }
    return cells;
}
