/*
 * Shows one clip and hands its samples to the sound thread, whose messages move the marker, update
 * the time and bring a recording back into the clip. runs counts the orders that haven't been
 * answered: begin() raises it, end() lowers it, and the clip takes its samples back when the last
 * answer has come. Editing takes another path: OnEdit() writes a temporary file and starts a
 * program, a timer polls for its end, and finishEditing() loads the file again. While either is
 * going on, IsBusy() blocks format changes and a second editor.
 */
#include "imaging_dialogs/sound/voice_annotation_dialog.h"

#include <algorithm>

#include <fmt/format.h>

#include "KXL5Res_sound_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "imaging_dialogs/sound/record_format_dialog.h"
#include "imaging_dialogs/sound/sound_files.h"
#include "interface/modal_state.h"
#include "platform/base/file.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/windows/resources.h"

namespace ids = KXL5Res_ids;

namespace {
enum : uintptr_t { MarkerTimer = 1, EditorTimer };
constexpr int markerTick = 100, editorTick = 200; // milliseconds
// While recording, the marker needs a minute from the left to the right.
constexpr double recordingStep = 100.0 * markerTick / 60'000;
constexpr COLORREF pictureGround = RGB(192, 192, 192);

// Splits the command like a shell does. The user may have entered a path, or the name of a program, optionally with
// arguments.
std::vector<std::string> wordsOf(const std::string& command) {
    // A path with spaces is taken whole if the file exists, before anything is split.
    if (fileExists(command)) return {command};
    // Starting with one empty word keeps words[0] valid for an empty command.
    std::vector<std::string> words(1);
    bool isQuoted = false;
    for (const char letter : command) {
        // Quotes are dropped and protect spaces: edit "-a b" c gives edit, -a b and c. Repeated
        // spaces add no empty words.
        if (letter == '"')
            isQuoted = !isQuoted;
        else if (letter != ' ' || isQuoted)
            words.back() += letter;
        else if (!words.back().empty())
            words.emplace_back();
    }
    if (words[0].find('/') == std::string::npos) words[0] = findProgram(words[0]);
    if (words.back().empty() && words.size() > 1) words.pop_back();
    return words;
}
} // namespace

CVoiceAnnotationDlg::CVoiceAnnotationDlg(std::string device)
    : CDialog(ids::VoiceNote, nullptr, ownTexts())
    , device(std::move(device)) {}

const MessageMap& CVoiceAnnotationDlg::GetMessageMap() const {
    using Dialog = CVoiceAnnotationDlg;
    static const MessageMap map{
        CDialog::GetMessageMap(),
        on<WM_SIZE>(&Dialog::OnSize),
        on<WM_TIMER>(&Dialog::OnTimer),
        command(ids::PlayNote, &Dialog::OnPlay),
        command(ids::StopPlaying, &Dialog::OnStop),
        command(ids::StopRecording, &Dialog::OnStop),
        command(ids::RecordNote, &Dialog::OnRecordNew),
        command(ids::RecordOver, &Dialog::OnRecordOver),
        command(ids::DeleteNote, &Dialog::OnDelete),
        command(ids::NoteFormat, &Dialog::OnFormat),
        command(ids::EditNote, &Dialog::OnEdit),
        on<SoundProgressed>(&Dialog::OnProgress),
        on<PlayingEnded>(&Dialog::OnPlayingEnded),
        on<RecordingEnded>(&Dialog::OnRecordingEnded),
    };
    return map;
}

bool CVoiceAnnotationDlg::OnInitDialog() {
    wave.Attach(GetDlgItem(*this, ids::NoteWave));
    const struct {
        CImageButton& button;
        int id;
        UINT picture, tip;
    } buttons[] = {{play, ids::PlayNote, ids::PlaySign, ids::PlayTip},
                   {stopPlaying, ids::StopPlaying, ids::StopPlayingSign, ids::StopTip},
                   {stopRecording, ids::StopRecording, ids::StopRecordingSign, ids::StopTip},
                   {record, ids::RecordNote, ids::RecordSign, ids::RecordTip}};
    for (const auto& [button, id, picture, tip] : buttons) {
        button.Attach(GetDlgItem(*this, id));
        SetWindowText(button, ownText(tip));
        button.SetImages({picture, ownTexts()}, pictureGround);
    }
    // The thread posts to this window, so it can't be created before the window exists. A clip set
    // earlier hasn't been shown yet; showClip() makes up for that.
    thread = std::make_unique<CVoiceSoundThread>(*this, device);
    showClip();
    return false;
}

void CVoiceAnnotationDlg::OnSize() {
    Default();
    if (wave) wave.Show(clip.get(), edited ? ownText(ids::EditorIsOpen) : std::string());
}

void CVoiceAnnotationDlg::Close() {
    KillTimer(*this, MarkerTimer);
    // Ends the thread while its owner window still exists. With runs at 0, a later StopAndWait()
    // returns at once.
    thread.reset();
    runs = 0;
}

// ---- display --------------------------------------------------------------------------------------------------------

