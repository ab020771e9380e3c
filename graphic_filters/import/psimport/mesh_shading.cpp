/*
 * Decodes gradients that vary in two directions and fills pixels with them. forEachPiece() chooses
 * a walker by the shading's type, and the walker hands triangles or patches to a MeshPieces. This
 * walk happens twice: the constructor of MeshShading runs it with MeshExtent to learn the bounds
 * and the range of the first colour component, then paint() runs it with MeshPainter, whose colour
 * ramp needs that range. MeshData only moves forward, so the walkers must read in exactly the
 * stored order. Data that break off end the walk, and the pieces completed before stay.
 */
#include "graphic_filters/import/psimport/mesh_shading.h"

#include <array>
#include <utility>

#include "graphic_filters/import/psimport/color_space.h"

namespace {
struct Vertex {
    RealPoint at;
    std::vector<double> color; // the components, or the input of the shading's function
};

// Reads the flags, coordinates and colours of a mesh, which are stored as numbers or packed bits.
class MeshData {
public:
    // With a function, a vertex stores one input instead of the components of a colour. `source`
    // refers into the shading, which must outlive this object.
    explicit MeshData(const Value& shading)
        : source(shading["DataSource"])
        , components(shading["Function"].kind == Value::Null ? ColorSpace(shading["ColorSpace"]).components() : 1)
        , decode(shading["Decode"].numbers())
        , flagBits(int(shading["BitsPerFlag"].numberOr(8)))
        , placeBits(int(shading["BitsPerCoordinate"].numberOr(8)))
        , colorBits(int(shading["BitsPerComponent"].numberOr(8))) {
        // Holds two limits each for x, y and the components. A short array is filled up with
        // zeros, so that place() and color() can index it without a check.
        decode.resize(4 + 2 * components);
        const auto fits = [](int bits) { return bits >= 1 && bits <= 32; };
        // Bit counts outside 1 to 32 put the position so far on that atEnd() is true from the
        // start. Half of the largest value leaves room for the + 8 there.
        if (!fits(flagBits) || !fits(placeBits) || !fits(colorBits)) at = size_t(-1) / 2;
    }

    bool atEnd() const {
        return source.kind == Value::Array ? at >= source.items.size() : at + 8 > source.text.size() * 8;
    }
    bool isBroken() const { return broken; }
    // Keeps the two lowest bits, so the result is 0 to 3 whatever is stored; 5 becomes 1.
    int flag() { return int(next(flagBits, nullptr)) & 3; }
    RealPoint place() {
        const double x = next(placeBits, &decode[0]);
        return {x, next(placeBits, &decode[2])};
    }
    std::vector<double> color() {
        std::vector<double> parts;
        for (size_t i = 0; i < components; ++i)
            parts.push_back(next(colorBits, &decode[4 + 2 * i]));
        return parts;
    }
    // Packed data continue on a whole byte: position 13 moves to 16, and 16 stays. Numbers in an
    // array have no padding.
    void endVertex() { at = source.kind == Value::Array ? at : (at + 7) / 8 * 8; }

private:
    // `broken` stays set once a read has passed the end, and each later result is 0. So callers
    // can read a whole piece and check isBroken() once before they use it.
    double next(int bits, const double* range) {
        if (source.kind == Value::Array) {
            broken |= at >= source.items.size();
            return broken ? 0 : source.items[at++].numberOr(0);
        }
        broken |= at + size_t(bits) > source.text.size() * 8;
        if (broken) return 0;
        uint64_t value = 0;
        for (int i = 0; i < bits; ++i, ++at)
            value = value << 1 | (uint8_t(source.text[at / 8]) >> (7 - at % 8) & 1);
        if (!range) return double(value);
        // Maps 0 to range[0] and the largest value to range[1]: 51 in 8 bits with the range 0 to
        // 10 gives 51 * 10 / 255 = 2. The shift needs 64 bits because `bits` may be 32.
        return range[0] + double(value) * (range[1] - range[0]) / double((uint64_t(1) << bits) - 1);
    }

