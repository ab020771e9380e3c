/*
 * Crawls a web site for pictures from a modeless dialog and stores them in a folder. The settings
 * are restored at first; a start saves them, turns the controls into a CrawlOrder and creates a
 * WebCrawl. The crawl's callback posts a message whose handler calls Step and refreshes the
 * summary until Step returns false, while a timer shows what the slots are doing. The crawl
 * pointer doubles as the running state, so it has to be set or cleared before the controls are
 * enabled anew. Closing the window passes the slots to LeaveThread.
 */
#include "photo_browser/transfer/web_download_dialog.h"

#include "KPX5Res_web_download_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/transfer/web_proxy_dialog.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr const char* section = "Dialogs\\Webdown";
constexpr UINT progressMessage = WM_APP;
constexpr uintptr_t lookTimer = 4931;
// The status of the slots is polled ten times a second.
constexpr UINT lookEvery = 100; // milliseconds
// Also bounds the sizes read from the settings: 10,240 kB are 10 MB.
constexpr int mostKilobytes = 10'240;
const RememberedPassword webPassword{"edtPassword", "chkKeepPassword", ids::WebPassword,
                                     "edtUser",     "cmbDomain",       section};

// loadValues and saveValues both loop over this table, so an added entry is restored and saved
// without further code. "missing" is used while the setting doesn't exist yet: picture kinds and
// domain limit start checked, login and size limit unchecked.
constexpr struct {
    int control;
    const char* name;
    DWORD missing;
} switches[] = {{ids::KeepJpegs, "chkJPG", 1},  {ids::KeepGifs, "chkGIF", 1},
                {ids::KeepPngs, "chkPNG", 1},   {ids::StayInDomain, "chkDomain", 1},
                {ids::WebLogin, "chkLogin", 0}, {ids::LimitWebSize, "chkLimitSize", 0}};

// Disabled during a download. The folder for further pictures can still be changed with its button.
constexpr int inputs[] = {ids::WebAddressLabel, ids::WebAddress,    ids::WebFolder, ids::WebLayoutLabel,
                          ids::WebArrangement,  ids::WebDepthLabel, ids::WebDepth,  ids::WebKindsLabel,
                          ids::KeepJpegs,       ids::KeepGifs,      ids::KeepPngs,  ids::StayInDomain,
                          ids::WebLogin,        ids::LimitWebSize,  ids::WebProxy,  ids::StartDownload};

// Controls that are enabled only if their option is checked.
constexpr struct {
    // The option itself belongs in inputs, so that it is disabled together with its group during a
    // download.
    int button;
    std::initializer_list<int> controls;
} groups[] = {
    {ids::WebLogin,
     {ids::WebUserLabel, ids::WebUser, ids::WebPasswordLabel, ids::WebPasswordField, ids::RememberWebPassword}},
    {ids::LimitWebSize, {ids::WebMinimumLabel, ids::WebMinimum, ids::WebMaximumLabel, ids::WebMaximum}},
};
} // namespace

// The folder is used twice: as the first choice in the folder field, and as the base of a relative
// path typed there.
CWebDownloadDialog::CWebDownloadDialog(std::string folder)
    : CDialog(ids::WebDownloadDialog)
    , firstFolder(std::move(folder)) {}

const MessageMap& CWebDownloadDialog::GetMessageMap() const {
    // Built once, at the first call. The three options share a handler because it computes the
    // state of the controls afresh.
    static const MessageMap map{
        CDialog::GetMessageMap(),
        notice(CBN_KILLFOCUS, ids::WebAddress, &CWebDownloadDialog::OnAddressLeft),
        command(ids::BrowseWebFolder, &CWebDownloadDialog::OnBrowse),
        command(ids::WebProxy, &CWebDownloadDialog::OnProxy),
        command(ids::StartDownload, &CWebDownloadDialog::OnStart),
        command(ids::StayInDomain, &CWebDownloadDialog::showWhatApplies),
        command(ids::WebLogin, &CWebDownloadDialog::showWhatApplies),
        command(ids::LimitWebSize, &CWebDownloadDialog::showWhatApplies),
        on<WM_TIMER>(&CWebDownloadDialog::OnTimer),
        on<progressMessage>(&CWebDownloadDialog::OnProgress),
        on<WM_DESTROY>(&CWebDownloadDialog::OnDestroy),
    };
    return map;
}

// ---- settings -------------------------------------------------------------------------------------------------------

