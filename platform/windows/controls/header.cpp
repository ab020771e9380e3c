#include "platform/windows/controls/header.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

#include "platform/graphics/gdi.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/controls/control.h"
#include "platform/windows/controls/control_classes.h"
#include "platform/windows/controls/custom_draw.h"
#include "platform/windows/image_list.h"
#include "platform/windows/menu.h"

namespace {
constexpr int besideContent = 6, nearDivider = 4;

class HeaderControl : public Control {
    // ---- items ----

    LRESULT message(UINT message, WPARAM wParam, LPARAM lParam) override {
        int index = int(wParam);
        bool found = index >= 0 && index < count();
        switch (message) {
        case HDM_GETITEMCOUNT: return count();
        case HDM_INSERTITEM: return insert(index, *reinterpret_cast<const HDITEM*>(lParam));
        case HDM_DELETEITEM:
            if (found) remove(index);
            return found;
        case HDM_GETITEM:
            if (found) read(index, *reinterpret_cast<HDITEM*>(lParam));
            return found;
        case HDM_SETITEM:
            if (found) write(index, *reinterpret_cast<const HDITEM*>(lParam));
            return found;
        case HDM_HITTEST: return hitTest(*reinterpret_cast<HDHITTESTINFO*>(lParam));
        case HDM_GETITEMRECT:
            if (found) *reinterpret_cast<RECT*>(lParam) = rectOf(index);
            return found;
        case HDM_SETIMAGELIST: repaint(); return LRESULT(std::exchange(images, HIMAGELIST(lParam)));
        case HDM_GETIMAGELIST: return LRESULT(images);
        case HDM_ORDERTOINDEX: return found ? order[size_t(index)] : index;
        case HDM_GETORDERARRAY:
            std::copy_n(order.begin(), std::min(index, count()), reinterpret_cast<int*>(lParam));
            return index == count();
        case HDM_SETORDERARRAY: return setOrder(index, reinterpret_cast<const int*>(lParam));
        case HDM_SETHOTDIVIDER: return setHotDivider(wParam, lParam);
        case WM_SETCURSOR: return showCursor() || Control::message(message, wParam, lParam);
        }
        return Control::message(message, wParam, lParam);
    }

    int count() const { return int(items.size()); }
    int placeOf(int index) const { return int(std::find(order.begin(), order.end(), index) - order.begin()); }

    static void copy(const HDITEM& from, HDITEM& to, UINT mask) {
        if (mask & HDI_WIDTH) to.cxy = from.cxy;
        if (mask & HDI_TEXT) to.pszText = from.pszText;
        if (mask & HDI_FORMAT) to.fmt = from.fmt;
        if (mask & HDI_LPARAM) to.lParam = from.lParam;
        if (mask & HDI_BITMAP) to.hbm = from.hbm;
        if (mask & HDI_IMAGE) to.iImage = from.iImage;
    }

    int insert(int index, const HDITEM& given) {
        if (index < 0) return -1;
        index = std::min(index, count());
        HDITEM item;
        copy(given, item, given.mask);
        items.insert(items.begin() + index, std::move(item));
        for (int& each : order)
            each += each >= index;
        int place = given.mask & HDI_ORDER ? std::clamp(given.iOrder, 0, int(order.size())) : index;
        order.insert(order.begin() + place, index);
        repaint();
        return index;
    }

    void remove(int index) {
        items.erase(items.begin() + index);
        std::erase(order, index);
        for (int& each : order)
            each -= each > index;
        pressedItem = -1;
        repaint();
    }

    void read(int index, HDITEM& out) const {
        copy(items[size_t(index)], out, out.mask);
        if (out.mask & HDI_ORDER) out.iOrder = placeOf(index);
    }

    void write(int index, const HDITEM& given) {
        copy(given, items[size_t(index)], given.mask);
        if (given.mask & HDI_ORDER) moveTo(index, given.iOrder);
        repaint();
        HDITEM changed = given;
        tell(HDN_ITEMCHANGED, index, &changed);
    }

    void moveTo(int index, int place) {
        std::erase(order, index);
        order.insert(order.begin() + std::clamp(place, 0, int(order.size())), index);
    }

    bool setOrder(int length, const int* wanted) {
        std::vector<int> next(wanted, wanted + std::max(length, 0)), sorted = next, all(items.size());
        std::sort(sorted.begin(), sorted.end());
        std::iota(all.begin(), all.end(), 0);
        if (sorted != all) return false;
        order = std::move(next);
        repaint();
        HDITEM changed;
        changed.mask = HDI_ORDER;
        tell(HDN_ITEMCHANGED, -1, &changed);
        return true;
    }

    LRESULT tell(int code, int index, HDITEM* item = nullptr) const {
        NMHEADER notice;
        notice.iItem = index;
        notice.pitem = item;
        return notify(code, notice.hdr);
    }

    // ---- places ----

    RECT rectOf(int index) const {
        int x = 0;
        for (int each : order) {
            if (each == index) break;
            x += items[size_t(each)].cxy;
        }
        return {x, 0, x + items[size_t(index)].cxy, client().bottom};
    }

