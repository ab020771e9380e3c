/*
 * Shows a drawing in windows where it can be viewed and edited. showDrawing reads the options and
 * runs a Program, which opens the first PageWindow and either stays in the message loop or saves a
 * picture and ends. Each window has its own view, but all windows share the document with its
 * selection and its current editor. Messages go to the view first, and the handlers here only get
 * what it leaves. Menu and keyboard both work from one table of commands, which PageWindow::run
 * carries out.
 */
#include "tools/old_drawing/window.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <functional>

#include <fmt/format.h>

#include "platform/base/path.h"
#include "platform/base/thread.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/font_dialog.h"
#include "platform/classes/gdi_objects.h"
#include "platform/classes/win_app.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/scale.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/messages.h"
#include "platform/windows/window.h"
#include "tools/old_drawing/status_row.h"
#include "v3_engine/document/hit_test.h"
#include "v3_engine/editing/editors.h"
#include "v3_engine/editing/selection_commands.h"
#include "v3_engine/editing/table_editor.h"
#include "v3_engine/editing/writing.h"
#include "v3_engine/interfaces/application_interface.h"
#include "v3_engine/interfaces/objects_interface.h"
#include "v3_engine/interfaces/selection_data.h"
#include "v3_engine/texts/restyling.h"
#include "v3_engine/views/interfaces.h"

const char windowUsage[] = "old_drawing FILE window [options]; a right click shows what can be done there, a double\n"
                           "                    click changes what lies under it\n"
                           "  page 2            is shown first\n"
                           "  picture OUT.png   saves how the window looks, and ends\n"
                           "  plain             the page alone, 800 pixels wide and 15 from the window's corner\n";

namespace {
class PageWindow;

// One line of the menu together with its key. An entry with a name has one of three effects, which
// PageWindow::run looks for in this order: a function, a text command, or a flag of the view to be
// switched.
struct Command {
    const char* name; // null: a separator
    BYTE modifiers = 0;
    WORD key = 0;
    const char* keyName = "";
    void (*run)(PageWindow&) = nullptr;
    uint32_t flag = 0;                                // the V3Draw::Flag that the command switches
    std::optional<V3TextCommand> text = std::nullopt; // for a text that is being edited
};

// A window on a document that others may show as well. It has to be opened with open before it is
// of use, since that creates the view on which nearly all its methods rely.
class PageWindow final : public CWnd {
public:
    PageWindow(std::string name, CV3Document& document)
        : name(std::move(name))
        , document(Holder<IPersistStorage>(&document))
        , data(*document.GetData()) {}

