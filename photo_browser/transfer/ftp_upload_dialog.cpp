/*
 * Lists the files below the given paths, uploads them in the background and shows the progress.
 * Jobs on a queue read passwords, collect files and run the upload; a running upload reports
 * through a shared UploadNews object, which OnNews empties when its window message arrives. The
 * counter of sent entries ties the data together: entries before it are done, and the list box
 * shows only those from it on. Thus an upload that has failed can go on with the rest, unless the
 * user has changed the address.
 */
#include "photo_browser/transfer/ftp_upload_dialog.h"

#include <fmt/format.h>

#include <algorithm>

#include "KPX5Res_program_ids.h"
#include "KPX5Res_upload_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/transfer/url.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/size_text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;
using Problem = CFTPClient::CFTPErrorException;

namespace {
constexpr UINT newsMessage = WM_APP;
constexpr int barSteps = 1'000;
constexpr const char* anonymous = "anonymous";
// Anonymous logins use an e-mail address as password.
constexpr const char* anonymousPassword = "anonymous@example.com";

constexpr struct {
    int problem;
    UINT text;
} problemTexts[] = {
    {Problem::NoAnswer, ids::ServerSilent},           {Problem::ProxyUnknown, ids::ProxyUnknown},
    {Problem::ProxyNotReached, ids::ProxyNotReached}, {Problem::ProxyMethod, ids::ProxyMethodUnknown},
    {Problem::ProxyVersion, ids::ProxyLoginMissing},  {Problem::ProxyLogin, ids::ProxyLoginRefused},
    {Problem::HostUnknown, ids::ServerUnknown},       {Problem::HostNotReached, ids::ServerNotReached},
    {Problem::LoginRefused, ids::ServerLoginRefused},
};

// Problems without a row, such as Failed, get the general text.
UINT textOf(int problem) {
    // The table's struct has no name, so its type is taken from the first row.
    const auto* const found =
        std::ranges::find(problemTexts, problem, &std::remove_cvref_t<decltype(problemTexts[0])>::problem);
    return found != std::end(problemTexts) ? found->text : UINT(ids::UploadRefused);
}

// Loads stored passwords that weren't available yet when the user started the upload. The password for anonymous logins
// is added only here: if the field contained it, users would type their own beside it, since both are hidden.
void completePasswords(FtpLogonRequest& request) {
    if (request.password.empty() && IsPasswordKept(serverPassword)) request.password = LoadPassword(serverPassword);
    if (request.proxy.password.empty() && IsPasswordKept(proxyPassword))
        request.proxy.password = LoadPassword(proxyPassword);
    // Comes after the stored password, so one that is kept for this user is preferred.
    if (request.password.empty() && request.user == anonymous) request.password = anonymousPassword;
}

// Exists longer than the dialog, since a cancelled upload needs a moment to end.
WorkQueue& uploads() {
    // One queue for all dialogs of this class; static, so that closing a dialog doesn't end it.
    static WorkQueue& queue = WorkQueue::lasting("uploads", 4);
    return queue;
}
} // namespace

CFtpUploadDialog::CFtpUploadDialog(HWND owner, std::vector<std::string> paths, std::string baseFolder,
                                   FolderContent content, FollowedLinks links)
    : CDialog(ids::UploadDialog, owner)
    , paths(std::move(paths))
    , baseFolder(std::move(baseFolder))
    , content(content)
    , links(std::move(links))
    , passwords(uploads())
    , collecting(uploads())
    , upload(uploads()) {}

const MessageMap& CFtpUploadDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        notice(EN_KILLFOCUS, ids::ServerField, &CFtpUploadDialog::OnServerLeft),
        command(ids::UploadContent, &CFtpUploadDialog::OnContentChanged),
        command(ids::UploadConnection, &CFtpUploadDialog::OnConnection),
        command(ids::Upload, &CFtpUploadDialog::OnUpload),
        on<newsMessage>(&CFtpUploadDialog::OnNews),
    };
    return map;
}

