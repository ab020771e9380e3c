/*
 * Lays out child controls in bands on one or more lines and lets the user drag the bands. The
 * order of the vector, the break flags and the wanted widths determine the layout; the places are
 * derived from them. Messages and drags that alter bands end in arrange, which splits them into
 * lines, computes places, positions the children and, when the total height changed, resizes the
 * bar and notifies the parent. A drag runs from pressed through moved to captureLost, with the
 * index of the dragged band as shared state.
 */
#include "platform/windows/controls/re_bar.h"

#include <algorithm>
#include <vector>

#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"

namespace {
// Distances before scaling; px converts them where they are used.
constexpr int beforeChild = 10, behindChild = 4, aroundChild = 3, withoutGripper = 4;

struct Band : REBARBANDINFO {
    // Derived by arrange in client coordinates; empty while the band is hidden.
    RECT place;
    bool hidden() const { return fStyle & RBBS_HIDDEN; }
    bool hasGripper() const { return !(fStyle & RBBS_NOGRIPPER); }
    int before() const { return px(hasGripper() ? beforeChild : withoutGripper); }
    // Unscaled, a child of at least 100 with a gripper needs 100 + 10 + 4 = 114.
    int least() const { return cxMinChild + before() + px(behindChild); }
    int height() const { return cyMinChild + 2 * px(aroundChild); }
};

class ReBar : public Control {
    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The bar is the parent of the controls in its bands, so their messages arrive here and
        // are handed on to the bar's own parent.
        if (isFromChild(message)) return SendMessage(parent(), message, wParam, lParam);
        int index = int(wParam);
        bool found = index >= 0 && index < count();
        // Converted for every message, but valid only where lParam really is a band structure;
        // other cases use it as a flag, an index or a RECT.
        auto* info = reinterpret_cast<REBARBANDINFO*>(lParam);
        switch (message) {
        case RB_INSERTBAND: insert(index, *info); return true;
        case RB_DELETEBAND:
            if (!found) return false;
            bands.erase(bands.begin() + index);
            arrange();
            return true;
        case RB_SETBANDINFO:
            if (!found) return false;
            write(bands[size_t(index)], *info);
            arrange();
            return true;
        case RB_GETBANDINFO:
            if (found) copy(bands[size_t(index)], *info, info->fMask);
            return found;
        case RB_GETRECT:
            if (found) *reinterpret_cast<RECT*>(lParam) = bands[size_t(index)].place;
            return found;
        case RB_GETBANDCOUNT: return count();
        // Hidden bands don't count, so this is 0 when none is visible.
        case RB_GETROWCOUNT: return LRESULT(lines().size());
        case RB_GETBARHEIGHT: return height;
        case RB_IDTOINDEX:
            for (int i = 0; i < count(); ++i)
                if (bands[size_t(i)].wID == UINT(wParam)) return i;
            return -1;
        case RB_SHOWBAND:
            if (!found) return false;
            bands[size_t(index)].fStyle &= ~UINT(RBBS_HIDDEN);
            if (!lParam) bands[size_t(index)].fStyle |= RBBS_HIDDEN;
            arrange();
            return true;
        case RB_MOVEBAND:
            if (!found || lParam < 0 || lParam >= count()) return false;
            move(index, int(lParam));
            arrange();
            return true;
        case WM_SETCURSOR: return showCursor() || Control::message(message, wParam, lParam);
        }
        return Control::message(message, wParam, lParam);
    }

    // ---- bands ----

    int count() const { return int(bands.size()); }

    // Works in both directions, from the caller to a band and back. Fields outside the mask keep
    // their values, and fMask itself isn't copied.
    static void copy(const REBARBANDINFO& from, REBARBANDINFO& to, UINT mask) {
        if (mask & RBBIM_STYLE) to.fStyle = from.fStyle;
        if (mask & RBBIM_CHILD) to.hwndChild = from.hwndChild;
        if (mask & RBBIM_CHILDSIZE) to.cxMinChild = from.cxMinChild, to.cyMinChild = from.cyMinChild;
        if (mask & RBBIM_SIZE) to.cx = from.cx;
        if (mask & RBBIM_ID) to.wID = from.wID;
        if (mask & RBBIM_LPARAM) to.lParam = from.lParam;
    }

    void write(Band& band, const REBARBANDINFO& given) {
        copy(given, band, given.fMask);
        // Only a newly given child needs a new parent. It is shown here even in a hidden band; the
        // arrange that follows hides it again.
        if (!(given.fMask & RBBIM_CHILD) || !band.hwndChild) return;
        SetParent(band.hwndChild, window);
        ShowWindow(band.hwndChild, SW_SHOWNA);
    }

    void insert(int index, const REBARBANDINFO& given) {
        // Any index outside the bands appends, not just -1.
        if (index < 0 || index > count()) index = count();
        Band band;
        write(band, given);
        bands.insert(bands.begin() + index, band);
        arrange();
    }

