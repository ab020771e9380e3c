/*
 * Shows items with pictures in a list control and keeps their data in entries, which are found
 * through the key in an item's lParam. Setup() must come first, since it decides the style, the
 * cell size and whether there is a loader. With a loader, painting an item without an image notes
 * its path, DrawAfter() requests the noted paths, and OnPreview() puts the finished image into the
 * entries and repaints. The loader owns those images, while an image given without `borrowed`
 * belongs to its entry. Clicks on check boxes and the space bar both end in toggleMark().
 */
#include "photo_browser/previews/preview_list.h"

#include <algorithm>

#include "KPX5Res_slide_show_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "imaging/effects/painting.h"
#include "imaging/effects/previews.h"
#include "interface/geometry.h"
#include "interface/lines_and_frames.h"
#include "interface/own_messages.h"
#include "photo_browser/base/application.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/gdi_objects.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/image_list.h"
#include "platform/windows/style.h"

namespace {
// checkLeft and checkTop: how far the check box extends beyond the picture's corner.
constexpr int checkSide = 14, checkLeft = 8, checkTop = 3;
constexpr int selectionWidth = 2, plateMargin = 4;
} // namespace

CPreviewList::~CPreviewList() = default;

const MessageMap& CPreviewList::GetMessageMap() const {
    // A double click is handled like a press, so the second of two quick clicks on a check box
    // toggles it again.
    static const MessageMap map{
        CCustomDrawListCtrl::GetMessageMap(),
        on<WM_LBUTTONDOWN>(&CPreviewList::OnButtonDown),
        on<WM_LBUTTONDBLCLK>(&CPreviewList::OnButtonDown),
        on<WM_RBUTTONDOWN>(&CPreviewList::OnRightButtonDown),
        on(MSG_PREVIEW_LIST, &CPreviewList::OnPreview),
        reflectedNotify(LVN_DELETEITEM, &CPreviewList::OnDeleteItem),
    };
    return map;
}

void CPreviewList::Setup(const Layout& next, KpxContext context) {
    layout = next;
    const SIZE picture{px(layout.width), px(layout.height)};
    if (context) loader = std::make_unique<CPreviewLoader>(context, *this, picture);
    // The height includes the text height, so the control reserves that space in each cell. The
    // control gets the new list before cellSize gives up the previous one.
    CImageList size = ImageList_Create(picture.cx, picture.cy + px(layout.textHeight), ILC_COLOR24, 0, 1);
    SetImageList(size, LVSIL_NORMAL);
    cellSize = std::move(size);
}

void CPreviewList::SetIconSpacing(int width, int height) { CListCtrl::SetIconSpacing(px(width), px(height)); }

// Many cameras write names in capitals, which don't fit into cells of the usual width.
void CPreviewList::FitNames(int mostWidth) {
    constexpr int usualWidth = 90, height = 85, aroundName = 12;
    const CClientDC dc(*this);
    const Selected font(dc, GetInterfaceFont());
    int widest = 0;
    for (int i = 0; i < GetItemCount(); ++i) {
        SIZE size;
        GetTextExtentPoint(dc, GetItemText(i, 0), &size);
        widest = std::max<int>(widest, size.cx);
    }
    // The measured width is in device pixels and is converted to 96 dpi, because SetIconSpacing()
    // scales it again. With px(100) = 150, a name of 180 pixels gives 120 + 12 = 132. `mostWidth`
    // must be at least usualWidth, as std::clamp requires.
    SetIconSpacing(std::clamp(widest * 100 / px(100) + aroundName, usualWidth, mostWidth), height);
}

// ---- items ----------------------------------------------------------------------------------------------------------

