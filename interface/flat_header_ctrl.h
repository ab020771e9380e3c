// The header of lists with columns: flat in the colours of the skin, with the mark of the sorted column. A dragged
// column follows the pointer, and two arrows show the gap into which it would fall.
#pragma once

#include <memory>

#include "platform/classes/list_ctrl.h"

class CFlatHeaderCtrl : public CHeaderCtrl {
public:
    CFlatHeaderCtrl();
    ~CFlatHeaderCtrl() override;

    void SetSortColumn(int index, bool ascending); // -1: none

    // The content of an item, within its margins.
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
    int gapAt(POINT point) const;     // -1: over no item
    int usefulGap(POINT point) const; // -1 also where the column would stay
    void moveColumn();
    void endDrag();
    LRESULT tellParent(int code, int button);

    int pressedItem = -1;
    bool onDivider = false, dragging = false;
    POINT pressedAt;
    HDITEM dragItem;
    int dropPosition = -1; // in the order, before the column that stands there
    std::unique_ptr<DraggedColumn> draggedColumn;
    std::unique_ptr<DropMark> dropMark;
    int sortColumn = -1;
    bool sortAscending = false;
};
