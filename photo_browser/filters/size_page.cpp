/*
 * Turns the values of the controls into a resize of one picture. resizingOf() translates them into
 * a Resizing, which MakeChange() carries out with resized() and, for a filled box, onGround(),
 * while showNewSize() only measures it to tell the user the result. A changed value arrives
 * through CStepPage, whose ShowState() asks IsUsable() about the controls before the new size is
 * shown.
 */
#include "photo_browser/filters/size_page.h"

#include <algorithm>

#include "KPX5Res_conversion_steps_ids.h"
#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/effects/processing.h"
#include "photo_browser/base/application.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
// The numbers are positions in the choices of ownFilter(), and settings store them, so reordering
// the entries would give old settings another meaning.
enum Method { intoBox, cutToBox, byPercent };
enum BoxMode { keepShape, fillUp, stretch };
enum Quality { fastest, fast, good, best };
constexpr int mostSide = 65535;

FilterValue side(int control, const char* name, int usual) {
    return FilterValue::number(control, name, usual, 1, mostSide);
}

// Built at the first call and kept until the program ends. The change is null here because
// MakeChange() builds it from several values together.
const PictureFilter& ownFilter() {
    static const PictureFilter filter = {
        .page = SizePage,
        .section = "Dialogs\\Convert\\Size",
        .values = {{FilterValue::Radio, FitSize, "PSRadio", intoBox, intoBox, byPercent},
                   {FilterValue::Check, FitByWidth, "PSBNoCropWidth", 1},
                   side(FitWidth, "PSNoCropWidth", 1024),
                   {FilterValue::Check, FitByHeight, "PSBNoCropHeight", 1},
                   side(FitHeight, "PSNoCropHeight", 768),
                   FilterValue::choice(FitMode, "PSIResizeMode", keepShape, {KeepShape, FillUpGround, StretchToBox}),
                   {FilterValue::Color, FitGround, "PSBgColor", 0xFFFFFF, 0, 0xFFFFFF},
                   side(CutToWidth, "PSCropWidth", 1024),
                   side(CutToHeight, "PSCropHeight", 768),
                   FilterValue::choice(CutMode, "PSICropSizeMode", 0, {CutFilled, CutByWidth, CutByHeight}),
                   FilterValue::choice(CutPlace, "PSICropMode", 0,
                                       {KeepMiddle, KeepTop, KeepBottom, KeepLeft, KeepRight}),
                   FilterValue::number(SizePercent, "PSPercent", 100, 1, 10000, "%.0f%%"),
                   FilterValue::choice(ResizeQuality, "PSIQuality", best,
                                       {ResizeFastest, ResizeFast, ResizeGood, ResizeBest}),
                   // Not stored: it removes data from original files, so each time it must be chosen anew.
                   {FilterValue::Check, LeaveOutData, "", 0}},
        .change = nullptr,
        .reach = PreviewFilter::Picture};
    return filter;
}

struct Resizing {
    unsigned type = 0; // a ResizeType; 0: keeps the size
    uint32_t width = 0, height = 0;
    unsigned alignment = 0;
    bool fillsUp = false; // fills the rest of the box with the background colour

    // Returns the new size, or false if it is too large.
    bool measure(HIMAGE source, SIZE& size) const {
        // Copies, because the call overwrites both with the size of the result. Without a target
        // image it only computes that size.
        uint32_t w = width, h = height;
        if (!type) {
            size = {KBLWidth(source), KBLHeight(source)};
        } else {
            if (!KblConvertResizeTransparent(source, 0, w, h, type, 0, alignment, 0)) return false;
            // A filled box has the requested size even where the fitted picture is smaller: in a
            // box of 1024 x 768, a picture of 2048 x 1024 becomes 1024 x 512, but the result
            // measures 1024 x 768.
            size = fillsUp ? SIZE{LONG(width), LONG(height)} : SIZE{LONG(w), LONG(h)};
        }
        return true;
    }
};

// Lengths are multiplied by the scale of the source.
Resizing resizingOf(const FilterValues& values, float scale = 1) {
    // Rounds to whole pixels, but not below 1: at a scale of 0.25, 1024 becomes 256, while 1 would
    // become 0 and is raised to 1.
    const auto length = [&](int control) { return uint32_t(std::max(1, int(float(values[control]) * scale + 0.5F))); };
    switch (values[FitSize]) {
    case intoBox: {
        const int mode = values[FitMode];
        const bool byWidth = values[FitByWidth], byHeight = values[FitByHeight];
        // The mode counts only if both sides are checked. With neither, the type is 0 and the
        // picture keeps its size.
        const unsigned type = byWidth && byHeight ? (mode == stretch ? resizeExactly : resizeToBox)
                              : byWidth           ? resizeToWidth
                              : byHeight          ? resizeToHeight
                                                  : 0u;
        return {type, length(FitWidth), length(FitHeight), 0, type == resizeToBox && mode == fillUp};
    }
    case cutToBox: {
        constexpr unsigned types[] = {resizeToFill, resizeToWidthCut, resizeToHeightCut};
        // Indexed by the position of the choice in CutPlace: KeepLeft is the fourth, so its value
        // 3 gives the alignment 4.
        constexpr unsigned alignments[] = {0, 1, 2, 4, 8};
        return {types[values[CutMode]], length(CutToWidth), length(CutToHeight), alignments[values[CutPlace]]};
    }
    // The width carries the percentage here. It isn't multiplied by the scale, since it applies to
    // a source that is already scaled.
    default: return {resizeByPercent, uint32_t(values[SizePercent])};
    }
}

