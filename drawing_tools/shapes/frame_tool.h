// Base class of tools for objects with a frame: corners, sides and centre can be dragged, and a handle between the
// centre and the right side rotates the object. Derived tools add their own handles.
#pragma once

#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/base/quadrilateral.h"

class CFrameTool : public CObjectTool {
protected:
    // ---- the object. `frame` is its current frame, `dragged` the frame during a drag ----
    virtual HRESULT readRecord(tagVNXTRANSPORTHEADER& record) = 0; // reads the data behind the frame
    virtual HRESULT writeFrame(const ObjectFrame& changed) = 0;    // must create an UndoStep
    virtual OutlineHolder outline() const = 0;                     // the outline of the object with the frame `dragged`
    virtual void onFrameDragged() {}                               // called when the size of `dragged` may have changed

    // ---- handles of the derived tool: numbers from 1, 0: none ----
    virtual int ownHandleAt(IVnxMapper& /*mapper*/, POINT /*inWindow*/) const { return 0; }
    virtual HCURSOR ownCursor() const { return nullptr; }
    virtual void drawOwnHandles(HDC /*dc*/, IVnxMapper& /*mapper*/) const {}
    virtual void trackOwnHandle(int /*handle*/, POINT& /*current*/) {}
    virtual void drawOwnHandle(HDC /*dc*/, IVnxMapper& /*mapper*/) const {} // the handle that is being dragged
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
    HRESULT writeObject(RecordBlock& record, uint32_t step); // `step` is the text ID of the undo step
    POINT snapped(POINT point) const;
    bool hasConstraint() const { return isConstrained; } // angles are multiples of 15 degrees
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
    POINT pressed;        // in client coordinates
    bool hasLeft = false; // true after the pointer has moved far enough; before that, nothing changes
    bool keepsSides = false, isConstrained = false; // switched by Shift and Ctrl
};
