// Commands that pass pictures to other programs: by e-mail, to a service, to the printing program.
#include "KPX5Res_browser_ids.h"
#include "KPX5Res_hand_over_ids.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/browser/picture_files.h"
#include "photo_browser/files/list_files.h"
#include "photo_browser/shell/missing_component_dialog.h"
#include "platform/base/work_queue.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/mail.h"

namespace ids = KPX5Res_ids;

namespace {
// ---- e-mail ---------------------------------------------------------------------------------------------------------

PictureTest mailedFiles(const CBrowserWnd& browser) {
    // The test for backups is made once, when the filter is created, and then used for each item.
    // Folders fail the first condition and don't reach it.
    return [isSent = WithoutBackups(browser)](KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
        return info.kind == KpxItemInfo::file && isSent(folder, item, info);
    };
}

// False for links to missing files. They would only tell the private path of the file.
bool isThere(KpxFolder, KpxItem, const KpxItemInfo& info) {
    // A file that isn't a link passes by the first condition; a link passes only if its target can
    // be resolved.
    return !readShellLink(info.path) || resolveShellLink(info.path);
}

// Waits in the background for the exit code, since some e-mail programs run until the message is sent.
void watchMail(HWND owner, Process process) {
    // The jobs share ownership of the process, since watchMail() returns while the e-mail program
    // may still be running.
    auto composing = std::make_shared<Process>(std::move(process));
    static WorkQueue& queue = WorkQueue::lasting("mail", 4);
    queue.add(jobOf(
        [composing](const std::stop_token& ending) {
            constexpr int patience = 200; // milliseconds
            // Waits in slices of 200 milliseconds, so that a request to stop is noticed between
            // two of them. One long wait would hold up the queue for as long as the message is
            // being written.
            while (!composing->wait(patience) && !ending.stop_requested()) {
            }
            return composing->exitCode();
        },
        [owner](Result<int> exitCode) {
            // The user may have closed the window in the meantime. Exit code 0 means success and
            // shows nothing; a failure to get a code is reported like a message that wasn't sent.
            if (!IsWindow(owner) || (exitCode && *exitCode == 0)) return;
            const bool isMissing = exitCode && *exitCode == noMailProgram;
            AppMessageBoxId(owner, isMissing ? ids::NoMailProgram : ids::MailNotSent);
        }));
}

void sendByMail(CBrowserWnd& browser) {
    if (!HasFilterSupport(browser, browser.GetContext())) return;
    const std::vector<std::string> files =
        PictureFiles(browser, PicturesOf::Selection,
                     [isMailed = mailedFiles(browser)](KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
                         return isMailed(folder, item, info) && isThere(folder, item, info);
                     });
    // Comes before the test for an empty list, so that the user learns about missing files even if
    // nothing remains to be sent.
    TellLeftOut(browser, OtherSelectedFiles(browser, isThere));
    if (files.empty() || !MayGoWithoutChanges(browser, files)) return;
    const CWaitCursor busy;
    auto process = composeMail(files);
    // Two failures are told apart: a program that couldn't be started is reported here at once,
    // one that ends with an error later by watchMail().
    if (process)
        watchMail(browser, std::move(*process));
    else
        AppMessageBoxId(browser, canComposeMail() ? ids::MailNotSent : ids::NoMailProgram);
}

// ---- services -------------------------------------------------------------------------------------------------------

struct Service {
    const char* library; // library of the transfer client
    // Points to a member instead of holding its value, so canRun reads the current state of the
    // context each time, not the state at the time when the table was built.
    bool CAppContext::*isThere;
};
constexpr Service prints{"libXferClient5FL.so", &CAppContext::hasTransferClientFL};
constexpr Service shares{"libXferClient5FS.so", &CAppContext::hasTransferClientFS};

void startClient(CBrowserWnd& browser, const Service& service, const std::string& list) {
    StartWithList(browser, "XferClient5", list, {std::string("/dll:") + service.library});
}

// The lambdas hold a copy of `service`, as they are called long after this function has returned.
WindowCommand<CBrowserWnd> upload(UINT id, Service service) {
    return {.id = id,
            .run =
                [service](CBrowserWnd& browser) {
                    const std::vector<std::string> files = SelectedBitmaps(browser);
                    TellLeftOut(browser, OtherSelectedFiles(browser, IsBitmap, Unused::All));
                    if (!MayGoWithoutChanges(browser, files)) return;
                    // The client gets the path of a list file. If that can't be written, the
                    // client isn't started and the error is shown.
                    const auto list = WriteListFile("KPXPHL", ".tmp", TransferListContent(files));
                    if (list)
                        startClient(browser, service, *list);
                    else
                        AppMessageBox(browser, list.error().text);
                },
            .canRun =
                [service](CBrowserWnd& browser) {
                    return browser.GetContext().*service.isThere && HasSelectedBitmap(browser);
                }};
}

// Starts the client with an empty list, so this needs no selection, unlike upload().
WindowCommand<CBrowserWnd> openService(UINT id, Service service) {
    return {.id = id,
            .run = [service](CBrowserWnd& browser) { startClient(browser, service, {}); },
            .canRun = [service](CBrowserWnd& browser) { return browser.GetContext().*service.isThere; }};
}

const CommandFamily<CBrowserWnd> handOverCommands{
    {.id = ids::SendByMail,
     .run = sendByMail,
     .canRun =
         [](CBrowserWnd& browser) {
             // The quick tests come first, and the items are gone through last. isThere() isn't
             // used here: with only a link to a missing file selected, the command can still run,
             // and sendByMail() names that file.
             return canComposeMail() && browser.GetNewestSelected() &&
                    HasPictureFile(browser, PicturesOf::Selection, mailedFiles(browser));
         }},
    upload(ids::UploadPrints, prints),
    upload(ids::UploadShares, shares),
    openService(ids::OpenPrintService, prints),
    openService(ids::OpenShareService, shares),
};
} // namespace

// ---- printing -------------------------------------------------------------------------------------------------------

// Passes all files of the folder; selected ones are marked with an asterisk.
void CBrowserWnd::PrintFolder() {
    if (!folder) return;
    std::string lines;
    KpxItemInfo info;
    for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
        if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons) || !*info.targetPath) continue;
        if (info.kind != KpxItemInfo::folder && info.kind != KpxItemInfo::virtualFolder)
            lines.append(IsSelected(item) ? "*" : "").append(info.targetPath).append("\n");
    }
    PrintList(*this, lines);
}
