// A tool that works on what an editor shows. It gets the mouse and the keys of its view while it is the active one, and
// draws its lines and handles over the picture. Points are the window's.
#pragma once

#include "photo_browser/editor_views/editor_view.h"

enum class MouseButton { Left, Right, Middle };

class CEditorTool {
public:
    virtual ~CEditorTool() = default;

    virtual void Paint(HDC dc) { (void)dc; } // over the freshly painted picture
    virtual void OnImageChanged(bool sizeChanged) { (void)sizeChanged; }
    virtual bool OnSetCursor(POINT point) { // false: the usual one
        (void)point;
        return false;
    }
    virtual bool OnKeyDown(int key) { // true: it was meant for the tool
        (void)key;
        return false;
    }

    virtual UINT GetOpenStep() const { return 0; } // the command that carries out what is drawn; 0: there is nothing

    // ---- for the view ----
    void Enter();
    void Leave(); // what is being dragged stays where it is
    void Press(MouseButton button, POINT point);
    void Release(MouseButton button, POINT point);
    void Move(POINT point);
    void LoseMouse(); // buttons will be released elsewhere

protected:
    virtual void Activate() {}
    virtual void Deactivate() {}
    virtual void OnButtonDown(MouseButton button, POINT point) { (void)button, (void)point; }
    virtual void OnButtonUp(MouseButton button, POINT point) { (void)button, (void)point; }
    virtual void OnMouseMove(POINT point) { (void)point; }
    virtual void OnDragLost() {} // the left button is no longer ours

    struct Pressed {
        bool isDown = false;
        POINT point; // where it went down
    };
    const Pressed& pressed(MouseButton button) const { return buttons[size_t(button)]; }
    bool isDragging() const { return pressed(MouseButton::Left).isDown; }
    void cancelDrag() { buttons[size_t(MouseButton::Left)].isDown = false; }
    POINT lastPoint; // of the event before

private:
    Pressed buttons[3];
};
