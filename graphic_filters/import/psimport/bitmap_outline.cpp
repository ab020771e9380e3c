#include "graphic_filters/import/psimport/bitmap_outline.h"

#include "graphic_filters/driver_support/cell_picture.h"

namespace {
struct Direction {
    int x, y;
};
// Each direction is a right turn from the previous one.
constexpr Direction directions[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

// For each corner between pixels: which edges begin there, with one bit for each direction. The ink is on the right
// side of an edge.
class EdgeMap {
public:
    explicit EdgeMap(const Cells& mask)
        : mask(mask)
        , rowBytes(cellRowBytes(mask.columns, 1))
        , width(mask.columns + 1)
        , edges(size_t(width) * size_t(mask.rows + 1)) {
        for (int y = 0; y < mask.rows; ++y)
            for (int x = 0; x < mask.columns; ++x) {
                if (!isInk(x, y)) continue;
                if (!isInk(x, y - 1)) at(x, y) |= 1;
                if (!isInk(x + 1, y)) at(x + 1, y) |= 2;
                if (!isInk(x, y + 1)) at(x + 1, y + 1) |= 4;
                if (!isInk(x - 1, y)) at(x, y + 1) |= 8;
            }
    }

    // Follows the edge of the ink until it is closed, and removes the edges from the map.
    void follow(int startX, int startY, Outline& path) {
        int x = startX, y = startY, before = -1;
        for (;;) {
            uint8_t& leaving = at(x, y);
            if (!leaving) break;
            int turn = before < 0 ? 0 : (before + 1) % 4;
            while (!(leaving >> turn & 1))
                turn = (turn + 3) % 4;
            leaving &= uint8_t(~(1 << turn));
            const RealPoint corner{double(x) / mask.columns, double(y) / mask.rows};
            if (before < 0)
                path.moveTo(corner);
            else if (turn != before)
                path.lineTo(corner);
            x += directions[turn].x;
            y += directions[turn].y;
            before = turn;
            if (x == startX && y == startY) break;
        }
        path.close();
    }
    uint8_t& at(int x, int y) { return edges[size_t(y) * size_t(width) + size_t(x)]; }

private:
    bool isInk(int x, int y) const {
        if (x < 0 || y < 0 || x >= mask.columns || y >= mask.rows) return false;
        return mask.data[size_t(y) * rowBytes + size_t(x) / 8] >> (7 - x % 8) & 1;
    }

    const Cells& mask;
    size_t rowBytes;
    int width;
    std::vector<uint8_t> edges;
};
} // namespace

Outline outlineOfBits(const Cells& mask) {
    EdgeMap edges(mask);
    Outline path;
    for (int y = 0; y <= mask.rows; ++y)
        for (int x = 0; x <= mask.columns; ++x)
            while (edges.at(x, y))
                edges.follow(x, y, path);
    return path;
}
