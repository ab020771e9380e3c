/*
 * Shows the dialogs around the update check and stores what the user enters there. The menu
 * command opens the reminder first and goes on to the check only if the reminder ends with IDOK.
 * The check dialog starts a background thread, which reports its end through a posted command, so
 * the controls are changed only in the window's own thread. The connection settings are opened
 * from the reminder; the check reads them when it starts, so changes made there already apply to
 * it.
 */
#include "photo_browser/transfer/update_dialogs.h"

#include <fmt/format.h>

#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_updates_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/command_family.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/shell/main_frame.h"
#include "photo_browser/shell/update_reminder.h"
#include "platform/base/locale.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr const char* section = "Dialogs\\UpdateSettings";
// Posted to the check dialog when its thread has ended. It must differ from the dialog's control
// numbers, which arrive as WM_COMMAND too.
constexpr UINT checkedCommand = 1224;
// In the order of the reminder's list: entry 0 is 30 days, entry 1 is 90 days.
constexpr int intervals[] = {30, 90}; // days

// Without a stored setting the connection is direct.
bool isDirect() { return SettingsReadDword(section, "ProxyDefault", 1) != 0; }
std::string proxyHost() { return SettingsReadString(section, "ProxyServer", "localhost"); }
std::string proxyPort() { return SettingsReadString(section, "PortNumber", "3128"); }
} // namespace

// ---- the reminder ---------------------------------------------------------------------------------------------------

CUpdateReminderDialog::CUpdateReminderDialog(HWND owner)
    : CDialog(ids::UpdateReminderDialog, owner) {}

const MessageMap& CUpdateReminderDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(),
                                notice(CBN_SELCHANGE, ids::ReminderInterval, &CUpdateReminderDialog::OnIntervalChanged),
                                command(ids::UpdateSettings, &CUpdateReminderDialog::OnSettings),
                                command(ids::UpdateLater, &CUpdateReminderDialog::OnLater)};
    return map;
}

bool CUpdateReminderDialog::OnInitDialog() {
    settings.ModifyLinkStyle(0, LinkTellsParent | LinkHot);
    settings.Attach(GetDlgItem(*this, ids::UpdateSettings));
    SetDlgItemText(*this, ids::LastUpdateDay, dateText(GetLastUpdateDay(), DateStyle::longDate));
    interval.Attach(GetDlgItem(*this, ids::ReminderInterval));
    // The order must match `intervals`, since the list's index is used to look up the days.
    for (const UINT text : {ids::RemindMonthly, ids::RemindQuarterly})
        interval.AddString(GetAppText(text));
    // The comparison serves as the index: 90 selects entry 1, and any other stored value, such as
    // 45, selects entry 0.
    interval.SetCurSel(SettingsReadInt(updateSection, "ReminderInterval", intervals[0]) == intervals[1]);
    return CDialog::OnInitDialog();
}

void CUpdateReminderDialog::OnIntervalChanged() {
    // Stored at once, so the choice remains even if the dialog is cancelled. No selection counts
    // as 30 days.
    SettingsWriteInt(updateSection, "ReminderInterval", intervals[interval.GetCurSel() == 1]);
}

void CUpdateReminderDialog::OnSettings() {
    const ModalScope modal(*this);
    CUpdateSettingsDialog(*this).DoModal();
}

// Notes the day before closing, so the next interval starts now, whatever the check that follows
// finds out.
void CUpdateReminderDialog::OnOK() {
    NoteUpdateDay();
    CDialog::OnOK();
}

// Also starts a new interval, but ends through OnCancel, so updateCommands doesn't open the check.
// A plain cancel leaves the noted day as it is.
void CUpdateReminderDialog::OnLater() {
    NoteUpdateDay();
    OnCancel();
}

// ---- the check ------------------------------------------------------------------------------------------------------

CUpdateCheckDialog::CUpdateCheckDialog(HWND owner)
    : CDialog(ids::UpdateCheckDialog, owner) {}

const MessageMap& CUpdateCheckDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), command(checkedCommand, &CUpdateCheckDialog::OnChecked),
                                on<WM_DESTROY>(&CUpdateCheckDialog::OnDestroy)};
    return map;
}

bool CUpdateCheckDialog::OnInitDialog() {
    page.ModifyLinkStyle(0, LinkHot);
    page.Attach(GetDlgItem(*this, ids::UpdatePage));
    ShowWindow(page, SW_HIDE);
    // Without an address no thread is started, `check` stays empty and the dialog keeps its
    // initial texts.
    if (const std::string address = GetUpdateAddress(); !address.empty()) {
        show(GetAppText(ids::UpdateRuns), "");
        // The callback captures the window handle and not the dialog object, which may be gone
        // when the thread ends. PostMessage returns without waiting for the dialog.
        check = StartUpdateCheck(address, answer,
                                 [window = HWND(*this)] { PostMessage(window, WM_COMMAND, checkedCommand); });
    }
    return CDialog::OnInitDialog();
}

