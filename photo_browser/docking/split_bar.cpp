/*
 * Hosts the docked galleries as child windows and turns mouse input into changes of their
 * arrangement. The layout computes the rectangles; a change is made there first and then carried
 * over to the windows by moveGalleries(). Dragging a splitter and dragging a gallery each have an
 * optional state that is set while the drag lasts, during which the bar holds the mouse capture
 * and the focus. Loss of the capture ends either drag. When a row appears or disappears through
 * docking, closing or dragging, the placement memory is told, because its stored positions contain
 * row indices.
 */
#include "photo_browser/docking/split_bar.h"

#include <cmath>

#include "photo_browser/base/skin.h"
#include "photo_browser/docking/dock_layout_store.h"
#include "photo_browser/docking/drop_mark.h"
#include "photo_browser/docking/gallery.h"
#include "photo_browser/docking/placement_memory.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"

namespace {
constexpr int dragDistance = 5;

// The cast is valid because Insert() and Load() put nothing but CGallery objects into the layout.
CGallery& galleryOf(DockPane& pane) { return static_cast<CGallery&>(pane); }
} // namespace

// Defined here and not in the header, because the unique_ptr to DropMark needs the complete type
// to destroy it.
CGallerySplitBar::CGallerySplitBar() = default;
CGallerySplitBar::~CGallerySplitBar() = default;

bool CGallerySplitBar::Create(HWND frame, const RECT& place) {
    layout.Relayout({place.width(), place.height()});
    return CWnd::Create(frame, 0, place, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, "MasterGalleryBar");
}

const MessageMap& CGallerySplitBar::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        on<WM_PAINT>(&CGallerySplitBar::OnPaint),
        on<WM_DESTROY>(&CGallerySplitBar::OnDestroy),
        on<WM_SIZE>(&CGallerySplitBar::OnSize),
        on<WM_SETFOCUS>(&CGallerySplitBar::OnSetFocus),
        on<WM_KEYDOWN>(&CGallerySplitBar::OnKeyDown),
        on<WM_SETCURSOR>(&CGallerySplitBar::OnSetCursor),
        on<WM_LBUTTONDOWN>(&CGallerySplitBar::OnLButtonDown),
        on<WM_MOUSEMOVE>(&CGallerySplitBar::OnMouseMove),
        on<WM_LBUTTONUP>(&CGallerySplitBar::OnLButtonUp),
        on<WM_CAPTURECHANGED>(&CGallerySplitBar::OnCaptureChanged),
    };
    return map;
}

// ---- galleries ------------------------------------------------------------------------------------------------------

std::vector<CGallery*> CGallerySplitBar::GetGalleries() const {
    std::vector<CGallery*> all;
    for (DockPane* pane : layout.GetPanes())
        all.push_back(&galleryOf(*pane));
    return all;
}

// Collects the moves in one batch, so that neighbours change together and not one after another.
void CGallerySplitBar::moveGalleries() {
    HDWP moves = BeginDeferWindowPos(int(layout.GetPanes().size()));
    for (CGallery* gallery : GetGalleries()) {
        const RECT place = layout.GetPlace(*gallery);
        moves = DeferWindowPos(moves, *gallery, nullptr, place.left, place.top, place.width(), place.height(),
                               SWP_NOZORDER | SWP_NOACTIVATE);
    }
    EndDeferWindowPos(moves);
}

// The gallery must be in the layout already. It gets its parent first, since its place is relative
// to the bar, and is moved before it is shown, so that it doesn't flash up at its old place.
void CGallerySplitBar::attach(CGallery& gallery) {
    SetParent(gallery, *this);
    moveGalleries();
    ShowWindow(gallery, SW_SHOWNA);
    gallery.SetShown(true);
}

bool CGallerySplitBar::Insert(CGallery& gallery, DockPlace place, RowChange change) {
    const size_t rows = layout.GetRows().size();
    if (!layout.Insert(gallery, place)) return false;
    if (layout.GetRows().size() != rows) {
        // The stored indices must match the row that was really used, so the layout is asked for
        // it.
        const int row = layout.Find(gallery)->row;
        change == RowChange::Restored ? RecordRowRestored(row) : RecordRowAdded(row);
    }
    attach(gallery);
    return true;
}

