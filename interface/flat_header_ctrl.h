// The header of list views, drawn flat in the colours of the skin, with a mark for the sorted column. A dragged column
// follows the pointer, and two arrows show where it would be inserted.
#pragma once

#include <memory>

#include "platform/classes/list_ctrl.h"

class CFlatHeaderCtrl : public CHeaderCtrl {
public:
    CFlatHeaderCtrl();
    ~CFlatHeaderCtrl() override;

    void SetSortColumn(int index, bool ascending); // -1: none

    // Draws the content of an item inside of its margins.
    virtual void DrawHeaderItem(HDC dc, RECT rect, const HDITEM& item, bool sorted, bool ascending);

protected:
    const MessageMap& GetMessageMap() const override;

private:
    class DraggedColumn;
    class DropMark;

    void OnPaint();
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnTimer(uintptr_t id);
    void OnCaptureChanged();
    int OnSetHotDivider(WPARAM byPoint, LPARAM place);
    void OnSkinChanged();

    void paintItem(HDC dc, int index, const RECT& rect);
    HDITEM describe(int index) const;
    int orderOf(int index) const;
    RECT rectOfAll() const;

    void beginDrag();
    int gapAt(POINT point) const;     // -1 if the point isn't over the columns or close to them
    int usefulGap(POINT point) const; // also -1 if dropping the column there wouldn't move it
    void moveColumn();
    void endDrag();
    LRESULT tellParent(int code, int button);

    int pressedItem = -1;
    bool onDivider = false, dragging = false;
    POINT pressedAt;
    HDITEM dragItem;
    int dropPosition = -1; // the column would be inserted before the one at this position
    std::unique_ptr<DraggedColumn> draggedColumn;
    std::unique_ptr<DropMark> dropMark;
    int sortColumn = -1;
    bool sortAscending = false;
};
