// The second page: a tree and a list as in the browser, at the same positions as in the reference picture.
#include <string>

#include "Gallery_dialogs_ids.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/list_view.h"
#include "platform/windows/controls/re_bar.h"
#include "platform/windows/controls/tool_bar.h"
#include "platform/windows/controls/tree_view.h"
#include "platform/windows/icon.h"
#include "platform/windows/image_list.h"
#include "platform/windows/resources.h"
#include "tools/control_gallery/specimens.h"

namespace {
// Builds the second page from fixed texts: a bar with tool buttons and a path, a block of buttons,
// a folder tree and a file list. The function at the end calls the four parts in order; the list
// comes last and takes the focus. Tree and list share one image list, which is made on first use.
// The values of this enum are positions in that image list, so they must keep the order in which
// the icons are added to it.
enum Sign : int { FolderSign, PictureSign, HomeSign, CardSign, ComputerSign, TrashSign };

// The lambda runs once, on the first call; later calls return the same handle. The size of the
// icons is therefore fixed by the scale at that first call.
HIMAGELIST signs() {
    static HIMAGELIST list = [] {
        HIMAGELIST made = ImageList_Create(px(16), px(16), ILC_COLOR32, 6, 0);
        // In the order of Sign: FolderFilled becomes picture 0 and TrashBin picture 5. A new sign
        // has to be added at the same position in both.
        for (UINT id : {Gallery_ids::FolderFilled, Gallery_ids::PictureFile, Gallery_ids::HomeFolder,
                        Gallery_ids::CameraCard, Gallery_ids::ThisComputer, Gallery_ids::TrashBin}) {
            HICON icon = LoadIcon(galleryResources(), id);
            ImageList_AddIcon(made, icon);
            // The image list has copied the picture, so the icon can go.
            DestroyIcon(icon);
        }
        return made;
    }();
    return list;
}

void addTree(HWND window) {
    HWND tree = add(window, "TreeView", "",
                    WS_TABSTOP | TVS_HASBUTTONS | TVS_HASLINES | TVS_LINESATROOT | TVS_EDITLABELS | TVS_SHOWSELALWAYS,
                    {7, 64, 247, 566});
    SendMessage(tree, TVM_SETIMAGELIST, 0, LPARAM(signs()));
    // The folders from top to bottom, as they are seen. The level is the depth, and a folder has
    // to come after its parent and before the next folder of the parent's own level. `open` is set
    // for folders whose children follow in the table; `full` is set for closed ones that only
    // claim to have children.
    const struct {
        int level;
        const char* name;
        int sign;
        bool open, full;
    } folders[] = {{0, "Home", HomeSign, true, false},
                   {1, "Pictures", FolderSign, true, false},
                   {2, "2024", FolderSign, false, true},
                   {2, "2025", FolderSign, false, true},
                   {2, "2026", FolderSign, true, false},
                   {3, "02 Harbour", FolderSign, false, true},
                   {3, "04 Tulip fields", FolderSign, false, false},
                   {3, "06 Mountain week", FolderSign, true, false},
                   {4, "Panoramas", FolderSign, false, false},
                   {4, "Prints", FolderSign, false, false},
                   {3, "08 Desert", FolderSign, false, false},
                   {2, "Albums", FolderSign, false, true},
                   {2, "Search results", FolderSign, false, false},
                   {1, "Documents", FolderSign, false, true},
                   {1, "Downloads", FolderSign, false, true},
                   {0, "Camera card", CardSign, false, true},
                   {0, "Computer", ComputerSign, false, true},
                   {0, "Trash", TrashSign, false, true}};
    // parents[n] is the item below which a folder of level n goes. "2026" has level 2 and is
    // stored in parents[3]; "06 Mountain week" with level 3 goes below it and is stored in
    // parents[4], where "Panoramas" finds it. Level 4 still writes parents[5], so a deeper level
    // needs a larger array.
    HTREEITEM parents[6] = {TVI_ROOT}, chosen = nullptr;
    for (const auto& folder : folders) {
        TVINSERTSTRUCT given;
        given.hParent = parents[folder.level];
        given.item.mask = TVIF_TEXT | TVIF_IMAGE | TVIF_CHILDREN | TVIF_STATE;
        given.item.pszText = folder.name;
        given.item.iImage = folder.sign;
        // Gives the folder a button for opening, although no children are inserted.
        given.item.cChildren = folder.full;
        // Set at insertion, so the children appear in an open folder without a separate message to
        // expand it.
        given.item.state = folder.open ? TVIS_EXPANDED | TVIS_EXPANDEDONCE : 0;
        given.item.stateMask = ~0u;
        parents[folder.level + 1] = HTREEITEM(SendMessage(tree, TVM_INSERTITEM, 0, LPARAM(&given)));
        if (given.item.pszText == "06 Mountain week") chosen = parents[folder.level + 1];
    }
    // Waits until the tree is complete. The item was found by its name, so renaming that folder in
    // the table leaves nothing chosen.
    SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, LPARAM(chosen));
}