int CPreviewList::InsertRecord(Record record) {
    if (!record.image && record.path.empty()) return -1;
    LVITEM item;
    item.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM;
    item.iItem = GetItemCount();
    item.iImage = I_IMAGENONE;
    // Indexes shift when items are deleted, so each item carries a key that isn't used again.
    item.lParam = ++lastEntry;
    if (layout.style == Style::Framed) item.pszText = record.text;
    auto entry = std::make_unique<Entry>();
    static_cast<Record&>(*entry) = std::move(record);
    if (!entry->image) entry->borrowed = true; // the loader will provide and own the preview
    if (!entry->borrowed) {
        // The given handle must not be used afterwards: the entry keeps the result, which is freed
        // together with the entry.
        entry->image = KxlNormalizePreviewSize(entry->image, px(layout.width), px(layout.height), true);
        entry->owned.reset(entry->image);
    }
    // Stored before the item is inserted, so that the entry can already be found by its key when
    // the control asks for the item.
    entries[lastEntry] = std::move(entry);
    return CListCtrl::InsertItem(item);
}

int CPreviewList::InsertItem(const std::string& text, HIMAGE image, const std::string& path, bool borrowed, int mark,
                             void* object) {
    return InsertRecord({text, path, image, borrowed, mark, object});
}

// Without a loader, the picture is read here and belongs to the entry. With one, a known preview
// is shown at once, and any other path goes to the end of the queue, so files load in the order
// they were added until painting moves visible ones forward.
int CPreviewList::AddFile(const std::string& text, const std::string& path, int mark, void* object) {
    if (!loader) {
        const HIMAGE image =
            KBLLoadImagePreviewOffset(nullptr, path.c_str(), 0, px(layout.width), px(layout.height), nullptr);
        return InsertItem(text, image, path, false, mark, object);
    }
    const HIMAGE known = loader->Lookup(path);
    if (!known) loader->Request(path, false);
    return InsertItem(text, known, path, true, mark, object);
}

// Runs for each deleted item, also after DeleteAllItems(). Erasing the entry frees the image it
// owns, but not a borrowed one.
void CPreviewList::OnDeleteItem(NMLISTVIEW& notice) { entries.erase(notice.lParam); }

// Returns null for an index out of range, so the public getters accept any index, such as the -1
// of an empty selection.
CPreviewList::Entry* CPreviewList::entryAt(int index) const {
    if (index < 0 || index >= GetItemCount()) return nullptr;
    const auto found = entries.find(GetItemData(index));
    return found == entries.end() ? nullptr : found->second.get();
}

const CPreviewList::Record* CPreviewList::GetItemRecord(int index) const { return entryAt(index); }

void* CPreviewList::GetItemObject(int index) const {
    const Entry* entry = entryAt(index);
    return entry ? entry->object : nullptr;
}

// ---- check boxes ----------------------------------------------------------------------------------------------------

int CPreviewList::CountMarked() const {
    return int(std::ranges::count_if(entries, [](const auto& entry) { return entry.second->mark != 0; }));
}

int CPreviewList::GetItemMark(int index) const {
    const Entry* entry = entryAt(index);
    return entry ? entry->mark : 0;
}

void CPreviewList::SetItemMark(int index, int mark) {
    if (Entry* entry = entryAt(index)) {
        entry->mark = mark;
        redraw(index);
    }
}

// All selected items get the new state of the clicked one.
void CPreviewList::toggleMark(int index) {
    // Any mark other than 0 counts as checked, so a mark of 5 becomes 0 and a 0 becomes 1.
    const int mark = !GetItemMark(index);
    // A clicked item outside the selection becomes the only selected one, so the items selected
    // before keep their marks.
    if (!GetItemState(index, LVIS_SELECTED)) {
        SetItemState(-1, 0, LVIS_SELECTED);
        SetItemState(index, LVIS_SELECTED, LVIS_SELECTED);
    }
    SetItemState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    const HWND parent = GetParent(*this);
    const std::vector<int> selected = GetSelectedItems();
    // If 0, 1 and 3 are selected and 3 is clicked, the parent gets 0:0, 1:0, 3:0 and then 3:1
    // (index:lParam). Marks are set one by one between the messages, so all of them are up to date
    // only when the message with lParam 1 arrives.
    for (const int item : selected) {
        SetItemMark(item, mark);
        if (selected.size() > 1) SendMessage(parent, MSG_PREVIEW_LIST, WPARAM(item), 0);
    }
    SendMessage(parent, MSG_PREVIEW_LIST, WPARAM(index), 1);
}