void CVoiceAnnotationDlg::SetEditor(const std::string& command) {
    editorCommand = command;
    if (*this) enableControls();
}

void CVoiceAnnotationDlg::SetClip(std::unique_ptr<CSoundClip> next) {
    // Waiting comes first: messages handled meanwhile can still replace the clip and set
    // isChanged, which would otherwise hit the new clip.
    StopAndWait();
    clip = std::move(next);
    isChanged = false;
    if (*this) showClip();
}

void CVoiceAnnotationDlg::showClip() {
    OnSize();
    wave.SetMarker(0);
    showTime(clip ? clip->GetDuration() : -1);
    enableControls();
}

// A negative value means that there is no clip and clears the field; 1250 shows 1.25 s.
void CVoiceAnnotationDlg::showTime(int64_t milliseconds) {
    SetDlgItemText(*this, ids::NoteLength,
                   milliseconds < 0 ? "" : fmt::format("{:.2f} s", double(milliseconds) / 1000));
}

void CVoiceAnnotationDlg::enableControls() {
    const bool isIdle = !IsBusy(), isThere = clip != nullptr, canChange = isThere && isIdle;
    // RecordNote needs no clip, since OnRecordNew() creates one. The stop buttons stay enabled
    // without a running sound, but not while an editor is open.
    const std::pair<int, bool> controls[] = {{ids::PlayNote, canChange},
                                             {ids::DeleteNote, canChange},
                                             {ids::NoteFormat, canChange},
                                             {ids::RecordOver, canChange},
                                             {ids::EditNote, canChange && !editorCommand.empty()},
                                             {ids::RecordNote, isIdle},
                                             {ids::StopPlaying, isThere && !edited},
                                             {ids::StopRecording, isThere && !edited}};
    for (const auto& [id, on] : controls)
        EnableWindow(GetDlgItem(*this, id), on);
}

void CVoiceAnnotationDlg::complain(UINT text, const std::string& detail) {
    const ModalScope modal(*this);
    MessageBox(*this, FormatString(ownTexts(), text, detail), ownText(ids::NoteTitle), MB_ICONERROR);
}

// ---- playing and recording ------------------------------------------------------------------------------------------

void CVoiceAnnotationDlg::begin(bool started, double step) {
    // No notification will follow a refused order, so it isn't counted and the samples are taken
    // back at once.
    if (!started) return clip->TakeBack();
    ++runs;
    clip->LendSamples();
    marker = 0;
    markerStep = step;
    SetTimer(*this, MarkerTimer, markerTick);
    enableControls();
}

// Returns false if a later order is still running.
bool CVoiceAnnotationDlg::end() {
    // With runs at 2, the first answer belongs to an interrupted order and returns false; the
    // second one ends the work. At 0 this just cleans up, as StopAndWait() needs.
    if (runs > 0 && --runs > 0) return false;
    KillTimer(*this, MarkerTimer);
    if (clip) clip->TakeBack();
    return true;
}

void CVoiceAnnotationDlg::OnPlay() {
    if (!clip || !thread) return;
    OnStop();
    // 2500 ms make 25 ticks and a step of 4 percent. Below 100 ms there are no ticks, and the step
    // of 0 avoids a division by zero.
    const int64_t ticks = clip->GetDuration() / markerTick;
    begin(thread->Play(clip->GetFormat(), clip->LendSamples()), ticks > 0 ? 100.0 / double(ticks) : 0);
}

void CVoiceAnnotationDlg::OnStop() {
    // This just asks the thread to stop; runs stays as it is until the answer arrives.
    if (thread) thread->Stop();
    KillTimer(*this, MarkerTimer);
    wave.SetMarker(0);
    showTime(clip ? clip->GetDuration() : -1);
}

void CVoiceAnnotationDlg::StopAndWait() {
    if (runs == 0) return;
    OnStop();
    constexpr int patience = 100, pause = 50;
    // Waits for up to 100 pauses of 50 ms, about 5 seconds. The handlers called by
    // DispatchMessage() lower runs through end().
    for (int i = 0; i < patience && runs > 0; ++i) {
        // Handles only messages of the thread; user input has to wait.
        for (MSG message; PeekMessage(&message, *this, PlayOrder, SoundProgressed, PM_REMOVE);)
            DispatchMessage(message);
        if (runs > 0) Sleep(pause);
    }
    // Gives up on answers still missing, so that end() takes the samples back in any case. The
    // handlers may have dropped the clip, which end() checks.
    runs = 0;
    end();
}

bool CVoiceAnnotationDlg::makeClip() {
    const ModalScope modal(*this);
    CRecordFormatDlg dialog(*this);
    if (dialog.DoModal() != IDOK) return false;
    auto made = std::make_unique<CSoundClip>();
    // The new clip has no samples yet; if the recording brings none, OnRecordingEnded() removes
    // it.
    if (!made->CreateEmpty(dialog.format, 0)) return false;
    made->SetPacked(dialog.isPacked);
    clip = std::move(made);
    return true;
}