void addFileList(HWND window) {
    HWND list =
        add(window, "ListView", "", WS_TABSTOP | LVS_REPORT | LVS_EDITLABELS | LVS_SHOWSELALWAYS, {253, 92, 1273, 773});
    SendMessage(list, LVM_SETIMAGELIST, LVSIL_SMALL, LPARAM(signs()));
    SendMessage(list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_HEADERDRAGDROP);
    // Widths at 96 dpi, scaled below. They add up to 1006 and so fit into the list, which is 1020
    // wide.
    const struct {
        const char* caption;
        int width, side;
    } columns[] = {{"Name", 176, LVCFMT_LEFT},     {"Size", 66, LVCFMT_RIGHT},         {"Kind", 52, LVCFMT_LEFT},
                   {"Changed", 122, LVCFMT_LEFT},  {"Pixels", 124, LVCFMT_LEFT},       {"Exposure", 76, LVCFMT_RIGHT},
                   {"Aperture", 74, LVCFMT_RIGHT}, {"Focal length", 92, LVCFMT_RIGHT}, {"ISO", 46, LVCFMT_RIGHT},
                   {"Keywords", 178, LVCFMT_LEFT}};
    int index = 0;
    for (const auto& given : columns) {
        LVCOLUMN column;
        column.mask = LVCF_TEXT | LVCF_WIDTH | LVCF_FMT;
        column.pszText = given.caption;
        column.cx = px(given.width);
        column.fmt = given.side;
        SendMessage(list, LVM_INSERTCOLUMN, WPARAM(index++), LPARAM(&column));
    }
    // One text for each of the ten columns, in their order. A new column needs a text in each row
    // here and a higher limit in the loop over the subitems.
    const char* rows[][10] = {{"Panoramas", "", "", "15/06/2026 21:40", "", "", "", "", "", ""},
                              {"Prints", "", "", "18/06/2026 09:12", "", "", "", "", "", ""},
                              {"Dawn light.jpg", "8.4 MB", "JPG", "14/06/2026 05:12", "6000 x 4000 x 24", "1/60 s",
                               "8.00", "50.00 mm", "100", "mountains, lake"},
                              {"DSC_2041.jpg", "5.7 MB", "JPG", "14/06/2026 07:17", "6000 x 4000 x 24", "1/60 s",
                               "8.00", "70.00 mm", "100", "mountains"},
                              {"DSC_2042.jpg", "11.4 MB", "JPG", "14/06/2026 09:34", "6000 x 4000 x 24", "1/60 s",
                               "4.00", "70.00 mm", "800", "mountains, lake, print"}};
    // Makes 50 rows out of five: from row 5 on, the details of row 3 are repeated under a name
    // made from the number. Row 5 becomes DSC_2044.jpg and row 49 DSC_2088.jpg.
    for (int i = 0; i < 50; ++i) {
        const auto& texts = rows[i < 5 ? i : 3];
        LVITEM item;
        item.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_STATE;
        item.iItem = i;
        item.iImage = i < 2 ? FolderSign : PictureSign;
        item.pszText = i < 5 ? texts[0] : "DSC_" + std::to_string(2039 + i) + ".jpg";
        // Row 4 is selected and has the focus mark, row 2 is selected without it, so both looks
        // can be compared.
        item.state = i == 4 ? LVIS_SELECTED | LVIS_FOCUSED : i == 2 ? UINT(LVIS_SELECTED) : 0;
        SendMessage(list, LVM_INSERTITEM, 0, LPARAM(&item));
        // Image and state were given with the row itself; the subitems take just a text. The loop
        // starts at 1 because subitem 0 is the name, which is already set.
        item.mask = LVIF_TEXT;
        for (item.iSubItem = 1; item.iSubItem < 10; ++item.iSubItem) {
            item.pszText = texts[item.iSubItem];
            SendMessage(list, LVM_SETITEM, 0, LPARAM(&item));
        }
    }
    // Gives the selected rows the look of a list that has the focus.
    SetFocus(list);
}

