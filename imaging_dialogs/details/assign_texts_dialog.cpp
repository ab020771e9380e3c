/*
 * Lets the user check which texts, dates and keywords to assign, and applies them to a list of
 * files. The tables `texts` and `dates` drive nearly everything: the message map, the enabling of
 * fields, the remembered texts and the reading of the input. OnOK collects the input in
 * `assignment`, stores the texts and then has RunOnFiles call ApplyTo for each file. The day of
 * the first picture is kept from showDays to readDate, so that ApplyTo can compare it with the
 * chosen day.
 */
#include "imaging_dialogs/details/assign_texts_dialog.h"

#include <algorithm>

#include "KXL5Res_assign_texts_ids.h"
#include "KXL5Res_properties_ids.h"
#include "imaging/metadata/text_description.h"
#include "imaging_dialogs/base/dialog_table.h"
#include "imaging_dialogs/details/assign_run.h"
#include "imaging_dialogs/details/time_field.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/settings_store.h"
#include "platform/base/text.h"
#include "platform/base/time.h"
#include "platform/shell/volumes.h"
#include "platform/windows/controls/date_picker.h"
#include "platform/windows/controls/edit.h"
#include "platform/windows/format_text.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr KeywordMove keywordMoves[] = {
    {ids::AddKeywords, ids::KnownKeywords, ids::KeywordsToAdd, ids::MoveRightSign},
    {ids::DontAddKeywords, ids::KeywordsToAdd, ids::KnownKeywords, ids::MoveLeftSign},
    {ids::TakeKeywords, ids::KnownKeywords, ids::KeywordsToRemove, ids::MoveRightSign},
    {ids::DontTakeKeywords, ids::KeywordsToRemove, ids::KnownKeywords, ids::MoveLeftSign}};

// One row per text: its box, its field, the setting that remembers it and the member of
// TextAssignment that receives it. The loops over this table do the rest, so a further text needs
// a row here and no code of its own.
constexpr struct TextRow {
    int check, field, limit; // `limit` is in characters
    const char* setting;
    std::optional<std::string> TextAssignment::*text;
} texts[] = {
    {ids::HasTitle, ids::NewTitle, 2048, "Title", &TextAssignment::title},
    {ids::HasAuthor, ids::NewAuthor, 2048, "Author", &TextAssignment::author},
    {ids::HasDescription, ids::NewDescription, 8192, "Description", &TextAssignment::description},
    {ids::HasPhotographer, ids::NewPhotographer, 2048, "Photographer", &TextAssignment::photographer},
    {ids::HasEditor, ids::NewEditor, 2048, "Editor", &TextAssignment::editor},
};

// One row per date. The id of the box also serves as the key of firstDays and as the argument of
// readDate.
constexpr struct DateRow {
    int check, day, time, spin;
    std::optional<Moment> TextAssignment::*date;
    FILETIME KblImageTextDescription::*own; // of the picture
} dates[] = {
    {ids::HasTaken, ids::TakenDay, ids::TakenTime, ids::TakenSpin, &TextAssignment::taken,
     &KblImageTextDescription::timeTaken},
    {ids::HasDigitised, ids::DigitisedDay, ids::DigitisedTime, ids::DigitisedSpin, &TextAssignment::digitised,
     &KblImageTextDescription::timeDigitized},
};

const DialogEntry entry{&KxlDlgsInterface::ImageAssignText, KxlDlgsImageAssignText};
} // namespace

CAssignTextDlg::CAssignTextDlg(HWND owner, std::vector<std::string> files, int keywords, std::string section)
    : CKeywordDialog(ids::AssignTexts, owner, keywords, keywordMoves)
    , files(std::move(files))
    , section(std::move(section)) {}

const MessageMap& CAssignTextDlg::GetMessageMap() const {
    // Built once, by the first dialog, and shared by later ones, so the entries must not depend on
    // a single instance. `this` is captured to reach the map of the base class.
    static const MessageMap map = [this] {
        std::vector<MessageEntry> own = {command(ids::ReplaceKeywords, &CAssignTextDlg::OnReplaceKeywords),
                                         notify(UDN_DELTAPOS, &CAssignTextDlg::OnTimeStep)};
        for (const TextRow& row : texts)
            own.push_back(command(UINT(row.check), &CAssignTextDlg::OnCheck));
        for (const DateRow& row : dates) {
            own.push_back(command(UINT(row.check), &CAssignTextDlg::OnCheck));
            own.push_back(notice(EN_CHANGE, UINT(row.time), &CAssignTextDlg::OnTimeTyped));
        }
        return MessageMap(CKeywordDialog::GetMessageMap(), std::move(own));
    }();
    return map;
}

