// The line of texts below a browser or an editor.
#pragma once

#include "platform/classes/bars.h"

class CStatusBarEx : public CStatusBar {
public:
    static int WidthFor(const std::string& text); // of a pane

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void OnPaint();
    void OnSkinChanged();
};