bool CFtpUploadDialog::OnInitDialog() {
    port.Attach(GetDlgItem(*this, ids::PortField));
    port.SetRange(0, 65535, 1);
    port.SetFormat("%.0f");
    port.SetValue(float(SettingsReadInt(ftpSection, "iPort", 21, 0, 65535)));
    list.Attach(GetDlgItem(*this, ids::UploadList));
    progress.Attach(GetDlgItem(*this, ids::UploadProgress));
    progress.SetRange(0, barSteps);
    ShowWindow(progress, SW_HIDE);
    logField.Attach(GetDlgItem(*this, ids::UploadLog));

    SetDlgItemText(*this, ids::ServerField, SettingsReadString(ftpSection, "cHost"));
    SetDlgItemText(*this, ids::UserField, SettingsReadString(ftpSection, "cUser", anonymous));
    SetDlgItemText(*this, ids::FolderField, SettingsReadString(ftpSection, "cPath"));
    // Needs the server's name in its field, since the password field is attached with it.
    loadPasswords();
    CheckDlgButton(*this, ids::UploadContent,
                   content == FolderContent::With || SettingsReadDword(ftpSection, "bRecursive", 0));
    // CheckDlgButton sends no notification, so the first search for files has to be started here.
    OnContentChanged();
    return CDialog::OnInitDialog();
}

// The desktop may ask the user to unlock its password store. Text typed until then isn't replaced.
void CFtpUploadDialog::loadPasswords() {
    // Read before the job starts, so that it loads only passwords that are kept.
    const bool isServers = IsPasswordKept(serverPassword), isProxys = IsPasswordKept(proxyPassword);
    password.Attach(GetDlgItem(*this, ids::PasswordField), GetDlgItemText(*this, ids::ServerField));
    CheckDlgButton(*this, ids::RememberPassword, isServers);
    if (!isServers && !isProxys) return;
    passwords.ask(
        [=](const std::stop_token&) {
            return std::pair(isServers ? LoadPassword(serverPassword) : "",
                             isProxys ? LoadPassword(proxyPassword) : "");
        },
        [this](const Result<std::pair<std::string, std::string>>& loaded) {
            if (!loaded) return;
            password.Show(loaded->first);
            // The user may have entered a proxy password in the connection dialog meanwhile; it's
            // preferred to the stored one.
            if (way.proxy.password.empty()) way.proxy.password = loaded->second;
        });
}

// Spreads an address typed into the server's field over the other fields and leaves only the
// server there. With "host:2121/films", the port becomes 2121 and the folder is taken from the
// rest. Returns false if the text can't be used as an FTP address.
bool CFtpUploadDialog::splitServer() {
    const std::string text(trimText(GetDlgItemText(*this, ids::ServerField)));
    UrlParts parts;
    if (!ParseUrl(text.find("://") == std::string::npos ? "ftp://" + text : text, parts)) return false;
    SetDlgItemText(*this, ids::ServerField, parts.server);
    password.SetServer(parts.server);
    // A user name in the address replaces the password too, by an empty text if the address has
    // none.
    if (!parts.user.empty()) {
        SetDlgItemText(*this, ids::UserField, UrlDecoded(parts.user));
        SetDlgItemText(*this, ids::PasswordField, UrlDecoded(parts.password));
    }
    // 0 means that the address names no port, so the field keeps its value.
    if (parts.port) port.SetValue(parts.port);
    // A mere "/" names no folder, so the field keeps its text.
    if (parts.object != "/") SetDlgItemText(*this, ids::FolderField, UrlDecoded(parts.object));
    return true;
}

// ---- list of files --------------------------------------------------------------------------------------------------

