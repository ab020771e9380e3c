// Tools that edit the nodes of an outline: they are selected, dragged, nudged and changed by commands. A derived tool
// reads the outline into "nodes" and writes it back.
#pragma once

#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/curves/node_drag.h"

class CNodeTool : public CObjectTool {
protected:
    CNodeTool() { wantsDoubleClicks = true; }
    virtual HRESULT readNodes() = 0;
    virtual HRESULT writeNodes() = 0;               // as a step of its own
    virtual bool mayEmpty() const { return false; } // by deleting its nodes
    virtual void onEmptied() {}
    virtual bool joinsEnds() const { return false; }        // that are dragged onto each other
    virtual bool keepsClicksBeside() const { return true; } // those that only let go of nodes; else others get them

    HRESULT OnAttach(HWND mainFrame) override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void OnHover(IVnxMapper& mapper, POINT inWindow) override;
    HRESULT OnLButtonDblClk(IVnxView& view, POINT at) override;
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    HRESULT BeginFeedback() override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override { TrackPoint(end); }
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    void OnCancel() override;
    HRESULT OnModifierDown(uint32_t key) override;
    HRESULT OnModifierUp(uint32_t key) override;
    HRESULT OnKey(uint32_t key) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    void selectFirstNode(); // too
    CCurveNodeList nodes;

private:
    using Edit = std::function<bool()>;
    HRESULT edit(const Edit& change); // writes the outline when it changed; always S_OK
    HRESULT editByCommand(int item);
    HRESULT deleteNodes();
    HRESULT setNodeKind(NodeKind wanted);
    bool nudge(uint32_t key);
    void publish();
    void hover(CurvePart part);

    NodeDrag drag;
    CurvePart hovered = CurvePart::none;
    NodeKind kind = NodeKind::cusp; // of the nodes whose control points are dragged
    bool isConstrained = false;
    bool bendsLines = false;  // Ctrl was pressed over one
    bool hasSelected = false; // by the last press
};