    enum class Look { usual, plain };
    // The window comes first because the view is created on it, and the page last because it needs
    // the view. After a failure the window may exist already; it is up to the caller to drop it.
    bool open(int page, Look look = Look::usual) {
        CREATESTRUCT wanted{.x = CW_USEDEFAULT, .y = CW_USEDEFAULT, .cx = px(900), .cy = px(700)};
        wanted.style = WS_OVERLAPPEDWINDOW | WS_HSCROLL | WS_VSCROLL;
        if (look == Look::plain) {
            // Both margins together are 30 pixels, 15 on each side. A sheet of 210000 by 297000
            // units gives a window of 830 by 1161.
            constexpr int width = 800, around = 30;
            const RECT& sheet = data.GetMeasure().page;
            wanted.cx = width + around;
            wanted.cy = int(double(width) * sheet.height() / sheet.width()) + around;
            wanted.style = WS_OVERLAPPEDWINDOW;
        }
        if (!Create(wanted)) return false;
        const auto views = Holder<IV3Views>::query(document.get());
        if (!views || FAILED(views->CreateView(view.out(), *this))) return false;
        if (look == Look::plain) {
            view->SetDrawFlags(0);
        } else {
            // Opens the status bar and keeps its height free at the lower edge, so that the view
            // doesn't paint under it.
            view->SetMargins({0, 0, 0, status.open(*this)}, true);
            view->SetScrollBars(*this, SB_HORZ, *this, SB_VERT);
        }
        return show(page);
    }
    // The title only changes after the view has accepted the page, so the two always agree. Number
    // 0 is the master page, and ordinary pages start at 1.
    bool show(int page) {
        if (FAILED(view->SetCurrentPage(page))) return false;
        SetWindowText(*this, page == 0 ? fmt::format("{} \u2013 master page", name)
                                       : fmt::format("{} \u2013 page {} of {}", name, page, data.GetPageCount()));
        return true;
    }
    void turn(int pages) {
        int page = 0;
        view->GetCurrentPage(&page);
        // Stops at both ends: going back from page 1 shows the master page, and going on from the
        // last page shows it again.
        show(std::clamp(page + pages, 0, int(data.GetPageCount())));
    }
    void zoom(int code) { view->Zoom(code, nullptr); }
    void scroll(int x, int y) {
        const RECT client = GetClientRect(*this);
        // One step is a tenth of the visible area, so 90 pixels in a client area 900 wide.
        // Negative values go left or up.
        const SIZE way = {client.width() * x / 10, client.height() * y / 10};
        view->ScrollBy(&way, false);
        view->ScrollEnd();
    }
    // True only if the objects have reached the clipboard. The cut command relies on this before
    // it deletes them.
    bool copy() {
        Holder<IDataObject> selected;
        return createSelectionData(static_cast<CV3Document&>(*document), selected.out()) == S_OK &&
               OleSetClipboard(selected.get()) == S_OK;
    }
    void paste() {
        Holder<IDataObject> offered;
        if (FAILED(OleGetClipboard(offered.out()))) return;
        int page = 0;
        view->GetCurrentPage(&page);
        const CV3Mapper rulers(data.GetMeasure(), CV3Unit::Of(CV3Unit::millimetres));
        const RECT& sheet = data.GetMeasure().page;
        // The target is the rectangle of the whole page, converted to the rulers' millimetres
        // because Paste gets the same rulers with it.
        const RulerRect middle{rulers.ToRulerX(sheet.left), rulers.ToRulerX(sheet.right), rulers.ToRulerY(sheet.top),
                               rulers.ToRulerY(sheet.bottom)};
        const auto application = Holder<IV3Application>::query(document.get());
        application->Paste(offered.get(), uint32_t(page), nullptr, &rulers, &middle, nullptr, nullptr);
    }
    void save() {
        const auto application = Holder<IV3Application>::query(document.get());
        if (FAILED(application->SaveFile(nullptr, IV3Application::saveOwn, nullptr)))
            MessageBox(*this, "The drawing can't be saved. Its old file is still there.", name, MB_ICONERROR);
    }
    void draw(V3Making kind) { startEditing(data, editorFor(kind, data, editView())); }
    // Needs an open window. The cast throws if the view is of another class, so it isn't a way to
    // ask whether editing is possible.
    V3EditView& editView() const { return dynamic_cast<V3EditView&>(*view); }
    std::shared_ptr<CV3PageNode> page() const { return editView().GetPage(); }
    // Sends the command to the current editor. If that doesn't support it, calls `otherwise`.
    void edit(V3EditCommand command, void (*otherwise)(PageWindow&)) {
        // This copy keeps the editor alive while it runs the command, even if the command makes
        // the document change to another editor.
        const std::shared_ptr<V3Editor> editor = data.editor;
        if (!editor || !editor->Run(command)) otherwise(*this);
    }
    // Null if nothing is being edited or if the editor isn't for text. Callers use this as the
    // test for whether a text is open, as they use cells for tables.
    V3Writing* writing() const { return dynamic_cast<V3Writing*>(data.editor.get()); }
    void chooseFont();
    V3TableEditor* cells() const { return dynamic_cast<V3TableEditor*>(data.editor.get()); }
    // Inserts or deletes a row or column at the current cell.
    void changeTable(V3TableCode code) {
        V3TableEditor* const editor = cells();
        if (!editor || !editor->GetCurrent()) return;
        // A copy, because the command changes the table and with it perhaps the current cell.
        const V3CellPlace at = *editor->GetCurrent();
        const bool isRow = code == insertRow || code == deleteRow;
        // The table being edited is taken to be the first selected object, so the selection must
        // not be empty here.
        const V3ObjectRef table{data.selection.GetObjects().front(), nullptr};
        // The position is passed one higher than in the cell's place: row 2 becomes 3. Only the
        // row or only the column is used, depending on the command.
        Holder<IV3Objects>::query(document.get())
            ->TableCommand(&table, 0, code, 0, int32_t(isRow ? at.row : at.column) + 1, nullptr, 0);
    }
    // Opens a second window on the same document and page. It is still owned here while opening
    // can fail, and is then destroyed on return; afterwards it lives as long as its window.
    void openAnother() {
        auto other = std::make_unique<PageWindow>(name, static_cast<CV3Document&>(*document));
        int page = 0;
        view->GetCurrentPage(&page);
        if (!other->open(page)) return;
        ShowWindow(*other, SW_SHOW);
        LiveWithWindow(std::move(other));
    }

