// Edits a table: selects cells, rows and columns like a spreadsheet, edits the texts of cells, and changes the selected
// ones.
#pragma once

#include "drawing/objects/text_engine.h"
#include "drawing/objects/text_style.h"
#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/tables/copied_cells.h"
#include "drawing_tools/tables/table_grid.h"
#include "drawing_tools/tables/table_selection.h"
#include "drawing_tools/texts/text_edit_tool.h"

class CTableTool final : public CObjectTool {
public:
    CTableTool();

private:
    HRESULT OnAttach(HWND mainFrame) override;
    void OnRemoveRequest() override;
    void OnDetach() override;
    HRESULT ReloadObject(bool redraw) override;
    void OnViewAdded(IVnxView& view) override;
    void OnViewRemoved(IVnxView& view) override;
    void OnViewActivated(IVnxView& view) override;
    void OnViewDeactivated(IVnxView& view) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    void OnDocumentNotify() override { storeText(); }

    // ---- drawing ----
    void OnCover(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void PaintInView(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    void showAgain() const; // to be called after other changes than those of the selection

    // ---- selecting ----
    void OnHover(IVnxMapper& mapper, POINT inWindow) override;
    HRESULT OnRButtonDown(IVnxView& view, POINT at) override;
    HRESULT OnLButtonDblClk(IVnxView& view, POINT at) override;
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    void TrackPoint(POINT& current) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    HRESULT OnKey(uint32_t key) override;
    HRESULT OnChar(uint32_t character) override;
    void select(const std::function<void()>& change); // changes the selection and updates the views
    void press(const TableGrid::Hit& hit);
    void scrollToEnd() const; // scrolls to the end of the selection
    void showCommands();
    void enablePasting() const;

    // ---- editing the text of a cell ----
    HRESULT startEdit(CTextEditTool::Caret caret);
    void storeText();
    void endEdit();
    tagTEXTPLACEMENT textPlace(CellPlace at) const;

    // ---- changes ----
    HRESULT OnCommand(const InvokedItem& command) override;
    HRESULT runForCells(int item);
    HRESULT runInView(int item);
    // Creates an undo step. Returns S_FALSE if `work` returns false or changes nothing.
    HRESULT change(uint32_t step, const std::function<bool(EditedTable& next)>& work);
    // Calls `work` for the texts of the selected cells.
    HRESULT changeTexts(uint32_t step, const std::function<HRESULT(IVnxTextStyle& text)>& work);
    std::vector<CellPlace> selectedCells() const;
    std::vector<bool> selectedLines(EditedTable::Axis axis) const;
    HRESULT resizeEdge(POINT end);
    void askForSizes();
    void askForNewLines();
    void deleteSelectedLines();
    void placeTexts(uint32_t place);
    void applyFill();
    void applyPen();
    HRESULT formatTexts(int item);
    bool copy();
    void cut();
    void paste();
    bool pasteCells(EditedTable& next, CellPlace from) const;
    bool isOn(int item) const { return isSwitchedOn(commands.get(), UIStates::document, item); }
    Holder<IVnxStyleList> styles() const;
    void take(EditedTable next); // to be called when the object has this content

    std::optional<EditedTable> table; // the content of the object
    TableSelection selected, shown;   // `shown` is what the views show
    TableGrid::Hit pressed;           // the border, row, column or cell that is being dragged
    LentText text;                    // the text of the current cell while it is edited
    int32_t storedText = -1;          // the ID of the text style that the cell contains
    CopiedCells copied;
    bool isUndoing = false;
    Holder<IVnxTextEngine> looks; // updates the host's commands for the style of letters
    HCURSOR cellCursor, rowCursor, columnCursor;
};
