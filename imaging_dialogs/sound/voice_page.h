// The page for the audio note of a picture in its properties dialog.
//
// When a note is moved, the old copy is deleted only after the new one and the picture's data were written. Otherwise
// notes are only deleted if the user has done so on this page. A note that can't be played is never changed.
#pragma once

#include "imaging_dialogs/base/picture_page.h"
#include "imaging_dialogs/sound/note_place.h"
#include "imaging_dialogs/sound/voice_annotation_dialog.h"

class CExifPPA : public CPicturePage {
public:
    explicit CExifPPA(std::string device = {}); // see CVoiceAnnotationDlg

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
    std::string noteFile;            // proposed or chosen path if the note isn't inside the picture
    std::string chosenFile;          // file that the user has imported the sound from
    std::optional<NotePlace> stored; // location of the note that was loaded or saved last
    std::vector<NotePlace> old;      // further copies, to be deleted when everything was written
};
