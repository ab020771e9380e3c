// A combo box with folders, drawn with their icons and indented as a tree. Above a browser it shows where the browser
// is, and leads elsewhere, also by a typed path. In a search it gives the places to search.
#pragma once

#include <memory>
#include <vector>

#include "interface/brush_combo_box.h"
#include "interface/focus_controls.h"
#include "photo_browser/base/app_context.h"

class CFolderCombo : public CBrushComboBox {
public:
    // Both begin anew. Any argument may be null. A browser calls the first one for each folder that it shows, so the
    // other places are looked up only when somebody wants to see them.
    void Fill(BrowserPane* browser, CAppContext* context);
    void FillSearchRoots(CAppContext* context);

    // They give the new index, or -1 when there is no such folder. Position -1: at the end. No text: the folder's name.
    int AddItem(const ItemIdList& folder, const std::string& text, bool openIcon, int indent, int position = -1);
    int AddMultiItem(std::vector<ItemIdList> folders, const std::string& text, bool openIcon, int indent,
                     int position = -1);
    int AddCommandItem(const std::string& text, int indent); // asks for another folder when it is chosen
    int AddAndSelect(const ItemIdList& folder);
    int FindPidl(const ItemIdList& folder) const; // -1: not here
    bool SelectFolder(const ItemIdList& folder);  // also one that wasn't here; false: there is none

    std::string GetItemPath(int index) const; // its text where it has no path
    const std::vector<ItemIdList>& GetSelectedFolders() const;
    bool IsEditing() const { return edit != nullptr; }

protected:
    const MessageMap& GetMessageMap() const override;
    bool PreCreateWindow(CREATESTRUCT& create) override;

private:
    struct CFolderComboItem {
        std::vector<ItemIdList> folders;
        int indent = 0, icon = -1; // in the system's small images
        std::string text;
        bool openable = true; // else it is the command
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

    std::vector<CFolderComboItem> items; // as in the list
    Mode mode = Mode::Browse;
    int lastSelection = -1;
    BrowserPane* browser = nullptr;
    CAppContext* context = nullptr;
    bool isWhole = true;                // else only the way to the folder that is shown
    std::unique_ptr<CInPlaceEdit> edit; // while a path is typed
};