HWND addToolBar(HWND window) {
    constexpr int separator = 0, dropDown = 10000;
    // A number is both the ID of the bitmap and the command of the button. Adding 10000 marks a
    // button with a drop-down arrow, and the remainder gives the number back: 11016 % 10000 =
    // 1016. This works as long as the IDs stay below 10000.
    const int pictures[] = {1000 + dropDown,
                            1020 + dropDown,
                            1019,
                            separator,
                            1016 + dropDown,
                            3023,
                            3024,
                            separator,
                            1023 + dropDown,
                            1045 + dropDown,
                            separator,
                            1017,
                            1040,
                            1041,
                            1009,
                            3005,
                            3006,
                            separator,
                            1044};
    HWND bar = add(window, "ToolBar", "", TBSTYLE_TOOLTIPS, {0, 0, 436, 22});
    HIMAGELIST images = ImageList_Create(px(16), px(15), ILC_COLOR24 | ILC_MASK, 20, 0);
    for (int number : pictures) {
        TBBUTTON button;
        button.fsStyle = number == separator ? TBSTYLE_SEP : number >= dropDown ? TBSTYLE_DROPDOWN : TBSTYLE_BUTTON;
        button.idCommand = number % dropDown;
        // A state without TBSTATE_ENABLED shows this one button as disabled.
        if (number == 1020 + dropDown) button.fsState = 0;
        if (number != separator) {
            HBITMAP picture = LoadBitmap(galleryResources(), UINT(number % dropDown));
            // Light grey becomes transparent. The returned index has to be kept, because
            // separators add no picture: 1016 is entry 4 of the table but picture 3. The list
            // holds a copy, so the bitmap is deleted.
            button.iBitmap = ImageList_AddMasked(images, picture, RGB(192, 192, 192));
            DeleteObject(picture);
        }
        SendMessage(bar, TB_ADDBUTTONS, 1, LPARAM(&button));
    }
    SendMessage(bar, TB_SETIMAGELIST, 0, LPARAM(images));
    return bar;
}

// Tool bar and combo box are first made as children of the page. Inserting them as bands hands
// them to the bar, which then places them, so the positions they were created with don't matter.
void addReBar(HWND window) {
    HWND combo = add(window, "ComboBox", "/home/anna/Pictures/2026/06 Mountain week", CBS_DROPDOWN, {0, 0, 200, 22});
    HWND bar = add(window, "ReBar", "", WS_CLIPCHILDREN, {253, 64, 1273, 92});
    const struct {
        HWND child;
        int width;
    } bands[] = {{addToolBar(window), 436}, {combo, 200}};
    for (const auto& [child, width] : bands) {
        REBARBANDINFO band;
        band.fMask = RBBIM_STYLE | RBBIM_CHILD | RBBIM_CHILDSIZE;
        band.fStyle = RBBS_CHILDEDGE | RBBS_GRIPPERALWAYS;
        band.hwndChild = child;
        // Scaled here, since these sizes go to the bar directly and not through add.
        band.cxMinChild = px(width);
        band.cyMinChild = px(22);
        // An index of -1 appends, so the bands keep the order of the table.
        SendMessage(bar, RB_INSERTBAND, WPARAM(-1), LPARAM(&band));
    }
}

void addOpeners(HWND window) {
    add(window, "DatePicker", "", WS_TABSTOP, {7, 580, 111, 606});
    const struct {
        int command;
        std::string_view text;
    } openers[] = {
        {ShowPreferences, "Preferences"}, {ShowSearchSheet, "Search"}, {ShowOpenFile, "Open"}, {ShowSaveFile, "Save"},
        {ShowFolder, "Folder"},           {ShowColor, "Colour"},       {ShowFont, "Font"}};
    for (int i = 0; i < int(std::size(openers)); ++i) {
        // Two columns, with the date picker in the first cell, hence i + 1. "Preferences" goes to
        // its right at 129, 580; "Search" starts the next row at 7, 614; "Font" ends in the fourth
        // row at 129, 682.
        int x = 7 + (i + 1) % 2 * 122, y = 580 + (i + 1) / 2 * 34;
        add(window, "Button", openers[i].text, WS_TABSTOP, {x, y, x + 104, y + 26}, openers[i].command);
    }
}
} // namespace

// The order of creation is also the order in which the Tab key visits the controls. The list has
// to stay last if it is to keep the focus it takes.
void addViews(HWND window) {
    addReBar(window);
    addOpeners(window);
    addTree(window);
    addFileList(window);
}
