// A list whose items are painted by who derives from it, as a whole or in parts: overrides say what they want to draw.
#pragma once

#include "platform/classes/list_ctrl.h"

class CCustomDrawListCtrl : public CListCtrl {
protected:
    const MessageMap& GetMessageMap() const override;

    struct Item {
        int index = 0;
        UINT state = 0; // DrawnItemState; CDIS_SELECTED as the item really is
        LPARAM param = 0;
        int column = 0; // of a column's drawing
    };
    // Fonts belong to who overrides, and must last until the list has been painted.
    struct Look {
        HFONT font = nullptr;
        COLORREF text = CLR_DEFAULT, ground = CLR_DEFAULT;
    };
    enum class Drawn { Itself, ByList }; // what is still to be drawn by the list

    // ---- for overriding: nothing by default ----
    virtual void DrawBefore(HDC) {} // all items
    virtual void DrawAfter(HDC) {}
    virtual Look GetItemLook(const Item&) { return {}; }
    virtual Drawn DrawItem(HDC, const Item&) { return Drawn::ByList; }
    virtual void DrawAfterItem(HDC, const Item&) {}
    virtual bool HasDrawnColumns(const Item&) { return false; } // the next three are asked for
    virtual Look GetColumnLook(const Item&) { return {}; }
    virtual Drawn DrawColumn(HDC, const Item&) { return Drawn::ByList; }
    virtual void DrawAfterColumn(HDC, const Item&) {}

private:
    Answer OnCustomDraw(NMLVCUSTOMDRAW& draw);

    HFONT fontBeforeItem = nullptr, fontBeforeColumn = nullptr; // while one of another font is drawn
};
