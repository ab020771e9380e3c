#include "graphic_filters/import/psimport/mesh_shading.h"

#include <array>
#include <utility>

#include "graphic_filters/import/psimport/color_space.h"

namespace {
struct Vertex {
    RealPoint at;
    std::vector<double> color; // components, or the input of a function
};

// Flags, places and colours in turn, as numbers or packed into bits.
class MeshData {
public:
    explicit MeshData(const Value& shading)
        : source(shading["DataSource"])
        , components(shading["Function"].kind == Value::Null ? ColorSpace(shading["ColorSpace"]).components() : 1)
        , decode(shading["Decode"].numbers())
        , flagBits(int(shading["BitsPerFlag"].numberOr(8)))
        , placeBits(int(shading["BitsPerCoordinate"].numberOr(8)))
        , colorBits(int(shading["BitsPerComponent"].numberOr(8))) {
        decode.resize(4 + 2 * components);
        const auto fits = [](int bits) { return bits >= 1 && bits <= 32; };
        if (!fits(flagBits) || !fits(placeBits) || !fits(colorBits)) at = size_t(-1) / 2;
    }

    bool atEnd() const {
        return source.kind == Value::Array ? at >= source.items.size() : at + 8 > source.text.size() * 8;
    }
    bool isBroken() const { return broken; }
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
    void endVertex() { at = source.kind == Value::Array ? at : (at + 7) / 8 * 8; }

private:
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
        return range[0] + double(value) * (range[1] - range[0]) / double((uint64_t(1) << bits) - 1);
    }

    const Value& source;
    size_t components;
    std::vector<double> decode;
    int flagBits, placeBits, colorBits;
    size_t at = 0; // numbers or bits
    bool broken = false;
};

class MeshPainter {
public:
    MeshPainter(const Value& shading, const FillArea& fill)
        : space(shading["ColorSpace"])
        , function(shading["Function"])
        , fill(fill) {}

    void triangle(const Vertex& a, const Vertex& b, const Vertex& c) const {
        constexpr int steps = 12;
        const auto at = [&](int i, int j) { return mix({&a, &b, &c}, {double(steps - i - j), double(i), double(j)}); };
        for (int i = 0; i < steps; ++i)
            for (int j = 0; i + j < steps; ++j) {
                area({at(i, j), at(i + 1, j), at(i, j + 1)});
                if (i + j + 1 < steps) area({at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)});
            }
    }

    // Sixteen points: rows of a tensor product. The colours belong to its corners 00, 03, 33 and 30.
    void patch(const std::array<RealPoint, 16>& points, const std::array<std::vector<double>, 4>& colors) const {
        constexpr int steps = 12;
        const auto weights = [](double t) {
            const double u = 1 - t;
            return std::array{u * u * u, 3 * u * u * t, 3 * u * t * t, t * t * t};
        };
        const auto at = [&](int i, int j) {
            const double u = double(i) / steps, v = double(j) / steps;
            const auto rows = weights(u), columns = weights(v);
            Vertex vertex;
            for (size_t row = 0; row < 4; ++row)
                for (size_t column = 0; column < 4; ++column) {
                    vertex.at.x += rows[row] * columns[column] * points[row * 4 + column].x;
                    vertex.at.y += rows[row] * columns[column] * points[row * 4 + column].y;
                }
            for (size_t part = 0; part < colors[0].size(); ++part)
                vertex.color.push_back((1 - u) * ((1 - v) * colors[0][part] + v * colors[1][part]) +
                                       u * ((1 - v) * colors[3][part] + v * colors[2][part]));
            return vertex;
        };
        for (int i = 0; i < steps; ++i)
            for (int j = 0; j < steps; ++j)
                area({at(i, j), at(i + 1, j), at(i + 1, j + 1), at(i, j + 1)});
    }

