/*
 * Sends colours, pixels, outlines and text to a sink as transport records, one at a time. A style
 * goes out before the object that uses it: after sending, the style's id is read from the header
 * of its record and put into the references of the next record. Ids of fills, pens and fonts are
 * kept under a key made from their data, so equal ones share one record. After a failure `result`
 * stops all further sending, so a caller may add a whole drawing and look at `result` once at the
 * end.
 */
#include "drawing/render/import_records.h"

#include <algorithm>
#include <cmath>

#include "drawing/geometry/path.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/picture_record.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/text_layout.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/objects/png.h"

void ImportRecords::put(tagVNXTRANSPORTHEADER* record) {
    if (FAILED(result)) return;
    if (const HRESULT answer = sink.PutRecord(record, flags, context); FAILED(answer)) result = answer;
}

void ImportRecords::putMark(uint32_t code) {
    // A mark is a bare header without a body, so the header's size is the size of the whole
    // record.
    RecordBlock block(sizeof(tagVNXTRANSPORTHEADER));
    RecordWriter(block.data(), code, sizeof(tagVNXTRANSPORTHEADER));
    put(block.header());
}

int32_t ImportRecords::put(const Holder<IVnxStyle>& made) {
    uint32_t size = 0;
    if (!made || FAILED(made->GetDataSize(&size))) return IVnxStyleList::noStyle;
    RecordBlock block(size);
    made->ReadData(size, block.data());
    put(block.header());
    // The id is taken from the block after sending, not from `made`. After a failure the field
    // means nothing, so the caller gets noStyle.
    return FAILED(result) ? IVnxStyleList::noStyle : block.header()->ownStyle;
}

int32_t ImportRecords::style(const CLSID& id, const void* data, size_t size,
                             std::span<const StyleReference> references) {
    // Styles are compared byte by byte. The class id keeps equal data of different classes apart,
    // and the space after each reference keeps the ids 1, 23 apart from 12, 3.
    std::string key(static_cast<const char*>(data), size);
    key.append(reinterpret_cast<const char*>(&id), sizeof id);
    for (const StyleReference& reference : references)
        key += std::to_string(reference.id) + ' ';
    if (const auto known = styles.find(key); known != styles.end()) return known->second;
    // The right side of an assignment is evaluated first, so the entry appears only after the
    // style has been made and sent. noStyle is stored like any id, so a style that can't be made
    // isn't tried again.
    return styles[key] = put(makeStyle(id, data, uint32_t(size), references));
}

int32_t ImportRecords::solid(COLORREF color) {
    tagVNXFILLSTYLEDATA fill;
    fill.kind = tagVNXFILLSTYLEDATA::solid;
    fill.setColor({0, color, 0});
    return style(CLSID_VnxFillStyle, fill);
}

int32_t ImportRecords::gradient(COLORREF from, COLORREF to, bool downwards) {
    // The stops must follow the fill without a gap, because `firstStop` is their offset in bytes
    // and `size` covers both parts.
    struct {
        tagVNXFILLSTYLEDATA fill;
        tagFILLSTOP stops[2];
    } data;
    data.fill.size = sizeof data;
    data.fill.kind = tagVNXFILLSTYLEDATA::linear;
    data.fill.stops = 2;
    data.fill.firstStop = sizeof data.fill;
    data.fill.centerX = data.fill.centerY = 0.5f;
    data.fill.angle = downwards ? float(-M_PI / 2) : 0;
    data.stops[0].color = {0, from, 0};
    data.stops[1] = {{0, to, 0}, 1};
    return style(CLSID_VnxFillStyle, data);
}

// Bitmaps aren't looked up by their data as other styles are: each call sends a record of its own
// and returns its id.
int32_t ImportRecords::bitmap(const PixelMemory& pixels, bool hasAlpha) {
    const std::vector<uint8_t> file = writePng(pixels, hasAlpha);
    RecordBlock block(pictureRecordSize(file.size()));
    writePictureRecord(block.data(), file);
    put(block.header());
    return FAILED(result) ? IVnxStyleList::noStyle : block.header()->ownStyle;
}

int32_t ImportRecords::tiles(const PixelMemory& tile, SIZE size) {
    tagVNXFILLSTYLEDATA fill;
    fill.kind = tagVNXFILLSTYLEDATA::bitmap;
    fill.tiled = 1;
    // For a bitmap fill these two fields carry the width and height of a tile in document units.
    // The minimum of 1 keeps a tiny tile from getting no size at all.
    fill.stops = std::max(size.cx, 1);
    fill.firstStop = std::max(size.cy, 1);
    const StyleReference references[] = {{bitmap(tile, false), bitmapRole}};
    return style(CLSID_VnxFillStyle, &fill, sizeof fill, references);
}

void ImportRecords::putCurve(const tagMEGAPPLINE& outline, int32_t fill, int32_t pen) {
    // No record is made for some outlines; then nothing is sent and `result` stays as it is.
    auto record = makeCurveRecord(outline, ShapeStyles{.fill = fill, .pen = pen}.references());
    if (record) put(record->header());
}

void ImportRecords::putPicture(const PixelMemory& pixels, bool hasAlpha, const ObjectFrame& corners) {
    const StyleReference references[] = {{bitmap(pixels, hasAlpha), bitmapRole}};
    put(makeShapeRecord(recordBitmap, corners, BitmapBody(), references).header());
}

