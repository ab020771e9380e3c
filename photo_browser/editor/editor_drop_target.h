// Opens a single picture file that is dropped on an editor.
#pragma once

#include "photo_browser/editor/document_window.h"
#include "platform/objects/component.h"

class EditorDropTarget : public Component<IDropTarget> {
public:
    explicit EditorDropTarget(DocumentWindow& editor)
        : editor(editor) {}

    HRESULT DragEnter(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override;
    HRESULT DragOver(DWORD keys, POINT point, DWORD* effect) override;
    HRESULT DragLeave() override;
    HRESULT Drop(IDataObject* data, DWORD keys, POINT point, DWORD* effect) override;

private:
    DocumentWindow& editor;
    std::string file; // the dragged file; "" if it can't be opened
};
