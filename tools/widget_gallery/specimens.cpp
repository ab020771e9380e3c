/*
 * Creates the groups of sample controls and gives them values that show their different states.
 * Each create() gets a parent and the upper left corner of its group at 96 dpi, and placeAt scales
 * the positions for the screen. The groups share one counter, from which their directly placed
 * controls get ids. Where a group has several rows, y moves down as they are added, so the order
 * of the statements is also the layout.
 */
#include "tools/widget_gallery/specimens.h"

#include "photo_browser/widgets/tool_pictures.h"
#include "platform/graphics/scale.h"

namespace {
constexpr COLORREF mask = RGB(192, 192, 192);
constexpr DWORD shown = WS_CHILD | WS_VISIBLE;
// Starts well above the ids 100 and 101 of the gallery's own buttons. It is raised with each
// control, and Fields::create relies on nextId - 1 being the id of the control added last.
int nextId = 2000;

// Every control becomes a visible child, so callers pass just the styles that differ.
void add(CWnd& object, HWND parent, const RECT& place, DWORD style, std::string_view text = {}) {
    object.Create(parent, nextId++, place, shown | style, text);
}
} // namespace

// Scales the edges and not the size, so controls that touch at 96 dpi still touch at other scales.
// At a scale of 1.5, x 16 and width 110 give the edges 24 and 189.
RECT placeAt(int x, int y, int width, int height) { return {px(x), px(y), px(x + width), px(y + height)}; }

void Buttons::create(HWND parent, int x, int y) {
    add(banner, parent, placeAt(x, y, 300, 18), SS_LEFT, "Buttons");
    banner.SetBoldFont();
    y += 24;
    const UINT pictures[] = {ZoomToolPicture, FitWindowPicture, FolderPicture, CropPicture};
    // Steps of 32 leave 4 pixels between the buttons. The four end at x + 124, which leaves room
    // before the colour buttons at x + 140.
    for (int i = 0; i < 4; ++i) {
        add(images[i], parent, placeAt(x + 32 * i, y, 28, 26), BS_OWNERDRAW | WS_TABSTOP, "A picture");
        images[i].SetImages(pictures[i], mask, false, i == 2);
    }
    // One button is disabled to show how its picture looks then.
    EnableWindow(images[3], false);
    for (int i = 0; i < 3; ++i) {
        // The cast takes the looks by number, so the values 0 to 2 of Look must exist. The look is
        // set before the window is created.
        colors[i].look = CColorButton::Look(i);
        colors[i].ShowColorTip(true);
        add(colors[i], parent, placeAt(x + 140 + 44 * i, y, 40, 26), BS_OWNERDRAW | WS_TABSTOP);
        colors[i].SetColor(RGB(255, 128, 0));
    }
    y += 36;
    add(text[0], parent, placeAt(x, y, 60, 20), BS_OWNERDRAW, "Apply");
    // The same button as before it, but disabled from the start through its style.
    add(text[1], parent, placeAt(x + 68, y, 60, 20), BS_OWNERDRAW | WS_DISABLED, "Apply");
    add(label, parent, placeAt(x + 136, y, 70, 20), BS_OWNERDRAW, "Latin");
    add(check, parent, placeAt(x + 216, y, 80, 22), BS_AUTOCHECKBOX, "Check");
    y += 30;
    add(withImage, parent, placeAt(x, y, 110, 26), BS_OWNERDRAW | WS_TABSTOP, "Save");
    withImage.SetImage(SavePicture, mask, 0);
    link.SetURL("https://example.org");
    add(link, parent, placeAt(x + 140, y + 5, 150, 18), SS_LEFT | WS_TABSTOP, "A page on the web");
}

void Fields::create(HWND parent, int x, int y) {
    const char* formats[] = {"%3.0f%%", "%4.1f", "%3.0f px"};
    // The three fields share the range and the value and differ in format: 75 is written as "
    // 75%", "75.0" and " 75 px" by the rules of printf. The finer step of 0.5 goes with the format
    // that has a decimal place.
    for (int i = 0; i < 3; ++i) {
        numbers[i].SetSkinned(true);
        add(numbers[i], parent, placeAt(x + 100 * i, y, 80, 26), ES_RIGHT | ES_AUTOHSCROLL | WS_TABSTOP | WS_BORDER);
        numbers[i].SetRange(0, 500, i == 1 ? 0.5F : 1);
        numbers[i].SetFormat(formats[i]);
        numbers[i].SetValue(75);
    }
    EnableWindow(numbers[2], false);
    y += 36;
    const unsigned flags[] = {ExtSliderEdit, ExtSliderEdit | ExtSliderWideEdit, 0};
    // The static control marks the place, and the slider attaches to it by its id, nextId - 1.
    // Nothing that takes an id may come between the two lines. The sliders start at 60, 100 and
    // 140 in a range of 0 to 200.
    for (int i = 0; i < 3; ++i, y += 34) {
        add(places[i], parent, placeAt(x, y, 280, 26), SS_LEFT);
        sliders[i].Attach(nextId - 1, parent, 0, 200, 1, float(60 + 40 * i), "%3.0f%%", flags[i]);
    }
    // The height of a combo box includes its opened list, so 200 does not collide with the next
    // control 34 pixels below.
    history.Create(parent, nextId++, placeAt(x, y, 280, 200), shown | CBS_DROPDOWN | CBS_AUTOHSCROLL | WS_TABSTOP);
    history.LoadHistory("Gallery");
    for (const char* text : {"*.jpg", "IMG_*", "holiday"})
        history.AddEntry(text);
    y += 34;
    add(list, parent, placeAt(x, y, 280, 130),
        WS_BORDER | WS_VSCROLL | LBS_OWNERDRAWFIXED | LBS_HASSTRINGS | WS_TABSTOP);
    // JPG and PNG share group 1, so the list also shows two entries of one group.
    const std::pair<const char*, int> kinds[] = {{"JPG\tJPEG", 1},    {"PNG\tPortable network graphics", 1},
                                                 {"KMF\tDrawing", 2}, {"WAV\tSound", 3},
                                                 {"AVI\tFilm", 4},    {"TXT\tText", 0}};
    for (const auto& [text, group] : kinds)
        list.AddItem(text, group);
}

