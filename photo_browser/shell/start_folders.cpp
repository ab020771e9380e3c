/*
 * Fills the three starting folders from a single answer of the user: the picture folder is settled
 * first, and the other two become its siblings under names taken from the app's texts.
 */
#include "photo_browser/shell/start_folders.h"

#include "KPX5Res_main_frame_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/path.h"
#include "platform/shell/special_folders.h"

StartFolders AskForStartFolders(HWND owner) {
    StartFolders folders{.pictures = SHGetSpecialFolderPath(CSIDL_MYPICTURES), .albums = {}, .results = {}};
    // If cancelled, the default folder is used.
    BrowseForFolder(owner, KPX5Res_ids::ChoosePicturesFolder, folders.pictures);
    // Runs after the dialog, so that both proposals follow the folder the user chose and not the
    // default.
    const std::string parent = path::parent(folders.pictures);
    folders.albums = path::join(parent, GetAppText(KPX5Res_ids::AlbumsFolderName));
    folders.results = path::join(parent, GetAppText(KPX5Res_ids::SearchResultsFolderName));
    return folders;
}