void CVoiceAnnotationDlg::OnRecordNew() {
    if (!thread || (!clip && !makeClip())) return;
    OnStop();
    wave.Show(nullptr);
    begin(thread->RecordNew(clip->GetFormat()), recordingStep);
}

void CVoiceAnnotationDlg::OnRecordOver() {
    if (!thread || !clip) return;
    OnStop();
    // Lent just to be copied. With the step of 0 below, the marker moves with the progress
    // messages alone.
    recordedOver = std::make_shared<std::vector<uint8_t>>(*clip->LendSamples());
    clip->TakeBack();
    begin(thread->RecordOver(clip->GetFormat(), recordedOver), 0);
}

void CVoiceAnnotationDlg::OnProgress(WPARAM bytes, LPARAM percent) {
    if (!clip || runs == 0) return;
    marker = double(percent);
    wave.SetMarker(marker);
    showTime(clip->DurationOf(bytes));
    // Setting the timer again restarts its interval, so the next step comes a full tick after this
    // exact position.
    SetTimer(*this, MarkerTimer, markerTick);
}

void CVoiceAnnotationDlg::OnTimer(uintptr_t id) {
    if (id == EditorTimer) return finishEditing();
    marker += markerStep;
    wave.SetMarker(marker);
    UpdateWindow(wave);
}

void CVoiceAnnotationDlg::OnPlayingEnded() {
    // The answer of an interrupted order must not reset the display of the one that follows it.
    if (!end()) return;
    wave.SetMarker(0);
    showTime(clip ? clip->GetDuration() : -1);
    enableControls();
    if (const std::string why = thread->TakeFailure(); !why.empty()) complain(ids::SoundNotPlayed, why);
}

void CVoiceAnnotationDlg::OnRecordingEnded(WPARAM result) {
    if (!end() || !clip) return;
    const CSoundClip::Samples over = std::exchange(recordedOver, nullptr);
    // A result of -1 leaves the old samples as they are. end() has already taken them back, before
    // they are replaced here.
    const bool hasTake = result == 1 && clip->ReplaceSamples(thread->TakeRecording()),
               isOver = result == 0 && over && clip->ReplaceSamples(*over);
    isChanged = isChanged || hasTake || isOver;
    if (clip->IsEmpty()) clip.reset(); // an empty recording
    showClip();
    if (const std::string why = thread->TakeFailure(); !why.empty()) complain(ids::SoundNotPlayed, why);
}

// ---- editing --------------------------------------------------------------------------------------------------------

void CVoiceAnnotationDlg::OnDelete() {
    SetClip(nullptr);
    // Has to follow SetClip(), which clears the flag.
    isChanged = true;
}

void CVoiceAnnotationDlg::OnFormat() {
    if (!clip || IsBusy()) return;
    const ModalScope modal(*this);
    CRecordFormatDlg dialog(*this, ownText(ids::ChangeFormatTitle));
    dialog.format = clip->GetFormat();
    dialog.isPacked = clip->IsPacked();
    if (dialog.DoModal() != IDOK) return;
    const CWaitCursor wait;
    if (const Result<void> converted = clip->Convert(dialog.format); !converted)
        return complain(ids::SoundNotConverted, converted.error().text);
    clip->SetPacked(dialog.isPacked);
    isChanged = true;
    showClip();
}

void CVoiceAnnotationDlg::OnEdit() {
    if (!clip || IsBusy()) return;
    const Result<std::string> path = writeTemporarySound(*clip);
    if (!path) return complain(ids::SoundNotConverted, path.error().text);
    std::vector<std::string> words = wordsOf(editorCommand);
    words.push_back(*path);
    Result<Process> editor = Process::start(words[0], {words.begin() + 1, words.end()});
    if (!editor) {
        (void)deleteFile(*path);
        return complain(ids::EditorNotStarted);
    }
    edited = EditedSound{std::move(*editor), *path};
    SetTimer(*this, EditorTimer, editorTick);
    OnSize();
    enableControls();
}

void CVoiceAnnotationDlg::finishEditing() {
    if (!edited || !edited->editor.wait(0)) return;
    // The message box handles messages too; a timer still running would ask the question again.
    KillTimer(*this, EditorTimer);
    const ModalScope modal(*this);
    const std::string caption = ownText(ids::NoteTitle);
    const bool take = MessageBox(*this, ownText(ids::TakeEditedSound), caption, MB_YESNO | MB_ICONQUESTION) == IDYES;
    const std::string path = edited->path;
    // The path was copied above because this destroys it. It also ends the busy state before the
    // controls are updated.
    edited.reset();
    if (take) {
        auto next = std::make_unique<CSoundClip>();
        if (!loadSound(*next, path)) {
            // Returns without deleting the file, so that the user's changes aren't lost and the
            // message can name it.
            complain(ids::ChangedSoundKept, displayText(path));
            return showClip();
        }
        SetClip(std::move(next));
        isChanged = true;
    }
    (void)deleteFile(path);
    showClip();
}