bool CAssignTextDlg::OnInitDialog() {
    for (const TextRow& row : texts)
        SendDlgItemMessage(*this, row.field, EM_LIMITTEXT, WPARAM(row.limit));
    loadTexts();
    showDays();
    // The name is used for exactly one file; an empty list takes the other branch, where front()
    // isn't called.
    const std::string what = files.size() == 1 ? displayText(path::fileName(files.front()))
                                               : formatText(ownText(ids::PictureCount), {files.size()});
    // The user may have selected more files, but only those that can contain texts are counted.
    SetWindowText(*this, GetWindowText(*this) + " - " + what);
    return CKeywordDialog::OnInitDialog();
}

void CAssignTextDlg::loadTexts() {
    if (section.empty()) return;
    for (const TextRow& row : texts)
        SetDlgItemText(*this, row.field,
                       SettingsStore::shared().text(SettingsRoot::user, section, row.setting).value_or(""));
}

// The date fields begin with the days of the first picture, so that a time can be corrected alone. Pictures from
// messengers are dated by their file.
void CAssignTextDlg::showDays() {
    // Without a file that can be reached, the date fields keep what they show and firstDays stays
    // empty.
    if (files.empty() || isOutOfReach(files.front())) return;
    KblImageTextDescription shot;
    KblDetectImageExtensions(files.front().c_str(), nullptr, nullptr, nullptr, &shot);
    const auto file = fileInfo(files.front());
    for (const DateRow& row : dates) {
        FILETIME own = shot.*row.own;
        // Zero ticks mean that the picture has no such date. The time of the file takes its place,
        // and if this is missing too, the row is skipped.
        if (!own.ticks && file) own = file->written;
        if (!own.ticks) continue;
        const SYSTEMTIME day = FileTimeToSystemTime(FileTimeToLocalFileTime(own));
        // Kept apart from the control, because the user may change the day there and readDate
        // needs both.
        firstDays[row.check] = day;
        SendDlgItemMessage(*this, row.day, DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&day));
    }
}

void CAssignTextDlg::saveTexts() const {
    if (section.empty()) return;
    // Groups the writes until the end of the function. The fields of unchecked rows are stored as
    // well, so their texts are offered again next time.
    const SettingsStore::Batch together(SettingsStore::shared());
    for (const TextRow& row : texts) // errors are ignored: the texts are only not remembered
        (void)SettingsStore::shared().setText(SettingsRoot::user, section, row.setting,
                                              GetDlgItemText(*this, row.field));
}

// A blank stays with the box, which it checks or clears.
bool CAssignTextDlg::PreTranslateMessage(MSG& message) {
    const auto isTypedOn = [&](const TextRow& row) { return message.hwnd == GetDlgItem(*this, row.check); };
    const auto* const row = std::ranges::find_if(texts, isTypedOn);
    // Characters up to the blank stay with the control, which includes Tab (9) and Enter (13), and
    // so do messages for other windows than the boxes of `texts`.
    if (message.message != WM_CHAR || message.wParam <= ' ' || row == std::end(texts))
        return CKeywordDialog::PreTranslateMessage(message);
    const HWND field = GetDlgItem(*this, row->field);
    // One key may type several characters, which all arrive here. Only the first replaces the remembered text.
    if (GetFocus() != field) {
        // Setting the check mark in code sends no command, so OnCheck is called by hand. It
        // enables the field, moves the focus there and selects the old text.
        CheckDlgButton(*this, row->check, BST_CHECKED);
        OnCheck(UINT(row->check));
    }
    // Must follow OnCheck: the character then replaces the selection. Sent earlier, it would
    // itself be selected and overwritten by the next one.
    SendMessage(field, WM_CHAR, message.wParam, message.lParam);
    return true;
}

// ---- notifications of controls --------------------------------------------------------------------------------------

void CAssignTextDlg::OnCheck(UINT id) {
    const bool on = IsDlgButtonChecked(*this, int(id));
    const auto enable = [&](std::initializer_list<int> controls) {
        for (const int control : controls)
            EnableWindow(GetDlgItem(*this, control), on);
        // The first control of a row gets the focus when the box is checked, so the order in the
        // calls below matters. Clearing the box just disables the controls.
        const HWND first = GetDlgItem(*this, *controls.begin());
        if (!on) return;
        SetFocus(first);
        // Selects the remembered text, so that typing replaces it.
        if (GetClassName(first) == "Edit") SendMessage(first, EM_SETSEL, 0, -1);
    };
    for (const TextRow& row : texts)
        if (row.check == int(id)) enable({row.field});
    for (const DateRow& row : dates)
        if (row.check == int(id)) enable({row.day, row.time, row.spin});
    updateButtons();
}

