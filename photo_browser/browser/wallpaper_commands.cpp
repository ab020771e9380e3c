// Commands that use a picture as the desktop's wallpaper.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_files_ids.h"
#include "imaging/core/formats.h"
#include "imaging/core/saving.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/files/read_picture.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/associations.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// Saves a copy, since the picture may be moved or deleted later.
std::string saveCopy(HIMAGE picture) {
    const CWaitCursor busy;
    // The name is fixed, so each new wallpaper overwrites the copy made for the last one and
    // copies don't pile up.
    const std::string file = GetAppDataFolder() + "KPXWallPaper.bmp";
    // A missing picture and a failed save both give an empty name, so the caller needs only one
    // check.
    return picture && KBLSaveImage(picture, file.c_str(), bmpFormat, 0, 0, nullptr) ? file : "";
}

void tellFailure(HWND owner) { AppMessageBoxId(owner, ids::WallpaperFailed, MB_OK | MB_ICONERROR); }

// Reads the focused picture, saves a copy as a bitmap and sets that copy as the wallpaper. If the
// item has no information or reading is given up, it ends without the failure message.
void useAsWallpaper(CBrowserWnd& browser, WallpaperStyle style) {
    KpxItemInfo info;
    if (!KpxFolderGetItemInfo(browser.GetFolder(), browser.GetFocusedItem(), &info, KpxSkipIcons)) return;
    // Takes the target's path, so a shortcut leads to the picture it points to. The object stays
    // in scope until saveCopy has finished with its image.
    const ReadPicture picture(browser, info.targetPath, ids::WallpaperTitle);
    if (picture.IsGivenUp()) return;
    const std::string file = saveCopy(picture.Get().image);
    // The check for an empty name must come first: an empty path given to setWallpaper is how
    // removeWallpaper takes the wallpaper away.
    if (file.empty() || !setWallpaper(file, style)) tellFailure(browser);
}

bool hasPicture(CBrowserWnd& browser) {
    const KpxItem item = browser.GetFocusedItem();
    // Without a focused item the type is KpxNoImage, which makes the command unavailable. The cast
    // gives both branches the type int.
    const int type = item ? KpxFolderGetImageType(browser.GetFolder(), item) : int(KpxNoImage);
    return type == KpxBitmap || type == KpxAnimatedGif;
}

WindowCommand<CBrowserWnd> use(UINT id, WallpaperStyle style) {
    return {.id = id, .run = [style](CBrowserWnd& browser) { useAsWallpaper(browser, style); }, .canRun = hasPicture};
}

void removeWallpaper(CBrowserWnd& browser) {
    // Names the file that is the wallpaper now, without its folder. This may be any file, not just
    // the copy saved here.
    const std::string name = displayText(path::fileName(wallpaper()));
    const std::string question = formatText(GetAppText(ids::RemoveWallpaperQuestion), {name});
    // Any answer but Yes leaves the wallpaper as it is.
    if (AppMessageBox(browser, question, MB_YESNO | MB_ICONQUESTION) != IDYES) return;
    if (!setWallpaper({})) tellFailure(browser);
}

// The three styles share hasPicture as their condition. Removal doesn't look at the focused item;
// it asks for the current wallpaper each time its state is needed.
const CommandFamily<CBrowserWnd> wallpaperCommands{
    use(ids::WallpaperCentred, WallpaperStyle::centred),
    use(ids::WallpaperTiled, WallpaperStyle::tiled),
    use(ids::WallpaperStretched, WallpaperStyle::stretched),
    {.id = ids::RemoveWallpaper, .run = removeWallpaper, .canRun = [](CBrowserWnd&) { return !wallpaper().empty(); }},
};
} // namespace
