/*
 * Builds styles, or commands that apply styles and colours, as records and hands them to a
 * document file together with a target. The functions for single styles describe the style in a
 * lambda; sendMade() runs it, copies the style into a record and passes that to send(), which
 * gives back the id found in the record afterwards. A style that refers to others takes their ids,
 * so those have to be sent first. The stylePack functions only fill a buffer of the caller, and
 * styleCreateFont() adds to a style table without a file.
 */
#include "drawing/objects/style_transport.h"

#include <cmath>

#include "common/drawing/document.h"
#include "common/drawing/files.h"
#include "common/drawing/fonts.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/record_block.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/services/class_table.h"
#include "drawing/services/color.h"
#include "drawing/services/open_documents.h"
#include "drawing/services/stock_objects.h"
#include "platform/base/exported.h"

namespace {
constexpr int32_t none = IVnxStyleList::noStyle;
constexpr uint32_t head = sizeof(tagVNXTRANSPORTHEADER);

// The receiver of a style, and where to store the id of the style.
struct Way {
    // May be null for records that make no style, as in styleTransportApplyStyles(); sendMade()
    // requires it.
    int32_t* id;
    IUnknown* file;
    CRecordTarget* target;
};

// The id is read from the record after PutRecord(), so the record has to be writable and stay
// alive during the call. If that fails, `*way.id` isn't touched.
HRESULT send(const Way& way, tagVNXTRANSPORTHEADER& record, uint32_t flags = 0) {
    const auto file = Holder<IVnxDocumentFile>::query(way.file);
    if (!file) return E_INVALIDARG;
    const HRESULT result = file->PutRecord(&record, flags, way.target);
    if (way.id && SUCCEEDED(result)) *way.id = record.ownStyle;
    return result;
}

template <typename Make>
HRESULT sendMade(const Way& way, Make make) {
    if (!way.id || !way.file) return E_INVALIDARG;
    *way.id = none;
    // `make` runs in here as well, so running out of memory while the style is built becomes a
    // result code. It returns an empty holder to refuse its arguments, which gives E_INVALIDARG.
    return exported(
        [&]() -> HRESULT {
            const Holder<IVnxStyle> style = make();
            uint32_t size = 0;
            if (!style || FAILED(style->GetDataSize(&size))) return E_INVALIDARG;
            RecordBlock record(size);
            style->ReadData(size, record.data());
            return send(way, *record.header());
        },
        E_OUTOFMEMORY);
}

const CLSID& fillClass(uint32_t recordType) {
    return recordType == recordTransparencyStyle ? CLSID_VnxTransparencyStyle : CLSID_VnxFillStyle;
}

// The user's current settings for texts.
class TextCommands {
public:
    // Without an active document or its state, `state` is -1. Each getter then reports nothing,
    // and the callers get the default look.
    TextCommands() {
        Holder<IVnxDocument> document;
        if (KmfGetActiveDocument2(document.outVoid(), IVnxDocument::iid) == S_OK && document)
            document->GetUIManager(ui.out());
        if (!ui || FAILED(ui->FindState(&UIStates::document, &state))) state = -1;
    }
    // Begins with complete defaults, and each setting replaces its own only if it could be read. A
    // size that is zero, negative or NaN leaves 12 points.
    TextLook font() const {
        TextLook look = {"Arial", 0, 12, 1, blackFill, none};
        const auto fonts = stockObject<IVnxFontManager>(CLSID_VnxFontManager);
        if (int32_t face = 0; get(ObjectCell::fontFace, face) && fonts) fonts->GetFontName(face, &look.face);
        get(ObjectCell::charSet, look.charSet);
        if (float size = 0; get(ObjectCell::fontSize, size) && size > 0) look.size = size;
        // The four items have to follow each other in the order of the font flags: item 0 sets
        // bold (1), item 1 italic (2), item 2 underline (4), item 3 strikeOut (8).
        for (int i = 0; i < 4; ++i)
            if (isChecked(ObjectCell::firstFontFlag + i)) look.flags |= 1u << i;
        return look;
    }
    ParagraphLook paragraph() const {
        ParagraphLook look;
        get(ObjectCell::alignment, look.alignment);
        // A value beyond the last known alignment is replaced, so it doesn't get into a style.
        if (look.alignment > tagVNXPARAGRAPHSTYLEDATA::spread) look.alignment = tagVNXPARAGRAPHSTYLEDATA::left;
        if (float spacing = 0; get(ObjectCell::lineSpacing, spacing) && spacing > 0) look.lineSpacing = spacing;
        return look;
    }

private:
    template <typename Value>
    bool get(int item, Value& value) const {
        Value read = {};
        // Reads into a local first, so a failed read can't spoil the default in `value`. The type
        // of `value` has to match what the item stores, as only its address is passed.
        if (state < 0 || ui->GetItemData(state, item, &read) != S_OK) return false;
        value = read;
        return true;
    }
    bool isChecked(int item) const {
        int bits = 0;
        // Only the two lowest bits count, and they must be exactly 1: 5 is checked, 2 and 3 are
        // not.
        return state >= 0 && ui->GetItemValue(state, item, &bits) == S_OK && (bits & 3) == 1;
    }
    // Used only while `state` is at least 0, which implies that it was found.
    Holder<IVnxUIManager> ui;
    int state = -1;
};
} // namespace

