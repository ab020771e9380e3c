// Creates objects, and sets their contents.
#include <algorithm>

#include "platform/base/numbers.h"
#include "platform/geometry/plane.h"
#include "v3_engine/interfaces/objects_part.h"
#include "v3_engine/interfaces/text_tools.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/ellipse.h"
#include "v3_engine/objects/metafile.h"
#include "v3_engine/objects/polygon_shape.h"
#include "v3_engine/objects/rectangle.h"
#include "v3_engine/texts/art_text.h"
#include "v3_engine/texts/text_block.h"

namespace {
POINT toPoint(const CV3Mapper& mapper, double x, double y) { return {mapper.FromRulerX(x), mapper.FromRulerY(y)}; }
// Converts the corners one by one and keeps their order, so turned or slanted frames survive and
// the result still begins at the upper left corner.
Frame toFrame(const CV3Mapper& mapper, const V3Corners& corners) {
    Frame frame;
    std::ranges::transform(corners, frame.begin(), [&](RealPoint at) { return toPoint(mapper, at.x, at.y); });
    return frame;
}

// Gives null for a null reference, for one without an object and for an object of another kind, so
// callers need just one test. The returned pointer shares the ownership, which keeps the object
// alive during the call.
template <typename Kind>
std::shared_ptr<Kind> as(const V3ObjectRef* ref) {
    return ref ? std::dynamic_pointer_cast<Kind>(ref->Get()) : nullptr;
}

// Places the shape upright in the middle of the box.
void placeInBox(CV3PolygonShape& shape, POINT a, POINT b) {
    // The corners can come in either order. Converting to double before subtracting keeps far
    // apart coordinates from overflowing a LONG.
    const double width = std::abs(double(b.x) - a.x), height = std::abs(double(b.y) - a.y);
    const POINT center = halfway(a, b);
    // The second point lies straight above the center, at half the shorter side. A box from (0, 0)
    // to (100, 60) gives the center (50, 30) and the point (50, 0).
    shape.SetPoints(center, {center.x, cut(center.y - std::min(width, height) / 2)}, nullptr);
}

// Uses at most the first 10 entries and ignores further ones without an error. A null pointer with
// a count of 0 gives an empty span.
std::span<const KblTransparencyEntry> known(const KblTransparencyEntry* entries, uint32_t count) {
    constexpr uint32_t most = 10;
    return {entries, std::min(count, most)};
}
} // namespace

// The common frame of the calls that create objects: `make` fills in the new object, which already
// has its document by then. `out` is written only after `make` has succeeded, so a failure leaves
// the caller's reference as it was and frees the object. The empty place in the result makes the
// reference a detached one.
template <typename Kind, typename Make>
HRESULT ObjectsPart::create(V3ObjectRef* out, const Make& make) {
    return with([&](CV3DocData& data) {
        const auto made = std::make_shared<Kind>();
        made->SetDocument(&data);
        if (const HRESULT result = make(*made); FAILED(result)) return result;
        *out = {{}, made};
        return S_OK;
    });
}

HRESULT ObjectsPart::CreateEllipse(V3ObjectRef* out, const CV3Mapper* mapper, const V3Corners* corners) {
    if (!out || !mapper || !corners) return E_INVALIDARG;
    return create<CV3Ellipse>(out, [&](CV3Ellipse& made) {
        // The place is null here and in the other creating calls, because the new object isn't on
        // a page yet. Calls that change existing objects pass the place from a V3ObjectStep
        // instead.
        made.SetCorners(toFrame(*mapper, *corners), nullptr);
        return S_OK;
    });
}

HRESULT ObjectsPart::CreatePolyline(V3ObjectRef* out) {
    return out ? create<CV3Polyline>(out, [](CV3Polyline&) { return S_OK; }) : E_INVALIDARG;
}

