// Asks for the scanner, the folder and the file format before pictures are scanned to files.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/acquisition/save_formats.h"
#include "photo_browser/acquisition/scan_source_dialog.h"

class CScanFolderDialog : public CDialog {
public:
    // folder: the proposed one; "" stands for the user's pictures.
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

    const std::string firstFolder = folder; // entered relative paths are resolved against it
    const std::vector<std::string> sources;
    std::vector<SaveFormat> formats = LoadSaveFormats();
    CComboBox sourceList, formatList;
    CImageButton browse;
};
