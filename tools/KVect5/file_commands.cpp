// Opening, saving and printing drawings.
#include <algorithm>
#include <set>

#include <fmt/format.h>

#include "KVect5_window_ids.h"
#include "common/drawing/files.h"
#include "common/drawing/formats.h"
#include "common/drawing/printing.h"
#include "interface/drawing_progress.h"
#include "interface/modal_state.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/file_dialog.h"
#include "platform/classes/print_dialog.h"
#include "platform/classes/win_app.h"
#include "platform/objects/storage.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"
#include "tools/KVect5/drawing_window.h"

namespace ids = KVect5_ids;

namespace {
std::string text(UINT id) { return LoadString(GetResourceModule(), id); }

// Treats names such as "poster.v2" as names without an extension.
class TypedFileDialog : public CFileDialog {
public:
    using CFileDialog::CFileDialog;

private:
    // The replaced semicolons give each mask bars on both sides, so that only a whole mask can
    // match. With "|*.kmf;*.abc|" in the filter, "Poster.KMF" is found as "|*.kmf|", while
    // "poster.v2" finds no "|*.v2|" and counts as a name without an extension. Only the extension
    // is put into lower case, so the masks in the filter must already be, and the last mask needs
    // a bar after it.
    bool HasExtension(const std::string& name) const override {
        const std::string extension = path::extension(name);
        std::string masks = filter;
        std::ranges::replace(masks, ';', '|');
        return !extension.empty() && masks.find("|*" + lowerText(extension) + "|") != std::string::npos;
    }
};

// Returns an empty string if the user cancels; callers take that as the sign to stop.
std::string askForPath(CFileDialog::Purpose purpose, HWND owner, const std::string& filter, const char* extension,
                       const std::string& before = {}) {
    TypedFileDialog dialog(purpose, owner);
    dialog.filter = filter;
    dialog.defaultExtension = extension;
    dialog.path = before;
    return dialog.DoModal() == IDOK ? dialog.path : "";
}

std::string readableMasks() {
    // The set drops the duplicates of formats that share an extension and sorts the rest: ".b",
    // ".a" and ".b" become "*.a;*.b".
    std::set<std::string> masks;
    for (const DrawingFileFormat& format : drawingFileFormats)
        if (format.reader != DrawingFileFormat::notRead) masks.insert("*" + std::string(format.extension));
    return fmt::format("{}", fmt::join(masks, ";"));
}
} // namespace

// The second text goes below the message as it is, so callers can append further lines with
// details to the path.
void DrawingWindow::tellFailure(UINT what, const std::string& path) {
    const ModalScope modal(*this);
    MessageBox(*this, text(what) + "\n" + path, text(ids::WindowTitle), MB_ICONWARNING);
}

// A drawing without a file gets the general window title. SetWindowText doesn't repaint the client
// area, so this is requested separately, without erasing the background.
void DrawingWindow::showTitle() {
    const std::string name = file.empty() ? text(ids::WindowTitle) : path::fileName(file);
    SetWindowText(*this, isModified ? name + " *" : name);
    InvalidateRect(*this, nullptr, false);
}

// Changes to the current drawing are settled before a file is chosen. Missing pages are reported
// only after open() has succeeded, because a drawing can open without some of its pages.
void DrawingWindow::OnOpen() {
    if (!mayClose()) return;
    const std::string types = FormatString(GetResourceModule(), ids::DrawingFiles, readableMasks());
    const std::string path = askForPath(CFileDialog::Purpose::Open, *this, types, "");
    if (path.empty()) return;
    if (!open(path)) return tellFailure(ids::NotOpened, path);
    tellMissingPages();
}

void DrawingWindow::tellMissingPages() {
    if (!missingPages.empty()) tellFailure(ids::PagesMissing, file + "\n" + missingPages);
}

// Files of other programs are never replaced without asking. The same holds for drawings of the old version, since they
// can contain data that the new format doesn't store.
bool DrawingWindow::save() {
    // StgIsStorageFile returns S_OK just for existing compound files. "plan.kmf" in another
    // format, or deleted in the meantime, is therefore written directly, while a compound file,
    // another extension or an empty name leads to the dialog.
    return path::hasExtension(file, ".kmf") && StgIsStorageFile(file) != S_OK ? saveTo(file) : saveAs();
}

