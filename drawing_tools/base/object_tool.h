// Tools that edit one object by handles of its own: the first one that is selected, or the one that is named to them.
//
// A derived tool reads the object in ReloadObject, shows its handles in OnPaint, and answers a drag with a record for
// ApplyObjectData, inside an undo step of its own.
#pragma once

#include "drawing/document/draw_object.h"
#include "drawing_tools/base/drag_tool.h"
#include "drawing_tools/base/selection_change.h"
#include "drawing_tools/base/tool_commands.h"

struct tagVNXTRANSPORTHEADER;
class IVnxSelection;

class CObjectTool : public CDragTool {
protected:
    CObjectTool();
    ~CObjectTool() override;

    // Reads the object anew. With redraw between taking the marks away and drawing them: changeMarks().
    virtual HRESULT ReloadObject(bool /*redraw*/) { return S_OK; }
    // Writes a record into the object or, where it is selected, into all that is. Its own notices don't reload it.
    HRESULT ApplyObjectData(tagVNXTRANSPORTHEADER* record, bool redrawsSelection);
    HRESULT changeObject(Redraw redraw, const std::function<HRESULT()>& change); // the same in other ways
    virtual void OnHover(IVnxMapper& /*mapper*/, POINT /*inWindow*/) {} // on its page, while nothing is dragged
    bool isOnPage(IVnxView& view) const; // others show another page, and none of the marks
    // In pixels of the active view, while it is being clicked: a tool that starts begins with what is there.
    std::optional<POINT> clickedAt() const;

    HRESULT OnAttach(HWND mainFrame) override; // derived tools call it first, and then their ReloadObject
    void OnDetach() override;
    HRESULT OnSetCursor(IVnxView& view) override;
    HRESULT OnLButtonDown(IVnxView& view, POINT at) override;
    HRESULT OnMouseMove(IVnxView& view, POINT at) override;
    void OnViewAdded(IVnxView& view) override;
    void OnViewRemoved(IVnxView& view) override;
    void OnSelectionChanged(bool hasObjects) override;
    void OnNotify(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT OnCommand(const InvokedItem& command) override;
    HRESULT OnOtherEvent(IVnxTool* sender, uint32_t code, void* record) override;
    HRESULT OnDragEnded(IVnxView& view, POINT inWindow, HRESULT result) override;

    void editSame(const CObjectTool& other); // object, before this one starts
    Holder<IVnxSelection> selection() const;
    bool isOfView(const InvokedItem& command) const; // of the active one, while nothing is dragged
    void deleteObject();                             // and leaves

    Holder<IVnxDrawObject> object;
    Holder<IVnxUIManager> commands; // of the document
    int page = 0;                   // of the selection
    HCURSOR overHandle = nullptr;   // instead of the usual one; kept by its library
    bool hasSwitchedOption = false; // ObjectCommands::constrained, by a key that is still held

private:
    HRESULT bind(const EditedObject& named);
    void reload();

    bool isFromSelection = true;
    bool isWriting = false;
};