private:
    static Vertex mix(std::array<const Vertex*, 3> corners, std::array<double, 3> weights) {
        const double total = weights[0] + weights[1] + weights[2];
        Vertex result;
        result.color.resize(corners[0]->color.size());
        for (size_t i = 0; i < 3; ++i) {
            const double part = weights[i] / total;
            result.at = {result.at.x + corners[i]->at.x * part, result.at.y + corners[i]->at.y * part};
            for (size_t j = 0; j < result.color.size(); ++j)
                result.color[j] += corners[i]->color[j] * part;
        }
        return result;
    }
    void area(const std::vector<Vertex>& corners) const {
        Outline path;
        std::vector<double> color(corners[0].color.size());
        for (const Vertex& corner : corners) {
            path.lineTo(corner.at);
            for (size_t i = 0; i < color.size(); ++i)
                color[i] += corner.color[i] / double(corners.size());
        }
        path.close();
        fill(path, space.color(function(color)));
    }

    ColorSpace space;
    Function function;
    const FillArea& fill;
};

void paintTriangles(MeshData& data, const MeshPainter& painter) {
    std::array<Vertex, 3> last;
    while (!data.atEnd()) {
        int flag = data.flag();
        const auto read = [&] {
            Vertex vertex{data.place(), data.color()};
            data.endVertex();
            return vertex;
        };
        if (flag == 0 || last[2].color.empty()) {
            last[0] = read();
            for (size_t i = 1; i < 3; ++i) {
                data.flag();
                last[i] = read();
            }
        } else {
            if (flag == 1) last[0] = last[1];
            last[1] = last[2];
            last[2] = read();
        }
        if (data.isBroken()) return;
        painter.triangle(last[0], last[1], last[2]);
    }
}

void paintLattice(MeshData& data, size_t inRow, const MeshPainter& painter) {
    std::vector<Vertex> before, row;
    while (!data.atEnd()) {
        row.push_back({data.place(), data.color()});
        data.endVertex();
        if (data.isBroken()) return;
        if (row.size() < inRow) continue;
        for (size_t i = 0; !before.empty() && i + 1 < inRow; ++i) {
            painter.triangle(before[i], before[i + 1], row[i]);
            painter.triangle(before[i + 1], row[i], row[i + 1]);
        }
        before = std::exchange(row, {});
    }
}

// Where the points lie in rows of four: around the edge, then the inner ones.
constexpr size_t order[] = {0, 1, 2, 3, 7, 11, 15, 14, 13, 12, 8, 4, 5, 6, 10, 9};

// Coons patches have no inner points of their own.
void addInnerPoints(std::array<RealPoint, 16>& p) {
    struct Inner {
        size_t at, corner, besideA, besideB, farA, farB, acrossA, acrossB, opposite;
    };
    constexpr Inner inner[] = {{5, 0, 1, 4, 3, 12, 13, 7, 15},
                               {6, 3, 2, 7, 0, 15, 14, 4, 12},
                               {9, 12, 8, 13, 0, 15, 1, 11, 3},
                               {10, 15, 11, 14, 12, 3, 2, 8, 0}};
    const auto part = [&](const Inner& i, double RealPoint::*side) {
        return (-4 * p[i.corner].*side + 6 * (p[i.besideA].*side + p[i.besideB].*side) -
                2 * (p[i.farA].*side + p[i.farB].*side) + 3 * (p[i.acrossA].*side + p[i.acrossB].*side) -
                p[i.opposite].*side) /
               9;
    };
    for (const Inner& each : inner)
        p[each.at] = {part(each, &RealPoint::x), part(each, &RealPoint::y)};
}

void paintPatches(MeshData& data, bool isTensor, const MeshPainter& painter) {
    const size_t count = isTensor ? 16 : 12;
    std::array<RealPoint, 16> around; // in the order of the data
    std::array<std::vector<double>, 4> colors;
    while (!data.atEnd()) {
        const size_t flag = size_t(data.flag());
        size_t firstPoint = 0, firstColor = 0;
        if (flag && !colors[0].empty()) { // shares a side with the one before
            const auto old = around;
            const auto oldColors = colors;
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
        painter.patch(points, colors);
    }
}
} // namespace

void shadeMesh(const Value& shading, const FillArea& fill) {
    MeshData data(shading);
    const MeshPainter painter(shading, fill);
    const int type = int(shading["ShadingType"].numberOr(0));
    const double inRow = shading["VerticesPerRow"].numberOr(0);
    if (type == 4) paintTriangles(data, painter);
    if (type == 5 && inRow >= 2 && inRow < 1 << 20) paintLattice(data, size_t(inRow), painter);
    if (type == 6 || type == 7) paintPatches(data, type == 7, painter);
}
