// The options of one format, shown within the format page.
#pragma once

#include <functional>

#include "interface/ext_slider.h"
#include "photo_browser/filters/format_settings.h"
#include "platform/classes/dialog.h"

class CFormatOptionsPanel : public CDialog {
public:
    // The dialog template with the options of the format; 0 if it has none.
    static UINT TemplateOf(int format);

    CFormatOptionsPanel(UINT templateId, FormatSettings& settings, std::function<void()> changed);
    UINT GetTemplate() const { return shown; }
    void FollowDepth(); // to be called after the depth has changed, since some options depend on it

private:
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    void OnOK() override {}
    void OnCancel() override {}
    void fillCompressions();
    void enableControls();
    bool has(int control) const;

    const UINT shown;
    FormatSettings& settings;
    const std::function<void()> changed;
    CExtSlider quality;
    bool showing = true; // ignore notifications: the program sets the controls
};
