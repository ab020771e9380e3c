// The browser's commands that change the selected pictures, or all of them when none is selected.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_filters_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/filters/filter_pages.h"

namespace ids = KPX5Res_ids;

namespace {
bool isPicture(KpxFolder folder, KpxItem item, const KpxItemInfo&) {
    return KpxFolderGetImageType(folder, item) == KpxBitmap;
}
bool hasPictures(CBrowserWnd& browser) { return HasPictureFile(browser, PicturesOf::SelectionOrAll, isPicture); }
bool newestIsPicture(CBrowserWnd& browser) {
    const KpxItem newest = browser.GetNewestSelected();
    return newest && KpxFolderGetImageType(browser.GetFolder(), newest) == KpxBitmap;
}

void run(CBrowserWnd& browser, int page) {
    const std::vector<std::string> paths = PictureFiles(browser, PicturesOf::SelectionOrAll, isPicture);
    if (paths.empty()) return;
    const std::vector<std::string> leftOut = OtherSelectedFiles(browser, isPicture);
    const ModalScope modal(browser);
    CFilterDlg dialog(browser, page, GetApplicationState().cache, paths);
    const bool isDone = dialog.DoModal() == IDOK;
    FollowMovedFiles(browser.GetContext(), dialog.GetMovedFiles());
    if (isDone && !leftOut.empty()) AppMessageBox(browser, LeftOutText(leftOut, 10));
}

WindowCommand<CBrowserWnd> filter(UINT command, int page, bool (*canRun)(CBrowserWnd&) = hasPictures) {
    return {.id = command, .run = [page](CBrowserWnd& browser) { run(browser, page); }, .canRun = canRun};
}

const CommandFamily<CBrowserWnd> filterCommands{
    filter(ids::ConvertPictures, conversionPage),
    filter(ids::ChangeFormat, ids::FormatPage),
    filter(ids::RenameAndMove, ids::RenamePage),
    filter(ids::CropPictures, ids::CropPage, newestIsPicture),
    filter(ids::RotateFreely, ids::RotatePage, newestIsPicture),
    filter(ids::AdjustColours, ids::ColorPage),
    filter(ids::AdjustTemperature, ids::TemperaturePage),
    filter(ids::AdjustExposure, ids::ExposurePage),
    filter(ids::ImprovePictures, ids::EnhancementPage),
    filter(ids::SharpenPictures, ids::SharpenPage),
    filter(ids::MakeGrey, ids::DesaturatePage),
    filter(ids::MakeSepia, ids::SepiaPage),
    filter(ids::MakeNegative, ids::NegativePage),
    filter(ids::AddVignette, ids::VignettingPage),
    filter(ids::MakeButton, ids::ButtonPage),
    filter(ids::FindEdges, ids::EdgePage),
    filter(ids::EmbossPictures, ids::EmbossPage),
    filter(ids::CutIntoShape, ids::EnvelopePage),
    filter(ids::ExplodePictures, ids::ExplosionPage),
    filter(ids::MakeOilPainting, ids::OilifyPage),
    filter(ids::MakePencilDrawing, ids::PencilDrawPage),
    filter(ids::PixelatePictures, ids::PixelizePage),
    filter(ids::AddWaves, ids::WavesPage),
    filter(ids::AddBorder, ids::BorderPage),
    filter(ids::AddPicture, ids::OverlayPage),
    filter(ids::AddText, ids::TextPage),
    filter(ids::ResizePictures, ids::SizePage),
};
} // namespace
