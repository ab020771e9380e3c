/*
 * Reads a drawing in the background, shows it through the drawing library's document and view, and
 * hands window messages on to that view. A file passes from OpenFile() through the loading slot to
 * onRead() and attach(); pages that were just made go straight from OpenDocument() to attach().
 * Editing is a separate layer that exists only after EnableEditing(), and mouse and keys reach the
 * library only while pageTool is the active tool. Every opening starts with CloseDocument(), which
 * takes the layers down in reverse order.
 */
#include "photo_browser/editor_views/page_view.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "KPX5Res_editor_views_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "browser_core/load_progress.h"
#include "common/drawing/mapper.h"
#include "drawing/services/tool_events.h"
#include "drawing_tools/base/tool_commands.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/missing_parts.h"
#include "photo_browser/viewer/picture_painting.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/wait_cursor.h"
#include "platform/geometry/plane.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// Tools of the editor that belong to the drawing library.
struct PageTool {
    // The number is the editor's id of the tool; the item is the library's command that starts it
    // and the value it reports as its current tool.
    int number, item;
};
// Searched by number in SetTool() and by item in GetCurrentTool(), so neither column may contain
// duplicates.
constexpr PageTool pageTools[] = {
    {SelectionTool, ObjectCommands::defaultTool},
    {EditTextsTool, ObjectCommands::editObject},
    {PicturePlaceTool, ObjectCommands::placePicture},
    {TextPlaceTool, ObjectCommands::drawText},
};
bool hasPageTools() {
    // Looked up once per run of the program; a later installation is noticed only after a restart.
    static const bool found = IsInstalled("KTools5");
    return found;
}
bool isPageTool(int number) { return std::ranges::find(pageTools, number, &PageTool::number) != std::end(pageTools); }

constexpr uintptr_t readingTimer = 1;
constexpr UINT readingStep = 100; // also the delay before the first message, so that small files don't flicker
} // namespace

CKpxEditorViewVect::CKpxEditorViewVect()
    : CKpxEditorView(commandTable()) {
    reading.Attach(GetApplicationState().cache, [this](CViewerLoadSlot&) { onRead(); });
}

CKpxEditorViewVect::~CKpxEditorViewVect() {
    // The view was created for this window, so it is released while the window still exists.
    CloseDocument();
    DestroyWindow(*this);
}

// ---- opening --------------------------------------------------------------------------------------------------------

bool CKpxEditorViewVect::OpenFile(const std::string& path) {
    if (!CKpxEditorView::OpenFile(path)) return false;
    CloseDocument();
    for (const int bar : {SB_HORZ, SB_VERT})
        ShowScrollBar(*this, bar, false); // until the pages are shown
    // Must follow CloseDocument(), which kills this timer.
    SetTimer(*this, readingTimer, readingStep);
    if (reading.Load(path, {})) return true;
    TellNotOpened(*this, path);
    return false;
}

// Runs when reading has ended, successfully or not. Without a usable object the view stays empty,
// but the host is still told.
void CKpxEditorViewVect::onRead() {
    KillTimer(*this, readingTimer);
    // Keeps the object itself, because attach() begins with CloseDocument(), which releases the
    // slot it came from.
    const Holder<IUnknown> pages(reading.GetLoaded().object);
    // If the host window already has the focus, no new focus message will come, so the document is
    // activated here.
    if (pages && attach(pages.get()) && host && GetFocus() == host->HostWindow()) OnEditorSetFocus();
    if (host) host->OnFileRead();
}

void CKpxEditorViewVect::OnTimer(uintptr_t id) {
    // KillTimer() leaves a WM_TIMER that is already queued, so IsReading() stops a late one from
    // writing over the window's text. A negative progress, such as -1, is shown as 0.
    if (id == readingTimer && IsReading())
        Say(formatText(GetAppText(ids::LoadingPages), {std::max(KpxGetLoadProgress(reading.GetPath()), 0)}));
}