    // Empty until open has created it and again after OnDestroy, which is why painting and
    // WindowProc check it.
    Holder<IV3View> view;
    const std::string name;
    const Holder<IPersistStorage> document;
    // Belongs to the document, so a change to the editor or the selection made here is seen by the
    // other windows too.
    CV3DocData& data;

private:
    const MessageMap& GetMessageMap() const override {
        static const MessageMap map{
            CWnd::GetMessageMap(),
            on<WM_PAINT>(&PageWindow::OnPaint),
            on<WM_LBUTTONDOWN>(&PageWindow::OnLButtonDown),
            on<WM_LBUTTONDBLCLK>(&PageWindow::OnLButtonDblClk),
            on<WM_RBUTTONUP>(&PageWindow::OnRButtonUp),
            on<WM_MBUTTONDOWN>(&PageWindow::OnMButtonDown),
            on<WM_MOUSEMOVE>(&PageWindow::OnMouseMove),
            on<WM_SETCURSOR>(&PageWindow::OnSetCursor),
            on<WM_MOUSEWHEEL>(&PageWindow::OnMouseWheel),
            on<WM_DESTROY>(&PageWindow::OnDestroy),
        };
        return map;
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_SIZE && status) SendMessage(status, message); // the status bar adjusts its own position
        const MSG heard{*this, message, wParam, lParam};
        // The local holder keeps the view alive until it has finished with the message, even if
        // the window is destroyed meanwhile and the member is reset. A message that the view
        // handles ends here and doesn't reach the map above.
        if (const Holder<IV3View> shown = view; shown && shown->ProcessMessage(&heard) == S_OK) return 0;
        return CWnd::WindowProc(message, wParam, lParam);
    }
    bool PreTranslateMessage(MSG& message) override;
    void OnPaint() {
        // Made even without a view: it marks the area as painted, and Windows would otherwise send
        // WM_PAINT again and again.
        const CPaintDC paint(*this);
        if (view) view->Update(&paint.paint.rcPaint, nullptr);
    }
    void OnLButtonDown(UINT keys, POINT at);
    void OnLButtonDblClk(UINT keys, POINT at);
    Answer OnSetCursor(HWND, int hit);
    std::shared_ptr<V3Editor> editorUnder(POINT at);
    void OnRButtonUp(UINT keys, POINT at);
    void OnMButtonDown(UINT, POINT at) { grabbed = at; }
    void OnMouseMove(UINT keys, POINT at) {
        if (!(keys & MK_MBUTTON)) return;
        // The old position minus the new one: moving the mouse 10 pixels to the right gives -10,
        // so the page follows the hand. The position is then stored anew, and the next move counts
        // only its own way.
        const SIZE way = {grabbed.x - at.x, grabbed.y - at.y};
        view->ScrollBy(&way, false);
        grabbed = at;
    }
    void OnMouseWheel(UINT keys, int amount) {
        if (keys & MK_CONTROL) return zoom(amount > 0 ? IV3View::zoomIn : IV3View::zoomOut);
        scroll(0, amount > 0 ? -1 : 1);
    }
    // Releases the view while the window still exists. Later messages find it empty and go to the
    // base class.
    void OnDestroy() { view.reset(); }
    void run(const Command& command);
    POINT grabbed; // where the middle button was pressed
    StatusRow status;
};

