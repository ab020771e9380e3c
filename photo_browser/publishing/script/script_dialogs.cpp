#include "photo_browser/publishing/script/script_dialogs.h"

#include "interface/modal_state.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/classes/file_dialog.h"

ScriptDialogs scriptDialogs(HWND owner) {
    const auto ask = [owner](const std::string& text, const std::string& caption, UINT type) {
        return AppMessageBox(owner, text, type, caption);
    };
    const auto chooseFile = [owner](const ScriptFileQuestion& question) {
        CFileDialog dialog(question.toSave ? CFileDialog::Purpose::Save : CFileDialog::Purpose::Open, owner);
        dialog.path = question.path;
        dialog.filter = question.filter;
        dialog.defaultExtension = question.extension;
        const ModalScope modal(owner);
        return dialog.DoModal() == IDOK ? dialog.path : std::string();
    };
    return {ask, chooseFile};
}
