/*
 * Remembers transfer passwords: the settings hold the user, the host and a flag, while the
 * password store holds the password under a name made from that user and host. Loading prefers a
 * password that is still in the settings, and KeepPassword removes it from there. CPasswordField
 * works separately and shows a loaded password only while its own server is selected.
 */
#include "photo_browser/transfer/remembered_passwords.h"

#include <fmt/format.h>

#include "KPX5Res_upload_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "platform/base/text.h"
#include "platform/base/work_queue.h"
#include "platform/shell/passwords.h"
#include "platform/windows/window.h"

namespace ids = KPX5Res_ids;

const RememberedPassword serverPassword{"cPass", "bKeepPass", ids::ServerPassword, "cUser", "cHost"};
const RememberedPassword proxyPassword{"cProxyPass", "bKeepProxyPass", ids::ProxyPassword, "cProxyUser", "cProxyHost"};

namespace {
std::string oldPassword(const RememberedPassword& which) { return SettingsReadString(which.section, which.name); }
// Depends on the current settings, so it gives another name once KeepPassword has written a new
// user or host.
std::string keptName(const RememberedPassword& which) {
    return fmt::format("KPX5 {} {}@{}", which.name, SettingsReadString(which.section, which.user),
                       SettingsReadString(which.section, which.host));
}
} // namespace

bool IsPasswordKept(const RememberedPassword& which) {
    return SettingsReadDword(which.section, which.flag, 0) || !oldPassword(which).empty();
}

std::string LoadPassword(const RememberedPassword& which) {
    const std::string old = oldPassword(which);
    return old.empty() ? keptPassword(keptName(which)).valueOr({}) : old;
}

void KeepPassword(HWND owner, const RememberedPassword& which, const Login& login, bool isWanted) {
    static WorkQueue& queue = WorkQueue::lasting("passwords", 1);
    // Both values must be read before the settings are overwritten, or the previous entry couldn't
    // be found any more.
    const bool wasKept = IsPasswordKept(which);
    const std::string before = keptName(which);
    SettingsWriteString(which.section, which.user, login.user);
    SettingsWriteString(which.section, which.host, login.host);
    if (!oldPassword(which).empty()) SettingsWriteString(which.section, which.name, "");
    SettingsWriteDword(which.section, which.flag, isWanted);
    // An empty password isn't stored: the field may only be empty because the password store was locked.
    if (isWanted ? login.password.empty() : !wasKept) return;
    queue.add(jobOf(
        [before, name = keptName(which), title = GetAppText(which.title),
         kept = isWanted ? login.password : ""](const std::stop_token&) {
            // Here `kept` is empty only if the password isn't wanted. If the user or host has
            // changed too, the entries under both names are deleted.
            if (kept.empty() && before != name) (void)keepPassword(before, title, "");
            return keepPassword(name, title, kept);
        },
        [owner, which, isWanted](const Result<void>& result) {
            if (result || !isWanted) return;
            // Otherwise the flag would claim a password that isn't stored.
            SettingsWriteDword(which.section, which.flag, 0);
            // The dialog may have been closed while the job was running.
            if (IsWindow(owner)) AppMessageBoxId(owner, ids::PasswordNotKept);
        }));
}

void CPasswordField::Attach(HWND newField, const std::string& itsServer) {
    field = newField;
    owner = server = itsServer;
}

void CPasswordField::Show(const std::string& password) {
    remembered = password;
    if (equalAsciiNoCase(server, owner) && GetWindowText(field).empty()) SetWindowText(field, remembered);
}

void CPasswordField::SetServer(const std::string& name) {
    if (!field || equalAsciiNoCase(name, server)) return;
    server = name;
    const bool isOwner = equalAsciiNoCase(server, owner);
    // The text is replaced only if it is what this class would have left there: nothing for other
    // servers, the remembered password for its own. Anything else was typed and stays.
    if (GetWindowText(field) == (isOwner ? "" : remembered)) SetWindowText(field, isOwner ? remembered : "");
}
