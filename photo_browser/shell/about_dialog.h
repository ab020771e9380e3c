// Shows the program's name, version and licence.
#pragma once

#include "photo_browser/widgets/picture_static.h"
#include "platform/classes/dialog.h"

class CAboutDialog : public CDialog {
public:
    explicit CAboutDialog(HWND parent);

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnLicences();

    CPictureStatic picture;
};
