#include "photo_browser/editor_views/picture_tasks.h"

#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "interface/modal_state.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/previews/histogram_dialog.h"

namespace {
OwnedImage correct(HWND owner, HIMAGE picture) {
    OwnedImage result(KBLCreateImageFrom(picture, false));
    if (!result || !KblAutoCorrectImage(owner, result.get())) return {};
    return result;
}
} // namespace

OwnedImage FilterPicture(HWND owner, HIMAGE picture, int page, const std::string& path) {
    const ModalScope modal(owner);
    if (page == AutomaticCorrections) return correct(owner, picture);
    CFilterDlg dialog(owner, page, picture, path);
    if (dialog.DoModal() != IDOK) return {};
    OwnedImage result(dialog.TakeResult());
    KblTransferFormatData(picture, result.get());
    KblTransferExifData(picture, result.get());
    return result;
}

void ShowHistogram(HWND owner, HIMAGE picture) {
    if (!picture) return;
    const ModalScope modal(owner);
    CHistogramDialog(owner, picture).DoModal();
}
