/*
 * Runs the main window around a drawing: it lays out the bar, palette, rulers, page and status
 * line, and passes commands and keys to the drawing library. The constructor connects to the
 * library, create() makes the window and its parts, and open() loads a document and hands it to
 * show(), which first closes the previous one. Changes come back by two ways: hear() gets the
 * library's notices, and the HostState objects report items set by tools. What show() connects,
 * close() has to disconnect, because the callbacks carry a pointer to this window.
 */
#include "tools/KVect5/drawing_window.h"

#include <algorithm>

#include "KVect5_options_ids.h"
#include "KVect5_window_ids.h"
#include "common/components/component_calls.h"
#include "common/components/file_pages.h"
#include "common/drawing/selection.h"
#include "drawing/document/notifications.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/base/tool_messages.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/win_app.h"
#include "platform/graphics/scale.h"
#include "platform/objects/classes.h"
#include "platform/windows/resources.h"
#include "platform/windows/style.h"
#include "platform/windows/theme.h"

namespace ids = KVect5_ids;

namespace {
// Unscaled sizes, to be passed through px() before use.
constexpr int barHeight = 28, statusHeight = 20;
}

LRESULT PageWindow::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // A reference of its own, since handling the message may close the drawing and reset the
    // member. It is null while no drawing is shown.
    const Holder<IVnxView> shown = view;
    const MSG heard{*this, message, wParam, lParam};
    if (message == WM_LBUTTONDOWN) SetFocus(*this); // a click on the page takes the focus back from the palette
    // S_OK means that the view has used up the message. With another result, the usual handling
    // follows.
    if (shown && shown->ProcessMessage(&heard) == S_OK) return 0;
    return CWnd::WindowProc(message, wParam, lParam);
}

DrawingWindow::DrawingWindow() {
    KceCreateInstance(CLSID_VnxLibraryServices, nullptr, 1, IVnxLibraryServices::iid, library.outVoid());
    // The library calls hear() with this pointer until OnDestroy() removes the listener.
    library->AddListener(hear, this, &listener);
    library->LoadPluginCategory("ToolPlugin"); // must precede the creation of the first drawing
}

bool DrawingWindow::create() {
    const RECT screen = GetWorkArea();
    // The wanted size is limited to the work area, then centred in it. On an area from 0 to 1920
    // without scaling, x is (0 + 1920 - 1200) / 2 = 360. Adding left and right also covers areas
    // that don't begin at 0.
    CREATESTRUCT wanted{.cx = std::min(px(1200), screen.width()), .cy = std::min(px(740), screen.height())};
    wanted.x = (screen.left + screen.right - wanted.cx) / 2;
    wanted.y = (screen.top + screen.bottom - wanted.cy) / 2;
    wanted.style = WS_OVERLAPPEDWINDOW;
    // Fails if OnCreate() returns -1. Keys and the main window's handle are only set up after
    // success.
    if (!Create(wanted)) return false;
    accelerators = LoadAccelerators(GetResourceModule(), ids::WindowKeys);
    pageKeys = LoadAccelerators(GetResourceModule(), ids::PageKeys);
    KmfSetMainframeHwnd(*this);
    return true;
}

// Only Escape ends editing an object. The tools for texts and tables handle all other keys.
bool DrawingWindow::leavesObject(const MSG& message) const {
    // While the page has captured the mouse, as during a drag, Escape takes the usual way. The
    // commands are null until the first drawing is shown.
    return message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE && message.hwnd == HWND(page) &&
           GetCapture() != HWND(page) && objectCommands &&
           objectCommands->number(ObjectCommands::currentTool) == ObjectCommands::editObject;
}

bool DrawingWindow::PreTranslateMessage(MSG& message) {
    if (leavesObject(message)) {
        // In a table the view gets Escape first; if it answers S_OK, it had a use for the key, and
        // the table stays in editing. Otherwise the default tool ends the editing. The key goes no
        // further in either case.
        const bool isTable = objectCommands->number(ObjectCommands::editObject) == int(EditMode::table);
        // Escape first ends editing a cell, then editing the table.
        if (!isTable || page.view->ProcessMessage(&message) != S_OK)
            objectCommands->invoke(ObjectCommands::defaultTool);
        return true;
    }
    // The page's keys come last and are not tried in an edit field, where the same keys are needed
    // for typing.
    return CFrameWnd::PreTranslateMessage(message) ||
           (GetClassName(message.hwnd) != "Edit" && TranslateAccelerator(*this, pageKeys, message));
}

