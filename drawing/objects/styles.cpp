/*
 * Implements the kinds of styles with a single class, CStyle, and a table that gives each kind its
 * record code, its smallest size and a function that checks the data. WriteData is the way in: it
 * checks the record, lets that function correct or refuse a copy, and then keeps the copy with the
 * references. makeStyle builds a record in memory and sends it through the same checks, and
 * ReadData writes the record out again. Until WriteData has succeeded a style has no data, and
 * GetValue, GetDataSize and ReadData return E_UNEXPECTED.
 */
#include "drawing/objects/styles.h"

#include <cmath>

#include "drawing/objects/text_services.h"
#include "drawing/services/class_table.h"
#include "drawing/services/color.h"
#include "platform/base/exported.h"
#include "platform/graphics/scale.h"

namespace {
constexpr uint32_t maximumReferences = 1 << 16;

// The vector must hold at least the whole structure. WriteData ensures this by comparing with the
// smallest size of the class before it calls an accept function.
template <typename Data>
Data& as(std::vector<uint32_t>& data) {
    return *reinterpret_cast<Data*>(data.data());
}

// Like the other accept functions, this may change the data, which is still a copy at that time.
// Returning false refuses the whole record.
bool acceptFill(std::vector<uint32_t>& data) {
    auto& fill = as<tagVNXFILLSTYLEDATA>(data);
    // Replaces the size that the record claims by the real one, which the check of the stops
    // relies on.
    fill.size = int32_t(data.size() * sizeof(uint32_t));
    if (fill.kind < tagVNXFILLSTYLEDATA::none || fill.kind > tagVNXFILLSTYLEDATA::bitmap) return false;
    if (fill.kind == tagVNXFILLSTYLEDATA::solid) {
        tagCOLORDATALITE color = fill.color();
        detachFromPalette(color);
        fill.setColor(color);
    }
    if (!fill.isGradient()) return true;
    // Computed in 64 bits so that large values can't wrap around. Two stops of 16 bytes at offset
    // 40 end at 72 and need at least that size; a negative offset becomes a huge number and fails.
    const uint64_t end = uint64_t(uint32_t(fill.firstStop)) + uint64_t(uint32_t(fill.stops)) * sizeof(tagFILLSTOP);
    if (fill.stops < 0 || fill.firstStop % 4 != 0 || end > uint64_t(fill.size)) return false;
    // The stops mustn't overlap the fields before them.
    if (fill.stops > 0 && fill.firstStop < int32_t(sizeof fill)) return false;
    if (!std::isfinite(fill.centerX) || !std::isfinite(fill.centerY) || !std::isfinite(fill.angle)) return false;
    auto* stop = reinterpret_cast<tagFILLSTOP*>(reinterpret_cast<char*>(&fill) + fill.firstStop);
    for (int i = 0; i < fill.stops; ++i, ++stop) {
        detachFromPalette(stop->color);
        // Written as a negation so that NaN is refused too.
        if (!(stop->position >= 0 && stop->position <= 1)) return false;
    }
    return true;
}

bool acceptPen(std::vector<uint32_t>& data) {
    auto& pen = as<tagVNXPENSTYLEDATA>(data);
    detachFromPalette(pen.color);
    return pen.width >= 0 && pen.miterLimit >= 0 && std::isfinite(pen.nibAngle) && std::isfinite(pen.nibRatio);
}

bool acceptShadow(std::vector<uint32_t>& data) {
    auto& shadow = as<tagVNXSHADOWSTYLEDATA>(data);
    shadow.size = sizeof shadow;
    const uint32_t type = shadow.type & tagVNXSHADOWSTYLEDATA::typeMask;
    if (type == tagVNXSHADOWSTYLEDATA::solid) detachFromPalette(shadow.color);
    // The offsets are read as fractions only if they are relative; otherwise there is nothing to
    // test for being finite.
    if (!(shadow.type & tagVNXSHADOWSTYLEDATA::relative)) return true;
    return std::isfinite(shadow.x.part) && std::isfinite(shadow.y.part);
}

bool acceptArrow(std::vector<uint32_t>& data) {
    auto& arrow = as<tagVNXARROWSTYLEDATA>(data);
    // The bytes from the shape to the end of the data, which limit what the validation may read.
    const size_t room = data.size() * sizeof(uint32_t) - offsetof(tagVNXARROWSTYLEDATA, shape);
    return std::isfinite(arrow.inset) && fmpplFMegaPackValidate(&arrow.shape, uint32_t(room));
}

bool acceptFont(std::vector<uint32_t>& data) {
    auto& font = as<tagVNXFONTSTYLEDATA>(data);
    const size_t room = data.size() * sizeof(uint32_t) - offsetof(tagVNXFONTSTYLEDATA, face);
    // The name must end within the data, since it is used as a C string from here on. The negated
    // comparison also refuses a size of NaN.
    if (!std::memchr(font.face, 0, room) || !(font.size > 0 && font.size <= largestFont)) return false;
    // A font that isn't installed is noted but doesn't make the style invalid.
    if (font.face[0] && !isInstalledFont(font.face)) noteMissingFont(font.face);
    return true;
}

bool acceptParagraph(std::vector<uint32_t>& data) {
    const auto& paragraph = as<tagVNXPARAGRAPHSTYLEDATA>(data);
    return paragraph.alignment <= tagVNXPARAGRAPHSTYLEDATA::spread && paragraph.lineSpacing >= 0 &&
           paragraph.lineSpacing <= 100;
}

bool acceptText(std::vector<uint32_t>& data) {
    constexpr size_t head = offsetof(tagVNXTEXTSTYLEDATA, text);
    return textDataValidate(&as<tagVNXTEXTSTYLEDATA>(data).text, uint32_t(data.size() * sizeof(uint32_t) - head));
}
// The ids are part of the text itself. Listing them as references with role 0 makes GetReferences
// report them along with the others.
void findStylesInText(std::vector<uint32_t>& data, std::vector<StyleReference>& references) {
    forEachStyle(as<tagVNXTEXTSTYLEDATA>(data).text, [&](int32_t id) {
        references.push_back({id, 0});
        return true;
    });
}

constexpr uint32_t fillSize = sizeof(tagVNXFILLSTYLEDATA) + 4, penSize = sizeof(tagVNXPENSTYLEDATA) + 16;
// The position in this table is the index that make uses below, so a new class belongs at the end,
// or the numbers there must be changed too. Fill and transparency have the same data and differ in
// id and record code.
const StyleClass styleClasses[] = {
    {CLSID_VnxFillStyle, recordFillStyle, fillSize, acceptFill},
    {CLSID_VnxTransparencyStyle, recordTransparencyStyle, fillSize, acceptFill},
    {CLSID_VnxPenStyle, recordPenStyle, penSize, acceptPen},
    {CLSID_VnxShadowStyle, recordShadowStyle, sizeof(tagVNXSHADOWSTYLEDATA), acceptShadow},
    {CLSID_VnxArrowStyle, recordArrowStyle, sizeof(tagVNXARROWSTYLEDATA), acceptArrow},
    {CLSID_VnxFontStyle, recordFontStyle, sizeof(tagVNXFONTSTYLEDATA), acceptFont},
    {CLSID_VnxParagraphStyle, recordParagraphStyle, sizeof(tagVNXPARAGRAPHSTYLEDATA), acceptParagraph},
    {CLSID_VnxTextStyle, recordTextStyle, sizeof(tagVNXTEXTSTYLEDATA), acceptText, findStylesInText},
};

template <size_t index>
IUnknown* make() {
    return static_cast<IVnxStyle*>(new CStyle(styleClasses[index]));
}
const LibraryClasses classes{{CLSID_VnxFillStyle, make<0>},      {CLSID_VnxTransparencyStyle, make<1>},
                             {CLSID_VnxPenStyle, make<2>},       {CLSID_VnxShadowStyle, make<3>},
                             {CLSID_VnxArrowStyle, make<4>},     {CLSID_VnxFontStyle, make<5>},
                             {CLSID_VnxParagraphStyle, make<6>}, {CLSID_VnxTextStyle, make<7>}};
} // namespace

