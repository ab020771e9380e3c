/*
 * Turns the data of an IDataObject into objects on a layer, or into a colour for an object that is
 * there already. `paste` goes through the table `formats`, asks with `offered` whether the source
 * has a format, fetches the data and hands them to the function of that entry. These functions
 * check the data before they open an undo step, so after a failure the next format starts with an
 * unchanged document. Placement computes where new objects go, and `insert` adds a single one and
 * selects it.
 */
#include "v3_engine/interfaces/paste.h"

#include <algorithm>
#include <cstring>

#include "imaging/core/image_sources.h"
#include "platform/base/memory_block.h"
#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/clipboard.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/change.h"
#include "v3_engine/document/document_file.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/editing/selection_commands.h"
#include "v3_engine/editing/selection_summary.h"
#include "v3_engine/interfaces/document_storage.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/metafile.h"
#include "v3_engine/texts/art_text.h"

namespace {
// An inch is 25.4 mm, so a document unit is a thousandth of a millimetre, and a pixel is about
// 264.6 units.
constexpr double unitsPerInch = 25400, pixelsPerInch = 96;

// Computes the places of new objects with a known size, with known proportions only, or with neither.
class Placement {
public:
    explicit Placement(const V3PasteRequest& request)
        : target(request.target)
        , drop(request.drop) {}