bool CWebDownloadDialog::OnInitDialog() {
    // The members have to be attached before loadValues fills the controls through them.
    address.Attach(GetDlgItem(*this, ids::WebAddress));
    folder.Attach(GetDlgItem(*this, ids::WebFolder));
    browseButton.Attach(GetDlgItem(*this, ids::BrowseWebFolder));
    browseButton.SetImages(BrowsePicture, toolPictureMask);
    SetWindowText(browseButton, GetAppText(ids::ChooseDownloadFolder));
    layout.Attach(GetDlgItem(*this, ids::WebArrangement));
    // The order has to match WebLayout, since makeOrder converts the selected index to it: index 2
    // is Mirrored.
    for (const UINT text : {ids::AllInOneFolder, ids::FoldersByServer, ids::FoldersAsOnSite})
        layout.AddString(GetAppText(text));
    domain.Attach(GetDlgItem(*this, ids::WebDomain));
    depth.Attach(GetDlgItem(*this, ids::WebDepth));
    depth.SetRange(0, 10, 1);
    depth.SetFormat("%.0f");
    for (const auto& [edit, id] : {std::pair(&minimum, ids::WebMinimum), {&maximum, ids::WebMaximum}}) {
        edit->Attach(GetDlgItem(*this, id));
        edit->SetRange(0, mostKilobytes, 1);
        edit->SetFormat("%.0f kB");
    }
    slotList.Attach(GetDlgItem(*this, ids::WebSlots));
    // One column as wide as the list, with an empty row for each slot. Later only the texts of
    // these rows change.
    slotList.InsertColumn(0, "...", GetClientRect(slotList).width());
    for (int slot = 0; slot < WebCrawl::slotCount; ++slot)
        slotList.InsertItem(slot, "");
    loadValues();
    SetTimer(*this, lookTimer, lookEvery);
    return CDialog::OnInitDialog();
}

// The order matters: splitAddress fills the domain list from the latest address, and only then can
// the stored domain be found in it. showWhatApplies comes last, as it reads the check boxes and
// the number of domains.
void CWebDownloadDialog::loadValues() {
    folder.LoadHistory("WebDownFolder");
    folder.AddEntry(firstFolder, true);
    layout.SetCurSel(SettingsReadInt(section, "cmbPath", 0, 0, 2));
    address.LoadHistory("WebDownURL", ids::FirstAddress);
    address.SetCurSel(0);
    splitAddress();
    for (const auto& each : switches)
        CheckDlgButton(*this, each.control, SettingsReadDword(section, each.name, each.missing) != 0);
    // A stored domain that the address doesn't offer is ignored. The selection made by
    // splitAddress then stays.
    if (const int known = domain.FindStringExact(SettingsReadString(section, "cmbDomain")); known >= 0)
        domain.SetCurSel(known);
    depth.SetValue(float(SettingsReadInt(section, "edtLevel", 1, 0, 10)));
    minimum.SetValue(float(SettingsReadInt(section, "edtMinSize", 10, 0, mostKilobytes)));
    maximum.SetValue(float(SettingsReadInt(section, "edtMaxSize", 0, 0, mostKilobytes)));
    SetDlgItemText(*this, ids::WebUser, SettingsReadString(section, "edtUser"));
    loadPassword();
    showWhatApplies();
}

// The desktop may ask the user to unlock its password store. Text typed until then isn't replaced.
void CWebDownloadDialog::loadPassword() {
    if (!IsPasswordKept(webPassword)) return;
    CheckDlgButton(*this, ids::RememberWebPassword, true);
    // Ties the password to the server of the address, so splitAddress must have run before.
    password.Attach(GetDlgItem(*this, ids::WebPasswordField), serverOfAddress());
    loadingPassword.ask([](const std::stop_token&) { return LoadPassword(webPassword); },
                        [this](const Result<std::string>& loaded) {
                            // A failed request leaves the field as it is.
                            if (loaded) password.Show(*loaded);
                        });
}

// Called only when a download starts, so changes are forgotten if the dialog is closed without
// one. The proxy dialog saves its own values.
void CWebDownloadDialog::saveValues() {
    SettingsWriteInt(section, "cmbPath", layout.GetCurSel());
    for (const auto& each : switches)
        SettingsWriteDword(section, each.name, IsDlgButtonChecked(*this, each.control));
    SettingsWriteInt(section, "edtLevel", int(depth.GetValue()));
    SettingsWriteInt(section, "edtMinSize", int(minimum.GetValue()));
    SettingsWriteInt(section, "edtMaxSize", int(maximum.GetValue()));
    // The user name and the domain, which loadValues reads back, are passed on here together with
    // the password. The call is made even if the box isn't checked, so that this state is passed
    // on too.
    KeepPassword(
        *this, webPassword,
        {GetDlgItemText(*this, ids::WebUser), GetWindowText(domain), GetDlgItemText(*this, ids::WebPasswordField)},
        IsDlgButtonChecked(*this, ids::RememberWebPassword));
    // OnStart has called splitAddress before, so a login has already been taken out of the address
    // that enters the history.
    address.SaveHistory();
    folder.SaveHistory();
}

