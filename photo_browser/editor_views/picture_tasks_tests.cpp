/*
 * Saves, filters and prints pictures through the real dialogs, then examines the written files
 * with command line tools such as identify, exiftool and pdfinfo. A test makes its files with
 * make(), queues the answers with press() and then calls the code that opens the dialogs; these
 * are modal, so the answers have to be queued first. A queued step acts on the window that is
 * active when it runs, so the buttons are listed in the order of the dialogs. The steps report
 * through `answered` and `question`, and tests that care compare these with what they expected.
 */
#include "photo_browser/editor_views/picture_tasks.h"

#include <filesystem>

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_filters_ids.h"
#include "KPX5Res_previews_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/image_info.h"
#include "imaging/core/loading.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/test_commands.h"
#include "imaging/metadata/transforms.h"
#include "interface/transparent_pictures.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/editor_views/test_editor.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/filters/save_back.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/time.h"
#include "platform/classes/print_dialog.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// Saves pictures, and presses the given buttons in the dialogs that open, one for each dialog.
struct PictureTasks : testing::Test {
    // Dialogs start with stored settings, so what an earlier test left there would change what
    // they offer. The members are constructed before this body runs, so the core is there already.
    PictureTasks() { SettingsDeleteKeyTree("Dialogs"); }

    // The tool takes the format from the extension unless `how` ends with a prefix: "bmp3:" and
    // the path "x/named.png" give "bmp3:x/named.png", a BMP file with a PNG name. Error output is
    // merged into the result, so a mere warning fails the test, too.
    std::string make(const std::string& name, const std::string& how) {
        const std::string path = disk.path + "/" + name;
        const char* const gap = how.ends_with(':') ? "" : " "; // none after a format prefix like "bmp:"
        EXPECT_EQ(outputOf("convert " + how + gap + path + " 2>&1"), "");
        return path;
    }
    // Queues one step for each button. A step runs later, while a dialog waits for input, and
    // looks up its button at that time.
    void press(std::vector<int> buttons) {
        for (const int button : buttons)
            memoryHost().later([this, button] {
                // The window is looked up here and not in press(), because the dialog doesn't
                // exist yet when the step is queued.
                const HWND dialog = GetActiveWindow();
                HWND pressed = nullptr;
                question.clear();
                EnumChildWindows(dialog, [&](HWND control) { // searches embedded pages, too
                    question += GetWindowText(control) + "\n";
                    if (GetDlgCtrlID(control) == button) pressed = control;
                    // A false return ends the enumeration, so `question` stops at the text of the
                    // pressed button.
                    return !pressed;
                });
                // Without a dialog, or without that button in it, the step is used up but not
                // counted. `answered` then falls behind the number of buttons, which is how the
                // tests notice a missing question.
                if (dialog == HWND(editor) || !pressed) return;
                ++answered;
                memoryHost().click(pressed, {8, 8});
            });
    }
    struct Saved {
        bool isSaved;
        std::string name; // of the saved file
        int answers;
    };
    // Opens the file `from` and saves it as requested.
    Saved save(const std::string& from, SaveRequest request, std::vector<int> buttons) {
        // Loaded anew for each call, so what one save does to a picture can't influence the next.
        const OwnedImage image(KblLoadUprightImage(nullptr, from.c_str()));
        EXPECT_TRUE(image) << from;
        answered = 0;
        press(std::move(buttons));
        const bool isSaved = SavePicture(editor, image.get(), request);
        // A step that is still waiting means that a dialog expected for it did not open.
        EXPECT_FALSE(memoryHost().stepsLeft()) << "fewer questions than thought";
        // `request` is a copy that SavePicture() can change, so the name is that of the path
        // afterwards: "free" can come back as "free.jpg". The 1 skips the slash after the folder.
        return {isSaved, request.path.substr(disk.path.size() + 1), answered};
    }
    static std::string identify(const std::string& path) { // format, bits per channel, and whether it has transparency
        return outputOf("identify -format '%m %z %A;' " + path + " 2>&1");
    }

    // Members are destroyed in reverse order, so the folder outlives the core and the editor,
    // which work with files in it.
    const TestFolder disk;
    const RunningCore core;
    TestEditor editor{1200, 780};
    int answered = 0;
    std::string question; // the texts of the last dialog, down to the pressed button
};