// The window's text serves as storage: OnPaint() draws it while there is no view. The comparison
// avoids a repaint at each tick of the timer when the progress hasn't changed.
void CKpxEditorViewVect::Say(const std::string& text) {
    if (GetWindowText(*this) == text) return;
    SetWindowText(*this, text);
    InvalidateRect(*this, nullptr, false);
}

bool CKpxEditorViewVect::OpenDocument(IUnknown* pages, bool isSaved) {
    const CWaitCursor wait;
    if (!attach(pages)) return false;
    EnableEditing();
    // Comes after EnableEditing(), which registers the callback that passes the modified state to
    // the host.
    document->SetModified(!isSaved);
    return true;
}

// Closes the old document before testing the new object, so a failure leaves the view empty
// instead of showing the old pages.
bool CKpxEditorViewVect::attach(IUnknown* object) {
    CloseDocument();
    document = Holder<IVnxDocument>::query(object);
    const auto views = Holder<IVnxDocumentViews>::query(object);
    constexpr int kind = 3;
    // The chain stops at the first failure, so a view is created only once the document has
    // accepted this thread as its owner.
    if (!document || !views || FAILED(document->SetOwnerThread()) ||
        FAILED(views->CreateView(view.out(), *this, kind))) {
        // IsEmpty() looks at the document alone, so it mustn't stay behind without a view.
        document.reset();
        return false;
    }
    const RECT client = GetClientRect(*this);
    uint32_t state = 0;
    view->Command(IVnxView::beginUpdate, nullptr);
    view->SetClient(&client);
    view->SetRedrawQuality(DrawDevice::smooth);
    view->GetDrawState(&state);
    // Clears only these bits; the other drawing options stay as the view had them.
    view->SetDrawState(state & ~uint32_t(showDots | showLines | showGuidelines | showMasterGuidelines | showToolMarks));
    view->SetCurrentPage(1);
    view->EnableScroll(*this, SB_HORZ, *this, SB_VERT);
    // Needs the client rectangle set above. Goes through zoom() so that fittedScale is recorded,
    // too.
    zoom(IVnxView::wholePage);
    view->Command(IVnxView::endUpdate, nullptr);
    showPageNumber();
    return true;
}

void CKpxEditorViewVect::EnableEditing() {
    if (editing || !view) return;
    const CWaitCursor wait;
    editing = std::make_unique<PageEditing>(document, view, [this](int item) {
        if (host) host->OnPageValue(item);
    });
    // The callback is a plain function that can't capture, so this object travels as an integer.
    // CloseDocument() has to unregister it before the pointer becomes invalid.
    document->UpdateDocument(
        [](int isModified, intptr_t self) {
            const auto* const shown = reinterpret_cast<const CKpxEditorViewVect*>(self);
            if (shown->host) shown->host->SetModified(isModified != 0);
        },
        intptr_t(this));
    // Sets the state at the start; OnFrameActive() passes on later changes.
    editing->Activate(GetForegroundWindow() == GetTopLevel(*this));
    // Starts as true if the tools are installed. Otherwise the first call finds false, sets true
    // and shows the message, and later calls find true, so it appears at most once per run.
    static bool isTold = hasPageTools();
    if (!std::exchange(isTold, true)) AppMessageBoxId(*this, ids::PageToolsMissing);
}

void CKpxEditorViewVect::CloseDocument() {
    // Comes before the test for a document, since a file may still be being read when there is
    // none yet.
    reading.Release();
    if (*this) {
        KillTimer(*this, readingTimer);
        Say({});
    }
    if (!document) return;
    if (GetCapture() == HWND(*this)) ReleaseCapture();
    document->UpdateDocument(nullptr, 0);
    // Editing was built on the document and the view, so it goes first.
    editing.reset();
    view.reset();
    document.reset();
    if (*this) InvalidateRect(*this, nullptr, false);
}

