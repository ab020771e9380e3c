// A strip of thumbnails in cells of equal size, with a frame around the current file: for dialogs that edit one of
// several files at a time. A click sends MSG_STRIP_FILE_CHOSEN to the parent, with a const CThumbItem* in lParam.
#pragma once

#include <vector>

#include "imaging/core/owned_image.h"
#include "interface/item_scroll_view.h"

struct CThumbItem {
    std::string path;
    OwnedImage image; // null: the cell is empty
};

class CFileStrip : public CItemScrollView {
public:
    enum class Notify { Parent, Nobody };

    CFileStrip(Arrangement arrangement, int spacing);

    // Can be called before the window is created. Selects the first file.
    void SetItems(std::vector<CThumbItem> files);
    const std::vector<CThumbItem>& GetItems() const { return items; }
    const CThumbItem* GetSelectedItem() const; // null if there is none

    bool SelectItem(int index, Notify notify = Notify::Parent); // false if there is no such file
    void RemoveSelected(Notify notify = Notify::Parent);        // selects the neighbour of the removed file

protected:
    const MessageMap& GetMessageMap() const override;
    virtual HIMAGE GetItemImage(int index) { return items[size_t(index)].image.get(); }

    std::vector<CThumbItem> items;

private:
    void DrawItem(HDC dc, int index, bool selected) override;
    std::string GetItemText(int index) override;
    void OnChosen() override { tellChoice(); }
    void OnLButtonDown(UINT keys, POINT point);
    void tellChoice();
};
