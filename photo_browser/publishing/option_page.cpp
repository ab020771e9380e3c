/*
 * Shows the options of a template on a page built without a dialog resource, and scrolls them if
 * they are higher than the page. Add() creates a window and records its owner, to which
 * OnCommand() passes the notices. Labels report their widths for each indent, and the layout asks
 * for the resulting column. Scroll bar, wheel and a change of focus all lead through scrollTo() to
 * placeContent(), which moves the content as a whole.
 */
#include "photo_browser/publishing/option_page.h"

#include <algorithm>

#include "look_tokens.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace {
constexpr int firstControl = 100; // smaller ids belong to dialog buttons

DialogTemplate emptyPage() {
    DialogTemplate page;
    page.flags = DialogTemplate::Page;
    return page;
}
} // namespace

COptionPage::COptionPage(std::function<void()> changed)
    : CDialog(emptyPage())
    , changed(std::move(changed)) {}

COptionPage::~COptionPage() = default;

const MessageMap& COptionPage::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        on<WM_SIZE>(&COptionPage::OnSize),
        on<WM_VSCROLL>(&COptionPage::OnVScroll),
        on<WM_MOUSEWHEEL>(&COptionPage::OnMouseWheel),
    };
    return map;
}

// Ids follow the number of windows added so far: 100, 101 and so on. The owner is recorded after
// Create(), since the handle is the key.
void COptionPage::Add(CWnd& window, CTemplateControl& owner, DWORD style, std::string_view text, bool seen) {
    window.Create(*this, firstControl + int(owners.size()), {}, WS_CHILD | (seen ? DWORD(WS_VISIBLE) : 0) | style,
                  text);
    owners[window] = &owner;
}

void COptionPage::NeedLabelColumn(int indent, const std::string& label) {
    SIZE size;
    GetTextExtentPoint(CClientDC(nullptr), label, &size);
    int& column = labelColumns[indent];
    column = std::max(column, int(size.cx) + px(look::spaceLabelGap));
}

int COptionPage::GetLabelColumn(int indent) const {
    if (indent <= 0) return 0;
    const auto needed = labelColumns.find(indent);
    // If the indent and its gap take 68 pixels and the widest label needs 90, the column is 90.
    return std::max(unitsAcross(indent) + px(look::spaceInline), needed == labelColumns.end() ? 0 : needed->second);
}

Answer COptionPage::OnCommand(UINT id, int code, HWND control) {
    const auto owner = owners.find(control);
    if (control && control == GetFocus()) bringIntoView(control);
    if (isOpen && owner != owners.end()) owner->second->OnNotice(control, code);
    return CDialog::OnCommand(id, code, control);
}

// ---- scrolling ------------------------------------------------------------------------------------------------------

void COptionPage::OnSize(int, SIZE) {
    Default();
    placeContent();
}

void COptionPage::placeContent() {
    if (!content) return;
    // With a page of 400 and content of 1000 pixels, the range is 0 to 999 and the last position
    // 600. Content of 300 is stretched to 400, which leaves nothing to scroll.
    const int height = GetClientRect(*this).bottom, needed = std::max<int>(height, content->GetPreferredSize().cy);
    SetScrollInfo(*this, SB_VERT, {.fMask = SIF_RANGE | SIF_PAGE, .nMax = needed - 1, .nPage = height}, true);
    // Read only now, because SetScrollInfo() may have moved the position into a smaller range.
    const int above = GetScrollPos(*this, SB_VERT), beside = needed > height ? px(look::spaceInline) : 0;
    content->Move({0, -above, GetClientRect(*this).right - beside, needed - above});
}

void COptionPage::scrollTo(int position) {
    SetScrollPos(*this, SB_VERT, position, true);
    placeContent();
}

void COptionPage::OnVScroll(int code) {
    SCROLLINFO info{SIF_ALL};
    GetScrollInfo(*this, SB_VERT, &info);
    switch (code) {
    case SB_LINEUP: return scrollTo(info.nPos - px(look::spaceRow));
    case SB_LINEDOWN: return scrollTo(info.nPos + px(look::spaceRow));
    case SB_PAGEUP: return scrollTo(info.nPos - info.nPage);
    case SB_PAGEDOWN: return scrollTo(info.nPos + info.nPage);
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: return scrollTo(info.nTrackPos);
    }
}

void COptionPage::OnMouseWheel(UINT, int delta) {
    constexpr int notch = 120;
    // A full notch moves by one row. Multiplying first keeps smaller turns: a delta of 60 still
    // gives half a row.
    scrollTo(GetScrollPos(*this, SB_VERT) - delta * px(look::spaceRow) / notch);
}

void COptionPage::bringIntoView(HWND field) {
    RECT place = GetWindowRect(field);
    MapWindowPoints(nullptr, *this, reinterpret_cast<POINT*>(&place), 2);
    const int height = GetClientRect(*this).bottom, position = GetScrollPos(*this, SB_VERT);
    // A field higher than the page is aligned at its top. At position 300, a field starting at -50
    // leads to 250.
    if (place.top < 0 || place.height() > height) return scrollTo(position + place.top);
    if (place.bottom > height) scrollTo(position + place.bottom - height);
}