    // The target index counts after the removal: moving 0 to 2 turns A B C into B C A.
    void move(int from, int to) {
        Band band = bands[size_t(from)];
        bands.erase(bands.begin() + from);
        bands.insert(bands.begin() + to, band);
    }

    // ---- places ----

    using Line = std::vector<Band*>;

    // A band that doesn't fit beside the others begins a new line.
    std::vector<Line> lines() {
        // Holds pointers into the band vector, so the result must not be used after a band is
        // inserted or erased.
        std::vector<Line> all;
        int used = 0, room = client().width();
        for (Band& band : bands) {
            if (band.hidden()) continue;
            // Least widths decide about wrapping, not wanted ones: with room for 300 and bands of
            // at least 120, two take 240 and the third starts a line. The check for an empty list
            // comes first so that back() below is valid.
            if (all.empty() || band.fStyle & RBBS_BREAK || used + band.least() > room) {
                all.emplace_back();
                used = 0;
            }
            used += band.least();
            all.back().push_back(&band);
        }
        return all;
    }

    void arrange() {
        int y = 0, room = client().width();
        for (const Line& line : lines()) {
            int lineHeight = 0;
            for (const Band* band : line)
                lineHeight = std::max(lineHeight, band->height());
            int x = 0;
            // Bands adjoin: the loop's increment takes each left edge from the right edge of the
            // band just placed.
            std::vector<int> widths = widthsOf(line, room);
            for (size_t i = 0; i < line.size(); ++i, x = line[i - 1]->place.right)
                line[i]->place = {x, y, x + widths[i], y + lineHeight};
            y += lineHeight;
        }
        // Goes over all bands, since lines leaves out the hidden ones, whose places and children
        // need updating too.
        for (Band& band : bands)
            placeChild(band);
        repaint();
        // Without any width each band would wrap to its own line, so that height isn't adopted.
        if (y == height || !room) return;
        // Stored before resizing, so that an arrange caused by the new size finds the height
        // unchanged and stops here.
        height = y;
        SetWindowPos(window, nullptr, 0, 0, room, height, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
        NMHDR notice;
        notify(RBN_HEIGHTCHANGE, notice);
    }

    // If there isn't enough width, the last bands are reduced first. Excess width goes to the last band.
    static std::vector<int> widthsOf(const Line& line, int room) {
        std::vector<int> widths;
        for (const Band* band : line) {
            widths.push_back(std::max(band->cx, band->least()));
            room -= widths.back();
        }
        // With room for 300, two bands wanting 200 and needing 100 become 200 and 100. No band
        // goes below its least width, so a single band can still exceed the room.
        for (size_t i = line.size(); i-- > 0 && room < 0;) {
            int cut = std::min(-room, widths[i] - line[i]->least());
            widths[i] -= cut;
            room += cut;
        }
        // lines never returns an empty line, so there is a last band.
        widths.back() += std::max(room, 0);
        return widths;
    }

    static void placeChild(Band& band) {
        // An empty place also keeps the band from being painted.
        if (band.hidden()) band.place = {};
        if (!band.hwndChild) return;
        const RECT& place = band.place;
        int x = place.left + band.before(), width = place.right - px(behindChild) - x;
        // Centred in the line: a child 24 high in a line of 40 starts 8 below its top.
        int y = place.top + (place.height() - band.cyMinChild) / 2;
        if (!band.hidden())
            SetWindowPos(band.hwndChild, nullptr, x, y, width, band.cyMinChild, SWP_NOZORDER | SWP_NOACTIVATE);
        // Reads the child's own style, since IsWindowVisible would also depend on its ancestors.
        // Equality means that the child is in the wrong state.
        if (bool(GetWindowLong(band.hwndChild, GWL_STYLE) & WS_VISIBLE) == band.hidden())
            ShowWindow(band.hwndChild, band.hidden() ? SW_HIDE : SW_SHOWNA);
    }

    void resized() override { arrange(); }

    int bandAt(POINT point) const {
        for (int i = 0; i < count(); ++i)
            if (bands[size_t(i)].place.contains(point)) return i;
        return -1;
    }

    // ---- grippers ----

    int gripperAt(POINT point) const {
        int index = bandAt(point);
        if (index < 0) return -1;
        const Band& band = bands[size_t(index)];
        return band.hasGripper() && point.x < band.place.left + band.before() ? index : -1;
    }

    bool showCursor() const {
        POINT point;
        GetCursorPos(&point);
        ScreenToClient(window, &point);
        if (gripperAt(point) < 0) return false;
        SetCursor(LoadCursor(StockCursor::SizeAll));
        return true;
    }

    void pressed(POINT point, unsigned, bool) override {
        // Stays -1 when the press misses the grippers, which makes moved ignore the movement.
        dragged = gripperAt(point);
        if (dragged < 0) return;
        // Keeps the pointer at the same spot of the gripper: pressed at 105 in a band starting at
        // 100, a later 155 asks for a left edge of 150.
        grabbed = point.x - bands[size_t(dragged)].place.left;
        SetCapture(window);
    }
    void released(POINT, unsigned) override {
        // Resetting the index is left to captureLost, so losing the capture in another way ends
        // the drag too.
        if (dragged >= 0) ReleaseCapture();
    }
    void captureLost() override { dragged = -1; }

    void moved(POINT point, unsigned) override {
        if (dragged < 0) return;
        const RECT own = bands[size_t(dragged)].place;
        // Above the bar, or clearly below it, the band gets a line of its own at that end.
        if (point.y < 0 || point.y >= height + px(aroundChild)) {
            bool alone = int(std::count_if(bands.begin(), bands.end(), [&](const Band& band) {
                             return !band.hidden() && band.place.top == own.top;
                         })) == 1;
            bool atEnd = point.y < 0 ? own.top == 0 : own.bottom == height;
            // A band already alone in the outermost line would only be put back where it is.
            if (!alone || !atEnd) moveByUser(point.y < 0 ? 0 : count(), true);
            return;
        }
        // Clamped sideways, so that a pointer beyond the left or right edge still finds a band in
        // its line.
        int under = bandAt({std::clamp<int>(point.x, 0, client().right - 1), point.y});
        if (under < 0) return;
        const RECT other = bands[size_t(under)].place;
        int middle = (other.left + other.right) / 2;
        // In another line, the half of the band under the pointer decides between inserting before
        // and after it.
        if (other.top != own.top)
            moveByUser(under + (point.x > middle), false, point.x <= middle);
        else if (under > dragged && point.x > middle)
            moveByUser(under + 1, false);
        else if (under < dragged && point.x < other.left + px(beforeChild))
            moveByUser(under, false, true);
        else
            sizeNeighbour(point.x - grabbed);
    }

    // Dragging a gripper also resizes the band to the left of it.
    void sizeNeighbour(int x) {
        Band &band = bands[size_t(dragged)], *left = nullptr;
        // The last match wins, which is the nearest visible band to the left in the same line; the
        // first band of a line has none.
        for (int i = 0; i < dragged; ++i)
            if (!bands[size_t(i)].hidden() && bands[size_t(i)].place.top == band.place.top) left = &bands[size_t(i)];
        if (!left) return;
        int together = left->place.width() + band.place.width();
        // The sum of both widths is kept. With 200 and 100, both at least 80, and a left edge
        // dragged to 250, the left band gets 220 and this one 80. The inner max keeps the bounds
        // ordered when the line is too narrow.
        left->cx =
            std::clamp(x - int(left->place.left), left->least(), std::max(left->least(), together - band.least()));
        band.cx = together - left->cx;
        arrange();
    }

    // When a band leaves or enters a line, the other bands must keep their line.
    void moveByUser(int to, bool ownLine, bool atLineStart = false) {
        Band band = bands[size_t(dragged)];
        // The following band takes over the break, or the rest of the line would join the line
        // above.
        if (band.fStyle & RBBS_BREAK && dragged + 1 < count()) bands[size_t(dragged) + 1].fStyle |= RBBS_BREAK;
        band.fStyle &= ~UINT(RBBS_BREAK);
        bands.erase(bands.begin() + dragged);
        // The target was counted with the band still in place, so removing it shifts later targets
        // by one: from 1 to 3 becomes 2.
        to -= to > dragged;
        Band* next = to < count() ? &bands[size_t(to)] : nullptr;
        if (ownLine) {
            band.fStyle |= RBBS_BREAK;
            // Without this break the next band would move up beside the one now alone.
            if (next) next->fStyle |= RBBS_BREAK;
        } else if (next && next->fStyle & RBBS_BREAK && atLineStart) {
            // The inserted band takes over the line's break; otherwise it would end up at the end
            // of the previous line.
            next->fStyle &= ~UINT(RBBS_BREAK);
            band.fStyle |= RBBS_BREAK;
        }
        bands.insert(bands.begin() + to, band);
        // Follows the band, so that further movement drags the same one.
        dragged = to;
        arrange();
    }

    // ---- painting ----

    void paint(HDC dc, const RECT& area) override {
        FillSolidRect(dc, area, themeColor(Color::Face));
        for (const Band& band : bands) {
            if (band.place.empty()) continue;
            Style::edge(dc, band.place, true);
            if (!band.hasGripper()) continue;
            int x = band.place.left + px(3);
            FillSolidRect(dc, {x, band.place.top + px(4), x + px(2), band.place.bottom - px(4)},
                          themeColor(Color::ButtonHighlight));
        }
    }

    std::vector<Band> bands;
    int height = 0, dragged = -1, grabbed = 0;
};
} // namespace

void registerReBar() { registerControl<ReBar>("ReBar"); }