    int hitTest(HDHITTESTINFO& info) const {
        RECT area = client();
        info.iItem = -1;
        info.flags = (info.pt.y < 0              ? UINT(HHT_ABOVE)
                      : info.pt.y >= area.bottom ? UINT(HHT_BELOW)
                                                 : 0) |
                     (info.pt.x < 0             ? UINT(HHT_TOLEFT)
                      : info.pt.x >= area.right ? UINT(HHT_TORIGHT)
                                                : 0);
        if (info.flags) return -1;
        info.flags = HHT_NOWHERE;
        int x = 0, near = px(nearDivider);
        for (int index : order) {
            x += items[size_t(index)].cxy;
            if (info.pt.x >= x + near) continue;
            info.iItem = index;
            info.flags = info.pt.x >= x - near ? HHT_ONDIVIDER : HHT_ONHEADER;
            break;
        }
        return info.iItem;
    }

    HDHITTESTINFO hit(POINT point) const {
        HDHITTESTINFO info{point};
        hitTest(info);
        return info;
    }

    // The position where a dragged item would be inserted.
    int gapAt(POINT point) const {
        point.y = 0;
        HDHITTESTINFO info = hit(point);
        if (info.iItem < 0) return info.flags & HHT_TOLEFT ? 0 : count();
        RECT rect = rectOf(info.iItem);
        return placeOf(info.iItem) + (point.x >= (rect.left + rect.right) / 2);
    }

    int setHotDivider(bool isPoint, LPARAM place) {
        int gap = isPoint ? gapAt({GET_X_LPARAM(place), GET_Y_LPARAM(place)}) : int(place);
        if (gap != hotDivider) repaint();
        return hotDivider = gap;
    }

    // ---- input ----

    bool showCursor() const {
        POINT point;
        GetCursorPos(&point);
        ScreenToClient(window, &point);
        if (!sizing && hit(point).flags != HHT_ONDIVIDER) return false;
        SetCursor(LoadCursor(StockCursor::SizeWE));
        return true;
    }

    void pressed(POINT point, unsigned, bool twice) override {
        HDHITTESTINFO info = hit(point);
        if (info.iItem < 0) return;
        bool divider = info.flags == HHT_ONDIVIDER;
        if (divider && twice) {
            tell(HDN_DIVIDERDBLCLICK, info.iItem);
            return;
        }
        if (divider && tell(HDN_BEGINTRACK, info.iItem)) return;
        if (!divider && !(style() & (HDS_BUTTONS | HDS_DRAGDROP))) return;
        pressedItem = info.iItem;
        pressedAt = point;
        widthBefore = items[size_t(info.iItem)].cxy;
        sizing = divider;
        SetCapture(window);
        repaint();
    }

    void moved(POINT point, unsigned) override {
        if (pressedItem < 0) return;
        if (sizing) {
            HDITEM item;
            item.mask = HDI_WIDTH;
            // A narrower column would lie below the divider of the one before, and could never be widened again.
            item.cxy = std::max<int>(2 * px(nearDivider), widthBefore + point.x - pressedAt.x);
            if (item.cxy != items[size_t(pressedItem)].cxy) write(pressedItem, item);
            return;
        }
        if (!moving && hasStyle(HDS_DRAGDROP) && std::abs(point.x - pressedAt.x) > GetSystemMetrics(SM_CXDRAG)) {
            if (tell(HDN_BEGINDRAG, pressedItem)) {
                ReleaseCapture();
                return;
            }
            moving = true;
        }
        if (moving) setHotDivider(true, MAKELPARAM(point.x, point.y));
    }

    void released(POINT point, unsigned) override {
        int item = std::exchange(pressedItem, -1), gap = hotDivider;
        bool wasSizing = std::exchange(sizing, false), wasMoving = std::exchange(moving, false);
        if (item < 0) return;
        hotDivider = -1;
        ReleaseCapture();
        repaint();
        if (wasSizing) {
            tell(HDN_ENDTRACK, item);
        } else if (wasMoving) {
            HDITEM change;
            change.mask = HDI_ORDER;
            change.iOrder = gap - (gap > placeOf(item));
            if (!tell(HDN_ENDDRAG, item, &change) && alive()) write(item, change);
        } else if (hit(point).iItem == item && hasStyle(HDS_BUTTONS)) {
            tell(HDN_ITEMCLICK, item);
        }
    }

    void captureLost() override {
        pressedItem = hotDivider = -1;
        sizing = moving = false;
        repaint();
    }

    // ---- painting ----