TEST_F(PictureTasks, NothingIsLostWithoutAWord) {
    const struct {
        // `before` and `after` are only the beginnings of what identify() returns. "deep.png"
        // starts as "PNG 16 " and may become "PNG 8 " after one question. The "named" files hold
        // another format than their names say, and they have to keep the one they hold.
        const char *name, *how, *before, *after;
        int questions;
    } files[] = {
        {"deep.png", "-depth 16 gradient:red-blue'[30x20]' -define png:bit-depth=16", "PNG 16 ", "PNG 8 ", 1},
        {"clear.png", "-size 30x20 xc:'#ff000066' -depth 8", "PNG 8 ", "PNG 8 ", 0},
        {"plain.png", "-size 30x20 gradient:red-blue -type TrueColor -depth 8", "PNG 8 ", "PNG 8 ", 0},
        {"print.jpg", "-size 30x20 gradient:red-blue -colorspace CMYK", "JPEG 8 ", "JPEG 8 ", 1},
        {"glass.bmp", "-size 30x20 xc:'#ff000066' -depth 8", "BMP 8 ", "BMP", 1},
        {"named.jpg", "-size 30x20 xc:'#ff000066' -depth 8 png:", "PNG 8 ", "PNG 8 ", 0},
        {"named.png", "-size 30x20 gradient:red-blue bmp3:", "BMP3 8 ", "BMP3 8 ", 0},
        {"named.gif", "-size 30x20 gradient:red-blue jpg:", "JPEG 8 ", "JPEG 8 ", 0},
    };
    for (const auto& file : files) {
        const std::string path = make(file.name, file.how), before = identify(path);
        EXPECT_TRUE(before.starts_with(file.before)) << before;
        if (file.questions) {
            // No comes before Yes, because the accepted save replaces the file that the refused
            // one must leave as it was.
            EXPECT_FALSE(save(path, {.path = path, .keepsFormat = true}, {IDNO}).isSaved) << file.name;
            EXPECT_EQ(identify(path), before) << file.name;
        }
        // Files with 0 questions get an empty list, so nothing is there to answer an unexpected
        // dialog.
        const std::vector<int> yes(size_t(file.questions), IDYES);
        EXPECT_TRUE(save(path, {.path = path, .keepsFormat = true}, yes).isSaved) << file.name;
        EXPECT_TRUE(identify(path).starts_with(file.after)) << identify(path);
        // Here the whole text counts, with the transparency at its end, as nobody was asked about
        // a change.
        EXPECT_TRUE(file.questions || identify(path) == before) << "what shows through stays: " << identify(path);
    }
}

TEST_F(PictureTasks, LinksGiveWayToOtherPicturesAndKeepTheirOwn) {
    const std::string red = make("red.png", "-size 30x20 xc:red"), blue = make("blue.png", "-size 30x20 xc:blue"),
                      toBlue = disk.path + "/a.png", toRed = disk.path + "/b.png";
    std::filesystem::create_symlink(blue, toBlue);
    std::filesystem::create_symlink(red, toRed);
    const auto content = readFile(blue);
    // Saved under another name, the red picture takes the place of the link itself. Writing
    // through the link would have overwritten blue.png, whose bytes are compared below.
    EXPECT_TRUE(save(red, {.path = toBlue, .origin = red}, {KPX5Res_ids::ApplyFilter}).isSaved);
    EXPECT_FALSE(std::filesystem::is_symlink(toBlue));
    EXPECT_EQ(*readFile(blue), *content);
    // Saved back to the name it was opened by, the picture goes through the link: b.png stays a
    // link, and its target red.png turns blue.
    EXPECT_TRUE(save(blue, {.path = toRed, .keepsFormat = true}, {}).isSaved);
    EXPECT_TRUE(std::filesystem::is_symlink(toRed)) << "it was opened through it";
    EXPECT_EQ(outputOf("identify -format '%[pixel:p{3,3}]' " + red), "srgb(0,0,255)");
}

TEST_F(PictureTasks, DamagedFilesAreReplacedOnlyWhenTheUserSaysSo) {
    const int save = KPX5Res_ids::ApplyFilter;
    for (const char* name : {"cut.jpg", "cut.png", "cut.tif", "cut.gif"}) {
        // The noise compresses badly, which leaves enough data to damage in the middle. The fixed
        // seed makes the same noise in each run.
        const std::string path = make(name, "-seed 1 -size 300x200 plasma:red-blue -depth 8 -compress LZW");
        const Result<std::vector<uint8_t>> whole = readFile(path);
        ASSERT_TRUE(whole);
        // The directory of a TIFF file is at its end, so overwrite the middle instead of shortening the file.
        std::vector<uint8_t> damaged = *whole;
        const auto half = damaged.begin() + ptrdiff_t(damaged.size() / 2);
        // Both branches have to be of type void, hence the void() after fill_n(). That call writes
        // 5000 bytes from the middle on without checking the end, so the TIFF file has to be
        // longer than 10000 bytes.
        std::string_view(name).ends_with("tif") ? std::fill_n(half, 5000, 0xFF),
            void()                              : damaged.resize(damaged.size() / 2);
        ASSERT_TRUE(replaceFile(path, asText(damaged)));

        // Loaded once from the damaged file and used for the saves below, so they differ only in
        // the request and in the state of the file.
        const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str()));
        // Compares the number of answers as well, so a question that is left out fails the test
        // even if the result is right.
        const auto saves = [&](SaveRequest request, const std::vector<int>& buttons) {
            answered = 0;
            press(buttons);
            const bool isSaved = SavePicture(editor, image.get(), request);
            EXPECT_EQ(answered, int(buttons.size())) << name << " as " << request.path;
            return isSaved;
        };
        const SaveRequest again{.path = path, .keepsFormat = true};
        EXPECT_FALSE(saves(again, {IDNO}));
        // Saving under a new name opens the dialog first, and choosing the damaged file itself
        // there must still lead to the question.
        EXPECT_FALSE(saves({.path = path, .origin = path}, {save, IDNO}));
        EXPECT_EQ(*readFile(path), damaged) << name;
        EXPECT_TRUE(saves(again, {IDYES}));
        // The picture in memory is the one from before. What has changed is the file, which the
        // accepted save replaced, so no button is queued this time.
        EXPECT_TRUE(saves(again, {})) << "it is whole now";
    }
}