// The place is looked up first, since the layout can't tell it after the removal.
void CGallerySplitBar::Remove(CGallery& gallery) {
    const auto place = layout.Find(gallery);
    if (!place) return;
    // ReleaseCapture() sends WM_CAPTURECHANGED at once, so galleryDrag is emptied before the
    // gallery leaves the layout and can't keep pointing to it.
    if (galleryDrag && galleryDrag->gallery == &gallery) ReleaseCapture();
    if (layout.Remove(gallery)) RecordRowRemoved(gallery.kind, place->row);
    ShowWindow(gallery, SW_HIDE);
    moveGalleries();
}

void CGallerySplitBar::FitWindow() {
    const RECT client = GetClientRect(*this);
    // A minimized window has an empty client area; the layout then keeps its lengths.
    if (client.empty()) return;
    layout.Relayout({client.width(), client.height()});
    moveGalleries();
}

void CGallerySplitBar::OnSize() { FitWindow(); }

// The bar gets the focus when a focused gallery is closed. The main frame then decides which pane gets it.
void CGallerySplitBar::OnSetFocus() {
    if (!galleryDrag && !splitterDrag) SetFocus(GetParent(*this));
}

void CGallerySplitBar::Save(const std::string& section) const {
    SaveDockLayout(layout, section, [](const DockPane& pane, const std::string& own) {
        static_cast<const CGallery&>(pane).SaveContent(own);
    });
}

void CGallerySplitBar::Load(const std::string& section, const std::function<CGallery*(GalleryKind)>& makeGallery) {
    LoadDockLayout(layout, section, [&](GalleryKind kind, const std::string& own) -> DockPane* {
        CGallery* gallery = makeGallery(kind);
        if (gallery) gallery->LoadContent(own);
        return gallery;
    });
    // Waits until the layout is complete, because attach() moves all galleries in it. Unlike
    // Insert(), this reports no rows to the placement memory.
    for (CGallery* gallery : GetGalleries())
        attach(*gallery);
}

// ---- display --------------------------------------------------------------------------------------------------------

void CGallerySplitBar::OnPaint() {
    // Needed even without a skin: it validates the area, otherwise Windows would send WM_PAINT
    // again and again.
    const CPaintDC dc(*this);
    if (GetAppSkin()) GetAppSkin()->FillBackground(dc, dc.paint.rcPaint);
}

// The galleries are destroyed with the window.
void CGallerySplitBar::OnDestroy() {
    // WM_DESTROY reaches the parent before its children, so the layout drops its pointers while
    // the galleries still exist.
    layout = {};
    Default();
}

bool CGallerySplitBar::IsOnSplitter(POINT screen) const {
    ScreenToClient(*this, &screen);
    return layout.FindSplitter(screen).has_value();
}

Answer CGallerySplitBar::OnSetCursor(HWND, int) {
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(*this, &point);
    const auto splitter = layout.FindSplitter(point);
    if (!splitter) return {};
    // Row atEnd marks a splitter that moves sideways; the others move up and down. OnMouseMove()
    // makes the same distinction.
    SetCursor(LoadCursor(splitter->row == DockPlace::atEnd ? StockCursor::SizeWE : StockCursor::SizeNS));
    return 1;
}

// ---- dragging -------------------------------------------------------------------------------------------------------

void CGallerySplitBar::OnLButtonDown(UINT, POINT point) {
    const auto splitter = layout.FindSplitter(point);
    if (!splitter) return;
    // Must be set before SetFocus(), as OnSetFocus() would otherwise pass the focus on to the main
    // frame. Its keys member is also created while the former window still has the focus.
    splitterDrag = {*splitter, point, layout.GetLengthBefore(*splitter)};
    SetCapture(*this);
    SetFocus(*this);
}

void CGallerySplitBar::BeginDrag(CGallery& gallery, POINT screen) {
    const auto place = layout.Find(gallery);
    // A lone gallery has no other place to go.
    if (!place || layout.GetPanes().size() < 2) return;
    galleryDrag = {&gallery, screen, *place};
    SetCapture(*this);
    SetFocus(*this);
}

void CGallerySplitBar::OnMouseMove(UINT, POINT point) {
    if (splitterDrag) {
        const POINT from = splitterDrag->from;
        moveSplitter(splitterDrag->splitter.row == DockPlace::atEnd ? point.x - from.x : point.y - from.y);
    } else if (galleryDrag) {
        dragGallery(point);
    }
}