// The unnamed int is ignored, here and in the other functions that have one. `recordType` decides
// between a transparency and a normal fill with the same data.
HRESULT styleTransportSolidFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, uint32_t rgb,
                                uint32_t recordType) {
    return sendMade({id, file, target}, [&] {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::solid;
        fill.setColor({0, rgb, 0});
        return makeStyle(fillClass(recordType), &fill, sizeof fill);
    });
}

HRESULT styleTransportGradientFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, int kind, float x, float y,
                                   float angle, int steps, int stopCount, const tagFILLSTOP* stops,
                                   uint32_t recordType) {
    // Bounds the count before it is multiplied into a length. `stops` may be null only if there
    // are none.
    constexpr int mostStops = 1 << 16;
    if (stopCount < 0 || stopCount > mostStops || (stopCount > 0 && !stops)) return E_INVALIDARG;
    return sendMade({id, file, target}, [&] {
        // The stops begin 4 bytes behind the fixed part, and `firstStop` tells the reader this
        // offset. The vector starts out zeroed, so the gap is zero too.
        constexpr uint32_t start = sizeof(tagVNXFILLSTYLEDATA) + 4;
        const size_t length = size_t(stopCount) * sizeof *stops;
        tagVNXFILLSTYLEDATA fill;
        fill.kind = kind;
        fill.stops = stopCount;
        fill.firstStop = start;
        fill.centerX = x;
        fill.centerY = y;
        constexpr auto round = float(2 * M_PI);
        // Brings the angle into one turn from 0 on. fmod keeps the sign, so a negative rest gets a
        // full turn added: -90 degrees become 270, here in radians.
        fill.angle = std::fmod(angle, round) + (std::fmod(angle, round) < 0 ? round : 0);
        fill.steps = steps;
        std::vector<char> data(start + length);
        std::memcpy(data.data(), &fill, sizeof fill);
        if (stopCount > 0) std::memcpy(data.data() + start, stops, length);
        // `kind` comes from the caller; one that isn't a gradient ends as E_INVALIDARG through the
        // empty holder.
        return fill.isGradient() ? makeStyle(fillClass(recordType), data.data(), uint32_t(data.size()))
                                 : Holder<IVnxStyle>();
    });
}

HRESULT styleTransportBitmap(int32_t* id, IUnknown* file, CRecordTarget* target, int, HIMAGE image) {
    return sendMade({id, file, target}, [&] {
        // The style is made by loading a record of 36 bytes whose last 4 are the image handle.
        constexpr uint32_t size = 36, imagePlace = 32;
        RecordBlock named(size);
        RecordWriter(named.data(), recordBitmapStyle, size).put(imagePlace, int32_t(image));
        auto style = createObject<IVnxStyle>(CLSID_VnxBitmapStyle);
        return SUCCEEDED(style->WriteData(named.header())) ? std::move(style) : Holder<IVnxStyle>();
    });
}

HRESULT styleTransportBitmapFill(int32_t* id, IUnknown* file, CRecordTarget* target, int, int tiled, int width,
                                 int height, int32_t bitmap, uint32_t recordType) {
    return sendMade({id, file, target}, [&] {
        tagVNXFILLSTYLEDATA fill;
        fill.kind = tagVNXFILLSTYLEDATA::bitmap;
        fill.tiled = tiled;
        // For a bitmap fill these two fields carry the size of the picture and not stops. The
        // bitmap itself is a style of its own, named by a reference.
        fill.stops = width;
        fill.firstStop = height;
        std::vector<StyleReference> references;
        if (bitmap != none) references.push_back({bitmap, bitmapRole});
        return makeStyle(fillClass(recordType), &fill, sizeof fill, references);
    });
}

HRESULT styleTransportPen(int32_t* id, IUnknown* file, CRecordTarget* target, int, const tagVNXPENSTYLEDATA& pen,
                          int32_t start, int32_t end) {
    return sendMade({id, file, target}, [&] {
        // An end without an arrow gets no reference at all, as `none` isn't a style. The role
        // tells the ends apart, so the order in the list doesn't matter.
        std::vector<StyleReference> arrows;
        if (start != none) arrows.push_back({start, startArrow});
        if (end != none) arrows.push_back({end, endArrow});
        return makeStyle(CLSID_VnxPenStyle, &pen, sizeof pen, arrows);
    });
}

HRESULT styleTransportShadow(int32_t* id, IUnknown* file, CRecordTarget* target, int,
                             const tagVNXSHADOWSTYLEDATA& shadow) {
    return sendMade({id, file, target}, [&] { return makeStyle(CLSID_VnxShadowStyle, &shadow, sizeof shadow); });
}

HRESULT styleTransportFont(int32_t* id, IUnknown* file, CRecordTarget* target, int, std::string_view face,
                           uint32_t flags, float points, int charSet, int32_t fill, int32_t pen) {
    return sendMade({id, file, target}, [&] {
        // Only the low byte of the character set is kept, so -1 becomes 255.
        return makeFont({std::string(face), flags, points, uint32_t(charSet & 0xFF), fill, pen});
    });
}

