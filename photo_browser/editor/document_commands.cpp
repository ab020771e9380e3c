// The editor's commands for documents and files.
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"
#include "KPX5Res_main_frame_ids.h"
#include "file_dialogs/file_dialogs.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/scanning.h"
#include "photo_browser/editor/editor_commands.h"
#include "photo_browser/editor_views/page_view.h"
#include "platform/base/path.h"
#include "platform/classes/print_dialog.h"
#include "platform/classes/wait_cursor.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/stored_data.h"

namespace ids = KPX5Res_ids;

namespace {
using Commands = CommandFamily<CEditorWnd>;

// The dialog starts at the current file, or at a placeholder name in the pictures folder if there
// is none. The same variable then receives the chosen path.
void open(CEditorWnd& editor) {
    std::string path = editor.GetPath();
    if (path.empty())
        path = path::join(editor.GetAppContext().GetMyPicturesFolder(false), GetAppText(ids::UnnamedPicture));
    {
        // The block ends this scope before OpenFile() is called, so it covers the dialog but not
        // the opening of the file.
        const ModalScope modal(editor);
        if (OsdDoOpenDialog(OsdBitmapFormats | OsdVectorFormats, "OpenSaveDlgs\\EditorOpen", editor, nullptr, 0,
                            nullptr, path) != IDOK)
            return;
    }
    editor.OpenFile(path, nullptr);
}

void choosePaper(CEditorWnd& editor) {
    // The dialog works on usualPrinter() and not on a member of the editor. The flag is set just
    // on OK, so cancelling leaves it as it was.
    const ModalScope modal(editor);
    if (CPaperDialog(usualPrinter(), editor).DoModal() == IDOK) usualPrinter().isPaperForPages = true;
}

// What the view can copy by its own command takes precedence. Otherwise the view fills a data
// object, and if it fails to, the clipboard keeps its former content.
void copy(CEditorWnd& editor) {
    if (editor.IsCommandEnabled(ViewCommand::CopyItself)) return editor.GetView()->DoCommand(ViewCommand::CopyItself);
    const CWaitCursor wait;
    // The holder takes over the first reference. OleSetClipboard() adds its own, so the object
    // outlives this function.
    const auto data = Holder<IDataObject>::take(new StoredData);
    if (editor.GetView()->CopyToDataObject(data.get(), true)) OleSetClipboard(data.get());
}
// Without a selection the whole page is copied, unless the user is editing a text.
bool canCopy(CEditorWnd& editor) {
    return editor.IsCommandEnabled(ViewCommand::CopyItself) ||
           (editor.IsCommandEnabled(ViewCommand::Copy) && !editor.GetView()->IsEditingText());
}

// Mirrors copy(): the view's own command comes first, and anything else is opened in the editor as
// a data object. The holder releases the reference that OleGetClipboard() hands out.
void paste(CEditorWnd& editor) {
    if (editor.IsCommandEnabled(ViewCommand::PasteItself)) return editor.GetView()->DoCommand(ViewCommand::PasteItself);
    Holder<IDataObject> data;
    if (SUCCEEDED(OleGetClipboard(data.out()))) editor.OpenDataObject(data.get());
}
bool canPaste(CEditorWnd& editor) {
    // While pages are edited, pasting never replaces them by a picture, even if the text being edited can't use it.
    const bool arePagesEdited = editor.GetPages() && editor.GetPages()->GetEditing();
    // Windows converts between bitmap formats, so CF_DIB is also reported as available if a
    // program has only supplied CF_BITMAP.
    return editor.IsCommandEnabled(ViewCommand::PasteItself) || (!arePagesEdited && IsClipboardFormatAvailable(CF_DIB));
}

// The step is captured by value because the two functions are kept in the command table long after
// this call has returned.
WindowCommand<CEditorWnd> goTo(UINT id, PictureStep step) {
    return {.id = id,
            .run = [step](CEditorWnd& editor) { editor.GoTo(step); },
            .canRun = [step](CEditorWnd& editor) { return editor.CanGoTo(step); }};
}

// The way is added to the current page, and pages count from 1. With five pages, the next page
// after 5 would be 6 and the one before 1 would be 0; both are refused by canRun. The run function
// uses the view without testing it, so it relies on canRun having been asked.
WindowCommand<CEditorWnd> turnPage(UINT id, int way) {
    const auto target = [way](CEditorWnd& editor) { return editor.GetView()->GetCurrentPage() + way; };
    return {.id = id,
            .run =
                [target](CEditorWnd& editor) {
                    const CWaitCursor wait;
                    editor.GetView()->SetCurrentPage(target(editor));
                },
            .canRun =
                [target](CEditorWnd& editor) {
                    // The view is tested first, since target() dereferences it.
                    return editor.GetView() && target(editor) >= 1 &&
                           target(editor) <= editor.GetView()->GetPageCount();
                }};
}

// Save and Save as depend on the same condition, while saving a selection has its own. Closing is
// posted to the parent and not sent, so that the command has returned before the frame starts to
// destroy the editor in which it runs. The page and file steps come from the two factories above,
// which keep each action together with its condition.
const Commands documentCommands{
    {.id = ids::EditorOpen, .run = open},
    {.id = ids::OpenAgain, .run = &CEditorWnd::OpenAgain, .canRun = &CEditorWnd::CanOpenAgain},
    {.id = ids::EditorSave, .run = &CEditorWnd::Save, .canRun = Can(ViewCommand::Save)},
    {.id = ids::EditorSaveAs,
     .run = [](CEditorWnd& editor) { editor.SaveAs(false); },
     .canRun = Can(ViewCommand::Save)},
    {.id = ids::SaveSelectionAs,
     .run = [](CEditorWnd& editor) { editor.SaveAs(true); },
     .canRun = Can(ViewCommand::SaveSelection)},
    ToView(ids::EditorPrint, ViewCommand::Print),
    {.id = ids::ChoosePaper, .run = choosePaper},
    ToView(ids::ShowHistogram, ViewCommand::Information),
    {.id = ids::ScanIntoEditor,
     .run = [](CEditorWnd& editor) { ScanPicture(editor); },
     .canRun = [](CEditorWnd&) { return HasScanner(); }},
    {.id = ids::DeleteFile,
     .run = &CEditorWnd::DeleteFile,
     .canRun = [](CEditorWnd& editor) { return !editor.GetPath().empty(); }},
    {.id = ids::FillScreen, .run = &CEditorWnd::ToggleFullScreen, .isChecked = &CEditorWnd::IsFullScreen},
    {.id = ids::ReturnToBrowser, .run = &CEditorWnd::ReturnToBrowser},
    {.id = ids::CloseEditor, .run = [](CEditorWnd& editor) { PostMessage(GetParent(editor), WM_CLOSE); }},
    goTo(ids::FirstFile, PictureStep::First),
    goTo(ids::PreviousFile, PictureStep::Previous),
    goTo(ids::NextFile, PictureStep::Next),
    goTo(ids::LastFile, PictureStep::Last),
    turnPage(ids::PreviousPage, -1),
    turnPage(ids::NextPage, 1),

    ToView(ids::EditorCut, ViewCommand::CutItself),
    {.id = ids::EditorCopy, .run = copy, .canRun = canCopy},
    {.id = ids::EditorPaste, .run = paste, .canRun = canPaste},
    ToView(ids::SelectWholePicture, ViewCommand::SelectAll),
    ToView(ids::EditorUndo, ViewCommand::Undo),
    ToView(ids::ExportPagesPdf, ViewCommand::PageCommand),
};
} // namespace