    const Value& source;
    size_t components;
    std::vector<double> decode;
    int flagBits, placeBits, colorBits;
    size_t at = 0; // counts numbers or bits
    bool broken = false;
};

// Receives the pieces of a mesh.
class MeshPieces {
public:
    virtual ~MeshPieces() = default;
    virtual void triangle(const Vertex& a, const Vertex& b, const Vertex& c) = 0;
    // A tensor-product patch: four rows of four control points, and the colours of the corners 00, 03, 33 and 30.
    virtual void patch(const std::array<RealPoint, 16>& points, const std::array<std::vector<double>, 4>& colors) = 0;
};

// Measures a mesh without painting it. A patch lies within the hull of its control points, and the
// colours inside a piece are blends of those at its corners, so points and corners are enough.
class MeshExtent : public MeshPieces {
public:
    void triangle(const Vertex& a, const Vertex& b, const Vertex& c) override {
        for (const Vertex* corner : {&a, &b, &c}) {
            box.add(corner->at);
            add(corner->color);
        }
    }
    void patch(const std::array<RealPoint, 16>& points, const std::array<std::vector<double>, 4>& colors) override {
        for (const RealPoint& point : points)
            box.add(point);
        std::ranges::for_each(colors, [this](const auto& color) { add(color); });
    }
    RealBox box;
    // They start the wrong way round, so the first colour sets both. Without any piece, `lowest`
    // stays above `highest`, which useRamp() treats like a range without width.
    double lowest = RealBox::far, highest = -RealBox::far; // of the first colour components

private:
    void add(const std::vector<double>& color) {
        lowest = std::min(lowest, color[0]);
        highest = std::max(highest, color[0]);
    }
};

// With a ramp, a corner carries its position in the ramp and each pixel looks up its colour.
// Without one, the corners carry finished red, green and blue, which are blended in between.
class MeshPainter : public MeshPieces {
public:
    MeshPainter(const Value& shading, AreaPicture& picture, const Matrix& toPixels, const Transfer* transfer,
                const std::atomic<bool>& stops)
        : space(shading["ColorSpace"])
        , function(shading["Function"])
        , picture(picture)
        , toPixels(toPixels)
        , transfer(transfer)
        , stops(stops) {}

    // The function is evaluated for each pixel, since it may change abruptly between two corners. So its colours are
    // calculated in advance.
    void useRamp(double lowest, double highest) {
        constexpr int steps = 1024;
        rampStart = lowest;
        // Inputs from 0 to 1 give a step of 1/1023, so the last entry lands on `highest`. If all
        // inputs are equal, the step of 1 avoids a division by zero in cornerOf().
        rampStep = highest > lowest ? (highest - lowest) / (steps - 1) : 1;
        for (int i = 0; i < steps; ++i) {
            const double input = rampStart + i * rampStep;
            ramp.push_back(shown(function(std::span(&input, 1))));
        }
    }

    void triangle(const Vertex& a, const Vertex& b, const Vertex& c) override {
        if (!stops) fill(cornerOf(a.at, a.color), cornerOf(b.at, b.color), cornerOf(c.at, c.color));
    }

    void patch(const std::array<RealPoint, 16>& points, const std::array<std::vector<double>, 4>& colors) override {
        RealBox box;
        for (const RealPoint& point : points)
            box.add(toPixels(point));
        if (stops || box.within({{0, 0}, {double(picture.columns()), double(picture.rows())}}).isEmpty()) return;
        constexpr double pieceSize = 8, mostSteps = 100; // in pixels; steps
        // A patch 100 pixels long gets 13 steps. Beyond 800 pixels the number stays at 100 and the
        // pieces become larger than pieceSize.
        const int steps = int(std::clamp(std::ceil(std::max(box.width(), box.height()) / pieceSize), 1.0, mostSteps));
        const auto weights = [](double t) {
            const double u = 1 - t;
            // The cubic Bernstein weights, which add up to 1: t = 0.5 gives 1/8, 3/8, 3/8 and 1/8.
            return std::array{u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t};
        };
        std::vector<double> color(colors[0].size());
        // u goes from row to row of the control points, v along a row. At u = 0 and v = 1, the
        // place is points[3] and the colour colors[1], which both belong to corner 03.
        const auto at = [&](int i, int j) {
            const double u = double(i) / steps, v = double(j) / steps;
            const auto rows = weights(u), columns = weights(v);
            RealPoint place;
            for (size_t row = 0; row < 4; ++row)
                for (size_t column = 0; column < 4; ++column)
                    place = place + points[row * 4 + column] * (rows[row] * columns[column]);
            for (size_t part = 0; part < color.size(); ++part)
                color[part] = (1 - u) * ((1 - v) * colors[0][part] + v * colors[1][part]) +
                              u * ((1 - v) * colors[3][part] + v * colors[2][part]);
            return cornerOf(place, color);
        };
        std::vector<Corner> before, row;
        for (int i = 0; i <= steps; ++i, std::swap(before, row)) {
            row.clear();
            for (int j = 0; j <= steps; ++j)
                row.push_back(at(i, j));
            for (size_t j = 0; i > 0 && j + 1 < row.size(); ++j) {
                fill(before[j], before[j + 1], row[j]);
                fill(before[j + 1], row[j], row[j + 1]);
            }
        }
    }

private:
    using Parts = std::array<double, 3>; // red, green and blue, or the input of the function
    struct Corner {
        RealPoint at; // in pixels
        Parts parts;
    };