void CFtpUploadDialog::OnContentChanged() {
    const auto wanted = IsDlgButtonChecked(*this, ids::UploadContent) ? FolderContent::With : FolderContent::Without;
    // Only showEntries enables the button again, so that no upload starts with the list of the
    // former choice.
    EnableWindow(GetDlgItem(*this, ids::Upload), false);
    SetDlgItemText(*this, ids::UploadSummary, GetAppText(ids::LookingForFiles));
    // The job gets copies, since it mustn't use the dialog's members from another thread. If the
    // search fails, the list is empty.
    collecting.ask([paths = paths, baseFolder = baseFolder, wanted, links = links](
                       const std::stop_token& stop) { return CollectUpload(paths, baseFolder, wanted, links, stop); },
                   [this](Result<std::vector<FtpUploadEntry>> found) { showEntries(std::move(found).valueOr({})); });
}

// Takes the list by value, so that OnUpload can pass the dialog's own entries to start again from
// the first one. Resets all counters, since they refer to the list.
void CFtpUploadDialog::showEntries(std::vector<FtpUploadEntry> found) {
    entries = std::move(found);
    sent = skipped = 0;
    sentBytes = allBytes = 0;
    // Without this, the list box might be repainted for each added row.
    SendMessage(list, WM_SETREDRAW, false);
    list.ResetContent();
    for (const FtpUploadEntry& each : entries) {
        // The rows must have the order of the entries, because OnNews always removes the first row
        // for the entry done next.
        list.AddString(displayText(each.path));
        allBytes += each.size;
    }
    SendMessage(list, WM_SETREDRAW, true);
    showSummary();
    EnableWindow(GetDlgItem(*this, ids::Upload), true);
}

void CFtpUploadDialog::showSummary() {
    // With 10 entries of which 3 are sent, 7 are left. Neither difference can fall below zero as
    // long as sent and sentBytes change together, as they do in OnNews and showEntries.
    SetDlgItemText(
        *this, ids::UploadSummary,
        formatText(GetAppText(ids::FilesLeft), {entries.size() - sent, FormatFileSize(int64_t(allBytes - sentBytes))}));
}

// ---- uploading ------------------------------------------------------------------------------------------------------

void CFtpUploadDialog::OnConnection() {
    const ModalScope modal(*this);
    // The dialog works on a copy, so Cancel leaves the former way unchanged.
    CFtpProxySettingsDialog dialog(*this, way);
    if (dialog.DoModal() == IDOK) way = dialog.way;
}

// The Cancel button and the list aren't included, so they can be used during an upload.
void CFtpUploadDialog::enableFields(bool on) {
    for (const int id : {ids::ServerLabel, ids::ServerField, ids::PortLabel, ids::PortField, ids::UserLabel,
                         ids::UserField, ids::PasswordLabel, ids::PasswordField, ids::RememberPassword,
                         ids::FolderLabel, ids::FolderField, ids::UploadContent, ids::UploadConnection, ids::Upload})
        EnableWindow(GetDlgItem(*this, id), on);
}

// The password can still be empty here if the store hasn't answered yet. completePasswords then
// loads it within the upload's job, where waiting doesn't block the window.
FtpLogonRequest CFtpUploadDialog::saveFields() {
    const FtpLogonRequest request{.proxy = way.proxy,
                                  .firewall = way.firewall,
                                  .host = GetDlgItemText(*this, ids::ServerField),
                                  .port = uint16_t(port.GetValue()),
                                  .user = GetDlgItemText(*this, ids::UserField),
                                  .password = GetDlgItemText(*this, ids::PasswordField)};
    SettingsWriteInt(ftpSection, "iPort", request.port);
    SettingsWriteString(ftpSection, "cPath", GetDlgItemText(*this, ids::FolderField));
    SettingsWriteDword(ftpSection, "bRecursive", IsDlgButtonChecked(*this, ids::UploadContent));
    KeepPassword(*this, serverPassword, {request.user, request.host, request.password},
                 IsDlgButtonChecked(*this, ids::RememberPassword));
    return request;
}

