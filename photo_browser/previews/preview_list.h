// Thumbnails of any files for dialogs, each with a check box if wished. The parent hears MSG_PREVIEW_LIST after a click
// on a check box: wParam an item's index, lParam 0 for each item that changed with it, then 1 for the clicked one.
#pragma once

#include <map>
#include <memory>

#include "imaging/core/owned_image.h"
#include "interface/custom_draw_list_ctrl.h"
#include "photo_browser/previews/preview_loader.h"

class CPreviewList : public CCustomDrawListCtrl {
public:
    enum class Style {
        Tiles, // a plate for each picture with its text, which may have several lines
        Framed // pictures with one line below
    };
    struct Layout {
        int width = 0, height = 0; // of a picture, at 96 dpi
        int textHeight = 0;        // more room in each cell
        Style style = Style::Framed;
        bool checkBoxes = false;
    };
    struct Record {
        std::string text, path;
        HIMAGE image = 0;       // taken over, and reduced to what is shown; 0: comes from the path
        bool borrowed = false;  // the image belongs to somebody else
        int mark = 0;           // the check box
        void* object = nullptr; // the caller's
    };

    ~CPreviewList() override;

    // With a context, previews come in the background after StartLoading(); without, AddFile() loads at once.
    void Setup(const Layout& layout, KpxContext context = nullptr);
    void SetIconSpacing(int width, int height); // of the cells, at 96 dpi
    void FitNames(int mostWidth);               // the same, as wide as the longest name of a file needs it

    int InsertRecord(Record record); // gives its index; -1: neither image nor path
    int InsertItem(const std::string& text, HIMAGE image, const std::string& path = {}, bool borrowed = false,
                   int mark = 0, void* object = nullptr);
    int AddFile(const std::string& text, const std::string& path, int mark = 0, void* object = nullptr);
    const Record* GetItemRecord(int index) const; // null: no such item
    void* GetItemObject(int index) const;

    int GetSelectedItem() const { return GetNextItem(-1, LVNI_SELECTED); } // the first one, -1: none
    int CountMarked() const;
    int GetItemMark(int index) const;
    void SetItemMark(int index, int mark);

    void StartLoading();
    void StopLoading(); // what is being made still comes

    bool PreTranslateMessage(MSG& message) override;

protected:
    const MessageMap& GetMessageMap() const override;

private:
    struct Entry : Record {
        OwnedImage owned;
    };

    Drawn DrawItem(HDC dc, const Item& item) override;
    void DrawAfter(HDC dc) override;
    Answer OnButtonDown(UINT keys, POINT point);
    void OnDeleteItem(NMLISTVIEW& notice);
    void OnPreview(WPARAM path);

    Entry* entryAt(int index) const;
    RECT frameOf(int index) const; // where the picture fits in
    RECT checkBoxOf(int index) const;
    void drawPlate(HDC dc, const Item& item, const RECT& frame);
    void drawPicture(HDC dc, const Entry& entry, const RECT& frame);
    void toggleMark(int index);
    void redraw(int index) { SendMessage(*this, LVM_REDRAWITEMS, WPARAM(index), index); }

    Layout layout;
    CImageList cellSize; // an empty one tells the list how large its items are
    std::unique_ptr<CPreviewLoader> loader;
    std::map<LPARAM, std::unique_ptr<Entry>> entries;
    LPARAM lastEntry = 0;
    std::vector<std::string> missing; // seen while painting
};