HRESULT ObjectsPart::AddPolylineNode(const V3ObjectRef* ref, const CV3Mapper* mapper, double x, double y, int32_t in,
                                     int32_t out) {
    const auto line = as<CV3Polyline>(ref);
    // Checked before the numbers are cast to NodeLink. This applies to `in` of the first node too,
    // although its value isn't used.
    const auto isLink = [](int32_t link) { return link >= 0 && link <= int32_t(NodeLink::lastLeg); };
    if (!line || !mapper || !isLink(in) || !isLink(out)) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        const V3ObjectStep step(data, *ref);
        std::vector<PathNode> nodes = line->GetNodes();
        // `in` replaces the `out` that was given with the previous node. If A was added with out =
        // p and B follows with in = q, the link between them is q. Thus `out` of a node lasts only
        // until the next one is added.
        if (!nodes.empty()) nodes.back().out = NodeLink(in); // both ends of a link have the same value
        nodes.push_back({toPoint(*mapper, x, y), nodes.empty() ? NodeLink::none : NodeLink(in), NodeLink(out)});
        line->SetNodes(std::move(nodes), true, step.place);
        return S_OK;
    });
}

HRESULT ObjectsPart::CreateRectangle(V3ObjectRef* out, const CV3Mapper* mapper, const V3Corners* corners,
                                     int32_t roundingMode, double radius) {
    if (!out || !mapper || !corners) return E_INVALIDARG;
    return create<CV3Rectangle>(out, [&](CV3Rectangle& made) {
        made.SetCorners(toFrame(*mapper, *corners), nullptr);
        // The radius is a length, not a position, so it is converted from units instead of ruler
        // coordinates.
        made.SetCornerStyle(CornerStyle(roundingMode), mapper->FromUnitsY(radius), nullptr);
        return S_OK;
    });
}

HRESULT ObjectsPart::CreatePolygon(V3ObjectRef* out, const CV3Mapper* mapper, double x1, double y1, double x2,
                                   double y2, int32_t corners) {
    if (!out || !mapper) return E_INVALIDARG;
    return create<CV3Polygon>(out, [&](CV3Polygon& made) {
        // The two positions are opposite corners of the box. The shape gets only its center and
        // one more point from them, so the number of corners can be set separately.
        placeInBox(made, toPoint(*mapper, x1, y1), toPoint(*mapper, x2, y2));
        made.SetCornerCount(corners, nullptr);
        return S_OK;
    });
}
HRESULT ObjectsPart::CreateStar(V3ObjectRef* out, const CV3Mapper* mapper, double x1, double y1, double x2, double y2,
                                int32_t corners, int32_t inner) {
    if (!out || !mapper) return E_INVALIDARG;
    return create<CV3Star>(out, [&](CV3Star& made) {
        placeInBox(made, toPoint(*mapper, x1, y1), toPoint(*mapper, x2, y2));
        made.SetStarParams(corners, inner, nullptr);
        return S_OK;
    });
}

HRESULT ObjectsPart::CreateParagraphText(V3ObjectRef* out, const CV3Mapper* mapper, const RulerRect* rect) {
    if (!out || !mapper || !rect) return E_INVALIDARG;
    return create<CV3ParaText>(out, [&](CV3ParaText& made) {
        made.SetCorners(frameOf(mapper->FromRulerRect(*rect)), nullptr);
        return S_OK;
    });
}

