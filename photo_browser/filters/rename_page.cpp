#include "photo_browser/filters/rename_page.h"

#include <algorithm>
#include <map>
#include <optional>

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_sources.h"
#include "interface/number_edit.h"
#include "interface/number_text.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/placeholder_menu.h"
#include "photo_browser/filters/target_files.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/shell/same_item.h"
#include "platform/shell/special_folders.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
constexpr int mostCounted = 9999999; // the largest number that a field shows exactly
constexpr const char *usualName = "{N}", *usualExtension = "{E}";

// Choices that replace or leave out files without a question hold only as long as the dialog is open. Later, they would
// apply to other folders without being seen.
bool isForOnce(int existing) { return existing == int(ExistingFiles::Skip) || existing == int(ExistingFiles::Replace); }

const PictureFilter& ownFilter() {
    static const PictureFilter filter = {
        .page = RenamePage,
        .section = "Dialogs\\Convert\\Rename",
        .values = {{FilterValue::Radio, SameFolder, "PPFolderR", 0},
                   {FilterValue::Check, RenameFiles, "PPRename", 0},
                   FilterValue::number(CounterStart, "PPCounterStart", 1, 0, mostCounted),
                   FilterValue::number(CounterStep, "PPCounterStep", 1, -65535, 65535),
                   FilterValue::number(CounterDigits, "PPCounterDigits", 1, 1, 255),
                   FilterValue::choice(LetterCase, "PPCase", 0, {CaseAsItIs, CaseCapitals, CaseSmall}),
                   FilterValue::choice(IfFileExists, "PPOverwrite", 0,
                                       // In the order of ExistingFiles.
                                       {AskIfExists, SkipIfExists, ReplaceIfExists, FreeNameIfExists}),
                   FilterValue::choice(DateSource, "PPLastChangeDate", 0, {DateTaken, DateChanged})},
        .change = nullptr};
    return filter;
}
} // namespace

CPathPage::CPathPage()
    : CStepPage(ownFilter()) {}

CPathPage::Change CPathPage::MakeChange() {
    return [](HIMAGE source, float) { return KBLCreateImageFrom(source, 0); };
}

// ---- names ----------------------------------------------------------------------------------------------------------

bool CPathPage::usesOtherFolder() const { return IsOn() && values[SameFolder] == 1; }

std::string CPathPage::targetFolder() const {
    const std::string typed = GetWindowText(folder);
    return typed.empty() ? typed : typedPath(typed, SHGetSpecialFolderPath(CSIDL_MYPICTURES));
}

CPathPage::Names CPathPage::readNames() const {
    std::string pattern = GetWindowText(name);
    if (trimText(pattern).empty()) pattern.clear(); // a blank typed by mistake would name a file " .jpg"
    return {.folder = GetFolder(),
            .name = pattern,
            .extension = GetWindowText(extension),
            .counter = values[CounterStart],
            .step = values[CounterStep],
            .digits = std::max(values[CounterDigits], runDigits),
            .letterCase = values[LetterCase],
            .renames = IsOn() && values[RenameFiles],
            .byFileTime = values[DateSource] > 0};
}

// Metadata may contain any text. The name made from it must not lead to another folder, nor hide the file unless the
// user's pattern does.
static void makeSafe(std::string& name, bool mayHide) {
    std::erase_if(name, [](char letter) { return notInFileNames.find(letter) != std::string_view::npos; });
    if (name == "." || name == ".." || (!mayHide && name.rfind('.') == 0)) name.clear();
    if (!mayHide) name.erase(0, name.find_first_not_of('.'));
}

// Whether braces of the pattern hold a C, as in "{C}" or "{NC}".
static bool holdsCounter(std::string_view pattern) {
    for (size_t open = pattern.find('{'); open < pattern.size(); open = pattern.find('{', open + 1))
        if (pattern.substr(open, pattern.find('}', open) - open).find('C') != pattern.npos) return true;
    return false;
}

std::string CPathPage::Names::next(const std::string& source, const std::string& target) {
    std::string made(path::fileName(target));
    if (renames) {
        char* const expanded = KblConvertRename(target.c_str(), name.c_str(), extension.c_str(), counter, digits,
                                                byFileTime, source.c_str());
        std::string safe = expanded ? expanded : "";
        KblDelete(expanded);
        if (holdsCounter(name) || holdsCounter(extension)) counter = std::clamp(counter + step, 0, mostCounted);
        makeSafe(safe, name.starts_with('.'));
        if (letterCase) safe = letterCase == 1 ? upperText(safe) : lowerText(safe);
        if (!safe.empty()) made = safe;
    }
    return path::join(folder.empty() ? path::parent(target) : folder, made);
}