const MessageMap& DrawingWindow::GetMessageMap() const {
    // Built once, on the first call. All commands of the list share one pair of handlers, which
    // tell them apart by their id.
    static const MessageMap items(CFrameWnd::GetMessageMap(), [] {
        std::vector<MessageEntry> entries;
        for (const ItemCommand& each : itemCommands())
            entries.push_back(command(each.id, &DrawingWindow::OnItem, &DrawingWindow::OnUpdateItem));
        return entries;
    }());
    // Extends the map of item commands, which itself extends that of the frame. The range for
    // arranging takes in every id from AlignLefts to SpreadDown, so no unrelated id may be placed
    // between them.
    static const MessageMap map{
        items,
        on<WM_CREATE>(&DrawingWindow::OnCreate),
        on<WM_SIZE>(&DrawingWindow::OnSize),
        on<WM_ACTIVATE>(&DrawingWindow::OnActivate),
        on<WM_PAINT>(&DrawingWindow::OnPaint),
        on<WM_NCHITTEST>(&DrawingWindow::OnNcHitTest),
        on<WM_CLOSE>(&DrawingWindow::OnClose),
        on<WM_SETFOCUS>(&DrawingWindow::OnSetFocus),
        on<WM_LBUTTONDOWN>(&DrawingWindow::OnLButtonDown),
        on<WM_DESTROY>(&DrawingWindow::OnDestroy),
        command(ids::OpenDrawing, &DrawingWindow::OnOpen),
        command(ids::SaveDrawing, &DrawingWindow::OnSave),
        command(ids::SaveDrawingAs, &DrawingWindow::OnSaveAs),
        command(ids::PrintDrawing, &DrawingWindow::OnPrint),
        command(ids::UndoStep, &DrawingWindow::OnUndo, &DrawingWindow::OnUpdateUndo),
        command(ids::RedoStep, &DrawingWindow::OnRedo, &DrawingWindow::OnUpdateRedo),
        command(ids::ZoomIn, &DrawingWindow::OnZoomIn),
        command(ids::ZoomOut, &DrawingWindow::OnZoomOut),
        command(ids::WholePage, &DrawingWindow::OnWholePage),
        command(ids::CutObjects, &DrawingWindow::OnCut, &DrawingWindow::OnUpdateCopy),
        command(ids::CopyObjects, &DrawingWindow::OnCopy, &DrawingWindow::OnUpdateCopy),
        command(ids::PasteObjects, &DrawingWindow::OnPaste, &DrawingWindow::OnUpdatePaste),
        notice(CBN_SELCHANGE, ids::PageList, &DrawingWindow::OnPage),
        command(ids::AddPage, &DrawingWindow::OnAddPage),
        command(ids::DeletePage, &DrawingWindow::OnDeletePage, &DrawingWindow::OnUpdateDeletePage),
        notice(CBN_SELCHANGE, ids::LayerList, &DrawingWindow::OnLayer),
        command(ids::AddLayer, &DrawingWindow::OnAddLayer),
        command(ids::DeleteLayer, &DrawingWindow::OnDeleteLayer, &DrawingWindow::OnUpdateDeleteLayer),
        command(ids::ShowLayer, &DrawingWindow::OnLayerSetting, &DrawingWindow::OnUpdateLayerSetting),
        command(ids::LockLayer, &DrawingWindow::OnLayerSetting, &DrawingWindow::OnUpdateLayerSetting),
        command(ids::EditSettings, &DrawingWindow::OnSettings),
        command(ids::EffectsMenu, &DrawingWindow::OnEffects),
        commands(ids::AlignLefts, ids::SpreadDown, &DrawingWindow::OnArrange, &DrawingWindow::OnUpdateArrange),
        command(ids::ShowGrid, &DrawingWindow::OnGrid, &DrawingWindow::OnUpdateGrid),
        command(ids::ShowRulers, &DrawingWindow::OnRulers, &DrawingWindow::OnUpdateRulers),
        command(ids::SnapPoints, &DrawingWindow::OnSnap, &DrawingWindow::OnUpdateSnap),
    };
    return map;
}

