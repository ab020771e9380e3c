/*
 * Presents proxy kinds and firewall kinds as one list of ways to connect and translates the choice
 * back into the two values. LoadFtpWay reads the stored way, the dialog edits its own copy, and
 * OnOK reads the fields into this copy, writes kinds and port to the settings and passes the login
 * to KeepPassword. An index in the combo box is also an index into the table of ways, so the box
 * has to be filled in the table's order.
 */
#include "photo_browser/transfer/ftp_proxy_settings_dialog.h"

#include "KPX5Res_upload_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"

namespace ids = KPX5Res_ids;

namespace {
// No pair of proxy and firewall occurs twice, so stored kinds match one row at most. hasLogin and
// hasHost decide which fields the dialog enables.
constexpr struct {
    UINT text;
    ProxyKind proxy;
    FirewallKind firewall;
    bool hasLogin, hasHost;
} ways[] = {
    {ids::ConnectDirectly, NoProxy, NoFirewall, false, false},
    {ids::ConnectTransparently, NoProxy, TransparentFirewall, true, true},
    {ids::ConnectBySocks4, Socks4Proxy, NoFirewall, false, true},
    {ids::ConnectBySocks4a, Socks4aProxy, NoFirewall, false, true},
    {ids::ConnectBySocks5, Socks5Proxy, NoFirewall, true, true},
    {ids::ConnectByHttp, HttpProxy, NoFirewall, true, true},
    {ids::ConnectByOpen, NoProxy, OpenFirewall, false, true},
    {ids::ConnectBySite, NoProxy, SiteFirewall, true, true},
    {ids::ConnectByUserAfterLogon, NoProxy, UserAfterLogon, true, true},
    {ids::ConnectByUser, NoProxy, UserWithoutLogon, false, true},
    {ids::ConnectByFireUser, NoProxy, FirewallUserAtHost, true, true},
    {ids::ConnectByUserFire, NoProxy, UserAtHostThenHis, true, true},
    {ids::ConnectByBothUsers, NoProxy, UserAtHisNameAtHost, true, true},
};
} // namespace

FtpWay LoadFtpWay() {
    // The firewall's limit is FirewallKindCount - 1, since RunFtpLogon uses the kind as index into
    // a table with FirewallKindCount rows.
    const auto kindOf = [](const char* name, int most) { return SettingsReadInt(ftpSection, name, 0, 0, most); };
    return {{ProxyKind(kindOf("iBaseProxyType", HttpProxy)), SettingsReadString(ftpSection, "cProxyHost", "localhost"),
             uint16_t(SettingsReadInt(ftpSection, "iProxyPort", 1080, 0, 65535)),
             SettingsReadString(ftpSection, "cProxyUser"), ""},
            FirewallKind(kindOf("iAditionalProxyType", FirewallKindCount - 1))};
}

CFtpProxySettingsDialog::CFtpProxySettingsDialog(HWND owner, FtpWay way)
    : CDialog(ids::ConnectionDialog, owner)
    , way(std::move(way)) {}

const MessageMap& CFtpProxySettingsDialog::GetMessageMap() const {
    // Built once and shared by all dialogs of this class, so it refers to methods and not to an
    // object.
    static const MessageMap map{CDialog::GetMessageMap(),
                                notice(CBN_SELCHANGE, ids::ConnectionKind, &CFtpProxySettingsDialog::OnKindChanged),
                                notice(EN_KILLFOCUS, ids::ProxyHost, &CFtpProxySettingsDialog::OnHostLeft)};
    return map;
}

bool CFtpProxySettingsDialog::OnInitDialog() {
    port.Attach(GetDlgItem(*this, ids::ProxyPort));
    port.SetRange(0, 65535, 1);
    port.SetFormat("%.0f");
    port.SetValue(way.proxy.port);
    SetDlgItemText(*this, ids::ProxyHost, way.proxy.host);
    SetDlgItemText(*this, ids::ProxyUser, way.proxy.user);
    password.Attach(GetDlgItem(*this, ids::ProxyPasswordField), way.proxy.host);
    password.Show(way.proxy.password);
    CheckDlgButton(*this, ids::RememberProxyPassword, IsPasswordKept(proxyPassword));
    kind.Attach(GetDlgItem(*this, ids::ConnectionKind));
    // A stored pair without a row, such as Socks5Proxy with OpenFirewall, leaves the box without a
    // selection.
    for (const auto& each : ways) {
        const int index = kind.AddString(GetAppText(each.text));
        if (each.proxy == way.proxy.kind && each.firewall == way.firewall) kind.SetCurSel(index);
    }
    // Needs the filled box, and enables the fields for the initial selection.
    OnKindChanged();
    return CDialog::OnInitDialog();
}

void CFtpProxySettingsDialog::OnKindChanged() {
    // GetCurSel returns -1 if nothing is selected; the first row, a direct connection, is used
    // then.
    const auto& chosen = ways[std::max(kind.GetCurSel(), 0)];
    way.proxy.kind = chosen.proxy;
    way.firewall = chosen.firewall;
    // Disabled fields keep their text, and OnOK still reads them.
    for (const int id : {ids::ProxyHostLabel, ids::ProxyHost, ids::ProxyPortLabel, ids::ProxyPort})
        EnableWindow(GetDlgItem(*this, id), chosen.hasHost);
    for (const int id : {ids::ProxyUserLabel, ids::ProxyUser, ids::ProxyPasswordLabel, ids::ProxyPasswordField,
                         ids::RememberProxyPassword})
        EnableWindow(GetDlgItem(*this, id), chosen.hasLogin);
}

void CFtpProxySettingsDialog::OnHostLeft() { password.SetServer(GetDlgItemText(*this, ids::ProxyHost)); }

void CFtpProxySettingsDialog::OnOK() {
    OnHostLeft(); // with Enter, the field hasn't lost the focus
    way.proxy.host = GetDlgItemText(*this, ids::ProxyHost);
    way.proxy.port = uint16_t(port.GetValue());
    way.proxy.user = GetDlgItemText(*this, ids::ProxyUser);
    way.proxy.password = GetDlgItemText(*this, ids::ProxyPasswordField);
    SettingsWriteInt(ftpSection, "iBaseProxyType", way.proxy.kind);
    SettingsWriteInt(ftpSection, "iAditionalProxyType", way.firewall);
    SettingsWriteInt(ftpSection, "iProxyPort", way.proxy.port);
    // The parent is the owner, since this dialog closes before a failure to store the password may
    // be reported.
    KeepPassword(GetParent(*this), proxyPassword, {way.proxy.user, way.proxy.host, way.proxy.password},
                 IsDlgButtonChecked(*this, ids::RememberProxyPassword));
    CDialog::OnOK();
}
