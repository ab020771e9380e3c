// Changes the frame of a text, or the line along which it is written, by handles: on the long sides for the height, at
// the ends for the length, and in the middle to move it. Commands change the layout of its lines.
#pragma once

#include "drawing_tools/texts/text_tool.h"

class CTextFrameHandlesTool final : public CTextToolBase {
    HRESULT OnAttach(HWND mainFrame) override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void OnHover(IVnxMapper& mapper, POINT inWindow) override;
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    HRESULT OnModifierDown(uint32_t key) override { return switchFreedom(key); }
    HRESULT OnModifierUp(uint32_t key) override { return switchFreedom(key); }
    HRESULT OnCommand(const InvokedItem& command) override;

    enum Handle { none, baseSide, endSide, topSide, startSide, middle };
    static Handle opposite(Handle handle);
    POINT at(Handle handle) const;
    Handle handleAt(IVnxMapper& mapper, POINT inWindow) const;

    struct Place {
        ObjectFrame frame;
        SIZE own;           // size of the frame in the text's own units
        OutlineHolder path; // in document units
    };
    Place now() const;
    Place dragged(Handle handle, POINT to) const;
    void turnSide(Place& next, size_t moving, size_t fixed, POINT way) const;
    void stretch(Place& next, Handle end, POINT to) const;

    HRESULT write(const Place& next, uint32_t flags, int32_t style = -1);
    HRESULT setFlags(uint32_t flags);
    HRESULT setLayout(uint32_t flags); // switches between lines in the frame and a line along the path
    HRESULT switchFreedom(uint32_t key) const;
    void publish() const;

    Handle taken = none;
    POINT pressed;        // in client coordinates
    bool hasLeft = false; // true after the pointer has moved far enough; before that, nothing changes
    bool isAtEnd = false; // the side was dragged onto the opposite one: releasing it changes nothing
    bool isFree = false;  // sides can be rotated
};