void CWebDownloadDialog::OnAddressLeft() {
    // OnStart moves the focus to the list once the crawl exists. If the address field loses it
    // then, nothing may change any more.
    if (crawl) return;
    splitAddress();
    showWhatApplies();
}

void CWebDownloadDialog::splitAddress() {
    const std::string text(trimText(GetWindowText(address)));
    UrlParts parts;
    // "host:8080" is parsed as a scheme at first.
    if ((!ParseUrl(text, parts) || parts.scheme.empty()) && !ParseUrl("http://" + text, parts)) return;
    // Kept because ResetContent drops the selection. It is selected again below if the new server
    // offers it too, otherwise the first entry is (-1 becomes 0).
    const std::string chosen = GetWindowText(domain);
    domain.ResetContent();
    // The list stays empty, which OnStart takes as a missing server.
    if (parts.server.empty()) return;
    // A change of the server can empty the password field, so this comes before a password from
    // the address is filled in.
    password.SetServer(parts.server);
    if (!parts.user.empty()) {
        CheckDlgButton(*this, ids::WebLogin, true);
        SetDlgItemText(*this, ids::WebUser, UrlDecoded(parts.user));
        SetDlgItemText(*this, ids::WebPasswordField, UrlDecoded(parts.password));
    }
    if (const std::string whole = WithoutLogin(parts); whole != GetWindowText(address)) address.AddEntry(whole, true);
    addDomains(parts.server);
    domain.SetCurSel(std::max(domain.FindStringExact(chosen), 0));
}

// Adds the server and its parent domains, but no top-level domains. Numeric addresses have no domains.
void CWebDownloadDialog::addDomains(std::string_view server) {
    domain.AddString(std::string(server));
    const bool isNumber = server.find_first_not_of("0123456789.") == std::string_view::npos || server.ends_with(']');
    for (size_t dot; !isNumber && (dot = server.find('.')) != std::string_view::npos;) {
        server.remove_prefix(dot + 1);
        if (server.find('.') != std::string_view::npos) domain.AddString(std::string(server));
    }
}

// Relies on addDomains adding the full server name first, whichever domain is selected.
std::string CWebDownloadDialog::serverOfAddress() const { return domain.GetCount() ? domain.GetText(0) : ""; }

// Can be called after any change, since it depends only on the crawl, the check boxes and the
// domain list. The folder's button isn't in the tables and stays usable.
void CWebDownloadDialog::showWhatApplies() {
    for (const int id : inputs)
        EnableWindow(GetDlgItem(*this, id), !crawl);
    for (const auto& group : groups)
        for (const int id : group.controls)
            EnableWindow(GetDlgItem(*this, id), !crawl && IsDlgButtonChecked(*this, group.button));
    EnableWindow(domain, !crawl && IsDlgButtonChecked(*this, ids::StayInDomain) && domain.GetCount() > 0);
}

void CWebDownloadDialog::OnBrowse() {
    const ModalScope modal(*this);
    std::string chosen = GetWindowText(folder);
    if (!BrowseForFolder(*this, ids::ChooseDownloadFolder, chosen)) return;
    folder.AddEntry(chosen, true);
    // The order was filled in at the start, so a running crawl must be told about the new folder.
    if (crawl) crawl->SetFolder(chosen);
}

void CWebDownloadDialog::OnProxy() {
    const ModalScope modal(*this);
    // The choice is written to the same section of the settings, where makeOrder reads it at the
    // next start.
    CWebProxyDialog(section, *this).DoModal();
}

// ---- downloading ----------------------------------------------------------------------------------------------------

CrawlOrder CWebDownloadDialog::makeOrder() {
    const auto isOn = [this](int id) { return IsDlgButtonChecked(*this, id) != 0; };
    const WebWay way = LoadWebWay(section);
    CrawlOrder order{.url = GetWindowText(address),
                     .folder = GetWindowText(folder),
                     .layout = WebLayout(layout.GetCurSel()),
                     .depth = int(depth.GetValue())};
    for (const auto& [control, kind] :
         {std::pair(ids::KeepGifs, &gifPictures), {ids::KeepJpegs, &jpegPictures}, {ids::KeepPngs, &pngPictures}})
        if (isOn(control)) order.kinds.push_back(kind);
    order.files.way = way.way;
    order.files.proxy = way.proxy;
    order.files.userAgent = "Mozilla/4.0 (compatible; MSIE 6.0; Win32)";
    if (isOn(ids::StayInDomain)) order.files.domain = GetWindowText(domain);
    // The fields are only disabled when the option is off, and may still contain text. Hence the
    // option decides, not the text.
    if (isOn(ids::WebLogin))
        order.files.login = {GetDlgItemText(*this, ids::WebUser), GetDlgItemText(*this, ids::WebPasswordField),
                             order.url};
    if (isOn(ids::LimitWebSize)) {
        // The fields are in kB, the order is in bytes: 10 becomes 10,240.
        order.files.minimumSize = uint64_t(minimum.GetValue()) * 1024;
        order.files.maximumSize = uint64_t(maximum.GetValue()) * 1024;
    }
    return order;
}

