// A drag with the left button: press, movement, release, with an outline that follows the pointer. Views can scroll,
// zoom and paint during the drag, since they draw the outline themselves.
#pragma once

#include <optional>

#include "drawing_tools/base/tool_base.h"
#include "platform/classes/gdi_objects.h"

class CDragTool : public CToolBase {
protected:
    // ---- called during a drag, in this order. Points are in document units, and tools can change them ----
    virtual HRESULT OnPress(POINT /*inWindow*/, IVnxMapper& /*mapper*/) { return S_OK; } // only S_OK begins the drag
    virtual HRESULT BeginFeedback() { return S_OK; }                                     // a failure prevents the drag
    virtual void SetStartPoint(POINT& /*start*/) {}
    virtual void TrackPoint(POINT& /*current*/) {}
    // Draws the outline. The device inverts and has the pen feedbackPen and no brush.
    virtual void DrawFeedback(HDC /*dc*/, IVnxMapper& /*mapper*/, POINT /*start*/, POINT /*current*/) {}
    virtual void SetEndPoint(POINT& /*end*/) {}
    virtual void EndFeedback() {}
    virtual HRESULT Commit(IVnxMapper& /*mapper*/, POINT /*start*/, POINT /*end*/) {
        return S_OK;
    }                          // returns S_FALSE if nothing has changed
    virtual void OnCancel() {} // called instead of Commit(), and by CPointerTool also for Escape without a drag
    // `result` is that of Commit(), or S_FALSE after a cancellation. The return value becomes that of OnLButtonUp().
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
    IVnxView& dragView() const { return *drag->view; } // these three may only be called during a drag
    IVnxMapper& dragMapper() const { return *drag->mapper; }
    POINT dragStart() const { return drag->start; }
    void CancelTrack();
    // Hides the outline, calls `change`, and calculates the outline again.
    void TrackAgain(const std::function<void()>& change = {});
    static POINT toDocument(IVnxMapper& mapper, POINT inWindow);

    int dragPage = 1;        // the page on which the drag began; still valid in Commit()
    bool asksOthers = true;  // other tools may refuse the drag (ToolMessage::dragBegins)
    bool wasRefused = false; // another tool has refused the drag; reset when the button is released
    CPen feedbackPen = CreatePen(PS_SOLID, 0, RGB(0, 0, 255));

private:
    struct Drag {
        Holder<IVnxView> view;
        Holder<IVnxMapper> mapper;
        POINT start, current;  // as changed by the tool
        POINT last;            // the last position of the pointer
        bool hasMoved = false; // the outline is shown after the first movement
    };
    HRESULT endDrag(POINT inWindow, bool isCancelled);
    void cancelIn(const IVnxView& view);
    void drawFeedback();

    std::optional<Drag> drag;
    // The outline is shown when this is 0. Initially 2: nothing is dragged, and the host hasn't shown the marks yet.
    int hidings = 2;
};
