#include "photo_browser/files/new_files.h"

#include "KPX5Res_files_ids.h"
#include "browser_core/folders.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/files/file_actions.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/companions.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/trash.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

CFileDropPromptDialog::CFileDropPromptDialog(HWND owner, std::string path)
    : CDialog(ids::FileDropPromptDialog, owner)
    , path(std::move(path)) {}

const MessageMap& CFileDropPromptDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(),
                                command(ids::ReplaceAll, &CFileDropPromptDialog::OnReplaceAll),
                                command(ids::SkipFile, &CFileDropPromptDialog::OnSkip)};
    return map;
}

bool CFileDropPromptDialog::OnInitDialog() {
    CompleteText(*this, ids::FileThere, displayText(path::fileName(path)));
    return CDialog::OnInitDialog();
}

bool TakeNewFiles(CAppContext& context, HWND owner, const std::string& folder, const std::vector<std::string>& files) {
    std::vector<std::string> free; // files whose names don't exist in the folder yet
    bool areAllThere = true, replacesAll = false;
    for (const std::string& file : files) {
        const std::string target = path::join(folder, path::fileName(file));
        if (!fileInfo(target)) {
            free.push_back(file);
            continue;
        }
        int answer = IDOK;
        if (!replacesAll) {
            const ModalScope modal(owner);
            answer = int(CFileDropPromptDialog(owner, target).DoModal());
        }
        replacesAll |= answer == CFileDropPromptDialog::ReplaceAllFiles;
        const bool isWanted = answer == IDOK || answer == CFileDropPromptDialog::ReplaceAllFiles;
        const auto copied = isWanted ? copyFile(file, target, Existing::replace) : Result<void>();
        if (isWanted && copied && !partFromReplaced(target).empty()) ShowTrash();
        if (!copied)
            AppMessageBox(owner, formatText(GetAppText(ids::FileNotCopied),
                                            {displayText(path::fileName(file)), FailureReason(copied.error())}));
        areAllThere &= isWanted && copied;
        if (answer == IDCANCEL) break;
    }
    KpxFolderForceRescanFromPath(GetApplicationState().cache, folder.c_str());
    return (free.empty() || DoFileOperation(context, owner, folder, free, FileAction::Move)) && areAllThere;
}
