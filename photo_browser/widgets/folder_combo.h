// A combo box with a tree of folders and their icons. Above a browser it shows the current folder and opens others,
// also by a typed path. In the search dialog it offers the places to search.
#pragma once

#include <memory>
#include <vector>

#include "interface/brush_combo_box.h"
#include "interface/focus_controls.h"
#include "photo_browser/base/app_context.h"

class CFolderCombo : public CBrushComboBox {
public:
    // Both replace the current content. Any argument may be null. Fill() is called for each folder that a browser
    // shows, so it only adds the path to that folder; the other places are added when the list is opened.
    void Fill(BrowserPane* browser, CAppContext* context);
    void FillSearchRoots(CAppContext* context);

    // These return the new index, or -1 if the folder doesn't exist. Position -1: at the end. Empty text: the folder's
    // name.
    int AddItem(const ItemIdList& folder, const std::string& text, bool openIcon, int indent, int position = -1);
    int AddMultiItem(std::vector<ItemIdList> folders, const std::string& text, bool openIcon, int indent,
                     int position = -1);
    int AddCommandItem(const std::string& text, int indent); // an item that lets the user choose another folder
    int AddAndSelect(const ItemIdList& folder);
    int FindPidl(const ItemIdList& folder) const; // -1 if it isn't in the list
    bool SelectFolder(const ItemIdList& folder);  // adds the folder if necessary; returns false if it doesn't exist

    std::string GetItemPath(int index) const; // returns the item's text if it has no path
    const std::vector<ItemIdList>& GetSelectedFolders() const;
    bool IsEditing() const { return edit != nullptr; }

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;

private:
    struct CFolderComboItem {
        std::vector<ItemIdList> folders;
        int indent = 0, icon = -1; // `icon`: index in the system's list of small images
        std::string text;
        bool openable = true; // false for the item of AddCommandItem()
    };
    enum class Mode { Browse, Search };

    int insert(CFolderComboItem item, int position);
    void clear(Mode newMode);
    void addOtherPlaces();
    void showFolder();
    void addChildren(int parent, int indent, bool withPathOnly);
    void addSpecialFolder(const std::string& path, UINT textId, int position);
    int addWithAncestors(const ItemIdList& folder);
    int addFixedDrivesItem();
    void select(int index);
    void pickOtherFolder();
    void openTyped(const std::string& text);
    bool openFolder(const ItemIdList& folder);

    void OnSelChange();
    void OnLButtonDown(UINT keys, POINT point);
    void OnEditDone();
    void backToBrowser();
    void OnMeasureItem(MEASUREITEMSTRUCT& item);
    void OnDrawItem(const DRAWITEMSTRUCT& item);

    std::vector<CFolderComboItem> items; // in the order of the list
    Mode mode = Mode::Browse;
    int lastSelection = -1;
    BrowserPane* browser = nullptr;
    CAppContext* context = nullptr;
    bool isWhole = true;                // false while only the path to the current folder is in the list
    std::unique_ptr<CInPlaceEdit> edit; // exists while the user types a path
};