// Only applies the values that the user changes in the dialog, since the selected letters can differ in the others.
void PageWindow::chooseFont() {
    V3Writing* const text = writing();
    if (!text) return;
    constexpr int bold = 800, normal = 200, leastBold = 501, pointsOfInch = 72;
    // Font heights are in pixels and text sizes in points. At 96 pixels per inch the factor is
    // 1.33, so 12 points become a height of 16. It is passed as negative, which in GDI means the
    // height of the letters without the spacing.
    const double pixels = double(GetDeviceCaps(CClientDC(*this), LOGPIXELSY)) / pointsOfInch; // pixels per point
    const CV3TextStyle now = text->GetStyle();
    CV3TextStyle chosen = now;
    CFontDialog dialog(now.GetFont(-int(std::lround(double(now.size) * pixels))), now.color.GetRGB(), *this);
    // The first is a copy of the font from before the dialog, the second a reference that shows
    // the user's choice afterwards.
    const LOGFONT before = dialog.font, &font = dialog.font;
    if (dialog.DoModal() != IDOK) return;
    if (font.lfFaceName != before.lfFaceName) chosen.fontName = font.lfFaceName;
    // Skipped if the height is the same, because the way through whole pixels isn't exact: at 96
    // pixels per inch, 11.3 points become 15 pixels and would come back as 11.
    if (font.lfHeight != before.lfHeight) chosen.size = float(std::round(-font.lfHeight / pixels));
    // Compares only whether the letters count as bold, so a text with an unusual weight keeps it
    // unless the user crosses the limit.
    if ((font.lfWeight >= leastBold) != (before.lfWeight >= leastBold))
        chosen.font.weight = font.lfWeight >= leastBold ? bold : normal;
    chosen.font.italic = font.lfItalic;
    chosen.font.underline = font.lfUnderline;
    chosen.font.strikeOut = font.lfStrikeOut;
    chosen.color = CV3Color(dialog.color);
    // Passes on which parts differ from the style before, so that the others stay as they are in
    // each piece of the selected text.
    text->ApplyStyle(chosen, differentParts(now, chosen));
}

