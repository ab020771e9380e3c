/*
 * Gathers the objects of a page into a scene and paints it on a device context, into bitmaps or
 * into metafiles. PageScene makes its list when it is constructed; paintScene() then takes the
 * bounds from it and has the objects drawn through CV3Painter. Everything but the mask of a bitmap
 * goes through paintPage(), which sets the clip first, then paints background, frame and marks,
 * and the objects last, so that they lie on top. The mask is painted from a scene of its own,
 * without paper, frame or marks.
 */
#include "v3_engine/painting/page_painter.h"

#include <algorithm>

#include "drawing/painting/device_tools.h"
#include "drawing/painting/metafile_pages.h"
#include "platform/base/exported.h"
#include "platform/base/numbers.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/saved_state.h"
#include "v3_engine/painting/painter.h"

namespace {
// As the area of a CV3Painter, this keeps Paint() from leaving out an object because of its
// position.
constexpr RECT everywhere = {INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX};

// The list doesn't change after construction, so a part number means the same object in all
// methods. The pass is read only while the constructor runs.
class PageScene final : public PaintedScene {
public:
    explicit PageScene(const V3PagePass& pass, CV3Painter::Look look = CV3Painter::Look::own)
        : pass(pass)
        , look(look) {
        const CV3PageNode& master = pass.document.GetMasterPage();
        const bool hasMaster = pass.withMaster && &master != &pass.page;
        // Layers of the master page are matched by index, so those beyond the last layer of the
        // page itself aren't painted. If the page is the master page, its objects are collected
        // only once.
        for (size_t i = 0; i < pass.page->layers.GetCount(); ++i) {
            if (hasMaster) collect(master->layers.GetAt(i));
            collect(pass.page->layers.GetAt(i));
        }
    }
    size_t size() const override { return objects.size(); }
    // Each call makes its own painter, so no painter state passes from one part to the next.
    void draw(size_t part, IVnxDrawContext& context) const override {
        CV3Painter(context, everywhere, look).Paint(*objects[part]);
    }
    // The rectangle is filled in even if the object has no valid bounds, so the result must be
    // checked before it is used.
    bool getBounds(size_t part, RECT& bounds) const override {
        const CV3Bounds& box = objects[part]->GetBounds();
        bounds = {box.left, box.top, box.right, box.bottom};
        return box.valid;
    }
    bool isTransparent(size_t part) const override {
        const CV3Fill* fill = objects[part]->GetTransparency();
        return fill && fill->kind != CV3Fill::none;
    }

private:
    // Accepts null, for a layer that has no counterpart on the master page. Objects with a
    // membership are left out here because CV3Painter::Paint() refuses them as well.
    void collect(const CV3LayerNode* layer) {
        if (!layer || (pass.onlyPrintable && !(*layer)->settings.isPrintable) ||
            (pass.onlyVisible && !(*layer)->settings.isVisible))
            return;
        for (const auto& node : (*layer)->objects)
            if ((*node)->membership == CV3Object::Membership::none &&
                (!pass.onlySelected || node->tags & CV3ObjectNode::selected))
                objects.push_back(node->object); // keeps the object alive while it is painted
    }
    const V3PagePass& pass;
    const CV3Painter::Look look;
    std::vector<std::shared_ptr<const CV3Object>> objects;
};

// Converts document units to pixels. With a zoom of 0.1, a document origin of 1000 and a view
// origin of 20, the value 5000 becomes (5000 - 1000) * 0.1 + 20 = 420. The subtraction is done in
// double, since the difference of two LONG values can overflow.
RECT placed(const RECT& rect, const PagePlace& place) {
    const auto at = [&](LONG value, LONG origin, LONG view) {
        return cutHalf((double(value) - origin) * place.zoom + view);
    };
    return {at(rect.left, place.documentOrigin.x, place.viewOrigin.x),
            at(rect.top, place.documentOrigin.y, place.viewOrigin.y),
            at(rect.right, place.documentOrigin.x, place.viewOrigin.x),
            at(rect.bottom, place.documentOrigin.y, place.viewOrigin.y)};
}

// Clips the device context as long as this object exists.
class Clip {
public:
    // The state must be saved before the first change to the clip. Region and rectangle are both
    // intersected with the existing clip, so if both are given, only their common part is painted.
    Clip(const V3PagePass& pass, HDC dc, const PagePlace& place) {
        if (!pass.clip && !pass.clipRegion) return;
        saved.emplace(dc);
        if (pass.clipRegion) ExtSelectClipRgn(dc, pass.clipRegion, RGN_AND);
        if (!pass.clip) return;
        const RECT part = placed(*pass.clip, place);
        IntersectClipRect(dc, part.left, part.top, part.right, part.bottom);
    }

private:
    std::optional<SavedState> saved;
};

// Fills the area with a rectangle, since not every program reads other fills from a metafile.
void fill(HDC dc, const RECT& area, COLORREF color) {
    const SelectedTools tools(dc, nullptr, CreateSolidBrush(color));
    Rectangle(dc, area.left, area.top, area.right + 1, area.bottom + 1); // without a pen it is smaller by one pixel
}
} // namespace