Answer CPreviewList::OnButtonDown(UINT, POINT point) {
    // Without check boxes the count is 0, which skips the search.
    const int count = layout.checkBoxes ? GetItemCount() : 0;
    for (int index = int(SendMessage(*this, LVM_GETTOPINDEX)); index < count; ++index) {
        if (GetItemRect(index).top > point.y) break;
        if (!checkBoxOf(index).contains(point)) continue;
        // The control doesn't see a press that is handled here, so the focus must be set by hand.
        // Passing the press on would also let the control change the selection that toggleMark()
        // relies on.
        SetFocus(*this);
        toggleMark(index);
        return 0;
    }
    if (!wouldOnlyDeselect(point)) return {};
    SetFocus(*this);
    return 0;
}

Answer CPreviewList::OnRightButtonDown(UINT, POINT point) {
    if (wouldOnlyDeselect(point)) return 0;
    return {};
}

bool CPreviewList::isSingle() const { return GetWindowLong(*this, GWL_STYLE) & LVS_SINGLESEL; }

// Dialogs need the item that is chosen in a list with single selection, so a press beside the items keeps it.
bool CPreviewList::wouldOnlyDeselect(POINT point) const {
    LVHITTESTINFO hit{point};
    return isSingle() && HitTest(hit) < 0;
}

// Returning true consumes the key. Space without a focused item, or in a list without check boxes,
// goes on to the base class.
bool CPreviewList::PreTranslateMessage(MSG& message) {
    if (message.hwnd == HWND(*this) && message.message == WM_KEYDOWN) {
        const int focused = GetNextItem(-1, LVNI_FOCUSED);
        if (message.wParam == 'A' && GetKeyState(VK_CONTROL) < 0) {
            SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
            return true;
        }
        // Escape clears a multiple selection. In lists with single selection it closes the dialog, as in other
        // controls.
        if (message.wParam == VK_ESCAPE && !isSingle() && GetSelectedCount() > 0) {
            SetItemState(-1, 0, LVIS_SELECTED);
            return true;
        }
        if (message.wParam == VK_SPACE && layout.checkBoxes && focused >= 0) {
            toggleMark(focused);
            return true;
        }
    }
    return CCustomDrawListCtrl::PreTranslateMessage(message);
}

// ---- previews -------------------------------------------------------------------------------------------------------

void CPreviewList::StartLoading() {
    if (loader) loader->SetRunning(true);
}

void CPreviewList::StopLoading() {
    if (loader) loader->SetRunning(false);
}

// The loader sends the address of its own string, which is valid only during this call. The list
// uses the same message number towards its parent, but with an index in wParam.
void CPreviewList::OnPreview(WPARAM parameter) {
    const std::string& path = *reinterpret_cast<const std::string*>(parameter);
    // Several items can have the same path and then share one image. After a failure Lookup()
    // returns 0, and the repaint shows the text for a missing preview.
    for (const auto& [key, entry] : entries)
        if (entry->borrowed && entry->path == path) entry->image = loader->Lookup(path);
    InvalidateRect(*this, nullptr, false);
}

// ---- drawing --------------------------------------------------------------------------------------------------------

RECT CPreviewList::frameOf(int index) const {
    const int width = px(layout.width), height = px(layout.height);
    if (layout.style == Style::Tiles) {
        const RECT cell = GetItemRect(index);
        // Centred in the cell: with a cell from 0 to 100 and a picture width of 60, the frame
        // spans 20 to 80.
        const int left = cell.left + (cell.width() - width) / 2, top = cell.top + px(2 * plateMargin);
        return {left, top, left + width, top + height};
    }
    const RECT icon = GetItemRect(index, LVIR_ICON);
    // Aligned to the bottom of the icon area, directly above the text that the control draws.
    return {icon.left, icon.bottom - height, icon.left + width, icon.bottom};
}

RECT CPreviewList::checkBoxOf(int index) const {
    const RECT frame = frameOf(index);
    // At 96 dpi, a frame with its corner at (15, 5) gets a box from (7, 2) to (21, 16). Drawing
    // and clicking both use this rectangle, so they can't drift apart.
    const int left = frame.left - px(checkLeft), top = frame.top - px(checkTop);
    return {left, top, left + px(checkSide), top + px(checkSide)};
}

