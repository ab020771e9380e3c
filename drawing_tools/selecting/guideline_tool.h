// Drags guidelines and the origin of the rulers, while the selecting tool is the one that works.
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
    bool canEdit(int page) const; // guidelines that are shown, and not locked
    Holder<CStdNode> lineAt(IVnxMapper& mapper, int page, POINT point) const;
    POINT snapped(POINT point) const;
    void showCursor() const;
    void drawLines(HDC dc, IVnxMapper& mapper, POINT at) const;
    HRESULT store(POINT at) const;

    // Borrowed as the document is, whose parts they are: it owns this tool, and would never be freed.
    IVnxGuidelines* guidelines = nullptr;
    IVnxVirtualLayers* layers = nullptr;
    Work work = Work::none;
    Holder<CStdNode> line; // that is moved
    bool isHorizontal = false;
    POINT before;         // where it was, or the origin
    bool isInside = true; // of what the view shows; elsewhere a line is dropped to get rid of it
};
