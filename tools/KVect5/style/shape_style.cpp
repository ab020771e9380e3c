/*
 * Answers a request for the default style of a new shape. Each request names one kind of style,
 * and the answer is filled only if the user has chosen something for that kind; otherwise it is
 * left as it came.
 */
#include "tools/KVect5/style/shape_style.h"

#include <algorithm>

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "drawing/document/style.h"
#include "drawing/document/transport_record.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/style_transport.h"
#include "platform/base/numbers.h"

namespace {
// Copies the pattern from the dashed pens that each document contains.
void takeDashes(tagVNXPENSTYLEDATA& pen, IUnknown* file, int kind) {
    Holder<IVnxStyleList> styles;
    const auto document = Holder<IVnxDocument>::query(file);
    if (!document || FAILED(document->GetStyleTable(styles.out()))) return;
    const void* known = nullptr;
    // Kinds count from 1, so kind 1 is the first dashed pen and kind 4 the third after it. Only
    // the pattern is taken; width and colour remain those of the user.
    if (const auto dashed = styleOf(styles.get(), firstDashedPen + kind - 1);
        dashed && SUCCEEDED(dashed->GetValue(&known)))
        std::ranges::copy(static_cast<const tagVNXPENSTYLEDATA*>(known)->dash, pen.dash);
}
} // namespace

void ShapeStyle::answer(DefaultStyleRequest& request) const {
    const auto solid = [&](uint32_t rgb) {
        styleTransportSolidFill(&request.answer, request.file, request.target, 0, rgb, request.style);
    };
    if (request.style == recordFillStyle && fill) solid(*fill);
    if (request.style == recordTransparencyStyle && opacity < 1) {
        // Transparency is expressed as a grey: an opacity of .75 gives 63.75, rounded to 64 for
        // each channel.
        const int shinesThrough = roundHalfAway(255 * (1 - opacity));
        solid(RGB(shinesThrough, shinesThrough, shinesThrough));
    }
    if (request.style == recordPenStyle && line) {
        tagVNXPENSTYLEDATA pen;
        pen.width = lineWidth;
        pen.color.color = *line;
        if (dashes > 0) takeDashes(pen, request.file, dashes);
        // The arrows are bits, and atBoth contains both of them. An end without an arrow gets -1.
        styleTransportPen(&request.answer, request.file, request.target, 0, pen, arrows & atStart ? firstArrow : -1,
                          arrows & atEnd ? firstArrow : -1);
    }
    if (request.style == recordShadowStyle && shadowOffset != 0) {
        tagVNXSHADOWSTYLEDATA shadow;
        shadow.x.units = shadow.y.units = shadowOffset;
        shadow.color.color = RGB(128, 128, 128);
        styleTransportShadow(&request.answer, request.file, request.target, 0, shadow);
    }
}
