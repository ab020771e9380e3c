/*
 * Implements the pictures that scripts create, load, edit and save. An object holds a handle to a
 * shared Picture; its size, format and memory count change during the script's call, while pixel
 * work usually goes to the world's workshop as an order that captures the handle. New sizes must
 * therefore be known before the pixels exist. A loaded photograph may be in memory at a reduced
 * size, and needWhole brings in the whole one before work that depends on it. Change serves edits
 * in place, replace those that make a new image. The table at the end gives the functions their
 * script names.
 */
#include "photo_browser/publishing/script/script_image.h"

#include <algorithm>

#include "KPX5Res_galleries_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/refusals.h"
#include "imaging/core/saving.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/transparency.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/publishing/script/captions.h"
#include "photo_browser/publishing/script/script_binding.h"
#include "photo_browser/publishing/script/script_world.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/shell/failure_reason.h"
#include "platform/windows/format_text.h"

namespace {
constexpr int longestSide = 32'000;
constexpr int64_t mostPixels = 250'000'000;

// The 64-bit parameters keep the product from overflowing. Both limits are inclusive: 20,000 by
// 12,500 is exactly 250,000,000 pixels and passes, while 32,000 by 32,000 fails although each side
// is allowed.
bool isPossible(int64_t width, int64_t height) {
    return width > 0 && height > 0 && width <= longestSide && height <= longestSide && width * height <= mostPixels;
}

std::string filterRow(const KblFormatRecord& format) {
    return std::string(format.name) + "|*" + format.extension + "|";
}

std::string picturesToOpen() {
    std::string masks, rows;
    KblFormatRecord format;
    for (int i = 0; KBLEnumerateImportFormats(i, &format); ++i) {
        masks += (masks.empty() ? "*" : ";*") + std::string(format.extension);
        rows += filterRow(format);
    }
    return GetAppText(KPX5Res_ids::SupportedPictures) + "|" + masks + "|" + rows + "|";
}

// Both the rows of the save dialog and the check of the name chosen there depend on this, so a
// format added here appears in both.
bool isForPages(int format) { return format == jpegFormat || format == gifFormat || format == pngFormat; }

// Users aren't offered icons, but scripts may write one for the site.
bool canWrite(int format) {
    // Needed just as an output parameter; the answer is whether the format has an export extension
    // at all.
    std::string extension;
    return format == icoFormat || GetExportFormatExtension(extension, format);
}

std::string picturesToSave() {
    std::string rows;
    KblFormatRecord format;
    for (int i = 0; KBLEnumerateImportFormats(i, &format); ++i)
        if (isForPages(format.id)) rows += filterRow(format);
    return rows + "|";
}

// Runs in the background as the work of SaveAs. Returns an empty text on success, otherwise the
// message for the user.
std::string save(HIMAGE image, const std::string& path, int format, int quality, COLORREF ground) {
    tagKxlFormatInfo info;
    info.format = format;
    info.quality = quality;
    info.colorMode = info.rgb;
    info.flags = KBLIsImageTransparent(image) ? tagKxlFormatInfo::animated : 0u;
    const PictureAbilities abilities = abilitiesOf(format);
    // Stays null while the picture can be written as it is. Conversions go into this copy, because
    // the script may go on using the picture itself.
    OwnedImage fitting;
    if (abilities.transparency == PictureAbilities::Transparency::none && info.flags) {
        fitting = withProfile(flattenedPicture(image, ground), image);
        KBLSetImageTransparentEx(fitting.get(), 0);
        info.flags = 0;
    }
    // Must follow the flattening, so that the palette is made from the flattened copy if there is
    // one. The old copy lives until the new one is assigned.
    if (!(abilities.colors & PictureAbilities::trueColors)) fitting = paletteImage(fitting ? fitting.get() : image);
    KxlTakeRefusal(); // forgets earlier errors
    if (KxlSaveImageAs(path, fitting ? fitting.get() : image, info, Existing::replace)) return "";
    const std::string name = path::fileName(path);
    // A recorded refusal adds its reason to the message; without one, just the file name can be
    // given.
    if (const auto refusal = KxlTakeRefusal())
        return formatText(GetAppText(KPX5Res_ids::GalleryFileRefused), {name, FailureReason(*refusal)});
    return formatText(GetAppText(KPX5Res_ids::GalleryFileNotSaved), {name});
}

// Splitting a text into lines can't be interrupted, so very long texts are refused.
void checkCaption(const std::string& text) {
    constexpr size_t longest = 50'000;
    if (text.size() > longest) throw ScriptStop{"the text is too long for a picture"};
}

// The outline is limited here, so that callers can double it without overflow: it takes at most
// 2000 pixels of the width.
TextLook lookOf(const CScriptFont& font, int background, int outline, int outlineColor, int flags) {
    return {.font = font.description(),
            .color = COLORREF(font.color),
            .background = COLORREF(background),
            .outlineColor = COLORREF(outlineColor),
            .outline = std::clamp(outline, 0, 1000),
            .flags = flags};
}
} // namespace