TEST_F(PictureTasks, AnotherFormatStaysChosen) {
    const std::string path = make("drawn.psd", "-size 30x20 gradient:red-blue -depth 8");
    const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str()));
    // Used for both saves: the first one writes the chosen path into it, and the second has to go
    // there without opening a dialog.
    SaveRequest request{.path = path, .keepsFormat = true};
    press({IDOK, KPX5Res_ids::ApplyFilter});
    EXPECT_TRUE(SavePicture(editor, image.get(), request));
    EXPECT_FALSE(memoryHost().stepsLeft());
    EXPECT_NE(request.path, path);
    EXPECT_TRUE(SavePicture(editor, image.get(), request)) << "without a question";
}

TEST_F(PictureTasks, ColoursStayAsFineAsTheyWere) {
    // 4:4:4 keeps the colour of each pixel, while 4:2:0 stores one colour value for two by two
    // pixels. Saving must neither coarsen the first nor change the second.
    for (const char* sampling : {"4:4:4", "4:2:0"}) {
        const std::string path = make("fine.jpg", std::string("-size 64x48 gradient:red-blue -quality 95 "
                                                              "-sampling-factor ") +
                                                      sampling);
        // Gives the sampling of the channels and the estimated quality, such as "2x2,1x1,1x1 95"
        // for 4:2:0.
        const auto coding = [&] { return outputOf("identify -format '%[jpeg:sampling-factor] %Q' " + path); };
        const std::string before = coding();
        EXPECT_TRUE(save(path, {.path = path, .keepsFormat = true}, {}).isSaved);
        EXPECT_EQ(coding(), before);
    }
}

TEST_F(PictureTasks, NewFormatsAreChosenAndSayWhatTheyCantHold) {
    const std::string clear = make("clear.png", "-size 30x20 xc:'#ff000066' -depth 8"),
                      pages = make("pages.tif", "-size 30x20 xc:red xc:blue xc:green"),
                      plain = make("plain.png", "-size 30x20 gradient:red-blue -depth 8"),
                      taken = make("taken.jpg", "-size 30x20 xc:red");
    // This name hides the method of the fixture, which is therefore called as this->save() below.
    const int save = KPX5Res_ids::ApplyFilter;
    const struct {
        // `name` is the file name in the request after the save. Rows build on each other: the
        // refused "a.jpg" comes before the accepted one, so that the check for a missing file
        // holds. The alpha of 0x66 is 102 of 255, which PNG and TIFF can store, but JPEG has no
        // transparency and GIF knows only clear or opaque pixels.
        std::string from, to;
        std::vector<int> buttons;
        bool isSaved;
        const char* name;
    } cases[] = {
        {clear, "a.jpg", {save, IDNO}, false, "a.jpg"},
        {clear, "a.jpg", {save, IDYES}, true, "a.jpg"},
        {clear, "a.png", {save}, true, "a.png"},
        {clear, "a.tif", {save}, true, "a.tif"},
        {clear, "a.gif", {save, IDNO}, false, "a.gif"},
        {pages, "b.jpg", {save, IDNO}, false, "b.jpg"},
        {pages, "b.tif", {save}, true, "b.tif"},
        {plain, "c.jpeg", {save}, true, "c.jpeg"},
        {plain, "c.jpg", {IDCANCEL}, false, "c.jpg"},
        {plain, "taken", {save, IDNO}, false, "taken"}, // would become taken.jpg, which exists already
        {plain, "free", {save}, true, "free.jpg"},
        {plain, "missing/d.jpg", {save, IDOK}, false, "missing/d.jpg"},
    };
    for (const auto& each : cases) {
        const Saved saved = this->save(each.from, {.path = disk.path + "/" + each.to}, each.buttons);
        EXPECT_EQ(saved.isSaved, each.isSaved) << each.to;
        EXPECT_EQ(saved.name, each.name);
        EXPECT_EQ(saved.answers, int(each.buttons.size())) << each.to;
        // A refused or failed save must not leave a file behind. For "taken" this looks at the
        // name without an extension, as the refused name isn't taken over into the request.
        EXPECT_EQ(fileExists(disk.path + "/" + each.name), each.isSaved) << each.name;
    }
    // identify prints one line for each page, so 3 lines mean that the TIFF copy holds the whole
    // document.
    EXPECT_EQ(outputOf("identify " + disk.path + "/b.tif | wc -l"), "3\n");
    EXPECT_EQ(outputOf("identify -format '%[colorspace] %[pixel:p{3,3}]' " + taken).substr(0, 4), "sRGB")
        << "untouched";
}