OwnedImage resized(HIMAGE source, const Resizing& how, unsigned quality) {
    uint32_t width = how.width, height = how.height;
    if (!KblConvertResizeTransparent(source, 0, width, height, how.type, quality, how.alignment, 0)) return {};
    OwnedImage target(KBLCreateImage(int(width), int(height), 24));
    // The first call has replaced both with the size of the result. Without setting them back, 50
    // percent of a picture 800 pixels wide would reach the second call as 400 percent.
    width = how.width, height = how.height;
    if (!target ||
        !KblConvertResizeTransparent(source, target.get(), width, height, how.type, quality, how.alignment, 0))
        return {};
    return target;
}

OwnedImage onGround(const OwnedImage& picture, const Resizing& how, COLORREF color) {
    OwnedImage ground(KBLCreateImage(int(how.width), int(how.height), 24));
    if (!ground || !IPLImageFillByColor(ground.get(), 0, color) ||
        !KblConvertAddOverlayImage(ground.get(), picture.get(), 1, 0, 0, 0, 0, 0, 0))
        return {};
    return ground;
}
} // namespace

CSizePage::CSizePage()
    : CStepPage(ownFilter()) {}

void CSizePage::LoadSettings() {
    CStepPage::LoadSettings();
    // "Fastest" is for pixel art, and would make the next photographs jagged.
    if (values[ResizeQuality] == fastest) values[ResizeQuality] = best;
}

bool CSizePage::StripMetadata() const { return values[LeaveOutData] != 0; }

// Sizes in pixels count as smaller, since most photographs are larger.
bool CSizePage::MakesSmaller() const {
    const Resizing how = resizingOf(values);
    return how.type && (how.type != resizeByPercent || how.width < 100);
}

CSizePage::Change CSizePage::MakeChange() {
    // The change owns a copy of the values, so later input on the page doesn't affect it. The
    // caller gets a new image even if the size stays, and null if a step fails.
    return [values = values](HIMAGE source, float scale) -> HIMAGE {
        const Resizing how = resizingOf(values, scale);
        if (!how.type) return KBLCreateImageFrom(source, 0);
        OwnedImage picture = resized(source, how, unsigned(values[ResizeQuality]));
        if (picture && how.fillsUp) picture = onGround(picture, how, COLORREF(values[FitGround]));
        return picture.release();
    };
}

// ---- controls -------------------------------------------------------------------------------------------------------

bool CSizePage::IsUsable(int control) const {
    // The conditions mirror resizingOf(): a control that it would ignore is disabled. Changes
    // there must be repeated here.
    const int method = values[FitSize];
    const bool byWidth = values[FitByWidth], byHeight = values[FitByHeight];
    switch (control) {
    case FitByWidth:
    case FitByHeight: return method == intoBox;
    case FitWidth: return method == intoBox && byWidth;
    case FitHeight: return method == intoBox && byHeight;
    case FitMode: return method == intoBox && byWidth && byHeight;
    case FitGround: return method == intoBox && byWidth && byHeight && values[FitMode] == fillUp;
    case CutWidthLabel:
    case CutToWidth:
    case CutHeightLabel:
    case CutToHeight:
    case CutMode:
    case CutPlace: return method == cutToBox;
    case SizePercent: return method == byPercent;
    case LeaveOutData: return !dataLocked;
    default: return true;
    }
}

void CSizePage::ShowState() {
    CStepPage::ShowState();
    ShowWindow(GetDlgItem(*this, LeaveOutData), dataLocked ? SW_HIDE : SW_SHOWNA);
    showNewSize();
}

void CSizePage::showNewSize() const {
    const HIMAGE source = preview ? preview->GetSourceImage() : 0;
    SIZE size;
    std::string shown;
    if (source)
        shown = resizingOf(values).measure(source, size) ? formatText(GetAppText(SizeInPixels), {size.cx, size.cy})
                                                         : GetAppText(SizeTooLarge);
    SetDlgItemText(*this, NewSize, shown);
}

void CSizePage::SetFileName(const std::string&) {
    if (*this) showNewSize();
}

void CSizePage::SetEmbeddedMode(bool embedded) {
    dataLocked = embedded;
    // Cleared so that StripMetadata() can't return true for a choice that is hidden. It stays
    // cleared when the embedded mode ends.
    if (embedded) values[LeaveOutData] = 0;
    if (!*this) return;
    if (embedded) CheckDlgButton(*this, LeaveOutData, false);
    ShowState();
}

void CSizePage::ResetDefaults() {
    TakeValues();
    // The method survives the reset, although the values of all methods return to their usual
    // ones: with 50 percent entered, the page stays with percentages and shows 100.
    const int method = values[FitSize];
    for (const FilterValue& value : filter.values)
        values[value.control] = value.usual;
    values[FitSize] = method;
    ShowValues();
    ShowState();
}