    // A drop point becomes the upper left corner; otherwise the object is centred in the target,
    // even if it is larger. With a target from 0 to 210000 and a width of 50000, the left edge is
    // (0 + 210000 - 50000) / 2 = 80000. The sum is made in double, so large coordinates can't
    // overflow.
    RECT sized(double width, double height) const {
        const double x = drop ? drop->x : (double(target.left) + target.right - width) / 2;
        const double y = drop ? drop->y : (double(target.top) + target.bottom - height) / 2;
        return {cut(x), cut(y), cut(x + width), cut(y + height)};
    }
    // Takes half the width of the target, and the height that follows from the proportions.
    // Extents of -400 and -300 in a target 200000 wide give 100000 by 75000. `width` must not be
    // 0, which pasteMetafile checks first.
    RECT shaped(double width, double height) const {
        const double across = target.width() / 2.0;
        return sized(across, across * std::abs(height) / std::abs(width));
    }
    RECT anywhere() const { return sized(target.width() / 2.0, target.height() / 2.0); }
    // Objects that have a position already keep it if it is visible.
    POINT moved(const CV3Bounds& box) const {
        const CV3Bounds shown{target.left, target.top, target.right, target.bottom, true};
        // Touching the target is enough to stay. A box with its left edge at 500000 and a width of
        // 20000 is outside a target from 0 to 200000, so it is centred at 90000 and moves by
        // -410000.
        if (!drop && box.Intersects(shown)) return {};
        const RECT to = sized(box.Width(), box.Height());
        return {to.left - box.left, to.top - box.top};
    }

private:
    const RECT target;
    const std::optional<POINT> drop;
};

void insert(CV3DocData& data, const CV3Place& layer, std::shared_ptr<CV3Object> object) {
    const CV3UndoStep step(data);
    data.selection.Clear();
    CV3Place place = layer;
    // The selection needs a place with the node in it, which exists only after the insertion.
    place.object = data.InsertObject(layer, std::move(object), nullptr, false).shared_from_this();
    data.selection.Select(place);
}

// With TYMED_HGLOBAL, the block has the bytes of a compound file.
HRESULT openStorage(const STGMEDIUM& medium, Holder<IStorage>& storage) {
    if (medium.tymed == TYMED_ISTORAGE) {
        storage = medium.pstg;
        return storage ? S_OK : E_FAIL;
    }
    Holder<ILockBytes> bytes;
    // With false, the block isn't freed together with `bytes`. It still belongs to the medium,
    // which `paste` releases.
    const HRESULT result = CreateILockBytesOnHGlobal(medium.hGlobal, false, bytes.out());
    return SUCCEEDED(result) ? StgOpenStorageOnILockBytes(bytes.get(), STGM_READ | STGM_SHARE_EXCLUSIVE, storage.out())
                             : result;
}

HRESULT pasteStored(CV3DocData& data, const V3PasteRequest& request, const STGMEDIUM& medium) {
    Holder<IStorage> storage;
    // The data are read into a drawing of their own, so if they are damaged or have no objects,
    // the document hasn't been touched yet.
    CV3DocData drawing;
    HRESULT result = openStorage(medium, storage);
    if (SUCCEEDED(result)) result = readDocument(*storage, {}, drawing);
    if (FAILED(result) || drawing.CountObjects() == 0) return E_FAIL;
    const CV3UndoStep step(data);
    takeDrawing(drawing, data, request.layer);
    // Relies on takeDrawing to leave the new objects selected, since both their bounds and the
    // move go by the selection.
    moveSelection(data, Placement(request).moved(V3SelectionSummary(data.selection).bounds));
    return S_OK;
}

// The data are a font and one letter.
HRESULT pasteSymbol(CV3DocData& data, const V3PasteRequest& request, const STGMEDIUM& medium) {
    struct Block {
        int32_t height, width, escapement, orientation, weight;
        uint8_t italic, underline, strikeOut, charset, outPrecision, clipPrecision, quality, pitchAndFamily;
        char face[32];
        char letter;
    } block;
    // Five numbers, eight bytes, 32 characters and the letter make 20 + 8 + 32 + 1 = 61. sizeof
    // would be 64 because of the padding at the end, and would refuse a block that has just the
    // data.
    constexpr size_t size = 61;
    const BlockLock bytes(medium.hGlobal);
    if (!bytes || bytes.size() < size) return E_FAIL;
    std::memcpy(&block, bytes.get(), size);
    if (block.letter == 0) return E_FAIL;

    CV3TextStyle style;
    // A name that fills all 32 bytes has no terminator, so the search for its end is limited.
    style.fontName = toUtf8({block.face, strnlen(block.face, sizeof block.face)});
    style.font = {.weight = std::clamp(block.weight, 0, 1000),
                  .italic = block.italic,
                  .charset = block.charset,
                  .pitchAndFamily = block.pitchAndFamily};
    constexpr double pointsPerPixel = 0.75, usual = 12, largest = 1000;
    // The sign of the height is ignored: -32 pixels give 24 points. 0 gives the usual 12, and
    // large values stop at 1000. The conversion to double comes before std::abs, because the
    // lowest int32_t has no positive counterpart.
    const double points = std::min(std::abs(double(block.height)) * pointsPerPixel, largest);
    style.size = float(points > 0 ? points : usual);
    const auto text = std::make_shared<CV3ArtText>();
    text->SetDocument(&data);
    text->SetTextStyle(style, nullptr);
    text->SetText(std::string(1, block.letter), nullptr);
    CV3Fill white;
    white.kind = CV3Fill::solid;
    white.color = CV3Color(0xFFFFFF);
    white.centerX = white.centerY = 50;
    white.steps = 20;
    white.stops = {{CV3Color(0xFFFFFF), 0}, {CV3Color(), 100}};
    text->SetFill(white, nullptr);
    CV3Pen hairline;
    hairline.style = 0;
    text->SetPen(hairline, nullptr);
    text->SetPlacement({.hidesPath = true}, nullptr);

    const RECT& target = request.target;
    // Unlike in Placement, a drop point is the middle of the letter here, not its corner.
    const POINT center = request.drop.value_or(halfway({target.left, target.top}, {target.right, target.bottom}));
    const int half = CV3PathLetters(*text->GetTextStyle()).GetWidth(block.letter) / 2;
    // The text runs along a line as long as the letter is wide. With a width of 3000 and the
    // centre at (100000, 100000), it goes from (98500, 101500) to (101500, 101500).
    NodePath line;
    line.moveTo({center.x - half, center.y + half});
    line.lineTo({center.x + half, center.y + half});
    text->SetNodes(std::move(line.nodes), false, nullptr);
    insert(data, request.layer, text);
    return S_OK;
}

// Files can't be pasted. If there are some, no other format is tried.
HRESULT pasteFiles(CV3DocData&, const V3PasteRequest&, const STGMEDIUM& medium) {
    return GetDropFiles(medium.hGlobal).empty() ? S_FALSE : E_FAIL;
}

HRESULT pasteMetafile(CV3DocData& data, const V3PasteRequest& request, const STGMEDIUM& medium) {
    const BlockLock<METAFILEPICT> picture(medium.hMetaFilePict);
    if (!picture || picture.size() < sizeof(METAFILEPICT)) return E_FAIL;
    // The medium's own metafile goes away when `paste` releases the medium, so the object needs a
    // copy.
    Owned<HMETAFILE> copy(CopyMetaFile(picture->hMF));
    if (!copy) return E_FAIL;
    constexpr LONG isotropic = 7,
                   anisotropic = 8; // with these two, positive extents are a size; negative ones are only proportions
    const double width = picture->xExt, height = picture->yExt;
    const bool isSize = (picture->mm == isotropic || picture->mm == anisotropic) && width > 0 && height > 0;
    const Placement placement(request);
    constexpr double unitsPerHundredthMillimetre = 10;
    const auto object = std::make_shared<CV3Metafile>();
    object->SetMetafile(std::move(copy), object->GetExtent());
    // An extent of 0 has to be handled first, since `shaped` divides by the width. In mode 8,
    // extents of 5000 by 2500 are 50 by 25 mm, so 50000 by 25000 units. In modes other than 7 and
    // 8, even positive extents count only as proportions.
    object->SetCorners(
        frameOf(width == 0 || height == 0 ? placement.anywhere()
                : isSize ? placement.sized(width * unitsPerHundredthMillimetre, height * unitsPerHundredthMillimetre)
                         : placement.shaped(width, height)),
        nullptr);
    insert(data, request.layer, object);
    return S_OK;
}

HRESULT pasteImage(CV3DocData& data, const V3PasteRequest& request, OwnedImage image) {
    if (!image) return E_FAIL;
    // The size is taken at 96 pixels per inch, whatever resolution the image states: 192 pixels
    // become 50800 units. It must be read here, because the image is moved into the object below.
    const double width = KBLWidth(image.get()) * unitsPerInch / pixelsPerInch;
    const double height = KBLHeight(image.get()) * unitsPerInch / pixelsPerInch;
    const auto object = std::make_shared<CV3Bitmap>();
    object->SetDocument(&data);
    if (!object->SetImage(std::move(image))) return E_OUTOFMEMORY;
    object->SetCorners(frameOf(Placement(request).sized(width, height)), nullptr);
    insert(data, request.layer, object);
    return S_OK;
}
HRESULT pasteDib(CV3DocData& data, const V3PasteRequest& request, const STGMEDIUM& medium) {
    return pasteImage(data, request, OwnedImage(KBLCreateImageFromGlobal(medium.hGlobal)));
}
HRESULT pasteBitmap(CV3DocData& data, const V3PasteRequest& request, const STGMEDIUM& medium) {
    return pasteImage(data, request, OwnedImage(KBLCreateImageFromBitmap(medium.hBitmap)));
}

// The data are a colour model and a value. The part of the object under the pointer gets the colour. noColor removes
// the fill or outline, unless the object would be invisible then.
HRESULT pasteColor(CV3DocData& data, const V3PasteRequest& request, const STGMEDIUM& medium) {
    struct {
        uint32_t model, value;
    } block;
    const BlockLock bytes(medium.hGlobal);
    // A colour needs a point and a view to find its object, so it can't be pasted without a drop.
    if (!bytes || bytes.size() < sizeof block || !request.drop || !request.view) return E_FAIL;
    std::memcpy(&block, bytes.get(), sizeof block);
    const bool takesAway = block.model == CV3Color::noColor;
    if (block.model > CV3Color::hls && !takesAway) return E_FAIL;

    // HitTest expects ruler units, while the drop point is in document units.
    const RealPoint at{request.mapper.ToRulerX(request.drop->x), request.mapper.ToRulerY(request.drop->y)};
    const auto page = uint32_t(data.pages.IndexOf(*request.layer.page));
    V3ObjectRef ref;
    uint32_t hit = 0;
    if (request.objects->HitTest(request.view, &at, &request.mapper, page, IV3Objects::findEmpty, &ref, &hit) != S_OK)
        return E_FAIL;
    const CV3Color color(CV3ColorValue{.model = block.model, .value = block.value});
    const CV3Color* given = takesAway ? nullptr : &color;
    CV3Object& object = *ref.Get();
    const CV3LetterLook* letters = object.GetLetterLook();
    // Objects with a letter look have fill, pen and shadow in there, the others in the object
    // itself. Both are brought into one form, so that the checks and changes below are the same
    // for them.
    CV3LetterLook look = letters ? *letters : CV3LetterLook{object.GetFill(), object.GetPen(), object.GetShadow()};
    const bool hitsFill = hit & uint32_t(V3Hit::emptyInside), hitsPen = hit & uint32_t(V3Hit::letterOutline);
    const bool hitsPath = hit & uint32_t(V3Hit::textPath), hitsShadow = hit & uint32_t(V3Hit::shadow);
    // A shadow can't be removed this way. A fill stays if there is no outline, and an outline
    // stays if there is no fill.
    if (takesAway && (hitsShadow || (hitsFill && look.pen.style == CV3Pen::noOutline) ||
                      (hitsPen && look.fill.kind == CV3Fill::none)))
        return E_FAIL;
    if (hitsFill) {
        look.fill.SetKind(takesAway ? CV3Fill::none : CV3Fill::solid);
        if (given) look.fill.color = color;
    }
    if (hitsPen) look.pen = look.pen.WithColor(given);
    if (hitsShadow) look.shadow.color = color;
    const CV3UndoStep step(data);
    // The qualified name calls the base class version even if the object's class overrides SetPen.
    // The path gets its pen from the object itself, not from `look`.
    if (hitsPath) object.CV3Object::SetPen(object.GetPen().WithColor(given), &ref);
    if (letters && (hitsFill || hitsPen || hitsShadow)) object.SetLetterLook(look, &ref);
    if (!letters && hitsFill) object.SetFill(look.fill, &ref);
    if (!letters && hitsPen) object.SetPen(look.pen, &ref);
    if (!letters && hitsShadow) object.SetShadow(look.shadow, &ref);
    return S_OK;
}

struct Format {
    // A function, since registered formats get their numbers only at run time, while the table is
    // constexpr.
    UINT (*number)();
    DWORD media;
    HRESULT (*paste)(CV3DocData&, const V3PasteRequest&, const STGMEDIUM&); // returns S_FALSE to try the next format
};
template <const char* name>
UINT registered() {
    return RegisterClipboardFormat(name);
}
template <UINT format>
UINT known() {
    return format;
}
// The order decides what is pasted if a source offers several formats. Files come before the
// pictures, so that pasteFiles can end the search.
constexpr Format formats[] = {
    {registered<V3Formats::metafile>, TYMED_ISTORAGE | TYMED_HGLOBAL, pasteStored},
    {registered<V3Formats::symbol>, TYMED_HGLOBAL, pasteSymbol},
    {known<CF_HDROP>, TYMED_HGLOBAL, pasteFiles},
    {known<CF_METAFILEPICT>, TYMED_MFPICT, pasteMetafile},
    {known<CF_DIB>, TYMED_HGLOBAL, pasteDib},
    {known<CF_BITMAP>, TYMED_GDI, pasteBitmap},
    {registered<V3Formats::color>, TYMED_HGLOBAL, pasteColor},
};

// Returns nullopt if the data aren't available in this format, or only another one is allowed.
std::optional<FORMATETC> offered(IDataObject& data, const Format& format, const FORMATETC* only) {
    FORMATETC wanted;
    wanted.cfFormat = WORD(format.number());
    if (only && (only->cfFormat != wanted.cfFormat || !(only->tymed & format.media))) return std::nullopt;
    // Asks for one medium at a time, from the lowest bit up. For TYMED_ISTORAGE | TYMED_HGLOBAL,
    // which is 8 | 1, it tries 1, skips 2 and 4, whose masked value is 0, and then tries 8.
    for (DWORD medium = 1; medium <= format.media; medium <<= 1) {
        wanted.tymed = medium & format.media;
        if (wanted.tymed && data.QueryGetData(&wanted) == S_OK) return wanted;
    }
    return std::nullopt;
}
} // namespace

// Asks only for availability and fetches nothing, so true doesn't mean that `paste` will succeed:
// a list of files counts here, but is refused there.
bool hasPasteFormat(IDataObject& data, const FORMATETC* only) {
    return std::ranges::any_of(formats, [&](const Format& format) { return offered(data, format, only).has_value(); });
}

HRESULT paste(CV3DocData& data, const V3PasteRequest& request) {
    for (const Format& format : formats) {
        const std::optional<FORMATETC> wanted = offered(*request.data, format, request.only);
        STGMEDIUM medium;
        if (!wanted || FAILED(request.data->GetData(&*wanted, &medium))) continue;
        const HRESULT result = format.paste(data, request, medium);
        // Released whatever the result was, so a paste function must copy what it wants to keep.
        ReleaseStgMedium(&medium);
        if (result == S_OK) {
            data.selection.ForgetClosedLayers();
            return S_OK;
        }
        // Other failures go on to the next format. An empty list of files gives S_FALSE, and goes
        // on too.
        if (format.paste == pasteFiles && result != S_FALSE) return E_FAIL;
    }
    return E_FAIL;
}
