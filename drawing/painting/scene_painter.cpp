#include "drawing/painting/scene_painter.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>
#include <span>

#include "drawing/painting/canvas.h"
#include "drawing/painting/make_draw_context.h"
#include "drawing/painting/mapper.h"
#include "drawing/painting/picture.h"
#include "drawing/services/color_transform.h"
#include "platform/base/numbers.h"
#include "platform/base/parallel.h"
#include "platform/geometry/plane.h"

PagePlace PagePlace::fit(const RECT& source, const RECT& target) {
    const double width = std::abs(double(source.right) - source.left);
    const double height = std::abs(double(source.bottom) - source.top);
    const double zoom =
        std::min(width > 0 ? target.width() / width : HUGE_VAL, height > 0 ? target.height() / height : HUGE_VAL);
    PagePlace place;
    place.zoom = std::isfinite(zoom) && zoom > 0 ? zoom : 1;
    place.documentOrigin = {std::min(source.left, source.right), std::min(source.top, source.bottom)};
    place.viewOrigin = {target.left + cutHalf((target.width() - width * place.zoom) / 2),
                        target.top + cutHalf((target.height() - height * place.zoom) / 2)};
    return place;
}

PagePlace PagePlace::finer(int factor, POINT corner) const {
    auto moved = [factor](int64_t value, int64_t by) { return cut(double((value - by) * factor)); };
    return {zoom * factor, {moved(viewOrigin.x, corner.x), moved(viewOrigin.y, corner.y)}, documentOrigin};
}

namespace {
struct Item {
    size_t part;
    RECT box;             // bounds in pixels
    bool isMixed = false; // is transparent, but the device doesn't support transparency
};

class ScenePainter {
public:
    ScenePainter(const PaintedScene& scene, const ScenePass& pass, const PagePlace& place, const RECT& area)
        : scene(scene)
        , pass(pass)
        , place(place)
        , area(area)
        , factor(factorOf(pass.state))
        , items(scene.size()) {
        for (size_t i = 0; i < items.size(); ++i)
            items[i].part = i;
    }

    // Paints in a single pass, on any device.
    bool paint(HDC dc) {
        DrawDevice state = pass.state;
        if (state.qualityLevel() == DrawDevice::smooth) { // the device's own resolution is used
            state.quality = DrawDevice::normal;
            state.finer = 0;
        }
        const auto context = contextOn(dc, place, area, state, 1);
        const bool hasLayers = state.outputKind() == DrawDevice::inEnhMetafile;
        const bool isAnyMixed = findMixed();
        const auto under = isAnyMixed && !keepsAlpha() ? makeUnderlay() : nullptr;
        const bool isPrepared = !under && !isReadable(dc); // `under` needs the photographs in other sizes
        size_t prepared = 0;
        for (const Item& item : items) {
            if (!goesOn()) return false;
            if (isPrepared && item.part == prepared) prepared = prepare(prepared, *context);
            if (hasLayers) scene.markLayers(dc, item.part);
            if (under && meet(item.box, under->covered)) scene.draw(item.part, *under->context);
            if (!item.isMixed)
                scene.draw(item.part, *context);
            else if (under)
                under->copy(dc, intersection(item.box, area));
            else
                paintMixed(dc, item);
            if (pass.onObject && !pass.onObject()) return false;
        }
        if (hasLayers) scene.markLayers(dc, items.size());
        return true;
    }

