// Applies the settings of the filter dialog to pictures.
#include <algorithm>

#include "KPX5Res_convert_ids.h"
#include "KPX5Res_editor_views_ids.h"
#include "KPX5Res_filters_ids.h"
#include "KPX5Res_program_ids.h"
#include "KPX5Res_progress_ids.h"
#include "imaging/metadata/saving_again.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/filters/conversion_page.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/filters/format_page.h"
#include "photo_browser/filters/save_back.h"
#include "platform/base/other_writers.h"
#include "platform/base/path.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/failure_reason.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

// The settings are stored before the work starts, so they are kept even if it fails. A caller that
// wants the picture back gets it from giveResult(). Otherwise the file leaves the strip only after
// workOnThis() has returned true. Without a strip, or once it is empty, the dialog closes with
// IDOK; else it stays open for the next file.
void CFilterDlg::OnApply() {
    if (!page->Validate() || !GetWorkingImage()) return;
    page->SaveSettings();
    if (givesResult) return giveResult();
    if (!workOnThis()) return;
    if (files) files.strip.RemoveSelected(); // shows the next file in the preview
    if (!files || files.strip.GetItems().empty()) return void(EndDialog(*this, IDOK));
    offerClosing();
    letUserSee();
}

// "Cancel" would look as if it took the changes back.
void CFilterDlg::offerClosing() { SetDlgItemText(*this, IDCANCEL, GetAppText(CloseFilter)); }

// `made` stays null if the page can't make a picture. Then the dialog remains open after the
// message, so the user can change the settings. Otherwise `result` owns the picture until
// TakeResult() hands it over.
void CFilterDlg::giveResult() {
    page->SetFileName(currentPath);
    if (CFormatPage* const format = FormatOf(*page)) chosenFormat = format->GetExportSettings();
    HIMAGE made = 0;
    {
        const CWaitCursor wait;
        page->ApplyToImage(GetWorkingImage(), &made, 1);
    }
    result.reset(made);
    if (made)
        EndDialog(*this, IDOK);
    else
        AppMessageBoxId(*this, PictureNotChanged, MB_ICONERROR);
}

// Asks before the file is replaced if another program has written it since it was read or last asked about. Conversions
// don't replace it; they read it again without a question.
bool CFilterDlg::mayReplaceFile() {
    const std::string path = currentPath;
    const bool isConverted = FormatOf(*page), isOnlyMoved = NamesOf(*page) && !isConverted;
    if (isOnlyMoved) return true;
    // The stamp is taken anew after each question, so a file written while the user was thinking
    // leads to another question. A file without a stamp, for example a deleted one, ends the loop,
    // and saving has to deal with it.
    for (auto now = FileStamp::of(path); now && now != stamp; now = FileStamp::of(path)) {
        const std::string question = formatText(GetAppText(ReplaceNewerFile), {path::fileName(path)});
        if (isConverted || AppMessageBox(*this, question, MB_YESNO | MB_DEFBUTTON2) != IDYES) {
            // After "No" the newer picture is only shown, and the user has to press the button
            // again. A conversion goes on with it at once if it could be read.
            showFile(path);
            return isConverted && GetWorkingImage();
        }
        // Only the pixels of the picture in the preview are to win, so it first takes over the
        // data that the newer file holds.
        KblTakeFileData(path.c_str(), GetWorkingImage());
        stamp = now;
    }
    return true;
}

static std::string whyNotMoved(const std::string& path, const std::string& target,
                               const std::optional<Error>& refusal) {
    if (!refusal || !isAboutOtherWriters(*refusal)) return formatText(GetAppText(FileNotMoved), {path, target});
    return formatText(GetAppText(FileWrittenOnItsWay), {path, target, FailureReason(*refusal)});
}

// Empty unless "Apply to all" has changed some files and then stopped. After a plain "Cancel" the
// strip is full too, but nothing was left undone.
std::set<std::string> CFilterDlg::GetFilesLeft() const {
    std::set<std::string> left;
    if (!hasEndedEarly) return left;
    for (const CThumbItem& item : files.strip.GetItems())
        left.insert(item.path);
    return left;
}

