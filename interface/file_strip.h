// Files as pictures in cells of one size, with a frame around the current one: for dialogs that work on one of several
// files at a time. A click tells the parent by MSG_STRIP_FILE_CHOSEN, lParam: const CThumbItem*.
#pragma once

#include <vector>

#include "imaging/core/owned_image.h"
#include "interface/item_scroll_view.h"

struct CThumbItem {
    std::string path;
    OwnedImage image; // none: the cell stays empty
};

class CFileStrip : public CItemScrollView {
public:
    enum class Notify { Parent, Nobody };

    CFileStrip(Arrangement arrangement, int spacing);

    // Can be filled before the window exists. The first file is selected.
    void SetItems(std::vector<CThumbItem> files);
    const std::vector<CThumbItem>& GetItems() const { return items; }
    const CThumbItem* GetSelectedItem() const; // null: none

    bool SelectItem(int index, Notify notify = Notify::Parent); // false: there is no such file
    void RemoveSelected(Notify notify = Notify::Parent);        // its neighbour is selected, and told

protected:
    const MessageMap& GetMessageMap() const override;
    virtual HIMAGE GetItemImage(int index) { return items[size_t(index)].image.get(); }

    std::vector<CThumbItem> items;

private:
    void DrawItem(HDC dc, int index, bool selected) override;
    std::string GetItemText(int index) override;
    void OnSelectedByKey() override { tellChoice(); }
    void OnLButtonDown(UINT keys, POINT point);
    void tellChoice();
};