HRESULT ObjectsPart::SetParagraphText(const V3ObjectRef* ref, const CV3Mapper* mapper, const char* text,
                                      const V3TextAttributes* attributes, int32_t position) {
    const auto object = as<CV3ParaText>(ref);
    if (!object || !mapper || !text) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        const CV3Change change(data);
        const CV3TextContent& content = object->GetContent();
        // A negative position means the start, and one past the end means the end: with 5
        // characters, -3 becomes 0 and 9 becomes 5.
        const size_t at = std::min(size_t(std::max(position, 0)), content.characters.size());
        const CV3TextStyle* before = at > 0 ? content.characters[at - 1].GetStyle() : nullptr;
        // Given attributes come first, then the style of the preceding character, then the
        // document's default. At position 0 there is no preceding character, so the default is
        // used even if text follows. The style is copied, as the content it comes from is about to
        // change.
        const CV3TextStyle style = attributes ? styleOf(*attributes, *mapper)
                                   : before   ? *before
                                              : data.GetDefaultTextStyle();
        std::string letters;
        for (const char* letter = text; *letter; ++letter) { // each line becomes a paragraph
            // Skips the second half of a CR LF pair, whose CR has already been added. "a\r\nb\nc"
            // becomes "a\rb\rc".
            if (*letter == '\n' && letter != text && letter[-1] == '\r') continue;
            letters += *letter == '\n' ? '\r' : *letter;
        }
        // Returns before the step is made, so an empty text changes nothing.
        if (letters.empty()) return S_OK;
        const std::vector<CV3LooseText> parts = encodeLetters(letters, style);
        // Decodes the parts again and compares them with the input. If a letter got lost or
        // changed in the encoding, the call fails here, before the document or the object is
        // touched. This local string hides the function of the same name.
        std::string known;
        for (const CV3LooseText& part : parts)
            known += part.style.ToLetters(part.codes);
        if (known != letters) return E_FAIL;
        const V3ObjectStep step(data, *ref);
        CV3TextContent added;
        for (const CV3LooseText& part : parts) {
            // The characters of a part share one use of its style, which is entered in the
            // document's table of styles.
            const CV3TextStyleUse use = addTextStyle(data.GetTextStyles(), part.style);
            for (const char code : part.codes)
                added.characters.push_back({uint8_t(code), use});
        }
        // An empty object has no paragraph that could take the characters, so the content is set
        // as a whole, with a paragraph in the style of the first character. There is a first one,
        // because `letters` isn't empty and was matched by the codes.
        if (content.characters.empty()) {
            const CV3TextStyleUse first = added.characters[0].style;
            added.paragraphs = {{first, first, 0}};
            object->SetContent(std::move(added), step.place);
        } else {
            // Replaces 0 characters, which makes this a pure insertion.
            object->Replace(at, 0, std::move(added), step.place);
        }
        return S_OK;
    });
}

HRESULT ObjectsPart::RelayoutParagraphText(const V3ObjectRef* ref) {
    const auto text = as<CV3ParaText>(ref);
    if (!text) return E_INVALIDARG;
    return with([&](CV3DocData&) {
        // Sets the content the object already has. The place is null, unlike in
        // SetParagraphText().
        text->SetContent(text->GetContent(), nullptr);
        return S_OK;
    });
}

HRESULT ObjectsPart::GetParagraphInfo(const V3ObjectRef* ref, const CV3Mapper* mapper, int32_t position,
                                      V3TextAttributes* out) {
    const auto text = as<CV3ParaText>(ref);
    if (!text || !mapper || !out) return E_INVALIDARG;
    return with([&](CV3DocData&) {
        const CV3TextContent& content = text->GetContent();
        // Has to come before the clamp, whose upper limit would otherwise be below its lower one.
        if (content.characters.empty()) return E_FAIL;
        // Turns the position after a character into its index: 1 gives 0, and so do 0 and negative
        // positions. With 5 characters, 9 gives 4.
        const size_t at = std::clamp(size_t(std::max(position, 1)), size_t(1), content.characters.size()) - 1;
        const CV3TextStyle* letters = content.characters[at].GetStyle();
        const CV3TextStyleEntry* entry = content.paragraphs[content.GetParagraphAt(at)].style.GetEntry();
        if (!letters) return E_FAIL;
        *out = attributesOf(*letters, entry && entry->value ? *entry->value : *letters, *mapper);
        return S_OK;
    });
}

