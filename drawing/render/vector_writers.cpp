#include "drawing/render/vector_writers.h"

#include <algorithm>

#include <fmt/format.h>

#include "drawing/geometry/flatten.h"
#include "platform/base/numbers.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/shape_listener.h"

namespace {
constexpr double unitsPerInch = 25400;

// Paints the page on a context that hands over its shapes. A pixel of it is so many document units.
constexpr double unitsPerPixel = 10;
void listen(VectorPage& page, ShapeListener listener) {
    const auto length = [](double from, double to) {
        return std::max(cutHalf(std::abs(to - from) / unitsPerPixel), 1);
    };
    const SIZE size = {length(page.source.left, page.source.right), length(page.source.top, page.source.bottom)};
    const HDC dc = CreateListeningDC(size, std::move(listener));
    PagePlace place;
    place.zoom = 1 / unitsPerPixel;
    place.documentOrigin = {std::min(page.source.left, page.source.right),
                            std::min(page.source.top, page.source.bottom)};
    paintPage(page.pass, dc, place, {0, 0, size.cx, size.cy});
    DeleteDC(dc);
}

double pixels(int32_t fixed) { return double(fixed) / fixedOne; }

// ---- PostScript -----------------------------------------------------------------------------------------------------

std::string colorOf(COLORREF color) {
    return fmt::format("{:.3g} {:.3g} {:.3g} setrgbcolor\n", GetRValue(color) / 255.0, GetGValue(color) / 255.0,
                       GetBValue(color) / 255.0);
}

void addPath(std::string& out, const Contours& outline) {
    out += "newpath";
    for (const Contour& contour : outline) {
        const char* operation = "moveto";
        for (const FixedPoint point : contour.points) {
            out += fmt::format("\n{:.1f} {:.1f} {}", pixels(point.x), pixels(point.y), operation);
            operation = "lineto";
        }
        if (contour.closed) out += " closepath";
    }
    out += '\n';
}

void addStroke(std::string& out, const HeardShape::Line& line) {
    const int cap = line.style & PS_ENDCAP_FLAT ? 0 : line.style & PS_ENDCAP_SQUARE ? 2 : 1;
    const int join = line.style & PS_JOIN_MITER ? 0 : line.style & PS_JOIN_BEVEL ? 2 : 1;
    out += colorOf(line.color) + fmt::format("{:.2f} setlinewidth {} setlinecap {} setlinejoin {:.2f} setmiterlimit\n[",
                                             line.width, cap, join, std::max(line.miterLimit, 1.0f));
    for (const double dash : line.dashes)
        out += fmt::format(" {:.2f}", dash);
    out += " ] 0 setdash stroke\n";
}

void addShape(std::string& out, const HeardShape& shape) {
    addPath(out, shape.outline);
    if (shape.inside) {
        if (shape.line) out += "gsave ";
        out += colorOf(*shape.inside) + (shape.winding ? "fill\n" : "eofill\n");
        if (shape.line) out += "grestore\n";
    }
    if (shape.line) addStroke(out, *shape.line);
}

void addPicture(std::string& out, const HeardPicture& picture) {
    const PixelMemory& from = *picture.pixels;
    out += fmt::format("gsave {} {} translate {} {} scale\n{} {} 8 [{} 0 0 {} 0 0]\n"
                       "{{currentfile {} string readhexstring pop}} false 3 colorimage\n",
                       picture.place.left, picture.place.top, picture.place.width(), picture.place.height(), from.width,
                       from.height, from.width, from.height, from.width * 3);
    for (int y = 0; y < from.height; ++y) {
        const uint8_t* pixel = from.row(y);
        for (int x = 0; x < from.width; ++x, pixel += 4) {
            const auto overWhite = [&](int i) { return (pixel[i] * pixel[3] + 255 * (255 - pixel[3])) / 255; };
            out +=
                fmt::format("{:02x}{:02x}{:02x}{}", overWhite(2), overWhite(1), overWhite(0), x % 12 == 11 ? "\n" : "");
        }
        out += '\n';
    }
    out += "grestore\n";
}

// ---- outlines only --------------------------------------------------------------------------------------------------

// Calls with the lines of all shapes, in document units from the lower left corner.
template <typename Write>
void eachLine(VectorPage& page, Write write) {
    page.pass.state = DrawDevice();
    page.pass.state.quality = DrawDevice::onlyOutlines;
    const double height = std::abs(double(page.source.bottom) - page.source.top);
    listen(page, {.shape = [&](HeardShape&& shape) {
               for (const Contour& contour : shape.outline) {
                   std::vector<DPOINT> line;
                   for (const FixedPoint point : contour.points)
                       line.push_back({pixels(point.x) * unitsPerPixel, height - pixels(point.y) * unitsPerPixel});
                   if (contour.closed && !line.empty()) line.push_back(line.front());
                   if (line.size() > 1) write(line);
               }
           }});
}
} // namespace

std::string toPostScript(VectorPage page) {
    constexpr double pointsPerInch = 72;
    const double width = std::abs(double(page.source.right) - page.source.left) / unitsPerInch * pointsPerInch;
    const double height = std::abs(double(page.source.bottom) - page.source.top) / unitsPerInch * pointsPerInch;
    const double scale = pointsPerInch / unitsPerInch * unitsPerPixel;
    std::string out =
        fmt::format("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 {} {}\n%%HiResBoundingBox: 0 0 {:.3f} "
                    "{:.3f}\n%%LanguageLevel: 2\n%%EndComments\ngsave 0 {:.3f} translate {:.6f} -{:.6f} scale\n",
                    int(std::ceil(width)), int(std::ceil(height)), width, height, height, scale, scale);
    page.pass.state = DrawDevice();
    page.pass.state.output = DrawDevice::onPrinter;
    listen(page,
           {[&](HeardShape&& shape) { addShape(out, shape); },
            [&](HeardPicture&& picture) { addPicture(out, picture); }, [&](std::string_view text) { out += text; }});
    return out + "grestore\nshowpage\n%%EOF\n";
}

std::string toPlotter(VectorPage page) {
    constexpr double unitsPerStep = unitsPerInch / 1016;
    std::string out = "IN;SP1;\n";
    eachLine(page, [&](const std::vector<DPOINT>& line) {
        const char* command = "PU";
        for (const DPOINT point : line) {
            out += fmt::format("{}{},{};", command, cutHalf(point.x / unitsPerStep), cutHalf(point.y / unitsPerStep));
            command = "PD";
        }
        out += "PU;\n";
    });
    return out + "SP0;\n";
}

std::string toExchange(VectorPage page) {
    constexpr double unitsPerMillimetre = unitsPerInch / 25.4;
    std::string out = "0\nSECTION\n2\nENTITIES\n";
    eachLine(page, [&](const std::vector<DPOINT>& line) {
        out += "0\nPOLYLINE\n8\n0\n66\n1\n70\n0\n";
        for (const DPOINT point : line)
            out += fmt::format("0\nVERTEX\n8\n0\n10\n{:.4f}\n20\n{:.4f}\n", point.x / unitsPerMillimetre,
                               point.y / unitsPerMillimetre);
        out += "0\nSEQEND\n8\n0\n";
    });
    return out + "0\nENDSEC\n0\nEOF\n";
}
