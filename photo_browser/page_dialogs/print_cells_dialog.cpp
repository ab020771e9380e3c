/*
 * Shows the sheets that a page is spread over and lets the user pick which to print. The flags
 * come in through the constructor, are edited in the grid control and return to chosen only in
 * OnOK, so after a cancel GetChosen still gives the flags passed in.
 */
#include "photo_browser/page_dialogs/print_cells_dialog.h"

#include <algorithm>

#include "KPX5Res_page_dialogs_ids.h"
#include "interface/dialog_elements.h"
#include "platform/base/numbers.h"

using namespace KPX5Res_ids;

CPrintCellsDialog::CPrintCellsDialog(HWND owner, IVnxDocument& document, int page, const SheetGrid& grid,
                                     std::vector<char> chosen)
    : CDialog(PrintCellsDialog, owner)
    , document(document)
    , page(page)
    , grid(grid)
    , chosen(std::move(chosen)) {}

const MessageMap& CPrintCellsDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(AllSheets, &CPrintCellsDialog::OnAll),
        command(NoSheets, &CPrintCellsDialog::OnNone),
    };
    return map;
}

// Fits the height of the dialog to the grid.
void CPrintCellsDialog::PrepareTemplate(DialogTemplate& description) {
    constexpr int least = 200, sides = 24;
    DialogElement* view = FindElement(description.children, SheetGridView);
    // The bound of 1 avoids a division by zero: an empty grid gets the shape 0 and thus the least
    // height. The height in the template is the upper limit and must be at least 200, because
    // std::clamp needs ordered bounds.
    const double shape = double(grid.rows) * grid.sheet.cy / std::max(double(grid.columns) * grid.sheet.cx, 1.0);
    if (view) view->height = std::clamp(cut((description.width - sides) * shape), least, view->height);
}

bool CPrintCellsDialog::OnInitDialog() {
    sheets.Attach(GetDlgItem(*this, SheetGridView));
    sheets.SetUp(document, page, grid, chosen);
    sheets.onChanged = [this] { showCount(); };
    showCount();
    return CDialog::OnInitDialog();
}

void CPrintCellsDialog::showCount() {
    SetDlgItemInt(*this, ChosenSheets, int(std::ranges::count(sheets.GetChosen(), true)));
}

void CPrintCellsDialog::OnOK() {
    chosen = sheets.GetChosen();
    CDialog::OnOK();
}
