/*
 * Runs the page for audio notes against real files in a test folder, with a memory host as its
 * desktop. The fixture plays the part of the properties dialog: open() reads the picture's data
 * and shows it, clicks change the note, and save() writes in the order that the page relies on.
 * Questions and file dialogs come up while a click, Show() or Save() is still running, so their
 * answers have to be queued first. The tests then compare the files on disk with what the page
 * reports.
 */
#include "imaging_dialogs/sound/voice_page.h"

#include <sys/stat.h>

#include "KXL5Res_sound_ids.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/picture_exif.h"

#include "imaging/core/saving.h"
#include "interface/test_image.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/classes/test_objects.h"

namespace ids = KXL5Res_ids;

namespace {
using Bytes = std::vector<uint8_t>;
constexpr int relatedSoundFile = 40964;

// Puts a small JPEG without a note into its own folder. The folder must be declared before the
// path, whose initial value is built from it.
struct Photograph {
    Photograph() {
        const OwnedImage picture = placeImage(64, 48);
        tagKxlFormatInfo format{.format = jpegFormat};
        EXPECT_TRUE(KblSaveImageToFile(path.c_str(), picture.get(), &format, nullptr, nullptr, nullptr));
    }
    Bytes bytes() const { return readFile(path).valueOr({}); }
    const TestFolder folder;
    const std::string path = folder.path + "/photo.jpg";
};

struct VoicePage : testing::Test {
    void SetUp() override {
        page.Create(ground);
        ShowWindow(page, SW_SHOW);
    }
    std::string file(const std::string& name) const { return photo.folder.path + "/" + name; }
    std::string contentOf(const std::string& name) const { return readTextFile(file(name)).valueOr("missing"); }
    std::string put(const std::string& name, const std::string& content) const {
        EXPECT_TRUE(replaceFile(file(name), content));
        return file(name);
    }
    std::string putSound(const std::string& name, uint8_t value = 0x90) const {
        const Bytes wave = buildWave({{1, 8000, 8}, Bytes(100, value), false, {}}).valueOr({});
        return put(name, {wave.begin(), wave.end()});
    }
    void open(const std::string& name = "photo.jpg") {
        exif.emplace(std::move(*KblPictureExif::Open(file(name))));
        picture.emplace(EditedPicture{file(name), *exif, 0, editor});
        page.Show(*picture);
    }
    // As the properties dialog does.
    bool save() {
        // Save() may still change the picture's data, so they are written after it. OnWritten()
        // lets the page delete old copies and must not run if either step failed, or the only good
        // copy of a note could be lost.
        if (!page.Save() || (exif->HasChanges() && !exif->Write())) return false;
        page.OnWritten();
        return true;
    }
    void click(int id) { SendMessage(GetDlgItem(page, id), BM_CLICK); }
    void clickNote(int id) { // searches only in the child dialog, since the page uses the same ids
        EnumChildWindows(page, [&](HWND window) {
            const bool isIt = GetDlgCtrlID(window) == id && GetParent(window) != page;
            if (isIt) SendMessage(window, BM_CLICK);
            return !isIt;
        });
    }
    std::string noteText(int id) {
        std::string text;
        EnumChildWindows(page, [&](HWND window) {
            if (GetDlgCtrlID(window) == id && GetParent(window) != page) text = GetWindowText(window);
            return true;
        });
        return text;
    }
    void answer(int key) { // answers the next question and records its text
        desktop.later([this, key] {
            std::string text;
            EnumChildWindows(GetActiveWindow(), [&](HWND window) {
                text += GetWindowText(window);
                return true;
            });
            hear(text);
            desktop.press(key);
        });
    }
    // Reads the file anew instead of asking exif, so it shows only what was really written. No
    // data and no entry both give an empty text.
    std::string nameInExif() {
        const Result<KblPictureExif> now = KblPictureExif::Open(photo.path);
        const ExifTagEntry* entry = now && now->Get() ? now->Get()->FindExifTag(relatedSoundFile) : nullptr;
        return entry ? std::string(entry->characters().data()) : "";
    }
    // Polls up to 12,000 times with 5 ms each, so for about a minute, and moves the desktop's
    // clock on by the same amount. The last call of done() decides, so a success in the final
    // round still counts.
    bool until(const std::function<bool()>& done) {
        for (int i = 0; i < 12'000 && !done(); ++i) {
            Sleep(5);
            desktop.advance(5);
        }
        return done();
    }
    bool isInside() const { return KxlJpegHasAudio(photo.path.c_str()); }