void CPathPage::BuildTargetName(const std::string& source, std::string& target) {
    if (!IsOn()) return;
    TakeValues();
    Names names = readNames();
    target = names.next(source, target);
    if (names.counter != values[CounterStart]) ShowNumber(CounterStart, names.counter);
}

// ---- before a run ---------------------------------------------------------------------------------------------------

ExistingFiles CPathPage::GetExistingFileOption() {
    TakeValues();
    return ExistingFiles(values[IfFileExists]);
}

bool CPathPage::Validate() {
    TakeValues();
    if (!usesOtherFolder()) return true;
    const std::string wanted = targetFolder();
    if (wanted.empty()) SetFocus(folder);
    return !wanted.empty() && (!folderExists(wanted) || CheckFolderWritable(wanted, *this));
}

bool CPathPage::makeFolder() {
    const std::string wanted = targetFolder();
    if (wanted.empty()) return false;
    if (folderExists(wanted)) return true;
    return AppMessageBox(*this, formatText(GetAppText(MakeTargetFolder), {wanted}), MB_YESNO | MB_ICONQUESTION) ==
               IDYES &&
           CheckFolderWritable(wanted, *this);
}

// Finds pictures that would get the name of another picture that is still to come, or, if they are moved, the same
// name. Converted pictures never replace each other.
CPathPage::Clash CPathPage::findClash(Names names, const std::vector<std::string>& sources,
                                      const std::string& newExtension) {
    struct File {
        std::string path;
        size_t turn;
    };
    using Files = std::multimap<std::string, File>; // by path in lower case, since file systems may ignore the case
    const auto turnOf = [](const Files& files, const std::string& path) -> std::optional<size_t> {
        const auto [first, last] = files.equal_range(lowerText(path));
        const auto found =
            std::find_if(first, last, [&](const auto& file) { return areOneTarget(file.second.path, path); });
        return found == last ? std::nullopt : std::optional(found->second.turn);
    };
    Files all, targets;
    for (size_t i = 0; i < sources.size(); ++i) {
        const std::string source = path::normalized(sources[i]);
        all.insert({lowerText(source), {source, i}});
    }
    Clash clash;
    for (size_t i = 0; i < sources.size(); ++i) {
        const std::string& source = sources[i];
        const std::string proposed = newExtension.empty() ? source : WithFormatExtension(source, newExtension);
        const std::string target = path::normalized(names.next(source, proposed));
        const auto other = turnOf(all, target);
        if (other && *other > i && clash.stillToCome.empty()) clash.stillToCome = target;
        clash.isShared |= newExtension.empty() && turnOf(targets, target);
        targets.insert({lowerText(target), {target, i}});
    }
    return clash;
}

int CPathPage::longestNumber(size_t pictures) const {
    const int64_t first = values[CounterStart], last = first + (int64_t(pictures) - 1) * values[CounterStep];
    return int(std::to_string(std::min<int64_t>(std::max(first, last), mostCounted)).size());
}

bool CPathPage::PrepareRun(const std::vector<std::string>& sources, const std::string& newExtension) {
    TakeValues();
    // Else most programs sort "10" before "2". Never fewer than in the last run: counting down, the rest is shorter.
    runDigits = std::max(runDigits, longestNumber(std::max(listLength, sources.size())));
    if (usesOtherFolder() && !makeFolder()) return false;
    if (GetExistingFileOption() == ExistingFiles::FreeName) return true; // each file gets a free name
    const Clash clash = [&] {
        const CWaitCursor wait;
        return findClash(readNames(), sources, newExtension);
    }();
    const std::string pattern = readNames().name;
    // Names that differ mostly, such as dates, only get numbers where they are taken: "2026-08-14 (1).jpg". So do the
    // old names, which stay if no other is typed.
    const bool isOneName = values[RenameFiles] && !pattern.empty() && pattern.find('{') == pattern.npos;
    // The run would stop at that file. With numbers, it doesn't matter that one picture has the name already.
    if (!clash.stillToCome.empty() && !(clash.isShared && isOneName)) {
        AppMessageBox(*this, formatText(GetAppText(OtherPictureThere), {clash.stillToCome}), MB_ICONWARNING);
        return false;
    }
    if (!clash.isShared) return true;
    if (AppMessageBoxId(*this, SameTargets, MB_YESNO | MB_ICONQUESTION) != IDYES) return false;
    if (!isOneName) return true;
    SetWindowText(name, pattern + " {C}");
    // The choice was meant for the typed name. Others may already be there with a number.
    SendDlgItemMessage(*this, IfFileExists, CB_SETCURSEL, WPARAM(ExistingFiles::Ask));
    return PrepareRun(sources, newExtension);
}

