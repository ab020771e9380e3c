// Lets the user choose the proxy for downloads from the web.
#pragma once

#include "interface/number_edit.h"
#include "platform/base/web_client.h"
#include "platform/classes/dialog.h"

struct WebWay {
    WebRequest::Way way = WebRequest::AsSystem;
    std::string proxy;
};
WebWay LoadWebWay(const std::string& section); // section: of the settings

class CWebProxyDialog : public CDialog {
public:
    CWebProxyDialog(std::string section, HWND owner);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnWayChanged();

    const std::string section;
    CNumberEdit port;
};