// A drawing opened from "plan.abc" is proposed as "plan", so the old extension doesn't get in the
// way of the new one. Cancelling counts as not saved.
bool DrawingWindow::saveAs() {
    // The dialog appends the extension of the chosen format.
    const std::string proposed = path::withExtension(file, "");
    const std::string path = askForPath(CFileDialog::Purpose::Save, *this, text(ids::SavedFiles), "kmf", proposed);
    return !path.empty() && saveTo(path);
}

// The extension alone decides between saving and exporting. An export leaves the file name as it
// was, and its false result makes mayClose() keep the drawing open.
bool DrawingWindow::saveTo(const std::string& path) {
    if (!path::hasExtension(path, ".kmf")) {
        exportTo(path);
        return false; // the drawing itself wasn't saved
    }
    if (FAILED(Holder<IVnxDocumentFile>::query(drawing.get())->SaveFile(path.c_str(), true))) {
        tellFailure(ids::NotSaved, path);
        return false;
    }
    // Set only after a successful save, so that after a failure the next save still goes to the
    // previous file. The title is built from this name and has to follow it.
    file = path;
    showTitle();
    return true;
}

// The drawing library asks for the options of the format and reports errors.
void DrawingWindow::exportTo(const std::string& path) {
    const ModalScope modal(*this);
    const auto makeWindow = [] {
        constexpr int barId = 3;
        return std::make_unique<CProgressWnd>(
            CProgressWnd::Looks{"DrawingExport", IDCANCEL, barId, text(ids::StopExport)});
    };
    const auto progress = Holder<IVnxProgress>::take(new DrawingProgress(
        makeWindow, *this, text(ids::ExportCaption), formatText(text(ids::WritingFile), {path::fileName(path)})));
    // Page 1 is used if the view leaves the variable untouched.
    int shown = 1;
    page.view->GetCurrentPage(&shown);
    Holder<IVnxDocumentFile>::query(drawing.get())
        ->ExportPages(path.c_str(), {.owner = *this, .page = shown, .progress = progress.get()});
    // Reached however the export ended, so the progress display doesn't stay behind after a
    // failure or a stop.
    progress->Show(false);
}

bool DrawingWindow::mayClose() {
    // Has to come before isModified is read, because storing the text can change the drawing.
    // There may be no drawing yet.
    if (drawing) drawing->RefreshTools(); // stores the text that the user is editing
    if (!isModified) return true;
    const ModalScope modal(*this);
    const std::vector<MessageButton> answers{
        {IDYES, text(ids::SaveChanges)}, {IDNO, text(ids::LoseChanges)}, {IDCANCEL, text(ids::KeepOpen)}};
    const int answer = ShowMessage(*this, text(ids::AskToSave), text(ids::WindowTitle), MessageSign::Question, answers,
                                   IDYES, IDCANCEL);
    // After "yes" the drawing may go only if save() succeeds. A failed save, a cancelled file
    // dialog or an export keeps it open.
    return answer == IDNO || (answer == IDYES && save());
}

Answer DrawingWindow::OnClose() {
    if (mayClose()) return {};
    return 0;
}

void DrawingWindow::OnPrint() {
    CPrintInfo info;
    // The range initially ends with the last page: for 4 pages, both the limit and the chosen end
    // are 4.
    info.maxPage = info.lastPage = drawing->GetPageCount();
    if (!PreparePrinting(info, *this)) return;
    // The name must be known before the device context is created from these printer settings.
    // Cancelling ends the command without printing.
    if (info.toFile)
        info.printer.outputFile = askForPath(CFileDialog::Purpose::Save, *this, text(ids::PrintedFiles), "pdf");
    if (info.toFile && info.printer.outputFile.empty()) return;
    const CPrinterDC printer(info.printer);
    PrintRequest request;
    std::string refusal;
    // The request keeps only the address, so the string must outlive the call of PrintPages.
    request.refusal = &refusal;
    request.title = path::fileName(file);
    request.firstPage = info.firstPage;
    request.lastPage = info.lastPage;
    // Without a device context nothing is printed, and the failure is reported with an empty
    // reason. E_ABORT is the one failure that shows no message.
    const HRESULT result = printer ? drawing->PrintPages(printer, request) : E_FAIL;
    if (FAILED(result) && result != E_ABORT) tellFailure(ids::NotPrinted, file + "\n" + refusal);
}