    // Paints in horizontal bands on several threads. For smooth edges each band is drawn at a higher resolution and
    // scaled down.
    bool paintInBands(HDC dc) {
        measureItems();
        const int threads = std::max(threadsFor(items.size() * size_t(factor), 100), threadsFor(finePixels(), 1 << 18));
        const int rows = bandHeight(threads), count = (area.height() + rows - 1) / rows;
        size_t told = 0;
        for (int first = 0; first < count; first += 2 * threads) {
            const int group = std::min(count - first, 2 * threads);
            std::atomic<int> next = first;
            inParallel(threads, threads, [&](int, int) { paintBands(dc, rows, next, first + group); });
            if (!goesOn()) return false;
            for (; told < items.size() * size_t(first + group) / size_t(count); ++told)
                if (pass.onObject && !pass.onObject()) return false;
        }
        return true;
    }
    bool isWorthBands() const { return factor > 1 || items.size() > 500; }

private:
    // Objects are drawn one after the other, so the next photographs are decoded on all cores before. Returns the
    // first object of the next call.
    size_t prepare(size_t next, IVnxDrawContext& context) const {
        PhotographsAhead photographs;
        for (bool isLast = false; next < items.size() && !isLast; ++next) {
            POINT corners[4];
            const Picture* picture = items[next].isMixed ? nullptr : scene.getPicture(next, corners);
            isLast = items[next].isMixed || // is drawn in another size
                     (picture && !photographs.add(context, *picture, corners));
        }
        photographs.decode();
        return next;
    }

    // Whether transparent objects can become pictures with an alpha channel.
    bool keepsAlpha() const {
        const int output = pass.state.outputKind();
        return output == DrawDevice::onPrinter ||
               (output == DrawDevice::inEnhMetafile && !pass.state.has(DrawDevice::forOfficePrograms));
    }

    // Marks transparent objects on paper and in metafiles, whose pixels can't be read for blending. Returns false if
    // there are none.
    bool findMixed() {
        const int output = pass.state.outputKind();
        const bool isOld = output == DrawDevice::inMetafile;
        if (!isOld && output != DrawDevice::onPrinter && output != DrawDevice::inEnhMetafile) return false;
        for (Item& item : items)
            item.isMixed = scene.isTransparent(item.part) || (!keepsAlpha() && scene.hasClearPixels(item.part)) ||
                           (isOld && scene.hasClippedPicture(item.part));
        return std::ranges::any_of(items, &Item::isMixed);
    }

    // Pixels of blended pictures for each pixel of the device. In metafiles, the pass gives their resolution at the
    // document's own size.
    double mixedScale() const { return std::min(1.0, pass.resolution / 25400.0 / place.zoom); }
    // On paper, they have it at any size. They are only finer than the device if they don't take up too much memory,
    // and coarser on banners, since cairo refuses longer pictures.
    double mixedScale(HDC dc, const RECT& part) const {
        if (pass.state.outputKind() != DrawDevice::onPrinter) return mixedScale();
        constexpr double mostPixels = 1 << 27, longest = 32'767;
        const double most = std::sqrt(mostPixels / part.width() / part.height());
        return std::min({double(pass.resolution) / std::max(GetDeviceCaps(dc, LOGPIXELSX), 1), std::max(most, 1.0),
                         longest / std::max(part.width(), part.height())});
    }
    // `corner` is then at 0, 0. The document's units are finer than the picture's pixels, so its origin is moved.
    PagePlace mixedPlace(POINT corner, double scale) const {
        const auto moved = [this](LONG origin, LONG from, LONG to) {
            return cutHalf(origin + (double(to) - from) / place.zoom);
        };
        return {place.zoom * scale,
                {},
                {moved(place.documentOrigin.x, place.viewOrigin.x, corner.x),
                 moved(place.documentOrigin.y, place.viewOrigin.y, corner.y)}};
    }

    // Without an alpha channel, transparent objects become pictures that include everything below them. They are copied
    // from a canvas on which the page is painted step by step, so that each object is painted only once.
    struct Underlay {
        const RECT covered; // in pixels of the device
        const double scale; // from there to pixels of the canvas
        const Canvas canvas;
        Holder<IVnxDrawContext> context = {};

