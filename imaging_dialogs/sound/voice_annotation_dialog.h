// Shows, plays, records and edits the note of a picture. It is a child of the page that stores the note.
#pragma once

#include <optional>

#include "imaging_dialogs/sound/sound_thread.h"
#include "imaging_dialogs/sound/waveform_view.h"
#include "interface/image_button.h"
#include "platform/base/process.h"
#include "platform/classes/dialog.h"

class CVoiceAnnotationDlg : public CDialog {
public:
    // device: the sound system's name of the device; "" for the user's default.
    explicit CVoiceAnnotationDlg(std::string device = {});

    void SetEditor(const std::string& command);     // command of a sound editor; "" for none
    void SetClip(std::unique_ptr<CSoundClip> next); // replaces the current clip; null for none
    const CSoundClip* GetClip() const { return clip.get(); }

    void SetChanged(bool on) { isChanged = on; }
    bool IsChanged() const { return isChanged; } // whether the user has changed the note since SetClip()

    // The clip is being played, recorded or edited in another program.
    bool IsBusy() const { return runs > 0 || edited; }
    void StopAndWait();
    void Close(); // to be called before the window is destroyed

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override {} // Enter and Escape are handled by the parent dialog
    void OnCancel() override {}
    void OnSize();
    void OnTimer(uintptr_t id);

    void OnPlay();
    void OnStop();
    void OnRecordNew();
    void OnRecordOver();
    void OnDelete();
    void OnFormat();
    void OnEdit();
    void OnProgress(WPARAM bytes, LPARAM percent);
    void OnPlayingEnded();
    void OnRecordingEnded(WPARAM result);

    bool makeClip();
    void begin(bool started, double markerStep);
    bool end();
    void showClip();
    void showTime(int64_t milliseconds);
    void enableControls();
    void complain(UINT text, const std::string& detail = {});
    void finishEditing();

    struct EditedSound {
        Process editor;
        std::string path;
    };

    const std::string device;
    std::string editorCommand;
    std::unique_ptr<CSoundClip> clip;
    CSoundClip::Samples recordedOver; // a copy, so that the original samples stay if recording fails
    std::unique_ptr<CVoiceSoundThread> thread;
    std::optional<EditedSound> edited;
    bool isChanged = false;
    int runs = 0;                      // number of orders that the thread hasn't completed
    double marker = 0, markerStep = 0; // in percent

    CWaveformView wave;
    CImageButton play, stopPlaying, stopRecording, record;
};
