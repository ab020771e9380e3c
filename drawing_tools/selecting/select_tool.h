// The tool that each document has: picks objects, moves them, transforms them by the frame around them, and runs the
// commands for what is selected. Everything that it changes is the selection's work. Bodies stand in select_*.cpp by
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
    enum class Mode { scale, rotate, editObject, distort }; // which handles there are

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
    void arm(Kind next); // the next press begins it; none: it doesn't
    void distortFrame();
    void switchItem(int item, bool on) const; // a view's command that stays pressed
    void editObjects();
    bool startObjectTool() const; // of a single selected object; false when it has none
    void openObject() const;
    void editObjectAt(IVnxMapper& mapper, int page, POINT point);

    // ---- what it shows ----
    void OnPaint(IVnxView& over, IVnxMapper& mapper, HDC dc) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    void drawTransformed(HDC dc, IVnxMapper& mapper) const;
    enum Hiding : uint32_t { whileSelecting = 1, whileDrawing = 2 };
    void hideFrame(Hiding reason); // and what is dragged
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
    bool selectPressed(IVnxMapper& mapper) const;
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
    void switchLayer(int layer) const; // shows or hides it
    HRESULT runObjectCommand(int item);
    HRESULT runViewCommand(int item);
    HRESULT flip(bool sideways);
    HRESULT applyStyle(uint32_t record, uint32_t role, uint32_t step);
    HRESULT joinShapes(int operation, uint32_t step);
    void takeShapes(); // to be subtracted from others
    void subtractShapes();
    void forgetShapes();
    void enableItem(int item, bool enabled) const; // of the document's commands
    bool transformsCopy() const;

    bool holdsShift() const { return heldKeys() & anyShift; }
    bool holdsControl() const { return heldKeys() & anyControl; }
    void finishEdits(); // of the other tools
    tagSELECTIONINFO info() const;
    static int pageOf(IVnxView& shown);
    static constexpr int reachInPixels = 4; // how far a click may miss, and the mouse move before it drags
    static int reach(IVnxMapper& mapper);

    Holder<IVnxSelection> selection;
    Holder<IVnxUIManager> commands; // of the document
    Mode mode = Mode::scale;
    Kind armed = Kind::none;
    uint32_t hidings = 0;

    // What the frame shows: as it was selected, until the selection tells of a change.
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
    bool isMoving = false; // before that it may become a click
    Quadrilateral dragged; // while a corner is
};