int DrawingWindow::OnCreate() {
    // The bar has to exist before the two lists, which are placed in it.
    bar.Create(*this, *this, ids::WindowBar);
    bar.AddImage(ids::WindowPictures);
    pages.place(bar, ids::PageList);
    layers.place(bar, ids::LayerList);
    status.Create(*this, 2);
    status.connect();
    settings = Holder<ToolSettings>::take(new ToolSettings(*this));
    top.Create(*this, 3);
    left.Create(*this, 4);
    palette.Create(*this, 6, {}, WS_CHILD | WS_VISIBLE | WS_VSCROLL);
    // A result of -1 refuses the whole window, which makes create() return false.
    return page.Create(*this, 5, {}, WS_CHILD | WS_VISIBLE | WS_HSCROLL | WS_VSCROLL) ? 0 : -1;
}

// The name of the drawing and the close button are drawn beside the buttons of the bar, since the window has no
// caption.
RECT DrawingWindow::captionPlace() const {
    // The buttons' rectangles count from the bar, which arrange() puts at px(4). If the last
    // button ends at 600, the caption begins at 4 + 600 + 8 = 612 without scaling. Painting, hit
    // testing and the layout all rely on this rectangle.
    const int last = bar.GetButtonCount() - 1;
    return {px(4) + bar.GetItemRect(last).right + px(8), 0, GetClientRect(*this).right, px(barHeight)};
}