    ColorValue shown(std::span<const double> color) const {
        const ColorValue plain = space.color(color);
        return transfer ? (*transfer)(plain) : plain;
    }
    Corner cornerOf(const RealPoint& at, const std::vector<double>& color) const {
        // The position in the ramp keeps its fraction: input 0.25 in a ramp from 0 to 1 gives
        // 255.75. The other two parts stay 0.
        if (!ramp.empty()) return {toPixels(at), {(color[0] - rampStart) / rampStep}};
        const auto parts = shown(function(color)).parts;
        return {toPixels(at), {double(parts[0]), double(parts[1]), double(parts[2])}};
    }

    static Corner between(const Corner& a, const Corner& b, double part) {
        Corner result{a.at + (b.at - a.at) * part, {}};
        for (size_t i = 0; i < result.parts.size(); ++i)
            result.parts[i] = a.parts[i] + (b.parts[i] - a.parts[i]) * part;
        return result;
    }

    // Fills all pixels whose centres are inside, so that adjacent triangles leave no gaps.
    void fill(const Corner& a, const Corner& b, const Corner& c) {
        const auto firstCentre = [](double edge, int end) {
            // Finds the first pixel whose centre isn't before the edge: 2.3 gives 2, whose centre
            // is 2.5, and 2.6 gives 3. The 0.0 must be the first argument, since std::max returns
            // that one when the comparison fails.
            return int(std::min(std::max(0.0, std::ceil(edge - 0.5)), double(end))); // NaN becomes 0
        };
        const auto [top, bottom] = std::minmax({a.at.y, b.at.y, c.at.y});
        for (int y = firstCentre(top, picture.rows()), end = firstCentre(bottom, picture.rows()); y < end; ++y) {
            std::array<Corner, 3> ends; // the intersections of the pixel row with the triangle's sides
            size_t count = 0;
            for (const auto& [one, other] : {std::pair(&a, &b), std::pair(&b, &c), std::pair(&c, &a)}) {
                // Always going from the upper to the lower end gives two neighbours the same
                // intersection on their common side, whatever direction each one runs in.
                const auto& [upper, lower] = one->at.y < other->at.y ? std::pair(one, other) : std::pair(other, one);
                // The lower end is excluded, so level sides never match and the divisor is above
                // 0. A triangle then has either no or two intersections with a row.
                if (upper->at.y <= y + 0.5 && y + 0.5 < lower->at.y)
                    ends[count++] = between(*upper, *lower, (y + 0.5 - upper->at.y) / (lower->at.y - upper->at.y));
            }
            // Coordinates that are NaN fail the comparisons above and can leave a single
            // intersection.
            if (count < 2) continue;
            if (ends[1].at.x < ends[0].at.x) std::swap(ends[0], ends[1]);
            fillRow(y, ends[0], ends[1], firstCentre(ends[0].at.x, picture.columns()),
                    firstCentre(ends[1].at.x, picture.columns()));
        }
    }
    void fillRow(int y, const Corner& from, const Corner& to, int first, int end) {
        for (int x = first; x < end; ++x) {
            // If both ends have the same x, `first` equals `end` and the loop doesn't run, so this
            // never divides by zero.
            const Parts parts = between(from, to, (x + 0.5 - from.at.x) / (to.at.x - from.at.x)).parts;
            uint8_t* pixel = picture.pixel(x, y);
            pixel[3] = 255;
            if (ramp.empty()) {
                for (size_t i = 0; i < 3; ++i)
                    pixel[i] = uint8_t(std::min(std::max(0.0, parts[i] + 0.5), 255.0));
            } else {
                // Adding 0.5 before the fraction is cut off picks the nearest entry: 255.75 gives
                // ramp[256].
                const double place = std::min(std::max(0.0, parts[0] + 0.5), double(ramp.size() - 1));
                std::copy_n(ramp[size_t(place)].parts.begin(), 3, pixel);
            }
        }
    }

