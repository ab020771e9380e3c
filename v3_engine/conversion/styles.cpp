// Converts the looks of objects to styles of the drawing library.
#include <numbers>
#include <numeric>
#include <span>

#include "common/drawing/files.h"
#include "drawing/geometry/dashes.h"
#include "drawing/geometry/path.h"
#include "drawing/objects/style_transport.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/geometry/line_ends.h"

namespace {
// The id that stands for "no style", both in results and in references from one style to another.
constexpr int32_t none = -1;
constexpr float hundredth = 0.01f;

float radians(int32_t degrees) { return float(degrees * std::numbers::pi / 180); }

// Appends the raw bytes of the values without separators. Callers begin a key with the record
// type, so that styles of different types with equal values stay apart.
template <typename... Values>
std::string keyOf(const Values&... values) {
    std::string key;
    (key.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return key;
}

// Both words together hold the bits of the dash pattern and its length.
struct Dashes {
    uint32_t first, second;
};
// In the order of the pen styles 1 to 4; style 0 is solid and has no entry.
constexpr Dashes dashes[] = {
    {0x80000003, 0x10C80000}, {0x80000007, 0x18C80000}, {0x8000030F, 0x38C80000}, {0x8000318F, 0x44C80000}};

// The dashes of old drawings grow with the width of the pen, those of the drawing library don't.
void lengthenDashes(tagVNXPENSTYLEDATA& pen) {
    // Unpacks the pattern into its runs, multiplies them all by the same number and packs them
    // again, so their proportions stay. The dash words must be set before, since an empty pattern
    // would lead to a division by zero.
    int runs[maximumDashes];
    const std::span lengths(runs, size_t(CreatePatternArray(&pen, runs)));
    const int bits = std::accumulate(lengths.begin(), lengths.end(), 0);
    // A whole number of times: a pen of 3.7 dash units gives 3 at most. The second limit rounds
    // down, so the longer pattern never exceeds longestPattern. Below 2 there is nothing to
    // lengthen.
    const int times = std::min(pen.width / dashUnit, longestPattern / bits);
    if (times < 2) return;
    for (int& length : lengths)
        length *= times;
    PatternFromDashes(&pen, runs, int(lengths.size()), 1);
}

// The outline of an arrow in the units of the drawing library: pen widths, from the end of the line inwards.
FPath arrowOf(const LineEnd& end, float unit) {
    // Turns the direction round, as `out` grows outwards. With an inset of 2 and a unit of 0.5, a
    // point at out = 2 lands at 0 and one at out = -4 lands at 3.
    const auto place = [&](double out, double aside) {
        return tagFPOINT{float(end.inset - out) * unit, float(aside) * unit};
    };
    FPath path;
    path.closed = true;
    // Four quarter circles around the first point of the outline. Each call gives a start and two
    // control points; the curve ends where the next one starts. With r = 10 around 0, 0 the first
    // goes from 0, -10 to 10, 0.
    if (end.circle > 0) {
        const auto& [x, y] = end.outline.front();
        const double r = end.circle, reach = r * 0.5523; // of the control points of a quarter circle
        path.addCurve(place(x, y - r), place(x + reach, y - r), place(x + r, y - reach));
        path.addCurve(place(x + r, y), place(x + r, y + reach), place(x + reach, y + r));
        path.addCurve(place(x, y + r), place(x - reach, y + r), place(x - r, y + reach));
        path.addCurve(place(x - r, y), place(x - r, y - reach), place(x - reach, y - r));
    } else {
        for (const EndPoint& point : end.outline)
            path.add(place(point.out, point.aside), nodeLine);
    }
    // Repeats the first point, which ends the last curve or edge. The outline therefore needs at
    // least one point.
    path.add(path.points.front(), nodeEnd);
    return path;
}
} // namespace

// Sends a style on the first call for its key and returns the remembered id after that. If `send`
// sets no id, `none` is remembered, and the style isn't tried again. Ids of other styles are part
// of the keys, so those styles must be sent before this is called.
int32_t V3Conversion::once(const std::string& key, const std::function<void(int32_t&)>& send) {
    const auto [known, isNew] = sent.try_emplace(key, none);
    if (isNew) send(known->second);
    return known->second;
}

int32_t V3Conversion::SendPicture(const CV3PictureUse& picture) {
    const CV3Picture* entry = picture.GetEntry();
    const HIMAGE image = entry ? entry->value.GetImage() : HIMAGE(0);
    if (!image) return none;
    // The key holds the address of the entry, so all uses of one entry share a style. Equal
    // pictures in different entries are sent separately.
    return once(keyOf(recordBitmapStyle, entry),
                [&](int32_t& id) { styleTransportBitmap(&id, &file, target, 0, image); });
}

// Also sends transparencies, which are stored as fills; only the record type differs. As it is
// part of the key, a colour used for both gives two records. Kinds that are neither solid, bitmap
// nor gradient give `none`.
int32_t V3Conversion::SendFill(const CV3Fill& fill, uint32_t recordType) {
    if (fill.kind == CV3Fill::solid) {
        const COLORREF color = fill.color.rgb;
        return once(keyOf(recordType, fill.kind, color),
                    [&](int32_t& id) { styleTransportSolidFill(&id, &file, target, 0, color, recordType); });
    }
    if (fill.kind == CV3Fill::bitmap) {
        const CV3Fill::Bitmap& picture = fill.picture;
        const int32_t image = SendPicture(picture.image);
        return once(keyOf(recordType, fill.kind, image, picture.isTiled, picture.tileWidth, picture.tileHeight),
                    [&](int32_t& id) {
                        styleTransportBitmapFill(&id, &file, target, 0, picture.isTiled != 0, picture.tileWidth,
                                                 picture.tileHeight, image, recordType);
                    });
    }
    if (!fill.IsGradient()) return none;
    std::vector<tagFILLSTOP> stops;
    // The stops are added to the key one by one, so gradients that differ in a single stop get
    // styles of their own. Percentages become fractions, 50 to 0.5, and degrees become radians, 90
    // to about 1.571.
    std::string key = keyOf(recordType, fill.kind, fill.centerX, fill.centerY, fill.angle, fill.steps);
    for (const CV3ColorStop& stop : fill.stops) {
        stops.push_back({{0, stop.color.rgb, 0}, float(stop.position) * hundredth});
        key += keyOf(stops.back());
    }
    return once(key, [&](int32_t& id) {
        styleTransportGradientFill(&id, &file, target, 0, fill.kind, float(fill.centerX) * hundredth,
                                   float(fill.centerY) * hundredth, radians(fill.angle), fill.steps, int(stops.size()),
                                   stops.data(), recordType);
    });
}

int32_t V3Conversion::SendTransparency(const CV3Object& look) {
    return look.GetTransparency() ? SendFill(*look.GetTransparency(), recordTransparencyStyle) : none;
}

// The arrows of old drawings are larger than the pen's width tells, so each width has arrows of its own.
int32_t V3Conversion::SendArrow(int32_t code, int32_t penWidth) {
    const LineEnd* const end = findLineEnd(code);
    if (!end) return none;
    return once(keyOf(recordArrowStyle, code, penWidth), [&](int32_t& id) {
        constexpr int32_t hairline = 100; // the width of a pen of 0
        // The ratio of the arrow's size to the pen's width: a size of 600 at a width of 200 gives
        // 3. A width of 0 is replaced, as it can't be a divisor.
        const auto unit = float(lineEndSize(penWidth) / (penWidth > 0 ? penWidth : hairline));
        const FPath path = arrowOf(*end, unit);
        tagFMEGAPLINE line = path.line();
        const tagFMEGAPPLINE outline{&line, 1};
        // The record consists of the header, the inset as a float, and then the packed outline,
        // whose size must be known before the block is made.
        constexpr uint32_t start = sizeof(tagVNXTRANSPORTHEADER), shape = start + sizeof(float);
        const uint32_t size = shape + uint32_t(fmpplFMegaPackCalcSizeFromFMPPL(&outline));
        RecordBlock record(size);
        RecordWriter(record.data(), recordArrowStyle, size).put(start, float(end->inset) * unit);
        fmpplFMegaPackInitFromFMPPL(reinterpret_cast<mpplMegaPack*>(static_cast<char*>(record.data()) + shape),
                                    &outline, 1);
        // The receiver writes the id into the header during Put, so it can be read only
        // afterwards. On failure the id stays `none`, and the pen is sent without this arrow.
        if (Put(*record.header())) id = record.header()->ownStyle;
    });
}

int32_t V3Conversion::SendPen(const CV3Pen& pen, int32_t cap) {
    if (pen.style == CV3Pen::noOutline) return none;
    tagVNXPENSTYLEDATA data;
    data.cap = cap;
    data.miterLimit = 2;
    data.width = pen.width;
    data.color.color = pen.color.rgb;
    // Style 0 and unknown styles set no dashes.
    if (pen.style >= 1 && pen.style <= int32_t(std::size(dashes))) {
        data.dash[0] = dashes[pen.style - 1].first;
        data.dash[1] = dashes[pen.style - 1].second;
        lengthenDashes(data);
    }
    // The arrows go first, because the pen's record and key contain their ids.
    const int32_t start = SendArrow(pen.startArrow, pen.width), end = SendArrow(pen.endArrow, pen.width);
    return once(keyOf(recordPenStyle, data, start, end),
                [&](int32_t& id) { styleTransportPen(&id, &file, target, 0, data, start, end); });
}

int32_t V3Conversion::SendShadow(const CV3Shadow& shadow) {
    constexpr int32_t typeMask = 0xF;
    constexpr float usualOffset = 0.1f;
    // Only the low four bits tell the type: 0x21 counts as 1, colored.
    const int32_t type = shadow.type & typeMask;
    if (type != CV3Shadow::colored && type != CV3Shadow::tinted) return none;
    tagVNXSHADOWSTYLEDATA data;
    data.type = uint32_t(type);
    if (shadow.kind == CV3Shadow::units) {
        data.x.units = shadow.offsetX;
        data.y.units = shadow.offsetY;
    } else {
        // Relative offsets are parts of the object's size, so 25 percent is sent as 0.25. Unknown
        // kinds are sent as relative, too.
        const bool isPercent = shadow.kind == CV3Shadow::percent;
        data.type |= tagVNXSHADOWSTYLEDATA::relative;
        data.x.part = isPercent ? float(shadow.offsetX) * hundredth : usualOffset;
        data.y.part = isPercent ? float(shadow.offsetY) * hundredth : usualOffset;
    }
    if (type == CV3Shadow::colored) {
        data.color.color = shadow.color.rgb;
    } else {
        const float strength = float(shadow.strength) * hundredth;
        // A tinted shadow has a strength in place of a colour: the bits of the float, 0.5 for 50
        // percent, are copied over the start of the colour's data.
        std::memcpy(&data.color.model, &strength, sizeof strength);
    }
    return once(keyOf(recordShadowStyle, data),
                [&](int32_t& id) { styleTransportShadow(&id, &file, target, 0, data); });
}

// Pen and shadow are passed separately, so a caller can give others than those of `look`. Each
// part that is missing gets the id `none`.
ShapeStyles V3Conversion::StylesOf(const CV3Object& look, const CV3Pen& pen, const CV3Shadow& shadow) {
    ShapeStyles styles;
    styles.fill = SendFill(look.GetFill());
    styles.transparency = SendTransparency(look);
    styles.pen = SendPen(pen);
    styles.shadow = SendShadow(shadow);
    return styles;
}