// The way is the whole distance since the press, not the last step, so nothing adds up when the
// layout limits a move. From a length of 300, a way of 20 gives 320, and 0 restores 300.
void CGallerySplitBar::moveSplitter(int way) {
    layout.MoveSplitter(splitterDrag->splitter, splitterDrag->length + way);
    moveGalleries();
    UpdateWindow(*this);
}

void CGallerySplitBar::OnKeyDown(int key) {
    if (key != VK_ESCAPE) return;
    if (splitterDrag) moveSplitter(0);
    // Leads to OnCaptureChanged(), which clears the target of a dragged gallery, so that it goes
    // home.
    ReleaseCapture();
}

void CGallerySplitBar::dragGallery(POINT point) {
    GalleryDrag& drag = *galleryDrag;
    if (!drag.started) {
        POINT screen = point;
        ClientToScreen(*this, &screen);
        // At a scale of 1, a move by 3 and 4 pixels is exactly 5 and doesn't start the drag yet; 4
        // and 4 does.
        if (std::hypot(screen.x - drag.from.x, screen.y - drag.from.y) <= px(dragDistance)) return;
        drag.started = true;
        // If the gallery was alone in its row, the row is gone now. ownRow makes a return home
        // recreate it, and tells drop() that a row was removed.
        if (layout.Remove(*drag.gallery)) drag.home.position = DockPlace::ownRow;
        ShowWindow(*drag.gallery, SW_HIDE);
        moveGalleries();
    }
    const auto target = layout.FindDropTarget(point, *drag.gallery);
    drag.target = target ? std::optional(target->place) : std::nullopt;
    SetCursor(LoadCursor(target ? StockCursor::SizeAll : StockCursor::No));
    if (!target)
        mark.reset();
    else if (mark)
        mark->Move(target->rect);
    else
        mark = std::make_unique<DropMark>(*this, target->rect);
}

void CGallerySplitBar::OnLButtonUp() {
    // Comes before the release: OnCaptureChanged() would clear the target, and the gallery would
    // go home instead.
    drop();
    if (GetCapture() == HWND(*this)) ReleaseCapture();
}

// Another window has captured the mouse: return a dragged gallery to its position.
void CGallerySplitBar::OnCaptureChanged() {
    // This also runs after the bar's own ReleaseCapture(). After a normal drop galleryDrag is
    // already empty, so just a splitter drag remains to be ended.
    if (splitterDrag) returnKeys(std::exchange(splitterDrag, std::nullopt)->keys);
    if (galleryDrag) galleryDrag->target.reset();
    drop();
}

void CGallerySplitBar::drop() {
    if (!galleryDrag) return;
    // Taken out first, so that messages caused by the changes of focus below find no drag in
    // progress.
    const GalleryDrag drag = *std::exchange(galleryDrag, std::nullopt);
    mark.reset();
    const auto leaveKeys = [&] { drag.gallery->TakesKeys() ? void(SetFocus(*drag.gallery)) : returnKeys(drag.keys); };
    // A mere click on the caption: the gallery hasn't left the layout, so only the focus is
    // settled.
    if (!drag.started) return leaveKeys();
    const DockPlace place = drag.target.value_or(drag.home);
    // If there isn't enough room at the target, the gallery goes back home.
    if (!layout.Insert(*drag.gallery, place)) layout.Insert(*drag.gallery, drag.home);
    // Update the stored positions, which contain indices of rows.
    const bool moved = place != drag.home;
    // A gallery that returns home leaves the stored rows as they were. Otherwise the removal is
    // recorded before the addition, because the target was found in a layout that no longer had
    // the old row.
    if (moved && drag.home.position == DockPlace::ownRow) RecordRowRemoved(drag.gallery->kind, drag.home.row);
    if (moved && place.position == DockPlace::ownRow) RecordRowAdded(layout.Find(*drag.gallery)->row);
    attach(*drag.gallery);
    drag.gallery->SaveState();
    leaveKeys();
}

void CGallerySplitBar::returnKeys(const FormerKeys& keys) {
    if (!keys.Return()) SetFocus(GetParent(*this)); // lets the main frame choose a pane
}