constexpr BYTE plainKey = ACCEL::Virtual, withControl = ACCEL::Virtual | ACCEL::Control;
// The order has a meaning. Each separator starts a new section, and OnRButtonUp knows the sections
// by number, from 0 for the pages to 7 for saving, so a new separator shifts the numbers there.
// For keys, the first entry that fits is used.
const Command commands[] = {
    {"Next page", plainKey, VK_NEXT, "Page Down", [](PageWindow& w) { w.turn(1); }},
    {"Previous page", plainKey, VK_PRIOR, "Page Up", [](PageWindow& w) { w.turn(-1); }},
    {"Another window", withControl, 'N', "Ctrl+N", [](PageWindow& w) { w.openAnother(); }},
    {nullptr},
    {"Zoom in", plainKey, VK_ADD, "+", [](PageWindow& w) { w.zoom(IV3View::zoomIn); }},
    {"Zoom out", plainKey, VK_SUBTRACT, "\u2212", [](PageWindow& w) { w.zoom(IV3View::zoomOut); }},
    {"Whole page", plainKey, VK_HOME, "Home", [](PageWindow& w) { w.zoom(IV3View::zoomPage); }},
    {"Whole desk", plainKey, VK_END, "End", [](PageWindow& w) { w.zoom(IV3View::zoomAll); }},
    {"All objects", plainKey, 'O', "O", [](PageWindow& w) { w.zoom(IV3View::zoomPageObjects); }},
    {"Selected objects", plainKey, 'S', "S", [](PageWindow& w) { w.zoom(IV3View::zoomSelection); }},
    {"Place before", plainKey, VK_BACK, "Backspace", [](PageWindow& w) { w.zoom(IV3View::zoomBack); }},
    {nullptr},
    {"Page frame", plainKey, 'F', "F", nullptr, V3Draw::frame},
    {"Grid", plainKey, 'G', "G", nullptr, V3Draw::gridDots},
    {"Grid lines", plainKey, 'L', "L", nullptr, V3Draw::gridLines},
    {"Guides", plainKey, 'U', "U", nullptr, V3Draw::guides | V3Draw::masterGuides},
    {"Printer's marks", plainKey, 'M', "M", nullptr,
     V3Draw::registrationMarks | V3Draw::cropMarks | V3Draw::pageInformation | V3Draw::dateAndTime | V3Draw::colorBars},
    {nullptr},
    {"Draw lines", plainKey, '1', "1", [](PageWindow& w) { w.draw(V3Making::line); }},
    {"Draw a rectangle", plainKey, '2', "2", [](PageWindow& w) { w.draw(V3Making::rectangle); }},
    {"Draw an ellipse", plainKey, '3', "3", [](PageWindow& w) { w.draw(V3Making::ellipse); }},
    {"Draw a star", plainKey, '4', "4", [](PageWindow& w) { w.draw(V3Making::star); }},
    {"Draw a polygon", plainKey, '5', "5", [](PageWindow& w) { w.draw(V3Making::polygon); }},
    {"Place a picture", plainKey, '6', "6", [](PageWindow& w) { w.draw(V3Making::picture); }},
    {"Write in a frame", plainKey, '7', "7", [](PageWindow& w) { w.draw(V3Making::frameText); }},
    {"Write a heading", plainKey, '8', "8", [](PageWindow& w) { w.draw(V3Making::artisticText); }},
    {"Draw a table", plainKey, '9', "9", [](PageWindow& w) { w.draw(V3Making::table); }},
    {nullptr},
    {"Insert a row", withControl, '1', "Ctrl+1", [](PageWindow& w) { w.changeTable(insertRow); }},
    {"Insert a column", withControl, '2', "Ctrl+2", [](PageWindow& w) { w.changeTable(insertColumn); }},
    {"Delete the row", withControl, '3', "Ctrl+3", [](PageWindow& w) { w.changeTable(deleteRow); }},
    {"Delete the column", withControl, '4', "Ctrl+4", [](PageWindow& w) { w.changeTable(deleteColumn); }},
    {nullptr},
    {"Delete", plainKey, VK_DELETE, "Delete",
     [](PageWindow& w) { w.edit(V3EditCommand::remove, [](PageWindow& all) { deleteSelection(all.data); }); }},
    {"Cut", withControl, 'X', "Ctrl+X",
     [](PageWindow& w) {
         // Deletes only what has been copied, so a failure at the clipboard doesn't lose the
         // objects.
         w.edit(V3EditCommand::cut, [](PageWindow& all) {
             if (all.copy()) deleteSelection(all.data);
         });
     }},
    {"Copy", withControl, 'C', "Ctrl+C",
     [](PageWindow& w) { w.edit(V3EditCommand::copy, [](PageWindow& all) { all.copy(); }); }},
    {"Paste", withControl, 'V', "Ctrl+V",
     [](PageWindow& w) { w.edit(V3EditCommand::paste, [](PageWindow& all) { all.paste(); }); }},
    {"Select all", withControl, 'A', "Ctrl+A",
     [](PageWindow& w) {
         w.edit(V3EditCommand::selectAll, [](PageWindow& all) { all.data.selection.SelectAll(all.page()); });
     }},
    {nullptr},
    {"Font\u2026", withControl, 'F', "Ctrl+F", [](PageWindow& w) { w.chooseFont(); }},
    {"Bold", withControl, 'B', "Ctrl+B", nullptr, 0, V3TextCommand::bold},
    {"Italic", withControl, 'I', "Ctrl+I", nullptr, 0, V3TextCommand::italic},
    {"Underlined", withControl, 'U', "Ctrl+U", nullptr, 0, V3TextCommand::underlined},
    {"Struck out", withControl, 'K', "Ctrl+K", nullptr, 0, V3TextCommand::struckOut},
    {"To the left", withControl, 'L', "Ctrl+L", nullptr, 0, V3TextCommand::alignLeft},
    {"Centred", withControl, 'E', "Ctrl+E", nullptr, 0, V3TextCommand::center},
    {"To the right", withControl, 'R', "Ctrl+R", nullptr, 0, V3TextCommand::alignRight},
    {"Justified", withControl, 'J', "Ctrl+J", nullptr, 0, V3TextCommand::justify},
    {"Usual look", withControl, 'D', "Ctrl+D", nullptr, 0, V3TextCommand::defaultLook},
    {nullptr},
    {"Save", withControl, 'S', "Ctrl+S", [](PageWindow& w) { w.save(); }},
    {"Undo", withControl, 'Z', "Ctrl+Z", [](PageWindow& w) { w.data.TakeBackStep(); }},
};