void CFtpUploadDialog::OnUpload() {
    if (!splitServer()) { // the address has another protocol; its password mustn't be sent unencrypted
        AppMessageBoxId(*this, ids::OtherProtocol);
        return;
    }
    // The fields are read next, so a password that arrives later would no longer be used; the job
    // loads missing ones itself.
    passwords.drop();
    const FtpLogonRequest logon = saveFields();
    const std::string folder = GetDlgItemText(*this, ids::FolderField);
    const std::string address = fmt::format("{}@{}:{}/{}", logon.user, logon.host, logon.port, folder);
    // The same address as last time continues with the same target, so files begun then and the
    // permission to replace others remain known. Passwords and the way to connect aren't part of
    // the address: correcting them doesn't start the upload anew.
    if (std::exchange(targetAddress, address) != address) {
        target = std::make_shared<UploadTarget>();
        if (sent) showEntries(std::move(entries)); // what was sent lies in another folder
    }
    // Only the entries that aren't done are copied: with 3 of 10 sent, the order has 7. The dialog
    // keeps the full list for its counters.
    UploadOrder order{logon, folder, {entries.begin() + ptrdiff_t(sent), entries.end()}, links, target};
    enableFields(false);
    SetFocus(list); // not Cancel, since the user may press Enter twice
    progress.SetPos(0);
    ShowWindow(progress, SW_SHOWNA);
    // Each upload gets its own object, shared by job and dialog, so the job can still report after
    // the dialog has dropped it.
    news = std::make_shared<UploadNews>(*this, newsMessage);
    // mutable, since completePasswords changes the captured order.
    upload.ask(
        [order = std::move(order), news = news](const std::stop_token& stop) mutable {
            news->SetStop(stop);
            completePasswords(order.logon);
            try {
                RunFtpUpload(order, *news, {.cancelled = stop});
                return 0;
            } catch (const Problem& problem) {
                // The code is returned as a number, with 0 for success, so that finish can handle
                // both in one place.
                return int(problem.code);
            }
        },
        [this](const Result<int>& problem) { finish(problem ? *problem : int(Problem::Failed)); });
}

void CFtpUploadDialog::OnNews() {
    // A message may still be waiting when finish has already dropped the object.
    if (!news) return;
    const UploadNews::News now = news->Take();
    if (!now.lines.empty()) log(now.lines);
    skipped += size_t(now.skipped);
    // Each entry that is done advances sent and removes the first row, which keeps the list box
    // and the counter in step.
    for (int i = 0; i < now.done; ++i) {
        sentBytes += entries[sent++].size;
        list.DeleteString(0);
    }
    if (now.done) showSummary();
    // Dividing first loses a little: half of 250 bytes counts as 2 * 50 = 100. This affects only
    // the bar, since sentBytes grows by full sizes. If no entry is left, there is no current file
    // to count.
    const uint64_t current = sent < entries.size() ? entries[sent].size / 100 * uint64_t(now.percent) : 0;
    // With 300 bytes sent, 100 of the current file and 800 in all, the bar stands at 400 * 1000 /
    // 800 = 500 of its 1000 steps. If all files are empty, the division must be left out.
    if (allBytes) progress.SetPos(int((sentBytes + current) * barSteps / allBytes));
    // Questions come last, since a message box handles further messages while it's open, and these
    // can call OnNews or finish. By then, all counters are up to date.
    if (now.askedFile.empty()) return;
    const auto asking = news; // keeps the object alive if the dialog is closed meanwhile
    asking->Answer(now.question == UploadQuestion::NotSent ? askAboutUnsent(now.askedFile)
                                                           : askAboutReplacing(now.askedFile));
}

UploadAnswer CFtpUploadDialog::askAboutUnsent(const std::string& path) {
    const ModalScope modal(*this);
    const int answer = ShowMessage(*this, formatText(GetAppText(ids::FileNotSent), {displayText(path)}),
                                   GetAppText(ids::ProgramName), MessageSign::Warning,
                                   {{IDRETRY, GetAppText(ids::SendAgain)},
                                    {IDIGNORE, GetAppText(ids::SendOthers)},
                                    {IDABORT, GetAppText(ids::SendNothing)}},
                                   IDRETRY, IDABORT);
    // Every result but these two stops the upload.
    return answer == IDRETRY ? UploadAnswer::Retry : answer == IDIGNORE ? UploadAnswer::Skip : UploadAnswer::Stop;
}

