/*
 * Shows the note of a picture and keeps it inside the picture or in a sound file beside it. Show()
 * loads the note into the child dialog and remembers its place in stored. Save() writes the clip
 * to the chosen place; after a move between inside and beside, the former place goes to old, which
 * OnWritten() removes later. If the user has deleted the note, Save() removes these places itself.
 * picture points to an object of the caller, which has to live until the next Show() or Clear().
 */
#include "imaging_dialogs/sound/voice_page.h"

#include <algorithm>

#include "KXL5Res_formats_ids.h"
#include "KXL5Res_sound_ids.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/picture_exif.h"
#include "imaging_dialogs/sound/sound_files.h"
#include "interface/modal_state.h"
#include "look_tokens.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/file_dialog.h"
#include "platform/classes/wait_cursor.h"
#include "platform/graphics/scale.h"
#include "platform/windows/resources.h"

namespace ids = KXL5Res_ids;

namespace {
constexpr int relatedSoundFile = 40964;
constexpr size_t longestCameraName = 12; // 8 letters and the extension

const PicturePageEntry entry{PicturePages::Note, [] { return std::make_unique<CExifPPA>(); }};

// For a/P1.jpg this is a/P1.wav, the name used if nothing else is found or chosen.
std::string usualFile(const std::string& picture) { return path::withExtension(picture, ".wav"); }
bool isNamed(const std::string& file, const std::string& name) { return equalNoCase(path::fileName(file), name); }
} // namespace

CExifPPA::CExifPPA(std::string device)
    : CPicturePage(ids::VoicePage)
    , note(std::move(device)) {}

const MessageMap& CExifPPA::GetMessageMap() const {
    static const MessageMap map{
        CPicturePage::GetMessageMap(),
        on<WM_DESTROY>(&CExifPPA::OnDestroy),
        command(ids::BrowseNoteFile, &CExifPPA::OnBrowse),
    };
    return map;
}

bool CExifPPA::OnInitDialog() {
    CPicturePage::OnInitDialog();
    const HWND frame = GetDlgItem(*this, ids::NotePlace);
    // The frame control just marks where the child dialog goes. Placing the dialog right behind it
    // in the window order also gives it that place in the tab order.
    const RECT place = GetWindowRect(frame);
    // The child dialog has its own margins.
    POINT corner{place.left - px(look::spaceInline), place.top - px(look::spaceInline)};
    ScreenToClient(*this, &corner);
    note.Create(*this);
    SetWindowPos(note, frame, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_SHOWWINDOW);
    ShowWindow(frame, SW_HIDE);
    CheckRadioButton(*this, ids::NoteInside, ids::NoteBeside, ids::NoteInside);
    return true;
}

void CExifPPA::OnDestroy() {
    // WM_DESTROY reaches the parent before its children are destroyed, so the dialog can end its
    // thread while its window exists.
    note.Close();
    Default();
}

int CExifPPA::tell(UINT text, const std::string& file, UINT flags) {
    const ModalScope modal(*this);
    const std::string name = displayText(path::fileName(file));
    return MessageBox(*this, FormatString(ownTexts(), text, name), ownText(ids::NoteTitle), flags);
}

void CExifPPA::setNoteFile(const std::string& file) {
    noteFile = file;
    SetDlgItemText(*this, ids::NoteFile, displayText(path::fileName(file)));
}

// ---- loading --------------------------------------------------------------------------------------------------------

void CExifPPA::Clear() {
    note.SetClip(nullptr);
    picture = nullptr;
    stored.reset();
    old.clear();
    chosenFile.clear();
    setNoteFile({});
}

void CExifPPA::Show(EditedPicture& shown) {
    Clear();
    picture = &shown;
    note.SetEditor(shown.audioEditor);
    const bool canBeInside = canHoldNote(shown.path);
    EnableWindow(GetDlgItem(*this, ids::NoteInside), canBeInside);
    EnableWindow(GetDlgItem(*this, ids::NoteBeside), canBeInside);

    std::string beside = soundFileOf(shown.path, shown.exif.Get());
    // The picture's data name a file that isn't a sound.
    if (!path::hasExtension(beside, ".wav")) beside = path::findBeside(shown.path, ".wav");
    setNoteFile(beside.empty() ? usualFile(shown.path) : beside);
    // A note inside wins; the file is tried if there is none or it can't be loaded. An empty
    // NotePlace means inside the picture.
    const bool isInside = canBeInside && holdsNote(shown.path) && load({});
    const bool isBeside = !isInside && !beside.empty() && load({beside});
    CheckRadioButton(*this, ids::NoteInside, ids::NoteBeside,
                     isBeside || !canBeInside ? ids::NoteBeside : ids::NoteInside);
}

bool CExifPPA::load(const NotePlace& place) {
    auto clip = std::make_unique<CSoundClip>();
    if (!loadNote(*clip, picture->path, place)) {
        tell(ids::NoteNotLoaded, {}, MB_ICONERROR);
        return false;
    }
    note.SetClip(std::move(clip));
    // Not set if loading fails, so mayWriteTo() asks before that note is overwritten.
    stored = place;
    return true;
}

// ---- saving ---------------------------------------------------------------------------------------------------------

NotePlace CExifPPA::chosenPlace() const {
    return IsDlgButtonChecked(*this, ids::NoteInside) ? NotePlace() : NotePlace{noteFile};
}

bool CExifPPA::HasChanges() {
    if (!picture) return false;
    if (!note.GetClip()) return stored.has_value() || !old.empty();
    // Choosing another place counts too, even if the sound is the same.
    return note.IsChanged() || !old.empty() || stored != chosenPlace();
}