HRESULT styleTransportParagraph(int32_t* id, IUnknown* file, CRecordTarget* target, int, uint32_t alignment,
                                float lineSpacing, int32_t font) {
    return sendMade({id, file, target}, [&] { return makeParagraph({alignment, lineSpacing}, font); });
}

HRESULT styleTransportText(int32_t* id, IUnknown* file, CRecordTarget* target, int, std::string_view text,
                           int32_t paragraph) {
    return sendMade({id, file, target}, [&] { return makeText(replaceText({{paragraph, {{}}}}, text)); });
}

HRESULT styleTransportRichText(int32_t* id, IUnknown* file, CRecordTarget* target, int, const tagTEXTDATA* text) {
    // No text gives an empty holder, which sendMade() turns into E_INVALIDARG.
    return sendMade({id, file, target}, [&] { return text ? makeTextStyle(*text) : Holder<IVnxStyle>(); });
}

HRESULT styleTransportFontFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int) {
    return sendMade({id, file, target}, [] { return makeFont(TextCommands().font()); });
}

HRESULT styleTransportParagrapFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int, int32_t font) {
    return sendMade({id, file, target}, [&] { return makeParagraph(TextCommands().paragraph(), font); });
}

// Sends three styles in the order of their references: the font, the paragraph that names the
// font, and the text that names the paragraph. The first failure ends the chain and leaves `id` at
// `none`; only the id of the text is given back.
HRESULT styleTransportEmptyTextFromUI(int32_t* id, IUnknown* file, CRecordTarget* target, int) {
    if (!id) return E_INVALIDARG;
    int32_t font = none, paragraph = none;
    *id = none;
    HRESULT result = styleTransportFontFromUI(&font, file, target, 0);
    if (SUCCEEDED(result)) result = styleTransportParagrapFromUI(&paragraph, file, target, 0, font);
    return SUCCEEDED(result) ? styleTransportText(id, file, target, 0, {}, paragraph) : result;
}

// Call it with a null buffer to learn the size, then again to fill. 0 means failure, also for the
// size if there are too many styles; the limit keeps the multiplication below within 32 bits.
// `ids` and `roles` are needed for filling even if `count` is 0.
uint32_t stylePackApplyStyles(void* buffer, uint32_t size, const int32_t* ids, const uint32_t* roles, uint32_t count) {
    constexpr uint32_t most = 1 << 16;
    if (count > most) return 0;
    const uint32_t needed = head + count * referenceSize;
    if (!buffer) return needed;
    if (size < needed || !ids || !roles) return 0;
    std::vector<StyleReference> references;
    for (uint32_t i = 0; i < count; ++i)
        references.push_back({ids[i], roles[i]});
    RecordWriter writer(buffer, recordApplyStyles, needed);
    putReferences(writer, head, references);
    return needed;
}

// Works with the same two calls. The record has 28 + 4 + 12 = 44 bytes: header, flags, colour. A
// null `color` is written as the model `none`.
uint32_t stylePackApplyColor(void* buffer, uint32_t size, uint32_t flags, const tagCOLORDATALITE* color) {
    constexpr uint32_t colorStart = head + sizeof flags, needed = colorStart + sizeof *color;
    if (!buffer) return needed;
    if (size < needed) return 0;
    RecordWriter writer(buffer, recordApplyColor, needed);
    writer.put(head, flags);
    writer.put(colorStart, color ? *color : tagCOLORDATALITE{ColorModel::none, 0, 0});
    return needed;
}

HRESULT styleTransportApplyStyles(IUnknown* file, CRecordTarget* target, uint32_t putFlags, const int32_t* ids,
                                  const uint32_t* roles, uint32_t count) {
    return exported(
        [&] {
            const uint32_t size = stylePackApplyStyles(nullptr, 0, ids, roles, count);
            // If the size couldn't be determined it is 0, but the block still gets room for a
            // header. The second call then returns 0 as well, and that is where the error is
            // reported.
            RecordBlock record(std::max(size, head));
            if (stylePackApplyStyles(record.data(), size, ids, roles, count) == 0) return E_INVALIDARG;
            return send({nullptr, file, target}, *record.header(), putFlags);
        },
        E_OUTOFMEMORY);
}

// The caller holds one use of the new style and ends it with ReleaseStyleRef(). `fill` and `pen`
// have to be ids in the same table or `noStyle`, as AddStyle() refuses references it doesn't know.
HRESULT styleCreateFont(int32_t* id, IVnxStyleList* styles, std::string_view face, uint32_t flags, float points,
                        int charSet, int32_t fill, int32_t pen) {
    if (!id || !styles) return E_INVALIDARG;
    *id = none;
    return exported(
        [&] {
            const auto font = makeFont({std::string(face), flags, points, uint32_t(charSet & 0xFF), fill, pen});
            return styles->AddStyle(font.get(), id);
        },
        E_OUTOFMEMORY);
}