TEST_F(PictureTasks, OtherFormatsGetThePageThatIsShown) {
    const std::string pages = make("pages.tif", "-size 30x20 xc:red xc:blue"), copy = disk.path + "/page.png";
    ASSERT_TRUE(editor.view.OpenFile(pages));
    // Pages count from 1. The second one comes first, so a save that ignored the shown page and
    // took the first would fail at once.
    for (const auto& [page, color] : {std::pair{2, "srgb(0,0,255)"}, {1, "srgb(255,0,0)"}}) {
        editor.view.SetCurrentPage(page);
        SaveRequest request{.path = copy, .origin = pages};
        press({KPX5Res_ids::ApplyFilter, IDYES});
        EXPECT_TRUE(editor.view.SaveFile(request));
        // Tells the caller that the file doesn't hold the whole document, although the save
        // succeeded.
        EXPECT_TRUE(request.savesPart);
        EXPECT_EQ(outputOf("identify -format '%[pixel:p{3,3}]' " + copy), color);
    }
    const std::string photograph = make("photograph.tif", "-size 30x20 xc:red -size 15x10 xc:red -depth 8");
    // Marks the second page as a reduced copy of the first, which is what the value 1 means in
    // TIFF. The # makes exiftool take it as a number. Without the mark the file would simply have
    // two pages.
    outputOf("exiftool -q -overwrite_original -IFD1:SubfileType#=1 " + photograph);
    ASSERT_TRUE(editor.view.OpenFile(photograph));
    SaveRequest request{.path = copy, .origin = photograph};
    press({KPX5Res_ids::ApplyFilter});
    EXPECT_TRUE(editor.view.SaveFile(request));
    EXPECT_FALSE(request.savesPart) << "the second page is only a small copy";
}

TEST_F(PictureTasks, CopiesSayWhatTheyDontHold) {
    const std::string deep = make("deep.tif", "-depth 16 gradient:red-blue'[30x20]'");
    const int save = KPX5Res_ids::ApplyFilter;
    // The format stays the same here, yet 16 bits per channel become 8, so there is a question
    // after the dialog. The refused save comes first and leaves no copy.tif for the next one to
    // ask about.
    EXPECT_FALSE(this->save(deep, {.path = disk.path + "/copy.tif", .origin = deep}, {save, IDNO}).isSaved);
    EXPECT_NE(question.find("deep.tif holds more"), question.npos) << "the copy does not exist yet: " << question;
    EXPECT_TRUE(this->save(deep, {.path = disk.path + "/copy.tif", .origin = deep}, {save, IDYES}).isSaved);
    EXPECT_TRUE(this->save(deep, {.path = disk.path + "/copy.jpg", .origin = deep}, {save}).isSaved)
        << "as all of them";
    const std::string glass = make("glass.bmp", "-size 30x20 xc:'#ff000066' -depth 8");
    EXPECT_TRUE(this->save(glass, {.path = disk.path + "/whole.png", .origin = glass}, {save}).isSaved);
    // Counts the pixels that differ; compare writes the number to the error output, hence the
    // redirection. 0 means that the transparency has survived the change from BMP to PNG.
    EXPECT_EQ(outputOf("compare -metric AE " + glass + " " + disk.path + "/whole.png null: 2>&1"), "0");
    const std::string told = make("told.png", "-size 30x20 xc:'#ff000066' -depth 8");
    outputOf("exiftool -q -overwrite_original -XMP:Title=Lake " + told);
    for (const char* name : {"told.tga", "told.bmp"}) // a single question, although the transparency gets lost, too
        EXPECT_FALSE(this->save(told, {.path = disk.path + "/" + name, .origin = told}, {save, IDNO}).isSaved);
    // TIFF can hold both the title and the transparency, so the button of the dialog is the only
    // answer needed.
    EXPECT_TRUE(this->save(told, {.path = disk.path + "/told.tif", .origin = told}, {save}).isSaved);
    // The flag tells whether losing this text in a BMP copy is worth a question. What a person
    // wrote is, the name of the program that made the file isn't.
    const std::pair<const char*, bool> texts[] = {{"-XMP:Title=Lake", true},
                                                  {"-PNG:Title=Lake", true},
                                                  {"-IPTC:Keywords=lake", true},
                                                  {"-EXIF:ImageDescription=Lake", true},
                                                  {"-PNG:Software=Pen", false}};
    for (const auto& [text, isAsked] : texts) {
        // Written again in each round, so a file has just the one text under test. The refused
        // rounds don't create text.bmp, so a question can't be about replacing it.
        const std::string file = make("text.png", "-size 30x20 xc:red -depth 8"), copy = disk.path + "/text.bmp";
        outputOf("exiftool -q -overwrite_original " + std::string(text) + " " + file);
        std::vector<int> buttons = {save};
        if (isAsked) buttons.push_back(IDNO);
        EXPECT_EQ(this->save(file, {.path = copy, .origin = file}, buttons).isSaved, !isAsked) << text;
    }

    const std::string scan = make("scan.png", "-size 30x20 xc:red -depth 8"), kept = disk.path + "/kept.jpg";
    const FILETIME old = fromUnixTime(1'000'000'000); // no other date is known
    // The sound note belongs to the picture by its name, scan.wav beside scan.png, and has to
    // follow it as kept.wav. The date is set last, after the picture has been written.
    ASSERT_TRUE(replaceFile(disk.path + "/scan.wav", "a note") && setFileTimes(scan, old));
    EXPECT_TRUE(this->save(scan, {.path = kept, .origin = scan}, {save}).isSaved);
    // Compared in whole seconds, so finer fractions of the file times don't matter.
    EXPECT_EQ(toUnixTime(fileInfo(kept)->written), toUnixTime(old));
    EXPECT_EQ(readTextFile(disk.path + "/kept.wav").valueOr({}), "a note");
}

TEST_F(PictureTasks, CroppedPicturesLoseTheirFilmAfterAQuestion) {
    const std::string path = make("a.jpg", "-size 60x40 gradient:red-blue");
    // An MP4 film starts with four bytes for the length of its first box, followed by "ftyp" and a
    // brand. "film" fills the place of the length, so the end of the JPEG file looks like an
    // attached film.
    ASSERT_TRUE(replaceFile(path, *readTextFile(path) + "filmftypmp42"));
    const auto holdsFilm = [&] { return readTextFile(path)->ends_with("ftypmp42"); };
    const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str())), part(KBLCropImage(image.get(), 0, 0, 29, 19));
    // FilterPicture() makes the same transfer for its results, so `part` stands for a picture that
    // was cropped in the editor.
    KblTransferFormatData(image.get(), part.get());
    SaveRequest request{.path = path, .keepsFormat = true};
    // The uncropped picture still matches the film, so this save needs no answer and has to write
    // the film again.
    EXPECT_TRUE(SavePicture(editor, image.get(), request));
    EXPECT_TRUE(holdsFilm());
    press({IDNO});
    // Refused first, while the film is still in the file. The accepted save below removes it.
    EXPECT_FALSE(SavePicture(editor, part.get(), request));
    EXPECT_TRUE(holdsFilm());
    press({IDYES});
    EXPECT_TRUE(SavePicture(editor, part.get(), request));
    EXPECT_FALSE(holdsFilm());
}