// An entry of the table has to be a named one here: a separator has neither function nor flag.
void PageWindow::run(const Command& command) {
    if (command.run) return command.run(*this);
    if (command.text) {
        V3Writing* const text = writing();
        // The menu greys out a command that isn't possible, but its key still arrives here, so the
        // test is repeated.
        if (text && text->IsCommandEnabled(*command.text)) text->ExecuteCommand(*command.text);
        return;
    }
    uint32_t flags = 0;
    view->GetDrawFlags(&flags);
    // Several bits are switched as one. If at least one of them is on, all go off; otherwise all
    // go on. With only the master guides visible, "Guides" therefore hides them and doesn't add
    // the others.
    view->SetDrawFlags(flags & command.flag ? flags & ~command.flag : flags | command.flag);
}

void PageWindow::OnRButtonUp(UINT, POINT at) {
    uint32_t flags = 0;
    view->GetDrawFlags(&flags);
    const CMenu menu = CreatePopupMenu();
    int section = 0;
    // The places of these sections in the table of commands, counted by the separators in front of
    // them.
    constexpr int shown = 2, drawing = 3, ofTable = 4, looksOfText = 6;
    const auto isWanted = [&] {
        // While a text or a table is being edited, the sections for the view's flags and for
        // drawing give way to those of the editor.
        const bool isDrawn = !writing() && !cells();
        return section == shown || section == drawing ? isDrawn
               : section == ofTable                   ? cells() != nullptr
               : section == looksOfText               ? writing() != nullptr
                                                      : true;
    };
    for (size_t i = 0; i < std::size(commands); ++i) {
        const Command& command = commands[i];
        // Counted before the test below, so that a separator belongs to the section it opens and
        // is left out together with it.
        section += !command.name;
        if (!isWanted()) continue;
        // Looks of a text are grey unless the current editor allows them. Entries without a text
        // command can be chosen whenever they are shown.
        const UINT isPossible =
            command.text && !(writing() && writing()->IsCommandEnabled(*command.text)) ? MF_GRAYED : MF_ENABLED;
        if (command.name)
            AppendMenu(menu, (flags & command.flag ? MF_CHECKED : MF_UNCHECKED) | isPossible, i + 1,
                       fmt::format("{}\t{}", command.name, command.keyName));
        else
            AppendMenu(menu, MF_SEPARATOR, 0);
    }
    // The click came in coordinates of the window, but a popup menu is placed on the screen.
    ClientToScreen(*this, &at);
    // With this option the choice is returned directly and no WM_COMMAND is sent. Taking 1 off
    // leads back to the index in the table.
    if (const intptr_t chosen = TrackPopupMenu(menu, TPM_RETURNCMD, at.x, at.y, *this)) run(commands[chosen - 1]);
}