// ---- pages ----------------------------------------------------------------------------------------------------------

int CKpxEditorViewVect::GetPageCount() const { return document ? std::max(document->GetPageCount(), 1) : 1; }

int CKpxEditorViewVect::GetCurrentPage() const {
    int page = 1;
    return view && SUCCEEDED(view->GetCurrentPage(&page)) ? page : 1;
}

void CKpxEditorViewVect::SetCurrentPage(int page) {
    if (!view) return;
    if (editing && page != GetCurrentPage()) deselect(); // commands and keys mustn't change objects on a hidden page
    view->SetCurrentPage(page);
    // Reads the number back from the view, so the status shows the page the view is really on.
    showPageNumber();
}

void CKpxEditorViewVect::showPageNumber() const {
    if (!host) return;
    const int count = GetPageCount();
    // Page 3 of 12 passes {3, 12}; a single page clears the text.
    host->SetStatusText(1, count > 1 ? formatText(GetAppText(ids::PageOfPages), {GetCurrentPage(), count}) : "");
}

// ---- tools ----------------------------------------------------------------------------------------------------------

bool CKpxEditorViewVect::IsInteractive() const { return editing && tool == &pageTool; }

bool CKpxEditorViewVect::IsToolAvailable(int number) const {
    return number == ZoomTool || number == HandTool || (editing && isPageTool(number) && hasPageTools());
}

CEditorTool* CKpxEditorViewVect::GetTool(int number) {
    if (number == ZoomTool) return &zoomTool;
    if (number == HandTool) return &handTool;
    // All tools of the library share one object. Comparing with it tells that the library is
    // active, but not which of its tools; GetCurrentTool() asks the library for that.
    return IsToolAvailable(number) ? &pageTool : nullptr;
}

// The tool for pictures first asks for a file. If the user cancels, it doesn't become active.
bool CKpxEditorViewVect::SetTool(int number) {
    // Also entered when leaving the library's tools: changing from TextPlaceTool to ZoomTool finds
    // no entry, so the library goes back to its default tool before the editor changes its own.
    if (editing && (isPageTool(number) || IsInteractive())) {
        const auto* const wanted = std::ranges::find(pageTools, number, &PageTool::number);
        // Lives until the end of the block, so it covers the file dialog that invoke() opens.
        std::optional<ModalScope> dialog;
        if (number == PicturePlaceTool && host) dialog.emplace(host->HostWindow());
        editing->OfDocument().invoke(wanted == std::end(pageTools) ? int(ObjectCommands::defaultTool) : wanted->item);
    }
    return CKpxEditorView::SetTool(number);
}

// The drawing library also changes tools by itself: after a text frame is drawn, its text is edited.
int CKpxEditorViewVect::GetCurrentTool() const {
    if (!IsInteractive()) return CKpxEditorView::GetCurrentTool();
    const int item = editing->OfDocument().number(ObjectCommands::currentTool);
    const auto* const found = std::ranges::find(pageTools, item, &PageTool::item);
    return found == std::end(pageTools) ? int(SelectionTool) : found->number;
}

// True for every library tool except selection, so also while a picture or a text frame is being
// placed.
bool CKpxEditorViewVect::IsEditingText() const { return IsInteractive() && GetCurrentTool() != SelectionTool; }

// Keys that edit texts or objects aren't shortcuts: letters, arrows, Enter and Delete. The tool that selects objects
// doesn't use Enter and the number pad.
bool CKpxEditorViewVect::KeepsKey(int key, bool isPlain) const {
    if (!IsInteractive()) return false;
    switch (key) {
    case VK_TAB: return GetCurrentTool() == EditTextsTool;
    case VK_RETURN:
    case VK_ADD:
    case VK_SUBTRACT:
    case VK_NUMPAD0: return isPlain && GetCurrentTool() != SelectionTool;
    // Kept whatever isPlain says. GetKeyState() is negative while the key is down.
    case VK_DELETE: return GetKeyState(VK_SHIFT) >= 0; // with Shift, it cuts
    default: return isPlain && !(key >= VK_F1 && key <= VK_F12);
    }
}

