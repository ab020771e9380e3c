// Fuzz test of records of objects and styles: loads them, and uses the result like documents do.
#include "drawing/geometry/matrix.h"
#include "drawing/objects/picture_record.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/objects/test_objects.h"

namespace {
// A text is laid out only when it is used.
void showText(int32_t text, StylesOnly& document) {
    const auto object = newObject(CLSID_VnxTextObject, document);
    const POINT frame[4] = {{0, 0}, {30000, 0}, {30000, 20000}, {0, 20000}};
    RECT bounds;
    object->SetFrame(frame);
    object->SetStyle(textRole, text);
    // The bounds themselves don't matter: asking for them makes the text use its styles.
    object->GetBounds(&bounds, IVnxDrawObject::withShadow);
}

void useStyle(const CLSID& id, const Bytes& record, StylesOnly& document) {
    IVnxStyleList& styles = *document.styles;
    Holder<IVnxStyle> style;
    // Rejecting a record is a normal result and ends the attempt. Only abort() reports an error to
    // the fuzzer.
    if (FAILED(styles.CreateStyle(id, style.out())) || FAILED(style->WriteData(headerOf(record)))) return;
    int32_t number = -1;
    if (FAILED(styles.AddStyle(style.get(), &number))) return;
    Holder<IVnxStyle> copy;
    if (FAILED(styles.CopyStyle(number, copy.out()))) abort(); // records that were written by a style must be accepted
    if (id == CLSID_VnxTextStyle) showText(number, document);
    // These styles have an effect only through a text, so a short one is made that names the new
    // style in both places.
    if (id == CLSID_VnxFontStyle || id == CLSID_VnxParagraphStyle) {
        const AddedStyle text(&styles, makeText({{number, {{"a b", number}}}}));
        showText(text.id(), document);
    }
    // The document is shared by all inputs, so styles that weren't released would pile up during a
    // run.
    styles.ReleaseStyleRef(number);
}

void useObject(const CLSID& id, const Bytes& record, StylesOnly& document) {
    const auto object = newObject(id, document);
    if (FAILED(object->WriteData(headerOf(record)))) return;
    RECT bounds;
    const POINT place = {50, 50};
    object->GetBounds(&bounds, IVnxDrawObject::withShadow);
    // The result is ignored, as any answer will do for an arbitrary record.
    object->HitTest(&place, 5, IVnxDrawObject::wholeArea, nullptr);
    const Bytes own = recordOf(*object), outline = recordOf(*object, recordCurve);
    if (own.empty()) return; // only styles were changed
    // What an object writes must be readable by a new object of the same class. The outline gets
    // the same test with a curve, as any shape may be converted to one.
    if (newObject(id, document)->WriteData(headerOf(own)) != S_OK) abort();
    if (!outline.empty() && newObject(CLSID_VnxCurve, document)->WriteData(headerOf(outline)) != S_OK) abort();
    // The sides are (100, 10) and (-10, 90), so the frame is slightly skewed as well as turned,
    // and differs from an upright rectangle.
    const POINT frame[4] = {{0, 0}, {100, 10}, {90, 100}, {-10, 90}};
    object->SetFrame(frame);
    tagTRANSFORMMATRIX2D turn;
    mtMakeRotationMatrix(&turn, nullptr, 7, 7, 33);
    object->Transform(&turn);
}
} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Created with the first input and kept, as building it for each input would slow down the
    // run.
    static const auto document = Holder<StylesOnly>::take(new StylesOnly);
    // A shorter input doesn't even hold the header, which is read below.
    if (size < sizeof(tagVNXTRANSPORTHEADER)) return 0;
    Bytes record(data, data + size);
    const auto length = uint32_t(size); // callers have checked the size before
    // The length at the start of the record is replaced by the real one: an input of 40 bytes says
    // 40, whatever it said before.
    memcpy(record.data(), &length, sizeof length);
    // Paths are accepted from this process only.
    if (headerOf(record)->reserved == uint32_t(PictureSource::path)) return 0;
    // The same record is offered to every class in turn, and those that reject it return early.
    // Records thus also reach classes they weren't written for.
    for (const CLSID* id : {&CLSID_VnxFillStyle, &CLSID_VnxTransparencyStyle, &CLSID_VnxPenStyle, &CLSID_VnxShadowStyle,
                            &CLSID_VnxArrowStyle, &CLSID_VnxBitmapStyle, &CLSID_VnxFontStyle, &CLSID_VnxParagraphStyle,
                            &CLSID_VnxTextStyle})
        useStyle(*id, record, *document);
    for (const CLSID* id : {&CLSID_VnxRectangle, &CLSID_VnxEllipse, &CLSID_VnxCurve, &CLSID_VnxGroupBegin,
                            &CLSID_VnxStar, &CLSID_VnxBitmapObject, &CLSID_VnxTextObject, &CLSID_VnxTable})
        useObject(*id, record, *document);
    return 0;
}