// The dialog can't be confirmed without anything to assign.
void CAssignTextDlg::updateButtons() {
    // Goes first, so that the condition below has the last word on the OK button.
    CKeywordDialog::updateButtons();
    const auto isChecked = [this](const auto& row) { return IsDlgButtonChecked(*this, row.check) != 0; };
    const auto hasKeywords = [this](int list) { return !keywordsIn(list).empty(); };
    // A keyword that is still in the entry field counts too, because OnOK takes it over before
    // reading the lists.
    EnableWindow(GetDlgItem(*this, IDOK),
                 std::ranges::any_of(texts, isChecked) || std::ranges::any_of(dates, isChecked) ||
                     IsDlgButtonChecked(*this, ids::ReplaceKeywords) || hasKeywords(ids::KeywordsToAdd) ||
                     hasKeywords(ids::KeywordsToRemove) || !trimText(GetDlgItemText(*this, ids::NewKeyword)).empty());
}

void CAssignTextDlg::OnReplaceKeywords() {
    // Where all old keywords are replaced, choosing some to remove has no use. The list is
    // disabled, but its entries stay and are there again when the box is cleared.
    EnableWindow(GetDlgItem(*this, ids::KeywordsToRemove), !IsDlgButtonChecked(*this, ids::ReplaceKeywords));
    updateButtons();
}

LRESULT CAssignTextDlg::OnTimeStep(NMUPDOWN& change) {
    for (const DateRow& row : dates)
        if (int(change.hdr.idFrom) == row.spin) StepTimeOfDay(GetDlgItem(*this, row.time), change);
    return true; // the arrows would write their own number into the field
}

// Takes back the error mark that readDate has set, as soon as the time is edited.
void CAssignTextDlg::OnTimeTyped(UINT id) { SendDlgItemMessage(*this, int(id), EM_SETERROR, false); }

bool CAssignTextDlg::readDate(int check, std::optional<Moment>& date) {
    // The assignment outlives a cancelled run, so a date from the last attempt must not remain if
    // its box has been cleared since.
    date.reset();
    // The result of the search is used unchecked: `check` must be the box of a row in `dates`.
    const DateRow& row = *std::ranges::find(dates, check, &DateRow::check);
    if (!IsDlgButtonChecked(*this, check)) return true;
    SYSTEMTIME chosen;
    SendDlgItemMessage(*this, row.day, DTM_GETSYSTEMTIME, 0, LPARAM(&chosen));
    const HWND field = GetDlgItem(*this, row.time);
    if (!ReadTimeOfDay(field, chosen)) {
        SendMessage(field, EM_SETERROR, true);
        SetFocus(field);
        return false;
    }
    // An empty or blank time field is no error. It sets the second member to false, which tells
    // ApplyTo that just a day was chosen. If showDays found no day, the third member is all zeros.
    date = {chosen, !trimText(GetWindowText(field)).empty(), firstDays[check]};
    return true;
}

void CAssignTextDlg::OnOK() {
    // Comes before keywordsIn, so that a keyword which was typed but not yet added is part of the
    // list.
    takeTypedKeywords();
    // An invalid time ends the attempt with the dialog still open, before anything is stored or
    // written.
    for (const DateRow& row : dates)
        if (!readDate(row.check, assignment.*row.date)) return;
    for (const TextRow& row : texts) {
        (assignment.*row.text).reset();
        // A checked box with an empty field gives an empty string, which removes the text from the
        // pictures. An unchecked box leaves the optional empty, and the text in the pictures stays
        // as it is.
        if (IsDlgButtonChecked(*this, row.check)) assignment.*row.text = GetDlgItemText(*this, row.field);
    }
    assignment.replacesKeywords = IsDlgButtonChecked(*this, ids::ReplaceKeywords);
    assignment.keywordsToAdd = keywordsIn(ids::KeywordsToAdd);
    assignment.keywordsToRemove = keywordsIn(ids::KeywordsToRemove);
    // Stored before the run, so the texts are remembered even if the run is cancelled.
    saveTexts();
    // Called on several threads at once, all reading the same `assignment`, which must not change
    // until RunOnFiles returns.
    const auto step = [this](const std::string& file) { return assignment.ApplyTo(file); };
    // After Cancelled the dialog stays open with its input, so the user can start again; Done and
    // GivenUp both close it.
    if (RunOnFiles(*this, files, step) != RunEnd::Cancelled) EndDialog(*this, IDOK);
}

// ---- the exported function ------------------------------------------------------------------------------------------

int KxlDlgsImageAssignText(HWND parent, const char** files, int fileCount, int keywordSet, const char* section) {
    return exported([&] {
        std::vector<std::string> paths;
        // Null entries are skipped, and a null array counts as an empty list.
        for (int i = 0; files && i < fileCount; ++i)
            if (files[i]) paths.push_back(files[i]);
        // Declared before the dialog, so it is destroyed after the dialog that works with its set.
        const KeywordSetOrOwn keywords(keywordSet, {"Set not defined!", "Hopala", "Kakala", "Smrkala"});
        CAssignTextDlg dialog(parent, std::move(paths), keywords.get(), section ? section : "");
        // Cancelling the dialog also gives 1, since just a negative result means that it wasn't
        // shown.
        return dialog.DoModal() < 0 ? 0 : 1;
    });
}
