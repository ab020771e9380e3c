// The default tool of each document: selects and moves objects, transforms them by the frame around them, and runs the
// commands for the selection. All changes are made by IVnxSelection. The functions are defined in select_*.cpp by
// subject.
#pragma once

#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "drawing_tools/base/drag_tool.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/selecting/selection_drag.h"
#include "drawing_tools/selecting/taken_shapes.h"

class CSelectTool final : public CDragTool {
public:
    CSelectTool();

private:
    using Kind = SelectionDrag::Kind;
    enum class Mode { scale, rotate, editObject, distort }; // the kind of handles that are shown

    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    void OnSelectionChanging(bool hasObjects) override;
    void OnSelectionChanged(bool hasObjects) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    // ---- modes ----
    void setMode(Mode next);
    void returnToScaling();
    void leaveRotating();
    void arm(Kind next); // the drag that the next press begins; none: no special one
    void distortFrame();
    void switchItem(int item, bool on) const; // for commands of the view that stay on
    void editObjects();
    bool startObjectTool() const; // for a single selected object; returns false if it has no tool of its own
    void openObject() const;
    void editObjectAt(IVnxMapper& mapper, int page, POINT point);

    // ---- drawing ----
    void OnPaint(IVnxView& over, IVnxMapper& mapper, HDC dc) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    void drawTransformed(HDC dc, IVnxMapper& mapper) const;
    enum Hiding : uint32_t { whileSelecting = 1, whileDrawing = 2 };
    void hideFrame(Hiding reason); // also hides the dragged objects
    void showFrame(Hiding reason);
    void readSelection();

    // ---- the mouse ----
    HRESULT OnSetCursor(IVnxView& over) override;
    HRESULT OnLButtonDown(IVnxView& over, POINT at) override;
    HRESULT OnMouseMove(IVnxView& over, POINT at) override;
    HRESULT OnLButtonDblClk(IVnxView& over, POINT at) override;
    HRESULT OnModifierDown(uint32_t key) override;
    HRESULT OnModifierUp(uint32_t key) override { return OnModifierDown(key); }
    HRESULT OnPress(POINT, IVnxMapper&) override { return gesture.kind ? S_OK : S_FALSE; }
    void SetStartPoint(POINT& start) override;
    void TrackPoint(POINT& current) override { follow(dragMapper(), current); }
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    void OnCancel() override;
    HRESULT OnDragEnded(IVnxView&, POINT, HRESULT result) override { return FAILED(result) ? result : S_FALSE; }

    struct Grip {
        Kind kind = Kind::none;
        int handle = noHandle;
    };
    Grip gripAt(IVnxView& over, IVnxMapper& mapper, POINT inWindow) const;
    bool hitTest(IVnxMapper& mapper, int page, POINT point, tagOBJECTDATA& hit) const;
    void follow(IVnxMapper& mapper, POINT& current);
    bool becomesDrag(IVnxMapper& mapper, POINT current);
    bool selectAt(IVnxMapper& mapper, int page, POINT point) const;
    POINT snapped(IVnxMapper& mapper, POINT point, uint32_t flags = 0, POINT* distances = nullptr) const;
    POINT snappedMove(IVnxMapper& mapper) const;
    POINT snappedHandle(IVnxMapper& mapper, POINT point) const;
    void showReadouts();
    HRESULT click(IVnxMapper& mapper, Kind on, POINT point);
    HRESULT transform(const SelectionDrag& done);

    // ---- keys and commands ----
    HRESULT OnKey(uint32_t key) override;
    HRESULT OnChar(uint32_t character) override;
    HRESULT nudgeObjects(uint32_t arrow);
    void startTool(int item, int kinds) const;
    void switchLayer(int layer) const; // shows or hides the layer
    HRESULT runObjectCommand(int item);
    HRESULT runViewCommand(int item);
    HRESULT flip(bool sideways);
    HRESULT applyStyle(uint32_t record, uint32_t role, uint32_t step);
    HRESULT joinShapes(int operation, uint32_t step);
    void takeShapes(); // stores them for subtractShapes()
    void subtractShapes();
    void forgetShapes();
    void enableItem(int item, bool enabled) const; // a command of the document
    bool transformsCopy() const;

    bool holdsShift() const { return heldKeys() & anyShift; }
    bool holdsControl() const { return heldKeys() & anyControl; }
    void finishEdits(); // asks the other tools to finish
    tagSELECTIONINFO info() const;
    static int pageOf(IVnxView& shown);
    // Maximum distance of a click from an object, and minimum movement of a drag.
    static constexpr int reachInPixels = 4;
    static int reach(IVnxMapper& mapper);

    Holder<IVnxSelection> selection;
    Holder<IVnxUIManager> commands; // the document's commands
    Mode mode = Mode::scale;
    Kind armed = Kind::none;
    uint32_t hidings = 0;

    // The selection as the frame shows it. Only updated when the selection notifies of a change.
    struct Frame {
        int page = -1; // -1: nothing is selected
        RECT bounds;
        POINT center;
        bool isLine = false;
        std::array<POINT, 2> line;
        std::vector<POINT> nodes;
        Quadrilateral distorted;
    } frame;
    TakenShapes taken;

    SelectionDrag gesture;
    bool isMoving = false; // false: the press can still become a click
    Quadrilateral dragged; // the frame while a corner is dragged
};
