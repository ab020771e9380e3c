// Edits a blend: either its path, or one of the two end objects with that object's own tool. A click chooses the part.
// The ends of the path always lie at the centres of the end objects.
#pragma once

#include "drawing_tools/base/object_tool.h"

constexpr CLSID CLSID_BlendTool = {0x1BE7FFE4, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};

class CBlendTool final : public CObjectTool {
private:
    enum class Part { start, path, end }; // in the order in which the blend contains them

    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override;
    HRESULT ReloadObject(bool redraw) override;
    void OnPaint(IVnxView& view, IVnxMapper& mapper, HDC dc) override;
    HRESULT OnCommand(const InvokedItem& command) override;
    void OnSelectionChanged(bool hasObjects) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;

    bool findParts();
    Holder<IVnxDrawObject> implementation(Part part) const;
    HRESULT edit(Part part);
    HRESULT pick(const PointerEvent& click);

    void joinParts();
    void movePathEnd(bool atStart, POINT to);

    using Apply = HRESULT (CBlendTool::*)(IVnxDrawObject& object, uint32_t style, const ShapeImport& import);
    HRESULT applyStyle(IVnxDrawObject& object, uint32_t style, const ShapeImport& import);
    HRESULT applyColor(IVnxDrawObject& object, uint32_t style, const ShapeImport& import);

    tagOBJECTDATA parts[3];
    Part edited = Part::path;
    Holder<IVnxTool> editor; // the tool for the edited part; it gets events before this tool
    OutlineHolder path;      // the outline that OnPaint() draws
    bool isReplaying = false;
};