// Returns this object's share of the memory count. Orders that are still waiting share the
// picture, so the pixels themselves may live longer than the object.
CScriptImage::~CScriptImage() { world.heldBytes -= bytes; }

// ---- having a picture -------------------------------------------------------------------------------------------

void CScriptImage::keep(SIZE newSize, SIZE inMemory) {
    // The two sizes differ for a reduced photograph: with 6000 by 4000 pixels reported and 1500 by
    // 1000 decoded, 6,000,000 bytes are counted.
    size = newSize;
    // The new count is stored before world.hold, which may throw. The destructor then subtracts
    // exactly what was added.
    const size_t before = std::exchange(bytes, size_t(inMemory.cx) * size_t(inMemory.cy) * 4);
    world.hold(before, bytes);
}

// Also resets an object that is already empty. Orders already given keep their own reference to
// the picture, so closing doesn't disturb them. Giving memory back can't exceed the limit, so keep
// doesn't throw here.
bool CScriptImage::Close() {
    picture = nullptr;
    photo = nullptr;
    format = 0;
    ground = white;
    keep({}, {});
    return true;
}

// Takes over an image that is already finished, so no order is needed. The previous picture is
// dropped first, and a null image leaves the object empty.
int CScriptImage::hold(OwnedImage image) {
    Close();
    if (!image) return 0;
    const SIZE whole{KBLWidth(image.get()), KBLHeight(image.get())};
    keep(whole, whole);
    picture = std::make_shared<Picture>();
    picture->image = std::move(image);
    return 1;
}

int CScriptImage::CreateNew(int width, int height, int color, int alpha) {
    Close();
    if (!isPossible(width, height)) return 0;
    OwnedImage image = filledImage(width, height, COLORREF(color));
    alpha = std::clamp(alpha, 0, 255);
    // An alpha of 255 is fully opaque and needs no plane. With release, the plane is handed over
    // to the image.
    if (image && alpha != 255) KBLSetImageTransparentEx(image.get(), filledPlane(width, height, alpha).release());
    const int held = hold(std::move(image));
    // Must come after hold, which calls Close and thereby resets the background to white.
    ground = COLORREF(color);
    return held;
}

// The old picture is gone even if the user cancels the dialog or the file can't be read; the
// object is then empty and the result 0.
int CScriptImage::Load(const std::string& file, int flags) {
    Close();
    const std::string path = world.chosenFile(file, flags, FileUse::read, picturesToOpen());
    if (path.empty()) return 0;
    const LoadedPhotoRef loaded = world.photos.load(path);
    if (!loaded->picture->image) return 0;
    // Scripts see the size of the whole photograph, while the memory count follows what was
    // decoded.
    keep(loaded->whole, loaded->decoded);
    picture = std::make_shared<Picture>();
    const HIMAGE image = loaded->picture->image.get();
    // Edits write into the object's image, so it gets one of its own and the loaded photograph
    // stays as it was.
    picture->image = withProfile(OwnedImage(KBLCreateImageFrom(image, 0)), image);
    photo = loaded;
    format = loaded->format;
    return 1;
}

