// Saves the document of a window, and follows its file while others change, rename or move it.
#include "KPX5Res_editor_ids.h"
#include "file_dialogs/file_dialogs.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/editor/document_window.h"
#include "photo_browser/editor_views/page_view.h"
#include "platform/base/file.h"
#include "platform/base/may_write.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/moved_files.h"
#include "platform/shell/trash.h"
#include "platform/shell/volumes.h"
#include "platform/windows/modal_loop.h"

namespace ids = KPX5Res_ids;

// ---- saving ---------------------------------------------------------------------------------------------------------

bool DocumentWindow::Save() {
    if (!IsCommandEnabled(ViewCommand::Save) || !finishEdits()) return false;
    if (isOutOfReach(path) || IsUnsavedCopy(path)) return SaveAs(false);
    // Writing a photograph again only reduces its quality.
    if (fileInfo(path) && !HasChanges() && !watch.WasWritten()) return true;
    if (path.empty() || !view->CanReplace(path) || !ReplaceFile::open(path)) return SaveAs(false);
    return save({.path = path, .keepsFormat = true});
}

// Asks if another program has written the file since it was read, even if OnTimer() has told so.
bool DocumentWindow::mayReplaceFile() {
    while (watch.IsOtherNow()) {
        FileWatch asked = watch;
        asked.Acknowledge();
        if (ask(ids::FileChangedMeanwhile, MB_YESNO | MB_DEFBUTTON2) != IDYES) {
            watch.Refuse();
            return false;
        }
        watch = asked;
        watch.Rename(path); // it may have been renamed while the question was open
    }
    return true;
}

bool DocumentWindow::SaveAs(bool selectionOnly) {
    if (!IsCommandEnabled(ViewCommand::Save) || (selectionOnly && !IsCommandEnabled(ViewCommand::SaveSelection)) ||
        !finishEdits())
        return false;
    UINT flags = OsdTypeOfName;
    if (selectionOnly || context->GetEditorSaveAsPreferRegPath()) flags |= OsdLastFolderFirst;
    if (selectionOnly) flags |= OsdUniqueName;
    const std::string types = view->GetDocumentName();
    if (types.empty()) flags |= OsdBitmapFormats;
    if (path.empty()) flags |= OsdLastFolderFirst;
    SaveRequest request{.path = path, .selectionOnly = selectionOnly};
    if (path.empty() || isOutOfReach(path) || IsUnsavedCopy(path) || !mayWrite(path::parent(path)))
        request.path = path::join(context->GetMyPicturesFolder(false),
                                  path.empty() ? GetAppText(unnamed()) : path::fileName(path));
    {
        const ModalScope modal(*this);
        const char* section = selectionOnly ? "OpenSaveDlgs\\EditorSaveSelected"
                              : GetPages()  ? "OpenSaveDlgs\\EditorSavePages" // its file types have other indexes
                                            : "OpenSaveDlgs\\EditorSave";
        if (OsdDoSaveDialog(flags, section, *this, nullptr, 0, types.empty() ? nullptr : types.c_str(), nullptr,
                            request.path) != IDOK)
            return false;
    }
    return save(request);
}

bool DocumentWindow::save(SaveRequest request) {
    const CWaitCursor wait;
    request.origin = isOutOfReach(path) ? "" : path;
    const auto mayReplace = [&] {
        // While a question was open, the file may have been renamed and another one may have taken its name.
        const bool may = mayReplaceFile() && path == request.origin;
        request.originIsNewer = watch.WasWritten();
        return may;
    };
    if (request.keepsFormat || path::sameFile(request.path, request.origin)) {
        if (!mayReplace()) return false;
        request.mayReplace = mayReplace;
    }
    if (!view->SaveFile(request)) return false;
    if (!request.savesPart) {
        const std::string source = original;
        // The dialog may have reached the original by another link.
        const bool isOriginal = !isOutOfReach(source) && path::sameEntry(request.path, source);
        setPath(isOriginal ? source : request.path);
        setUnsaved(Unsaved::Nothing);
        if (source.empty())
            folder.Open(path);
        else
            original = source;
    } else if (path::sameFile(request.path, path)) { // the part has replaced the whole document
        watch.Follow(path);
        SetModified(true);
    }
    return true;
}

// ---- the file -------------------------------------------------------------------------------------------------------

void DocumentWindow::setPath(const std::string& file) {
    if (file != path) original = file; // a copy that is read again remains a copy
    path = file;
    watch.Follow(path);
    updateTitle();
}

void DocumentWindow::FollowFile(const MovedFiles& moved) {
    if (const auto there = moved.find(opened)) opened = *there;
    const auto newPath = [&](const std::string& file) {
        const auto now = file.empty() ? std::nullopt : moved.find(file);
        return now && !isInTrash(*now) ? now : std::nullopt; // a deleted picture can still be saved in its old place
    };
    const std::string place = path::parent(original), newPlace = moved.find(place).value_or(place);
    const auto now = newPath(path), source = newPath(original);
    // While a copy is shown, the steps stay in the original's folder, also if the original was moved out of it.
    if (source && (path == original || path::parent(*source) == newPlace)) original = *source;
    if (path::parent(original) != place) folder.Open(original);
    if (!now) return;
    path = *now;
    watch.Rename(path);
    updateTitle();
}

// Dialogs work on the shown document, so questions and scanned pictures wait until they are closed. The question also
// waits while another window is active, since the user may be changing the file there, and while any window works: a
// command that changes many files would stop until it is answered. While pages are being read, what was shown before
// may have to come back, and reading them once more would drop it.
void DocumentWindow::OnTimer(uintptr_t) {
    // Always called, since the file may be deleted meanwhile, and another one get its name.
    const bool hasChanged = watch.Look();
    if (HasModalState(*this) || GetCapture()) return;
    if (scanned) return takeScan();
    if (opening == Opening::WithWindow && !view) { // a dialog has prevented the closing
        PostMessage(GetParent(*this), WM_CLOSE);
        return;
    }
    if (GetPages() && GetPages()->IsReading()) return;
    if (!hasChanged || IsAnythingModal() || GetForegroundWindow() != GetTopLevel(*this) || !watch.HasChanged()) return;
    // The question appears unexpectedly, so a key that was meant for the picture mustn't discard changes.
    const int answer =
        HasChanges() ? ask(ids::FileAndPictureChanged, MB_YESNO | MB_DEFBUTTON2) : ask(ids::FileChanged, MB_YESNO);
    if (answer == IDYES) readAgain();
}
