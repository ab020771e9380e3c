/*
 * Sizes a picture for a part of the page and can fill it with a repeated tile. The constructor
 * sets the resolution and allocates the pixels, and toPixels() derives its mapping from the final,
 * rounded size. If memory is short, both dimensions are 0 and layTiles() paints nothing.
 */
#include "graphic_filters/import/psimport/area_picture.h"

#include "platform/base/numbers.h"

namespace {
constexpr double finest = 300.0 / 400; // pixels per unit of the page
}

AreaPicture::AreaPicture(const RealBox& part, double mostPixels)
    : part(part) {
    // 400 by 200 units give 300 by 150 pixels at the finest scale. If mostPixels is 20000, the
    // scale is sqrt(20000 / 80000) = 0.5, which gives 200 by 100.
    const double scale = std::min(finest, std::sqrt(mostPixels / (part.width() * part.height())));
    const auto pixels = [&](double length) { return int(std::clamp(std::ceil(length * scale), 1.0, mostPixels)); };
    cells = {.first = {part.lower.x, part.upper.y},
             .last = {part.upper.x, part.lower.y},
             .rowEnd = part.upper,
             .columns = pixels(part.width()),
             .rows = pixels(part.height()),
             .bits = 32,
             .hasAlpha = true};
    if (!tryResize(cells.data, size_t(cells.columns) * size_t(cells.rows) * 4)) cells.columns = cells.rows = 0;
}

Matrix AreaPicture::toPixels() const {
    const double x = columns() / part.width(), y = rows() / part.height();
    return {x, 0, 0, -y, -part.lower.x * x, part.upper.y * y};
}

void AreaPicture::layTiles(const PixelMemory& tile, const Matrix& toTiles) {
    constexpr int finer = 4; // samples for a pixel in each direction
    const auto inTile = [](double at, int size) {
        // Only the fraction counts, which repeats the tile in all directions: -0.25 becomes 0.75.
        const double part = at - std::floor(at);
        return part > 0 && part < 1 ? int(part * size) : 0;
    };
    for (int y = 0; y < rows(); ++y)
        for (int x = 0; x < columns(); ++x) {
            std::array<int, 4> sum{};
            for (int look = 0; look < finer * finer; ++look) {
                const RealPoint at =
                    toTiles({x + (look % finer + 0.5) / finer, y + (double(look / finer) + 0.5) / finer});
                const uint8_t* from =
                    tile.row(tile.height - 1 - inTile(at.y, tile.height)) + 4 * inTile(at.x, tile.width);
                for (size_t i = 0; i < 4; ++i)
                    sum[i] += from[i];
            }
            if (sum[3] == 0) continue;
            uint8_t* to = pixel(x, y);
            // Dividing by the summed alpha undoes the premultiplication: 16 samples of 64 with
            // alpha 128 give (1024 * 255 + 1024) / 2048 = 128. The index 2 - i reverses the order
            // of the colours.
            for (size_t i = 0; i < 3; ++i)
                to[i] = uint8_t(std::min((sum[2 - i] * 255 + sum[3] / 2) / sum[3], 255));
            to[3] = uint8_t((sum[3] + finer * finer / 2) / (finer * finer));
        }
}
