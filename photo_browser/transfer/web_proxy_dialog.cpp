/*
 * Stores how downloads reach web servers: as the system does, directly, or through a proxy of the
 * user's own. The dialog edits three values in the section of settings it is given, and LoadWebWay
 * turns them into a WebWay for the caller. Both use the same helpers for host and port, so they
 * agree on the defaults.
 */
#include "photo_browser/transfer/web_proxy_dialog.h"

#include <fmt/format.h>

#include "KPX5Res_web_download_ids.h"
#include "photo_browser/base/settings.h"

namespace ids = KPX5Res_ids;

namespace {
// These numbers are in the users' settings, so they can't be changed freely.
enum StoredWay { StoredSystem = 0, StoredDirect = 1, StoredProxy = 3 };
constexpr struct {
    StoredWay stored;
    int button;
} ways[] = {{StoredSystem, ids::WebProxySystem}, {StoredDirect, ids::WebProxyNone}, {StoredProxy, ids::WebProxyOwn}};

std::string hostIn(const std::string& section) { return SettingsReadString(section, "cProxyHost"); }
int portIn(const std::string& section) { return SettingsReadInt(section, "iProxyPort", 3128, 0, 65535); }
} // namespace

WebWay LoadWebWay(const std::string& section) {
    switch (SettingsReadInt(section, "iProxy", StoredSystem)) {
    case StoredDirect: return {WebRequest::Direct, {}};
    // Host and port are joined, as in "proxy.example:3128".
    case StoredProxy: return {WebRequest::ThroughProxy, fmt::format("{}:{}", hostIn(section), portIn(section))};
    // Any other number means the way of the system, which is the default of WebWay.
    default: return {};
    }
}

CWebProxyDialog::CWebProxyDialog(std::string section, HWND owner)
    : CDialog(ids::WebProxyDialog, owner)
    , section(std::move(section)) {}

const MessageMap& CWebProxyDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(), command(ids::WebProxySystem, &CWebProxyDialog::OnWayChanged),
                                command(ids::WebProxyNone, &CWebProxyDialog::OnWayChanged),
                                command(ids::WebProxyOwn, &CWebProxyDialog::OnWayChanged)};
    return map;
}

bool CWebProxyDialog::OnInitDialog() {
    port.Attach(GetDlgItem(*this, ids::WebProxyPort));
    port.SetRange(0, 65535, 1);
    port.SetFormat("%.0f");
    port.SetValue(float(portIn(section)));
    SetDlgItemText(*this, ids::WebProxyHost, hostIn(section));
    const int stored = SettingsReadInt(section, "iProxy", StoredSystem);
    for (const auto& each : ways)
        CheckDlgButton(*this, each.button, each.stored == stored);
    // Checking a button by code sends no command, so the fields must be enabled or disabled here.
    OnWayChanged();
    return CDialog::OnInitDialog();
}

void CWebProxyDialog::OnWayChanged() {
    for (const int id : {ids::WebProxyHostLabel, ids::WebProxyHost, ids::WebProxyPortLabel, ids::WebProxyPort})
        EnableWindow(GetDlgItem(*this, id), IsDlgButtonChecked(*this, ids::WebProxyOwn));
}

void CWebProxyDialog::OnOK() {
    // Host and port are stored even if another way is chosen, so they are offered again next time.
    SettingsWriteString(section, "cProxyHost", GetDlgItemText(*this, ids::WebProxyHost));
    SettingsWriteInt(section, "iProxyPort", int(port.GetValue()));
    for (const auto& each : ways)
        if (IsDlgButtonChecked(*this, each.button)) SettingsWriteInt(section, "iProxy", each.stored);
    CDialog::OnOK();
}