int CScriptImage::CopyImage(const CScriptImage& source) {
    // Closing first would destroy the very picture that is to be copied.
    if (&source == this) return IsLoaded();
    Close();
    if (!source.picture) return 0;
    // While photo is set, the image in memory has the decoded size; otherwise it has the reported
    // one. A copy of a reduced photograph stays reduced and shares photo, so it can fetch the
    // whole picture by itself later.
    keep(source.size, source.photo ? source.photo->decoded : source.size);
    picture = std::make_shared<Picture>();
    photo = source.photo;
    format = source.format;
    ground = source.ground;
    world.workshop.order({.changes = picture,
                          .looksAt = {source.picture},
                          .bytes = bytes,
                          .work = [to = picture, from = source.picture] {
                              to->image = copiedPicture(from->image.get());
                              return std::string();
                          }});
    return 1;
}

// True means that saving was ordered, not that the file exists. Failures while writing come up
// later as the text returned by the order.
bool CScriptImage::SaveAs(const std::string& file, int format, int quality, int flags) {
    if (!picture) return false;
    const std::string path = world.chosenFile(file, flags, FileUse::write, picturesToSave());
    if (flags & DLG_SHOW_DIALOG)
        if (const int chosen = KBLGetFormatFileNDA(path.c_str()); isForPages(chosen)) format = chosen;
    // Folders aren't created: the parent must exist, and the path itself mustn't be a folder. An
    // empty path means that none was allowed or chosen.
    if (path.empty() || !canWrite(format) || folderExists(path) || !folderExists(path::parent(path))) return false;
    // Comes after the checks, so that a refused call doesn't cause a large photograph to be
    // decoded.
    needWhole();
    world.workshop.order(
        {.looksAt = {picture}, .writes = path, .bytes = bytes, .work = [=, from = picture, ground = ground] {
             return save(from->image.get(), path, format, quality, ground);
         }});
    this->format = format;
    return true;
}

// Right and bottom are exclusive here: 800 by 600 gives 0, 0, 800, 600. An empty object gives an
// empty rectangle.
std::unique_ptr<CScriptRect> CScriptImage::GetRect() const {
    return std::make_unique<CScriptRect>(RECT{0, 0, size.cx, size.cy});
}

// ---- changing it ------------------------------------------------------------------------------------------------

void CScriptImage::needWhole() {
    // Clearing photo makes further calls do nothing. Callers must call this before giving their
    // own order, which expects the whole image.
    const LoadedPhotoRef loaded = std::exchange(photo, nullptr);
    if (!loaded) return;
    world.photos.usedWhole();
    if (loaded->decoded.cx == size.cx && loaded->decoded.cy == size.cy) return;
    keep(size, size);
    // Nothing is lost by loading the file again, since photo is set only as long as the picture is
    // unchanged.
    world.workshop.order({.changes = picture, .bytes = bytes, .work = [to = picture, path = loaded->path] {
                              to->image = PhotoShelf::wholeImage(path);
                              return std::string();
                          }});
}

// The caller states the new size now and make delivers the pixels later, so both must agree. True
// means that the work was ordered.
bool CScriptImage::replace(SIZE newSize, Maker make, Detail detail) {
    if (!picture || !isPossible(newSize.cx, newSize.cy)) return false;
    // Has to precede the reset of photo, without which needWhole would find nothing to do.
    if (detail == Detail::whole) needWhole();
    photo = nullptr;
    format = 0;
    // Taken after needWhole, so it counts the whole picture. The old and the new image exist
    // together while make runs, hence the larger of the two counts is given to the workshop.
    const size_t before = bytes;
    keep(newSize, newSize);
    world.workshop.order(
        {.changes = picture, .bytes = std::max(before, bytes), .work = [to = picture, make = std::move(make)] {
             to->image = withProfile(make(to->image.get()), to->image.get());
             return to->image ? std::string() : GetAppText(KPX5Res_ids::GalleryPictureFailed);
         }});
    return true;
}

