// What every tool derives from: it learns whom it works for, and gets each event as a call of its own. Whatever a tool
// shows is drawn by inverting, so that drawing it again removes it; views draw it along whenever they paint.
//
// Handlers of input answer S_OK when they took it, S_FALSE to leave it to the next tool, or a failure.
#pragma once

#include <functional>

#include "common/drawing/document.h"
#include "common/drawing/mapper.h"
#include "common/drawing/views.h"
#include "drawing/document/object_records.h"
#include "drawing_tools/base/tool_messages.h"
#include "platform/objects/component.h"

class ShapeImport;

// Of ModifierKey, on whatever side of the keyboard.
constexpr uint32_t anyShift = shiftKey | otherShiftKey, anyControl = controlKey | rightControlKey,
                   anyAlt = altKey | rightAltKey;

class CToolBase : public Component<IVnxTool> {
public:
    HRESULT OnEvent(IVnxTool* sender, uint32_t code, void* data) final;

protected:
    CToolBase();
    ~CToolBase() override;

    // ---- when it comes and goes. OnDetach is the last call that finds a document and a host ----
    virtual HRESULT OnAttach(HWND /*mainFrame*/) { return S_OK; } // anything else: it doesn't start
    virtual void OnInitData(void* /*record*/) {}
    virtual void OnDetach() {}
    virtual void OnRemoveRequest(); // ToolMessage::leave
    virtual void OnSuspend() {}
    virtual void OnResume() {}

    // ---- views. The active one is "view" meanwhile ----
    virtual void OnViewCreated(IVnxView& /*view*/) {}
    virtual void OnViewDestroyed(IVnxView& /*view*/) {}
    virtual void OnViewAdded(IVnxView& /*view*/) {} // one of those that are there when the tool starts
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
    virtual HRESULT OnLButtonDblClk(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; } // with wantsDoubleClicks
    virtual HRESULT OnRButtonDblClk(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnMButtonDblClk(IVnxView& /*view*/, POINT /*at*/) { return S_FALSE; }
    virtual HRESULT OnMouseWheel(IVnxView& /*view*/, POINT /*at*/, int /*delta*/) { return S_FALSE; }
    virtual HRESULT OnTimer(IVnxView& /*view*/, uintptr_t /*timer*/) { return S_FALSE; }
    virtual HRESULT OnModifierDown(uint32_t /*key*/) { return S_FALSE; } // ModifierKey
    virtual HRESULT OnModifierUp(uint32_t /*key*/) { return S_FALSE; }
    virtual HRESULT OnKey(uint32_t /*key*/) { return S_FALSE; } // ToolKey
    virtual HRESULT OnChar(uint32_t /*character*/) { return S_FALSE; }
    virtual HRESULT OnDeadChar(uint32_t /*character*/) { return S_FALSE; }
    virtual HRESULT OnCommand(const InvokedItem& /*command*/) { return S_FALSE; }

    // ---- the document ----
    virtual void OnSelectionChanging(bool /*hasObjects*/) {}
    virtual void OnSelectionChanged(bool /*hasObjects*/) {}
    virtual void OnDocumentActivated() {}
    virtual void OnDocumentDeactivated() {}
    virtual void OnFinishRequest() {}  // ToolMessage::finishEdits
    virtual void OnDocumentNotify() {} // ToolEvent::finishWork: it is about to be saved or copied
    virtual void OnNotify(IVnxTool* /*sender*/, uint32_t /*code*/, void* /*record*/) {} // CoreNotify
    virtual HRESULT OnOtherEvent(IVnxTool* /*sender*/, uint32_t /*code*/, void* /*record*/) { return S_FALSE; }
    virtual void PreEvent(IVnxTool* /*sender*/, uint32_t /*code*/, void* /*record*/) {} // before all but "leave"

    // ---- what it shows. The device inverts, with a black pen and no brush, and is put right again afterwards ----
    virtual void OnPaint(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {}     // its lasting marks
    virtual void OnCover(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {}     // opaque, and only in updates
    virtual void PaintInView(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {} // for RepaintAllViews
    virtual void PaintFeedback(IVnxView& /*view*/, IVnxMapper& /*mapper*/, HDC /*dc*/) {
    }                              // what comes and goes by itself
    virtual void ShowFeedback() {} // counted, with the next one
    virtual void HideFeedback() {}
    // Takes the marks away, changes what they show, and draws them again.
    void changeMarks(const std::function<void()>& change);
    void RepaintAllViews(); // calls PaintInView for each view that shows marks
    using Painter = std::function<void(IVnxMapper& mapper, HDC dc)>;
    static void paintOver(IVnxView& view, const Painter& paint); // at once, on what the window shows
    static void scrollTo(IVnxView& view, const RECT& area);      // in pixels; what is seen already stays

    // ---- readouts and the markers of rulers. The source names another UI manager than the document's ----
    void ShowPositionReadout(POINT at, IUnknown* source = nullptr);
    void ShowSizeReadout(POINT size, IUnknown* source = nullptr);
    void ClearSizeReadout(IUnknown* source = nullptr);
    void ShowAngleReadout(float degrees, IUnknown* source = nullptr);
    void ShowLengthReadout(int length, IUnknown* source = nullptr);
    void ShowSelectionReadout(IUnknown* source = nullptr);
    void ShowDrag(POINT start, POINT current); // place and size, and both ends on the rulers
    void SetRulerStartMarker(POINT at);
    void SetRulerEndMarker(POINT at);
    void ClearRulerEndMarker();

    // ---- help ----
    uint32_t heldKeys() const;                                     // ModifierKey and HeldButton
    bool IsLayerEditable() const;                                  // the active one
    ShapeStyles defaultStyles(const ShapeImport& import);          // of the next shape; never nothing to be seen
    int32_t askForStyle(uint32_t kind, const ShapeImport& import); // the host's current one; -1: none
    // The style that new shapes get, by its recordFillStyle and so on, with one use for the caller; -1: none.
    int32_t GetDefaultStyle(uint32_t kind);
    void leave(); // takes itself out of its host

    // Borrowed: they outlive the tool's time with them. Null before and after.
    IVnxDocument* document = nullptr;
    IVnxToolHost* host = nullptr;
    Holder<IVnxView> view;
    GUID category; // under which it was started

    bool leavesOnRequest = false;
    bool wantsDoubleClicks = false; // else each is a press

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
    uint32_t doubleClicked = 0; // buttons whose release is still to come, as bits
    HRESULT doubleClickAnswer = S_FALSE;
};