    const ColorSpace space;
    const Function function;
    AreaPicture& picture;
    const Matrix toPixels;
    const Transfer* const transfer;
    const std::atomic<bool>& stops;
    // Stays empty unless useRamp() is called. cornerOf() and fillRow() both decide by this how to
    // read the parts, so it mustn't change during a walk.
    std::vector<ColorValue> ramp;
    double rampStart = 0, rampStep = 1;
};

// After the triangle A, B, C, flag 1 continues with B, C, D, and flags 2 and 3 with A, C, D. The
// first triangle is read in full whatever its flag, since it has nothing to continue.
void paintTriangles(MeshData& data, MeshPieces& pieces) {
    std::array<Vertex, 3> last;
    while (!data.atEnd()) {
        int flag = data.flag();
        const auto read = [&] {
            // Initializers in braces are evaluated from left to right, so the place is read before
            // the colour, as the data require.
            Vertex vertex{data.place(), data.color()};
            data.endVertex();
            return vertex;
        };
        if (flag == 0 || last[2].color.empty()) {
            last[0] = read();
            for (size_t i = 1; i < 3; ++i) {
                // The second and third vertex of a new triangle have flags too. They are ignored
                // but must be read to stay in step with the data.
                data.flag();
                last[i] = read();
            }
        } else {
            if (flag == 1) last[0] = last[1];
            last[1] = last[2];
            last[2] = read();
        }
        if (data.isBroken()) return;
        pieces.triangle(last[0], last[1], last[2]);
    }
}

// Four neighbouring vertices of two rows form a cell, which becomes two triangles. Vertices have
// no flags here, and a last row with too few of them is dropped.
void paintLattice(MeshData& data, size_t inRow, MeshPieces& pieces) {
    std::vector<Vertex> before, row;
    while (!data.atEnd()) {
        row.push_back({data.place(), data.color()});
        data.endVertex();
        if (data.isBroken()) return;
        if (row.size() < inRow) continue;
        for (size_t i = 0; !before.empty() && i + 1 < inRow; ++i) {
            pieces.triangle(before[i], before[i + 1], row[i]);
            pieces.triangle(before[i + 1], row[i], row[i + 1]);
        }
        before = std::exchange(row, {});
    }
}

// The control points in the order of the data: first around the edge, then the inner ones.
constexpr size_t order[] = {0, 1, 2, 3, 7, 11, 15, 14, 13, 12, 8, 4, 5, 6, 10, 9};

// Coons patches don't contain the inner control points, so these are calculated.
void addInnerPoints(std::array<RealPoint, 16>& p) {
    struct Inner {
        size_t at, corner, besideA, besideB, farA, farB, acrossA, acrossB, opposite;
    };
    constexpr Inner inner[] = {{5, 0, 1, 4, 3, 12, 13, 7, 15},
                               {6, 3, 2, 7, 0, 15, 14, 4, 12},
                               {9, 12, 8, 13, 0, 15, 1, 11, 3},
                               {10, 15, 11, 14, 12, 3, 2, 8, 0}};
    const auto part = [&](const Inner& i, double RealPoint::*side) {
        // The weights add up to 9, so the result moves along with the patch. On an even grid with
        // x from 0 to 3, point 5 gets x = (6 - 6 + 12 - 3) / 9 = 1. Only points of the edge are
        // read, so the inner ones can be calculated in any order.
        return (-4 * p[i.corner].*side + 6 * (p[i.besideA].*side + p[i.besideB].*side) -
                2 * (p[i.farA].*side + p[i.farB].*side) + 3 * (p[i.acrossA].*side + p[i.acrossB].*side) -
                p[i.opposite].*side) /
               9;
    };
    for (const Inner& each : inner)
        p[each.at] = {part(each, &RealPoint::x), part(each, &RealPoint::y)};
}

void paintPatches(MeshData& data, bool isTensor, MeshPieces& pieces) {
    const size_t count = isTensor ? 16 : 12;
    std::array<RealPoint, 16> around; // the control points in the order of the data
    std::array<std::vector<double>, 4> colors;
    while (!data.atEnd()) {
        const size_t flag = size_t(data.flag());
        size_t firstPoint = 0, firstColor = 0;
        if (flag && !colors[0].empty()) { // the patch shares a side with the previous one
            const auto old = around;
            const auto oldColors = colors;
            // Flag 1 takes over points 3 to 6, flag 2 points 6 to 9, and flag 3 points 9, 10, 11
            // and 0, where the edge closes. The copy is needed because source and target are the
            // same array.
            for (size_t i = 0; i < 4; ++i)
                around[i] = old[(3 * flag + i) % 12];
            colors[0] = oldColors[flag];
            colors[1] = oldColors[(flag + 1) % 4];
            firstPoint = 4;
            firstColor = 2;
        }
        for (size_t i = firstPoint; i < count; ++i)
            around[i] = data.place();
        for (size_t i = firstColor; i < 4; ++i)
            colors[i] = data.color();
        data.endVertex();
        if (data.isBroken()) return;
        std::array<RealPoint, 16> points;
        for (size_t i = 0; i < count; ++i)
            points[order[i]] = around[i];
        if (!isTensor) addInnerPoints(points);
        pieces.patch(points, colors);
    }
}
// Paints colours that are a function of the position, approximated by a grid of triangles.
void paintPlaces(const Value& shading, MeshPieces& pieces) {
    // Gives 200 * 200 cells and thus 80,000 triangles. The function is evaluated at their corners
    // only.
    constexpr int steps = 200;
    std::vector<double> domain = shading["Domain"].numbers(), numbers = shading["Matrix"].numbers();
    if (domain.size() < 4) domain = {0, 1, 0, 1};
    if (numbers.size() < 6) numbers = {1, 0, 0, 1, 0, 0};
    const Matrix matrix{numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]};
    std::vector<Vertex> before, row;
    for (int i = 0; i <= steps; ++i, std::swap(before, row)) {
        row.clear();
        for (int j = 0; j <= steps; ++j) {
            const RealPoint at{domain[0] + (domain[1] - domain[0]) * j / steps,
                               domain[2] + (domain[3] - domain[2]) * i / steps};
            // The colour is the position before the matrix is applied, as these are the two inputs
            // of the function.
            row.push_back({matrix(at), {at.x, at.y}});
        }
        for (size_t j = 0; i > 0 && j + 1 < row.size(); ++j) {
            pieces.triangle(before[j], before[j + 1], row[j]);
            pieces.triangle(before[j + 1], row[j], row[j + 1]);
        }
    }
}