        void copy(HDC dc, const RECT& part) const {
            if (part.empty()) return;
            const auto from = [&](LONG at, LONG start) { return cut(std::floor((at - start) * scale)); };
            const auto to = [&](LONG at, LONG start, int most) {
                return std::min(cut(std::ceil((at - start) * scale)), most);
            };
            const RECT pixels = {from(part.left, covered.left), from(part.top, covered.top),
                                 to(part.right, covered.left, canvas.width),
                                 to(part.bottom, covered.top, canvas.height)};
            const auto back = [&](int at, LONG start) { return cutHalf(start + at / scale); };
            const RECT on = {back(pixels.left, covered.left), back(pixels.top, covered.top),
                             back(pixels.right, covered.left), back(pixels.bottom, covered.top)};
            StretchBlt(dc, on.left, on.top, on.width(), on.height(), canvas.dc(), pixels.left, pixels.top,
                       pixels.width(), pixels.height(), SRCCOPY);
        }
    };
    std::unique_ptr<Underlay> makeUnderlay() { // null: the canvas would be too large
        constexpr double mostPixels = 1 << 26;
        measureItems();
        RECT covered;
        for (const Item& item : items)
            if (item.isMixed) covered = boxAround(covered, intersection(item.box, area));
        const double scale = mixedScale(), width = std::ceil(covered.width() * scale),
                     height = std::ceil(covered.height() * scale);
        if (covered.empty() || width * height > mostPixels) return nullptr;
        std::unique_ptr<Underlay> under(new Underlay{covered, scale, Canvas(int(width), int(height))});
        if (!under->canvas) return nullptr;
        const RECT all = {0, 0, under->canvas.width, under->canvas.height};
        FillSolidRect(under->canvas.dc(), all, RGB(255, 255, 255));
        under->context = contextOn(under->canvas.dc(), mixedPlace({covered.left, covered.top}, scale), all,
                                   {.plate = pass.state.plate}, 1);
        return under;
    }

    // Paints a transparent object as a picture: either with an alpha channel, or together with everything below it.
    void paintMixed(HDC dc, const Item& item) const {
        constexpr COLORREF black = RGB(0, 0, 0), white = RGB(255, 255, 255);
        const RECT part = intersection(boxOf(item), area);
        if (part.empty()) return;
        const double scale = mixedScale(dc, part);
        const SIZE size = {std::max(cutHalf(part.width() * scale), 1), std::max(cutHalf(part.height() * scale), 1)};
        const RECT all = {0, 0, size.cx, size.cy};
        const PagePlace at = mixedPlace({part.left, part.top}, scale);
        const auto draw = [&](const Canvas& canvas, COLORREF paper, const Item* first) {
            if (!canvas) throw std::bad_alloc();
            FillSolidRect(canvas.dc(), all, paper);
            const int thinnest = std::max(cutHalf(scale), 1); // hairlines are as wide as elsewhere on the paper
            const auto context = contextOn(canvas.dc(), at, all, {.plate = pass.state.plate}, thinnest);
            for (; first <= &item; ++first)
                if (first == &item || meet(first->box, part)) scene.draw(first->part, *context);
        };
        const Canvas canvas(size.cx, size.cy);
        if (!keepsAlpha()) {
            draw(canvas, white, items.data());
            StretchBlt(dc, part.left, part.top, part.width(), part.height(), canvas.dc(), 0, 0, size.cx, size.cy,
                       SRCCOPY);
            return;
        }
        const Canvas onWhite(size.cx, size.cy);
        draw(canvas, black, &item);
        draw(onWhite, white, &item);
        setAlpha(canvas, onWhite);
        AlphaBlend(dc, part.left, part.top, part.width(), part.height(), canvas.dc(), 0, 0, size.cx, size.cy, 255);
    }

    bool goesOn() const { return !pass.goesOn || pass.goesOn(); }

    static int factorOf(const DrawDevice& state) {
        constexpr int usual = 4;
        if (state.qualityLevel() != DrawDevice::smooth) return 1;
        const int asked = state.finer & 0xFFFF;
        return asked > 1 ? std::min(asked, finestFactor) : usual;
    }

    size_t finePixels() const { return size_t(area.width()) * size_t(area.height()) * size_t(factor * factor); }

    // Small enough to have work for all threads, but not too small, as each band has some overhead for each of its
    // objects.
    int bandHeight(int threads) const {
        constexpr int64_t mostPixels = 1 << 22;
        constexpr int fewestRows = 16;
        const int64_t rowsInMemory = mostPixels / (int64_t(area.width()) * factor * factor);
        return int(std::clamp<int64_t>(rowsInMemory, 1, std::max((area.height() - 1) / (2 * threads) + 1, fewestRows)));
    }