    void paint(HDC dc, const RECT& area) override {
        FillSolidRect(dc, area, themeColor(Color::Face));
        NMCUSTOMDRAW draw;
        draw.hdc = dc;
        draw.rc = area;
        LRESULT answer = tellStage(CDDS_PREPAINT, draw);
        for (int place = 0; place < count() && !(answer & CDRF_SKIPDEFAULT); ++place) {
            int index = order[size_t(place)];
            RECT rect = rectOf(index);
            if (rect.empty() || !RectVisible(dc, rect)) continue;
            draw.rc = rect;
            draw.dwItemSpec = uintptr_t(index);
            draw.lItemlParam = items[size_t(index)].lParam;
            SetTextColor(dc, themeColor(Color::ButtonText));
            if (!(answer & CDRF_NOTIFYITEMDRAW) || !(tellStage(CDDS_ITEMPREPAINT, draw) & CDRF_SKIPDEFAULT))
                paintItem(dc, index, rect);
            if (place + 1 < count()) paintDivider(dc, rect);
        }
        paintEdges(dc, area);
        if (hotDivider >= 0) paintHotDivider(dc);
        if (answer & CDRF_NOTIFYPOSTPAINT) tellStage(CDDS_POSTPAINT, draw);
    }

    LRESULT tellStage(DWORD stage, NMCUSTOMDRAW& draw) const {
        draw.dwDrawStage = stage;
        return notify(NM_CUSTOMDRAW, draw.hdr);
    }

    static void paintDivider(HDC dc, const RECT& rect) {
        int line = px(1);
        FillSolidRect(dc, {rect.right - line, rect.top + px(2), rect.right, rect.bottom - px(2)},
                      themeColor(Color::ButtonShadow));
        FillSolidRect(dc, {rect.right, rect.top + px(2), rect.right + line, rect.bottom - px(2)},
                      themeColor(Color::ButtonHighlight));
    }

    static void paintEdges(HDC dc, const RECT& rect) {
        int line = px(1);
        FillSolidRect(dc, {rect.left, rect.top, rect.right, rect.top + line}, themeColor(Color::ButtonHighlight));
        FillSolidRect(dc, {rect.left, rect.top, rect.left + line, rect.bottom}, themeColor(Color::ButtonHighlight));
        FillSolidRect(dc, {rect.left, rect.bottom - line, rect.right, rect.bottom}, themeColor(Color::ButtonShadow));
    }

    void paintHotDivider(HDC dc) const {
        int x = hotDivider < count() ? rectOf(order[size_t(hotDivider)]).left : rectOf(order.back()).right;
        x = std::max(x - px(1), 0);
        FillSolidRect(dc, {x, 0, x + px(2), client().bottom}, themeColor(Color::Highlight));
    }

    void paintItem(HDC dc, int index, const RECT& rect) const {
        const HDITEM& item = items[size_t(index)];
        bool isDown = index == pressedItem && !sizing;
        if (item.fmt & HDF_OWNERDRAW) {
            DRAWITEMSTRUCT draw;
            draw.CtlType = ODT_HEADER;
            draw.CtlID = UINT(id());
            draw.itemID = uintptr_t(index);
            draw.hwndItem = window;
            draw.hDC = dc;
            draw.rcItem = rect;
            draw.itemState = isDown ? UINT(ODS_SELECTED) : 0;
            draw.itemData = uintptr_t(item.lParam);
            SendMessage(parent(), WM_DRAWITEM, WPARAM(id()), LPARAM(&draw));
            return;
        }
        if (isDown) FillSolidRect(dc, rect, themeColor(Color::ButtonPressed));
        RECT content{rect.left + px(besideContent), rect.top, rect.right - px(besideContent), rect.bottom};
        int width = 0, height = 0;
        if (item.fmt & HDF_IMAGE && ImageList_GetIconSize(images, &width, &height) && width < content.width()) {
            ImageList_Draw(images, item.iImage, dc, content.left, (rect.height() - height) / 2);
            content.left += width + px(besideContent);
        }
        if (item.fmt & HDF_BITMAP) paintBitmap(dc, item, content);
        if (!(item.fmt & HDF_STRING) || content.empty()) return;
        constexpr UINT sides[] = {DT_LEFT, DT_RIGHT, DT_CENTER, DT_LEFT};
        Style::text(dc, content, item.pszText, GetTextColor(dc), DT_NOPREFIX | sides[item.fmt & HDF_JUSTIFYMASK]);
    }

    static void paintBitmap(HDC dc, const HDITEM& item, RECT& content) {
        auto info = GetBitmapInfo(item.hbm);
        if (!info || info->bmWidth > content.width()) return;
        bool right = item.fmt & HDF_BITMAP_ON_RIGHT;
        int x = right ? content.right - info->bmWidth : content.left;
        HDC source = CreateCompatibleDC(nullptr);
        HBITMAP old = SelectObject(source, item.hbm);
        BitBlt(dc, x, content.top + (content.height() - info->bmHeight) / 2, info->bmWidth, info->bmHeight, source, 0,
               0, SRCCOPY);
        SelectObject(source, old);
        DeleteDC(source);
        (right ? content.right : content.left) = right ? x - px(besideContent) : x + info->bmWidth + px(besideContent);
    }

    std::vector<HDITEM> items;
    std::vector<int> order; // in the displayed order
    HIMAGELIST images = nullptr;
    POINT pressedAt;
    int pressedItem = -1, hotDivider = -1, widthBefore = 0;
    bool sizing = false, moving = false;
};
} // namespace

void registerHeader() { registerControl<HeaderControl>("Header"); }
