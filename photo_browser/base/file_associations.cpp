/*
 * Manages the program's desktop entry, its role as default for single extensions, and the command
 * that passes files to a running instance. The first two are tied together by programId: it names
 * the entry, is stored as the default for an extension, and is compared to tell this program from
 * others. The open command is independent of both and lives in the settings store under the
 * classes root.
 */
#include "photo_browser/base/file_associations.h"

#include "KPX5Res_main_frame_ids.h"
#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "platform/base/places.h"
#include "platform/base/settings_store.h"
#include "platform/shell/associations.h"

namespace {
constexpr const char* programId = "KPX5";
constexpr const char* openInRunning = "KPX50.Document\\shell\\open\\ddeexec";
constexpr const char* openCommand = "[Open][\"%1\"]";

// Lists no types: this entry lies in the user's own folder, which desktops search first, so that the program would
// become the default for all of them. SetFileExtApplication() assigns those that the user has chosen.
ProgramEntry ownEntry() { return {programId, GetAppText(KPX5Res_ids::ProgramName), programFolder() + "/KPX5", {}}; }
} // namespace

void EnsureFileRegistration(HWND owner) {
    if (const ProgramEntry entry = ownEntry(); !isProgramRegistered(entry) && !registerProgram(entry))
        AppMessageBoxId(owner, KPX5Res_ids::RegistrationFailed, MB_OK | MB_ICONERROR);
}

void ClearFileExtAssociation(std::string_view extension) { (void)setProgramForExtension(extension, ""); }
bool SetFileExtApplication(std::string_view extension) { return bool(setProgramForExtension(extension, programId)); }

void RemoveOwnFileExtAssociation(std::string_view extension) {
    // Clearing removes whatever program is set, so the owner is checked first; another program's
    // assignment stays.
    if (programForExtension(extension) == programId) ClearFileExtAssociation(extension);
}

bool IsFileExtOverridden(std::string_view extension) {
    const std::string program = programForExtension(extension);
    // An extension without a default counts as not overridden.
    return !program.empty() && program != programId;
}

void SetDdeExecRegistration(bool on) {
    SettingsStore& store = SettingsStore::shared();
    if (on)
        (void)store.setText(SettingsRoot::classes, openInRunning, "", openCommand);
    else if (store.hasKey(SettingsRoot::classes, openInRunning))
        (void)store.deleteTree(SettingsRoot::classes, openInRunning);
}

// Compares the whole command: a key with different text counts as not registered, though switching
// off would still delete it.
bool IsDdeExecRegistered() {
    return SettingsStore::shared().text(SettingsRoot::classes, openInRunning, "") == openCommand;
}
