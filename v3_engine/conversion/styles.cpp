// Converts the looks of objects to styles of the drawing library.
#include <numbers>
#include <numeric>
#include <span>

#include "common/drawing/files.h"
#include "drawing/geometry/dashes.h"
#include "drawing/objects/style_transport.h"
#include "v3_engine/conversion/conversion.h"

namespace {
constexpr int32_t none = -1;
constexpr float hundredth = 0.01f;

float radians(int32_t degrees) { return float(degrees * std::numbers::pi / 180); }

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
constexpr Dashes dashes[] = {
    {0x80000003, 0x10C80000}, {0x80000007, 0x18C80000}, {0x8000030F, 0x38C80000}, {0x8000318F, 0x44C80000}};

// The dashes of old drawings grow with the width of the pen, those of the drawing library don't.
void lengthenDashes(tagVNXPENSTYLEDATA& pen) {
    int runs[maximumDashes];
    const std::span lengths(runs, size_t(CreatePatternArray(&pen, runs)));
    const int bits = std::accumulate(lengths.begin(), lengths.end(), 0);
    const int times = std::min(pen.width / dashUnit, longestPattern / bits);
    if (times < 2) return;
    for (int& length : lengths)
        length *= times;
    PatternFromDashes(&pen, runs, int(lengths.size()), 1);
}

int32_t arrowOf(int32_t stored) {
    struct Row {
        int32_t stored, builtIn;
    };
    constexpr Row rows[] = {{1, 22}, {101, 22}, {2, 18},   {102, 18}, {3, 14},
                            {4, 15}, {5, 16},   {103, 10}, {104, 11}, {105, 12}};
    for (const Row& row : rows)
        if (row.stored == stored) return row.builtIn;
    return none;
}
} // namespace

int32_t V3Conversion::once(const std::string& key, const std::function<void(int32_t&)>& send) {
    const auto [known, isNew] = sent.try_emplace(key, none);
    if (isNew) send(known->second);
    return known->second;
}

int32_t V3Conversion::SendPicture(const CV3PictureUse& picture) {
    const CV3Picture* entry = picture.GetEntry();
    const HIMAGE image = entry ? entry->value.GetImage() : HIMAGE(0);
    if (!image) return none;
    return once(keyOf(recordBitmapStyle, entry),
                [&](int32_t& id) { styleTransportBitmap(&id, &file, target, 0, image); });
}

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

int32_t V3Conversion::SendPen(const CV3Pen& pen, int32_t cap) {
    if (pen.style == CV3Pen::noOutline) return none;
    tagVNXPENSTYLEDATA data;
    data.cap = cap;
    data.miterLimit = 2;
    data.width = pen.width;
    data.color.color = pen.color.rgb;
    if (pen.style >= 1 && pen.style <= int32_t(std::size(dashes))) {
        data.dash[0] = dashes[pen.style - 1].first;
        data.dash[1] = dashes[pen.style - 1].second;
        lengthenDashes(data);
    }
    const int32_t start = arrowOf(pen.startArrow), end = arrowOf(pen.endArrow);
    return once(keyOf(recordPenStyle, data, start, end),
                [&](int32_t& id) { styleTransportPen(&id, &file, target, 0, data, start, end); });
}

int32_t V3Conversion::SendShadow(const CV3Shadow& shadow) {
    constexpr int32_t typeMask = 0xF;
    constexpr float usualOffset = 0.1f;
    const int32_t type = shadow.type & typeMask;
    if (type != CV3Shadow::colored && type != CV3Shadow::tinted) return none;
    tagVNXSHADOWSTYLEDATA data;
    data.type = uint32_t(type);
    if (shadow.kind == CV3Shadow::units) {
        data.x.units = shadow.offsetX;
        data.y.units = shadow.offsetY;
    } else {
        const bool isPercent = shadow.kind == CV3Shadow::percent;
        data.type |= tagVNXSHADOWSTYLEDATA::relative;
        data.x.part = isPercent ? float(shadow.offsetX) * hundredth : usualOffset;
        data.y.part = isPercent ? float(shadow.offsetY) * hundredth : usualOffset;
    }
    if (type == CV3Shadow::colored) {
        data.color.color = shadow.color.rgb;
    } else {
        const float strength = float(shadow.strength) * hundredth;
        std::memcpy(&data.color.model, &strength, sizeof strength);
    }
    return once(keyOf(recordShadowStyle, data),
                [&](int32_t& id) { styleTransportShadow(&id, &file, target, 0, data); });
}

ShapeStyles V3Conversion::StylesOf(const CV3Object& look, const CV3Pen& pen) {
    ShapeStyles styles;
    styles.fill = SendFill(look.GetFill());
    styles.transparency = SendTransparency(look);
    styles.pen = SendPen(pen);
    styles.shadow = SendShadow(look.GetShadow());
    return styles;
}