bool CFilterDlg::workOnThis() {
    if (!mayReplaceFile()) return false;
    const std::string path = currentPath;
    const auto work = MakeFileWork(*page, {path}, files.strip, policies);
    if (!work) return false;
    OwnedImage changed;
    FileSaving saving;
    std::optional<Error> refusal;
    bool isSaved = false;
    // An empty `change` means that the pixels stay as they are: it counts as success, with
    // `changed` null. A change that returns no picture is a failure. Each call starts from the
    // picture in the preview, so it can be repeated.
    const auto canChange = [&] {
        const auto change = work->MakeChange(path);
        const CWaitCursor wait;
        if (change) changed = change(GetWorkingImage());
        return !change || changed;
    };
    bool isReady = canChange();
    // The first round runs because there is no target yet. Another one follows only if
    // saving.IsTakenBy() accepts the refusal of the last attempt, and then Decide() is asked
    // again. Other failures end the loop and are reported below.
    while (isReady && !isSaved && (saving.target.empty() || saving.IsTakenBy(refusal))) {
        const FileAnswer answer = work->Decide(*this, path, changed.get(), IsExistingFile, saving);
        if (answer != FileAnswer::Go) return answer == FileAnswer::Done;
        const auto known = stamp;
        if (!mayReplaceFile()) return false; // another program may have written it while a question was open
        // A new stamp means that mayReplaceFile() has altered or reloaded the working picture, so
        // `changed` is out of date and has to be made again.
        isReady = stamp == known || canChange();
        if (!isReady) break;
        const CWaitCursor wait;
        isSaved = saving.run(changed.get());
        refusal = KxlTakeRefusal();
    }
    const bool isOnlyMoved = NamesOf(*page) && !FormatOf(*page);
    if (!isSaved)
        AppMessageBox(*this, isOnlyMoved ? whyNotMoved(path, saving.target, refusal) : WhyNotSaved(path, refusal),
                      MB_ICONERROR);
    page->SaveSettings(); // the counter for names has changed
    return isSaved;
}

// Users often want small copies, for example to send them. Conversions ask before they replace originals.
bool CFilterDlg::agreesToSmallerFiles() {
    const int count = int(files.strip.GetItems().size());
    if (count < 2 || FormatOf(*page) || !page->MakesSmaller()) return true;
    const ModalScope modal(*this);
    return ShowMessage(*this, formatText(GetAppText(OriginalsGetSmaller), {count}), GetAppText(ProgramName),
                       MessageSign::Warning, {{IDYES, GetAppText(ReplaceOriginals)}, {IDNO, GetAppText(KeepOriginals)}},
                       IDNO, IDNO) == IDYES;
}

// Works on a copy of the paths, because the strip shrinks while the run gets files done. What is
// still in the strip afterwards decides whether the dialog closes.
void CFilterDlg::OnApplyToAll() {
    if (!page->Validate()) return;
    page->SaveSettings();
    if (!agreesToSmallerFiles()) return;
    CFileStrip& strip = files.strip;
    std::vector<std::string> paths;
    for (const CThumbItem& item : strip.GetItems())
        paths.push_back(item.path);
    const auto work = MakeFileWork(*page, paths, strip, policies);
    if (!work) return;
    std::string badFile;
    {
        // The block ends the run before the dialog closes, loads a picture or shows the message.
        // Only the path of the bad file is needed after it.
        FileRun run(*this, strip, *work);
        run.Run(GetWindowText(*page), FormatOf(*page) ? ConvertingPicture : ChangingPicture);
        badFile = run.GetBadFile();
    }
    page->SaveSettings();
    if (strip.GetItems().empty()) {
        EndDialog(*this, IDOK);
        return;
    }
    // If the third of four files fails, two of four are left: the dialog then offers "Close", and
    // GetFilesLeft() returns these two.
    if (strip.GetItems().size() < paths.size()) {
        hasEndedEarly = true;
        offerClosing();
    }
    // "Crop" proposes them whole again, since Enter, pressed once more, would cut them without a question.
    if (std::exchange(policies.isSizeRefused, false)) page->LoadSettings();
    const auto bad = std::ranges::find(strip.GetItems(), badFile, &CThumbItem::path);
    // Nobody is notified, since showFile() below loads the selected file anyway.
    if (bad != strip.GetItems().end())
        strip.SelectItem(int(bad - strip.GetItems().begin()), CFileStrip::Notify::Nobody);
    showFile(strip.GetSelectedItem()->path);
    if (!badFile.empty())
        AppMessageBox(*this, formatText(GetAppText(PictureNotConverted), {std::string(path::fileName(badFile))}),
                      MB_ICONERROR);
}