bool CExifPPA::Save() {
    if (!picture || !HasChanges()) return true;
    // Has to come before GetClip(), since the end of a recording can replace or remove the clip.
    note.StopAndWait();
    if (!note.GetClip()) return removeDeleted();
    const NotePlace place = chosenPlace();
    // Just old places are pending then; they are left to OnWritten().
    if (!note.IsChanged() && stored == place) return true;
    const CWaitCursor wait;
    if (!mayWriteTo(place)) return false;
    if (!storeNote(*note.GetClip(), picture->path, place)) {
        const bool isInside = place.isInside();
        tell(isInside ? ids::NoteNotStored : ids::NoteFileNotWritten, isInside ? picture->path : place.file,
             MB_ICONERROR);
        return false;
    }
    if (!place.isInside()) nameInPicture(place);
    // Moving from one file to another leaves the first file alone; a change between inside and
    // beside makes the former place obsolete.
    if (stored && stored->isInside() != place.isInside()) old.push_back(*stored);
    // Saving to a file and then inside again puts both places into old; the one now in use must
    // not be removed by OnWritten().
    std::erase(old, place);
    stored = place;
    note.SetChanged(false);
    return true;
}

// Asks before replacing a sound that isn't known to belong to this picture. It may belong to others, or be in a format
// that only other programs can play.
bool CExifPPA::mayWriteTo(const NotePlace& place) {
    const bool isInside = place.isInside(), isFree = isInside ? !holdsNote(picture->path) : !fileExists(place.file);
    if (isFree || stored == place || std::ranges::find(old, place) != old.end()) return true;
    // The user has already picked this file and loaded its sound, so it needs no question.
    if (!isInside && place.file == chosenFile) return true;
    return tell(isInside ? ids::ReplaceNoteInside : ids::ReplaceNoteFile, isInside ? picture->path : place.file,
                MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}

void CExifPPA::nameInPicture(const NotePlace& place) {
    const std::string name = path::fileName(place.file);
    const CImageExifData* exif = picture->exif.Get();
    const bool isNamedBefore = exif && exif->FindExifTag(relatedSoundFile);
    // The tag is needed for a name other than the usual one. Otherwise an existing tag is replaced
    // by an empty one, so that it doesn't go on naming the former file.
    if (!isNamed(usualFile(picture->path), name))
        picture->exif.SetExifTag(ExifTagEntry::text(relatedSoundFile, name));
    else if (isNamedBefore)
        picture->exif.SetExifTag({relatedSoundFile, ExifType::ascii, {}});
}

bool CExifPPA::removeDeleted() {
    // Takes the current place too. A place leaves the list after its removal, so after a failure
    // the rest stays for the next Save().
    if (stored) old.push_back(*std::exchange(stored, std::nullopt));
    while (!old.empty()) {
        if (!remove(old.back())) return false;
        old.pop_back();
    }
    note.SetChanged(false);
    return true;
}

void CExifPPA::OnWritten() {
    // The list is emptied first, so a failed removal is reported but not tried again.
    for (const NotePlace& place : std::exchange(old, {}))
        remove(place);
}

bool CExifPPA::remove(const NotePlace& place) {
    // If the user keeps a file that other pictures use, this counts as done, and removeDeleted()
    // goes on.
    if (!place.isInside() && isNoteOfOthers(place.file, picture->path) &&
        tell(ids::NoteUsedElsewhere, place.file, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) != IDYES)
        return true;
    if (removeNote(picture->path, place)) return true;
    tell(ids::NoteNotRemoved, place.isInside() ? picture->path : place.file, MB_ICONERROR);
    return false;
}

// ---- choosing a file ------------------------------------------------------------------------------------------------

void CExifPPA::OnBrowse() {
    if (!picture || IsBusy()) return;
    CFileDialog dialog(CFileDialog::Purpose::Save, *this); // allows both new names and existing sounds
    dialog.title = ownText(ids::ChooseNoteFile);
    dialog.path = noteFile;
    dialog.filter = ownText(ids::WavSound) + "|*.wav||";
    dialog.defaultExtension = "wav";
    dialog.asksBeforeReplacing = false;
    {
        const ModalScope modal(*this);
        if (dialog.DoModal() != IDOK) return;
    }
    constexpr UINT question = MB_YESNO | MB_ICONQUESTION;
    const std::string name = path::fileName(dialog.path);
    // From another folder just the sound is taken; noteFile stays as it is.
    if (path::parent(dialog.path) != path::parent(picture->path)) {
        if (tell(ids::NoteFromOtherFolder, {}, question) == IDYES) loadChosen(dialog.path);
        return;
    }
    // note0001.wav has 12 characters and passes; note00001.wav has 13 and brings the question. Yes
    // keeps the present noteFile, no goes on with the long name.
    const bool keepsName = !isNamed(usualFile(picture->path), name) && name.size() > longestCameraName &&
                           tell(ids::NoteNameTooLong, {}, question) == IDYES;
    if (keepsName) {
        if (fileExists(dialog.path) && tell(ids::ReplaceNoteBySound, {}, question) == IDYES) loadChosen(dialog.path);
        return;
    }
    if (!fileExists(dialog.path) || loadChosen(dialog.path)) setNoteFile(dialog.path);
}

bool CExifPPA::loadChosen(const std::string& file) {
    auto clip = std::make_unique<CSoundClip>();
    if (const Result<void> loaded = loadSound(*clip, file); !loaded) {
        const bool isRead = loaded.error().code < 0; // errors of the system have positive codes
        tell(isRead ? ids::NoteFileNotLoaded : ids::NoteFileNotRead, file, MB_ICONERROR);
        return false;
    }
    note.SetClip(std::move(clip));
    // SetClip() has cleared the flag, but this sound still has to be stored as the picture's note.
    note.SetChanged(true);
    chosenFile = file;
    return true;
}
