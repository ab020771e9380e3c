/*
 * Stacks the dialogs that suit the current tool in one scrollable column. When an item changes,
 * the parts first update their values and are then shown or hidden by their conditions; a change
 * of visibility leads to a new arrangement. Positions are computed without scrolling and shifted
 * by `scrolled` when the windows are moved, which also records where OnPaint draws the lines
 * between groups.
 */
#include "tools/KVect5/palette/palette.h"

#include <algorithm>

#include "look_tokens.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/scale.h"
#include "platform/windows/style.h"
#include "tools/KVect5/palette/palette_parts.h"

namespace {
constexpr int sideMargin = 4, paletteWidth = PalettePage::usualWidth + 2 * sideMargin;

// Looks at the part's own style. IsWindowVisible would also be false while a parent is hidden, and
// then the parts couldn't be measured before the main window appears.
bool isVisible(HWND part) { return GetWindowLong(part, GWL_STYLE) & WS_VISIBLE; }
} // namespace

const MessageMap& Palette::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),           on<WM_CREATE>(&Palette::OnCreate),   on<WM_SIZE>(&Palette::OnSize),
        on<WM_PAINT>(&Palette::OnPaint), on<WM_VSCROLL>(&Palette::OnVScroll), on<WM_MOUSEWHEEL>(&Palette::OnMouseWheel),
    };
    return map;
}

int Palette::OnCreate() {
    ownParts = makePaletteParts();
    for (const auto& part : ownParts)
        parts.push_back(part.get());
    // `style` is a member, not owned by `ownParts`. It is added last and so stands at the bottom.
    parts.push_back(&style);
    return std::ranges::all_of(parts, [this](PalettePage* part) { return part->Create(*this); }) ? 0 : -1;
}

void Palette::connect(const Holder<HostState>& commandsOfDocument, const LengthUnit& unit) {
    commands = commandsOfDocument;
    for (PalettePage* part : parts)
        part->connect(commands, unit);
    // The conditions need a document's commands, so without them the visible parts stay as they
    // are.
    if (commands) chooseParts();
}

void Palette::itemChanged(int item) {
    for (PalettePage* part : parts)
        part->showValue(item);
    if (commands && chooseParts()) SendMessage(GetParent(*this), WM_SIZE); // its width may have changed
}

// ---- arranging the parts --------------------------------------------------------------------------------------------

bool Palette::chooseParts() {
    bool isChanged = false;
    for (PalettePage* part : parts) {
        const bool isWanted = !part->look.isShown || part->look.isShown(*commands);
        if (isWanted == isVisible(*part)) continue;
        ShowWindow(*part, isWanted ? SW_SHOWNA : SW_HIDE);
        isChanged = true;
    }
    if (isChanged) arrange();
    return isChanged;
}

// Between two parts of a group, only one margin is kept.
std::vector<Palette::Place> Palette::places() {
    std::vector<Place> places;
    int y = 0;
    for (PalettePage* part : parts) {
        if (!isVisible(*part)) continue;
        const bool isJoined = !part->look.beginsGroup && !places.empty();
        // Takes back one margin from the end of the previous part. If that part ended at 100 and
        // the margin is 8 pixels, it is cut to 92 and this part begins there.
        if (isJoined) places.back().area.bottom = y -= px(look::spaceInline);
        const SIZE size = part->GetNaturalSize();
        // Leaves room for the line that arrange() puts directly above a group.
        y += isJoined ? 0 : px(1);
        places.push_back({part, {px(sideMargin), y, px(sideMargin) + int(size.cx), y + int(size.cy)}});
        y += size.cy;
    }
    return places;
}

int Palette::heightOf(const std::vector<Place>& places) { return places.empty() ? 0 : places.back().area.bottom; }

int Palette::widthFor(int height) {
    return px(paletteWidth) + (heightOf(places()) > height ? GetSystemMetrics(SM_CXVSCROLL) : 0);
}

void Palette::arrange() {
    const std::vector<Place> wanted = places();
    const int height = heightOf(wanted), room = GetClientRect(*this).height();
    // Makes any position from scrollTo() valid, and corrects the old one when the parts shrink or
    // the window grows. With a height of 900 and room for 600, the range is 0 to 300; if
    // everything fits, it is 0.
    scrolled = std::clamp(scrolled, 0, std::max(0, height - room));
    SetScrollInfo(*this, SB_VERT, {.fMask = SIF_ALL, .nMin = 0, .nMax = height - 1, .nPage = room, .nPos = scrolled},
                  true);
    lines.clear();
    for (const auto& [part, area] : wanted) {
        const int y = area.top - scrolled;
        if (part->look.beginsGroup) lines.push_back(y - px(1));
        MoveWindow(*part, area.left, y, area.width(), area.height(), true);
    }
    InvalidateRect(*this);
}

void Palette::scrollTo(int y) {
    scrolled = y;
    arrange();
}

void Palette::OnVScroll(int code, int position) {
    // A page is one line shorter than the window, so that a strip of the old content stays in
    // view.
    const int line = px(28), page = GetClientRect(*this).height() - line;
    switch (code) {
    case SB_LINEUP: return scrollTo(scrolled - line);
    case SB_LINEDOWN: return scrollTo(scrolled + line);
    case SB_PAGEUP: return scrollTo(scrolled - page);
    case SB_PAGEDOWN: return scrollTo(scrolled + page);
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION: return scrollTo(position);
    default: return;
    }
}

Answer Palette::OnMouseWheel(UINT, int delta) {
    constexpr int notch = 120;
    // Turning the wheel forward gives a positive delta and scrolls up. Multiplying before dividing
    // keeps partial notches: at 96 dpi, 120 moves 28 pixels and 30 moves 7.
    scrollTo(scrolled - delta * px(28) / notch);
    return 0;
}

void Palette::OnPaint() {
    const CPaintDC dc(*this);
    const RECT client = GetClientRect(*this);
    FillSolidRect(dc, dc.paint.rcPaint, GetSysColor(COLOR_BTNFACE));
    for (const int y : lines)
        Style::line(dc, {0, y, client.right, y + px(1)});
    Style::line(dc, {client.right - px(1), 0, client.right, client.bottom});
}