    Holder<IVnxDrawContext> contextOn(HDC dc, const PagePlace& at, const RECT& clip, const DrawDevice& state,
                                      int thinnest) const {
        const auto mapper =
            Holder<XVnxMapper>::take(new XVnxMapper(at.zoom, at.viewOrigin, at.documentOrigin, 0, {}, false));
        auto context = makeDrawContext({dc, mapper.get(), nullptr, state}, &clip, thinnest);
        if (pass.replacement) {
            IVnxColorTransform* colors = nullptr;
            context->GetColorTransform(&colors);
            colors->SetReplaceColor(true, &*pass.replacement);
        }
        return context;
    }

    // Returns an empty rectangle for empty objects.
    RECT boxOf(const Item& item) const {
        constexpr int margin = 2; // hairlines are drawn wider than their nominal width
        RECT bounds, box;
        if (!scene.getBounds(item.part, bounds)) return {};
        const auto mapper =
            Holder<XVnxMapper>::take(new XVnxMapper(place.zoom, place.viewOrigin, place.documentOrigin, 0, {}, true));
        mapper->TransformRects(&bounds, &box, 1);
        return {cut(double(box.left) - margin), cut(double(box.top) - margin), cut(double(box.right) + margin),
                cut(double(box.bottom) + margin)};
    }
    void measureItems() {
        constexpr int share = 500;
        inParallel(int(items.size()), threadsFor(items.size(), share), [&](int from, int to) {
            for (Item& item : std::span(items).subspan(size_t(from), size_t(to - from)))
                item.box = boxOf(item);
        });
    }

    // Paints the next band until there are none left. Runs on several threads at once.
    void paintBands(HDC dc, int rows, std::atomic<int>& next, int end) {
        if (next >= end) return;
        const Canvas fine(area.width() * factor, rows * factor);
        const Canvas reduced(factor > 1 ? area.width() : 1, factor > 1 ? rows : 1);
        if (!fine || !reduced) throw std::bad_alloc();
        const Canvas& done = factor > 1 ? reduced : fine;
        DrawDevice state = pass.state;
        if (factor > 1) {
            state.quality = DrawDevice::normal;
            state.finer = factor;
        }
        for (int band; (band = next++) < end;) {
            const RECT part = {area.left, area.top + band * rows, area.right,
                               std::min(area.top + (band + 1) * rows, area.bottom)};
            {
                const std::lock_guard guard(device);
                StretchBlt(fine.dc(), 0, 0, fine.width, part.height() * factor, dc, part.left, part.top, part.width(),
                           part.height(), SRCCOPY);
            }
            const auto context = contextOn(fine.dc(), place.finer(factor, {part.left, part.top}),
                                           {0, 0, fine.width, part.height() * factor}, state,
                                           std::max(factor / 2, 1)); // lines are at least half a final pixel wide
            for (const Item& item : items) {
                const RECT& box = item.box;
                if (box.top >= part.bottom || box.bottom <= part.top || box.left >= part.right ||
                    box.right <= part.left)
                    continue;
                if (!goesOn()) return;
                scene.draw(item.part, *context);
            }
            if (factor > 1) reduce(fine, reduced, factor);
            const std::lock_guard guard(device);
            BitBlt(dc, part.left, part.top, part.width(), part.height(), done.dc(), 0, 0, SRCCOPY);
        }
    }

    const PaintedScene& scene;
    const ScenePass& pass;
    const PagePlace place;
    const RECT area;
    const int factor;
    std::vector<Item> items;
    std::mutex device; // locked while a thread uses the device context
};
} // namespace

bool paintScene(const PaintedScene& scene, const ScenePass& pass, HDC dc, const PagePlace& place, const RECT& area) {
    if (area.empty()) return true;
    ScenePainter painter(scene, pass, place, area);
    return isReadable(dc) && painter.isWorthBands() ? painter.paintInBands(dc) : painter.paint(dc);
}
