// The list in the dialog that organises favourite folders. The user can select its rows and drag them into another
// order.
#pragma once

#include <functional>

#include "interface/item_scroll_view.h"

// The list doesn't store the entries: these functions access those of the owner.
struct FavoriteEntries {
    std::function<int()> count;
    std::function<std::string(int index)> name;
    std::function<void(int from, int to)> move; // to: the index after the move
    std::function<void()> selectionChanged;     // also called by Fill()
};

class CFavoritesView : public CItemScrollView {
public:
    explicit CFavoritesView(FavoriteEntries entries);

    void Fill();   // to be called once; selects the first entry
    void Reload(); // to be called after entries were changed

protected:
    const MessageMap& GetMessageMap() const override;

private:
    void DrawItem(HDC dc, int index, bool selected) override;
    void OnAfterDrawItems(HDC dc) override;
    void OnBeginDrag(int index) override;
    void OnChosen() override { entries.selectionChanged(); }
    void OnLButtonDown(UINT keys, POINT point);
    void OnMouseMove(UINT keys, POINT point);
    void OnLButtonUp();
    void OnCaptureChanged();
    bool OnSetCursor();

    int gapAt(POINT point) const;
    void showGap(int next);

    const FavoriteEntries entries;
    int folderIcon = -1; // index in the system's list of small images
    bool dragging = false;
    int gap = -1; // where the dragged entry would be inserted: before the entry with this index; -1: nowhere
};
