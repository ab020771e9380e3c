/*
 * Opens the modal dialogs that filter a picture or show its histogram, and returns a filtered
 * picture as a new one that the caller owns. FilterPicture() chooses corrected() or filtered(); an
 * empty picture from either means that there is nothing to take over, and it is passed on as
 * empty. Otherwise the format and EXIF data of the source are transferred to the result before it
 * is returned.
 */
#include "photo_browser/editor_views/picture_tasks.h"

#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "interface/modal_state.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/previews/histogram_dialog.h"

namespace {
// The corrections need true colours. KblAutoCorrectImage() returns the same when the user cancels, so the pixels are
// compared.
OwnedImage corrected(HWND owner, HIMAGE picture) {
    const bool isReady = KBLbpp(picture) == 24 && !KBLIsImageTransparent(picture);
    OwnedImage result = isReady ? OwnedImage(KBLCreateImageFrom(picture, false)) : InTrueColors(picture);
    // KblAutoCorrectImage() changes `result` itself, so this copy has to be made before it runs.
    // If either copy fails, `before` is empty and the dialog doesn't open.
    const OwnedImage before(result ? KBLCreateImageFrom(result.get(), false) : HIMAGE(0));
    const bool isChanged =
        before && KblAutoCorrectImage(owner, result.get()) && !KBLCompareImages(before.get(), result.get());
    return isChanged ? std::move(result) : OwnedImage();
}

OwnedImage filtered(HWND owner, HIMAGE picture, int page, const std::string& path) {
    CFilterDlg dialog(owner, page, picture, path);
    return dialog.DoModal() == IDOK ? OwnedImage(dialog.TakeResult()) : OwnedImage();
}
} // namespace

OwnedImage FilterPicture(HWND owner, HIMAGE picture, int page, const std::string& path) {
    const ModalScope modal(owner);
    OwnedImage result = page == AutomaticCorrections ? corrected(owner, picture) : filtered(owner, picture, page, path);
    if (!result) return {};
    KblTransferFormatData(picture, result.get());
    KxlKeepResolution(result.get(), [&] { KblTransferExifData(picture, result.get()); });
    return result;
}

void ShowHistogram(HWND owner, HIMAGE picture) {
    if (!picture) return;
    const ModalScope modal(owner);
    CHistogramDialog(owner, picture).DoModal();
}
