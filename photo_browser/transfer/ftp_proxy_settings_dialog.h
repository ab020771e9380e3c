// Lets the user choose a direct connection to the server, a proxy or a firewall.
#pragma once

#include "interface/number_edit.h"
#include "photo_browser/transfer/ftp_logon.h"
#include "photo_browser/transfer/remembered_passwords.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

struct FtpWay {
    ProxySettings proxy; // the password is stored only if the user wants it
    FirewallKind firewall = NoFirewall;
};
FtpWay LoadFtpWay(); // without the password

class CFtpProxySettingsDialog : public CDialog {
public:
    CFtpProxySettingsDialog(HWND owner, FtpWay way);
    FtpWay way; // valid after OK

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnKindChanged();
    void OnHostLeft();

    CComboBox kind;
    CNumberEdit port;
    CPasswordField password;
};
