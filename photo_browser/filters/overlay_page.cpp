/*
 * Lays a second picture, chosen by the user, over the pictures being converted. The base class
 * keeps the values of the controls, and this page adds the overlay with its path. takePicture sets
 * these two together, whether the path comes from the settings, the dialog or a reset. MakeChange
 * packs the values and the picture into a function that works without the page.
 */
#include "photo_browser/filters/overlay_page.h"

#include <algorithm>

#include "KPX5Res_conversion_steps_ids.h"
#include "file_dialogs/file_dialogs.h"
#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/processing.h"
#include "imaging/metadata/transforms.h"
#include "interface/modal_state.h"
#include "photo_browser/base/app_context.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/main_frame_services.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/placement.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
// Ties the common placement code to the controls of this page. The settings in ownFilter and the
// position in MakeChange both come from it.
constexpr Placement place{OverlayPlace, OverlayTurn, OverlayMoveRight, OverlayMoveDown, OverlayTransparency};

PictureFilter ownFilter() {
    // `change` stays null because MakeChange supplies the function.
    PictureFilter filter = {.page = OverlayPage,
                            .section = "Dialogs\\Convert\\ImageOverlay",
                            .values = place.values("PI"),
                            .change = nullptr,
                            .reach = PreviewFilter::Picture};
    filter.values.push_back({FilterValue::Check, OverlayShrinks, "PISizeToFit", 1});
    filter.values.push_back({FilterValue::Check, OverlayOwnAlpha, "PIUseImageTransp", 1});
    return filter;
}

// Reduces the overlay for a reduced preview.
OwnedImage reduced(HIMAGE picture, float scale) {
    // Rounds to the nearest pixel but never to 0: at a scale of 0.1, 26 becomes 3 and 2 becomes 1.
    const auto length = [&](int whole) { return uint32_t(std::max(1, int(float(whole) * scale + 0.5F))); };
    uint32_t width = length(KBLWidth(picture)), height = length(KBLHeight(picture));
    OwnedImage small(KBLCreateImage(int(width), int(height), 24));
    constexpr unsigned areaMean = 3;
    if (!small || !KblConvertResizeTransparent(picture, small.get(), width, height, resizeExactly, areaMean, 0, 0))
        return {};
    return small;
}
} // namespace

COverlayPage::COverlayPage()
    : CStepPage(ownFilter()) {}

COverlayPage::Change COverlayPage::MakeChange() {
    // Copies the values and shares the picture, so a change that is still running keeps its
    // overlay when the user picks another one.
    return [values = values, picture = picture](HIMAGE source, float scale) -> HIMAGE {
        OwnedImage target(KBLCreateImageFrom(source, 0));
        // Without an overlay the result is a plain copy of the source.
        if (!picture || !target) return target.release();
        const OwnedImage small = scale < 1 ? reduced(picture->get(), scale) : OwnedImage();
        const HIMAGE top = small ? small.get() : picture->get();
        const OwnedImage opacity(KBLCreateImage(KBLWidth(top), KBLHeight(top), 8));
        // Distances are given in pixels of the full picture, so a move of 100 is 25 in a preview
        // at a quarter of the size.
        const auto length = [&](int control) { return int(float(values[control]) * scale); };
        // Turns transparency in percent into an even opacity for the whole overlay: 0 gives 255,
        // 30 gives 70 * 255 / 100 = 178 and 100 gives 0. If a step fails, the result is null and
        // the target is freed.
        if (!opacity ||
            !IPLImageFillByColor(opacity.get(), 0, COLORREF((100 - values[OverlayTransparency]) * 255 / 100)) ||
            !KblConvertAddOverlayImage(target.get(), top, values[OverlayOwnAlpha], opacity.get(),
                                       length(OverlayMoveRight), length(OverlayMoveDown), place.position(values),
                                       unsigned(values[OverlayTurn]), values[OverlayShrinks]))
            return 0;
        return target.release();
    };
}

// ---- the picture ----------------------------------------------------------------------------------------------------

void COverlayPage::takePicture(const std::string& newPath) {
    const CWaitCursor wait;
    OwnedImage loaded(newPath.empty() ? HIMAGE(0) : KblLoadUprightImage(nullptr, newPath.c_str()));
    // The path is kept even if loading failed. A path without a picture tells Validate to try
    // again.
    path = newPath;
    picture = loaded ? std::make_shared<const OwnedImage>(std::move(loaded)) : nullptr;
    SetDlgItemText(*this, OverlayPath, path.empty() ? "---" : path);
}

bool COverlayPage::Validate() {
    // A page that is switched off or has no overlay chosen must not hold up the conversion.
    if (!IsOn() || path.empty()) return true;
    if (!picture) takePicture(path); // its disk may have been connected meanwhile
    if (!picture) AppMessageBox(*this, formatText(GetAppText(OverlayNotRead), {path}), MB_ICONWARNING);
    return picture != nullptr;
}

void COverlayPage::choosePicture() {
    MainFrameServices* const frame = GetMainFrame();
    // The first time, the dialog opens in the folder of the user's pictures. "*" stands for any file name.
    std::string chosen = path.empty() && frame ? path::join(frame->GetContext().GetMyPicturesFolder(false), "*") : path;
    const ModalScope modal(*this);
    const int answer =
        OsdDoOpenDialog(OsdBitmapFormats, "OpenSaveDlgs\\ImageOverlay", *this, nullptr, 0, nullptr, chosen);
    // Cancelling leaves the present overlay as it was.
    if (answer != IDOK) return;
    // Has to come before Refresh, as MakeChange takes the picture that is set when it is called.
    takePicture(chosen);
    Refresh();
}

void COverlayPage::OnValueChanged(int control) {
    if (control == ChooseOverlay)
        choosePicture();
    else
        CStepPage::OnValueChanged(control);
}

// ---- settings -------------------------------------------------------------------------------------------------------

void COverlayPage::LoadSettings() {
    CStepPage::LoadSettings();
    takePicture(SettingsReadString(text, "PIImage"));
}

void COverlayPage::SaveSettings() {
    CStepPage::SaveSettings();
    // Writes the path even if the file couldn't be read, so an overlay on a disk that is away for
    // now is not forgotten.
    SettingsWriteString(text, "PIImage", path);
}

void COverlayPage::ResetDefaults() {
    // The overlay goes first, so the base class finds none when it resets the values.
    takePicture({});
    CStepPage::ResetDefaults();
}
