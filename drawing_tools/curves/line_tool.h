// Draws paths node by node: a click creates a corner, a drag a curve, and a click on the first node closes the path.
// Each segment is stored in the document immediately, with its own undo step.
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

    // The path that is being drawn is the last one of `nodes`. Its next segment begins in the direction of the last
    // node's control point `behind`. changePath() updates the marks and the host's commands.
    bool hasPath() const { return !nodes.paths.empty(); }
    CNodePath& path() { return nodes.paths.back(); }
    void changePath(const std::function<void()>& change);
    void publish();
    void endPath();
    void forgetPath();
    void stop();                  // ends the path and cancels a drag
    void continueCurve(POINT at); // continues the curve that has an open end at this point
    void beginPath();
    void selectOnly(const tagOBJECTDATA* object); // null: selects nothing
    HRESULT addSegment(IVnxMapper& mapper);
    HRESULT closePath();
    HRESULT store();
    HRESULT changeDocument(const std::function<HRESULT()>& change);

    bool canBend() const { return kind == LineKind::path || kind == LineKind::segment; }
    void trackEnd(POINT at);
    void pullOntoFirst(POINT mouse);            // moves the end of the segment onto the first node if it is near
    POINT around(POINT center, POINT at) const; // with ObjectCommands::constrained in steps of 15 degrees

    LineKind kind = LineKind::path;
    CCurveNodeList nodes;
    int page = 1;
    bool isCurve = false; // the next segment is a curve
    bool editsTangent = false;
    bool isStored = false; // the path is stored as an object, which is selected

    enum class Drag { firstNode, segment, tangent } drag = Drag::firstNode;
    CurveNode from, to; // ends of the dragged segment
    bool dragsCurve = false;
    std::optional<SIZE> handle; // distance from the node to the pointer, while Shift moves both

    bool isConstrained = false, hasSwitchedOption = false;
    bool isChanging = false; // this tool is changing the document
    bool isTelling = false;  // this tool is updating the host's commands
    bool hasTold = false;    // has sent ToolMessage::pathBegan
};