TEST_F(PictureTasks, WhatWasLeftOutStaysOutButForTheColours) {
    const std::string path = make("told.jpg", "-size 30x20 gradient:red-blue"), clean = disk.path + "/clean.jpg";
    // The <= makes exiftool read the value from a file, here a colour profile to be embedded.
    outputOf("exiftool -q -overwrite_original -Artist=Anna -XMP:Title=Lake "
             "'-ICC_Profile<=/usr/share/color/icc/ghostscript/a98.icc' " +
             path);
    const auto told = [](const std::string& file) { return outputOf("exiftool -s3 -Artist -XMP:Title " + file); };
    const auto profile = [](const std::string& file) {
        return outputOf("exiftool -b -ICC_Profile " + file + " | md5sum");
    };
    // Makes sure that the profile has really been embedded. Otherwise the comparisons below would
    // hold for two files without one.
    EXPECT_EQ(profile(path), outputOf("md5sum < /usr/share/color/icc/ghostscript/a98.icc"));
    ASSERT_TRUE(editor.view.OpenFile(path));
    // The picture has to be changed before it is first saved, so that the last Undo of the loop
    // leads back to the state in which told.jpg was opened.
    editor.view.DoCommand(ViewCommand::Transform, 1);
    SaveRequest request{.path = clean, .origin = path};
    press({KPX5Res_ids::DropData, KPX5Res_ids::ApplyFilter});
    ASSERT_TRUE(editor.view.SaveFile(request));
    EXPECT_EQ(told(clean), "");
    EXPECT_EQ(profile(clean), profile(path));
    // One more change, then both are undone. The picture is then as it was opened from the file
    // with the texts, but they were dropped for clean.jpg and must not return with it. The profile
    // has to stay, as the colours depend on it.
    for (const ViewCommand change : {ViewCommand::Transform, ViewCommand::Undo, ViewCommand::Undo}) {
        editor.view.DoCommand(change, 1);
        request = {.path = clean, .origin = clean, .keepsFormat = true};
        ASSERT_TRUE(editor.view.SaveFile(request));
        EXPECT_EQ(told(clean), "") << int(change);
        EXPECT_EQ(profile(clean), profile(path)) << int(change);
    }
    // The original is saved once more under a new name without dropping anything, to see that the
    // choice isn't remembered for other files.
    EXPECT_TRUE(save(path, {.path = disk.path + "/next.jpg"}, {KPX5Res_ids::ApplyFilter}).isSaved);
    EXPECT_EQ(told(disk.path + "/next.jpg"), "Anna\nLake\n") << "that was for one file";
}

