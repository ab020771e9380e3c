// Base class of the tools in an editor view. The active tool gets mouse and keyboard messages of the view and draws
// lines and handles over the picture. Points are in client coordinates of the view.
#pragma once

#include "photo_browser/editor_views/editor_view.h"

enum class MouseButton { Left, Right, Middle };

class CEditorTool {
public:
    virtual ~CEditorTool() = default;

    virtual void Paint(HDC dc) { (void)dc; } // called after the picture was painted
    virtual void OnImageChanged(bool sizeChanged) { (void)sizeChanged; }
    virtual bool OnSetCursor(POINT point) { // false: the view sets its default cursor
        (void)point;
        return false;
    }
    virtual bool OnKeyDown(int key) { // returns true if the tool has used the key
        (void)key;
        return false;
    }

    // Id of the command that applies what was drawn; 0 if there is nothing to apply.
    virtual UINT GetOpenStep() const { return 0; }
    virtual bool TakesEnter() const { return GetOpenStep() != 0; } // false: Enter leads back to the browser

    // ---- for the view ----
    void Enter();
    void Leave(); // ends a drag and keeps its result
    void Press(MouseButton button, POINT point);
    void Release(MouseButton button, POINT point);
    void Move(POINT point);
    void LoseMouse(); // to be called when the view loses the mouse capture

protected:
    virtual void Activate() {}
    virtual void Deactivate() {}
    virtual void OnButtonDown(MouseButton button, POINT point) { (void)button, (void)point; }
    virtual void OnButtonUp(MouseButton button, POINT point) { (void)button, (void)point; }
    virtual void OnMouseMove(POINT point) { (void)point; }
    virtual void OnDragLost() {} // called when a drag ends without OnButtonUp()

    struct Pressed {
        bool isDown = false;
        POINT point; // where the button was pressed
    };
    const Pressed& pressed(MouseButton button) const { return buttons[size_t(button)]; }
    bool isDragging() const { return pressed(MouseButton::Left).isDown; }
    // Whether the left button was pressed that close to the point: hands slip when they click, and nothing may be
    // drawn.
    bool isClick(POINT point) const;
    void cancelDrag() { buttons[size_t(MouseButton::Left)].isDown = false; }
    POINT lastPoint; // of the previous mouse message

private:
    Pressed buttons[3];
};
