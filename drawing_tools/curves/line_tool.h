// Draws paths node by node: a click makes a corner, a drag a curve, and the first node closes the path. Each segment
// is in the document at once, as a step of its own.
#pragma once

#include "drawing_tools/base/track_tool.h"
#include "drawing_tools/curves/node_list.h"

class CLineTool final : public CTrackTool {
public:
    CLineTool();

private:
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    void OnViewRemoved(IVnxView& view) override;
    HRESULT BeginFeedback() override;
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    HRESULT OnModifierDown(uint32_t key) override;
    HRESULT OnModifierUp(uint32_t key) override;
    HRESULT OnKey(uint32_t key) override;
    HRESULT OnCommand(const InvokedItem& command) override;
    void OnRemoveRequest() override;
    void OnFinishRequest() override { stop(); }
    void OnSelectionChanged(bool hasObjects) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;

    // The path that is drawn is the last one of "nodes". Its next segment leaves towards what stands behind its last
    // node. Whatever changes them is shown, and told to the host.
    bool hasPath() const { return !nodes.paths.empty(); }
    CNodePath& path() { return nodes.paths.back(); }
    void changePath(const std::function<void()>& change);
    void publish();
    void endPath();
    void forgetPath();
    void stop();                  // also what is dragged
    void continueCurve(POINT at); // that has an open end there
    void beginPath();
    void selectOnly(const tagOBJECTDATA* object); // null: nothing
    HRESULT addSegment(IVnxMapper& mapper);
    HRESULT closePath();
    HRESULT store();
    HRESULT changeDocument(const std::function<HRESULT()>& change);

    bool canBend() const { return kind == LineKind::path || kind == LineKind::segment; }
    void trackEnd(POINT at);
    void pullOntoFirst(POINT mouse);            // the end of the segment
    POINT around(POINT center, POINT at) const; // in steps of 15 degrees while that is switched on

    LineKind kind = LineKind::path;
    CCurveNodeList nodes;
    int page = 1;
    bool isCurve = false; // the next segment
    bool editsTangent = false;
    bool isStored = false; // the path is an object, and selected

    enum class Drag { firstNode, segment, tangent } drag = Drag::firstNode;
    CurveNode from, to; // of the segment that is dragged
    bool dragsCurve = false;
    std::optional<SIZE> handle; // from the node to the mouse, while Shift moves both

    bool isConstrained = false, hasSwitchedOption = false;
    bool isChanging = false; // the document, by itself
    bool isTelling = false;  // the host
    bool hasTold = false;    // others that a path began
};
