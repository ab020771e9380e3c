// Before pictures are scanned into a folder: from which scanner, where to, and as what.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/acquisition/save_formats.h"
#include "photo_browser/acquisition/scan_source_dialog.h"

class CScanFolderDialog : public CDialog {
public:
    // No folder: the user's pictures.
    CScanFolderDialog(HWND owner, std::vector<std::string> sources, std::string folder);

    std::string source, folder, prefix;
    SaveFormat format;
    int quality;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnOK() override;
    void OnBrowse();
    void OnFormat();
    void OnOptions();
    bool checkFolder();

    const std::string firstFolder = folder; // where names begin that are typed without one
    const std::vector<std::string> sources;
    std::vector<SaveFormat> formats = LoadSaveFormats();
    CComboBox sourceList, formatList;
    CImageButton browse;
};
