// A press of the left button, a drag and its release, with an outline that follows the mouse. Views may scroll, zoom
// and paint meanwhile: the outline belongs to what the tool draws over them.
#pragma once

#include <optional>

#include "drawing_tools/base/tool_base.h"
#include "platform/classes/gdi_objects.h"

class CDragTool : public CToolBase {
protected:
    // ---- what a tool does with it, in this order. Points are in document units, and may be moved ----
    virtual HRESULT OnPress(POINT /*inWindow*/, IVnxMapper& /*mapper*/) { return S_OK; } // anything else: no drag
    virtual HRESULT BeginFeedback() { return S_OK; }                                     // a failure: no drag
    virtual void SetStartPoint(POINT& /*start*/) {}
    virtual void TrackPoint(POINT& /*current*/) {}
    // Inverts, with the pen of the feedback and no brush.
    virtual void DrawFeedback(HDC /*dc*/, IVnxMapper& /*mapper*/, POINT /*start*/, POINT /*current*/) {}
    virtual void SetEndPoint(POINT& /*end*/) {}
    virtual void EndFeedback() {}
    virtual HRESULT Commit(IVnxMapper& /*mapper*/, POINT /*start*/, POINT /*end*/) {
        return S_OK;
    }                          // S_FALSE: no change
    virtual void OnCancel() {} // instead; also by Esc while nothing is dragged
    // What Commit answered, or S_FALSE; the answer is that of the release.
    virtual HRESULT OnDragEnded(IVnxView& /*view*/, POINT /*inWindow*/, HRESULT result) { return result; }

    HRESULT OnLButtonDown(IVnxView& view, POINT at) override;
    HRESULT OnMouseMove(IVnxView& view, POINT at) override;
    HRESULT OnLButtonUp(IVnxView& view, POINT at) override;
    HRESULT OnKey(uint32_t key) override;
    void OnViewDeactivated(IVnxView& view) override { cancelIn(view); }
    void OnViewDestroyed(IVnxView& view) override { cancelIn(view); }
    void OnViewRemoved(IVnxView& view) override { cancelIn(view); }
    void PaintFeedback(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    void ShowFeedback() override;
    void HideFeedback() override;

    bool isDragging() const { return drag.has_value(); }
    bool isFeedbackShown() const { return hidings == 0; }
    IVnxView& dragView() const { return *drag->view; } // these three while it is dragging
    IVnxMapper& dragMapper() const { return *drag->mapper; }
    POINT dragStart() const { return drag->start; }
    void CancelTrack();
    void TrackAgain(const std::function<void()>& change = {}); // changes what the outline follows from
    static POINT toDocument(IVnxMapper& mapper, POINT inWindow);

    int dragPage = 1;        // where it began, also for Commit
    bool asksOthers = true;  // who may refuse that a drag begins
    bool wasRefused = false; // until the button is released
    CPen feedbackPen = CreatePen(PS_SOLID, 0, RGB(0, 0, 255));

private:
    struct Drag {
        Holder<IVnxView> view;
        Holder<IVnxMapper> mapper;
        POINT start, current;  // as the tool moved them
        POINT last;            // where the mouse was
        bool hasMoved = false; // before that nothing is shown
    };
    HRESULT endDrag(POINT inWindow, bool isCancelled);
    void cancelIn(const IVnxView& view);
    void drawFeedback();

    std::optional<Drag> drag;
    int hidings = 2; // one while nothing is dragged, one by the host
};
