// The command bar above a browser: a toolbar and the combo box with the current folder.
#pragma once

#include <array>
#include <memory>

#include "interface/drop_down_button.h"
#include "interface/image_list_toolbar.h"
#include "photo_browser/widgets/folder_combo.h"
#include "photo_browser/widgets/persistent_rebar.h"

class CBrowserReBar : public CPersistentReBar {
public:
    CBrowserReBar();

    bool Create(const RECT& place, HWND owner, int id);
    void ReloadImages() override;

    CFolderCombo& GetFolderCombo() { return folders; }
    // command: GoBack, GoForward, ShowFavourites, NextListMode or NextSortKey.
    CDropDownButton& GetDropDownButton(UINT command);

private:
    CFolderCombo folders;
    CImageListToolBar toolbar;
    struct DropDown {
        UINT command;
        std::unique_ptr<CDropDownButton> button;
    };
    std::array<DropDown, 5> dropDowns;
};
