// The page of the properties on which the spoken note of a picture is heard, recorded and kept.
//
// A note is removed from its old place only when it stands in the new one and the picture's data name it, and from the
// only one when the user has deleted it there. One that couldn't be played is never touched.
#pragma once

#include "imaging_dialogs/base/picture_page.h"
#include "imaging_dialogs/sound/note_place.h"
#include "imaging_dialogs/sound/voice_annotation_dialog.h"

class CExifPPA : public CPicturePage {
public:
    explicit CExifPPA(std::string device = {}); // as for the dialog inside

    void Show(EditedPicture& shown) override;
    void Clear() override;
    bool IsBusy() const override { return note.IsBusy(); }
    bool HasChanges() override;
    bool Save() override;
    void OnWritten() override;

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnDestroy();
    void OnBrowse();

    bool load(const NotePlace& place);
    bool loadChosen(const std::string& file);
    NotePlace chosenPlace() const;
    bool mayWriteTo(const NotePlace& place);
    void nameInPicture(const NotePlace& place);
    bool removeDeleted();
    bool remove(const NotePlace& place);
    void setNoteFile(const std::string& file);
    int tell(UINT text, const std::string& file, UINT flags);

    CVoiceAnnotationDlg note;
    EditedPicture* picture = nullptr;
    std::string noteFile;            // of a note that isn't inside
    std::string chosenFile;          // that the user has taken his sound from
    std::optional<NotePlace> stored; // where the note stands that was loaded or saved
    std::vector<NotePlace> old;      // where it stands as well until all is written
};