// Tells the control whether to add the text itself: that is needed only for framed items with a
// text, since a tile has its text on the plate. The check mark comes last because it overlaps the
// picture's corner.
CCustomDrawListCtrl::Drawn CPreviewList::DrawItem(HDC dc, const Item& item) {
    const Entry* entry = entryAt(item.index);
    if (!entry) return Drawn::ByList;
    const RECT frame = frameOf(item.index);
    if (layout.style == Style::Tiles) {
        drawPlate(dc, item, frame);
    } else if (item.state & CDIS_SELECTED) {
        const COLORREF color = themeColor(GetFocus() == HWND(*this) ? Color::Highlight : Color::SelectionQuiet);
        // Each pass draws a frame one pixel further out, so the selection surrounds the picture
        // without covering it.
        for (int i = 1; i <= px(selectionWidth); ++i)
            ::Style::frame(dc, grown(frame, i), color);
    }
    drawPicture(dc, *entry, frame);
    if (layout.checkBoxes) {
        const RECT box = checkBoxOf(item.index);
        ::Style::checkMark(dc, box.left, box.top, entry->mark ? MarkState::On : MarkState::Off, {});
    }
    return layout.style == Style::Tiles || entry->text.empty() ? Drawn::Itself : Drawn::ByList;
}

void CPreviewList::drawPicture(HDC dc, const Entry& entry, const RECT& frame) {
    if (entry.image) {
        RECT place = frame;
        FitSizeInRect(place, KBLWidth(entry.image), KBLHeight(entry.image));
        KBLBitBlt(dc, place.left, place.top, place.right, place.bottom, entry.image, frame.left, frame.top, frame.right,
                  frame.bottom, 2, SRCCOPY, 0);
        return;
    }
    // Without a loader nothing will arrive later, so a missing image counts as failed. Paths are
    // therefore noted only if there is a loader, which DrawAfter() relies on.
    const bool failed = !loader || loader->HasFailed(entry.path);
    if (!failed) missing.push_back(entry.path);
    ::Style::text(dc, frame, GetAppText(failed ? KPX5Res_ids::NoPreview : KPX5Res_ids::LoadingFile),
                  GetSysColor(COLOR_GRAYTEXT), DT_CENTER);
}

void CPreviewList::drawPlate(HDC dc, const Item& item, const RECT& frame) {
    const bool selected = item.state & CDIS_SELECTED;
    // Each side shrinks by half the margin, so plates of adjoining cells are a whole margin apart.
    const RECT plate = grown(GetItemRect(item.index), -px(plateMargin) / 2);
    FillSolidRect(dc, plate, GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_BTNFACE));

    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : COLOR_WINDOWTEXT));
    RECT text{plate.left + px(plateMargin), frame.bottom + px(plateMargin), plate.right - px(plateMargin),
              plate.bottom - px(plateMargin)};
    RECT needed = text;
    // DrawItem() has already returned if there is no entry, so the pointer isn't null here.
    const std::string& words = entryAt(item.index)->text;
    DrawText(dc, words, &needed, DT_CALCRECT | DT_WORDBREAK | DT_CENTER | DT_NOPREFIX);
    // Centres the text vertically: 60 available and 20 needed moves it down by 20. A text that is
    // too high starts at the top, so its beginning stays visible.
    text.top += std::max<int>((text.height() - needed.height()) / 2, 0);
    DrawText(dc, words, &text, DT_WORDBREAK | DT_CENTER | DT_NOPREFIX);
}

// Requests the missing previews of visible items. Each request goes to the front of the queue, so they are made in
// reverse order.
void CPreviewList::DrawAfter(HDC) {
    std::vector<std::string> wanted;
    // Empties the member before any request is made, so the next painting starts with a fresh
    // collection. If a, b and c are noted, the requests c, b, a leave them queued as a, b, c.
    wanted.swap(missing);
    for (auto path = wanted.rbegin(); path != wanted.rend(); ++path)
        loader->GetOrRequest(*path);
}
