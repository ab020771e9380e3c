/*
 * Fills the first page of the gallery with real controls and with windows that paint a fixed
 * state. The functions place their groups at fixed coordinates on the parent they are given, and
 * all children go through one function that scales these for the screen; the tool tip, a popup, is
 * created directly. Contents and states are sent as messages right after creation, and no handles
 * are kept, because the windows are destroyed with their parent or owner. The class "LookSample"
 * has to be registered before buttons, fields or rows are added.
 */
#include "tools/control_gallery/specimens.h"

#include <string>

#include "platform/graphics/scale.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/controls/control_styles.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/controls/progress_bar.h"
#include "platform/windows/controls/tab_control.h"
#include "platform/windows/controls/tool_tip.h"
#include "platform/windows/controls/track_bar.h"
#include "platform/windows/controls/up_down.h"

// Scales the edges and takes the size as their difference, instead of scaling width and height.
// Neighbours that share an edge therefore meet without a gap or an overlap: two rows at 44 to 66
// and 66 to 88 both use px(66), however it is rounded.
HWND add(HWND parent, std::string_view windowClass, std::string_view text, DWORD style, const RECT& place, int id) {
    // For a child window the menu parameter holds its ID, which comes back to the parent in
    // WM_COMMAND.
    return CreateWindowEx(0, windowClass, text, WS_CHILD | WS_VISIBLE | style, px(place.left), px(place.top),
                          px(place.right) - px(place.left), px(place.bottom) - px(place.top), parent, uintptr_t(id),
                          nullptr);
}

void addHeading(HWND parent, std::string_view text, int x, int y) {
    add(parent, "Static", text, SS_HEADING, {x, y, x + 180, y + 16});
}

void addRemark(HWND parent, std::string_view text, int x, int y) {
    add(parent, "Static", text, SS_QUIET, {x, y, x + 100, y + 16});
}

void addButtons(HWND window) {
    // The text has two meanings: it is the caption of a real button, but for a "LookSample" it is
    // the name of the sample to paint. The remark is what the viewer reads below.
    const struct {
        std::string_view windowClass, text, remark;
        DWORD style;
    } buttons[] = {
        {"Button", "Apply", "normal", WS_TABSTOP},
        {"LookSample", "button hot", "hot", 0},
        {"LookSample", "button pressed", "pressed", 0},
        {"LookSample", "button focus", "focus", 0},
        {"Button", "Apply", "default", WS_TABSTOP | BS_DEFPUSHBUTTON},
        {"LookSample", "default hot", "default hot", 0},
        {"LookSample", "default focus", "default focus", 0},
        {"Button", "Apply", "disabled", WS_DISABLED},
    };
    addHeading(window, "Buttons", 24, 20);
    for (int i = 0; i < 8; ++i) {
        // Four to a row. Number 5, for example, is in column 1 of row 1, at x = 24 + 100 = 124 and
        // y = 44 + 52 = 96. Its remark begins at 125, three below the lower edge of the button at
        // 122.
        int x = 24 + i % 4 * 100, y = 44 + i / 4 * 52;
        addRemark(window, buttons[i].remark, x, y + 29);
        add(window, buttons[i].windowClass, buttons[i].text, buttons[i].style, {x, y, x + 84, y + 26});
    }
}

namespace {
// Makes a number field with arrows. UDS_AUTOBUDDY takes the window created just before as the
// partner, so nothing may be added between the two. The arrows need no place of their own, as
// UDS_ALIGNRIGHT puts them at the field's right edge.
void addNumber(HWND window, const RECT& place, int value) {
    add(window, "Edit", "", WS_TABSTOP | WS_BORDER | ES_RIGHT | ES_NUMBER, place);
    HWND arrows = add(window, "UpDown", "%", UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT | UDS_ARROWKEYS, {});
    // The range comes before the position, because a position is limited to the range in force.
    // UDS_SETBUDDYINT then writes the number into the field, which was created empty.
    SendMessage(arrows, UDM_SETRANGE32, 0, 200);
    SendMessage(arrows, UDM_SETPOS32, 0, value);
}
} // namespace