UploadAnswer CFtpUploadDialog::askAboutReplacing(const std::string& remoteName) {
    // The field is disabled during the upload, so it still names the folder that is used.
    const std::string file = path::join(GetDlgItemText(*this, ids::FolderField), remoteName);
    const std::string question = formatText(GetAppText(ids::ReplaceOnServer), {displayText(file)});
    // No is the default button, so a hasty Enter replaces nothing. It ends the whole upload and
    // doesn't just skip this file.
    return AppMessageBox(*this, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES ? UploadAnswer::Replace
                                                                                               : UploadAnswer::Stop;
}

void CFtpUploadDialog::finish(int problem) {
    // Must come before the object is dropped, and before skipped is used below.
    OnNews(); // handles the remaining news
    news = nullptr;
    ShowWindow(progress, SW_HIDE);
    // Without the content of folders, an entry of the kind Folder only creates the folder on the
    // server.
    const bool areFoldersEmpty = !IsDlgButtonChecked(*this, ids::UploadContent) &&
                                 std::ranges::count(entries, FtpUploadEntry::Folder, &FtpUploadEntry::kind);
    isComplete = problem == 0 && !skipped && !areFoldersEmpty;
    if (problem == 0 && areFoldersEmpty) {
        const std::string others = skipped ? formatText(GetAppText(ids::FilesSkipped), {skipped}) + " " : "";
        SetDlgItemText(*this, ids::UploadSummary, others + GetAppText(ids::FoldersAreEmpty));
        // If the user now ticks the box that gets the focus, OnContentChanged collects the files
        // again. With the same address, the target still knows the files already sent, so they
        // don't cause questions.
        enableFields(true);
        SetFocus(GetDlgItem(*this, ids::UploadContent));
        return;
    }
    if (problem == 0) {
        // If nothing was selected, the files were sent, but not the folders beside them.
        const bool lacksFolders = links.own == FollowedLinks::Ignored && content == FolderContent::Without &&
                                  IsDlgButtonChecked(*this, ids::UploadContent);
        SetDlgItemText(*this, ids::UploadSummary,
                       skipped ? formatText(GetAppText(ids::OthersUploaded), {skipped})
                               : GetAppText(lacksFolders ? ids::FilesUploaded : ids::AllUploaded));
        // The other fields stay disabled, since nothing is left to send; the button now only
        // closes the dialog.
        SetDlgItemText(*this, IDCANCEL, GetAppText(ids::CloseUpload));
        SetFocus(GetDlgItem(*this, IDCANCEL));
        return;
    }
    enableFields(true); // so that the user can continue with the remaining files
    SetFocus(GetDlgItem(*this, problem == Problem::LoginRefused ? ids::PasswordField
                               : problem == Problem::Cancelled  ? ids::FolderField
                                                                : ids::ServerField));
    // The refused password is hidden, so users type a new one instead of correcting it.
    if (problem == Problem::LoginRefused) SendDlgItemMessage(*this, ids::PasswordField, EM_SETSEL, 0, -1);
    // The user has caused this end, so a line in the log is enough and no message box appears.
    if (problem == Problem::Cancelled)
        log(GetAppText(ids::UploadStopped));
    else
        AppMessageBoxId(*this, textOf(problem));
}

void CFtpUploadDialog::log(const std::string& lines) {
    // Selecting the empty range at the end makes ReplaceSel append. The line break goes before the
    // new text, and only if there is some already, so the log never starts with an empty line of
    // its own.
    const int end = int(SendMessage(logField, WM_GETTEXTLENGTH));
    logField.SetSel(end, end);
    logField.ReplaceSel((end ? "\n" : "") + lines);
}
