// Edits a table: selects cells, columns and rows as spreadsheets do, resizes columns and rows, and changes the texts of
// cells.
#pragma once

#include "v3_engine/editing/cell_field.h"
#include "v3_engine/editing/editor.h"
#include "v3_engine/editing/table_block.h"
#include "v3_engine/editing/table_places.h"

class V3TableEditor final : public V3Editor {
public:
    V3TableEditor(CV3DocData& document, V3EditView& view, const CV3Place& table);
    ~V3TableEditor() override;

    void Start() override;
    bool Press(const V3Mouse& mouse) override;
    bool DoublePress(const V3Mouse& mouse) override;
    void Move(const V3Mouse& mouse) override;
    void Release(const V3Mouse& mouse) override;
    void Drop() override;
    void PressForMenu(const V3Mouse& mouse) override;
    bool Key(WPARAM key, bool shift, bool control) override;
    bool TakesLetters() const override { return true; }
    void Letter(char32_t letter) override;
    bool Run(V3EditCommand command) override;
    void DrawMarks(HDC dc, const CV3Mapper& mapper) const override;
    StockCursor GetCursor(const V3Mouse& mouse) const override;
    bool IsOver() const override { return V3Editor::IsOver() || !findTable(); }
    void Finish() override { store(); }
    void OnViewMoved() override { store(); }
    void OnSaving() override { store(); }
    void OnChanged(const CV3PageNode*, const CV3Bounds&) override;

    bool IsFor(const CV3ObjectNode& table) const { return object.get() == &table; }
    const std::optional<V3CellPlace>& GetCurrent() const { return current; } // the cell that keyboard input refers to
    // If the text of a cell is being edited, these three refer to that text. They return false if nothing is selected,
    // or there is nothing to paste.
    bool Copy();
    bool Cut();
    bool Paste();
    bool EmptyField(); // clears the text that is being edited; false if there is none
    // Changes the text style of the selected cells. Returns false if there are none.
    bool Restyle(const std::function<void(CV3TextStyle& style)>& change);

private:
    using Place = V3CellPlace;
    using Area = V3TablePlaces::Area;
    struct Drag {
        V3TablePlaces::Hit from;
        POINT start, now; // while an edge is being dragged
    };

    const CV3Table* findTable() const { return dynamic_cast<const CV3Table*>(object->object.get()); }
    // Applies a change to the table as an undo step.
    void change(const std::function<void(CV3TableGrid& grid)>& apply);
    bool has(Place place) const {
        return place.column < selection.GetSize().column && place.row < selection.GetSize().row;
    }
    std::string textIn(Place at) const;
    void setText(CV3TableGrid& grid, Place at, std::string letters) const;
    void pasteCells(const std::vector<V3CopiedCell>& cells); // at positions relative to the current cell
    void pasteIntoText(const std::string& text);
    void clearTexts();

    void select(const V3TablePlaces::Hit& hit, const V3Mouse& mouse);
    void selectTo(const V3TablePlaces::Hit& end);
    void goTo(Place place); // makes it the current cell and the only selected one
    void scrollTo(Place place) const;
    void resize(const Drag& drag);
    void showStatus() const;
    void drawLines(HDC dc, const V3TablePlaces& places) const;
    void drawEdge(HDC dc, const V3TablePlaces& places, const CV3Mapper& mapper) const;

    // Shows the edit field over the current cell.
    enum class Begin { empty, withText };
    void write(Begin begin);
    V3CellField::Look lookOf(const CV3Table& table, Place at) const;
    bool canKeep(const std::string& text) const;
    void store(); // stores the text of the edit field in its cell, and hides the field
    void hideField();

    V3TableSelection selection;
    std::optional<Place> current; // the cell that keyboard input refers to, and where selected ranges begin
    std::optional<Drag> drag;
    std::unique_ptr<V3CellField> field; // created when the user types first
    bool isWriting = false;             // true while the edit field is shown
    bool ownsArrows = false; // arrow keys move the caret in the edit field instead of changing the current cell
};