// ---- zooming and scrolling ------------------------------------------------------------------------------------------

namespace {
// In pixels for a distance that is long enough to show small differences of the scale.
int scaleOf(IVnxView& view) {
    // With a distance of 1000, scales of 0.05 and 0.0501 would both give 50; with this one they
    // give about 838861 and 840539. It is mapped as a vector, so scrolling has no influence.
    POINT distance{1 << 24, 0};
    Holder<IVnxMapper> mapper;
    if (SUCCEEDED(view.GetDefaultMapper(mapper.out())))
        mapper->TransformPoints(&distance, &distance, 1, {IVnxMapper::vectors});
    return distance.x;
}

POINT inDocument(IVnxView& view, POINT point) {
    Holder<IVnxMapper> mapper;
    if (SUCCEEDED(view.GetDefaultMapper(mapper.out())))
        mapper->TransformPoints(&point, &point, 1, {IVnxMapper::toDocument});
    return point;
}
} // namespace

void CKpxEditorViewVect::zoom(IVnxView::ZoomMode mode, void* data) {
    if (!view) return;
    view->Zoom(mode, data);
    // Other modes leave the old value, so the scale usually differs from it after them and WM_SIZE
    // no longer refits the page.
    if (mode == IVnxView::wholePage) fittedScale = scaleOf(*view);
    if (host) host->SetZoomValue(-1);
}

void CKpxEditorViewVect::ZoomIn(const POINT* point) {
    // Also taken without a view; zoom() then does nothing.
    if (!view || !point) return zoom(IVnxView::zoomIn);
    POINT at = inDocument(*view, *point);
    zoom(IVnxView::zoomInAt, &at);
}

void CKpxEditorViewVect::ZoomOut(const POINT* point) {
    if (!view || !point) return zoom(IVnxView::zoomOut);
    POINT at = inDocument(*view, *point);
    zoom(IVnxView::zoomOutAt, &at);
}

void CKpxEditorViewVect::ZoomToRect(const RECT& rect) {
    if (!view) return;
    const POINT from = inDocument(*view, {rect.left, rect.top}), to = inDocument(*view, {rect.right, rect.bottom});
    // The corners may come in any order. A click without dragging gives an empty box and doesn't
    // zoom.
    RECT part = boxBetween(from, to);
    if (!part.empty()) zoom(IVnxView::zoomToRectangle, &part);
}

void CKpxEditorViewVect::ToggleFitToWindow() { zoom(IVnxView::wholePage); }

void CKpxEditorViewVect::ScrollBy(POINT distance) {
    const SIZE pixels{distance.x, distance.y};
    if (view) view->ScrollBy(&pixels, 0);
}
void CKpxEditorViewVect::EndScroll() {
    if (view) view->ScrollEnd();
}

// ---- the window -----------------------------------------------------------------------------------------------------

const MessageMap& CKpxEditorViewVect::GetMessageMap() const {
    static const MessageMap map{
        CKpxEditorView::GetMessageMap(),
        on<WM_PAINT>(&CKpxEditorViewVect::OnPaint),
        on<WM_TIMER>(&CKpxEditorViewVect::OnTimer),
        on<MSG_FRAME_ACTIVE>(&CKpxEditorViewVect::OnFrameActive),
    };
    return map;
}

// Size, timer and scrolling concern read-only pages, too. Keys, mouse and pointer go to the view
// only while a library tool is active; otherwise the base class gets them.
bool CKpxEditorViewVect::isForPages(UINT message) const {
    switch (message) {
    case WM_SIZE:
    case WM_TIMER:
    case WM_HSCROLL:
    case WM_VSCROLL: return true;
    case WM_SETCURSOR: return IsInteractive();
    default:
        return IsInteractive() && ((message >= WM_KEYFIRST && message <= WM_KEYLAST) ||
                                   (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST));
    }
}

