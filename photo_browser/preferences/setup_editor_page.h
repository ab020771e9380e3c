// How the editor shows and saves pictures.
#pragma once

#include "interface/color_button.h"
#include "photo_browser/preferences/setup_page.h"

struct EditorValues {
    COLORREF ground = 0;
    int zoom = 0;     // index in the list
    int saveAsIn = 0; // 1: proposes the last used folder
    bool operator==(const EditorValues&) const = default;
};

class CSetupEditorPage : public CSetupPageOf<EditorValues> {
public:
    explicit CSetupEditorPage(CAppContext& context);

private:
    void DoDataExchange(CDataExchange& data) override;
    void PrepareControls() override;
    void ReadValues() override;
    void UseDefaults() override;
    bool ApplyValues() override;

    CColorButton ground;
    CComboBox zoom;
};
