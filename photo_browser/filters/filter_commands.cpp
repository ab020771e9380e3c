// The browser's commands that change the selected pictures, or all pictures if none is selected.
#include <algorithm>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_filters_ids.h"
#include "Platform_shell_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/file_actions.h"
#include "photo_browser/files/side_files.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/filters/filter_pages.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/trash.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"

namespace ids = KPX5Res_ids;

namespace {
// Excludes pictures in the trash: files created or renamed there couldn't be restored.
bool isPictureInItsPlace(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
    return IsBitmap(folder, item, info) && !isInTrash(info.targetPath);
}
bool hasPictures(const CBrowserWnd& browser) { return HasPictureFile(browser, PicturesOf::SelectionOrAll, IsBitmap); }

// Files that stay behind are taken out of `leftOut`, since the question here already covers them
// and they would be reported twice. The binary search relies on CameraFilesBeside returning a
// sorted list.
bool mayRename(HWND owner, const std::vector<std::string>& pictures, std::vector<std::string>& leftOut) {
    const std::vector<std::string> staying = CameraFilesBeside(pictures);
    std::erase_if(leftOut, [&](const std::string& file) { return std::ranges::binary_search(staying, file); });
    return MayLeaveCameraFiles(owner, staying);
}

// Such pictures are in both folders then, which users don't expect after moving them.
void tellCopied(HWND owner, const std::vector<MovedFile>& copied) {
    std::vector<std::string> names;
    for (const MovedFile& file : copied)
        names.push_back(displayText(path::fileName(file.from)));
    const std::string heading = LoadString(platformResources(), Platform_ids::OriginalsStayText);
    if (!names.empty()) AppMessageBox(owner, FailureList(heading, names), MB_OK | MB_ICONWARNING);
}

// Collects the files, shows the dialog and then brings the browser in line with what was done. The
// follow-up doesn't depend on how the dialog was closed, since files may have been changed before
// the user cancelled; only the final message about files left out needs IDOK.
void run(CBrowserWnd& browser, int page, const PictureTest& test, Unused unused) {
    const std::vector<std::string> paths = PictureFiles(browser, PicturesOf::SelectionOrAll, test);
    if (paths.empty()) return;
    std::vector<std::string> leftOut = OtherSelectedFiles(browser, test, unused);
    if (page == ids::RenamePage && !mayRename(browser, paths, leftOut)) return;
    // Has to be read before the dialog, because moving files may change the selection.
    const bool hadSelection = browser.GetNewestSelected();
    CFilterDlg dialog(browser, page, GetApplicationState().cache, paths);
    bool isDone = false;
    {
        // The scope ends before the browser is updated and further messages appear.
        const WorkScope modal(browser);
        isDone = dialog.DoModal() == IDOK;
    }
    // A reference into the dialog, which therefore has to live until the end of this function.
    const std::vector<MovedFile>& moved = dialog.GetPolicies().moved;
    FollowMovedFiles(browser.GetContext(), browser, moved, dialog.GetPolicies().replaced);
    // Here the originals still exist, so their side files are copied instead of moved.
    TakeSideFilesAlong(browser, FO_COPY, dialog.GetPolicies().copied, dialog.GetPolicies().replaced);
    if (hadSelection && !moved.empty()) browser.SelectAfterMove(moved);
    const std::set<std::string> left = dialog.GetFilesLeft();
    // When originals are replaced, the files not done yet stay selected, so that another command
    // can go on with them. Conversions that only add new files leave the selection alone.
    if (!left.empty() && dialog.GetPolicies().replacesOriginals) {
        if (!hadSelection) browser.SelectAll(); // the command has taken all
        KeepSelected(browser, left);
    }
    tellCopied(browser, dialog.GetPolicies().copied);
    if (isDone) TellLeftOut(browser, leftOut);
}

// For pages that change the files themselves. By default the command is available without a
// selection too, as `run` then takes all pictures. The page number is captured by value, so the
// command can be kept after this call.
WindowCommand<CBrowserWnd> filter(UINT command, int page, bool (*canRun)(const CBrowserWnd&) = hasPictures) {
    return {.id = command,
            .run = [page](CBrowserWnd& browser) { run(browser, page, IsBitmap, Unused::Files); },
            .canRun = canRun};
}
// For pages that may create or rename files. `run` and `canRun` use the same test, so the command
// isn't offered when the only pictures are in the trash.
WindowCommand<CBrowserWnd> makeFiles(UINT command, int page) {
    return {.id = command,
            .run = [page](CBrowserWnd& browser) { run(browser, page, isPictureInItsPlace, Unused::All); },
            .canRun =
                [](CBrowserWnd& browser) {
                    return HasPictureFile(browser, PicturesOf::SelectionOrAll, isPictureInItsPlace);
                }};
}

// The choice between the two helpers decides whether pictures in the trash are accepted, so a new
// command that creates or renames files belongs to `makeFiles`. Cropping and free rotation ask for
// a selected bitmap and thus aren't offered for all pictures at once without a selection.
const CommandFamily<CBrowserWnd> filterCommands{
    makeFiles(ids::ConvertPictures, conversionPage),
    makeFiles(ids::ChangeFormat, ids::FormatPage),
    makeFiles(ids::RenameAndMove, ids::RenamePage),
    filter(ids::CropPictures, ids::CropPage, HasSelectedBitmap),
    filter(ids::RotateFreely, ids::RotatePage, HasSelectedBitmap),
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
