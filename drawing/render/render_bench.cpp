// Benchmark: ten thousand shapes, gradients and transparent shapes. For comparison librsvg draws the same picture from
// SVG, without the time for parsing.
#include <benchmark/benchmark.h>

#include <dlfcn.h>

#include <string>

#include <fmt/format.h>

#include "drawing/render/test_sheet.h"
#include "platform/graphics/gdi.h"

namespace {
// Measures how long the document takes to paint three kinds of drawings and how long librsvg takes
// for equal ones. Each drawing is a type with two static functions, one that puts shapes on a
// sheet and one that writes them as SVG. Two templates take such a type and time its painting into
// 1000 x 1000 pixels, with the preparation kept outside the measured loop. The two functions must
// be changed together, or the comparison loses its meaning.
constexpr int columns = 100, rows = 100, side = 10, pixels = 1000; // each shape is 10 x 10 pixels
// The distance between neighbouring shapes. It corresponds to 10 pixels, so one pixel is 200
// units.
constexpr int step = 2000;                                         // in document units

// The unsigned product wraps around, and its upper 24 bits become the colour. Neighbours thus get
// very different colours, yet both programs and each run get the same: 0 gives black, 1 gives
// 0x9E3779.
uint32_t colorOf(int i) { return uint32_t(i * 2654435761U >> 8) & 0xFFFFFF; }
// Red is in the lowest byte, as in a COLORREF, so 0x9E3779 becomes rgb(121,55,158).
std::string css(uint32_t rgb) { return fmt::format("rgb({},{},{})", GetRValue(rgb), GetGValue(rgb), GetBValue(rgb)); }

// Creates the same drawing for both programs.
struct Shapes {
    static void put(const TestSheet& sheet, POINT origin) {
        tagVNXPENSTYLEDATA thick;
        // 2000 / 10 * 2 = 400 units are two pixels, the same as the stroke width in the SVG.
        thick.width = step / side * 2;
        thick.join = tagVNXPENSTYLEDATA::round;
        // Pens are made once and used in turn with the three kinds of shapes. The value -1 means
        // no outline, like the SVG's last entry.
        const int32_t pens[] = {thinPen, sheet.pen(thick), -1};
        for (int i = 0; i < columns * rows; ++i) {
            // Shapes fill the rows from the left: number 205 is in column 5 of row 2, 10,000 units
            // right and 4,000 down. Four fifths of the step are drawn, 8 of 10 pixels, so
            // neighbours don't overlap.
            const int x = origin.x + i % columns * step, y = origin.y + i / columns * step, size = step * 4 / 5;
            const TestSheet::Look look = {sheet.solid(colorOf(i)), pens[i % 3]};
            if (i % 3 == 0)
                sheet.rectangle({x, y, x + size, y + size}, look);
            else if (i % 3 == 1)
                sheet.ellipse({x, y, x + size, y + size}, look);
            else
                sheet.curve(TestSheet::line({{x, y + size}, {x + size / 2, y}, {x + size, y + size}}, true), look);
        }
    }
    static std::string svg() {
        std::string text;
        const char* const pens[] = {"stroke='black' stroke-width='0.5'",
                                    "stroke='black' stroke-width='2' stroke-linejoin='round'", "stroke='none'"};
        for (int i = 0; i < columns * rows; ++i) {
            // The same places as above but in pixels and without an origin, since the SVG starts
            // at zero.
            const int x = i % columns * side, y = i / columns * side, size = side * 4 / 5;
            const std::string look = fmt::format("fill='{}' {}", css(colorOf(i)), pens[i % 3]);
            if (i % 3 == 0)
                text += fmt::format("<rect x='{}' y='{}' width='{}' height='{}' {}/>", x, y, size, size, look);
            else if (i % 3 == 1)
                text += fmt::format("<circle cx='{}' cy='{}' r='{}' {}/>", x + size / 2, y + size / 2, size / 2, look);
            else
                text += fmt::format("<path d='M{} {} L{} {} L{} {} Z' {}/>", x, y + size, x + size / 2, y, x + size,
                                    y + size, look);
        }
        return text;
    }
};

struct Gradients {
    // Twenty in a row are 50 pixels apart and 40 wide, which makes 400 circles.
    static constexpr int inRow = 20, distance = pixels / inRow, size = distance * 4 / 5;
    static void put(const TestSheet& sheet, POINT origin) {
        constexpr int unit = step / side;
        // One fill is shared by the circles, just as the SVG defines its gradient once. Red is
        // 0xFF and blue 0xFF0000 because red is the lowest byte.
        const int32_t fill = sheet.gradient({tagVNXFILLSTYLEDATA::linear, {{{0, 0xFF, 0}, 0}, {{0, 0xFF0000, 0}, 1}}});
        for (int i = 0; i < inRow * inRow; ++i) {
            const int x = origin.x + i % inRow * distance * unit, y = origin.y + i / inRow * distance * unit;
            sheet.ellipse({x, y, x + size * unit, y + size * unit}, {fill});
        }
    }
    static std::string svg() {
        std::string text = "<defs><linearGradient id='g'><stop stop-color='red'/><stop offset='1' stop-color='blue'/>"
                           "</linearGradient></defs>";
        for (int i = 0; i < inRow * inRow; ++i)
            text += fmt::format("<circle cx='{}' cy='{}' r='{}' fill='url(#g)'/>", i % inRow * distance + size / 2,
                                i / inRow * distance + size / 2, size / 2);
        return text;
    }
};

struct Translucent {
    // Each rectangle is 500 pixels wide and starts 10 after the last. Between 490 and 500 all
    // fifty lie over each other, so much of the work is blending.
    static constexpr int count = 50, shift = pixels / 2 / count;
    static void put(const TestSheet& sheet, POINT origin) {
        constexpr int unit = step / side;
        for (int i = 0; i < count; ++i) {
            const int x = origin.x + i * shift * unit;
            sheet.rectangle({x, origin.y, x + pixels / 2 * unit, origin.y + pixels * unit},
                            {sheet.solid(colorOf(i)), -1, -1, halfTransparency});
        }
    }
    static std::string svg() {
        std::string text;
        for (int i = 0; i < count; ++i)
            text += fmt::format("<rect x='{}' width='{}' height='{}' fill='{}' opacity='0.5'/>", i * shift, pixels / 2,
                                pixels, css(colorOf(i)));
        return text;
    }
};

template <typename Drawing, int quality>
void painted(benchmark::State& state) {
    const TestSheet sheet;
    const RECT* page = sheet.data().GetPageRect();
    // The area is 200,000 units on each side and is painted on 1000 pixels, which gives the 200
    // units per pixel that the drawings count on.
    const RECT source = {page->left, page->top, page->left + columns * step, page->top + rows * step};
    Drawing::put(sheet, {source.left, source.top});
    const RECT target = {0, 0, pixels, pixels};
    const HBITMAP bitmap = bitmapFromPixels(createPixels({pixels, pixels, 32, true}));
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    // The request keeps the address of the background colour, which therefore has to outlive the
    // loop.
    const DrawRequest request = {.source = source, .device = {.quality = quality}, .background = &white};
    for (auto _ : state)
        if (sheet.document->DrawPageToBitmaps(bitmap, nullptr, target, request) != S_OK)
            state.SkipWithError("nothing was painted");
    DeleteObject(bitmap);
}

template <typename Function>
Function* find(void* library, const char* name) {
    // Returns null for a library that couldn't be opened too, so the caller can check the
    // functions alone.
    return library ? reinterpret_cast<Function*>(dlsym(library, name)) : nullptr;
}

template <typename Drawing>
void rival(benchmark::State& state) {
    // Passed to librsvg by address, so it must keep the layout of its rectangle: four doubles in
    // this order.
    struct Area {
        double x = 0, y = 0, width = pixels, height = pixels;
    } area;
    // The libraries are opened while running, so the benchmark can be built and started without
    // them. The comparison is then skipped with a message.
    void* const cairo = dlopen("libcairo.so.2", RTLD_NOW | RTLD_GLOBAL);
    void* const rsvg = dlopen("librsvg-2.so.2", RTLD_NOW);
    const auto newSurface = find<void*(int, int, int)>(cairo, "cairo_image_surface_create");
    const auto newCairo = find<void*(void*)>(cairo, "cairo_create");
    const auto paint = find<void(void*)>(cairo, "cairo_paint");
    const auto setColor = find<void(void*, double, double, double)>(cairo, "cairo_set_source_rgb");
    const auto read = find<void*(const uint8_t*, size_t, void**)>(rsvg, "rsvg_handle_new_from_data");
    const auto render = find<int(void*, void*, const Area*, void**)>(rsvg, "rsvg_handle_render_document");
    if (!newSurface || !newCairo || !paint || !setColor || !read || !render)
        return state.SkipWithError("librsvg isn't there");
    const std::string text = fmt::format("<svg xmlns='http://www.w3.org/2000/svg' width='{0}' height='{0}'>", pixels) +
                             Drawing::svg() + "</svg>";
    // Parsing happens once, before the timed loop, and the handle is drawn again in each round.
    void* const handle = read(reinterpret_cast<const uint8_t*>(text.data()), text.size(), nullptr);
    constexpr int argb = 0;
    void* const target = newCairo(newSurface(argb, pixels, pixels));
    for (auto _ : state) {
        // The surface is reused, so it is painted white first. Otherwise translucent shapes would
        // pile up on the last round's picture. The other side also paints a white background in
        // each round.
        setColor(target, 1, 1, 1);
        paint(target);
        if (!render(handle, target, &area, nullptr)) state.SkipWithError("librsvg failed");
    }
}

void add(const char* name, void (*run)(benchmark::State&)) {
    // Real time is the wall clock, which also counts work done on other threads.
    benchmark::RegisterBenchmark(name, run)->Unit(benchmark::kMillisecond)->UseRealTime();
}
// Initializing this constant registers the benchmarks before main runs. Each comparison is
// registered right after the drawing it belongs to, so the results can be read in pairs.
const bool areAdded = [] {
    add("10,000 shapes, limit 1.0", painted<Shapes, DrawDevice::normal>);
    add("10,000 shapes with smooth edges, limit 1.0", painted<Shapes, DrawDevice::smooth>);
    add("the same in librsvg", rival<Shapes>);
    add("400 smooth gradients, limit 8.0", painted<Gradients, DrawDevice::smooth>);
    add("the same in librsvg", rival<Gradients>);
    add("50 smooth translucent shapes, limit 1.0", painted<Translucent, DrawDevice::smooth>);
    add("the same in librsvg", rival<Translucent>);
    return true;
}();
} // namespace
