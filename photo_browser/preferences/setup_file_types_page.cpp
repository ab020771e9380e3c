/*
 * Lists the file types that the imaging libraries can import and lets the user check those that
 * the desktop should open with this program. PrepareControls fills the list and then `types` from
 * it, so list items, check states and `types` share one index. The checks come from the desktop
 * through isOwn, while the program that had a type before is remembered in the settings.
 * ApplyValues changes the types whose check differs from the last applied state and then asks the
 * desktop again.
 */
#include "photo_browser/preferences/setup_file_types_page.h"

#include <algorithm>

#include "KPX5Res_preferences_ids.h"
#include "imaging/core/formats.h"
#include "imaging/drawings/drawings.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_associations.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/base/settings.h"
#include "platform/base/text.h"
#include "platform/shell/associations.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr const char* section = "Preferences\\FileTypes"; // stores the previous program of each type

// The beginning of a list item, " JPG\t" for ".jpg". The format's description follows.
std::string itemStart(std::string_view extension) { return " " + upperText(extension.substr(1)) + '\t'; }
// Reverses itemStart: in " JPG\t..." the tab is at 4, so substr(1, 3) is "JPG" and the result is
// ".jpg".
std::string extensionOf(const std::string& item) { return "." + lowerText(item.substr(1, item.find('\t') - 1)); }

// Both tests are needed: a type without a program isn't own, even if nothing overrides it.
bool isOwn(const std::string& extension) {
    return !programForExtension(extension).empty() && !IsFileExtOverridden(extension);
}
} // namespace

CSetupFileTypesPage::CSetupFileTypesPage(CAppContext& context)
    : CSetupPageOf(ids::FileTypesSetupPage, context) {}

void CSetupFileTypesPage::DoDataExchange(CDataExchange& data) {
    // The list must be attached first, because DDX_CheckStates asks it for its items.
    DDX_Control(data, ids::FileTypeList, list);
    DDX_CheckStates(data, list, values.own);
    DDX_Check(data, ids::OpenInRunning, values.openInRunning);
}

void CSetupFileTypesPage::PrepareControls() {
    list.ColourGroups(context.GetEnableHilite());
    // The drawings must come second, since a later item replaces an earlier one with the same
    // extension.
    addFormats(KBLEnumerateImportFormats, 1);
    addFormats(KVLEnumerateImportFormats, 2);
    // Goes through the finished list and not the enumeration, because replaced items would make
    // the indexes differ.
    for (int i = 0; i < list.GetCount(); ++i) {
        const std::string extension = extensionOf(list.GetText(i)), program = programForExtension(extension);
        // If another program has the type now, that is the one to return to. Otherwise it is the
        // one that ApplyValues saved when it took the type.
        const bool isOther = !program.empty() && IsFileExtOverridden(extension);
        types.push_back(
            {extension, typeOfExtension(extension), isOther ? program : SettingsReadString(section, extension)});
    }
}

// Formats that can contain pictures or drawings are listed with the drawings. Types that the desktop doesn't know are
// left out, since they can't be associated with a program.
void CSetupFileTypesPage::addFormats(int (*enumerate)(int, KblFormatRecord*), int group) {
    KblFormatRecord format;
    for (int i = 0; enumerate(i, &format); ++i) {
        if (typeOfExtension(format.extension).empty()) continue;
        const std::string start = itemStart(format.extension);
        // The tab is part of the searched text, so ".tif" doesn't replace ".tiff".
        if (const int before = list.FindItem(-1, start); before >= 0) list.DeleteString(before);
        list.AddItem(start + format.name, group);
    }
}

CheckStates CSetupFileTypesPage::ownTypes() const {
    CheckStates states;
    for (const FileType& type : types)
        states.push_back(isOwn(type.extension));
    return states;
}

void CSetupFileTypesPage::ReadValues() { values = {ownTypes(), IsDdeExecRegistered()}; }
// One zero for each type, as DDX_CheckStates sets as many boxes as there are states.
void CSetupFileTypesPage::UseDefaults() { values = {CheckStates(types.size(), 0), false}; }

void CSetupFileTypesPage::checkAll(bool on) {
    for (int i = 0; i < list.GetCount(); ++i)
        list.SetCheck(i, on);
}

void CSetupFileTypesPage::OnUserChange(int control) {
    if (control == ids::ChooseAllTypes) checkAll(true);
    if (control == ids::ChooseNoTypes) checkAll(false);
    if (control != ids::FileTypeList) return;
    // For the desktop, ".jpg" and ".jpeg" are the same type, so their boxes change together.
    const auto [now, before] = std::ranges::mismatch(values.own, last);
    // `last` holds the states before this click, so the first difference is the clicked box. With
    // last = {0, 0, 1} and own = {0, 1, 1} it is item 1, whose new state 1 then goes to the types
    // with the same desktop type.
    if (now == values.own.end()) return;
    const FileType& changed = types[size_t(now - values.own.begin())];
    for (size_t i = 0; i < types.size(); ++i)
        if (!changed.desktopType.empty() && types[i].desktopType == changed.desktopType) list.SetCheck(int(i), *now);
}

bool CSetupFileTypesPage::OnApply() {
    // Comes before the base class calls ApplyValues, which associates the types, and runs even if
    // no box has changed.
    EnsureFileRegistration(*this);
    return CSetupPage::OnApply();
}

bool CSetupFileTypesPage::ApplyValues() {
    std::string refused;
    for (size_t i = 0; i < types.size(); ++i) {
        const auto& [extension, desktopType, previousProgram] = types[i];
        if (values.own[i] == shown.own[i]) continue;
        if (values.own[i]) {
            // Saved for later dialogs: once the type is own, PrepareControls takes the previous
            // program from this entry.
            SettingsWriteString(section, extension, previousProgram);
            if (!SetFileExtApplication(extension)) refused += " " + extension;
        } else if (isOwn(extension)) {
            // Reached only while the type is still own, so an association that another program has
            // made in the meantime stays.
            RemoveOwnFileExtAssociation(extension);
            if (!previousProgram.empty()) (void)setProgramForExtension(extension, previousProgram);
        }
    }
    if (values.openInRunning != shown.openInRunning) SetDdeExecRegistration(values.openInRunning);
    // Each refused extension was added with a space before it, so " .jpg .png" is shown as ".jpg
    // .png".
    if (!refused.empty()) AppMessageBox(*this, formatText(GetAppText(ids::TypesNotTaken), {refused.substr(1)}));
    // A refused type appears unchecked again. OnApply then calls KeepApplied, which makes this
    // real state the one to compare with.
    values.own = ownTypes();
    ShowValues();
    return true;
}