// For edits that keep the size: memory count and format stay as they are, unlike in replace.
bool CScriptImage::Change(Changer change) {
    if (!picture) return false;
    needWhole();
    world.workshop.order(
        {.changes = picture,
         .bytes = bytes,
         .work = [to = picture, rect = RECT{0, 0, size.cx - 1, size.cy - 1}, change = std::move(change)] {
             change(to->image.get(), rect);
             return std::string();
         }});
    return true;
}

bool CScriptImage::Resize(int width, int height, int flags) {
    // Checked here although replace does so too, because an empty object has width 0 and the scale
    // is divided by it.
    if (!picture) return false;
    const PhotoRequest request{width, height, bool(flags & GFX_KEEP_ASPECT)};
    const SIZE target = fittedSize(request, size);
    if (!isPossible(target.cx, target.cy)) return false;
    const double scale = double(target.cx) / size.cx;
    // The photo shelf is told of the request before replace drops the reference to the photograph.
    if (photo) world.photos.used(request);
    // Both sides must suffice. If 1500 by 1000 pixels of a larger photograph are decoded, a target
    // of 600 by 400 can be made from them, but 2000 by 1333 needs the whole file.
    const bool isEnough = photo && photo->decoded.cx >= target.cx && photo->decoded.cy >= target.cy;
    return replace(
        target,
        [=](HIMAGE image) {
            OwnedImage result = resizedPicture(image, target.cx, target.cy, flags);
            // Sharpening makes up for reduction and grows with it: at half the size the amount is
            // 0.75, at a tenth 1.35. The scale refers to the whole photograph, even if a reduced
            // one is the source.
            if (result && flags & GFX_INTERPOLATE && scale < 1) sharpenPicture(result.get(), (1 - scale) * 1.5);
            return result;
        },
        isEnough ? Detail::enough : Detail::whole);
}

// Always returns false; templates know that.
bool CScriptImage::AddBorders(int left, int top, int right, int bottom, int color, int alpha) {
    // Negative borders count as 0, so they can't crop, and the upper limit keeps the sums below
    // from overflowing. Results that are too large are refused by replace.
    const auto width = [](int value) { return std::clamp(value, 0, longestSide); };
    const RECT borders{width(left), width(top), width(right), width(bottom)};
    replace({size.cx + borders.left + borders.right, size.cy + borders.top + borders.bottom},
            [=](HIMAGE image) { return borderedPicture(image, borders, COLORREF(color), alpha); });
    return false;
}

bool CScriptImage::Rotate(double degrees, int color, int flags) {
    // Kept for saving in formats without transparency, so that they are filled with the same
    // colour.
    ground = COLORREF(color);
    const RECT bounds = GetRotatedBounds(degrees, size.cx, size.cy);
    // At least one pixel on each side, as replace refuses an empty size.
    return replace({std::max(1, bounds.right - bounds.left), std::max(1, bounds.bottom - bounds.top)},
                   [=](HIMAGE image) { return rotatedPicture(image, degrees, COLORREF(color), flags); });
}

bool CScriptImage::Shadow(int color, int opacity, int dx, int dy, int blur, int) {
    // Offsets may point either way, but the blur can't be negative. The limits apply before
    // shadowBounds calculates with these numbers.
    const auto near = [](int value) { return std::clamp(value, -longestSide, longestSide); };
    const ShadowLook look{COLORREF(color), opacity, near(dx), near(dy), std::max(0, near(blur))};
    const RECT bounds = shadowBounds(size, look);
    return replace({bounds.right - bounds.left, bounds.bottom - bounds.top},
                   [=](HIMAGE image) { return shadowedPicture(image, look); });
}

// Goes through replace although the size stays the same, because flattening makes a new image.
void CScriptImage::Render(int color) {
    replace(size, [=](HIMAGE image) { return flattenedPicture(image, COLORREF(color)); });
}

bool CScriptImage::SharpenBlur(double amount) {
    return Change([=](HIMAGE image, RECT) { sharpenPicture(image, amount); });
}

// ---- drawing ----------------------------------------------------------------------------------------------------