// Replaces an index into a palette by the colour it stands for, so that the style doesn't depend
// on the palette any more. Colours of other models keep their values.
void detachFromPalette(tagCOLORDATALITE& color) {
    if (color.model == ColorModel::palette) color = {ColorModel::rgb, CColor(&color).GetRGB(), 0};
    color.palette = 0;
}

HRESULT CStyle::GetClassID(CLSID* id) {
    if (!id) return E_INVALIDARG;
    *id = description.id;
    return S_OK;
}

// The pointer leads into the style's own data and becomes invalid when WriteData loads another
// record.
HRESULT CStyle::GetValue(const void** value) {
    if (!value) return E_INVALIDARG;
    *value = data.empty() ? nullptr : data.data();
    return *value ? S_OK : E_UNEXPECTED;
}

HRESULT CStyle::GetFlag(uint32_t* flag) {
    if (!flag) return E_INVALIDARG;
    *flag = 0;
    return S_OK;
}

// Styles other than fonts, and fonts without data, return S_FALSE and leave the structure
// untouched.
HRESULT CStyle::GetLogFont(LOGFONT* font) {
    if (!font) return E_INVALIDARG;
    if (description.recordCode != recordFontStyle || data.empty()) return S_FALSE;
    // A point is 1/72 of an inch, so a font of 12 points gets a sixth of px(96) as its height.
    const auto& own = as<tagVNXFONTSTYLEDATA>(data);
    *font = logFontOf(own.face, own.flags, own.charSet, px(96) * own.size / 72);
    return S_OK;
}