void DrawingWindow::OnPaint() { // draws the background of the bar and the corner between the rulers
    const CPaintDC dc(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
    const RECT caption = captionPlace(), close = Style::closeButtonRect(caption);
    RECT name = {caption.left, caption.top, close.left - px(8), caption.bottom};
    SelectObject(dc, GetInterfaceFont());
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    SetBkMode(dc, TRANSPARENT);
    // A name that is too long ends in an ellipsis before the close button. DT_NOPREFIX keeps an
    // ampersand in a file name from becoming an underline.
    DrawText(dc, GetWindowText(*this), &name, DT_RIGHT | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    Style::closeButton(dc, close, {});
}

int DrawingWindow::OnNcHitTest(POINT screen) {
    POINT at = screen;
    ScreenToClient(*this, &at);
    const RECT caption = captionPlace();
    // Tested before the caption, which contains the button. With these two results the system
    // treats the areas like those of a real title bar, so the window can be dragged by the
    // drawing's name.
    if (Style::closeButtonRect(caption).contains(at)) return HTCLOSE;
    return caption.contains(at) ? int(HTCAPTION) : int(Default());
}

void DrawingWindow::arrange() {
    const RECT client = GetClientRect(*this);
    const int above = px(barHeight), bottom = client.bottom - px(statusHeight);
    // The palette's width depends on the height it gets, so it is computed first, and the rest is
    // laid out to the right of it.
    const int side = palette.widthFor(bottom - above);
    // Where the page begins. With a palette 200 wide and rulers, that is (228, 48) without
    // scaling; without rulers, (200, 28).
    const int x = side + (hasRulers ? px(28) : 0), y = above + (hasRulers ? px(20) : 0);
    MoveWindow(bar, px(4), px(3), captionPlace().left - px(4), above - px(3), true);
    MoveWindow(palette, 0, above, side, bottom - above, true);
    MoveWindow(top, x, above, client.right - x, px(20), true);
    MoveWindow(left, side, y, px(28), bottom - y, true);
    MoveWindow(page, x, y, client.right - x, bottom - y, true);
    status.place({0, bottom, client.right, client.bottom}, side);
    // No erasing, since OnPaint() fills the background itself.
    InvalidateRect(*this, nullptr, false);
}

// Dragging from the corner between the rulers moves their origin.
void DrawingWindow::OnLButtonDown(UINT, POINT at) {
    const RECT above = GetWindowRect(top), beside = GetWindowRect(left);
    // Both rulers are measured in screen coordinates, so the point is converted to match. The
    // corner has the horizontal extent of the left ruler and the vertical extent of the top one.
    ClientToScreen(*this, &at);
    if (hasRulers && RECT{beside.left, above.top, beside.right, above.bottom}.contains(at))
        viewCommands->invoke(ViewCommands::moveOrigin);
}

void DrawingWindow::OnActivate(UINT state) {
    Default(); // gives the focus back to the page
    activateView(state);
}

// Tools only work in the active view.
void DrawingWindow::activateView(UINT state) {
    // The page is a child window and gets no WM_ACTIVATE from the system, so the view is told by a
    // message made up here.
    const MSG heard{page, WM_ACTIVATE, state, 0};
    // The temporary copy keeps the view alive until it has handled the message.
    if (page.view) Holder(page.view)->ProcessMessage(&heard);
}

void DrawingWindow::OnDestroy() {
    // Comes first, as it still uses the palette, the rulers and the page; child windows are
    // destroyed only after their parent has got WM_DESTROY.
    close();
    library->RemoveListener(listener);
    settings->forget();
    status.disconnect();
    KmfSetMainframeHwnd(nullptr);
}

// ---- the drawing ----------------------------------------------------------------------------------------------------

bool DrawingWindow::open(const std::string& from) {
    Holder<IUnknown> made;
    const FilePages pagesOfOthers(from);
    // An empty path makes a new drawing.
    const HRESULT result = from.empty() ? library->CreateDocument(made.out(), nullptr, nullptr)
                                        : library->OpenDocument(from.c_str(), made.out());
    const auto opened = Holder<IVnxDocument>::query(made.get());
    // Up to here nothing of the current drawing has been touched, so it stays open if the file
    // can't be read.
    if (FAILED(result) || !opened) return false;
    show(opened);
    file = from;
    missingPages = pagesOfOthers.missing();
    // Follows the two assignments, so that the title is set with the new drawing's data in place.
    showTitle();
    return true;
}

// Starts a tool on the whole drawing, which must be open. The result is false for a text that
// isn't a class id.
bool DrawingWindow::start(const std::string& toolClass) {
    CLSID id;
    Holder<IVnxSelection> selection;
    if (FAILED(CLSIDFromString(toolClass, &id)) || FAILED(drawing->GetSelection(selection.out()))) return false;
    // Comes before the tool is created, so that everything is already selected when it starts.
    selection->SelectAll(1);
    // Compared with S_OK, so other success codes count as failure too.
    return KmfToolCreate(id, {}, drawing.get(), nullptr, 0) == S_OK;
}

void DrawingWindow::close() {
    // Lets show() and OnDestroy() call this whether or not a drawing is open.
    if (!drawing) return;
    // Ends the reports about changes, which carry a pointer to this window.
    drawing->UpdateDocument(nullptr, 0);
    palette.connect({}, LengthUnit());
    // The lambdas inside refer to this window, and others may hold the objects longer, so they are
    // told to forget it. The holders themselves stay set until show() replaces them.
    for (auto* commands : {&objectCommands, &viewCommands})
        if (*commands) (*commands)->forget();
    top.show({}, {});
    left.show({}, {});
    activateView(WA_INACTIVE); // deactivates the view, so that tools release it
    drawing->Deactivate();
    // The view goes before the drawing that it shows. Clearing the drawing last also marks the
    // window as having none.
    page.view.reset();
    undo.reset();
    unit.reset();
    drawing.reset();
}

// Taken by value, so the new document has its own reference while close() releases the old one.
void DrawingWindow::show(Holder<IVnxDocument> shown) {
    close();
    drawing = std::move(shown);
    drawing->GetUndoManager(undo.out());
    isModified = false;
    // The callback is a plain function without captures, so the window travels as an integer.
    drawing->UpdateDocument(
        [](int modified, intptr_t window) {
            auto& self = *reinterpret_cast<DrawingWindow*>(window);
            if (std::exchange(self.isModified, modified != 0) != self.isModified) self.showTitle();
        },
        intptr_t(this));
    Holder<IVnxUIManager> ofDocument, ofView;
    constexpr int objectItems = 140, viewItems = 48;
    objectCommands = Holder<HostState>::take(new HostState([this](int item) { itemChanged(item); }));
    drawing->GetUIManager(ofDocument.out());
    objectCommands->registerIn(*ofDocument, UIStates::document, objectItems, {});

    // The values are set before the tools are loaded and the default tool is started below, so
    // that these find them in place.
    for (const auto& [item, value] : initialItemData())
        objectCommands->put(item, value);
    objectCommands->put(ObjectCell::fontFace, TextPage::usualFont());
    for (const int item : initiallyOn())
        objectCommands->switchOn(item);

    // The view works in the page's window, whose WindowProc() passes it the messages.
    Holder<IVnxDocumentViews>::query(drawing.get())->CreateView(page.view.out(), page, 0);
    page.view->EnableScroll(page, SB_HORZ, page, SB_VERT);
    // Any reported item leads to both marks being read again. The lambda reaches the commands
    // through the member, which therefore has to be assigned before registerIn() lets reports
    // begin.
    viewCommands = Holder<HostState>::take(new HostState([this](int) {
        for (Ruler* ruler : {&top, &left})
            ruler->mark(viewCommands->point(ViewCommands::rulerStart), viewCommands->point(ViewCommands::rulerEnd));
    }));
    page.view->GetViewUIManager(ofView.out(), true);
    viewCommands->registerIn(*ofView, UIStates::view, viewItems, {ViewCommands::rulerStart, ViewCommands::rulerEnd});
    for (const int item : {ViewCommands::copy, ViewCommands::cut, ViewCommands::paste})
        viewCommands->hide(item); // until a tool handles the clipboard itself
    page.view->Zoom(IVnxView::wholePage, nullptr);
    lookAtClipboard();
    pages.show(drawing.get(), page.view.get());
    layers.show(drawing.get());
    drawing->Activate();
    Holder<IVnxToolHost>::query(drawing.get())->LoadProviderTools();
    showUnit();
    objectCommands->invoke(ObjectCommands::defaultTool);
    // For a window that is still hidden, OnActivate() does this once it is shown and activated.
    if (IsWindowVisible(*this)) activateView(WA_ACTIVE);
}

// Called for a new drawing and again when its unit changes, so that rulers, settings and palette
// use the same unit.
void DrawingWindow::showUnit() {
    drawing->GetUnit(unit.out());
    top.show(page.view, unit);
    left.show(page.view, unit);
    settings->setUnit(LengthUnit(unit));
    palette.connect(objectCommands, LengthUnit(unit));
}

void DrawingWindow::hear(void* context, IUnknown*, uint32_t code, void* data) {
    auto* self = static_cast<DrawingWindow*>(context);
    if (code == ToolEvent::viewIsShown)
        for (const Ruler* ruler : {&self->top, &self->left})
            InvalidateRect(*ruler);
    // The lists accept a null drawing and are then just emptied, which covers notices that arrive
    // while none is open. The unit needs a drawing, hence the extra test further down.
    if (code == CoreNotify::viewPageChange || code == CoreNotify::pagePostAdd || code == CoreNotify::pagePostDelete)
        self->pages.show(self->drawing.get(), self->page.view.get());
    // Remembers the index of the added page, which the notice carries only if it has data.
    if (code == CoreNotify::pagePostAdd && data) self->newestPage = static_cast<const CoreNotify::Page*>(data)->index;
    constexpr uint32_t ofLayers[] = {CoreNotify::activeLayerChange, CoreNotify::layerPostAdd,
                                     CoreNotify::layerPostDelete, CoreNotify::layerPostMove};
    if (std::ranges::find(ofLayers, code) != std::end(ofLayers)) self->layers.show(self->drawing.get());
    if (code == CoreNotify::unitChange && self->drawing) self->showUnit();
    if (code == ToolEvent::clipboardChanged) self->lookAtClipboard();
    // What remains is a question rather than a notice: the palette's chosen style writes its
    // answer into the caller's data.
    if (code != ToolMessage::defaultStyle || !data) return;
    self->palette.style.chosen().answer(*static_cast<DefaultStyleRequest*>(data));
}

void DrawingWindow::itemChanged(int item) {
    // The style takes the colour before the palette is told of the change, so that the palette
    // already finds the new fill.
    if (item == ObjectCommands::pickedColor) palette.style.setFill(COLORREF(objectCommands->number(item)));
    palette.itemChanged(item);
}