    MemoryHost& desktop = memoryHost();
    const Photograph photo;
    Ground ground;
    std::string editor;
    std::optional<KblPictureExif> exif;
    std::optional<EditedPicture> picture;
    // Declared last so that it is destroyed first: the page keeps a pointer to the picture that
    // Show() was given.
    CExifPPA page{"null"};
};

TEST_F(VoicePage, MovesNotesWithoutAMomentWithoutOne) {
    const std::string sound = contentOf(path::fileName(putSound("photo.wav")));
    open();
    EXPECT_FALSE(page.HasChanges());
    click(ids::NoteInside);
    EXPECT_TRUE(page.HasChanges());
    // Only the first half of a save: the note is now in both places, and the page still reports a
    // change because the old copy waits for OnWritten().
    ASSERT_TRUE(page.Save());
    EXPECT_TRUE(isInside());
    EXPECT_EQ(contentOf("photo.wav"), sound) << "until all is written";
    EXPECT_TRUE(page.HasChanges());
    ASSERT_TRUE(save());
    EXPECT_EQ(contentOf("photo.wav"), "missing");
    EXPECT_FALSE(page.HasChanges());

    open(); // moves it back
    click(ids::NoteBeside);
    ASSERT_TRUE(page.Save());
    EXPECT_TRUE(isInside());
    ASSERT_TRUE(save());
    EXPECT_FALSE(isInside());
    EXPECT_EQ(contentOf("photo.wav"), sound) << "to the last byte";
    // The usual name, that of the picture with .wav, isn't entered in the picture's data;
    // snd_7.wav in a later test is.
    EXPECT_EQ(nameInExif(), "");
}

TEST_F(VoicePage, TouchesNothingThatCouldNotBePlayed) {
    const std::string damaged = "RIFF, but no sound";
    // The same unusable sound is put inside and beside the picture, so neither place offers a note
    // that can be played.
    KxlJpegIntegrateAudio(photo.path.c_str(), put("photo.wav", damaged).c_str());
    const Bytes before = photo.bytes();
    answer(VK_RETURN);
    answer(VK_RETURN);
    open();
    EXPECT_NE(takeHeard().find("stays as it is"), std::string::npos);
    EXPECT_FALSE(page.HasChanges());
    ASSERT_TRUE(save());
    EXPECT_EQ(photo.bytes(), before);
    EXPECT_EQ(contentOf("photo.wav"), damaged);
    putSound("good.wav"); // also a new note replaces it only after a question
    desktop.later([&] {
        SetWindowText(GetFocus(), file("good.wav"));
        desktop.press(VK_RETURN);
    });
    click(ids::BrowseNoteFile);
    // Return takes the default answer, which here is not to replace the damaged note, so Save()
    // fails and the picture keeps its bytes.
    answer(VK_RETURN);
    EXPECT_FALSE(page.Save());
    EXPECT_NE(takeHeard().find("already holds"), std::string::npos);
    EXPECT_EQ(photo.bytes(), before);

    // Also not if the picture's data name another file as its sound.
    ASSERT_TRUE(KxlJpegRemoveAudio(photo.path.c_str()));
    put("other.jpg", "a picture");
    ASSERT_TRUE(deleteFile(file("photo.wav")));
    // The name leads to a file that isn't a sound. If the page took it for its note, moving or
    // deleting the note would remove a picture.
    exif->SetExifTag(ExifTagEntry::text(relatedSoundFile, "other.jpg"));
    ASSERT_TRUE(exif->Write());
    open();
    EXPECT_FALSE(page.HasChanges());
    ASSERT_TRUE(save());
    EXPECT_EQ(contentOf("other.jpg"), "a picture");
    EXPECT_FALSE(desktop.stepsLeft());
}

TEST_F(VoicePage, DeletesWhatTheUserHasDeleted) {
    putSound("photo.wav");
    open();
    clickNote(ids::DeleteNote);
    EXPECT_TRUE(page.HasChanges());
    EXPECT_NE(contentOf("photo.wav"), "missing");
    ASSERT_TRUE(save());
    EXPECT_EQ(contentOf("photo.wav"), "missing");
    EXPECT_FALSE(page.HasChanges());

    // Asks if the same shot in another format uses the note, too, even in formats that this program can't open.
    putSound("photo.wav");
    for (const char* other : {"photo.png", "photo.cr2", "photo.mov"}) {
        put(other, "picture");
        open();
        clickNote(ids::DeleteNote);
        // Queued for the question that save() asks. The default answer keeps the file, and the
        // save still counts as successful.
        answer(VK_RETURN);
        ASSERT_TRUE(save());
        EXPECT_NE(takeHeard().find("photo.wav is the audio note of another"), std::string::npos) << other;
        EXPECT_NE(contentOf("photo.wav"), "missing") << other;
        ASSERT_TRUE(deleteFile(file(other)));
    }
}

TEST_F(VoicePage, KeepsItsChangesWhenTheyCannotBeWritten) {
    KxlJpegIntegrateAudio(photo.path.c_str(), putSound("spoken.wav").c_str());
    // A folder with the name of the new file makes writing fail, whatever rights the user has.
    ASSERT_TRUE(createFolder(file("photo.wav")));
    open();
    click(ids::NoteBeside);
    answer(VK_RETURN);
    EXPECT_FALSE(page.Save());
    EXPECT_NE(takeHeard().find("couldn't be written"), std::string::npos);
    EXPECT_TRUE(isInside());
    EXPECT_TRUE(page.HasChanges());

    // The failed attempt left the choice in place, so a second Save() tries again without a click.
    // Now a foreign file has the name, and the default answer doesn't replace it.
    ASSERT_TRUE(removeFolder(file("photo.wav")));
    put("photo.wav", "of somebody else");
    answer(VK_RETURN);
    EXPECT_FALSE(page.Save());
    EXPECT_NE(takeHeard().find("Replace it?"), std::string::npos);
    EXPECT_EQ(contentOf("photo.wav"), "of somebody else");
}

TEST_F(VoicePage, TakesASoundFromAFile) {
    const std::string sound = contentOf(path::fileName(putSound("a rather long name.wav", 0x70)));
    open();
    click(ids::NoteBeside);
    // Queues the path for the file dialog and then one key per question, in the order in which
    // they come up. The click runs all of it, and the result is the name that the page shows
    // afterwards.
    const auto choose = [&](const std::string& name, std::initializer_list<int> answers) {
        desktop.later([=, this] {
            SetWindowText(GetFocus(), name);
            desktop.press(VK_RETURN);
        });
        for (const int key : answers)
            answer(key);
        click(ids::BrowseNoteFile);
        return GetDlgItemText(page, ids::NoteFile);
    };
    // Keeps the usual name and uses the sound.
    EXPECT_EQ(choose(file("a rather long name.wav"), {VK_RETURN, VK_RETURN}), "photo.wav");
    ASSERT_TRUE(save());
    EXPECT_EQ(contentOf("photo.wav"), sound);
    // This file doesn't exist, so it becomes the new place of the note instead of a source,
    // without a question. As the name isn't the usual one, it is entered in the picture's data.
    EXPECT_EQ(choose(file("snd_7.wav"), {}), "snd_7.wav");
    ASSERT_TRUE(save());
    EXPECT_EQ(contentOf("snd_7.wav"), sound);
    EXPECT_EQ(nameInExif(), "snd_7.wav");
    const TestFolder elsewhere;
    ASSERT_TRUE(replaceFile(elsewhere.path + "/x.wav", "no sound"));
    EXPECT_EQ(choose(elsewhere.path + "/x.wav", {VK_RETURN, VK_RETURN}), "snd_7.wav");
    EXPECT_FALSE(page.HasChanges());
    EXPECT_FALSE(desktop.stepsLeft());
}

TEST_F(VoicePage, LetsAnotherProgramChangeTheNote) {
    putSound("photo.wav");
    const std::string changed = contentOf(path::fileName(putSound("changed.wav", 0x20)));
    // The script acts as a sound editor: it overwrites the file that it gets as its argument with
    // changed.wav.
    editor = put("edit it", "#!/bin/sh\ncp '" + file("changed.wav") + "' \"$1\"\n");
    ASSERT_EQ(chmod(editor.c_str(), 0700), 0);
    for (const int key : {VK_ESCAPE, VK_RETURN}) {
        open();
        answer(key);
        clickNote(ids::EditNote);
        EXPECT_TRUE(page.IsBusy());
        EXPECT_TRUE(until([&] { return !page.IsBusy(); }));
        EXPECT_EQ(page.HasChanges(), key == VK_RETURN);
        // The first round has only a path as the editor, the second a command line with an option
        // and quotes.
        if (key == VK_ESCAPE) editor = "sh -e \"" + editor + "\" ";
    }
    ASSERT_TRUE(save());
    EXPECT_EQ(contentOf("photo.wav"), changed);

    put("changed.wav", "what only others play");
    open();
    answer(VK_RETURN);
    answer(VK_RETURN);
    clickNote(ids::EditNote);
    EXPECT_TRUE(until([&] { return !page.IsBusy() && !desktop.stepsLeft(); }));
    EXPECT_FALSE(page.HasChanges());
    const std::string told = takeHeard();
    // The message names the temporary file that was kept because its sound couldn't be read. If
    // either search fails, end is npos, and the assertion stops the test before substr().
    const size_t name = told.find(tempPath()), end = told.find(".wav", name);
    ASSERT_LT(end, told.size()) << told;
    const std::string kept = told.substr(name, end + 4 - name);
    EXPECT_EQ(readTextFile(kept).valueOr(""), "what only others play");
    EXPECT_TRUE(deleteFile(kept));

    editor = file("no such program");
    open();
    answer(VK_RETURN);
    clickNote(ids::EditNote);
    EXPECT_FALSE(page.IsBusy());
    EXPECT_FALSE(desktop.stepsLeft());
}

TEST_F(VoicePage, RecordsAndPlays) {
    open();
    desktop.later([&] { desktop.press(VK_ESCAPE); });
    clickNote(ids::RecordNote);
    EXPECT_FALSE(page.IsBusy()) << "without a format";
    desktop.later([&] { desktop.press(VK_RETURN); });
    clickNote(ids::RecordNote);
    EXPECT_TRUE(page.IsBusy());
    // The old length is read once, when the lambda is made; a different one shows that sound has
    // arrived.
    EXPECT_TRUE(until([&, before = noteText(ids::NoteLength)] { return noteText(ids::NoteLength) != before; }));
    clickNote(ids::StopRecording);
    EXPECT_TRUE(until([&] { return !page.IsBusy(); }));
    EXPECT_TRUE(page.HasChanges());
    clickNote(ids::PlayNote);
    EXPECT_TRUE(page.IsBusy());
    EXPECT_TRUE(until([&] { return !page.IsBusy(); }));
    ASSERT_TRUE(save());
    EXPECT_TRUE(isInside());
    clickNote(ids::RecordNote); // stopped when the window is destroyed
    EXPECT_TRUE(page.IsBusy());
}
} // namespace