// Returns the references of the record first and then those found inside the data. The pointer is
// valid until the next WriteData.
uint32_t CStyle::GetReferences(const StyleReference** first) {
    *first = references.data();
    return uint32_t(references.size());
}

HRESULT CStyle::WriteData(const tagVNXTRANSPORTHEADER* record) {
    if (!record || (record->type & recordCodeMask) != description.recordCode) return E_INVALIDARG;
    if (!hasSoundReferences(*record) || record->references > maximumReferences) return E_INVALIDARG;
    // The body reaches from the header to the list of references, or to the end of the record if
    // there are none.
    const uint32_t end = record->references ? record->referenceIds : record->size;
    constexpr uint32_t start = sizeof *record;
    // Also keeps the subtraction below from wrapping around, and makes sure that the body consists
    // of whole words.
    if (end < start + description.size || end % 4 != 0) return E_INVALIDARG;
    return exported(
        [&] {
            std::vector<uint32_t> loaded((end - start) / 4);
            memcpy(loaded.data(), record + 1, end - start);
            // Happens before any member is changed, so a refused record leaves the previous
            // contents in place.
            if (!description.accept(loaded)) return E_INVALIDARG;
            references.clear();
            for (uint32_t i = 0; i < record->references; ++i)
                references.push_back(referenceAt(*record, i));
            // Must be set before the inner styles are appended. With one reference in the record
            // and three ids in a text, the list has four entries but inTable stays 1, so ReadData
            // doesn't write the inner ones a second time.
            inTable = references.size();
            if (description.findInner) description.findInner(loaded, references);
            data = std::move(loaded);
            return S_OK;
        },
        E_OUTOFMEMORY);
}

HRESULT CStyle::GetDataSize(uint32_t* size) {
    if (!size) return E_INVALIDARG;
    if (data.empty()) return E_UNEXPECTED;
    *size = uint32_t(sizeof(tagVNXTRANSPORTHEADER) + data.size() * 4 + inTable * referenceSize);
    return S_OK;
}

// The buffer may be larger than needed, but the record gets the exact size. The layout is the one
// that WriteData expects: header, data, references.
HRESULT CStyle::ReadData(uint32_t size, void* record) {
    uint32_t needed = 0;
    if (const HRESULT result = GetDataSize(&needed); FAILED(result)) return result;
    if (!record || size < needed) return E_INVALIDARG;
    // Marks records whose data contains style ids, which here are those of texts.
    const uint32_t flags = description.findInner ? uint32_t(recordInnerStyles) : 0;
    RecordWriter writer(record, description.recordCode | flags, needed);
    writer.putBytes(sizeof(tagVNXTRANSPORTHEADER), data.data(), data.size() * 4);
    putReferences(writer, uint32_t(sizeof(tagVNXTRANSPORTHEADER) + data.size() * 4),
                  std::span(references).first(inTable));
    return S_OK;
}

// Returns an empty holder for an unknown class and for data that WriteData refuses, so callers
// should check the result when the values come from outside.
Holder<IVnxStyle> makeStyle(const CLSID& id, const void* data, uint32_t size,
                            std::span<const StyleReference> references) {
    for (const StyleClass& known : styleClasses) {
        if (known.id != id) continue;
        // Short data still gets the smallest size of its class, as WriteData would refuse less,
        // and the sum is rounded up to a multiple of 4: 45 bytes become 48.
        const uint32_t body = (std::max(size, known.size) + 3) / 4 * 4, head = sizeof(tagVNXTRANSPORTHEADER);
        const auto total = uint32_t(head + body + references.size() * referenceSize);
        RecordBlock record(total);
        RecordWriter writer(record.data(), known.recordCode, total);
        writer.putBytes(head, data, size);
        putReferences(writer, head + body, references);
        auto style = Holder<IVnxStyle>::take(new CStyle(known));
        if (SUCCEEDED(style->WriteData(record.header()))) return style;
    }
    return {};
}

// Copies the block as it is behind the fields that precede it in the style, which stay zero. The
// size in the block must therefore cover its paragraphs, stages and characters.
Holder<IVnxStyle> makeTextStyle(const tagTEXTDATA& text) {
    constexpr size_t head = offsetof(tagVNXTEXTSTYLEDATA, text);
    std::vector<char> data(head + text.size);
    std::memcpy(data.data() + head, &text, text.size);
    return makeStyle(CLSID_VnxTextStyle, data.data(), uint32_t(data.size()));
}