HRESULT ObjectsPart::CreateBitmapObjectSimple(V3ObjectRef* out, const CV3Mapper* mapper, HGLOBAL image,
                                              const V3Corners* corners) {
    return CreateBitmapObject(out, mapper, image, nullptr, corners, 0, nullptr);
}
HRESULT ObjectsPart::CreateBitmapObject(V3ObjectRef* out, const CV3Mapper* mapper, HGLOBAL image, HGLOBAL mask,
                                        const V3Corners* corners, uint32_t transparentCount,
                                        const KblTransparencyEntry* transparent) {
    // The list of transparent entries may be null only if its count is 0. The mask may be null in
    // any case.
    if (!out || !mapper || !image || !corners || (transparentCount > 0 && !transparent)) return E_INVALIDARG;
    return create<CV3Bitmap>(out, [&](CV3Bitmap& made) {
        made.SetCorners(toFrame(*mapper, *corners), nullptr);
        return made.SetImageFromBlocks(image, mask, known(transparent, transparentCount));
    });
}
HRESULT ObjectsPart::SetBitmapImageSimple(const V3ObjectRef* ref, HGLOBAL image) {
    return SetBitmapImage(ref, image, nullptr, 0, nullptr);
}
HRESULT ObjectsPart::SetBitmapImage(const V3ObjectRef* ref, HGLOBAL image, HGLOBAL mask, uint32_t transparentCount,
                                    const KblTransparencyEntry* transparent) {
    const auto bitmap = as<CV3Bitmap>(ref);
    if (!bitmap || !image || (transparentCount > 0 && !transparent)) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        const CV3Change change(data);
        // No V3ObjectStep is made here, since new images can't be undone. The document therefore
        // has to be marked as modified explicitly, and only if the object is on a page and the
        // result is exactly S_OK.
        const HRESULT result = bitmap->SetImageFromBlocks(image, mask, known(transparent, transparentCount));
        if (result == S_OK && ref->IsAttached()) data.SetModified(true);
        return result;
    });
}

HRESULT ObjectsPart::CreateMetafileObject(V3ObjectRef* out, const CV3Mapper* mapper, HMETAFILE metafile,
                                          const RECT* frame, const V3Corners* corners) {
    if (!out || !mapper || !metafile || !corners) return E_INVALIDARG;
    return create<CV3Metafile>(out, [&](CV3Metafile& made) {
        made.SetCorners(toFrame(*mapper, *corners), nullptr);
        // The corners must be set first, because without a frame the extent of the object is used.
        // Ownership passes to the object here; after E_INVALIDARG the caller still has it.
        made.SetMetafile(Owned<HMETAFILE>(metafile), frame ? *frame : made.GetExtent());
        return S_OK;
    });
}

HRESULT ObjectsPart::CreateArtText(V3ObjectRef* out) {
    return out ? create<CV3ArtText>(out, [](CV3ArtText&) { return S_OK; }) : E_INVALIDARG;
}

HRESULT ObjectsPart::SetArtText(const V3ObjectRef* ref, const CV3Mapper* mapper, const char* text,
                                const V3TextAttributes* font, BOOL update) {
    const auto object = as<CV3ArtText>(ref);
    if (!object || !mapper || !text) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        const CV3Change change(data);
        const CV3TextStyle* old = object->GetTextStyle();
        // Without a font the text keeps its present style, and the document's default is used if
        // it has none.
        CV3TextStyle style = font ? styleOf(*font, *mapper) : old ? *old : data.GetDefaultTextStyle();
        std::string lines;
        for (const char* letter = text; *letter; ++letter) {
            // Completes a lone LF to CR LF and leaves existing pairs alone, so "a\nb" becomes
            // "a\r\nb". Paragraph texts use a single CR instead.
            if (*letter == '\n' && (letter == text || letter[-1] != '\r')) lines += '\r';
            lines += *letter;
        }
        // Converted before the step is made, so letters the style can't express leave the object
        // unchanged.
        std::optional<std::string> bytes = style.ToBytes(lines);
        if (!bytes) return E_FAIL;
        const V3ObjectStep step(data, *ref);
        // The bytes were made for this style, so it is set before them.
        object->SetTextStyle(style, step.place);
        object->SetText(std::move(*bytes), step.place);
        // S_FALSE says that an update was requested for an object that isn't on a page. The text
        // has been set nevertheless.
        return update && !ref->IsAttached() ? S_FALSE : S_OK;
    });
}

HRESULT ObjectsPart::ApplyAttributeSlots(const V3ObjectRef* ref) {
    if (!ref || !ref->Get()) return E_INVALIDARG;
    return with([&](CV3DocData& data) {
        CV3Object& object = *ref->Get();
        const CV3LetterLook* letters = object.GetLetterLook();
        // Objects without a separate look for letters count as done, and no step is made for them.
        if (!letters) return S_OK;
        const V3ObjectStep step(data, *ref);
        // Fill and pen come from the object itself, while the letters keep their own shadow.
        object.SetLetterLook({object.GetFill(), object.GetPen(), letters->shadow}, step.place);
        return S_OK;
    });
}
