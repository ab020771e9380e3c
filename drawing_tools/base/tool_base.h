// Base class of all tools. It stores the tool's document, host and view, and calls a separate function for each event.
// Marks are drawn by inverting, so drawing them twice removes them. Views draw the marks whenever they paint.
//
// Input handlers return S_OK if they have handled the event, S_FALSE to pass it on to the next tool, or an error.
#pragma once

#include <functional>

#include "common/drawing/document.h"
#include "common/drawing/mapper.h"
#include "common/drawing/views.h"
#include "drawing/document/object_records.h"
#include "drawing_tools/base/tool_messages.h"
#include "platform/objects/component.h"

class ShapeImport;

// Both keys of each ModifierKey.
constexpr uint32_t anyShift = shiftKey | otherShiftKey, anyControl = controlKey | rightControlKey,
                   anyAlt = altKey | rightAltKey;

class CToolBase : public Component<IVnxTool> {
public:
    HRESULT OnEvent(IVnxTool* sender, uint32_t code, void* data) final;

protected:
    CToolBase();
    ~CToolBase() override;

    // ---- start and end. Document and host are valid up to OnDetach() ----
    virtual HRESULT OnAttach(HWND /*mainFrame*/) { return S_OK; } // any other result than S_OK: the tool isn't started
    virtual void OnInitData(void* /*record*/) {}
    virtual void OnDetach() {}
    virtual void OnRemoveRequest(); // called for ToolMessage::leave
    virtual void OnSuspend() {}
    virtual void OnResume() {}

    // ---- views. The member `view` is the active one ----
    virtual void OnViewCreated(IVnxView& /*view*/) {}
    virtual void OnViewDestroyed(IVnxView& /*view*/) {}
    virtual void OnViewAdded(IVnxView& /*view*/) {} // called for each view that exists when the tool starts
    virtual void OnViewRemoved(IVnxView& /*view*/) {}
    virtual void OnViewActivated(IVnxView& /*view*/) {}
    virtual void OnViewDeactivated(IVnxView& /*view*/) {}

