/*
 * Keeps the passwords for server and proxy in a password store, while a flag in the settings tells
 * whether there is one. A password found in the settings themselves counts as kept too, is
 * preferred by LoadPassword and is blanked by KeepPassword. The store is written on a queue, so
 * KeepPassword returns before the result is known.
 */
#include "photo_browser/transfer/ftp_passwords.h"

#include "KPX5Res_upload_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "platform/base/work_queue.h"
#include "platform/shell/passwords.h"
#include "platform/windows/window.h"

namespace ids = KPX5Res_ids;

const FtpPassword serverPassword{"cPass", "bKeepPass", ids::ServerPassword};
const FtpPassword proxyPassword{"cProxyPass", "bKeepProxyPass", ids::ProxyPassword};

namespace {
std::string oldPassword(const FtpPassword& which) { return SettingsReadString(which.section, which.name); }
std::string keptName(const FtpPassword& which) { return std::string("KPX5 ") + which.name; }
} // namespace

// Reads only the settings, so it can be called without opening the password store.
bool IsPasswordKept(const FtpPassword& which) {
    return SettingsReadDword(which.section, which.flag, 0) || !oldPassword(which).empty();
}

std::string LoadPassword(const FtpPassword& which) {
    const std::string old = oldPassword(which);
    return old.empty() ? keptPassword(keptName(which)).valueOr({}) : old;
}

void KeepPassword(HWND owner, const FtpPassword& which, const std::string& password, bool isWanted) {
    static WorkQueue& queue = WorkQueue::lasting("passwords", 1);
    // Must be read before the lines below change both settings that it depends on.
    const bool wasKept = IsPasswordKept(which);
    if (!oldPassword(which).empty()) SettingsWriteString(which.section, which.name, "");
    SettingsWriteDword(which.section, which.flag, isWanted);
    if (!isWanted && !wasKept) return; // nothing to forget, so the store needn't be opened
    queue.add(jobOf([name = keptName(which), title = GetAppText(which.title), kept = isWanted ? password : ""](
                        const std::stop_token&) { return keepPassword(name, title, kept); },
                    [owner, which, isWanted](const Result<void>& result) {
                        // The flag was set before the store had answered. If storing fails, it's
                        // taken back, so that IsPasswordKept doesn't promise a password that
                        // LoadPassword can't find.
                        if (result || !isWanted) return;
                        SettingsWriteDword(which.section, which.flag, 0);
                        if (IsWindow(owner)) AppMessageBoxId(owner, ids::PasswordNotKept);
                    }));
}