bool CKpxEditorViewVect::hasOpenWork() const {
    const auto tools = Holder<IVnxToolHost>::query(document.get());
    // WindowProc() uses the host unchecked after a true result, so the test for it must stay here.
    return host && tools && tools->SendEvent(nullptr, ToolEvent::isWorkOpen, nullptr) == S_OK;
}

// Holds the view, since its tools may close the document.
LRESULT CKpxEditorViewVect::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const Holder<IVnxView> shown = view;
    if (!shown || !isForPages(message)) return CKpxEditorView::WindowProc(message, wParam, lParam);
    const bool isKey = message >= WM_KEYFIRST && message <= WM_KEYLAST;
    if (message == WM_LBUTTONDOWN || message == WM_RBUTTONDOWN) SetFocus(GetParent(*this));
    // The editor then ends full screen. Decided before the page's tools get the key; otherwise, one Escape would
    // deselect and end full screen, too.
    const bool isForEditor = message == WM_KEYDOWN && wParam == VK_ESCAPE && host && host->IsFullScreen() &&
                             GetCurrentTool() == SelectionTool && !hasSelection() && GetCapture() != *this;
    // Set for every other key message, even if the view ignores it, since keys never go on to the
    // base class below.
    if (isKey) keyConsumed = !isForEditor;
    const MSG whole{*this, message, wParam, lParam};
    if (message == WM_KEYDOWN && wParam == VK_ESCAPE && GetCurrentTool() == EditTextsTool && host) {
        // Editing exists here, because isForPages() lets keys through only while IsInteractive()
        // holds.
        const bool isTable = editing->OfDocument().number(ObjectCommands::editObject) == int(EditMode::table);
        if (!isTable || shown->ProcessMessage(&whole) != S_OK) // the first Escape leaves the cell, then the table
            host->SelectTool(SelectionTool);
        return 0;
    }
    // This call may close the document, so code below must use the held view or test the members
    // again.
    const bool isTaken = shown->ProcessMessage(&whole) == S_OK;
    // The view already knows the new size, but its scale is still the old one. If that equals the
    // fitted scale, the page is fitted again; after zooming to another scale it is left alone.
    if (message == WM_SIZE && scaleOf(*shown) == fittedScale) zoom(IVnxView::wholePage);
    // The document itself reports the change only when the text is finished.
    if (isKey && hasOpenWork()) host->SetModified(true);
    // For WM_SETCURSOR, true keeps Windows from setting another pointer; the other messages return
    // 0.
    if (isTaken || isKey) return message == WM_SETCURSOR;
    return CKpxEditorView::WindowProc(message, wParam, lParam);
}

void CKpxEditorViewVect::OnPaint() {
    if (!view) {
        // Created before the host is tested, since BeginPaint() validates the window; otherwise
        // WM_PAINT would keep coming.
        const CPaintDC dc(*this);
        if (!host) return;
        const COLORREF ground = host->GetAppContext().GetEditorBkColor();
        FillSolidRect(dc, dc.paint.rcPaint, ground);
        DrawMessage(dc, GetClientRect(*this), GetWindowText(*this), NoticeColor(ground));
        return;
    }
    const MSG whole{*this, WM_PAINT, 0, 0};
    view->ProcessMessage(&whole);
    // The editor's own tools draw over the finished page. This takes a client DC, as the view has
    // already handled WM_PAINT.
    if (tool && !IsInteractive()) tool->Paint(CClientDC(*this));
}

void CKpxEditorViewVect::OnFrameActive(WPARAM isActive) {
    if (editing) editing->Activate(isActive != 0);
}

void CKpxEditorViewVect::OnEditorSetFocus() {
    if (document) document->Activate();
}
