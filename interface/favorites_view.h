// The list of favourite folders in their organiser: rows that the user selects, and drags into another order.
#pragma once

#include <functional>

#include "interface/item_scroll_view.h"

// The favourites themselves are the owner's.
struct FavoriteEntries {
    std::function<int()> count;
    std::function<std::string(int index)> name;
    std::function<void(int from, int to)> move; // to: its index afterwards
    std::function<void()> selectionChanged;     // by the user, or by Fill()
};

class CFavoritesView : public CItemScrollView {
public:
    explicit CFavoritesView(FavoriteEntries entries);

    void Fill();   // once; selects the first entry
    void Reload(); // after a change of the entries

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void DrawItem(HDC dc, int index, bool selected) override;
    void OnAfterDrawItems(HDC dc) override;
    void OnBeginDrag(int index) override;
    void OnSelectedByKey() override { entries.selectionChanged(); }
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged();
    bool OnSetCursor();

    int gapAt(POINT point) const;
    void showGap(int next);

    const FavoriteEntries entries;
    int folderIcon = -1; // in the system's small images
    bool dragging = false;
    int gap = -1; // where the dragged entry would go: before the entry with that index; -1: nowhere
};