TEST_F(PictureTasks, OnlyWhatKeepsItsSizeIsDoneToASelectedPart) {
    // The pages start with these values, so pressing the one button that applies them is enough in
    // the cases below.
    SettingsWriteInt("Dialogs\\Convert\\Size", "PSRadio", 2); // by percent
    SettingsWriteInt("Dialogs\\Convert\\Size", "PSPercent", 50);
    SettingsWriteFloat("Dialogs\\Filters\\Rotate", "Angle", 90);
    for (const char* side : {"PBCanvasL", "PBCanvasT", "PBCanvasR", "PBCanvasB"})
        SettingsWriteInt("Dialogs\\Convert\\Borders", side, 10);
    // The right and bottom edges don't belong to a selection: `part` is 100 - 40 = 60 pixels wide
    // and 60 - 20 = 40 high.
    constexpr RECT none{}, part{40, 20, 100, 60}, all{0, 0, 200, 100};
    constexpr COLORREF white = RGB(255, 255, 255);
    // The expected colours show where a pixel came from, with x as red and y as green. Halved,
    // (50, 25) shows (100, 50). Turned by 90 degrees, the upper left corner shows x = 199, the
    // former upper right one. The border adds 10 on each side, 200 + 20 = 220, unless a part is
    // selected: then it is drawn inside the part and the size stays. The negative of (40, 20, 0)
    // is (215, 235, 255), while (39, 20) is just outside and unchanged.
    const struct {
        const char* what;
        int page;
        RECT selected;
        SIZE size;
        POINT pixel;
        COLORREF color;
    } cases[] = {
        {"resize", KPX5Res_ids::SizePage, none, {100, 50}, {50, 25}, RGB(100, 50, 0)},
        {"resize", KPX5Res_ids::SizePage, part, {100, 50}, {50, 25}, RGB(100, 50, 0)},
        {"resize", KPX5Res_ids::SizePage, all, {100, 50}, {50, 25}, RGB(100, 50, 0)},
        {"rotate", KPX5Res_ids::RotatePage, part, {100, 200}, {0, 0}, RGB(199, 0, 0)},
        {"rotate", KPX5Res_ids::RotatePage, all, {100, 200}, {0, 0}, RGB(199, 0, 0)},
        {"crop", KPX5Res_ids::CropPage, part, {60, 40}, {0, 0}, RGB(40, 20, 0)},
        {"border", KPX5Res_ids::BorderPage, none, {220, 120}, {0, 0}, white},
        {"border", KPX5Res_ids::BorderPage, part, {200, 100}, {40, 20}, white},
        {"border", KPX5Res_ids::BorderPage, all, {220, 120}, {0, 0}, white},
        {"negative", KPX5Res_ids::NegativePage, part, {200, 100}, {39, 20}, RGB(39, 20, 0)},
        {"negative", KPX5Res_ids::NegativePage, part, {200, 100}, {40, 20}, RGB(215, 235, 255)},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what + std::string(" with a selection ") + std::to_string(each.selected.width()) + " wide");
        // A new picture for each case, as the one before has been filtered and may have had a
        // selection.
        ASSERT_TRUE(editor.view.OpenImage(placeImage(200, 100)));
        editor.SelectTool(SelectionTool);
        if (!each.selected.empty())
            editor.drag({each.selected.left, each.selected.top}, {each.selected.right, each.selected.bottom});
        press({KPX5Res_ids::ApplyFilter});
        editor.view.DoCommand(ViewCommand::Filter, each.page);
        const HIMAGE image = editor.view.GetImage();
        EXPECT_EQ((SIZE{KBLWidth(image), KBLHeight(image)}), each.size);
        // Allows small differences, because resizing mixes neighbouring pixels.
        EXPECT_TRUE(isNear(colorAt(image, each.pixel.x, each.pixel.y), each.color));
        // One step has to be enough to take the filter back, including a change of the size.
        editor.view.DoCommand(ViewCommand::Undo);
        EXPECT_EQ(KBLWidth(editor.view.GetImage()), 200);
    }
}

TEST_F(PictureTasks, GreyFilesAreGreyAgainWhenTheirColoursAreUndone) {
    for (const char* name : {"grey.jpg", "grey.png", "grey.tif"}) {
        const std::string path = make(name, "-size 30x20 gradient: -colorspace gray -depth 8 "
                                            "-profile /usr/share/color/icc/ghostscript/sgray.icc");
        // Errors are discarded because identify complains about a missing profile. For a file
        // without one this gives "sRGB " with nothing after the space.
        const auto look = [&] {
            return outputOf("identify -format '%[colorspace] %[profile:icc]' " + path + " 2> /dev/null");
        };
        const std::string before = look();
        SaveRequest request{.path = path, .keepsFormat = true};
        ASSERT_TRUE(editor.view.OpenFile(path));
        press({KPX5Res_ids::ApplyFilter});
        editor.view.DoCommand(ViewCommand::Filter, KPX5Res_ids::SepiaPage);
        ASSERT_TRUE(editor.view.SaveFile(request));
        // A profile for grey can't describe colours, so it has to go once sepia has brought
        // colours into the picture.
        EXPECT_EQ(look(), "sRGB ") << name;
        editor.view.DoCommand(ViewCommand::Undo);
        // The same request again, now for the picture without the filter. Both the grey colour
        // space and its profile have to be back in the file.
        ASSERT_TRUE(editor.view.SaveFile(request));
        EXPECT_EQ(look(), before) << name;
    }
}

TEST_F(PictureTasks, ColoursThatCoverAPartArentOfferedForTheNextOriginal) {
    SettingsWriteInt("Dialogs\\Filters\\Colors", "Brightness", 0); // chosen in the editor
    SettingsWriteInt("Dialogs\\Filters\\Sharpen", "IPLBlur", 9);
    // A single blue point on red: strong blurring or the lowest brightness changes it clearly, so
    // one pixel tells whether the stored values were applied.
    const std::string path = make("a.png", "-size 30x20 xc:red -fill blue -draw 'point 5,5' -depth 8");
    const auto before = readFile(path);
    for (const int page : {KPX5Res_ids::ColorPage, KPX5Res_ids::SharpenPage}) {
        ASSERT_TRUE(editor.view.OpenFile(path));
        press({KPX5Res_ids::ApplyFilter});
        editor.view.DoCommand(ViewCommand::Filter, page);
        EXPECT_FALSE(isNear(colorAt(editor.view.GetImage(), 5, 5), RGB(0, 0, 255))) << "the next part is covered alike";
        press({KPX5Res_ids::ApplyFilter});
        // Without a picture, the dialog is given the file. Accepted as it opens, it must leave the
        // bytes alone, so it can't have started with the values used in the editor just before.
        EXPECT_EQ(CFilterDlg(editor, page, nullptr, {path}).DoModal(), IDOK);
        EXPECT_EQ(*readFile(path), *before) << page;
    }
}