bool CScriptImage::Draw(CScriptImage& target, const CScriptRect& part, int x, int y, int alpha, int flags) {
    if (!picture || !target.picture) return false;
    const RECT drawn = ClampRect(part, {0, 0, size.cx, size.cy});
    if (drawn.left >= drawn.right || drawn.top >= drawn.bottom) return false;
    // The part and the position refer to the full sizes, so neither picture may stay reduced.
    needWhole();
    target.needWhole();
    const auto from = picture, to = target.picture;
    const bool isSame = from == to;
    world.workshop.order({.changes = to,
                          .looksAt = isSame ? std::vector<PictureWorkshop::PictureRef>() : std::vector{from},
                          .bytes = bytes + target.bytes,
                          .work = [=] {
                              // When a picture is drawn onto itself, a copy serves as the source;
                              // otherwise pixels already drawn could be read again.
                              const OwnedImage copy = isSame ? copiedPicture(from->image.get()) : OwnedImage();
                              CompositeImage(copy ? copy.get() : from->image.get(), to->image.get(), drawn, x, y, alpha,
                                             flags);
                              return std::string();
                          }});
    return true;
}

bool CScriptImage::DrawText(const std::string& text, const CScriptRect& place, const CScriptFont& font, int background,
                            int alpha, int outline, int outlineColor, int flags) {
    checkCaption(text);
    const TextLook look = lookOf(font, background, outline, outlineColor, flags);
    const RECT rect = place;
    const int width = place.Width();
    // The outline takes space on both sides: an outline of 3 needs a width of more than 6.
    if (width <= 2 * look.outline || width > longestSide) return false;
    return Change([=](HIMAGE image, RECT) {
        const Caption caption(text, width, look);
        const int captionWidth = caption.GetSize().cx, height = caption.GetSize().cy;
        int x = rect.left, y = rect.top;
        if (flags & GFX_TEXT_MIDDLE) {
            // Centres the caption on the rectangle: between 100 and 300, a caption 80 wide starts
            // at 200 - 40 = 160.
            x = (rect.left + rect.right) / 2 - captionWidth / 2;
            y = (rect.top + rect.bottom) / 2 - height / 2;
        }
        if (flags & GFX_TEXT_BOTTOM) {
            x = 0;
            y = rect.bottom - rect.top - height;
        }
        constexpr int far = 1 << 30; // templates may pass any numbers
        x = std::clamp(x, -far, far);
        y = std::clamp(y, -far, far);
        // The visible part in the caption's own coordinates. With x = -20, a caption 100 wide and
        // a picture 400 wide, it runs from 20 to 100 and is drawn at -20 + 20 = 0.
        const RECT part = ClampRect({-x, -y, KBLWidth(image) - x, KBLHeight(image) - y}, {0, 0, captionWidth, height});
        const OwnedImage drawn = caption.Draw(part);
        CompositeImage(drawn.get(), image, {0, 0, part.width(), part.height()}, x + part.left, y + part.top, alpha,
                       flags & GFX_TEXT_TRANSPARENT);
    });
}

// The height is known only after the text has been laid out, so this function waits for its order.
// It returns true even if the object stays empty.
bool CScriptImage::CreateText(const std::string& text, int width, const CScriptFont& font, int background, int outline,
                              int outlineColor, int flags) {
    checkCaption(text);
    Close();
    if (!isPossible(width, 1)) return true;
    const auto made = std::make_shared<Picture>();
    const TextLook look = lookOf(font, background, outline, outlineColor, flags);
    world.workshop.order({.changes = made, .work = [=] {
                              const Caption caption(text, width, look);
                              const SIZE size = caption.GetSize();
                              // Left null if the text becomes too high; hold then returns 0 and
                              // the object stays empty.
                              if (isPossible(size.cx, size.cy)) made->image = caption.Draw({0, 0, size.cx, size.cy});
                              return std::string();
                          }});
    world.workshop.settle(made); // the script will ask for the height next
    hold(std::move(made->image));
    return true;
}

// ---- effects ----------------------------------------------------------------------------------------------------