// Whatever can stop the start is checked before the crawl is created, so the dialog stays ready
// for another try. The address is taken apart again because its field may still have the focus.
void CWebDownloadDialog::OnStart() {
    splitAddress();
    if (domain.GetCount() == 0) { // the address doesn't contain a server
        SetFocus(address);
        return;
    }
    // "new" becomes the folder "new" in firstFolder. The full path is written back, since
    // saveValues and makeOrder read the field.
    SetWindowText(folder, typedPath(trimText(GetWindowText(folder)), firstFolder));
    if (!CheckFolderWritable(GetWindowText(folder), *this)) return;
    loadingPassword.drop(); // a password that arrives later is ignored
    saveValues();
    // Captures the window handle and not the dialog, so that a late call doesn't touch a deleted
    // object.
    crawl = std::make_unique<WebCrawl>(makeOrder(), [window = HWND(*this)] { PostMessage(window, progressMessage); });
    SetFocus(slotList); // not Close, since the user may press Enter twice
    showWhatApplies();
    OnProgress();
}

void CWebDownloadDialog::OnProgress() {
    // Messages that were still queued when finish cleared the crawl arrive here.
    if (!crawl) return;
    const bool goesOn = crawl->Step();
    showSummary(formatText(GetAppText(ids::PicturesSoFar), {crawl->GetSavedCount()}));
    if (!goesOn) finish();
}

// Needs the crawl, so finish calls it before clearing the pointer.
void CWebDownloadDialog::showSummary(const std::string& text) {
    const bool isPart = crawl->AreAddressesLeftOut();
    SetDlgItemText(*this, ids::WebSummary, isPart ? formatText(GetAppText(ids::AddressesLeftOut), {text}) : text);
}

void CWebDownloadDialog::OnTimer() {
    // The timer runs as long as the window exists, also between downloads.
    if (crawl) showSlots();
}

void CWebDownloadDialog::showSlots() {
    for (int number = 0; number < WebCrawl::slotCount; ++number) {
        CGetWebFileThread& slot = crawl->GetSlot(number);
        if (!slot.HasNewStatus()) continue;
        const CGetWebFileThread::State state = slot.GetStatus();
        slotList.SetItemText(number, 0,
                             formatText(GetAppText(UINT(state.status)), {number + 1, displayText(state.url)}));
    }
}

void CWebDownloadDialog::finish() {
    for (int number = 0; number < WebCrawl::slotCount; ++number)
        slotList.SetItemText(number, 0, "");
    const int saved = crawl->GetSavedCount(), missed = crawl->GetMissedCount();
    std::string text = missed ? formatText(GetAppText(ids::DownloadIncomplete), {saved, missed})
                              : formatText(GetAppText(ids::DownloadOver), {saved});
    // A problem replaces the counts. The text depends on whether the first page was fetched: if
    // not, the user sees that the page can't be fetched, and why.
    if (!crawl->GetProblem().empty())
        text = formatText(GetAppText(crawl->HasFirstPage() ? ids::PicturesLost : ids::PageNotFetched),
                          {crawl->GetProblem()});
    showSummary(text);
    // showWhatApplies would keep the inputs disabled if the crawl still existed.
    crawl = nullptr;
    showWhatApplies();
    // OnStart put the focus on the list. It moves on only if the user hasn't moved it meanwhile.
    if (GetFocus() == slotList) SetFocus(GetDlgItem(*this, IDCANCEL));
}

// ---- closing --------------------------------------------------------------------------------------------------------

void CWebDownloadDialog::OnCancel() { DestroyWindow(*this); }

// Doesn't wait for running downloads: their threads stop by themselves, and the application waits for them when it
// quits.
void CWebDownloadDialog::OnDestroy() {
    Default();
    if (!crawl) return;
    // The slots are taken out first, so that they outlive the crawl.
    for (auto& slot : crawl->TakeSlots())
        LeaveThread(std::move(slot));
    crawl = nullptr;
}

void DownloadPictures(HWND owner, const std::string& folder) {
    auto dialog = std::make_unique<CWebDownloadDialog>(folder);
    if (!dialog->Create(owner)) return;
    // Read before the dialog is moved away, as the pointer is null afterwards.
    const HWND window = *dialog;
    CWnd::LiveWithWindow(std::move(dialog));
    ShowWindow(window, SW_SHOW);
    SetFocus(GetDlgItem(window, ids::WebAddress));
}