void addFields(HWND window) {
    addHeading(window, "Fields", 24, 152);
    add(window, "Edit", "Last light", WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, {24, 176, 208, 202});
    add(window, "LookSample", "field focus", 0, {224, 176, 408, 202});
    add(window, "Edit", "Last light", WS_BORDER | WS_DISABLED, {24, 228, 208, 254});
    SendMessage(add(window, "Edit", "Prints/June", WS_TABSTOP | WS_BORDER, {224, 228, 408, 254}), EM_SETERROR, true);
    addRemark(window, "normal", 24, 205);
    addRemark(window, "focus", 224, 205);
    addRemark(window, "disabled", 24, 257);
    // Not made with addRemark, whose width of 100 is too small here: this one takes the 184 of the
    // field above. Its ID tells it apart from the other remarks.
    add(window, "Static", "A name can't contain /", SS_LEFT, {224, 257, 408, 273}, ErrorRemark);

    addNumber(window, {24, 280, 108, 306}, 75);
    HWND combo = add(window, "ComboBox", "", WS_TABSTOP | CBS_DROPDOWNLIST, {124, 280, 208, 306});
    for (const char* format : {"JPEG", "PNG", "TIFF", "Windows bitmap"})
        SendMessage(combo, CB_ADDSTRING, 0, LPARAM(format));
    // Index 0 exists only once the strings are added, so the selection follows the loop.
    SendMessage(combo, CB_SETCURSEL, 0);
    SendMessage(add(window, "TrackBar", "", WS_TABSTOP | TBS_NOTICKS, {224, 280, 324, 306}), TBM_SETPOS, true, 60);
    addNumber(window, {338, 280, 408, 306}, 106);

    const std::string_view texts[] = {"off", "on", "disabled", "disabled on"};
    for (int i = 0; i < 8; ++i) {
        // Two rows of four: check boxes for 0 to 3, radio buttons for 4 to 7. Columns 2 and 3 are
        // disabled, and the odd columns are checked. Number 7 is thus a disabled, checked radio
        // button at x = 24 + 3 * 96 = 312, y = 346.
        int column = i % 4, x = 24 + column * 96, y = i < 4 ? 322 : 346;
        DWORD style = i < 4 ? BS_AUTOCHECKBOX : BS_AUTORADIOBUTTON;
        if (column > 1) style |= WS_DISABLED;
        // Splits the radio buttons into the pairs 4, 5 and 6, 7. In one common group, a click on
        // an enabled button would also clear the disabled one that is shown as checked.
        if (i == 4 || i == 6) style |= WS_GROUP;
        HWND mark = add(window, "Button", texts[column], WS_TABSTOP | style, {x, y, x + 96, y + 16});
        SendMessage(mark, BM_SETCHECK, column & 1 ? BST_CHECKED : BST_UNCHECKED);
    }
}

void addBars(HWND window) {
    addHeading(window, "Tabs", 24, 388);
    HWND tabs = add(window, "TabControl", "", WS_TABSTOP, {24, 412, 408, 434});
    int index = 0;
    for (const char* text : {"General", "Formats", "Thumbnails", "Editor"}) {
        TCITEM item;
        item.pszText = text;
        SendMessage(tabs, TCM_INSERTITEM, WPARAM(index++), LPARAM(&item));
    }
    // Index 2 is "Thumbnails", a tab in the middle, so the chosen tab is seen with neighbours on
    // both sides.
    SendMessage(tabs, TCM_SETCURSEL, 2);

    addHeading(window, "Opens when pressed", 24, 452);
    // The command becomes the ID of the button, so a click reaches the parent as WM_COMMAND with
    // this value.
    const struct {
        int command;
        std::string_view text;
        int left, right;
    } openers[] = {{ShowQuestion, "Question", 24, 108}, {ShowError, "Error", 116, 200},
                   {ShowMenu, "Menu", 208, 292},        {ShowSearch, "Search", 24, 108},
                   {ShowThumbnails, "Sheet", 116, 200}, {OtherTheme, "Theme", 208, 292}};
    for (int i = 0; i < 6; ++i) {
        // Three to a row, so the left and right edges in the table repeat after three entries.
        // Number 4, "Sheet", gets y = 476 + 34 = 510.
        int y = 476 + i / 3 * 34;
        add(window, "Button", openers[i].text, WS_TABSTOP, {openers[i].left, y, openers[i].right, y + 26},
            openers[i].command);
    }

    addHeading(window, "Progress", 24, 556);
    SendMessage(add(window, "Progress", "", PBS_SMOOTH, {24, 582, 408, 588}), PBM_SETPOS, 60);

    addHeading(window, "Tooltip", 24, 602);
    add(window, "Static", "rest the pointer here", SS_QUIET, {24, 626, 208, 642});
    // A popup owned by the page rather than a child, so it can reach beyond the page. It needs no
    // size, since a tool tip measures its text when it opens.
    HWND tip = CreateWindowEx(0, "ToolTip", "", WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0, window, 0, nullptr);
    TOOLINFO tool;
    // The tool tip watches the mouse messages of the page by itself; without this flag the page
    // would have to relay them.
    tool.uFlags = TTF_SUBCLASS;
    tool.hwnd = window;
    // In client coordinates of the page and scaled here, as the rectangle doesn't pass through
    // add. It covers the heading and the text below it.
    tool.rect = {px(24), px(602), px(408), px(700)};
    tool.lpszText = "Name: DSC_2080.jpg\nSize: 9.7 MB\nPixels: 6000 x 4000 x 24\nChanged: 15/06/2026 21:04";
    SendMessage(tip, TTM_ADDTOOL, 0, LPARAM(&tool));
}

