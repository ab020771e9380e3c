// Shows, plays, records and changes the note of a picture. Stands inside the page that keeps it.
#pragma once

#include <optional>

#include "imaging_dialogs/sound/sound_thread.h"
#include "imaging_dialogs/sound/waveform_view.h"
#include "interface/image_button.h"
#include "platform/base/process.h"
#include "platform/classes/dialog.h"

class CVoiceAnnotationDlg : public CDialog {
public:
    // The sound system's name for what plays and records; empty: the user's usual one.
    explicit CVoiceAnnotationDlg(std::string device = {});

    void SetEditor(const std::string& command);     // for sounds; empty: none
    void SetClip(std::unique_ptr<CSoundClip> next); // in place of the one before; null: none
    const CSoundClip* GetClip() const { return clip.get(); }

    void SetChanged(bool on) { isChanged = on; }
    bool IsChanged() const { return isChanged; } // since SetClip(), by the user

    bool IsBusy() const { return runs > 0 || edited; } // the clip is being played, recorded or edited elsewhere
    void StopAndWait();
    void Close(); // before the window goes

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override {} // Enter and Escape are for the dialog around this one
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
    CSoundClip::Samples recordedOver; // a copy, so that a failure leaves the old samples
    std::unique_ptr<CVoiceSoundThread> thread;
    std::optional<EditedSound> edited;
    bool isChanged = false;
    int runs = 0;                      // that the thread hasn't ended yet
    double marker = 0, markerStep = 0; // in percent

    CWaveformView wave;
    CImageButton play, stopPlaying, stopRecording, record;
};