// Returns the font name for the drawing, which stores only the name. If the font isn't installed, returns the usual
// font of its family.
const std::string& ImportRecords::faceOf(const LOGFONT& font) {
    // The upper four bits hold the family, the lower ones the pitch. The family is part of the
    // key, since it decides which replacement a missing font gets.
    const int family = font.lfPitchAndFamily & 0xF0;
    const auto [known, isNew] = faces.try_emplace({font.lfFaceName, family}, font.lfFaceName);
    if (!isNew) return known->second;
    constexpr int roman = 0x10, modern = 0x30;
    bool isInstalled = false;
    const HDC dc = CreateCompatibleDC(nullptr);
    // The callback runs only if a font of this name exists, and returning false ends the search at
    // the first one.
    EnumFontFamilies(dc, font.lfFaceName, [&](const FontFamily&) {
        isInstalled = true;
        return false;
    });
    DeleteDC(dc);
    if (!isInstalled && family == roman) known->second = "Times New Roman";
    if (!isInstalled && family == modern) known->second = "Courier New";
    return known->second;
}

std::vector<double> ImportRecords::widthsOf(const LOGFONT& font, std::string_view text) {
    constexpr int em = 1000;
    LOGFONT measured = font;
    measured.lfFaceName = faceOf(font);
    // A negative height asks for the size of the em, not of the whole line. With an em of 1000
    // pixels, a width of 600 means 0.6 em.
    measured.lfHeight = -em;
    measured.lfWidth = measured.lfEscapement = measured.lfOrientation = 0;
    const HDC dc = CreateCompatibleDC(nullptr);
    const HFONT made = CreateFontIndirect(measured);
    SelectObject(dc, made);
    std::vector<int> widths;
    GetTextExtentExPoint(dc, text, 0, nullptr, &widths, nullptr);
    // The context goes first, because a font can't be deleted while it is selected.
    DeleteDC(dc);
    DeleteObject(made);
    std::vector<double> parts;
    for (const int width : widths)
        parts.push_back(double(width) / em);
    return parts;
}

// Adds a text along a straight line. The units of the frame are stretched so that the text has its original length.
void ImportRecords::putText(const Letters& letters) {
    const int natural = std::max(cutHalf(letters.natural), 1), em = std::max(cutHalf(letters.em), 1);
    // An inch has 25400 units and 72 points, which makes about 352.8 units per point: an em of
    // 4233 units gives a font of 12 points.
    constexpr double unitsPerPoint = 25400 / 72.0;
    constexpr BYTE anyCharset = 1;
    // A replacement may lack the symbols of the original font, so any character set is allowed.
    const std::string& face = faceOf(letters.font);
    TextLook look{face, 0, float(letters.em / unitsPerPoint),
                  face == letters.font.lfFaceName ? letters.font.lfCharSet : anyCharset, solid(letters.color)};
    constexpr int boldFrom = 600;
    if (letters.font.lfWeight >= boldFrom) look.flags |= tagVNXFONTSTYLEDATA::bold;
    if (letters.font.lfItalic) look.flags |= tagVNXFONTSTYLEDATA::italic;
    // The key must name each property of `look` that can differ between texts. One that is left
    // out would make different fonts share a record.
    const std::string key = "font" + look.face + std::to_string(look.flags) + ' ' + std::to_string(look.size) + ' ' +
                            std::to_string(look.fill) + ' ' + std::to_string(look.charSet);
    const auto [font, isNew] = styles.try_emplace(key);
    if (isNew) font->second = put(makeFont(look));
    const int32_t text = put(makeText({{plainParagraph, {{letters.text, font->second}}}}));

    Path baseline;
    baseline.add({0, 0}, nodeLine);
    baseline.add({2 * natural, 0}, nodeEnd);
    const OutlineHolder outline = toOutline(baseline);
    const auto packed = uint32_t(mpplMegaPackCalcSizeFromMPPL(outline.get()));
    const StyleReference references[] = {{text, textRole}, {-1, transparencyRole}, {-1, shadowRole}};
    const double cosine = std::cos(letters.angle), sine = std::sin(letters.angle);
    // Converts a distance along the baseline and one below it into a point of the page, where y
    // grows downwards. At an angle of 90 degrees, 100 along leads 100 up, and 10 down leads 10 to
    // the right.
    const auto corner = [&](double along, double down) {
        return POINT{cutHalf(letters.start.x + along * cosine + down * sine),
                     cutHalf(letters.start.y - along * sine + down * cosine)};
    };
    const ObjectFrame frame = {{letters.start, corner(letters.width, 0), corner(letters.width, em), corner(0, em)}};
    RecordBlock block = makeObjectRecord(recordArtisticText, frame, sizeof(TextBody) + packed, references);
    auto* head = static_cast<ObjectRecordHead*>(block.data());
    // These are the object's own units, while the frame has the required size. A natural width of
    // 1000 in a frame 1200 wide stretches the letters to 1.2 times their width.
    head->width = natural;
    head->height = em;
    const TextBody body = {TextPlace::onPath};
    std::memcpy(bodyOf(*block.header()), &body, sizeof body);
    // The packed baseline starts directly behind the body, so the size given to makeObjectRecord()
    // has to be the sum of both.
    mpplMegaPackInitFromMPPL(reinterpret_cast<mpplMegaPack*>(static_cast<char*>(bodyOf(*block.header())) + sizeof body),
                             outline.get(), 1);
    put(block.header());
}
