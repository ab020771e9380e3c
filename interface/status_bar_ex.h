// The status bar of browsers and editors.
#pragma once

#include "platform/classes/bars.h"

class CStatusBarEx : public CStatusBar {
public:
    static int WidthFor(const std::string& text); // the width of a pane for this text

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnSkinChanged();
};
