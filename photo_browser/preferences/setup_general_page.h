// The program's appearance, and options for photographs and devices.
#pragma once

#include "interface/hyper_link.h"
#include "interface/number_edit.h"
#include "photo_browser/preferences/setup_page.h"

struct GeneralValues {
    int skin = 0; // index in the list
    int thumbSkin = 0;
    int jpegQuality = 0;
    int transformTrim = 0; // index of the radio button; 0: the preference is on
    bool keepMakerNote = false;
    std::string audioEditor;
    bool noteDevices = false;
    bool operator==(const GeneralValues&) const = default;
};

class CSetupGeneralPage : public CSetupPageOf<GeneralValues> {
public:
    explicit CSetupGeneralPage(CAppContext& context);

private:
    void DoDataExchange(CDataExchange& data) override;
    void PrepareControls() override;
    void ReadValues() override;
    void UseDefaults() override;
    bool ApplyValues() override;
    void OnUserChange(int control) override;
    void fillSkins();
    int placeOfSkin(const std::string& file) const;

    CComboBox skins, thumbSkins;
    std::vector<std::string> skinFiles; // in the order of the list
    CNumberEdit jpegQuality;
    CImageButton browse;
    CHyperLink moreSkins;
};
