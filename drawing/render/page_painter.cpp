#include "drawing/render/page_painter.h"

#include <algorithm>

#include "drawing/document/draw_object.h"
#include "drawing/document/mapper.h"
#include "drawing/render/draw_context.h"
#include "drawing/render/smooth_canvas.h"
#include "drawing/services/color.h"
#include "drawing/services/color_transform.h"
#include "platform/base/numbers.h"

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
class PageWalk {
public:
    PageWalk(const PagePass& pass, IVnxDrawContext& context)
        : pass(pass)
        , context(context) {}

    bool paint(const CStdNode* page) const {
        if (!page) return true;
        for (const CStdNode* layer = pageOf(page)->layers()->GetFirst(); layer; layer = layer->next())
            if (layerOf(layer)->has(pass.onlyPrintable ? CLayerData::printable : CLayerData::visible) &&
                !paintLayer(*layerOf(layer)))
                return false;
        return true;
    }

private:
    bool paintLayer(const CLayerData& layer) const {
        for (const CStdNode* node = layer.objects()->GetFirst(); node; node = node->next()) {
            IVnxDrawObject* object = objectOf(node)->implementation();
            if (!object || (pass.onlySelected && !isSelected(node))) continue;
            object->Draw(&context);
            if (pass.onObject && !pass.onObject()) return false;
        }
        return true;
    }

    const PagePass& pass;
    IVnxDrawContext& context;
};

// Lines are at least as many pixels wide as the thinnest ones.
bool paintOn(const PagePass& pass, HDC dc, const PagePlace& place, const RECT& area, const DrawState& state,
             int thinnest = 1) {
    const auto mapper =
        Holder<XVnxMapper>::take(new XVnxMapper(place.zoom, place.viewOrigin, place.documentOrigin, 0, {}, false));
    const auto context = makeDrawContext({dc, mapper.get(), nullptr, state}, &area, thinnest);
    if (pass.replacement) {
        IVnxColorTransform* colors = nullptr;
        tagCOLORDATALITE color;
        pass.replacement->GetCDLite(&color);
        context->GetColorTransform(&colors);
        colors->SetReplaceColor(true, &color);
    }
    const PageWalk walk(pass, *context);
    const bool hasMaster = pass.withMaster && pass.page != 0;
    return (!hasMaster || walk.paint(pass.document.GetMasterPage())) && walk.paint(pass.document.GetPage(pass.page));
}
} // namespace

bool paintPage(const PagePass& pass, HDC dc, const PagePlace& place, const RECT& area) {
    if (area.empty()) return true;
    if (pass.state.qualityLevel() != DrawState::smooth || !isReadable(dc))
        return paintOn(pass, dc, place, area, pass.state);
    constexpr int usual = 4, finest = 8;
    const int asked = pass.state.extra & 0xFFFF;
    return drawSmoothly(dc, area, asked > 1 ? std::min(asked, finest) : usual, [&](const FineArea& fine) {
        DrawState state = pass.state;
        state.quality = DrawState::normal;
        if (fine.factor == 1) return paintOn(pass, fine.dc, place, fine.area, state);
        const RECT all = {0, 0, fine.area.width() * fine.factor, fine.area.height() * fine.factor};
        return paintOn(pass, fine.dc, place.finer(fine.factor, {fine.area.left, fine.area.top}), all, state,
                       fine.factor);
    });
}