void addLists(HWND window) {
    addHeading(window, "Rows", 440, 20);
    add(window, "LookSample", "row focused", 0, {440, 44, 824, 66});
    add(window, "LookSample", "row quiet", 0, {440, 66, 824, 88});

    addHeading(window, "Lists", 440, 104);
    HWND list = add(window, "ListBox", "", WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, {440, 128, 624, 248});
    HWND checks = add(window, "ListBox", "", WS_TABSTOP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_CHECKBOXES,
                      {640, 128, 824, 248});
    // Both lists get the names in the same unsorted order, so the indices below can be read off
    // this line: 1 is "06 Mountain week", 0 and 2 are "Panoramas" and "Prints".
    for (const char* name : {"Panoramas", "06 Mountain week", "Prints", "Tulip fields", "Harbour", "Desert", "Albums"})
        for (HWND each : {list, checks})
            SendMessage(each, LB_ADDSTRING, 0, LPARAM(name));
    SendMessage(list, LB_SETCURSEL, 1);
    SendMessage(checks, LB_SETCHECK, 0, BST_CHECKED);
    SendMessage(checks, LB_SETCHECK, 2, BST_CHECKED);

    addHeading(window, "Combo boxes with a field", 440, 264);
    HWND typed = add(window, "ComboBox", "Prints", WS_TABSTOP | CBS_DROPDOWN, {440, 288, 624, 314});
    // CBS_SIMPLE keeps its list open below the field, hence the height of 104, against 26 for the
    // one that drops down.
    HWND open = add(window, "ComboBox", "Last light", WS_TABSTOP | CBS_SIMPLE, {640, 288, 824, 392});
    for (const char* name : {"Last light", "Prints", "Mountains", "Harbour"})
        for (HWND each : {typed, open})
            SendMessage(each, CB_ADDSTRING, 0, LPARAM(name));

    addHeading(window, "Long text", 440, 404);
    add(window, "Edit",
        "The pictures are the only colourful thing on the screen; everything around them is neutral grey, flat and "
        "even.\r\n\r\nControls are small and close together, because photographers work through hundreds of files, but "
        "every group has air around it.\r\nOne blue says \"chosen\" or \"go on\", and nothing else is blue.",
        WS_TABSTOP | WS_BORDER | WS_VSCROLL | ES_MULTILINE, {440, 428, 824, 520});
    addHeading(window, "Scroll bar", 440, 536);
    HWND bar = add(window, "ScrollBar", "", SBS_HORZ, {440, 560, 824, 574});
    // Range 0 to 100, page 30, position 20. The page takes up part of the range, so the thumb can
    // go no further than 100 - 30 + 1 = 71.
    SetScrollInfo(bar, SB_CTL, {SIF_ALL, 0, 100, 30, 20}, true);
}
