// The window of a list view.
#pragma once

#include <memory>
#include <vector>

#include "platform/windows/controls/header.h"
#include "platform/windows/controls/item_view.h"
#include "platform/windows/controls/list_view.h"
#include "platform/windows/controls/tool_tip.h"

class ListView : public ItemView {
public:
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Row {
        std::string text;              // text of the first column
        std::vector<std::string> more; // texts of the other columns, up to the last one that isn't empty
        int image = 0;
        UINT state = 0;
        LPARAM param = 0;
        bool wasSelected = false; // before the user began to draw a frame
    };

    // ---- list_view.cpp: items and their states ----
    LRESULT itemMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT stateMessage(UINT message, WPARAM wParam, LPARAM lParam);
    int count() const { return int(rows.size()); }
    Row* at(int index) const { return index >= 0 && index < count() ? rows[size_t(index)].get() : nullptr; }
    int indexOf(const Row* row) const; // -1: it has gone
    int insert(const LVITEM& item);
    bool write(const LVITEM& item);
    bool read(LVITEM& item);
    bool remove(int index);
    void removeAll();
    bool setState(int index, UINT state, UINT mask); // notifies the parent of the change
    int next(int after, UINT states) const;
    int find(int after, const LVFINDINFO& wanted);
    void sort(PFNLVCOMPARE compare, LPARAM parameter);
    std::string& textIn(Row& row, int column);
    LRESULT tell(int code, int index, int column = 0, POINT place = {}) const;
    // The displayed text; requested from the parent if it keeps the text.
    std::string ask(int index, int column, int* image = nullptr);

    // ---- list_view_columns.cpp ----
    LRESULT columnMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT headerNotice(const NMHEADER& notice);
    int insertColumn(int index, const LVCOLUMN& column);
    bool removeColumn(int index);
    void readColumn(int index, LVCOLUMN& column) const;
    void setColumnWidth(int index, int width);
    int columnCount() const { return int(SendMessage(header, HDM_GETITEMCOUNT)); }

    // ---- list_view_places.cpp ----
    LRESULT lookMessage(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT placeMessage(UINT message, WPARAM wParam, LPARAM lParam);
    DWORD setExStyle(DWORD wanted, DWORD bits); // returns the previous style
    void created(const CREATESTRUCT& create) override;
    void arrange() override;
    void placeHeader(const RECT& area);
    int mode() const { return int(style() & LVS_TYPEMASK); }
    bool hasChecks() const { return exStyle & LVS_EX_CHECKBOXES; }
    SIZE imageSize() const;
    SIZE spacing(bool small) const;
    int lineWidth() const override { return 20; }
    int lineHeight() const override { return mode() == LVS_REPORT ? 1 : cell.cy; }
    RECT boundsOf(int index) const;
    RECT columnRect(int index, int column) const;
    struct Parts {
        RECT check, icon, label;
    };
    Parts partsOf(int index); // requests the text, since its width is needed
    RECT rectOf(int index, int part);
    int indexAt(POINT point) const;
    int hitTest(LVHITTESTINFO& info);
    void show(int index);
    void repaintItem(int index);

    // ---- list_view_paint.cpp ----
    void paint(HDC dc, const RECT& area) override;
    void paintEmptyText(HDC dc, RECT area) const;
    void paintItem(HDC dc, int index, LRESULT answers);
    void paintRow(HDC dc, int index, NMLVCUSTOMDRAW& draw, LRESULT answers);
    void paintColumn(HDC dc, int index, int column, const NMLVCUSTOMDRAW& draw, std::string_view text);
    void paintPictures(HDC dc, const Parts& parts, const Row& row, int image, const NMLVCUSTOMDRAW& draw) const;
    void paintLabelled(HDC dc, int index, const NMLVCUSTOMDRAW& draw);
    Style::Selection selectionOf(const Row& row) const;

    // ---- list_view_input.cpp ----
    void pressed(POINT point, unsigned keys, bool twice) override;
    void moved(POINT point, unsigned keys) override;
    void released(POINT point, unsigned keys) override;
    void left() override { tip.over(window, 0, {}); }
    void captureLost() override;
    void timer(uintptr_t id) override;
    void rightPressed(POINT point) override;
    bool rightClicked(POINT point) override;
    void dragStarts(int button, POINT place) override;
    void focusChanged(bool got) override;
    bool keyDown(int key) override;
    bool character(char32_t character) override;
    void startFrame(POINT point);
    void selectInFrame();
    RECT frameRect() const;
    POINT scrolledBy() const; // in pixels
    enum class Reach { One, Toggle, Range, FocusOnly };
    void choose(int index, Reach reach);
    void chooseByKey(int index, Reach reach); // also brings the item into sight
    int neighbour(int index, int key) const;
    void toggleCheck(int index);
    HWND editLabel(int index);
    void editByClick() override;
    std::optional<RECT> editorPlace() override;
    void tipText(NMTTDISPINFO& question);

    std::vector<std::unique_ptr<Row>> rows;
    HWND header = nullptr;
    HIMAGELIST images[2] = {};
    DWORD exStyle = 0;

    struct Column {
        int left, right;
        UINT format; // for DrawText
    };
    std::vector<Column> columns;
    int total = 0; // of all columns
    // The mode that positions were calculated for, since the style can change without a notification.
    int arrangedFor = -1;
    int rowHeight = 0, headerHeight = 0, perLine = 1;
    SIZE cell, ownSpacing{-1, -1};
    int listWidth = 0;

    int focusItem = -1;
    int anchorItem = -1; // where a range begins: usually the focused item; -1: none, so it begins at the first row
    const Row* pressedRow = nullptr;
    std::optional<Reach> pressedReach; // the row was already selected, so the selection changes only if no drag follows
    bool pressedToEdit = false;
    const Row* edited = nullptr; // the row whose name is in `editor`
    // The frame that the user draws around items: the corner where it began, which scrolls with the items, and the
    // pointer.
    std::optional<POINT> frameStart;
    POINT frameEnd;
    bool asking = false;
};