// Offers a pressed key to the editor, then to the commands, then to the scrolling. True means that
// the key is used up; false lets it go its usual way, on which it can become a letter.
bool PageWindow::PreTranslateMessage(MSG& message) {
    if (message.message != WM_KEYDOWN) return false;
    WPARAM key = message.wParam;
    // The plus and minus of the main keyboard count as those of the number pad, so the table needs
    // only one entry for each.
    if (key == VK_OEM_PLUS) key = VK_ADD;
    if (key == VK_OEM_MINUS) key = VK_SUBTRACT;
    const bool hasControl = GetKeyState(VK_CONTROL) < 0;
    const bool isInField = message.hwnd != *this; // fields handle their own keys, except for saving
    if (isInField && !(hasControl && key == 'S')) return false;
    if (data.editor) {
        // Without Ctrl, keys are left to an editor that takes letters. Otherwise typing an "s"
        // into a text would zoom to the selection.
        if (data.editor->TakesLetters() && !hasControl) return false;
        // An editor comes before the commands, so it can use a key such as Delete for itself.
        if (view->ProcessMessage(&message) == S_OK) return true;
    }
    for (const Command& command : commands)
        if (command.name && command.key == key && bool(command.modifiers & ACCEL::Control) == hasControl)
            return run(command), true;
    // Arrows scroll only if no editor has used them before.
    switch (message.wParam) {
    case VK_LEFT: return scroll(-1, 0), true;
    case VK_RIGHT: return scroll(1, 0), true;
    case VK_UP: return scroll(0, -1), true;
    case VK_DOWN: return scroll(0, 1), true;
    default: return false;
    }
}

// Only finds the editor that would suit this place and doesn't start it, so it can also be asked
// while the mouse just moves. Guides can be taken hold of if at least one of the two kinds is
// visible.
std::shared_ptr<V3Editor> PageWindow::editorUnder(POINT at) {
    uint32_t flags = 0;
    view->GetDrawFlags(&flags);
    const V3Guides guides = flags & (V3Draw::guides | V3Draw::masterGuides) ? V3Guides::shown : V3Guides::hidden;
    return editorAt({at, editView().GetMapper().DeviceToDocPoint(at)}, guides, data, editView());
}

// Called when no editor has handled the press.
void PageWindow::OnLButtonDown(UINT keys, POINT at) {
    startEditing(data, editorUnder(at));
    // Gives the same press to the editor that has just started, so one click both chooses and
    // begins to drag. It goes straight to the view, as a way through WindowProc could lead back
    // here. The mask keeps a negative x out of the upper half, which holds y: -1 becomes 0xFFFF.
    const MSG again{*this, WM_LBUTTONDOWN, keys, at.y << 16 | (at.x & 0xFFFF)};
    view->ProcessMessage(&again);
}

Answer PageWindow::OnSetCursor(HWND, int hit) {
    if (hit != HTCLIENT) return {};
    // WM_SETCURSOR doesn't bring a position, so it is asked for here and converted from the screen
    // to the window.
    POINT at;
    GetCursorPos(&at);
    ScreenToClient(*this, &at);
    SetCursor(LoadCursor(editorUnder(at)->GetCursor({at, editView().GetMapper().DeviceToDocPoint(at)})));
    // Tells Windows that the cursor is set; otherwise the default handling would replace it.
    return 1;
}