    // ---- input. Points are in the client area of the view's window ----
    virtual HRESULT OnSetCursor(IVnxView& /*view*/) { return S_FALSE; }
    virtual HRESULT OnMouseMove(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnLButtonDown(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnRButtonDown(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnMButtonDown(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnLButtonUp(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnRButtonUp(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnMButtonUp(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    // Only if wantsDoubleClicks is set.
    virtual HRESULT OnLButtonDblClk(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnRButtonDblClk(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnMButtonDblClk(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnMouseWheel(IVnxView& /*view*/, POINT /*at*/, int /*delta*/) { return S_FALSE; }
    virtual HRESULT OnTimer(IVnxView& /*view*/, uintptr_t /*timer*/) { return S_FALSE; }
    virtual HRESULT OnModifierDown(uint32_t /*key*/) { return S_FALSE; } // `key` is a ModifierKey
    virtual HRESULT OnModifierUp(uint32_t /*key*/) { return S_FALSE; }
    virtual HRESULT OnKey(uint32_t /*key*/) { return S_FALSE; } // `key` is a ToolKey
    virtual HRESULT OnChar(uint32_t /*character*/) { return S_FALSE; }
    virtual HRESULT OnDeadChar(uint32_t /*character*/) { return S_FALSE; }
    virtual HRESULT OnCommand(const InvokedItem& /*command*/) { return S_FALSE; }

    // ---- the document ----
    virtual void OnSelectionChanging(bool /*hasObjects*/) {}
    virtual void OnSelectionChanged(bool /*hasObjects*/) {}
    virtual void OnDocumentActivated() {}
    virtual void OnDocumentDeactivated() {}
    virtual void OnFinishRequest() {}  // called for ToolMessage::finishEdits
    virtual void OnDocumentNotify() {} // called for ToolEvent::finishWork, before the document is saved or copied
    virtual void OnNotify(IVnxTool* /*sender*/, uint32_t /*code*/, void* /*record*/) {} // `code` is a CoreNotify
    virtual HRESULT OnOtherEvent(IVnxTool* /*sender*/, uint32_t /*code*/, void* /*record*/) { return S_FALSE; }
    // Called before each other event, except ToolMessage::leave.
    virtual void PreEvent(IVnxTool* /*sender*/, uint32_t /*code*/, void* /*record*/) {}

    // ---- drawing. The device inverts, and has a black pen and no brush; its state is restored afterwards ----
    virtual void OnPaint(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {} // draws the permanent marks
    // Draws opaque, and only when the view is updated.
    virtual void OnCover(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {}
    virtual void PaintInView(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {} // called by RepaintAllViews()
    virtual void PaintFeedback(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {
    }                              // draws the outline of a drag, which ShowFeedback() and HideFeedback() show and hide
    virtual void ShowFeedback() {} // calls are counted, together with HideFeedback()
    virtual void HideFeedback() {}
    // Removes the permanent marks, calls `change`, and draws them again.
    void changeMarks(const std::function<void()>& change);
    void RepaintAllViews(); // calls PaintInView() for each view that shows marks
    using Painter = std::function<void(IVnxMapper& mapper, HDC dc)>;
    static void paintOver(IVnxView& view, const Painter& paint); // draws immediately into the view's window
    static void scrollTo(IVnxView& view, const RECT& area);      // scrolls until the area is visible; in pixels

    // ---- status bar and ruler markers. `source`: the UI manager that shows it, by default the document's ----
    void ShowPositionReadout(POINT at, IUnknown* source = nullptr);
    void ShowSizeReadout(POINT size, IUnknown* source = nullptr);
    void ClearSizeReadout(IUnknown* source = nullptr);
    void ShowAngleReadout(float degrees, IUnknown* source = nullptr);
    void ShowLengthReadout(int length, IUnknown* source = nullptr);
    void ShowSelectionReadout(IUnknown* source = nullptr);
    void ShowDrag(POINT start, POINT current); // shows position and size, and both ends on the rulers
    void SetRulerStartMarker(POINT at);
    void SetRulerEndMarker(POINT at);
    void ClearRulerEndMarker();

    // ---- utilities ----
    uint32_t heldKeys() const;    // flags of ModifierKey and HeldButton
    static bool isAnyDragOn();    // in any window of the program; meanwhile keys mustn't change objects
    bool IsLayerEditable() const; // the active layer is visible and not locked
    // For new shapes. If the host has chosen neither fill nor pen, it has a thin pen.
    ShapeStyles defaultStyles(const ShapeImport& import);
    int32_t askForStyle(uint32_t kind, const ShapeImport& import); // the style that the host has chosen; -1: none
    // Returns the style for new shapes, by its kind (recordFillStyle and so on); -1: none. The caller must release it.
    int32_t GetDefaultStyle(uint32_t kind);
    void leave(); // removes the tool from its host

    // Not owned: the document owns the host, which owns the tool. Null before the start and after the end of the tool.
    IVnxDocument* document = nullptr;
    IVnxToolHost* host = nullptr;
    Holder<IVnxView> view;
    GUID category; // the ID with which it was started

    bool leavesOnRequest = false;
    bool wantsDoubleClicks = false; // false: a double click is reported as a second press

private:
    HRESULT hear(IVnxTool* sender, uint32_t code, void* data);
    HRESULT hearInput(uint32_t code, void* data);
    HRESULT hearButton(uint32_t code, const PointerEvent& event);
    HRESULT attach(const AttachEvent& event);
    HRESULT attachView(IVnxView* active);
    HRESULT detachView(const IVnxView* inactive);
    void forget();
    void putReadout(IUnknown* source, int item, intptr_t value);
    void putMarker(int item, const POINT* at);

    bool isSuspended = false;
    bool isLeavingView = false;
    uint32_t doubleClicked = 0; // bit mask of buttons whose release after a double click is still to come
    HRESULT doubleClickAnswer = S_FALSE;
};