void drawPageFrame(HDC dc, const RECT& page, COLORREF paper, const std::function<void()>& onPaper) {
    constexpr int shadow = 5;
    constexpr COLORREF grey = RGB(192, 192, 192);
    // The two strips meet without overlapping: for a page from (100, 50) to (200, 150), this one
    // covers x 200 to 205 and y 55 to 155, the next one x 105 to 200 and y 150 to 155.
    fill(dc, {page.right, page.top + shadow, page.right + shadow, page.bottom + shadow}, grey);
    fill(dc, {page.left + shadow, page.bottom, page.right, page.bottom + shadow}, grey);
    fill(dc, page, paper);
    if (onPaper) onPaper();
    // The border comes last and without a brush, so it lies over whatever onPaper has drawn and
    // leaves the inside as it is.
    const SelectedTools tools(dc, CreatePen(PS_SOLID, 0, 0), nullptr);
    Rectangle(dc, page.left, page.top, page.right, page.bottom);
}

std::unique_ptr<PaintedScene> sceneOf(const V3PagePass& pass) { return std::make_unique<PageScene>(pass); }

bool paintPage(const V3PagePass& pass, HDC dc, const PagePlace& place, const RECT& area) {
    const auto plate = CV3Color::Component(pass.device.plate);
    const RECT page = placed(pass.document.GetMeasure().page, place);
    const Clip clip(pass, dc, place);
    if (pass.paper) fill(dc, area, pass.paper->GetComponent(plate));
    if (pass.hasFrame) drawPageFrame(dc, page, pass.document.settings.paper.GetComponent(plate));
    constexpr double unitsPerMillimetre = 1000;
    // The marks are measured in millimetres, so they need the pixels per millimetre: a zoom of
    // 0.01 gives 10.
    drawPageMarks(dc, page, place.zoom * unitsPerMillimetre, pass.marks);
    const ScenePass how{
        .state = pass.device, .resolution = pass.resolution, .onObject = pass.onObject, .goesOn = pass.goesOn};
    return paintScene(PageScene(pass), how, dc, place, area);
}

HRESULT drawPage(const V3PagePass& pass, const RECT& source, HDC dc, const RECT& target) {
    return exported([&] { return paintPage(pass, dc, PagePlace::fit(source, target), target) ? S_OK : S_FALSE; },
                    E_OUTOFMEMORY);
}

HRESULT drawPage(const V3PagePass& pass, const RECT& source, HBITMAP picture, HBITMAP mask, const RECT& target) {
    CMemoryDC dc(nullptr);
    if (picture) {
        // The inner block takes the picture out of the device context before the mask is selected,
        // as a context holds one bitmap at a time. S_FALSE also ends the function, so after a stop
        // the mask is left untouched.
        const Selected selected(HDC(dc), picture);
        if (const HRESULT result = drawPage(pass, source, dc, target); result != S_OK) return result;
    }
    if (!mask) return S_OK;
    const Selected selected(HDC(dc), mask);
    // Filled before the clip is set, so that the mask is also white outside of the clip.
    FillSolidRect(dc, target, RGB(255, 255, 255));
    return exported(
        [&] {
            const Clip clip(pass, dc, PagePlace::fit(source, target));
            const PageScene shapes(pass, CV3Painter::Look::mask);
            ScenePass hard{.state = pass.device, .goesOn = pass.goesOn};
            // Smoothed edges would give grey pixels, but the mask has to be black or white.
            hard.state.quality = DrawDevice::normal;
            return paintScene(shapes, hard, dc, PagePlace::fit(source, target), target) ? S_OK : S_FALSE;
        },
        E_OUTOFMEMORY);
}

// The returned function holds its own copy of the pass, with the device changed to the metafile
// output. Document and page are still references and must outlive it.
static PaintPlaced painterOf(const V3PagePass& pass, DrawDevice::Output output) {
    V3PagePass recorded(pass);
    recorded.device = pass.device.as(output);
    return
        [recorded](HDC dc, const PagePlace& place, const RECT& area) { return paintPage(recorded, dc, place, area); };
}

HRESULT drawPage(const V3PagePass& pass, const RECT& source, HMETAFILE* metafile, SIZE* drawn) {
    return RecordMetafile(source, painterOf(pass, DrawDevice::inMetafile), metafile, drawn);
}

HRESULT drawPage(const V3PagePass& pass, const RECT& source, HENHMETAFILE* metafile) {
    return RecordEnhMetafile(source, painterOf(pass, DrawDevice::inEnhMetafile), metafile);
}
