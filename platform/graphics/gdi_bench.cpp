// Full HD drawing compared with cairo and pixman, without a clip and with a star-shaped clip of many rectangles.
#include <benchmark/benchmark.h>
#include <cairo.h>
#include <cmath>
#include <pixman.h>
#include <string>

#include "platform/graphics/gdi.h"
#include "platform/graphics/target.h"
#include "platform/graphics/text.h"

namespace {

// Both sides use this size, and lineEnd() wraps its coordinates at it, so another size changes the
// amount of work behind the measured limits.
constexpr int width = 1920, height = 1080;

// Corners alternate between radius 530 and 250 around the centre (960, 540), starting at the top.
// For i = 0 this gives (960, 10), for i = 5 the inner corner (960, 790). The factor 1.7 widens the
// star to suit the screen's shape; its rightmost corner is at x = 1816, still inside the picture.
std::vector<POINT> starPoints() {
    std::vector<POINT> star;
    for (int i = 0; i < 10; ++i) {
        double angle = i * M_PI / 5, radius = i % 2 ? 250 : 530;
        star.push_back({int(width / 2 + 1.7 * radius * std::sin(angle)), int(height / 2 - radius * std::cos(angle))});
    }
    return star;
}

// The drawing target and a source picture for copies, each selected into its own memory context.
// The member initializers create all four objects before the constructor's body selects them.
struct Own {
    HDC dc = CreateCompatibleDC(nullptr), source = CreateCompatibleDC(nullptr);
    HBITMAP target = CreateCompatibleBitmap(nullptr, width, height),
            picture = CreateCompatibleBitmap(nullptr, width, height);
    explicit Own(bool clipped) {
        SelectObject(dc, target);
        SelectObject(source, picture);
        // Both bitmaps are written before the timing starts, for the same reason as on cairo's
        // side.
        PatBlt(dc, 0, 0, width, height, WHITENESS);
        PatBlt(source, 0, 0, width, height, WHITENESS);
        // No variable keeps this brush. It stays selected, and the destructor gets it back with
        // CurrentBrush().
        SelectObject(dc, CreateSolidBrush(RGB(10, 20, 30)));
        if (!clipped) return;
        HRGN region = CreatePolygonRgn(starPoints(), WINDING);
        SelectClipRgn(dc, region);
        // The context keeps its own copy of the clip, as usual in GDI, so the region's handle
        // isn't needed any longer.
        DeleteObject(region);
    }
    ~Own() {
        // The brush can be asked for only while the context exists. The bitmaps are deleted after
        // the contexts, because GDI doesn't let go of a bitmap that is still selected.
        DeleteObject(CurrentBrush(dc));
        DeleteDC(dc);
        DeleteDC(source);
        DeleteObject(target);
        DeleteObject(picture);
    }
};

// The same pair of target and picture for cairo. RGB24 takes 32 bits per pixel with an unused
// byte, so both sides move equally many bytes.
struct Cairo {
    cairo_surface_t* target = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    cairo_surface_t* picture = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    cairo_t* context = cairo_create(target);
    explicit Cairo(bool clipped) {
        // Written once, since reading memory that was never written is unrealistically fast.
        for (auto* surface : {target, picture}) {
            // Counts on rows without padding, which holds for 4-byte pixels: 4 * 1920 * 1080 =
            // 8,294,400 bytes. Cairo must be told about pixels written behind its back, hence the
            // call that follows.
            std::fill_n(cairo_image_surface_get_data(surface), 4 * width * height, uint8_t(0xFF));
            cairo_surface_mark_dirty(surface);
        }
        // Edges then cover whole pixels, without blended ones, for shapes and for the clip alike.
        cairo_set_antialias(context, CAIRO_ANTIALIAS_NONE);
        cairo_set_source_rgb(context, 0.1, 0.2, 0.3);
        if (!clipped) return;
        // Without a current point, the first cairo_line_to() acts as a move. cairo_clip() closes
        // the star and also clears the path, so nothing of it is left for the benchmarks.
        for (POINT point : starPoints())
            cairo_line_to(context, point.x, point.y);
        cairo_clip(context);
    }
    ~Cairo() {
        cairo_destroy(context);
        cairo_surface_destroy(target);
        cairo_surface_destroy(picture);
    }
};

template <typename Side>
using Work = void (*)(Side&);

// The side is built before the loop and destroyed after it, so neither is timed. It lives through
// all iterations of one run, so the work must leave a state in which it can be repeated with the
// same cost.
template <typename Side>
void run(benchmark::State& state, Work<Side> work, bool clipped) {
    Side side(clipped);
    for (auto _ : state)
        work(side);
}

// Scattered but repeatable points, equal for both sides: i = 0 gives (0, 0) and i = 1 gives (239,
// 1049). The largest i used is 1000, whose product 104,729,000 still fits an int.
POINT lineEnd(int i) { return {i * 7919 % width, i * 104729 % height}; }

void ownFill(Own& own) { PatBlt(own.dc, 0, 0, width, height, PATCOPY); }
void cairoFill(Cairo& cairo) { cairo_paint(cairo.context); }

// XOR makes every line read the target as well as write it. The old pen is selected again before
// the new one is deleted, since a selected pen must not be deleted.
void ownLines(Own& own, int penWidth) {
    HPEN pen = CreatePen(PS_SOLID, penWidth, RGB(200, 100, 50)), old = SelectObject(own.dc, pen);
    SetROP2(own.dc, R2_XORPEN);
    for (int i = 0; i < 1000; ++i) {
        POINT from = lineEnd(i), to = lineEnd(i + 1);
        MoveToEx(own.dc, from.x, from.y);
        LineTo(own.dc, to.x, to.y);
    }
    SetROP2(own.dc, R2_COPYPEN);
    SelectObject(own.dc, old);
    DeleteObject(pen);
}
// The difference operator is cairo's nearest match for XOR, as it also has to read the target.
void cairoLines(Cairo& cairo, int penWidth) {
    cairo_set_operator(cairo.context, CAIRO_OPERATOR_DIFFERENCE);
    cairo_set_line_width(cairo.context, penWidth);
    // Each line is stroked by itself. In one common path, crossings would be painted once instead
    // of twice, and cairo would do a different kind of work.
    for (int i = 0; i < 1000; ++i) {
        POINT from = lineEnd(i), to = lineEnd(i + 1);
        cairo_move_to(cairo.context, from.x, from.y);
        cairo_line_to(cairo.context, to.x, to.y);
        cairo_stroke(cairo.context);
    }
    cairo_set_operator(cairo.context, CAIRO_OPERATOR_OVER);
}
void ownThinLines(Own& own) { ownLines(own, 1); }
void cairoThinLines(Cairo& cairo) { cairoLines(cairo, 1); }
void ownWideLines(Own& own) { ownLines(own, 5); }
void cairoWideLines(Cairo& cairo) { cairoLines(cairo, 5); }

void ownEllipses(Own& own) {
    // Without a pen only the inside is drawn, which is what cairo_fill() does.
    HPEN old = SelectObject(own.dc, GetStockPen(StockPen::Null));
    for (int i = 0; i < 100; ++i) {
        POINT at = lineEnd(i);
        Ellipse(own.dc, at.x - 200, at.y - 150, at.x + 200, at.y + 150);
    }
    SelectObject(own.dc, old);
}
void cairoEllipses(Cairo& cairo) {
    for (int i = 0; i < 100; ++i) {
        POINT at = lineEnd(i);
        cairo_save(cairo.context);
        cairo_translate(cairo.context, at.x, at.y);
        cairo_scale(cairo.context, 200, 150);
        // A unit circle, scaled by 200 and 150, becomes the same ellipse of 400 x 300 pixels as on
        // the other side. The path isn't part of the saved state and keeps its device coordinates,
        // so it survives the restore and is filled afterwards.
        cairo_arc(cairo.context, 0, 0, 1, 0, 2 * M_PI);
        cairo_restore(cairo.context);
        cairo_fill(cairo.context);
    }
}

// These are 102 characters, so 60 lines make 6,120, the "6,000 letters" of the benchmark names.
const std::string letters =
    "Photographs and drawings are browsed, viewed, edited and converted; here are one hundred letters of it";

void ownLetters(Own& own) {
    // Keeps TextOut from filling a box behind the text, since cairo draws the glyphs alone. The
    // last line starts at y = 18 * 59 = 1062, just inside the picture.
    SetBkMode(own.dc, TRANSPARENT);
    for (int line = 0; line < 60; ++line)
        TextOut(own.dc, 20, 18 * line, letters);
}
void cairoLetters(Cairo& cairo) {
    cairo_set_source_rgb(cairo.context, 0, 0, 0);
    cairo_select_font_face(cairo.context, "Inter", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(cairo.context, 12);
    for (int line = 0; line < 60; ++line) {
        // Cairo places text by its baseline and TextOut by its top, so the font size of 12 is
        // added.
        cairo_move_to(cairo.context, 20, 18 * line + 12);
        cairo_show_text(cairo.context, letters.c_str());
    }
}

void ownCopy(Own& own) { BitBlt(own.dc, 0, 0, width, height, own.source, 0, 0, SRCCOPY); }
void ownStretch(Own& own) { StretchBlt(own.dc, 0, 0, width, height, own.source, 0, 0, width / 2, height / 2, SRCCOPY); }
// The source is set after scaling, so the picture is scaled too: at 2, its upper left quarter
// fills the target, as in ownStretch(). The filter belongs to the pattern that was just set and
// has to follow it. Restoring the state also brings back the plain source colour.
void cairoCopyScaled(Cairo& cairo, double scale) {
    cairo_save(cairo.context);
    cairo_scale(cairo.context, scale, scale);
    cairo_set_source_surface(cairo.context, cairo.picture, 0, 0);
    cairo_pattern_set_filter(cairo_get_source(cairo.context), CAIRO_FILTER_NEAREST);
    cairo_paint(cairo.context);
    cairo_restore(cairo.context);
}
void cairoCopy(Cairo& cairo) { cairoCopyScaled(cairo, 1); }
void cairoStretch(Cairo& cairo) { cairoCopyScaled(cairo, 2); }

// One row of the comparison: the same work for both sides. The limits are text because they become
// part of a benchmark's name.
struct Pair {
    std::string name;
    Work<Own> own;
    Work<Cairo> cairo;
    const char* limits[2]; // relative to cairo's time, without and with the star-shaped clip
};
const Pair pairs[] = {{"fill", ownFill, cairoFill, {"1.3", "1.3"}},
                      {"1,000 inverting lines", ownThinLines, cairoThinLines, {"0.05", "0.2"}},
                      {"1,000 wide ones", ownWideLines, cairoWideLines, {"0.17", "0.2"}},
                      {"100 ellipses", ownEllipses, cairoEllipses, {"0.85", "0.65"}},
                      {"6,000 letters", ownLetters, cairoLetters, {"1.1", "0.6"}},
                      {"block copy", ownCopy, cairoCopy, {"1.3", "1.3"}},
                      {"stretched copy", ownStretch, cairoStretch, {"1.0", "0.8"}}};

// Initializing this constant registers the benchmarks before main() runs. It has to stand below
// the table of pairs and the letters, since globals of one source file are initialized in order.
[[maybe_unused]] const bool registered = [] {
    for (const Pair& pair : pairs)
        for (bool clipped : {false, true}) {
            const std::string name = pair.name + (clipped ? " in a star, " : ", ");
            // The flag serves as index, 0 without and 1 with the clip. The first pair gives "fill,
            // limit 1.3" and "fill, cairo", then "fill in a star, limit 1.3" and "fill in a star,
            // cairo".
            benchmark::RegisterBenchmark((name + "limit " + pair.limits[clipped]).c_str(), run<Own>, pair.own, clipped)
                ->Unit(benchmark::kMicrosecond);
            benchmark::RegisterBenchmark((name + "cairo").c_str(), run<Cairo>, pair.cairo, clipped)
                ->Unit(benchmark::kMicrosecond);
        }
    return true;
}();

// Copies pictures of 24 bits to 32-bit memory, as all photographs are drawn.
void ownPicture(benchmark::State& state) {
    Own own(false);
    Pixels pixels = createPixels({width, height, 24});
    std::fill_n(pixels->bits, pixels->byteCount(), uint8_t(0xFF));
    HBITMAP bitmap = bitmapFromPixels(pixels);
    // Takes the place of the white 32-bit picture, so that the copy has to convert from 24 bits.
    SelectObject(own.source, bitmap);
    for (auto _ : state)
        BitBlt(own.dc, 0, 0, width, height, own.source, 0, 0, SRCCOPY);
    DeleteObject(bitmap);
}
// Copies a back buffer into a window.
void ownPresent(benchmark::State& state) {
    Own own(false);
    // The window is plain memory here, so no window system takes part in the timing.
    HDC window = createContextOn(createPixels({width, height, 32, true}), {});
    for (auto _ : state)
        BitBlt(window, 0, 0, width, height, own.source, 0, 0, SRCCOPY);
    DeleteDC(window);
}
void ownBlend(benchmark::State& state) {
    Own own(false);
    for (auto _ : state)
        AlphaBlend(own.dc, 0, 0, width, height, own.source, 0, 0, width, height, 200);
}
void pixmanBlend(benchmark::State& state) {
    auto* source = pixman_image_create_bits(PIXMAN_a8r8g8b8, width, height, nullptr, 0);
    auto* target = pixman_image_create_bits(PIXMAN_a8r8g8b8, width, height, nullptr, 0);
    // Pixman's colours have 16 bits per channel. 257 is 65535 / 255, so 200 * 257 = 51400 is
    // exactly the opacity 200 of 255 that ownBlend() uses. As a mask, only the alpha counts.
    const pixman_color_t opacity{0, 0, 0, 200 * 257};
    auto* mask = pixman_image_create_solid_fill(&opacity);
    std::fill_n(pixman_image_get_data(source), width * height, 0xFFFFFFFF);
    for (auto _ : state)
        pixman_image_composite32(PIXMAN_OP_OVER, source, mask, target, 0, 0, 0, 0, 0, 0, width, height);
    for (auto* image : {source, target, mask})
        pixman_image_unref(image);
}
void pixmanPicture(benchmark::State& state) {
    auto* source = pixman_image_create_bits(PIXMAN_r8g8b8, width, height, nullptr, 0);
    // The data is filled in 32-bit words. A row has 3 * 1920 = 5760 bytes, a multiple of 4, so
    // there is no padding and 1,555,200 words cover the picture.
    std::fill_n(pixman_image_get_data(source), 3 * width * height / 4, 0xFFFFFFFF);
    auto* target = pixman_image_create_bits(PIXMAN_x8r8g8b8, width, height, nullptr, 0);
    for (auto _ : state)
        pixman_image_composite32(PIXMAN_OP_SRC, source, nullptr, target, 0, 0, 0, 0, 0, 0, width, height);
    pixman_image_unref(source);
    pixman_image_unref(target);
}
// Measuring text: layouts do it far more often than drawing.
void measure(benchmark::State& state) {
    Own own(false);
    SIZE size;
    // The same 60 lines as in ownLetters(), so the two times can be set against each other.
    for (auto _ : state)
        for (int line = 0; line < 60; ++line)
            GetTextExtentPoint(own.dc, letters, &size);
}
BENCHMARK(measure)->Name("6,000 letters, only measured")->Unit(benchmark::kMicrosecond);
BENCHMARK(ownPicture)->Name("photograph to the screen, limit 1.0")->Unit(benchmark::kMicrosecond);
BENCHMARK(ownPresent)->Name("32 bits to 32 bits")->Unit(benchmark::kMicrosecond);
BENCHMARK(ownBlend)->Name("blend, limit 1.3")->Unit(benchmark::kMicrosecond);
BENCHMARK(pixmanBlend)->Name("blend, pixman")->Unit(benchmark::kMicrosecond);
BENCHMARK(pixmanPicture)->Name("photograph to the screen, pixman")->Unit(benchmark::kMicrosecond);

} // namespace