TEST_F(PictureTasks, PhotographsNamedOtherwiseKeepWhatTheyTell) {
    const std::string path = disk.path + "/photo.png", photo = make("photo.jpg", "-size 32x16 gradient:red-blue");
    const auto told = [&] { return outputOf("exiftool -s3 -FileType -Artist -XMP:Title -GPSLatitude# " + path); };
    outputOf("exiftool -q -overwrite_original -Artist=Anna -XMP:Title=Lake -GPSLatitude=49.5 -GPSLatitudeRef=N " +
             photo);
    // Renamed after the texts were written, so the file holds JPEG data under a PNG name. Its type
    // and texts have to be the same after saving.
    ASSERT_TRUE(moveFile(photo, path));
    const std::string before = told();
    EXPECT_EQ(before, "JPEG\nAnna\nLake\n49.5\n");
    EXPECT_EQ(save(path, {.path = path, .keepsFormat = true}, {}).name, "photo.png");
    EXPECT_EQ(told(), before);
}

TEST_F(PictureTasks, GifFilesKeepTheirTexts) {
    const std::string path = make("told.gif", "-size 30x20 xc:red -set comment Morning");
    ASSERT_TRUE(editor.view.OpenFile(path));
    // Changes the pixels, so the comment has to survive the writing of a new picture rather than a
    // mere copy of the file.
    editor.view.DoCommand(ViewCommand::Transform, 1);
    SaveRequest request{.path = path, .keepsFormat = true};
    ASSERT_TRUE(editor.view.SaveFile(request));
    EXPECT_EQ(outputOf("identify -format %c " + path), "Morning");
}

TEST_F(PictureTasks, ChangedGifFilesStayTransparentWithoutAQuestion) {
    const std::string path = make("clear.gif", "-size 30x20 xc:none -fill red -draw 'rectangle 0,0 9,9'");
    // `changed` stands for an edited picture: it has true colours instead of the palette, and the
    // format data of its file.
    const OwnedImage file(KblLoadUprightImage(nullptr, path.c_str())), changed = InTrueColors(file.get());
    KblTransferFormatData(file.get(), changed.get());
    SaveRequest request{.path = path, .keepsFormat = true};
    EXPECT_TRUE(SavePicture(editor, changed.get(), request));
    // The rectangle covers 0 to 9 in both directions, so (5, 5) has to be opaque and (20, 10)
    // clear, which gives "1 0".
    EXPECT_EQ(outputOf("convert " + path + " -format '%[fx:p{5,5}.a] %[fx:p{20,10}.a]' info:"), "1 0");
}

TEST_F(PictureTasks, GifFilesNeverBecomeEmptyWithoutAQuestion) {
    const std::string path = make("faint.gif", "-size 30x20 xc:red");
    const OwnedImage file(KblLoadUprightImage(nullptr, path.c_str())), faint = InTrueColors(file.get());
    KblTransferFormatData(file.get(), faint.get());
    const HIMAGE alpha = KBLCreateImage(30, 20, 8);
    // 100 of 255 is less than half. GIF pixels are either clear or opaque, so cutting at the
    // middle would make the whole picture clear.
    std::fill_n(KBLGetBits(alpha), KBLSizeImage(alpha), uint8_t(100));
    ASSERT_TRUE(KBLSetImageTransparentEx(faint.get(), alpha));
    SaveRequest request{.path = path, .keepsFormat = true};
    press({IDNO});
    EXPECT_FALSE(SavePicture(editor, faint.get(), request));
    press({IDYES});
    EXPECT_TRUE(SavePicture(editor, faint.get(), request));
    EXPECT_FALSE(memoryHost().stepsLeft());
    // The accepted picture is opaque and has become lighter. Pure red has no green, but red with
    // an alpha of 100 over white has 155 of 255, about 0.61, which is above the 0.5 asked for.
    EXPECT_EQ(outputOf("convert " + path + " -format '%[fx:p{9,9}.a] %[fx:p{9,9}.g > 0.5]' info:"), "1 1");
}

TEST_F(PictureTasks, AnotherFormatBeginsWithAllColours) {
    // The dialog would normally offer the last choice again. With GIF and 8 bits stored here,
    // accepting it unchanged shows whether a picture with more colours gets a better offer.
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFPalette", gifFormat); // chosen last
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFFormat", 8);
    const std::string path = make("a.gif", "-size 30x20 xc:red"),
                      drawn = make("drawn.psd", "-size 30x20 gradient:red-blue -depth 8");
    const OwnedImage file(KblLoadUprightImage(nullptr, path.c_str())), changed = InTrueColors(file.get());
    KblTransferFormatData(file.get(), changed.get());
    DepthPolicy policy = DepthPolicy::AskFormat;
    SavingPlan plan;
    press({KPX5Res_ids::ApplyFilter});
    ASSERT_EQ(PlanSaveBack(changed.get(), path, editor, &policy, IsExistingFile, plan), SaveAnswer::Saved);
    EXPECT_EQ(plan.format.format, pngFormat);
    EXPECT_EQ(KBLbpp(plan.image->get()), 24);

    SettingsWriteInt("Dialogs\\Convert\\Format", "PFPalette", jpegFormat);
    SettingsWriteInt("Dialogs\\Convert\\Format", "PFFormat", 8);
    const OwnedImage image(KblLoadUprightImage(nullptr, drawn.c_str()));
    // Empties the plan, so the picture and format of the first part can't pass for results of the
    // second.
    plan = {};
    press({IDOK, KPX5Res_ids::ApplyFilter});
    ASSERT_EQ(PlanSaveBack(image.get(), drawn, editor, nullptr, IsExistingFile, plan), SaveAnswer::Saved);
    EXPECT_EQ(plan.format.format, pngFormat) << "as chosen for the picture before";
    EXPECT_EQ(KBLbpp(plan.image->get()), 24);
}

