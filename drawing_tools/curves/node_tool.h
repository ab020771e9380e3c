// Base class of tools that edit the nodes of an outline: these can be selected, dragged, nudged and changed by
// commands. A derived tool reads the outline into `nodes` and writes it back.
#pragma once

#include "drawing_tools/base/object_tool.h"
#include "drawing_tools/curves/node_drag.h"

class CNodeTool : public CObjectTool {
protected:
    CNodeTool() { wantsDoubleClicks = true; }
    virtual HRESULT readNodes() = 0;
    virtual HRESULT writeNodes() = 0;               // must create an UndoStep
    virtual bool mayEmpty() const { return false; } // all nodes may be deleted
    virtual void onEmptied() {}
    virtual bool joinsEnds() const { return false; } // ends that are dragged onto each other are joined
    // False: clicks that only deselect nodes are passed on to other tools.
    virtual bool keepsClicksBeside() const { return true; }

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

    void selectFirstNode(); // keeps the other selected nodes
    CCurveNodeList nodes;

private:
    using Edit = std::function<bool()>;
    HRESULT edit(const Edit& change); // calls writeNodes() if `change` returns true. Always returns S_OK
    HRESULT editByCommand(int item);
    HRESULT deleteNodes();
    HRESULT setNodeKind(NodeKind wanted);
    bool nudge(uint32_t key);
    void publish();
    void hover(CurvePart part);

    NodeDrag drag;
    CurvePart hovered = CurvePart::none;
    NodeKind kind = NodeKind::cusp; // the kind of the node whose control points are dragged
    bool isConstrained = false;
    bool bendsLines = false;  // Ctrl was pressed while the pointer was over a straight segment: dragging bends it
    bool hasSelected = false; // the last press has changed the selection
};