// ---- controls -------------------------------------------------------------------------------------------------------

bool CPathPage::OnInitDialog() {
    folder.Attach(GetDlgItem(*this, TargetFolder));
    folder.LoadHistory(GetSheet() ? "MassConvertFolder" : "MassConvertFolderAlone", -1, "MassConvertFolder");
    if (folder.GetCount() == 0) folder.AddEntry(SHGetSpecialFolderPath(CSIDL_MYPICTURES), true);
    browseButton.Attach(GetDlgItem(*this, BrowseFolder));
    browseButton.SetImages(BrowsePicture, toolPictureMask);
    SetWindowText(browseButton, GetAppText(ChooseFolderTip));
    insertButton.Attach(GetDlgItem(*this, InsertPattern));
    insertButton.SetImages(PlaceholderPicture, toolPictureMask);
    SetWindowText(insertButton, GetAppText(InsertKnownTip));
    name.Attach(GetDlgItem(*this, NamePattern));
    name.SubclassEdit();
    extension.Attach(GetDlgItem(*this, ExtensionPattern));
    extension.SubclassEdit();
    CStepPage::OnInitDialog();
    // An emptied step keeps its number: 0 would give all pictures the same name.
    GetControl<CNumberEdit>(CounterStep).SetReader([](const std::string& typed) {
        const float step = parseTypedNumber(typed);
        return step == 0 ? std::nullopt : std::optional(step);
    });
    return true;
}

bool CPathPage::IsUsable(int control) const {
    switch (control) {
    case TargetFolder:
    case BrowseFolder: return values[SameFolder] == 1;
    case NamePattern:
    case ExtensionPattern:
    case InsertPattern:
    case LetterCase:
    case CounterStart:
    case CounterStep:
    case CounterDigits:
    case DateSource: return values[RenameFiles] != 0;
    default: return true;
    }
}

void CPathPage::OnValueChanged(int control) {
    if (control == BrowseFolder) browse();
    if (control == InsertPattern) insertPlaceholder();
    CStepPage::OnValueChanged(control);
}

void CPathPage::browse() {
    std::string chosen = targetFolder();
    if (BrowseForFolder(*this, ChooseTargetFolder, chosen)) folder.AddEntry(chosen);
}

void CPathPage::insertPlaceholder() {
    CPatternEdit& target = insertButton.GetPrevFocus() == HWND(extension.Edit()) ? extension.Edit() : name.Edit();
    const auto chosen = AskPlaceholder(NamePatternMenu, insertButton);
    if (chosen) target.AppendText(chosen->text);
    SetFocus(target); // with the caret behind the placeholder
}

// ---- settings -------------------------------------------------------------------------------------------------------

void CPathPage::LoadSettings() {
    // The stored target folder is for conversions only. Renamed originals stay in their folder unless the user chooses
    // another one in this dialog.
    if (!GetSheet()) {
        std::ranges::find(filter.values, SameFolder, &FilterValue::control)->name.clear();
        SetWindowText(*this, GetAppText(RenamePageTitle)); // the dialog takes its title from the page
    }
    CStepPage::LoadSettings();
    if (isForOnce(values[IfFileExists])) values[IfFileExists] = int(ExistingFiles::Ask);
    if (values[CounterStep] == 0) values[CounterStep] = 1;
    name.LoadPatterns(text, "PPNT");
    extension.LoadPatterns(text, "PPET");
    SetWindowText(name, SettingsReadString(text, "PPName", usualName));
    SetWindowText(extension, SettingsReadString(text, "PPExt", usualExtension));
}

void CPathPage::SaveSettings() {
    CStepPage::SaveSettings();
    if (isForOnce(values[IfFileExists])) SettingsWriteInt(text, "PPOverwrite", int(ExistingFiles::Ask));
    SettingsWriteString(text, "PPName", GetWindowText(name));
    SettingsWriteString(text, "PPExt", GetWindowText(extension));
    name.SavePatterns(text, "PPNT");
    extension.SavePatterns(text, "PPET");
    folder.SaveHistory();
}

void CPathPage::ResetDefaults() {
    SetWindowText(name, usualName);
    SetWindowText(extension, usualExtension);
    CStepPage::ResetDefaults();
}