void CUpdateCheckDialog::OnChecked() {
    // Ignores the command if no check was started or its thread is still running, since the answer
    // may be read only after the thread has finished writing it.
    if (!check || !check->IsOver()) return;
    // Covers a failed download as well as a file without a usable entry: in both cases nobody has
    // changed the answer's initial kind.
    if (answer->kind == UpdateAnswer::NotChecked)
        return show(GetAppText(ids::UpdateUnclear), GetAppText(ids::UpdateNotChecked));
    const std::string newest = formatText(GetAppText(ids::UpdateIsThere), {VersionText(answer->newest)});
    show(answer->kind == UpdateAnswer::Newer ? newest : GetAppText(ids::UpdateIsHere),
         formatText(GetAppText(ids::OwnVersion), {VersionText(ownVersion)}));
    MainFrameServices* const frame = GetMainFrame();
    // Without a main frame there is no context, and the page address then names no transfer
    // clients.
    const CAppContext* const context = frame ? &frame->GetContext() : nullptr;
    page.SetURL(UpdatePageAddress(GetUpdateAddress(), GetUpdateLanguage(), context && context->hasTransferClientFS,
                                  context && context->hasTransferClientFL));
    ShowWindow(page, SW_SHOW);
}

void CUpdateCheckDialog::show(const std::string& result, const std::string& details) {
    SetDlgItemText(*this, ids::UpdateResult, result);
    SetDlgItemText(*this, ids::UpdateDetails, details);
}

void CUpdateCheckDialog::OnDestroy() {
    Default();
    // Gives the thread away instead of keeping it in the dialog. A thread that is still running
    // can write its answer, because its callback holds a share of it.
    LeaveThread(std::move(check));
}

// ---- connection settings --------------------------------------------------------------------------------------------

WebWay LoadUpdateWay() {
    // The proxy is given as host and port in one text, for example "localhost:3128" with the
    // default settings.
    if (isDirect()) return {WebRequest::Direct, {}};
    return {WebRequest::ThroughProxy, fmt::format("{}:{}", proxyHost(), proxyPort())};
}

CUpdateSettingsDialog::CUpdateSettingsDialog(HWND owner)
    : CDialog(ids::UpdateSettingsDialog, owner) {}

const MessageMap& CUpdateSettingsDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(),
                                command(ids::UpdateDirect, &CUpdateSettingsDialog::OnWayChanged),
                                command(ids::UpdateProxy, &CUpdateSettingsDialog::OnWayChanged)};
    return map;
}

bool CUpdateSettingsDialog::OnInitDialog() {
    SetDlgItemText(*this, ids::UpdateAddress, GetUpdateAddress());
    CheckDlgButton(*this, isDirect() ? ids::UpdateDirect : ids::UpdateProxy, true);
    SetDlgItemText(*this, ids::UpdateProxyHost, proxyHost());
    SetDlgItemText(*this, ids::UpdateProxyPort, proxyPort());
    // Must follow CheckDlgButton, since it reads the button's state to enable or disable the proxy
    // fields.
    OnWayChanged();
    return CDialog::OnInitDialog();
}

void CUpdateSettingsDialog::OnWayChanged() {
    for (const int id :
         {ids::UpdateProxyHostLabel, ids::UpdateProxyHost, ids::UpdateProxyPortLabel, ids::UpdateProxyPort})
        EnableWindow(GetDlgItem(*this, id), IsDlgButtonChecked(*this, ids::UpdateProxy));
}

// Nothing is stored before this point, so cancelling keeps the old connection. Host and port are
// saved even for a direct connection and appear again when the dialog is next opened.
void CUpdateSettingsDialog::OnOK() {
    SetUpdateAddress(GetDlgItemText(*this, ids::UpdateAddress));
    // The button's state is 1 for direct and 0 for the proxy, which is just what isDirect()
    // expects.
    SettingsWriteDword(section, "ProxyDefault", IsDlgButtonChecked(*this, ids::UpdateDirect));
    SettingsWriteString(section, "ProxyServer", GetDlgItemText(*this, ids::UpdateProxyHost));
    SettingsWriteString(section, "PortNumber", GetDlgItemText(*this, ids::UpdateProxyPort));
    CDialog::OnOK();
}

// ---- the command ----------------------------------------------------------------------------------------------------

namespace {
const CommandFamily<CMainFrame> updateCommands{{.id = ids::CheckForUpdates, .run = [](CMainFrame& frame) {
                                                    const ModalScope modal(frame);
                                                    if (CUpdateReminderDialog(frame).DoModal() == IDOK)
                                                        CUpdateCheckDialog(frame).DoModal();
                                                }}};
} // namespace