void PageWindow::OnLButtonDblClk(UINT, POINT at) {
    const CV3Mapper& mapper = editView().GetMapper();
    // The second value is the length of one pixel in the drawing, so how near a click has to be
    // depends on the zoom.
    const V3Pointer pointer{mapper.DeviceToDocPoint(at), double(mapper.DeviceToDocLengthX(1))};
    const CV3Place place = findObject(page(), pointer).place;
    if (place.object) startEditing(data, editorFor(place, data, editView()));
    // Asks for the editor anew, since the line above may have started one. The caret then goes to
    // the place of the click; without an object there, an editor that was already open gets the
    // point.
    if (V3Writing* const text = writing()) text->PlaceCaret(pointer.point);
    if (V3TableEditor* const table = cells()) table->PressForMenu({at, pointer.point}); // also selects the cell
}

// Lets savePicture wait for the view, which reports here when a drawing is done.
class Drawn final : public Component<IV3ViewSink> {
public:
    bool isDone = false;
    void OnDrawingDone(HRGN) override { isDone = true; }
};

struct Wanted {
    int page = 1;
    std::string picture;
    PageWindow::Look look = PageWindow::Look::usual;
};

// Owns the first window and runs the message loop. isDone tells showDrawing how it went, because
// InitInstance also returns false after a picture has been saved successfully.
class Program final : public CWinApp {
public:
    Program(std::string name, CV3Document& document, Wanted wanted)
        : window(std::make_unique<PageWindow>(std::move(name), document))
        , wanted(std::move(wanted)) {}
    bool isDone = false;

private:
    bool InitInstance() override {
        mainWindow = window.get();
        if (!window->open(wanted.page, wanted.look)) return false;
        ShowWindow(*window, SW_SHOW);
        isDone = wanted.picture.empty() || savePicture();
        // False ends the program without a message loop, which is what a saved picture needs:
        // nobody is there to close the window.
        return wanted.picture.empty();
    }
    int ExitInstance() override {
        // Destroys the window while the application is still complete, not only in its destructor.
        window.reset();
        return 0;
    }
    bool savePicture() {
        const auto drawn = Holder<Drawn>::take(new Drawn);
        uint32_t cookie = 0;
        // Has to come before the update, or the report of a quick drawing could be missed.
        window->view->Advise(drawn.get(), &cookie);
        window->view->UpdateAll(nullptr, nullptr);
        // The view draws while messages are being handled, so the loop has to pump them. The short
        // sleep keeps it from using up the processor.
        while (!drawn->isDone) {
            memoryHost().pump();
            Sleep(5);
        }
        return memoryHost().savePicture(*window, wanted.picture);
    }
    std::unique_ptr<PageWindow> window;
    const Wanted wanted;
};
} // namespace

bool showDrawing(const std::string& file, CV3Document& document, std::span<const std::string> words) {
    Wanted wanted;
    // Reads the words in order and skips the value after "page" and "picture". A word it doesn't
    // know, or "picture" without a name, makes the whole command fail. "page" without a number
    // shows page 0, the master page.
    for (size_t i = 0; i < words.size(); ++i) {
        const std::string next = i + 1 < words.size() ? words[i + 1] : "";
        if (words[i] == "plain")
            wanted.look = PageWindow::Look::plain;
        else if (words[i] == "page")
            wanted.page = std::atoi(next.c_str()), ++i;
        else if (words[i] == "picture" && !next.empty())
            wanted.picture = next, ++i;
        else
            return false;
    }
    document.fileName = file;
    // Called for its effect alone and before there is a window, since savePicture later takes the
    // picture from this host.
    if (!wanted.picture.empty()) memoryHost();
    Program program(path::fileName(file), document, wanted);
    // Main expects arguments as a program gets them. The options have been read above, so only a
    // name is passed.
    const char* const none[] = {"old_drawing"};
    program.Main(1, none);
    return program.isDone;
}
