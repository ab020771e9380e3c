// The file formats that a dialog offers, and information about files in these formats.
#pragma once

#include "platform/classes/file_dialog.h"

class CFormatListSet {
public:
    // flags: FileDialogFlags. If they include drawings, the object keeps the necessary libraries loaded.
    explicit CFormatListSet(UINT flags);
    ~CFormatListSet();
    CFormatListSet(const CFormatListSet&) = delete;
    CFormatListSet& operator=(const CFormatListSet&) = delete;

    std::string types(CFileDialog::Purpose purpose) const; // pairs of a description and masks, each followed by "|"
    std::string information(const std::string& path) const;
    bool hasPreview(const std::string& path) const;

private:
    const UINT flags;
};
