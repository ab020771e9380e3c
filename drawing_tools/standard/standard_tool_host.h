// Starts the tools that each document has, and those that the user starts by commands. Has no marks and handles no
// mouse events.
#pragma once

#include "drawing_tools/base/tool_base.h"
#include "drawing_tools/standard/command_set.h"
#include "drawing_tools/standard/outside_filter.h"
#include "drawing_tools/standard/status_readout.h"

class CStandardToolHost final : public CToolBase {
private:
    HRESULT OnAttach(HWND mainFrame) override;
    void OnDetach() override { status->connect(nullptr); }
    void OnViewActivated(IVnxView& active) override;
    void OnViewDeactivated(IVnxView&) override;
    void OnDocumentActivated() override { commands.refresh(); }
    void OnSelectionChanged(bool) override { enableCommands(); }
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT OnCommand(const InvokedItem& command) override;

    HRESULT startPermanentTools();
    void disableMissingTools() const;
    HRESULT carryOut(int item);
    void endOthers(); // ends tools that were started by commands
    void startFor(int item, const CLSID& toolClass);
    void start(const Holder<IVnxTool>& tool, const GUID& id);
    void startLine(); // starts no tool if the command's data isn't a LineKind
    void startShape();

    void enableCommands() const;

    CommandSet commands;     // the document's commands
    CommandSet viewCommands; // commands of the active view
    OutsideFilter filter;
    const Holder<CStatusReadout> status = Holder<CStatusReadout>::take(new CStatusReadout);
};
