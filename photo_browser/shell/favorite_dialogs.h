// Adds a favourite folder, and changes one.
#pragma once

#include "photo_browser/shell/favorites.h"
#include "platform/classes/dialog.h"

class CFavoriteEditDialog : public CDialog {
public:
    CFavoriteEditDialog(HWND owner, const std::string& path);

private:
    bool OnInitDialog() override;
    void OnOK() override;
    const std::string path;
};

class CFavoriteChangeDialog : public CDialog {
public:
    CFavoriteChangeDialog(HWND owner, size_t index); // among those in the list

private:
    bool OnInitDialog() override;
    void OnOK() override;
    const MessageMap& GetMessageMap() const override;
    void OnBrowse();
    CFavoritesList::Node* entry() const; // null when it has gone meanwhile
    const size_t index;
};
