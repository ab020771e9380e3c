// 6,000 letters whose pictures are cached, on a full-HD bitmap; and the same letters with cairo.
#include <benchmark/benchmark.h>
#include <cairo.h>

#include "platform/graphics/gdi.h"
#include "platform/graphics/text.h"

namespace {
constexpr const char* line = "The quick brown fox jumps over the lazy dog 0123456789 times"; // 60 letters
// 100 lines in steps of 10 pixels begin at y = 0 to 990, within the height of the bitmap.
constexpr int width = 1920, height = 1080, lines = 100;

// The context and bitmap are created before the loop over `state`, so only the calls of TextOut()
// are timed.
void ownLetters(benchmark::State& state) {
    const HDC dc = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = CreateCompatibleBitmap(dc, width, height);
    SelectObject(dc, bitmap);
    // Only the letters are drawn, without a filled background, as cairo does it.
    SetBkMode(dc, TRANSPARENT);
    for (auto _ : state)
        for (int i = 0; i < lines; ++i)
            TextOut(dc, 10 + i % 3 * 400, i * 10, line);
    DeleteDC(dc);
    DeleteObject(bitmap);
}

void cairoLetters(benchmark::State& state) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    cairo_t* context = cairo_create(surface);
    cairo_select_font_face(context, "Inter", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(context, 12);
    for (auto _ : state)
        for (int i = 0; i < lines; ++i) {
            // Cairo places text by its baseline but TextOut() by its top edge by default, hence
            // the additional 12 pixels. The lines begin at x = 10, 410 and 810 in turn.
            cairo_move_to(context, 10 + i % 3 * 400, i * 10 + 12);
            cairo_show_text(context, line);
        }
    cairo_surface_flush(surface);
    cairo_destroy(context);
    cairo_surface_destroy(surface);
}

// Measuring draws nothing, so no bitmap is selected.
void ownWidths(benchmark::State& state) {
    const HDC dc = CreateCompatibleDC(nullptr);
    SIZE size;
    for (auto _ : state)
        for (int i = 0; i < lines; ++i)
            GetTextExtentPoint(dc, line, &size);
    DeleteDC(dc);
}

// One iteration handles all 100 lines, so each time is for 6,000 letters, not for one line.
BENCHMARK(ownLetters)->Name("6,000 letters, limit 1.1")->Unit(benchmark::kMicrosecond);
BENCHMARK(cairoLetters)->Name("6,000 letters, cairo")->Unit(benchmark::kMicrosecond);
BENCHMARK(ownWidths)->Name("measured only")->Unit(benchmark::kMicrosecond);
} // namespace
