// A ruler beside the page, in the unit of the document. It shows the markers of tools, and new guidelines can be
// dragged out of it.
#pragma once

#include <optional>

#include "common/drawing/units.h"
#include "common/drawing/views.h"
#include "platform/classes/wnd.h"

class Ruler : public CWnd {
public:
    enum class Edge { top, left };
    explicit Ruler(Edge edge)
        : isUpright(edge == Edge::left) {}
    void show(Holder<IVnxView> shown, Holder<IVnxUnit> inUnit);
    void mark(const POINT* start, const POINT* end); // in document units; null: no marker

private:
    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnLButtonDown(UINT keys, POINT at);
    void drawScale(HDC dc, const RECT& client) const;
    void line(HDC dc, const RECT& client, int at, int length, COLORREF color) const;
    int pixelOf(POINT point) const;

    const bool isUpright;
    Holder<IVnxView> view;
    Holder<IVnxUnit> unit;
    std::optional<POINT> marks[2];
};
