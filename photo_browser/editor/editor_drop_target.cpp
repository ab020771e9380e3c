#include "photo_browser/editor/editor_drop_target.h"

#include "interface/modal_state.h"
#include "photo_browser/base/editor_formats.h"
#include "photo_browser/files/drag_files.h"

HRESULT EditorDropTarget::DragEnter(IDataObject* data, DWORD keys, POINT point, DWORD* effect) {
    const std::vector<std::string> files = FilesIn(*data);
    file = files.size() == 1 && CanEditorOpenImageType(KpxGetImageType(files[0].c_str())) ? files[0] : "";
    return DragOver(keys, point, effect);
}

HRESULT EditorDropTarget::DragOver(DWORD, POINT, DWORD* effect) {
    // Somebody who drops a picture on changed pages wants to place it there, not to replace them.
    const bool arePagesChanged = editor.GetPages() && editor.HasChanges();
    const bool isWelcome = !file.empty() && !HasModalState(editor) && !arePagesChanged;
    *effect = isWelcome ? DROPEFFECT_COPY : DROPEFFECT_NONE;
    return S_OK;
}

HRESULT EditorDropTarget::DragLeave() {
    file.clear();
    return S_OK;
}

HRESULT EditorDropTarget::Drop(IDataObject*, DWORD keys, POINT point, DWORD* effect) {
    DragOver(keys, point, effect);
    if (*effect != DROPEFFECT_NONE) {
        if (!editor.OpenFile(std::string(file), nullptr)) *effect = DROPEFFECT_NONE;
        // Keys meant for the shown picture would otherwise change the file that is selected in the browser. That also
        // holds if the user goes on editing the previous picture.
        SetFocus(editor);
    }
    return DragLeave();
}
