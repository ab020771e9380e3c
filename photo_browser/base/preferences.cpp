/*
 * Two tables tie each stored field of Preferences to its section and name in the settings. Load()
 * and SaveWhatDiffers() both walk these tables, so a field is read and written under the same
 * name. The choices of formats have no rows, because their names are only known at run time; both
 * methods handle them in a loop of their own. The caller keeps a copy of the preferences as they
 * were and passes it when saving, so that values nobody has changed aren't written.
 */
#include "photo_browser/base/preferences.h"

#include "imaging/core/image_info.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/skin.h"
#include "platform/base/settings_store.h"

namespace {
constexpr const char *formatsSection = "Preferences\\Formats", *cacheSection = "Preferences\\Cache",
                     *generalSection = "Preferences\\General", *editorSection = "Preferences\\Editor",
                     *foldersSection = "Preferences\\Folders", *fileTypesSection = "Preferences\\FileTypes";

// The limits apply when the value is read; saving writes the field as it is.
struct NumberRow {
    const char *section, *name;
    int Preferences::*member;
    int min = 0, max = 0; // if they are equal, the value isn't limited
};
const NumberRow numbers[] = {
    {formatsSection, "DisplayAllFiles", &Preferences::DisplayAllFiles},
    {formatsSection, "EnableHilite", &Preferences::EnableHilite},
    {formatsSection, "DisplayFolders", &Preferences::DisplayFolders},
    {generalSection, "ThumbSkin", &Preferences::ThumbSkin, 0, 1},
    {generalSection, "ThumbnailSize", &Preferences::ThumbnailSize, 1, 5},
    {generalSection, "DefaultJPEGQuality", &Preferences::DefaultJPEGQuality, 1, 100},
    {generalSection, "ExifKeepMakerNote", &Preferences::ExifKeepMakerNote},
    {generalSection, "TransformTrim", &Preferences::TransformTrim},
    {generalSection, "DeviceChangeNotify", &Preferences::DeviceChangeNotify},
    {editorSection, "EditorImageMode", &Preferences::EditorImageMode, 0, 6},
    {editorSection, "EditorBkColor", &Preferences::EditorBkColor},
    {editorSection, "EditorSaveAsPreferRegPath", &Preferences::EditorSaveAsPreferRegPath},
    {fileTypesSection, "Shell", &Preferences::Shell},
};

// Load() leaves an empty text empty. `meansNothing` only counts when texts are compared for
// saving.
struct TextRow {
    const char *section, *name;
    std::string Preferences::*member;
    const char* meansNothing = ""; // the value that an empty text stands for
};
const TextRow texts[] = {
    {cacheSection, "CachePath", &Preferences::CachePath},
    {generalSection, "KPXSkin", &Preferences::Skin, defaultSkinName},
    {generalSection, "AudioEditorPathName", &Preferences::AudioEditorPathName},
    {foldersSection, "AlbumsFolder", &Preferences::AlbumsFolder},
    {foldersSection, "MyPicturesFolder", &Preferences::MyPicturesFolder},
    {foldersSection, "SearchResultsFolder", &Preferences::SearchResultsFolder},
};
} // namespace

void Preferences::Load() {
    // Its fields serve as the defaults for numbers that aren't stored. ThumbnailSize must be set
    // here, since its initial 0 would be limited to 1.
    Preferences missing;
    missing.ThumbnailSize = 3;
    missing.DefaultJPEGQuality = KblGetDefaultJpegQuality();
    missing.ExifKeepMakerNote = KblExifGetKeepMakerNote();
    for (const NumberRow& row : numbers)
        this->*row.member = SettingsReadInt(row.section, row.name, missing.*row.member, row.min, row.max);
    for (const TextRow& row : texts)
        this->*row.member = SettingsReadPath(row.section, row.name);
    // Only fills in entries that are already there, so the list of formats must be set up before
    // this call.
    for (FormatChoice& format : formats)
        format.shown = SettingsReadInt(formatsSection, format.name, 1);
}

Result<void> Preferences::SaveWhatDiffers(const Preferences& from) const {
    // The write functions drop their errors, so the result can only come from ending the batch.
    SettingsStore::Batch together(SettingsStore::shared());
    for (const NumberRow& row : numbers)
        if (this->*row.member != from.*row.member) SettingsWriteInt(row.section, row.name, this->*row.member);
    for (const TextRow& row : texts) {
        // An empty Skin and defaultSkinName mean the same, so changing one into the other writes
        // nothing.
        const auto meaning = [&](const std::string& text) { return text.empty() ? row.meansNothing : text; };
        if (meaning(this->*row.member) != meaning(from.*row.member))
            SettingsWriteString(row.section, row.name, this->*row.member);
    }
    // Entries are compared by position; those beyond the end of the older list are written in any
    // case.
    for (size_t i = 0; i < formats.size(); ++i)
        if (i >= from.formats.size() || formats[i] != from.formats[i])
            SettingsWriteInt(formatsSection, formats[i].name, formats[i].shown);
    return together.end();
}
