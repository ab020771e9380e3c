// A list of thumbnails for dialogs, optionally with check boxes. After a click on a check box, the parent receives
// MSG_PREVIEW_LIST with an item's index in wParam: first with lParam 0 for each further item that has changed, then
// with lParam 1 for the clicked one.
#pragma once

#include <map>
#include <memory>

#include "imaging/core/owned_image.h"
#include "interface/custom_draw_list_ctrl.h"
#include "photo_browser/previews/preview_loader.h"

class CPreviewList : public CCustomDrawListCtrl {
public:
    enum class Style {
        Tiles, // draws a panel for each item with the picture and a text, which can have several lines
        Framed // draws pictures with one line of text below
    };
    struct Layout {
        int width = 0, height = 0; // size of a picture at 96 dpi
        int textHeight = 0;        // additional height of each cell
        Style style = Style::Framed;
        bool checkBoxes = false;
    };
    struct Record {
        std::string text, path;
        HIMAGE image = 0;      // takes ownership and reduces the image to the displayed size; 0: loads it from the path
        bool borrowed = false; // the image is owned by someone else
        int mark = 0;          // state of the check box
        void* object = nullptr; // for use by the caller
    };

    ~CPreviewList() override;

    // With a context, previews are loaded in the background after StartLoading(). Without one, AddFile() loads them
    // immediately.
    void Setup(const Layout& layout, KpxContext context = nullptr);
    void SetIconSpacing(int width, int height); // size of the cells at 96 dpi
    void FitNames(int mostWidth); // sets the size of the cells so that the longest file name fits, up to that width

    int InsertRecord(Record record); // returns the index, or -1 if the record has neither image nor path
    int InsertItem(const std::string& text, HIMAGE image, const std::string& path = {}, bool borrowed = false,
                   int mark = 0, void* object = nullptr);
    int AddFile(const std::string& text, const std::string& path, int mark = 0, void* object = nullptr);
    const Record* GetItemRecord(int index) const; // null if there is no such item
    void* GetItemObject(int index) const;

    int GetSelectedItem() const { return GetNextItem(-1, LVNI_SELECTED); } // the first one; -1 if there is none
    int CountMarked() const;
    int GetItemMark(int index) const;
    void SetItemMark(int index, int mark);

    void StartLoading();
    void StopLoading(); // previews that are already being created are still delivered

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
    Answer OnRightButtonDown(UINT keys, POINT point);
    void OnDeleteItem(NMLISTVIEW& notice);
    void OnPreview(WPARAM path);

    Entry* entryAt(int index) const;
    RECT frameOf(int index) const; // the area that the picture is fitted into
    RECT checkBoxOf(int index) const;
    void drawPlate(HDC dc, const Item& item, const RECT& frame);
    void drawPicture(HDC dc, const Entry& entry, const RECT& frame);
    void toggleMark(int index);
    bool isSingle() const;
    bool wouldOnlyDeselect(POINT point) const; // a press there
    void redraw(int index) { SendMessage(*this, LVM_REDRAWITEMS, WPARAM(index), index); }

    Layout layout;
    CImageList cellSize; // an empty list, which sets the size of the items
    std::unique_ptr<CPreviewLoader> loader;
    std::map<LPARAM, std::unique_ptr<Entry>> entries;
    LPARAM lastEntry = 0;
    std::vector<std::string> missing; // paths of visible items without preview, collected while painting
};
