// Drags guidelines and the origin of the rulers while the selecting tool is active.
#pragma once

#include "drawing/document/guideline.h"
#include "drawing_tools/base/pointer_tool.h"

class IVnxGuidelines;
class IVnxVirtualLayers;

class CGuidelineTool final : public CPointerTool {
public:
    CGuidelineTool();

private:
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    HRESULT OnCommand(const InvokedItem& command) override;
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT OnSetCursor(IVnxView& over) override;
    HRESULT OnLButtonDown(IVnxView& over, POINT at) override;
    HRESULT OnPress(POINT inWindow, IVnxMapper& mapper) override;
    void TrackPoint(POINT& current) override;
    void SetEndPoint(POINT& end) override;
    void DrawFeedback(HDC dc, IVnxMapper& mapper, POINT start, POINT current) override;
    HRESULT Commit(IVnxMapper& mapper, POINT start, POINT end) override;
    void OnCancel() override { end(); }

    enum class Work { none, add, move, moveOrigin };
    HRESULT begin(Work next, bool horizontal);
    void end();
    bool canEdit(int page) const; // whether the layer of the guidelines is visible and not locked
    Holder<CStdNode> lineAt(IVnxMapper& mapper, int page, POINT point) const;
    POINT snapped(POINT point) const;
    void showCursor() const;
    void drawLines(HDC dc, IVnxMapper& mapper, POINT at) const;
    HRESULT store(POINT at) const;

    // These belong to the document, which also owns this tool. References to them would keep the document alive
    // forever.
    IVnxGuidelines* guidelines = nullptr;
    IVnxVirtualLayers* layers = nullptr;
    Work work = Work::none;
    Holder<CStdNode> line; // the guideline that is being moved
    bool isHorizontal = false;
    POINT before;         // the previous position of the guideline or the origin
    bool isInside = true; // whether the mouse is inside the view; a guideline that is dropped outside is deleted
};
