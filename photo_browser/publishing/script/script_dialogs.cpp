/*
 * Connects a script's questions to the program's message boxes and file dialog, with both
 * functions holding the owner window by value so that they can be called after scriptDialogs() has
 * returned.
 */
#include "photo_browser/publishing/script/script_dialogs.h"

#include "KPX5Res_galleries_ids.h"
#include "KPX5Res_program_ids.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/classes/file_dialog.h"
#include "platform/windows/dialogs/message_buttons.h"

ScriptDialogs scriptDialogs(HWND owner) {
    const auto ask = [owner](const std::string& text, const std::string& caption, UINT type) {
        // Without the extra button the usual message box is enough.
        if (!(type & offersEnd)) return AppMessageBox(owner, text, type, caption);
        MessageButtons usual = messageButtons(type);
        // Added after the usual buttons, whose default and escape ids stay the same, so Enter and
        // Escape don't end the script.
        usual.buttons.push_back({endScript, GetAppText(KPX5Res_ids::EndTemplate)});
        const ModalScope modal(owner);
        const MessageSign sign = usual.sign == MessageSign::None ? MessageSign::Warning : usual.sign;
        return ShowMessage(owner, text, caption.empty() ? GetAppText(KPX5Res_ids::ProgramName) : caption, sign,
                           usual.buttons, usual.defaultId, usual.escapeId);
    };
    const auto chooseFile = [owner](const ScriptFileQuestion& question) {
        CFileDialog dialog(question.toSave ? CFileDialog::Purpose::Save : CFileDialog::Purpose::Open, owner);
        dialog.path = question.path;
        dialog.filter = question.filter;
        dialog.defaultExtension = question.extension;
        // Must exist until DoModal() returns.
        const ModalScope modal(owner);
        return dialog.DoModal() == IDOK ? dialog.path : std::string();
    };
    return {ask, chooseFile};
}
