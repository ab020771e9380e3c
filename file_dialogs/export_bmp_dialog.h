// The options for saving a drawing as a picture: file, size, colours, compression, and what is drawn.
#pragma once

#include "file_dialogs/export_options.h"
#include "interface/color_button.h"
#include "interface/number_edit.h"
#include "interface/paged_dialog.h"
#include "platform/classes/choice_controls.h"

class CExportBmpDialog : public PagedDialog<> {
public:
    CExportBmpDialog(HWND owner, const tagBMPEXPORTOPTIONS& record, std::string title);
    tagBMPEXPORTOPTIONS result() const;

private:
    const MessageMap& GetMessageMap() const override;
    Answer OnCommand(UINT id, int code, HWND control) override;
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnFormat();
    void OnBrowse();
    void OnSizeMode(UINT id);
    void OnSizePreset(UINT id);
    void OnOwnSize() {} // the user enters the size in the fields
    void OnNumber(UINT id);
    void OnProportions();
    void OnDepth();
    void takeOptions(); // reads all other controls

    void addFormats();
    void addNumbers();
    void takeFile(const std::string& path, int format);
    void show();
    // The user is typing in `typedIn`, so its text isn't changed.
    void showSizes(const CNumberEdit* typedIn = nullptr);
    void showPresets();
    void showFacts();
    void enableControls();

    BitmapExport options;
    const std::string title;
    std::string agreed; // the file that the user has agreed to replace
    CComboBox formats;
    CNumberEdit width, height, resolution, quality;
    CColorButton ground;
    bool ready = false; // false while the fields are set up, which also sends EN_CHANGE
};
