// Starts the tools that every document has, and those that its commands ask for. Of itself it shows nothing and leaves
// the mouse to others.
#pragma once

#include "drawing_tools/base/tool_base.h"
#include "drawing_tools/standard/command_set.h"

class CStandardToolHost final : public CToolBase {
private:
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDocumentActivated() override { commands.refresh(); }
    HRESULT OnCommand(const InvokedItem& command) override;

    HRESULT startPermanentTools();
    void disableMissingTools() const;
    HRESULT carryOut(int item);
    void endOthers(); // that are there for a while
    void startFor(int item, const CLSID& toolClass, const GUID& id = {});
    void start(const Holder<IVnxTool>& tool, const GUID& id);
    void startShape();

    CommandSet commands; // of the document
};
