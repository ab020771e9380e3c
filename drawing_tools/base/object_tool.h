// Base class of tools that edit one object by its own handles: the first selected object, or the one that
// ToolMessage::editObject names.
//
// A derived tool reads the object in ReloadObject() and draws its handles in OnPaint(). After a drag it calls
// ApplyObjectData() with a new record, within its own UndoStep.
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

    // Reads the object again. If `redraw` is set, the marks must be updated, too: see changeMarks().
    virtual HRESULT ReloadObject(bool /*redraw*/) { return S_OK; }
    // Writes the record to the object or, if the object comes from the selection, to all selected objects. Doesn't
    // cause a ReloadObject().
    HRESULT ApplyObjectData(tagVNXTRANSPORTHEADER* record, bool redrawsSelection);
    // Does the same with a function that changes the object.
    HRESULT changeObject(Redraw redraw, const std::function<HRESULT()>& change);
    // Called on the page of the object, except during a drag.
    virtual void OnHover(IVnxMapper& /*mapper*/, POINT /*inWindow*/) {}
    bool isOnPage(IVnxView& view) const; // false if the view shows another page, and so no marks
    // The position of the pointer in the active view if the left button is pressed. For tools that are started by a
    // click and begin at that position.
    std::optional<POINT> clickedAt() const;

    HRESULT OnAttach(HWND mainFrame) override; // derived tools call it first, and then their ReloadObject()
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

    void editSame(const CObjectTool& other); // to be called before this tool is started
    Holder<IVnxSelection> selection() const;
    bool isOfView(const InvokedItem& command) const; // a command of the active view, and no drag is going on
    void deleteObject();                             // also ends the tool

    Holder<IVnxDrawObject> object;
    Holder<IVnxUIManager> commands; // the document's commands
    int page = 0;                   // the page of the selection
    HCURSOR overHandle = nullptr;   // replaces the usual cursor; owned by the resource library
    bool hasSwitchedOption = false; // has switched ObjectCommands::constrained by a key that is still pressed

private:
    HRESULT bind(const EditedObject& named);
    void reload();

    bool isFromSelection = true;
    bool isWriting = false;
};