void ColorParts::create(HWND parent, int x, int y) {
    const COLORREF ends[] = {RGB(255, 0, 0), RGB(255, 255, 255)};
    // The bars run from black to red and from black to white.
    for (int i = 0; i < 2; ++i) {
        add(gradients[i], parent, placeAt(x, y + 24 * i, 200, 16), BS_OWNERDRAW);
        gradients[i].SetColors(0, ends[i]);
    }
    add(hex, parent, placeAt(x + 212, y, 76, 26), WS_BORDER | WS_TABSTOP);
    hex.SetColor(RGB(255, 128, 0));
    // The images are loaded before the control is created.
    picture.LoadImages(CropPicture, px(16), mask);
    add(picture, parent, placeAt(x + 212, y + 34, 16, 15), 0);
    y += 56;
    const CPositionPicker::Mode modes[] = {CPositionPicker::Mode::All, CPositionPicker::Mode::EdgeMiddles,
                                           CPositionPicker::Mode::None};
    for (int i = 0; i < 3; ++i) {
        pickers[i].mode = modes[i];
        add(pickers[i], parent, placeAt(x + 80 * i, y, 64, 48), BS_OWNERDRAW);
        pickers[i].SetPosition(i == 1 ? 1 : 4);
    }
}

// The functions given to favorites capture this and read names at each call, so the view follows
// changes in the list. The object must stay at its address as long as the view is used.
Lists::Lists()
    : names{"Pictures", "Holidays 2026", "A folder with a name that is too long for its row", "Prints", "Scans"}
    , favorites({.count = [this] { return int(names.size()); },
                 .name = [this](int index) { return names[size_t(index)]; },
                 .move =
                     [this](int from, int to) {
                         // The name is copied before it is erased. The target index counts in the
                         // list without that name: moving 0 to 2 in A B C D E gives B C A D E.
                         const std::string moved = names[size_t(from)];
                         names.erase(names.begin() + from);
                         names.insert(names.begin() + to, moved);
                     },
                 .selectionChanged = [] {}}) {}

void Lists::create(HWND parent, int x, int y) {
    add(list, parent, placeAt(x, y, 420, 180), LVS_REPORT | WS_BORDER | WS_TABSTOP);
    SendMessage(list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_HEADERDRAGDROP | LVS_EX_FULLROWSELECT);
    // The widths add up to 400 of the list's 420 pixels.
    const std::tuple<const char*, int, int> columns[] = {{"Name", 150, LVCFMT_LEFT},
                                                         {"Size", 70, LVCFMT_RIGHT},
                                                         {"Kind", 70, LVCFMT_LEFT},
                                                         {"Changed", 110, LVCFMT_LEFT}};
    for (int i = 0; const auto& [text, width, side] : columns) {
        LVCOLUMN column;
        // The mask names the fields that are filled in; the list view ignores the others.
        column.mask = LVCF_TEXT | LVCF_WIDTH | LVCF_FMT;
        column.pszText = text;
        column.cx = px(width);
        column.fmt = side;
        SendMessage(list, LVM_INSERTCOLUMN, WPARAM(i++), LPARAM(&column));
    }
    // Gives DSC_2041.jpg to DSC_2052.jpg. The name is column 0 of a row, so the further texts
    // start at column 1, in the row that InsertItem returned.
    for (int i = 0; i < 12; ++i) {
        const int row = list.InsertItem(i, "DSC_20" + std::to_string(41 + i) + ".jpg");
        for (int column = 1; const char* text : {"8.4 MB", "JPG", "14/06/2026"})
            list.SetItemText(row, column++, text);
    }
    // The list view makes its header itself, so header attaches to that window instead of creating
    // one.
    header.Attach(HWND(SendMessage(list, LVM_GETHEADER)));
    header.SetSortColumn(0, true);
    favorites.Create(parent, nextId++, placeAt(x, y + 192, 420, 84));
    // Comes after Create and takes the names through the functions set in the constructor.
    favorites.Fill();
}

// The pages are added before the sheet is created. The sheet gets references to them, and since
// the vector holds pointers, the pages keep their addresses while it grows.
void Sheet::create(HWND parent, int x, int y) {
    for (const char* title : {"Name and folder", "Date and size", "Picture texts"}) {
        DialogElement note;
        note.windowClass = "Static";
        note.style = shown;
        note.text = std::string("What is switched on in its tab takes part in the search: ") + title;
        DialogTemplate page;
        page.title = title;
        page.children = {note};
        pages.push_back(std::make_unique<CCheckPropertyPage>(page));
        sheet.AddPage(*pages.back());
    }
    sheet.Create(parent);
    // Moves the sheet and leaves the size it has given itself; placeAt would need a width and a
    // height.
    SetWindowPos(sheet, nullptr, px(x), px(y), 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}
