// Edits a star or polygon: its frame, or the nodes of one arm, which also change the other arms.
#pragma once

#include "drawing_tools/shapes/frame_tool.h"
#include "drawing_tools/shapes/star_shape.h"

constexpr CLSID CLSID_StarTool = {0x1BE7FFD9, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};

class CStarTool final : public CFrameTool {
public:
    CStarTool() { mode = EditMode::star; }

private:
    HRESULT readRecord(tagVNXTRANSPORTHEADER& record) override { return star.read(record) ? S_OK : E_FAIL; }
    HRESULT writeFrame(const ObjectFrame& changed) override;
    OutlineHolder outline() const override { return star.outline(dragged); }
    void drawOwnHandles(HDC dc, IVnxMapper& mapper) const override;

    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    enum class Marks { shown, notShown }; // notShown while the tool starts
    void editNodes(bool wanted, Marks marks = Marks::shown);
    HRESULT change(const StarShape& wanted);

    StarShape star;
    // The tool for the nodes, which gets events before this one; null while the frame is edited.
    Holder<IVnxTool> nodes;
};
