/*
 * Opens the modal upload dialog for chosen files or for a whole folder, and lets the dialog do the
 * work.
 */
#include "photo_browser/transfer/upload.h"

#include "interface/modal_state.h"
#include "photo_browser/transfer/ftp_upload_dialog.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

void UploadFiles(HWND owner, const std::vector<std::string>& paths, const std::string& baseFolder,
                 const FollowedLinks& links) {
    const ModalScope modal(owner);
    CFtpUploadDialog(owner, paths, baseFolder, FolderContent::Without, links).DoModal();
}

bool UploadFolder(HWND owner, const std::string& folder) {
    std::vector<std::string> paths;
    // Lists only the top level; FolderContent::With adds the subfolders' content. If the folder
    // can't be listed, the dialog opens with no paths.
    for (const FileInfo& each : listFolder(folder).valueOr({}))
        paths.push_back(path::join(folder, each.name));
    const ModalScope modal(owner);
    CFtpUploadDialog dialog(owner, paths, folder, FolderContent::With, {FollowedLinks::Ignored, {}, {}});
    dialog.DoModal();
    return dialog.IsComplete();
}
