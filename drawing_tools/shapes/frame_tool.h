// Tools for objects that stand in a frame: its corners, sides and centre are dragged, and it is turned by a handle
// between the centre and its right side. Derived tools add handles of their own.
#pragma once

#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/base/quadrilateral.h"

class CFrameTool : public CObjectTool {
protected:
    // ---- the object. "frame" is as it stands there, "dragged" what a drag makes of it ----
    virtual HRESULT readRecord(tagVNXTRANSPORTHEADER& record) = 0; // takes what stands behind the frame
    virtual HRESULT writeFrame(const ObjectFrame& changed) = 0;    // as a step of its own
    virtual OutlineHolder outline() const = 0;                     // of "dragged"
    virtual void onFrameDragged() {}                               // "dragged" has another size now

    // ---- handles of a derived tool, from 1 on; 0: none ----
    virtual int ownHandleAt(IVnxMapper& /*mapper*/, POINT /*inWindow*/) const { return 0; }
    virtual HCURSOR ownCursor() const { return nullptr; }
    virtual void drawOwnHandles(HDC /*dc*/, IVnxMapper& /*mapper*/) const {}
    virtual void trackOwnHandle(int /*handle*/, POINT& /*current*/) {}
    virtual void drawOwnHandle(HDC /*dc*/, IVnxMapper& /*mapper*/) const {} // the dragged one
    virtual HRESULT commitOwnHandle() { return S_FALSE; }

    HRESULT OnAttach(HWND mainFrame) override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void OnHover(IVnxMapper& mapper, POINT inWindow) override;
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    HRESULT BeginFeedback() override;
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    void SetEndPoint(POINT& end) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    HRESULT OnModifierDown(uint32_t key) override;
    HRESULT OnModifierUp(uint32_t key) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    EditMode mode = EditMode::none;
    ObjectFrame frame, dragged;
    HRESULT writeObject(RecordBlock& record, uint32_t step); // and takes it over; the step is a text's id
    POINT snapped(POINT point) const;
    bool hasConstraint() const { return isConstrained; } // directions go in steps
    static POINT toView(IVnxMapper& mapper, POINT point);

private:
    enum class Part { none, handle, turn, own };
    struct Hit {
        Part part = Part::none;
        int handle = 0;
    };
    static POINT turnHandle(const ObjectFrame& of);
    Hit hitAt(IVnxMapper& mapper, POINT inWindow) const;
    HCURSOR cursorFor(const Hit& hit) const;
    void turn(POINT& current);

    Hit taken;
    POINT pressed;                                  // in the window
    bool hasLeft = false;                           // the place where it was pressed: before that nothing changes
    bool keepsSides = false, isConstrained = false; // switched by Shift and Ctrl
};
