// What kinds of files a dialog offers, and what is known about a file of one of them.
#pragma once

#include "platform/classes/file_dialog.h"

class CFormatListSet {
public:
    // FileDialogFlags. While there is one with drawings, their libraries are loaded.
    explicit CFormatListSet(UINT flags);
    ~CFormatListSet();
    CFormatListSet(const CFormatListSet&) = delete;
    CFormatListSet& operator=(const CFormatListSet&) = delete;

    std::string types(CFileDialog::Purpose purpose) const; // pairs of description and masks, "|" behind each
    std::string information(const std::string& path) const;
    bool hasPreview(const std::string& path) const;

private:
    const UINT flags;
};
