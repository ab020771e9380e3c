// A list view whose items are partly or completely painted by derived classes, which override what they want to draw.
#pragma once

#include "platform/classes/list_ctrl.h"

class CCustomDrawListCtrl : public CListCtrl {
protected:
    const MessageMap& GetMessageMap() const override;

    struct Item {
        int index = 0;
        UINT state = 0; // DrawnItemState; here CDIS_SELECTED is the real state of the item
        LPARAM param = 0;
        int column = 0; // only while a column is drawn
    };
    // The fonts belong to the derived class and must exist until the list has been painted.
    struct Look {
        HFONT font = nullptr;
        COLORREF text = CLR_DEFAULT, ground = CLR_DEFAULT;
    };
    enum class Drawn { Itself, ByList }; // whether the list must still draw the element itself

    // ---- for overriding: nothing by default ----
    virtual void DrawBefore(HDC) {} // before the first item
    virtual void DrawAfter(HDC) {}
    virtual Look GetItemLook(const Item&) { return {}; }
    virtual Drawn DrawItem(HDC, const Item&) { return Drawn::ByList; }
    virtual void DrawAfterItem(HDC, const Item&) {}
    // If it returns true, the next three functions are called.
    virtual bool HasDrawnColumns(const Item&) { return false; }
    virtual Look GetColumnLook(const Item&) { return {}; }
    virtual Drawn DrawColumn(HDC, const Item&) { return Drawn::ByList; }
    virtual void DrawAfterColumn(HDC, const Item&) {}

private:
    Answer OnCustomDraw(NMLVCUSTOMDRAW& draw);

    // The selected font, while an item or column with another one is drawn.
    HFONT fontBeforeItem = nullptr, fontBeforeColumn = nullptr;
};
