// Chooses the sheets to be printed when a page is spread over several.
#pragma once

#include "photo_browser/page_dialogs/tile_grid_ctrl.h"
#include "platform/classes/dialog.h"

class CPrintCellsDialog : public CDialog {
public:
    CPrintCellsDialog(HWND owner, IVnxDocument& document, int page, const SheetGrid& grid, std::vector<char> chosen);
    const std::vector<char>& GetChosen() const { return chosen; } // a flag for each sheet, row by row

private:
    const MessageMap& GetMessageMap() const override;
    void PrepareTemplate(DialogTemplate& description) override;
    bool OnInitDialog() override;
    void OnOK() override;
    void OnAll() { sheets.ChooseAll(true); }
    void OnNone() { sheets.ChooseAll(false); }
    void showCount();

    IVnxDocument& document;
    const int page;
    const SheetGrid grid;
    std::vector<char> chosen;
    CTileGridCtrl sheets;
};
