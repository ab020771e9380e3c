// Pictures of what the desktop in memory shows.
#include <cstdio>
#include <cstring>
#include <zlib.h>

#include "platform/desktop/memory_host.h"
#include "platform/graphics/bitmap.h"

namespace {

Pixels part(const PixelMemory& source, const RECT& rect) {
    RECT inside = intersection(rect, {0, 0, source.width, source.height});
    Pixels copy = createPixels({std::max<int>(inside.width(), 1), std::max<int>(inside.height(), 1), 32, true});
    for (int y = 0; y < inside.height(); ++y)
        std::memcpy(copy->row(y), source.row(inside.top + y) + ptrdiff_t(inside.left) * 4, size_t(inside.width()) * 4);
    return copy;
}

void addNumber(std::string& out, uint32_t value) {
    for (int shift = 24; shift >= 0; shift -= 8)
        out += char(value >> shift);
}

void addChunk(std::string& out, const char* kind, const std::string& data) {
    addNumber(out, uint32_t(data.size()));
    std::string body = kind + data;
    out += body;
    addNumber(out, uint32_t(crc32(0, reinterpret_cast<const Bytef*>(body.data()), uInt(body.size()))));
}

bool savePng(const PixelMemory& pixels, const std::string& path) {
    std::string rows;
    for (int y = 0; y < pixels.height; ++y) {
        rows += '\0'; // no prediction
        for (const uint8_t *p = pixels.row(y), *end = p + size_t(pixels.width) * 4; p != end; p += 4)
            rows.append({char(p[2]), char(p[1]), char(p[0])});
    }
    uLongf size = compressBound(uLong(rows.size()));
    std::string packed(size, 0);
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()),
              uLong(rows.size()), 6);
    packed.resize(size);

    std::string file = "\x89PNG\r\n\x1A\n", header;
    addNumber(header, uint32_t(pixels.width));
    addNumber(header, uint32_t(pixels.height));
    header.append({8, 2, 0, 0, 0}); // 8 bits, red, green and blue
    addChunk(file, "IHDR", header);
    addChunk(file, "IDAT", packed);
    addChunk(file, "IEND", "");
    std::FILE* out = std::fopen(path.c_str(), "wb");
    if (!out) return false;
    bool written = std::fwrite(file.data(), 1, file.size(), out) == file.size();
    return std::fclose(out) == 0 && written;
}

} // namespace

Pixels MemoryHost::picture(HWND window) {
    settle();
    const Surface* found = surface(window);
    if (!found || !found->shown) return nullptr;
    RECT top, place;
    GetWindowRect(GetTopLevel(window), &top);
    GetWindowRect(window, &place);
    return part(*found->shown,
                {place.left - top.left, place.top - top.top, place.right - top.left, place.bottom - top.top});
}

COLORREF MemoryHost::pixel(HWND window, POINT point) {
    settle();
    const Surface* found = surface(window);
    if (!found || !found->shown) return CLR_INVALID;
    MapWindowPoints(window, nullptr, &point, 1);
    POINT at{point.x - found->place.left, point.y - found->place.top};
    if (!RECT{0, 0, found->shown->width, found->shown->height}.contains(at)) return CLR_INVALID;
    const uint8_t* p = found->shown->row(at.y) + ptrdiff_t(at.x) * 4;
    return RGB(p[2], p[1], p[0]);
}

Pixels MemoryHost::screenPicture() {
    settle();
    Pixels all = createPixels({int(screens.screen.width()), int(screens.screen.height()), 32, true});
    for (uint64_t each : order) {
        const Surface& surface = surfaces.at(each);
        if (!surface.visible || !surface.shown || surface.state == SurfaceState::Minimized) continue;
        std::vector<RECT> shape = surface.shape;
        if (shape.empty()) shape = {{0, 0, surface.shown->width, surface.shown->height}};
        for (const RECT& box : shape) {
            RECT inside = intersection(box, {0, 0, surface.shown->width, surface.shown->height});
            int dx = surface.place.left, dy = surface.place.top;
            RECT to = intersection({inside.left + dx, inside.top + dy, inside.right + dx, inside.bottom + dy},
                                   {0, 0, all->width, all->height});
            for (int y = to.top; y < to.bottom; ++y)
                std::memcpy(all->row(y) + ptrdiff_t(to.left) * 4,
                            surface.shown->row(y - dy) + ptrdiff_t(to.left - dx) * 4, size_t(to.width()) * 4);
        }
    }
    return all;
}

std::vector<uint8_t> MemoryHost::screenPixels(const RECT& place) {
    Pixels cut = part(*screenPicture(), place);
    return {cut->bits, cut->bits + cut->byteCount()};
}

bool MemoryHost::savePicture(HWND window, const std::string& path) {
    Pixels pixels = picture(window);
    return pixels && savePng(*pixels, path);
}

bool MemoryHost::saveScreen(const std::string& path) { return savePng(*screenPicture(), path); }