bool CScriptImage::Wave(double amplitude, double length, double phase, bool clampToEdge, bool radial) {
    return Change(
        [=](HIMAGE image, RECT rect) { ::Wave(image, image, rect, amplitude, length, phase, clampToEdge, radial); });
}
bool CScriptImage::Convolve3x3(int a, int b, int c, int d, int e, int f, int g, int h, int i, int red, int green,
                               int blue, double divisor, int edgeMode) {
    // The nine numbers fill the kernel row by row, with e in the centre.
    return Change([=](HIMAGE image, RECT rect) {
        const int kernel[3][3] = {{a, b, c}, {d, e, f}, {g, h, i}};
        ::KblConvolve3x3(image, image, rect, kernel, red, green, blue, float(divisor), edgeMode);
    });
}
bool CScriptImage::Buttonize(int bandWidth, int bandHeight, int strength, bool flat, int color, int light) {
    return Change([=](HIMAGE image, RECT) {
        // The effect gets separate images here, so the copy keeps the pixels as they were while
        // the picture is changed.
        const OwnedImage copy(KBLCreateImageFrom(image, 0));
        ::Border3DButton(copy.get(), image, bandWidth, bandHeight, strength, flat, COLORREF(color), light);
    });
}

// Makes a script function of an effect that changes a picture in place. `Settings` are the types of its other
// parameters.
template <auto effect, typename... Settings>
static ScriptFunction effectOf(const char* name, void (*)(HIMAGE, HIMAGE, RECT, Settings...)) {
    // The number of script arguments follows from the effect's signature: two parameters after the
    // rectangle make a function with two arguments. They are converted during the call and stored
    // with the order, which runs later.
    return {name, sizeof...(Settings), [](ScriptObject& self, ScriptArguments& arguments) -> ScriptValue {
                return scriptObjectAs<CScriptImage>(self).Change(
                    [settings = scriptArguments<Settings...>(arguments)](HIMAGE image, RECT rect) {
                        std::apply([&](Settings... values) { effect(image, image, rect, values...); }, settings);
                    });
            }};
}
// The function is passed twice: as a template argument to be called, and as an ordinary one from
// which the types of its settings are deduced.
template <auto function>
static ScriptFunction effect(const char* name) {
    return effectOf<function>(name, function);
}

// Scripts find the functions by these texts, so changing one breaks templates that use it. The
// world is captured by reference and must outlive the class.
ScriptClass imageClass(ScriptWorld& world) {
    using Image = CScriptImage;
    return {"CImage",
            [&world] { return std::make_unique<Image>(world); },
            {method<&Image::CreateNew>("CreateNew"),
             method<&Image::Load>("Load"),
             method<&Image::CopyImage>("CopyImage"),
             method<&Image::SaveAs>("SaveAs"),
             method<&Image::Close>("Close"),
             method<&Image::IsLoaded>("IsLoaded"),
             method<&Image::GetWidth>("GetWidth"),
             method<&Image::GetHeight>("GetHeight"),
             method<&Image::Resize>("Resize"),
             method<&Image::AddBorders>("AddBorders"),
             method<&Image::Draw>("Draw"),
             method<&Image::Rotate>("Rotate"),
             method<&Image::GetRect>("GetRect"),
             method<&Image::DrawText>("DrawText"),
             method<&Image::CreateText>("CreateText"),
             method<&Image::GetImageFormat>("GetImageFormat"),
             method<&Image::Shadow>("Shadow"),
             method<&Image::Render>("Render"),
             method<&Image::SharpenBlur>("SharpenBlur"),
             effect<::Explosion>("Explosion"),
             effect<::OilifyRGB>("OilifyRGB"),
             effect<::OilifyIntensity>("OilifyIntensity"),
             method<&Image::Wave>("Wave"),
             effect<::Desaturate>("Desaturate"),
             effect<::ColorBalance>("ColorBalance"),
             effect<::Sepia>("Sepia"),
             effect<::BrightnessContrast>("BrightnessContrast"),
             effect<::Edge>("Edge"),
             effect<::KblPixelize>("Pixelize"),
             method<&Image::Convolve3x3>("Convolve3x3"),
             method<&Image::Buttonize>("Buttonize")}};
}