constexpr int byPlace = 1;

int typeOf(const Value& shading) { return int(shading["ShadingType"].numberOr(0)); }

void forEachPiece(const Value& shading, MeshPieces& pieces) {
    const int type = typeOf(shading);
    if (type == byPlace) return paintPlaces(shading, pieces);
    MeshData data(shading);
    const double inRow = shading["VerticesPerRow"].numberOr(0);
    if (type == 4) paintTriangles(data, pieces);
    // Checked as a double before the conversion. A missing row length counts as 0 and draws
    // nothing, and rows of one vertex would have no cells.
    if (type == 5 && inRow >= 2 && inRow < 1 << 20) paintLattice(data, size_t(inRow), pieces);
    if (type == 6 || type == 7) paintPatches(data, type == 7, pieces);
}
} // namespace

bool MeshShading::isOne(const Value& shading) {
    const int type = typeOf(shading);
    return type == byPlace || (type >= 4 && type <= 7);
}

// Decodes the whole mesh once, so creating this object isn't cheap. The shading is kept by
// reference and must outlive it.
MeshShading::MeshShading(const Value& shading)
    : shading(shading) {
    MeshExtent extent;
    forEachPiece(shading, extent);
    box = extent.box;
    lowest = extent.lowest;
    highest = extent.highest;
}

void MeshShading::paint(AreaPicture& picture, const Matrix& toPixels, const Transfer* transfer,
                        const std::atomic<bool>& stops) const {
    MeshPainter painter(shading, picture, toPixels, transfer, stops);
    // The ramp must exist before the walk begins. A function of the position has two inputs, so a
    // ramp over one input can't replace it.
    if (shading["Function"].kind != Value::Null && typeOf(shading) != byPlace) painter.useRamp(lowest, highest);
    forEachPiece(shading, painter);
}