TEST_F(PictureTasks, AFailedSaveSaysWhy) {
    const std::string path = make("a.png", "-size 30x20 xc:red -depth 8");
    const OwnedImage image(KblLoadUprightImage(nullptr, path.c_str()));
    // A folder takes the place of the file after the picture was loaded. Planning still succeeds,
    // and the save fails when the plan is carried out.
    ASSERT_TRUE(deleteFile(path) && createFolder(path));
    SavingPlan plan;
    ASSERT_EQ(PlanSaveBack(image.get(), path, editor, nullptr, IsExistingFile, plan), SaveAnswer::Saved);
    EXPECT_FALSE(CarryOut(plan, image.get()));
    // Asking for the reason uses it up: the first call has to contain it, and the second one no
    // longer has the part after the colon.
    EXPECT_NE(WhyNotSaved(path).find("a file and a folder can't replace each other"), std::string::npos);
    EXPECT_EQ(WhyNotSaved(path).find(':'), std::string::npos) << "told once";
}

TEST_F(PictureTasks, PrintsThePictureWithItsNameWhereTheUserWants) {
    editor.path = make("lake.png", "-size 300x200 gradient:red-blue -depth 8");
    const OwnedImage image(KblLoadUprightImage(nullptr, editor.path.c_str()));
    const std::string pdf = disk.path + "/lake.pdf";
    // Starts without a chosen printer, so what was used before has no influence on the dialogs.
    usualPrinter() = {};
    press({IDCANCEL});
    PrintPicture(editor, editor, image.get());
    press({IDOK, IDOK, IDCANCEL}); // printer, file name, position
    PrintPicture(editor, editor, image.get());
    EXPECT_FALSE(fileExists(pdf));

    press({IDOK, IDOK, KPX5Res_ids::PrintSettings, IDOK, IDOK, IDOK}); // chooses another paper in between
    PrintPicture(editor, editor, image.get());
    // The count isn't reset in this test: 1 for the first cancelled attempt, 3 for the second and
    // 6 for the print make 10.
    EXPECT_EQ(answered, 10);
    EXPECT_EQ(outputOf("pdftotext " + pdf + " - | head -1"), "lake.png\n");
    // An A4 sheet measures about 842 x 595 points when it lies on its side, as fits a picture of
    // 300 x 200.
    EXPECT_EQ(outputOf("pdfinfo " + pdf + " | grep -c '841.* x 595'"), "1\n") << "the sheet lies like the picture";
    // The list starts with two lines of headings, which tail skips. One line remains, so the
    // picture is printed as a single image.
    EXPECT_EQ(outputOf("pdfimages -list " + pdf + " | tail -n +3 | wc -l"), "1\n");
    // The 7 would come back if nothing had been stored, so 1 shows that the dialog has really
    // written this setting.
    EXPECT_EQ(SettingsReadInt("Dialogs\\PrintSituation", "description", 7), 1);
    // The stored position of the picture on the sheet, from its left edge to its right one.
    const auto width = [] {
        return SettingsReadInt("Dialogs\\PrintSituation", "x2", 0) -
               SettingsReadInt("Dialogs\\PrintSituation", "x1", 0);
    };
    const int before = width();
    // The tall picture needs less width than the others. If its narrower frame were stored, the
    // next picture would be printed smaller, and so on with each change of shape.
    for (const auto& [name, how] :
         {std::pair{"tower.png", "-size 100x300 xc:blue -depth 8"}, {"clear.png", "-size 300x200 xc:none -depth 8"}}) {
        editor.path = make(name, how);
        ASSERT_TRUE(editor.view.OpenFile(editor.path));
        press({IDOK, IDOK, IDOK});
        editor.view.DoCommand(ViewCommand::Print);
    }
    EXPECT_EQ(width(), before) << "no shape makes those behind it smaller";

    constexpr COLORREF white = RGB(255, 255, 255);
    for (const std::string name : {"lake", "clear"}) {
        const std::string path = disk.path + "/" + name;
        // With -singlefile the page number is left out of the name, so the result is
        // "lake_page.png". A resolution of 20 is enough for comparing colours.
        ASSERT_EQ(outputOf("pdftoppm -r 20 -png -singlefile " + path + ".pdf " + path + "_page"), "");
        const OwnedImage page(KBLLoadImage(nullptr, (path + "_page.png").c_str(), nullptr));
        // The second picture is fully transparent, so its sheet has to stay white instead of
        // getting a dark rectangle. The first one shows that pictures do reach the paper.
        EXPECT_EQ(isNear(colorOf(page.get()), white), name == "clear");
        EXPECT_TRUE(isNear(colorAt(page.get(), 0.5, 0.05), white));
    }
}
} // namespace
