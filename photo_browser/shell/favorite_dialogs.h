// Dialogs to add, change and organise favourite folders.
#pragma once

#include "interface/favorites_view.h"
#include "photo_browser/base/favorites.h"
#include "platform/classes/dialog.h"

// Proposes a name for the given folder; OK appends what the controls then hold.
class CFavoriteEditDialog : public CDialog {
public:
    CFavoriteEditDialog(HWND owner, const std::string& path);

private:
    bool OnInitDialog() override;
    void OnOK() override;
    const std::string path;
};

// Changes an entry in place, so its position in the list stays.
class CFavoriteChangeDialog : public CDialog {
public:
    CFavoriteChangeDialog(HWND owner, size_t index); // index in CFavoritesList

private:
    bool OnInitDialog() override;
    void OnOK() override;
    const MessageMap& GetMessageMap() const override;
    void OnBrowse();
    // If no entry has this index, OK changes nothing.
    const size_t index;
};

class CFavoritesDialog : public CDialog {
public:
    explicit CFavoritesDialog(HWND owner);

private:
    bool OnInitDialog() override;
    const MessageMap& GetMessageMap() const override;
    void OnRemove();
    void OnRemoveAll();
    void OnChange();
    // Updates the path and the buttons. reload() refreshes the view before that, and changed()
    // saves before both.
    void showSelected();
    void reload();
    void changed();

    CFavoritesView view;
};
