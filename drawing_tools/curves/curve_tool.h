// Edits the nodes of a curve.
#pragma once

#include "drawing_tools/curves/node_tool.h"

constexpr CLSID CLSID_CurveTool = {0x1BE7FFDC, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};

class CCurveTool final : public CNodeTool {
public:
    // pathOfObject: edits the path of another object, such as a text or a blend, for the tool that edits the object.
    // That one creates this tool, names the object with ToolMessage::editObject, and starts it.
    enum class Curve { itself, pathOfObject };
    explicit CCurveTool(Curve curve = Curve::itself)
        : isPath(curve == Curve::pathOfObject) {}

private:
    HRESULT OnAttach(HWND mainFrame) override;
    HRESULT OnCommand(const InvokedItem& command) override;
    HRESULT readNodes() override;
    HRESULT writeNodes() override;
    bool mayEmpty() const override { return !isPath; }
    bool keepsClicksBeside() const override { return !isPath; } // another part of the object can be there
    void onEmptied() override { deleteObject(); }
    bool joinsEnds() const override;

    const bool isPath;
};
