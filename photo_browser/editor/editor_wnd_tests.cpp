/*
 * Drives a real editor window as a user and other programs would: the tests write pictures into a
 * temporary folder, open them, and then send commands, keys, drops and changes of files. Replies
 * to message boxes are queued with answer() before the step that asks; `questions` counts the
 * boxes that were answered this way, and `asked` collects their texts. What needs an open dialog
 * is queued with desktop.later() and runs while the editor waits in that dialog. Saved files are
 * judged by what ImageMagick and exiftool report about them.
 */
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

#include "KPX5Res_browser_ids.h"
#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"
#include "browser_core/utilities.h"
#include "imaging/core/loading.h"
#include "imaging/metadata/test_commands.h"
#include "interface/modal_state.h"
#include "interface/own_messages.h"
#include "interface/test_ground.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/menu_updates.h"
#include "photo_browser/base/unsaved_work.h"
#include "photo_browser/browser/browser_panes.h"
#include "photo_browser/browser/browser_wnd.h"
#include "photo_browser/docking/gallery.h"
#include "photo_browser/editor/test_editor_wnd.h"
#include "photo_browser/files/file_actions.h"
#include "platform/base/file.h"
#include "platform/base/file_stamp.h"
#include "platform/base/memory_block.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_silent_disk.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/stored_data.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/modal_loop.h"

namespace ids = KPX5Res_ids;

namespace {
// JPEG doesn't keep these values exactly, so pixels are compared with isNear. The colours are far
// enough apart to tell which picture is shown.
constexpr COLORREF red = RGB(200, 40, 40), green = RGB(40, 160, 40), blue = RGB(40, 40, 200);

// A turned picture is an unsaved change. Six ways of replacing or closing it are tried with Cancel
// as the reply; each has to ask exactly once and leave a.jpg with the star in its title. As
// nothing is saved or discarded, the one change serves for all six.
TEST_F(EditorTest, AsksOnEveryRoadThatReplacesThePicture) {
    const std::string first = picture("a.jpg"), second = picture("b.jpg", green);
    edit(first, [&](CEditorWnd& editor) {
        turn(editor);
        const OwnedImage other(KBLCreateImage(9, 9, 24));
        const auto data = Holder<IDataObject>::take(new StoredData);
        // The data object is filled from the view itself, so the road "data" offers a picture that
        // could really be opened.
        ASSERT_TRUE(editor.GetView()->CopyToDataObject(data.get(), false));
        const std::pair<const char*, std::function<void()>> roads[] = {
            {"another file", [&] { editor.OpenFile(second, nullptr); }},
            {"the next one", [&] { editor.GoTo(PictureStep::Next); }},
            {"a picture", [&] { editor.OpenImage(KBLCreateImage(9, 9, 24)); }},
            {"data", [&] { editor.OpenDataObject(data.get()); }},
            {"the end of the pane", [&] { SendMessage(GetParent(editor), WM_CLOSE); }},
            {"the end of the program", [&] { SendMessage(GetTopLevel(editor), WM_CLOSE); }},
        };
        for (const auto& [road, take] : roads) {
            // Counted anew for each road. Otherwise one that asks twice could hide another that
            // doesn't ask.
            questions = 0;
            answer(IDCANCEL);
            take();
            EXPECT_EQ(questions, 1) << road;
            EXPECT_EQ(name(editor), "a.jpg") << road;
            EXPECT_NE(GetWindowText(GetParent(editor)).find("a.jpg *"), std::string::npos) << road;
        }
        asked.clear();
        // This closes the error message. The file is missing, so opening has to fail before the
        // changed picture is given up.
        answer(IDOK);
        EXPECT_FALSE(editor.OpenFile(disk.path + "/none.jpg", nullptr));
        EXPECT_THAT(asked, testing::HasSubstr("none.jpg couldn't be opened"));
        EXPECT_EQ(name(editor), "a.jpg") << "what can't be opened leaves it alone";
    });
}

// Writes texts of several standards, a comment, a colour profile and an orientation into one JPEG,
// then turns, crops and filters it with a save after each change. The texts and the profile have
// to come through all three saves, and the editor mustn't take its own saves for the work of
// another program.
TEST_F(EditorTest, KeepsAllThatAFileTellsAndKnowsItsOwnSaves) {
    const std::string file = picture("told.jpeg"), profile = disk.path + "/profile.jpg";
    const std::string icc = "/usr/share/color/icc/ghostscript/srgb.icc";
    // ImageMagick puts the profile into a helper file, from which exiftool copies it. "#" makes
    // exiftool take the orientation as a number; 6 stands for a picture that has to be turned by a
    // quarter. Since errors are sent to the same output, an empty result shows that neither
    // program complained.
    ASSERT_EQ(outputOf("convert -size 4x4 xc:red -profile " + icc + " " + profile +
                       " 2>&1 && exiftool -q -overwrite_original -TagsFromFile " + profile +
                       " -icc_profile -Artist=Anna -XMP:Title=Lake -IPTC:City=Oslo -Comment=Morning -Orientation#=6 " +
                       file + " 2>&1"),
              "");
    const auto told = [&] {
        return outputOf("exiftool -p '$Artist $XMP:Title $IPTC:City $Comment $ProfileDescription $Orientation#' " +
                        file);
    };
    ASSERT_THAT(told(), testing::StartsWith("Anna Lake Oslo Morning Artifex"));
    std::string upright = told();
    // Replaces every 6 in the line, not just the last one. The sample texts therefore mustn't
    // contain this digit, and neither may the description of the profile.
    std::ranges::replace(upright, '6', '1'); // the orientation becomes normal
    const std::pair<const char*, std::function<void(CEditorWnd&)>> changes[] = {
        {"turned", turn},
        {"cropped",
         [&](CEditorWnd& editor) {
             SendMessage(editor, WM_COMMAND, ids::SelectWholePicture);
             // With the whole picture selected, there would be nothing to cut off. Shift with an
             // arrow key changes the selection first.
             desktop.press(VK_LEFT, MK_SHIFT);
             SendMessage(editor, WM_COMMAND, ids::CropToSelection);
         }},
        {"filtered",
         [&](CEditorWnd& editor) {
             // The command returns only when the filter's dialog is closed, so the Enter that
             // confirms it has to be queued before.
             desktop.later([&] { desktop.press(VK_RETURN); });
             SendMessage(editor, WM_COMMAND, ids::EditorNegative);
         }},
    };
    const auto content = readTextFile(file);
    edit(file, [&](CEditorWnd& editor) {
        EXPECT_TRUE(editor.Save());
        EXPECT_EQ(*readTextFile(file), *content) << "there was nothing to save";
        for (const auto& [what, change] : changes) {
            change(editor);
            EXPECT_TRUE(editor.CanOpenAgain()) << what;
            SendMessage(editor, WM_COMMAND, ids::EditorSave);
            EXPECT_FALSE(editor.CanOpenAgain()) << what << ", and saved";
            // Gives the editor time to look at the file again. If it took its own save for a
            // foreign change, it would ask, and the count at the end would no longer be 0.
            desktop.advance(5000);
            EXPECT_EQ(told(), upright) << what;
        }
        EXPECT_EQ(questions, 0);
    });
    EXPECT_FALSE(fileExists(disk.path + "/told.jpg")) << "the name says the format already";
}

TEST_F(EditorTest, IsChangedExactlyWhileTheFileHasSomethingElse) {
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        // A second Undo takes the first one back: the picture is turned, upright and turned again,
        // until the left turn restores what the file has. After the save, the turned picture is
        // the one in the file, so Undo now leads away from it and the next Undo back to it. What
        // counts is the content, not the number of steps.
        constexpr std::pair<UINT, bool> steps[] = {{ids::EditorRotateRight, true}, {ids::EditorUndo, false},
                                                   {ids::EditorUndo, true},        {ids::EditorRotateLeft, false},
                                                   {ids::EditorRotateRight, true}, {ids::EditorSave, false},
                                                   {ids::EditorUndo, true},        {ids::EditorUndo, false}};
        for (const auto& [command, isChanged] : steps) {
            SendMessage(editor, WM_COMMAND, command);
            EXPECT_EQ(editor.CanOpenAgain(), isChanged) << command;
        }
    });
}

// savePicture plays the other program and writes the file again in another colour and size. First
// come the situations in which the editor has to keep quiet, then what Yes and No mean for later
// changes and for saving. The second part writes the file while the editor is in the middle of a
// save.
TEST_F(EditorTest, AsksAboutFilesThatOthersHaveChanged) {
    const std::string file = picture("a.jpg");
    // Handles the waiting messages first, so that the view is painted, and then reads the colour
    // in its middle.
    const auto shown = [&](const CEditorWnd& editor) {
        desktop.pump();
        const RECT area = GetClientRect(*editor.GetView());
        return desktop.pixel(*editor.GetView(), {area.right / 2, area.bottom / 2});
    };
    edit(file, [&](CEditorWnd& editor) {
        savePicture(file, green, 90, 60);
        {
            // As long as this object lives, the editor counts as occupied by a dialog. The foreign
            // change then brings no question, and OpenFile refuses even the file that is shown.
            const ModalScope dialog(editor);
            desktop.advance(5000);
            EXPECT_EQ(questions, 0) << "a dialog works on what is shown";
            EXPECT_FALSE(editor.OpenFile(file, nullptr));
        }
        const ControlGround other; // the user works in another window
        SetForegroundWindow(other);
        desktop.advance(5000);
        EXPECT_EQ(questions, 0) << "that can wait until he comes back";
        SetForegroundWindow(GetTopLevel(editor));
        answer(IDYES);
        // Stands for a dialog of the other window that is still at work although the editor is in
        // front again. `done` lets five seconds pass and then ends the loop. The Yes is already
        // queued, so a question that came too early would be answered and counted.
        ModalLoop work;
        work.idleSender = other;
        work.done = [&] {
            desktop.advance(5000);
            return true;
        };
        work.run();
        EXPECT_EQ(questions, 0) << "it would stop the other window's work";
        // With the loop over, the postponed question comes. Yes reads the file again, which shows
        // in the green middle.
        desktop.advance(3000);
        EXPECT_EQ(questions, 1);
        EXPECT_TRUE(isNear(shown(editor), green));

        // Now the editor has a change of its own while the file becomes blue. No keeps the turned
        // green picture, and the ten seconds up to the next reply mustn't bring another question.
        turn(editor);
        savePicture(file, blue, 80, 70);
        answer(IDNO);
        desktop.advance(5000);
        EXPECT_EQ(questions, 2) << "once is enough";
        EXPECT_TRUE(isNear(shown(editor), green));
        EXPECT_TRUE(editor.CanOpenAgain());
        savePicture(file, red, 100, 70);
        desktop.advance(5000);
        EXPECT_EQ(questions, 2) << "he wants to go on";
        // The question that was spared while the user went on working comes now, since saving
        // would replace the red picture of somebody else.
        answer(IDYES);
        EXPECT_TRUE(editor.Save()) << "the user knows what he replaces";
        EXPECT_EQ(questions, 3);

        savePicture(file, red, 160, 120); // with another file size, in case the clock is too coarse
        // The save has made the editor's picture and the file equal again. The file that was
        // written after it is a new foreign change, so the earlier Yes doesn't cover it.
        turn(editor);
        answer(IDNO);
        EXPECT_FALSE(editor.Save()) << "nobody has looked since";
        EXPECT_EQ(questions, 4);
        EXPECT_TRUE(editor.CanOpenAgain()) << "what isn't saved stays changed";
        // Enter presses the default button of the question that OpenAgain asks. It has to be the
        // one that keeps the turned picture.
        desktop.later([&] { desktop.press(VK_RETURN); });
        editor.OpenAgain();
        EXPECT_TRUE(editor.CanOpenAgain()) << "Enter loses nothing";
    });

    const std::string deep = picture("deep.png", red, pngFormat);
    // Gives the file 16 bits for each channel. Saving it then asks about the loss of finer
    // colours, and this question leaves time for another program to write the file.
    outputOf("convert " + deep + " -define png:bit-depth=16 -depth 16 " + deep);
    edit(deep, [&](CEditorWnd& editor) {
        turn(editor);
        questions = 0;
        // The foreign picture is written when the first question is already open, so a check made
        // before that question can't see it. The file has to be checked again after the Yes. The
        // sizes tell who has won: 90x60 is the foreign picture, 60x80 the turned one.
        desktop.later([&] { savePicture(deep, green, 90, 60, pngFormat); });
        answer(IDYES); // to the loss of finer colours
        answer(IDNO);
        EXPECT_FALSE(editor.Save()) << "it was written while a question was open";
        EXPECT_EQ(questions, 2);
        EXPECT_EQ(outputOf("identify -format %wx%h " + deep), "90x60");
        answer(IDYES);
        EXPECT_TRUE(editor.Save());
        EXPECT_EQ(outputOf("identify -format %wx%h " + deep), "60x80");

        // The same during the dialog for the name: the file is written before its name is typed.
        // Yes agrees to replace an existing file, but the foreign change needs a question of its
        // own. It gets No, and so the 90x60 picture stays.
        desktop.later([&] {
            savePicture(deep, green, 90, 60, pngFormat);
            desktop.type(deep);
            desktop.press(VK_RETURN);
        });
        answer(IDYES); // to replace the file of this name
        answer(IDNO);
        EXPECT_FALSE(editor.SaveAs(false)) << "it was written while the dialog was open";
        EXPECT_EQ(outputOf("identify -format %wx%h " + deep), "90x60");
    });
}

// The file is deleted, and later a different picture gets its name. This isn't a newer version of
// what is shown, so the editor doesn't offer to read it. Saving would destroy it, however, and has
// to ask.
TEST_F(EditorTest, ReplacesNoOtherPictureOfTheSameNameUnasked) {
    const std::string file = picture("a.jpg");
    edit(file, [&](CEditorWnd& editor) {
        turn(editor);
        const ControlGround other; // the user deletes the picture in another window
        SetForegroundWindow(other);
        {
            const ModalScope dialog(editor); // where the editor is docked, it waits for the other pane's dialogs
            ASSERT_TRUE(deleteFile(file));
            // The editor needs this time to notice that the file is gone. If the new one came at
            // once, it would look like a mere change of the old one.
            desktop.advance(3000);
            savePicture(file, green, 90, 60);
        }
        SetForegroundWindow(GetTopLevel(editor));
        // Queued before the wait, so that an unwanted question would be answered and counted
        // instead of stopping the test. If none comes, the first Save uses it up.
        answer(IDNO);
        desktop.advance(5000);
        EXPECT_EQ(questions, 0) << "nobody offers to open another picture";
        EXPECT_FALSE(editor.Save());
        EXPECT_EQ(questions, 1);
        desktop.later([&] { desktop.press(VK_RETURN); }); // "No" is the default
        EXPECT_FALSE(editor.Save());
        EXPECT_EQ(outputOf("identify -format %wx%h " + file), "90x60");
    });
}

// Once another program has replaced the file, the red picture exists only in the editor. It has to
// survive a refused reload, a failed reload and a detour by Undo until it is saved. Seven boxes
// are expected: keep, don't replace, replace, reload, the error message, keep, replace.
TEST_F(EditorTest, KeepsWhatNoFileHasAnyMore) {
    const std::string file = picture("a.jpg");
    const auto colorOfFile = [&] { return colorOf(OwnedImage(KBLLoadImage(nullptr, file.c_str(), nullptr)).get()); };
    edit(file, [&](CEditorWnd& editor) {
        savePicture(file, green, 90, 60);
        answer(IDNO); // keeps the picture instead of reading the file again
        desktop.advance(5000);
        EXPECT_FALSE(editor.CanOpenAgain()) << "nothing was changed here";
        answer(IDNO);
        EXPECT_FALSE(editor.Save());
        EXPECT_TRUE(isNear(colorOfFile(), green)) << "somebody else's work isn't replaced unasked";
        answer(IDYES);
        EXPECT_TRUE(editor.Save());
        EXPECT_TRUE(isNear(colorOfFile(), red));

        // The file now holds a text. Yes tries to read it, which fails and brings the error
        // message. The red picture has to return, with a star in the title because no file
        // contains it any more.
        ASSERT_TRUE(replaceFile(file, "no picture"));
        answer(IDYES);
        const RECT whole = GetClientRect(editor);
        // Looks at the middle of the window before the message is closed: the failure mustn't
        // leave the user with an empty editor behind it.
        desktop.later([&] { EXPECT_TRUE(isNear(desktop.pixel(editor, {whole.right / 2, whole.bottom / 2}), red)); });
        answer(IDOK); // closes the error message
        desktop.advance(5000);
        EXPECT_EQ(questions, 5);
        EXPECT_EQ(GetWindowText(GetParent(editor)), "a.jpg * - Editor");
        savePicture(file, green, 90, 60);
        answer(IDNO);
        desktop.advance(5000);
        ASSERT_EQ(questions, 6) << "it can be read now";
        // A turn and its Undo lead back to the picture as it was opened. That would normally count
        // as unchanged, but here the file holds something else.
        for (const UINT command : {ids::EditorRotateRight, ids::EditorUndo})
            SendMessage(editor, WM_COMMAND, command);
        EXPECT_TRUE(editor.CanOpenAgain()) << "it is still as nowhere else";
        answer(IDYES);
        EXPECT_TRUE(editor.Save());
        EXPECT_FALSE(editor.CanOpenAgain());
        EXPECT_TRUE(isNear(colorOfFile(), red));
        EXPECT_EQ(questions, 7);
    });
}

// Another program changes only the texts while the picture is turned in the editor. The save has
// to combine the editor's pixels with the texts that the file has now, so Anna replaces Ben. The
// stored 80x60 is shown as 60x80 because of orientation 6; the turn makes it 80x60 again, and it
// is saved with orientation 1.
TEST_F(EditorTest, KeepsTextsThatTheFileHasGotMeanwhile) {
    const std::string file = picture("a.jpg");
    outputOf("exiftool -q -overwrite_original -Artist=Ben -Orientation#=6 " + file);
    edit(file, [&](CEditorWnd& editor) {
        turn(editor);
        outputOf("exiftool -q -overwrite_original -Artist=Anna -XMP:Title=Lake " + file);
        answer(IDNO);
        desktop.advance(5000);
        answer(IDYES);
        EXPECT_TRUE(editor.Save());
        EXPECT_EQ(questions, 2);
        EXPECT_EQ(outputOf("exiftool -p '$Artist $XMP:Title $Orientation# $ImageSize' " + file), "Anna Lake 1 80x60\n");
    });
}

// Changing the rating from 2 to 5 keeps the length of the file, and -P keeps its time. The stamp
// is therefore the same, which the test confirms first, and the editor can't notice the change by
// it. The 5 survives only if the save takes the rating from the file as it is now, not from what
// was read at the beginning.
TEST_F(EditorTest, KeepsStarsThatChangeNeitherSizeNorTime) {
    const std::string file = picture("a.jpg");
    outputOf("exiftool -q -overwrite_original -XMP:Rating=2 " + file + " && touch -d 2020-01-01 " + file);
    edit(file, [&](CEditorWnd& editor) {
        turn(editor);
        const auto before = FileStamp::of(file);
        outputOf("exiftool -q -P -overwrite_original -XMP:Rating=5 " + file);
        ASSERT_EQ(FileStamp::of(file), before);
        EXPECT_TRUE(editor.Save());
        EXPECT_EQ(outputOf("exiftool -p '$XMP:Rating $ImageSize' " + file), "5 60x80\n");
    });
}

// The profile has to survive two steps: from TIFF to JPEG, and then a second save of the JPEG
// after a turn. The result of the first step is the measure for the second. It is checked not to
// be empty, since two missing profiles would be equal, too.
TEST_F(EditorTest, KeepsTheProfileOfAScanSavedAsJpeg) {
    const std::string scan = disk.path + "/scan.tif", copy = disk.path + "/copy.jpg";
    outputOf("convert -size 80x60 xc:red -profile /usr/share/color/icc/ghostscript/a98.icc " + scan + " 2>&1");
    const auto profile = [&] { return outputOf("exiftool -ICC_Profile:all " + copy); };
    edit(scan, [&](CEditorWnd& editor) {
        ASSERT_TRUE(saveAs(editor, copy));
        const std::string before = profile();
        ASSERT_NE(before, "");
        turn(editor);
        EXPECT_TRUE(editor.Save());
        EXPECT_EQ(profile(), before) << "the same numbers mean other colours without it";
    });
}

// Closing asks about the changes in both rounds, but the wording differs. It may speak of
// replacing the file only while there still is one.
TEST_F(EditorTest, TellsWhetherSavingReplacesAPicture) {
    for (const bool isThere : {true, false})
        edit(picture("a.jpg"), [&](CEditorWnd& editor) {
            turn(editor);
            // The file is deleted in the second round only; with isThere, deleteFile isn't called
            // at all.
            ASSERT_TRUE(isThere || deleteFile(disk.path + "/a.jpg"));
            asked.clear();
            answer(IDCANCEL);
            EXPECT_FALSE(editor.QueryClose());
            EXPECT_EQ(asked.find("replace the file") != std::string::npos, isThere) << asked;
        });
}

// Save can't write over a read-only file and goes on to the dialog for a new name. Cancel there
// means that nothing was saved: Save fails, and the change stays. The file keeps its 80x60, while
// the turned picture would be 60x80.
TEST_F(EditorTest, FilesThatMayNotBeWrittenAreSavedElsewhere) {
    const std::string file = picture("a.jpg");
    ASSERT_TRUE(setFileAttributes(file, FILE_ATTRIBUTE_READONLY));
    edit(file, [&](CEditorWnd& editor) {
        turn(editor);
        answer(IDCANCEL); // closes the dialog for a new name
        EXPECT_FALSE(editor.Save());
        EXPECT_EQ(questions, 1);
        EXPECT_TRUE(editor.CanOpenAgain()) << "it is still changed";
    });
    EXPECT_EQ(outputOf("identify -format %wx%h " + file), "80x60");
}

TEST_F(EditorTest, PicturesOnReadOnlyDisksAreSavedAmongTheOwnOnes) {
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        const char* const place = disk.path.c_str();
        // Mounts the folder on itself, which gives it a mount of its own whose rights can be
        // changed without touching the rest of the disk.
        if (!hasOwnMounts || mount(place, place, nullptr, MS_BIND, nullptr) != 0)
            GTEST_SKIP() << "only the administrator may mount";
        // Needs a second call, since Linux ignores the read-only flag in the call that creates a
        // bind mount.
        ASSERT_EQ(mount(nullptr, place, nullptr, MS_REMOUNT | MS_BIND | MS_RDONLY, nullptr), 0);
        answer(IDCANCEL);
        EXPECT_FALSE(editor.SaveAs(false));
        EXPECT_THAT(asked, testing::HasSubstr(pictures.path));
        // MNT_DETACH removes the mount from the tree at once, even if something in it is still in
        // use.
        umount2(place, MNT_DETACH);
    });
}

// The user saves a document of two pages as PNG, which holds a single picture, and agrees to lose
// the other page. Although this save succeeds, QueryClose has to refuse: the TIFF file still lacks
// the turn, so the editor goes on showing it.
TEST_F(EditorTest, StaysOpenIfOnlyOnePageWasSaved) {
    const std::string scan = disk.path + "/scan.tif";
    ASSERT_EQ(outputOf("convert -size 80x60 xc:red xc:blue " + scan + " 2>&1"), "");
    ASSERT_TRUE(setFileAttributes(scan, FILE_ATTRIBUTE_READONLY)); // so that another name is asked for
    edit(scan, [&](CEditorWnd& editor) {
        turn(editor);
        answer(IDYES);
        // The line break at the end confirms the name. The next queued step is for the dialog that
        // follows this one, so the two have to stay in this order.
        desktop.later([&] { desktop.type(disk.path + "/page.png\n"); });
        desktop.later([&] { desktop.press(VK_RETURN); }); // the format
        answer(IDYES);                                    // to the loss of the other page
        EXPECT_FALSE(editor.QueryClose());
        EXPECT_TRUE(fileExists(disk.path + "/page.png"));
        EXPECT_EQ(name(editor), "scan.tif");
    });
}

// Selecting, straightening and correcting the perspective first only draw something, which the
// view reports as an open step. Escape has to drop it without touching the picture, and Enter has
// to apply it. Later, lines that are still open have to bring up the same questions as other
// unsaved changes.
TEST_F(EditorTest, EnterCarriesOutWhatIsDrawnAndEscapeTakesItAway) {
    picture("b.jpg");
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        SetFocus(editor);
        const auto draw = [&](int tool, POINT from, POINT to) {
            editor.SelectTool(tool);
            // The points are given in pixels of the picture. The geometry is fetched for each
            // drag, because applying a step changes the picture's size and with it the place of
            // every pixel in the window.
            const CImageGeometry geometry = dynamic_cast<CKpxEditorViewBmp&>(*editor.GetView()).GetGeometry();
            desktop.drag(*editor.GetView(), geometry.ImageToScreenPoint(from), geometry.ImageToScreenPoint(to));
        };
        const auto size = [&] {
            const HIMAGE image = dynamic_cast<CKpxEditorViewBmp&>(*editor.GetView()).GetImage();
            return SIZE{KBLWidth(image), KBLHeight(image)};
        };
        const struct {
            int tool;
            POINT from, to;
        } steps[] = {{SelectionTool, {10, 10}, {50, 40}},
                     {StraightenTool, {10, 20}, {70, 30}},
                     {PerspectiveTool, {26, 0}, {8, 0}}};
        // Each tool draws the same thing twice. After Escape, the size has to be the old one;
        // after Enter, it has to differ, and Undo restores it. So the next tool starts from the
        // same picture again.
        for (const auto& [tool, from, to] : steps) {
            const SIZE before = size();
            draw(tool, from, to);
            EXPECT_TRUE(editor.GetView()->GetOpenStep()) << tool;
            desktop.press(VK_ESCAPE);
            EXPECT_FALSE(editor.GetView()->GetOpenStep()) << tool;
            EXPECT_EQ(size(), before);
            draw(tool, from, to);
            desktop.press(VK_RETURN);
            EXPECT_NE(size(), before) << tool;
            EXPECT_FALSE(editor.GetView()->GetOpenStep()) << tool;
            SendMessage(editor, WM_COMMAND, ids::EditorUndo);
            EXPECT_EQ(size(), before);
        }
        EXPECT_EQ(questions, 0);

        // Lines that aren't applied count as changes, too.
        draw(StraightenTool, {10, 20}, {70, 30});
        // Cancel stops both the save and the step to the next picture, and the lines stay open.
        // Yes applies them and saves, which the changed size of a.jpg confirms at the end. After
        // that, new lines are drawn and given up with No.
        answer(IDCANCEL);
        EXPECT_FALSE(editor.Save());
        answer(IDCANCEL);
        editor.GoTo(PictureStep::Next);
        EXPECT_EQ(name(editor), "a.jpg");
        answer(IDYES);
        EXPECT_TRUE(editor.Save());
        EXPECT_EQ(questions, 3);
        draw(StraightenTool, {10, 20}, {70, 30});
        answer(IDNO);
        editor.GoTo(PictureStep::Next);
        EXPECT_EQ(name(editor), "b.jpg");
    });
    EXPECT_NE(outputOf("identify -format %wx%h " + disk.path + "/a.jpg"), "80x60");
}

// As if the file had been opened from a browser that shows the folder in this order.
void stepThrough(CEditorWnd& editor, const std::string& place, int order) {
    const KpxFolder shown = KpxFolderOpenFromPath(GetApplicationState().cache, place.c_str());
    KpxFolderAdvise(shown, nullptr);
    KpxFolderSetSortOrder(shown, &order, 1);
    KpxFolderRescan(shown);
    // The handle is closed right afterwards, so the editor has to keep its own hold on the list.
    // The list is sorted and read before, because its order is what the editor takes over.
    editor.StepThrough(shown);
    KpxFolderClose(shown, false);
}

// Apart from three pictures, the folder holds a damaged file with a picture's name and a text.
// Stepping has to pass over both, with an error message for the damaged one.
TEST_F(EditorTest, StepsThroughTheFolder) {
    const std::string first = picture("a.jpg");
    std::ofstream(disk.path + "/b.jpg") << "no picture";
    std::ofstream(disk.path + "/c.txt") << "a text";
    picture("d.png", green, pngFormat);
    picture("e.jpg", blue);
    edit(first, [&](CEditorWnd& editor) {
        SetFocus(editor);
        EXPECT_TRUE(editor.CanGoTo(PictureStep::Previous)) << "nobody has looked yet";
        // From a.jpg, Page Down passes over the damaged b.jpg and arrives at d.png. The third Page
        // Down is already at the end and stays at e.jpg.
        const std::pair<int, const char*> keys[] = {{VK_NEXT, "d.png"},  {VK_NEXT, "e.jpg"}, {VK_NEXT, "e.jpg"},
                                                    {VK_PRIOR, "d.png"}, {VK_HOME, "a.jpg"}, {VK_END, "e.jpg"}};
        for (const auto& [key, expected] : keys) {
            // Closes the error message for the damaged file.
            if (name(editor) == "a.jpg" && key == VK_NEXT) answer(IDOK);
            desktop.press(key);
            EXPECT_EQ(name(editor), expected);
            EXPECT_EQ(GetWindowText(GetParent(editor)), std::string(expected) + " - Editor");
        }
        EXPECT_FALSE(editor.CanGoTo(PictureStep::Next));
        EXPECT_FALSE(editor.CanGoTo(PictureStep::Last));
        EXPECT_TRUE(editor.CanGoTo(PictureStep::First));
        // Two files arrive while e.jpg is shown. d2.jpg is sorted before it and f.jpg behind it,
        // so only f.jpg makes a next step possible, and the step has to end there.
        picture("d2.jpg");
        picture("f.jpg");
        EXPECT_TRUE(pumpUntil([&] { return editor.CanGoTo(PictureStep::Next); })) << "files have arrived";
        desktop.press(VK_NEXT);
        EXPECT_EQ(name(editor), "f.jpg");
    });
}

// After a picture was saved under another name, stepping goes on from the place of its original:
// forward to the original's neighbour, back to the original itself. If the original or its folder
// is gone, moved or renamed, the editor has to follow it or find a sensible substitute. Each case
// opens a picture, saves a copy, lets something happen to the files, and then sends one command
// and compares the path.
TEST_F(EditorTest, StepsOnFromTheOriginalOfACopy) {
    struct Place {
        // Has to be declared first, since the two paths below are built from it. Each case creates
        // its own folders, so nothing is left over from the case before.
        TestFolder disk;
        std::string inside = disk.path + "/in", outside = disk.path + "/out";
    };
    using Meanwhile = std::function<void(CEditorWnd&, const Place&)>;
    const Meanwhile nothing = [](CEditorWnd&, const Place&) {};
    const auto move = [](const char* what, const char* where) -> Meanwhile { // as the browser does
        // Copies the two pointers, because the step runs long after `move` has returned. The
        // editor is told about the move, whereas the steps that delete files leave it to find out
        // by itself.
        return [=](CEditorWnd& editor, const Place& place) {
            const std::string from = path::join(place.disk.path, what), to = path::join(place.disk.path, where);
            ASSERT_TRUE(moveFile(from, to));
            FollowMovedFiles(editor.GetAppContext(), editor, {{from, to}});
        };
    };
    const Meanwhile deleteOriginal = [](CEditorWnd&, const Place& place) {
        ASSERT_TRUE(deleteFile(place.inside + "/b.png"));
    };
    const Meanwhile removeFolder = [](CEditorWnd&, const Place& place) { std::filesystem::remove_all(place.inside); };
    // Differs from removeFolder in that the editor has already read the folder. c.png is the last
    // one there, so a next step becomes possible only when the editor has noticed the loss and
    // turned to the folder of the copy.
    const Meanwhile removeKnownFolder = [&](CEditorWnd& editor, const Place& place) {
        editor.GoTo(PictureStep::Previous); // reads it
        EXPECT_TRUE(saveAs(editor, place.outside + "/l.png"));
        removeFolder(editor, place);
        EXPECT_TRUE(pumpUntil([&] { return editor.CanGoTo(PictureStep::Next); }));
    };
    // Takes one step while the folder is away and then brings it back. The steps are repeated
    // until the folder is found again and c.png is shown. From there, the copy b2.png is an
    // ordinary neighbour, which is why this case expects it and not b.png.
    const Meanwhile removeForAWhile = [&](CEditorWnd& editor, const Place& place) {
        ASSERT_TRUE(moveFile(place.inside, place.disk.path + "/away"));
        editor.GoTo(PictureStep::Next);
        ASSERT_TRUE(moveFile(place.disk.path + "/away", place.inside));
        EXPECT_TRUE(pumpUntil([&] {
            editor.GoTo(PictureStep::Next);
            return name(editor) == "c.png";
        }));
    };
    // Reading the copy again after a discarded turn mustn't make the editor forget which original
    // it came from.
    const Meanwhile readAgain = [&](CEditorWnd& editor, const Place&) {
        turn(editor);
        answer(IDYES);
        editor.OpenAgain();
    };
    // The next file gets another extension, so that its reading can be stopped while the editor
    // already gives its name. The copy then has to come back together with its original, b.png, to
    // which the tested step leads.
    const Meanwhile cancelDrawing = [](CEditorWnd& editor, const Place& place) {
        ASSERT_TRUE(moveFile(place.inside + "/c.png", place.inside + "/c.kmp"));
        editor.GoTo(PictureStep::Next);
        ASSERT_EQ(name(editor), "c.kmp");
        editor.StopReading();
    };
    const Meanwhile deleteCopy = [&](CEditorWnd& editor, const Place&) {
        desktop.later([&] { desktop.press(VK_RETURN); });
        SendMessage(editor, WM_COMMAND, ids::DeleteFile);
    };
    // `saved` is empty if no copy is made, and `expected` is a path below the folder of the case.
    // In "over the next one, on", a.png is saved as b.png; the picture after a.png would then be
    // the one that is shown, so c.png is expected. In "over itself by a link, back", the copy is
    // the original under another path, and the step has to lead to a.png.
    const struct {
        const char *what, *opened, *saved; // opened "": a new picture
        Meanwhile meanwhile;
        UINT step;
        const char* expected;
    } cases[] = {
        {"elsewhere, on", "b.png", "out/n.png", nothing, ids::NextFile, "in/c.png"},
        {"elsewhere, back", "b.png", "out/n.png", nothing, ids::PreviousFile, "in/b.png"},
        {"beside the last one, on", "c.png", "in/d.png", nothing, ids::NextFile, "in/d.png"},
        {"beside the last one, back", "c.png", "in/d.png", nothing, ids::PreviousFile, "in/c.png"},
        {"over the next one, on", "a.png", "in/b.png", nothing, ids::NextFile, "in/c.png"},
        {"before the first one, home", "b.png", "in/0.png", nothing, ids::FirstFile, "in/a.png"},
        {"a new picture, on", "", "out/l.png", nothing, ids::NextFile, "out/m.png"},
        {"original deleted, back", "b.png", "in/b2.png", deleteOriginal, ids::PreviousFile, "in/a.png"},
        {"original deleted, on", "b.png", "in/b2.png", deleteOriginal, ids::NextFile, "in/c.png"},
        {"original moved, on", "b.png", "out/n.png", move("in/b.png", "out/b.png"), ids::NextFile, "in/c.png"},
        {"original renamed, back", "b.png", "out/n.png", move("in/b.png", "in/x.png"), ids::PreviousFile, "in/x.png"},
        {"folder renamed, on", "b.png", "in/b2.png", move("in", "renamed"), ids::NextFile, "renamed/c.png"},
        {"no copy, but moved, back", "b.png", "", move("in/b.png", "out/b.png"), ids::PreviousFile, "out/b.png"},
        {"no copy, but moved, on", "b.png", "", move("in/b.png", "out/b.png"), ids::NextFile, "out/m.png"},
        {"copy read again, on", "b.png", "out/n.png", readAgain, ids::NextFile, "in/c.png"},
        {"next one cancelled, back", "b.png", "out/n.png", cancelDrawing, ids::PreviousFile, "in/b.png"},
        {"over itself by a link, back", "b.png", "link/b.png", nothing, ids::PreviousFile, "in/a.png"},
        {"folder removed, on", "c.png", "out/l.png", removeFolder, ids::NextFile, "out/m.png"},
        {"known folder removed, on", "c.png", "out/l.png", removeKnownFolder, ids::NextFile, "out/m.png"},
        {"folder with the copy back again, back", "b.png", "in/b2.png", removeForAWhile, ids::PreviousFile,
         "in/b2.png"},
        {"copy deleted, back", "b.png", "out/n.png", deleteCopy, ids::PreviousFile, "in/b.png"},
    };
    edit(picture("first.jpg"), [&](CEditorWnd& editor) {
        for (const auto& each : cases) {
            const Place place;
            for (const std::string& folder : {place.inside, place.outside})
                ASSERT_TRUE(createFolder(folder));
            for (const char* file : {"in/a.png", "in/b.png", "in/c.png", "out/m.png"})
                savePicture(place.disk.path + "/" + file, green, 80, 60, pngFormat);
            // The link leads to the folder "in" beside it, so that one file can be reached by two
            // paths.
            std::filesystem::create_directory_symlink("in", place.disk.path + "/link");
            if (*each.opened) {
                ASSERT_TRUE(editor.OpenFile(place.inside + "/" + each.opened, nullptr));
                stepThrough(editor, place.inside, KpxSortName);
            } else {
                ASSERT_TRUE(editor.OpenImage(KBLCreateImage(9, 9, 24)));
            }
            EXPECT_TRUE(!*each.saved || saveAs(editor, place.disk.path + "/" + each.saved)) << each.what;
            each.meanwhile(editor, place);
            const std::string start = editor.GetPath();
            SendMessage(editor, WM_COMMAND, each.step);
            EXPECT_EQ(editor.GetPath(), place.disk.path + "/" + each.expected) << each.what;
            // In "beside the last one, on", the step starts and ends at in/d.png. Staying in place
            // is accepted only if the command is disabled there.
            const bool wasPossible = editor.GetPath() != start;
            EXPECT_TRUE(wasPossible || !IsCommandEnabled(editor, each.step)) << each.what;
        }
    });
}

// The editor steps through an album that links to a.jpg and c.jpg only, while their folder also
// has b.jpg and d.jpg. When the album is deleted, the folder takes its place. In the first round
// the album hasn't been stepped through yet, and b.jpg follows a.jpg; in the second, c.jpg was
// reached, and d.jpg follows.
TEST_F(EditorTest, StepsOnAfterItsListWasDeleted) {
    const std::vector<std::string> linked{picture("a.jpg"), picture("c.jpg")};
    for (const char* other : {"b.jpg", "d.jpg"})
        picture(other);
    edit(linked[0], [&](CEditorWnd& editor) {
        const KpxContext core = GetApplicationState().cache;
        for (const auto& [wasRead, expected] : {std::pair(false, "b.jpg"), {true, "d.jpg"}}) {
            std::string album;
            ASSERT_TRUE(KpxUtilCreateNewFolder(core, disk.path.c_str(), &album, "album", KpxAlbum));
            album = path::join(disk.path, album);
            ASSERT_TRUE(KpxUtilCreateMultipleLinks(core, album.c_str(), &linked));
            ASSERT_TRUE(editor.OpenFile(linked[0], nullptr));
            stepThrough(editor, album, KpxSortName);
            if (wasRead) editor.GoTo(PictureStep::Next);
            // The flag serves as an index here: false gives a.jpg, true gives c.jpg, which is the
            // album's second picture.
            EXPECT_EQ(editor.GetPath(), linked[wasRead]);
            std::filesystem::remove_all(album);
            EXPECT_TRUE(pumpUntil([&] { return editor.CanGoTo(PictureStep::Next); }));
            editor.GoTo(PictureStep::Next);
            EXPECT_EQ(name(editor), expected) << "the next one in its folder";
        }
    });
}

// Otherwise each of many scanned documents would have to be cancelled.
TEST_F(EditorTest, CancelEndsAStep) {
    const std::string first = picture("a.jpg"), scan = disk.path + "/b.tif";
    savePicture(scan, green, 2000, 2000, tiffFormat);
    // Turns the TIFF file into one of 201 pages, so that it takes long enough to read to be
    // cancelled. Only the directory of the first page is repeated. The copies refer to the same
    // pixels, and so the file hardly grows.
    std::string file = *readTextFile(scan);
    uint32_t page = 0;
    uint16_t tags = 0;
    // Bytes 4 to 7 of a TIFF file tell where the first directory is, and a directory begins with
    // the number of its entries. The numbers are copied without conversion, so the file has to be
    // in the byte order of the processor.
    std::memcpy(&page, &file[4], sizeof page);
    std::memcpy(&tags, &file[page], sizeof tags);
    // The count takes 2 bytes and each entry 12. With 10 entries, for example, the pointer to the
    // next directory is 122 bytes behind the start.
    const size_t next = 2 + 12 * size_t(tags); // where a page tells the place of the next one
    for (int i = 0; i < 200; ++i) {
        const auto copy = uint32_t(file.size());
        // The pointer has to be set before the copy is appended, since the copy begins where the
        // file ends now. The copy gets four zero bytes as its own pointer, which mark the end of
        // the pages until the next round overwrites them.
        std::memcpy(&file[page + next], &copy, sizeof copy);
        file += file.substr(page, next) + std::string(4, '\0');
        page = copy;
    }
    ASSERT_TRUE(replaceFile(scan, file));
    picture("c.jpg");
    edit(first, [&](CEditorWnd& editor) {
        // While the editor's own window is active, there is nothing to cancel yet, and the step
        // queues itself again. When another window has become active, Escape goes to that one.
        const std::function<void()> cancel = [&] {
            if (GetActiveWindow() == GetTopLevel(editor)) return desktop.later(cancel);
            desktop.press(VK_ESCAPE);
        };
        desktop.later(cancel);
        editor.GoTo(PictureStep::Next);
        // If no such window had appeared, the step would still be in the queue.
        EXPECT_FALSE(desktop.stepsLeft()) << "nothing could be cancelled";
        EXPECT_EQ(name(editor), "a.jpg");
    });
}

// Keys and wheel notches that pile up while a picture is read mustn't carry the user further than
// he wants. What is waiting is therefore reduced to a single step.
TEST_F(EditorTest, StopsWhenTheUserStops) {
    for (const char* each : {"b.jpg", "c.jpg", "d.jpg", "e.jpg"})
        picture(each);
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        SetFocus(editor);
        HostKey key{.virtualKey = VK_NEXT, .down = true};
        // The first press is no repeat and leads to b.jpg. Two of the three repeats find another
        // one behind them in the queue and are left out by isOvertaken; the last repeat leads to
        // c.jpg. Without that, the picture would be e.jpg.
        for (int i = 0; i < 4; ++i, key.repeat = true) // they arrive while the first picture is read
            hostClient().key(uint64_t(GetTopLevel(editor)), key);
        key.down = key.repeat = false;
        hostClient().key(uint64_t(GetTopLevel(editor)), key);
        desktop.pump();
        EXPECT_EQ(name(editor), "c.jpg");

        const RECT view = GetWindowRect(*editor.GetView());
        // A value of -120 is one notch towards the user. Three notches are waiting when the
        // messages are handled, yet the editor moves on by one picture.
        const HostPointer notch{
            .action = PointerAction::Wheel, .screen = {view.left + 20, view.top + 20}, .wheel = -120};
        for (int i = 0; i < 3; ++i)
            hostClient().pointer(uint64_t(GetTopLevel(editor)), notch);
        desktop.pump();
        EXPECT_EQ(name(editor), "d.jpg") << "two fingers on the touchpad";
    });
}

// Other programs delete, write and add files between opening and stepping. The step has to start
// from the place that the opened picture had in the list, even if this picture is gone or sorted
// elsewhere by now.
TEST_F(EditorTest, StepsOnAlthoughOthersChangeTheFolder) {
    using Written = std::vector<std::pair<const char*, int>>; // and the minutes by which the folder is sorted
    // The list is sorted by time and begins as a, b, c, d, e at 0, 10, 20, 30 and 40 minutes. If
    // b.jpg and c.jpg are written again at 80 and 90, the order becomes a, d, e, b, c; still,
    // d.jpg follows, as it did before. A new file at 25 falls between c.jpg and d.jpg and is
    // therefore the next one.
    const struct {
        const char* opened;
        PictureStep step;
        std::vector<const char*> deleted;
        Written written;
        const char* expected;
    } cases[] = {
        {"c.jpg", PictureStep::Next, {"c.jpg"}, {}, "d.jpg"},
        {"c.jpg", PictureStep::Next, {"b.jpg", "c.jpg"}, {}, "d.jpg"},
        {"c.jpg", PictureStep::Next, {"c.jpg", "d.jpg"}, {}, "e.jpg"},
        {"c.jpg", PictureStep::Previous, {"c.jpg"}, {}, "b.jpg"},
        {"c.jpg", PictureStep::Previous, {"b.jpg", "c.jpg"}, {}, "a.jpg"},
        {"c.jpg", PictureStep::Next, {}, {{"b.jpg", 80}, {"c.jpg", 90}}, "d.jpg"},
        {"c.jpg", PictureStep::Next, {"d.jpg"}, {{"new.jpg", 15}}, "e.jpg"},
        {"c.jpg", PictureStep::Next, {}, {{"new.jpg", 25}}, "new.jpg"},
        {"c.jpg", PictureStep::Next, {}, {{"d.jpg", 80}, {"new.jpg", 90}}, "e.jpg"},
        {"a.jpg", PictureStep::Previous, {}, {{"a.jpg", 80}, {"new.jpg", 90}}, "a.jpg"},
    };
    const Written files{{"a.jpg", 0}, {"b.jpg", 10}, {"c.jpg", 20}, {"d.jpg", 30}, {"e.jpg", 40}};
    // Two hours back, so that the latest time used here, 90 minutes later, is still in the past.
    const auto start = std::filesystem::file_time_type::clock::now() - std::chrono::hours(2);
    // picture() writes the file, which gives it the current time, so the wanted time can be set
    // only afterwards.
    const auto write = [&](const Written& pictures) {
        for (const auto& [file, minutes] : pictures)
            std::filesystem::last_write_time(picture(file), start + std::chrono::minutes(minutes));
    };
    for (const auto& each : cases) {
        // The case before has deleted files or changed their times, so all five are written again.
        write(files);
        edit(disk.path + "/" + each.opened, [&](CEditorWnd& editor) {
            stepThrough(editor, disk.path, KpxSortWritten);
            for (const char* file : each.deleted)
                ASSERT_TRUE(deleteFile(disk.path + "/" + file));
            write(each.written);
            editor.GoTo(each.step);
            // The difference of the two addresses is the index of the case.
            EXPECT_EQ(name(editor), each.expected) << &each - cases;
        });
        (void)deleteFile(disk.path + "/new.jpg");
    }
}

// A save gives the picture a new time and so sends it to the end of a list that is sorted by time.
// The editor has to go on from the place where it was before. Saving in turn changes the order
// from a, b, c to b, c, a, then to c, a, b and back to a, b, c. That is why there is a next
// picture even after c.jpg was saved: it was the first one until then.
TEST_F(EditorTest, StepsOnFromWhereASavedPictureWas) {
    const char* const files[] = {"a.jpg", "b.jpg", "c.jpg"};
    for (const char* file : files) // without camera data they would keep their time when they are saved
        outputOf("exiftool -q -overwrite_original -DateTimeOriginal=now -FileModifyDate='2020:01:01 0" +
                 std::to_string(file[0] - 'a') + ":00:00' " + picture(file));
    edit(disk.path + "/a.jpg", [&](CEditorWnd& editor) {
        const KpxFolder folder = KpxFolderOpenFromPath(GetApplicationState().cache, disk.path.c_str());
        constexpr int byTime = KpxSortWritten;
        KpxFolderSetSortOrder(folder, &byTime, 1);
        KpxFolderAdvise(folder, nullptr);
        // The folder is kept open during the whole test and follows changes on the disk, unlike
        // the one in stepThrough, which is closed at once.
        KpxFolderSetChangeScanning(folder, KpxScanRescan);
        KpxFolderRescan(folder);
        editor.StepThrough(folder);
        for (const char* file : files) {
            EXPECT_EQ(name(editor), file);
            turn(editor);
            EXPECT_TRUE(editor.Save());
            KpxFolderRefreshAll(GetApplicationState().cache); // otherwise the picture stays where it was
            // Waits until the list has moved the saved picture to its end. Otherwise the step
            // would be tried in the old order, where it proves nothing.
            EXPECT_TRUE(pumpUntil([&] {
                KpxItemInfo last;
                KpxFolderGetItemInfo(folder, KpxFolderGetPrevItem(folder, nullptr), &last, KpxSkipIcons);
                return std::string(last.displayName) == file;
            }));
            EXPECT_TRUE(editor.CanGoTo(PictureStep::Next));
            editor.GoTo(PictureStep::Next);
        }
        KpxFolderClose(folder, false);
    });
}

// For each picture of such an album, the server would be asked again while the user waits.
TEST_F(EditorTest, StepsThroughAnAlbumOfPicturesOnAServerAsTheBrowserHasReadIt) {
    constexpr const char* table = "/proc/self/mountinfo";
    const std::string server = disk.path + "/server", fake = disk.path + "/mounts";
    std::filesystem::create_directory(server);
    // An invented mount table that declares the folder to be on an NFS server. It is laid over the
    // real one below, so that the program takes local files for remote ones.
    std::ofstream(fake) << "36 35 0:50 / " << server << " rw - nfs server:/photos rw\n";
    std::vector<std::string> pictures;
    for (const char* name : {"a.jpg", "c.jpg", "d.jpg"})
        pictures.push_back(picture(std::string("server/") + name));
    pictures.push_back(server + "/b.wav");
    std::ofstream(pictures.back()) << "sound";
    edit(pictures[0], [&](CEditorWnd&) {
        if (!hasOwnMounts || mount(fake.c_str(), table, nullptr, MS_BIND, nullptr) != 0)
            GTEST_SKIP() << "only the administrator may mount";
        const KpxContext cache = GetApplicationState().cache;
        std::string name;
        ASSERT_TRUE(KpxUtilCreateNewFolder(cache, disk.path.c_str(), &name, "album", KpxAlbum));
        const std::string album = disk.path + "/album", last = pictures[2];
        ASSERT_TRUE(KpxUtilCreateMultipleLinks(cache, album.c_str(), &pictures));
        // Leaves the album without d.jpg, so that its link can be added later as a change that the
        // editor doesn't know of yet.
        ASSERT_TRUE(deleteFile(album + "/d.jpg.lnk"));
        const KpxFolder shown = KpxFolderOpenFromPath(cache, album.c_str());
        constexpr int byName = KpxSortNatural;
        KpxFolderAdvise(shown, nullptr);
        KpxFolderSetSortOrder(shown, &byName, 1);
        KpxFolderRescan(shown);
        EditedFolder folder;
        folder.Open(pictures[0], shown);
        KpxFolderClose(shown, false);
        // The link comes when the folder has already been handed over. The two searches that
        // follow have to answer from the list as it was read, in which c.jpg is the last picture.
        // Only when the change has been taken in does d.jpg become the last one.
        ASSERT_TRUE(KpxUtilCreateSingleLink(cache, album.c_str(), last.c_str()));
        EXPECT_EQ(folder.Find(PictureStep::Next, pictures[0]), pictures[1]) << "the sound is left out";
        EXPECT_EQ(folder.Find(PictureStep::Last, pictures[0]), pictures[1]);
        EXPECT_TRUE(pumpUntil([&] { return folder.Find(PictureStep::Last, pictures[0]) == last; }));
        umount2(table, MNT_DETACH);
    });
}

// Saving and foreign changes put the shown picture at the end of a list that is sorted by time.
// Stepping to the last picture and back from there has to follow the new times.
TEST_F(EditorTest, StepsBackFromASavedPictureAtTheEnd) {
    const auto start = std::filesystem::file_time_type::clock::now() - std::chrono::hours(2);
    const auto date = [&](const std::string& file, int minutes) {
        std::filesystem::last_write_time(file, start + std::chrono::minutes(minutes));
    };
    const std::string first = picture("a.jpg"), copy = disk.path + "/copy.jpg";
    date(first, 0);
    date(picture("b.jpg"), 10);
    date(picture("c.jpg"), 20);
    edit(first, [&](CEditorWnd& editor) {
        stepThrough(editor, disk.path, KpxSortWritten);
        EXPECT_TRUE(saveAs(editor, copy));
        // The original is now at 80 minutes and the copy at 90, both behind b.jpg at 10 and c.jpg
        // at 20. After the cancelled step, Last leads to a.jpg, and Previous from there to c.jpg.
        date(first, 80);
        date(copy, 90);
        turn(editor);
        answer(IDCANCEL);
        editor.GoTo(PictureStep::First);
        EXPECT_TRUE(editor.CanGoTo(PictureStep::Next)) << "nobody has left, so the place before saving counts";
        answer(IDNO);
        for (const auto& [step, expected] : {std::pair(PictureStep::Last, "a.jpg"), {PictureStep::Previous, "c.jpg"}}) {
            editor.GoTo(step);
            EXPECT_EQ(name(editor), expected);
        }
    });
    edit(disk.path + "/b.jpg", [&](CEditorWnd& editor) {
        stepThrough(editor, disk.path, KpxSortWritten);
        // With the new file, the order is c.jpg at 20, new.jpg at 30, a.jpg at 80, copy.jpg at 90
        // and b.jpg at 100. So Last stays at the opened picture, and copy.jpg is the one before
        // it.
        date(disk.path + "/b.jpg", 100);
        date(picture("new.jpg"), 30); // sorts the list
        editor.GoTo(PictureStep::Last);
        EXPECT_EQ(name(editor), "b.jpg") << "it is the last one now";
        editor.GoTo(PictureStep::Previous);
        EXPECT_EQ(name(editor), "copy.jpg");
    });
}

// As soon as `network` exists, the folder of the opened picture doesn't respond any more. Steps
// into it have to end with a message and leave the picture as it is. Saving into another folder
// and opening a file from there have to work all the same, so neither may depend on the silent
// folder.
TEST_F(EditorTest, StepsNowhereOnASilentDisk) {
    const std::string first = picture("a.jpg");
    picture("b.jpg");
    const TestFolder here;
    const std::string near = here.path + "/near.jpg";
    savePicture(near, green, 80, 60);
    edit(first, [&](CEditorWnd& editor) {
        const SilentDisk network(disk.path);
        if (!network) GTEST_SKIP() << "only the administrator may mount";
        for (const PictureStep step : {PictureStep::Next, PictureStep::Last}) {
            asked.clear();
            answer(IDOK);
            editor.GoTo(step);
            EXPECT_THAT(asked, testing::HasSubstr("doesn't respond"));
            EXPECT_EQ(name(editor), "a.jpg");
        }
        EXPECT_TRUE(saveAs(editor, here.path + "/a.jpg")) << "under the name that it has on the network";
        EXPECT_EQ(editor.GetPath(), here.path + "/a.jpg");
        EXPECT_TRUE(editor.OpenFile(near, nullptr));
        answer(IDOK);
        EXPECT_FALSE(editor.OpenFile(disk.path + "/b.jpg", nullptr));
        EXPECT_EQ(name(editor), "near.jpg") << "not the one on the network";
    });
}

// Buttons ask for the possible steps whenever the mouse moves.
TEST_F(EditorTest, ButtonsDontAskTheDiskOfTheOriginal) {
    const std::string first = picture("a.jpg");
    picture("b.jpg");
    const TestFolder here;
    edit(first, [&](CEditorWnd& editor) {
        // Goes to the end and back to a.jpg. The editor then knows the folder and can tell that
        // nothing comes before this picture.
        for (const PictureStep step : {PictureStep::Last, PictureStep::First}) // reads the folder
            editor.GoTo(step);
        EXPECT_FALSE(editor.CanGoTo(PictureStep::Previous));
        EXPECT_TRUE(saveAs(editor, here.path + "/copy.jpg"));
        const SilentDisk network(disk.path);
        if (!network) GTEST_SKIP() << "only the administrator may mount";
        // The answer comes from what the editor remembers, since the disk is already silent. Only
        // the real step turns to the disk, and there the delay is reported.
        EXPECT_TRUE(editor.CanGoTo(PictureStep::Previous)) << "back to the original";
        answer(IDOK);
        editor.GoTo(PictureStep::Previous);
        EXPECT_THAT(asked, testing::HasSubstr("doesn't respond"));
    });
}

// b.jpg is a link to a file in another folder. Stepping goes by the place of the link and not by
// that of its target, so c.jpg follows, although z.jpg has no neighbours where it lies.
TEST_F(EditorTest, StepsOnFromLinks) {
    const TestFolder elsewhere;
    const std::string outside = elsewhere.path + "/z.jpg", link = disk.path + "/b.jpg";
    savePicture(outside, green, 40, 30);
    picture("a.jpg");
    std::filesystem::create_symlink(outside, link);
    picture("c.jpg");
    std::filesystem::create_symlink("c.jpg", disk.path + "/d.jpg");
    picture("e.jpg");
    edit(link, [&](CEditorWnd& editor) {
        for (const char* expected : {"c.jpg", "e.jpg"}) { // "d.jpg" is a link to "c.jpg" and left out
            editor.GoTo(PictureStep::Next);
            EXPECT_EQ(name(editor), expected);
        }
    });
}

// b.jpg still begins like a JPEG file and fails only when its pixels are read. No other file
// follows it, so the editor has to return to a.jpg, with a title that shows no change.
TEST_F(EditorTest, ComesBackWhenNothingFurtherCanBeOpened) {
    const std::string first = picture("a.jpg"), last = picture("b.jpg");
    ASSERT_TRUE(replaceFile(last, readTextFile(last)->substr(0, 600))); // the header only
    edit(first, [&](CEditorWnd& editor) {
        answer(IDOK);
        editor.GoTo(PictureStep::Next);
        EXPECT_THAT(asked, testing::HasSubstr("b.jpg couldn't be opened"));
        EXPECT_EQ(name(editor), "a.jpg");
        EXPECT_EQ(GetWindowText(GetParent(editor)), "a.jpg - Editor");
    });
}

// For example, because a memory card was removed when only the reduced picture had been read.
TEST_F(EditorTest, APictureThatVanishesGivesWayToTheFormer) {
    const std::string first = picture("a.jpg"), large = disk.path + "/b.jpg";
    // Large enough that a reduced picture is shown first and OpenFile returns before the whole one
    // is read. The file is deleted in between, so the failure comes when b.jpg already seemed to
    // be open.
    savePicture(large, green, 3000, 2000);
    edit(first, [&](CEditorWnd& editor) {
        ASSERT_TRUE(editor.OpenFile(large, nullptr));
        ASSERT_TRUE(deleteFile(large));
        answer(IDOK);
        EXPECT_TRUE(pumpUntil([&] {
            desktop.pump();
            return name(editor) == "a.jpg";
        }));
        EXPECT_THAT(asked, testing::HasSubstr("b.jpg couldn't be opened"));
        // The former picture has to be usable again, not just visible.
        EXPECT_TRUE(IsCommandEnabled(editor, ids::EditorRotateRight));
    });
}

// Follows one editor through its work with the browser: it takes over the browser's order, is used
// again for further pictures, asks in the foreground when the program ends, and finally returns to
// the browser.
TEST_F(EditorTest, GoesOnAsTheBrowserShowsTheFolder) {
    RegisterBrowserPanes();
    for (const char* each : {"a.jpg", "b.jpg", "c.jpg"})
        picture(each);
    start([&](CMainFrame& frame) {
        auto* browser = dynamic_cast<CBrowserWnd*>(frame.GetContext().GetActiveBrowser());
        ASSERT_TRUE(browser && browser->OpenPath(disk.path, {}, false));
        // The minus sign reverses the order, so that a.jpg comes after b.jpg.
        browser->SetSortOrder(-KpxSortName);
        ASSERT_TRUE(browser->FocusFile(disk.path + "/b.jpg"));
        SendMessage(*browser, WM_COMMAND, ids::EditInMode4);
        auto* editor = dynamic_cast<CEditorWnd*>(frame.GetContext().GetLastEditor());
        ASSERT_TRUE(editor);
        EXPECT_EQ(editor->GetSelectedTool(), StraightenTool);
        editor->GoTo(PictureStep::Next);
        EXPECT_EQ(name(*editor), "a.jpg");

        ASSERT_TRUE(browser->FocusFile(disk.path + "/c.jpg"));
        SendMessage(*browser, WM_COMMAND, ids::OpenInEditor);
        EXPECT_EQ(name(*editor), "c.jpg") << "the same editor";
        // The message carries a plain pointer. release() gives the string away, so whoever handles
        // the message has to delete it.
        auto sent = std::make_unique<std::string>(disk.path + "/b.jpg");
        SendMessage(frame, MSG_OPEN_PATH, WPARAM(sent.release()));
        EXPECT_EQ(name(*editor), "b.jpg") << "as another start of the program asks";

        turn(*editor);
        // Brings the main window to the front before it is closed. The question is about the
        // editor, which floats in a window of its own, and so that window has to become the active
        // one.
        SetForegroundWindow(frame);
        answer(IDCANCEL);
        SendMessage(frame, WM_CLOSE);
        EXPECT_EQ(GetActiveWindow(), GetTopLevel(*editor)) << "the user sees what he is asked about";
        SendMessage(*editor, WM_COMMAND, ids::EditorSave);

        // The handle is kept because `editor` mustn't be used any more once the window is closed,
        // while IsWindow can still be asked about it.
        const HWND window = *editor;
        SetFocus(window);
        editor->ToggleFullScreen();
        desktop.press(VK_ESCAPE);
        ASSERT_TRUE(IsWindow(window)) << "it only leaves the full screen";
        EXPECT_FALSE(editor->IsFullScreen());
        // Now that the editor is no longer full screen, Enter goes back to the browser. The
        // floating window closes, and the browser's focus is on the picture that was shown last.
        desktop.press(VK_RETURN);
        EXPECT_FALSE(IsWindow(window)) << "it floated, and has done its work";
        KpxItemInfo focused;
        KpxFolderGetItemInfo(browser->GetFolder(), browser->GetFocusedItem(), &focused, KpxSkipIcons);
        EXPECT_EQ(focused.path, disk.path + "/b.jpg");
    });
}

// When the editor closes, the browser moves its mark to the picture that was shown last, but only
// if the mark is still as it was when the editor was opened. If the user has meanwhile selected
// something else, several pictures or another folder, his choice stays.
TEST_F(EditorTest, TheBrowserMarksWhatWasShownLast) {
    RegisterBrowserPanes();
    for (const char* each : {"a.jpg", "b.jpg", "c.jpg"})
        picture(each);
    std::filesystem::create_directory(disk.path + "/d");
    std::filesystem::copy(disk.path + "/b.jpg", disk.path + "/d/b.jpg");
    start([&](CMainFrame& frame) {
        auto* browser = dynamic_cast<CBrowserWnd*>(frame.GetContext().GetActiveBrowser());
        ASSERT_TRUE(browser);
        // Joins the names without folder and extension: a.jpg and c.jpg give "ac". The picture in
        // the folder "d" therefore appears as "b", too.
        const auto marked = [&] {
            std::string names;
            for (const KpxItem item : browser->GetSelection()) {
                KpxItemInfo info;
                KpxFolderGetItemInfo(browser->GetFolder(), item, &info, KpxSkipIcons);
                names += path::baseName(info.path);
            }
            return names;
        };
        struct Case {
            const char* what;
            std::function<void(CEditorWnd& editor)> meanwhile;
            const char* marked;
        };
        const auto next = [](CEditorWnd& editor) { editor.GoTo(PictureStep::Next); };
        const Case cases[] = {
            {"nothing", [](CEditorWnd&) {}, "a"},
            {"a step", next, "b"},
            {"there and back", [&](CEditorWnd& editor) { next(editor), editor.GoTo(PictureStep::Previous); }, "a"},
            {"another one selected", [&](CEditorWnd& editor) { next(editor), browser->FocusFile("c.jpg"); }, "c"},
            {"several selected",
             [&](CEditorWnd& editor) {
                 next(editor);
                 browser->SelectItem(browser->FindItemOf(disk.path + "/c.jpg"), false, true);
             },
             "ac"},
            {"another folder",
             [&](CEditorWnd& editor) {
                 next(editor);
                 browser->OpenPath(disk.path + "/d", "b.jpg", false);
             },
             "b"},
            {"the program asked",
             [&](CEditorWnd& editor) {
                 // The first Escape is answered with Cancel, so the editor stays and the mark
                 // mustn't move yet. The test itself presses Escape a second time, and the queued
                 // No lets the editor close.
                 next(editor);
                 turn(editor);
                 answer(IDCANCEL);
                 desktop.press(VK_ESCAPE);
                 EXPECT_EQ(marked(), "a") << "it is still open";
                 answer(IDNO);
             },
             "b"},
            {"the opened one deleted", // the last case, since it is gone now
             [&](CEditorWnd& editor) {
                 // Enter confirms the deletion of a.jpg, and b.jpg takes its place in the editor.
                 // The browser's selection becomes empty because its file is gone. This doesn't
                 // count as a choice of the user, so c.jpg is marked after one more step.
                 desktop.later([&] { desktop.press(VK_RETURN); });
                 SendMessage(editor, WM_COMMAND, ids::DeleteFile);
                 EXPECT_TRUE(pumpUntil([&] { return desktop.pump(), browser->GetSelection().empty(); }));
                 next(editor);
             },
             "c"},
        };
        for (const Case& each : cases) {
            // Every case starts with a.jpg marked and opened from there, whatever the one before
            // has left behind.
            ASSERT_TRUE(browser->OpenPath(disk.path, {}, false));
            ASSERT_TRUE(browser->FocusFile(disk.path + "/a.jpg"));
            SendMessage(*browser, WM_COMMAND, ids::OpenInEditor);
            auto* editor = dynamic_cast<CEditorWnd*>(frame.GetContext().GetLastEditor());
            ASSERT_TRUE(editor);
            const HWND window = *editor;
            each.meanwhile(*editor);
            SetFocus(window);
            desktop.press(VK_ESCAPE);
            EXPECT_FALSE(IsWindow(window)) << each.what;
            EXPECT_EQ(marked(), each.marked) << each.what;
        }
    });
}

// The album holds links, while the editor knows the path of the photograph itself. On the way
// back, the browser has to stay in the album if it has a link to this photograph, and go to the
// photograph's folder otherwise.
TEST_F(EditorTest, ComesBackToTheAlbum) {
    RegisterBrowserPanes();
    const std::vector<std::string> files{picture("a.jpg"), picture("b.jpg")};
    std::string album;
    start([&](CMainFrame& frame) {
        const KpxContext core = GetApplicationState().cache;
        ASSERT_TRUE(KpxUtilCreateNewFolder(core, disk.path.c_str(), &album, "album", KpxAlbum));
        album = path::join(disk.path, album);
        ASSERT_TRUE(KpxUtilCreateMultipleLinks(core, album.c_str(), &files));
        auto* browser = dynamic_cast<CBrowserWnd*>(frame.GetContext().GetActiveBrowser());
        ASSERT_TRUE(browser && browser->OpenPath(album, {}, false));
        ASSERT_TRUE(browser->FocusFile(files[0]));
        SendMessage(*browser, WM_COMMAND, ids::OpenInEditor);
        const auto comeBack = [&](const std::string& file) {
            auto* editor = dynamic_cast<CEditorWnd*>(frame.FindGallery(file, nullptr));
            ASSERT_TRUE(editor);
            editor->ReturnToBrowser();
        };
        comeBack(files[1]);
        EXPECT_EQ(browser->GetFolderPath(), album);
        KpxItemInfo selected;
        // The item in the album is the link, so its target is compared and not its own path.
        ASSERT_TRUE(browser->GetNextSelected(nullptr, &selected));
        EXPECT_EQ(selected.targetPath, files[1]);
        comeBack(picture("c.jpg"));
        EXPECT_EQ(browser->GetFolderPath(), disk.path) << "the album hasn't got it";

        ASSERT_TRUE(browser->OpenPath(album, {}, false));
        // Two files are to be selected together. Only a.jpg is linked in the album, so the browser
        // has to change to the folder that has both.
        frame.Open(CommandLine::parse({files[0], disk.path + "/c.jpg"}));
        EXPECT_EQ(browser->GetFolderPath(), disk.path);
        EXPECT_EQ(browser->GetSelection().size(), 2u) << "the album has only one of them";
    });
}

// The editor is docked before it fills the screen. On the way back, it has to return to its dock
// and keep its document; only a floating editor would close it. That is why the turn at the end of
// the first round brings no question in the second.
TEST_F(EditorTest, DocksAgainOnTheWayToTheBrowser) {
    const std::string file = picture("a.jpg");
    edit(file, [&](CEditorWnd& editor) {
        const HWND frame = GetMainFrame()->FrameWindow();
        for (const bool isMinimised : {false, true}) {
            editor.ToggleFullScreen();
            if (isMinimised) ShowWindow(frame, SW_MINIMIZE);
            editor.ReturnToBrowser();
            EXPECT_FALSE(editor.IsFullScreen());
            EXPECT_EQ(editor.GetPath(), file);
            EXPECT_FALSE(IsIconic(frame)) << "the picture would vanish in it";
            EXPECT_TRUE(GetMainFrame()->GetContext().GetActiveBrowser()->HasKeys());
            turn(editor); // nobody asks about changes
        }
        // Escape also leaves the full screen and restores the minimised main window, but the keys
        // stay with the editor. After ReturnToBrowser, they belong to the browser.
        SetFocus(editor);
        editor.ToggleFullScreen();
        ShowWindow(frame, SW_MINIMIZE);
        desktop.press(VK_ESCAPE);
        EXPECT_FALSE(IsIconic(frame));
        EXPECT_TRUE(editor.HasKeys());
        EXPECT_EQ(questions, 0);
    });
}

// The file is gone, so the browser shows a message when it is asked to go there. The queued step
// closes the editor's window while this message is open. ReturnToBrowser still has to finish after
// that, although its own object no longer exists.
TEST_F(EditorTest, CanBeClosedWhileTheBrowserAsks) {
    const std::string file = picture("a.jpg");
    start([&](CMainFrame& frame) {
        auto* editor = dynamic_cast<CEditorWnd*>(frame.OpenGallery(file, nullptr, false));
        ASSERT_TRUE(editor);
        const HWND window = *editor;
        ASSERT_TRUE(deleteFile(file));
        desktop.later([&] { desktop.close(GetTopLevel(window)); });
        answer(IDOK);
        editor->ReturnToBrowser();
        EXPECT_EQ(questions, 1);
        EXPECT_FALSE(IsWindow(window));
    });
}

// The program is closed with a changed picture, and while the question about it is open, the user
// closes another window. The list of panes thus changes in the middle of the closing, which has to
// go on and end the program after the No.
TEST_F(EditorTest, OthersCanBeClosedWhileOneAsksAtTheEnd) {
    const std::string file = picture("a.jpg");
    start([&](CMainFrame& frame) {
        auto* editor = dynamic_cast<CEditorWnd*>(frame.OpenGallery(file, nullptr, false));
        const Pane* browser = frame.NewBrowser(nullptr, false);
        ASSERT_TRUE(browser && editor);
        turn(*editor);
        const HWND other = browser->PaneWindow();
        // A floating browser has its own window on the desktop, which can be closed while the main
        // window waits.
        frame.GetGalleries().FindGallery(*browser)->Float();
        desktop.later([&] { desktop.close(GetTopLevel(other)); });
        answer(IDNO);
        desktop.close(frame);
        EXPECT_EQ(questions, 1);
        EXPECT_FALSE(IsWindow(other));
        EXPECT_FALSE(IsWindow(frame));
    });
}

// An editor that waits for a dialog can't take another picture, so a capture has to open in a new
// one. This also has to hold while the program is about to end.
TEST_F(EditorTest, PicturesOpenInNewEditorsDuringQuestions) {
    const std::string file = picture("a.jpg");
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        auto* editor = dynamic_cast<CEditorWnd*>(frame.OpenGallery(file, nullptr, false));
        ASSERT_TRUE(editor);
        frame.GetGalleries().FindGallery(*editor)->Dock(); // the next ones will dock, too
        const auto capture = [&] { return context.OpenImageInEditor(KBLCreateImage(30, 20, 24), false, 0); };
        {
            const ModalScope dialog(frame);
            EXPECT_TRUE(capture());
        }
        EXPECT_EQ(name(*editor), "a.jpg");

        // The second capture arrives during the question about the first one. No would let the
        // first one go, but there is now a picture that nobody was asked about, so the program has
        // to stay.
        desktop.later([&] { EXPECT_TRUE(capture()); });
        answer(IDNO);
        desktop.close(frame);
        EXPECT_EQ(questions, 1);
        EXPECT_TRUE(IsWindow(frame)) << "nobody was asked about the second capture";
        // For the two captures when the program ends after this function. Together with the
        // question before, that makes three.
        answer(IDNO);
        answer(IDNO);
    });
    EXPECT_EQ(questions, 3);
}

// Counts the editors through a series of openings. An empty or unchanged one is used again, one
// made for a damaged file disappears by itself, and a new one appears if the others are occupied.
// Only NewEmptyEditor adds one although another is still empty.
TEST_F(EditorTest, DockedOnesDontPileUp) {
    const std::string file = picture("a.jpg"), damaged = disk.path + "/b.jpg";
    ASSERT_TRUE(replaceFile(damaged, "no picture"));
    start([&](CMainFrame& frame) {
        CAppContext& context = frame.GetContext();
        const auto& editors = context.GetEditorList();
        const auto capture = [&] { return context.OpenImageInEditor(KBLCreateImage(30, 20, 24), false, 0); };
        frame.NewEmptyEditor();
        frame.GetGalleries().FindGallery(*context.GetLastEditor())->Dock();
        frame.NewEmptyEditor();
        EXPECT_EQ(editors.size(), 2u) << "the user wants another one";

        answer(IDOK);
        // The damaged file is tried in an empty editor that was there already. Failing mustn't
        // close it, not even after two seconds.
        EXPECT_FALSE(context.OpenFileInEditor(damaged, false, 0));
        desktop.advance(2000);
        EXPECT_EQ(editors.size(), 2u) << "it was empty before";
        for (int opened = 0; opened < 2; ++opened) {
            EXPECT_TRUE(context.OpenFileInEditor(file, false, 0));
            EXPECT_EQ(editors.size(), 2u);
            EXPECT_EQ(context.GetLastEditor()->GetFileName(), file) << "the next picture opens there";
        }

        // An editor that was made for a damaged file takes nothing else before it closes.
        {
            const ModalScope dialog(frame);
            answer(IDOK);
            // With the dialog open, the two editors are occupied, and a third is made for the
            // damaged file. It will close soon, so the capture needs a fourth. Two seconds after
            // the dialog, three are left.
            EXPECT_FALSE(context.OpenFileInEditor(damaged, false, 0));
            desktop.pump();
            EXPECT_EQ(editors.size(), 3u);
            EXPECT_TRUE(capture());
            EXPECT_EQ(editors.size(), 4u);
        }
        desktop.advance(2000);
        EXPECT_EQ(editors.size(), 3u);

        // What is shown returns if the file can't be read again.
        auto* const shown = dynamic_cast<CEditorWnd*>(editors.GetFirst()->item);
        ASSERT_TRUE(replaceFile(file, "no picture"));
        // The capture arrives while the message about the unreadable file is open. The editor will
        // get its old picture back then, so it mustn't be taken for an empty one, and a fourth
        // editor is opened.
        desktop.later([&] { EXPECT_TRUE(capture()); });
        answer(IDOK);
        shown->OpenAgain();
        EXPECT_EQ(editors.size(), 4u);
        EXPECT_EQ(shown->GetPath(), file);
        // Three pictures are now in no file: the two captures and a.jpg, whose file was
        // overwritten with a text.
        for (int asks = 0; asks < 3; ++asks)
            answer(IDNO);
    });
    start([](CMainFrame& frame) {
        EXPECT_EQ(frame.GetContext().GetEditorList().size(), 1u) << "all would be empty after a start";
    });
}

// Drops a text, two files and a single picture on the editor, then pastes damaged and good data.
// What can't be opened has to leave picture and focus alone. What is accepted takes the focus away
// from the browser.
TEST_F(EditorTest, OpensWhatIsDroppedAndPasted) {
    const std::string file = picture("a.jpg"), other = picture("b.png", green, pngFormat);
    std::ofstream(disk.path + "/c.txt") << "a text";
    edit(file, [&](CEditorWnd& editor) {
        const auto drop = [&](const std::vector<std::string>& files) { return dropFiles(editor, files); };
        const BrowserPane& browser = *GetMainFrame()->GetContext().GetActiveBrowser();
        SetFocus(browser.PaneWindow());
        EXPECT_EQ(drop({disk.path + "/c.txt"}), unsigned(DropNone));
        EXPECT_EQ(drop({file, other}), unsigned(DropNone));
        EXPECT_EQ(name(editor), "a.jpg");
        EXPECT_TRUE(browser.HasKeys());
        EXPECT_EQ(drop({other}), unsigned(DropCopy));
        EXPECT_EQ(name(editor), "b.png");
        EXPECT_TRUE(editor.HasKeys()) << "keys would change the file that is selected in the browser";

        const auto damaged = Holder<IDataObject>::take(new StoredData);
        const FORMATETC format{.cfFormat = CF_DIB};
        STGMEDIUM medium;
        medium.tymed = TYMED_HGLOBAL;
        // Eight bytes can't even hold the header of a bitmap, which takes 40.
        medium.hGlobal = GlobalAlloc(0, 8);
        // With true, the data object takes over the memory, so it isn't freed here.
        ASSERT_TRUE(SUCCEEDED(damaged->SetData(&format, &medium, true)));
        answer(IDOK);
        EXPECT_FALSE(editor.OpenDataObject(damaged.get()));
        EXPECT_EQ(name(editor), "b.png") << "what can't be pasted leaves it alone";

        // Copying and pasting makes a picture without a file. It has no path, counts as changed
        // from the start and has no neighbours to step to.
        SendMessage(editor, WM_COMMAND, ids::EditorCopy);
        SendMessage(editor, WM_COMMAND, ids::EditorPaste);
        EXPECT_EQ(editor.GetPath(), "");
        EXPECT_EQ(GetWindowText(GetParent(editor)), "New picture * - Editor");
        asked.clear();
        answer(IDCANCEL);
        EXPECT_FALSE(editor.Save());
        EXPECT_THAT(asked, testing::HasSubstr(pictures.path)) << "the user's pictures, until he has saved elsewhere";
        EXPECT_FALSE(editor.CanGoTo(PictureStep::Next)) << "it lies in no folder";

        SetFocus(browser.PaneWindow());
        // Changed pages would refuse the file while it is still dragged over them. A changed
        // single picture lets it be dropped, and OpenFile then asks. Cancel turns the effect into
        // "none", but the editor gets the focus all the same.
        answer(IDCANCEL);
        EXPECT_EQ(drop({file}), unsigned(DropNone));
        EXPECT_EQ(editor.GetPath(), "");
        EXPECT_TRUE(editor.HasKeys()) << "keys would change the file that was dropped";
    });
}

// Checks the keys that aren't plain commands: Tab changes the tool, the space bar lends the hand
// for as long as it is held, and arrows scroll. Escape ends the moving of the picture before it
// may close anything.
TEST_F(EditorTest, KeysLendToolsAndMoveThePicture) {
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        SetFocus(editor);
        EXPECT_EQ(editor.GetSelectedTool(), ZoomTool);
        desktop.press(VK_TAB);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);
        desktop.holdKey(VK_SPACE);
        EXPECT_EQ(editor.GetSelectedTool(), HandTool);
        desktop.releaseKey(VK_SPACE);
        EXPECT_EQ(editor.GetSelectedTool(), SelectionTool);
        desktop.press('8');
        EXPECT_EQ(editor.GetZoom(), 16);
        desktop.press(VK_RIGHT, MK_CONTROL);
        EXPECT_GT(GetScrollPos(*editor.GetView(), SB_HORZ), 0);

        const HWND window = editor;
        // In a docked editor, Escape would close nothing. Floating, it could close the window, so
        // the check below means something.
        objectOf<CGallery>(GetParent(window))->Float();
        // The hand moves the picture with button 1, and the selection tool leaves this to button
        // 3.
        for (const auto& [tool, button] : {std::pair(HandTool, 1), {SelectionTool, 3}}) {
            editor.SelectTool(tool);
            const HWND view = *editor.GetView();
            const auto place = [&] { return GetScrollPos(view, SB_HORZ); };
            const int before = place();
            desktop.moveTo(view, {100, 100});
            desktop.buttonDown(button);
            desktop.moveTo(view, {110, 100});
            // The picture follows the pointer: 10 pixels to the right scroll the view back by 10.
            // After Escape, the next 10 pixels mustn't count, although the button is still down,
            // so the place stays at 10 less than before.
            EXPECT_EQ(place(), before - 10);
            desktop.press(VK_ESCAPE);
            ASSERT_TRUE(IsWindow(window)) << "it only lets go of the picture";
            desktop.moveTo(view, {120, 100});
            desktop.buttonUp(button);
            EXPECT_EQ(place(), before - 10);
            EXPECT_EQ(editor.GetSelectedTool(), tool);
        }
        // Here, a zoom of 0 means that the picture is fitted to the window.
        desktop.press(VK_NUMPAD0);
        EXPECT_EQ(editor.GetZoom(), 0);
    });
}

// Repeats of a held key are welcome for zooming, but not for commands that would change the
// picture again or leave the editor. Here Enter, Plus, Control with R, and Escape are held for
// four key messages each.
TEST_F(EditorTest, HeldKeysZoomOnButChangeAndLeaveOnce) {
    RegisterBrowserPanes();
    const std::string file = picture("a.jpg");
    const auto hold = [this](int key) {
        for (int i = 0; i < 4; ++i)
            desktop.holdKey(key);
        desktop.releaseKey(key);
    };
    start([&](CMainFrame& frame) {
        auto* const browser = dynamic_cast<CBrowserWnd*>(frame.GetContext().GetActiveBrowser());
        ASSERT_TRUE(browser && browser->OpenPath(disk.path, "a.jpg", false));
        SetFocus(*browser);
        // The first Enter opens the picture from the browser, and the repeats already arrive in
        // the editor. There, Enter means going back, so they have to be ignored.
        hold(VK_RETURN);
        EXPECT_FALSE(browser->HasKeys()) << "the Enter that has opened the picture doesn't leave it";
        auto* const editor = dynamic_cast<CEditorWnd*>(frame.FindGallery(file, nullptr));
        ASSERT_TRUE(editor);

        desktop.press('4');
        hold(VK_ADD);
        EXPECT_EQ(editor->GetZoom(), 16);
        desktop.holdKey(VK_CONTROL);
        // One quarter turn makes 60x80 of 80x60. If the repeats counted, four turns would end at
        // 80x60 again.
        hold('R');
        desktop.releaseKey(VK_CONTROL);
        const HIMAGE image = dynamic_cast<CKpxEditorViewBmp&>(*editor->GetView()).GetImage();
        EXPECT_EQ((SIZE{KBLWidth(image), KBLHeight(image)}), (SIZE{60, 80}));

        const HWND window = *editor;
        objectOf<CGallery>(GetParent(window))->Float();
        editor->ToggleFullScreen();
        answer(IDNO); // to the loss of changes, if the window closes
        // The first Escape leaves the full screen. A repeat would close the floating window, since
        // the editor then is no longer full screen.
        hold(VK_ESCAPE);
        ASSERT_TRUE(IsWindow(window)) << "it only leaves the full screen";
        EXPECT_FALSE(editor->IsFullScreen());
    });
}

TEST_F(EditorTest, TheBarTellsTheViewAndFollowsIt) {
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        CEditorReBar& bar = editor.GetBar();
        // CB_SETCURSEL doesn't notify the parent. The message that a user's choice would cause is
        // therefore sent by hand.
        const auto choose = [](HWND combo, int item) {
            SetFocus(combo);
            SendMessage(combo, CB_SETCURSEL, WPARAM(item));
            SendMessage(GetParent(combo), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(combo), CBN_SELCHANGE), LPARAM(combo));
        };
        // Entry 6 of the zoom list is the factor 4. Entry 0 is fitting, which is chosen twice
        // because the view only has a toggle for it; the second choice mustn't switch it off.
        choose(bar.GetZoomCombo(), 6);
        EXPECT_EQ(editor.GetZoom(), 4);
        EXPECT_EQ(GetFocus(), HWND(editor)) << "the keys are for the picture";
        choose(bar.GetZoomCombo(), 0);
        choose(bar.GetZoomCombo(), 0);
        EXPECT_TRUE(editor.GetView()->IsFitToWindow()) << "also when it was before";
        editor.SetZoomValue(0.3F);
        EXPECT_EQ(bar.GetZoomCombo().GetCurSel(), -1);

        editor.SelectTool(SelectionTool);
        SendMessage(editor, WM_COMMAND, ids::SelectWholePicture);
        choose(GetDlgItem(GetParent(bar.GetCropWidth()), ids::CropShape), 1); // chooses a fixed ratio
        EXPECT_TRUE(IsWindowEnabled(bar.GetCropWidth()));
        // The click opens the list. End then goes to its last entry, 16, and Enter takes it,
        // although both keys mean something else for the picture.
        desktop.click(bar.GetZoomCombo(), {8, 8});
        desktop.press(VK_END);
        desktop.press(VK_RETURN);
        EXPECT_EQ(editor.GetZoom(), 16) << "an open list has the keys";
        SetFocus(bar.GetCropWidth());
        EXPECT_TRUE(editor.IsEditingText());
        // Tab applies the width and goes on to the height, and Enter applies that and returns to
        // the picture.
        SetWindowText(bar.GetCropWidth(), "2");
        desktop.press(VK_TAB);
        EXPECT_EQ(GetFocus(), HWND(bar.GetCropHeight()));
        desktop.press(VK_RETURN);
        EXPECT_EQ(GetFocus(), HWND(editor));

        editor.SelectTool(StraightenTool);
        SetFocus(bar.GetAutoCrop());
        SendMessage(bar.GetAutoCrop(), BM_CLICK);
        EXPECT_EQ(GetFocus(), HWND(editor)) << "Esc closes it again";
    });
}

// Goes through the shapes that the bar can give to a selection, in a picture of 80x60. The ratio
// is applied to what the user has selected himself and not to the result of the ratio before. So
// 1:1 after 15:10 becomes 60x60 and isn't limited to the 53 rows that were left.
TEST_F(EditorTest, ASelectionTakesTheRatioThatIsChosen) {
    picture("b.jpg");
    edit(picture("a.jpg"), [&](CEditorWnd& editor) { // 80 x 60
        CEditorReBar& bar = editor.GetBar();
        const auto view = [&]() -> CKpxEditorViewBmp& { return dynamic_cast<CKpxEditorViewBmp&>(*editor.GetView()); };
        const auto choose = [&](int shape) {
            const HWND combo = GetDlgItem(GetParent(bar.GetCropWidth()), ids::CropShape);
            SendMessage(combo, CB_SETCURSEL, WPARAM(shape));
            SendMessage(GetParent(combo), WM_COMMAND, MAKEWPARAM(ids::CropShape, CBN_SELCHANGE), LPARAM(combo));
        };
        // Moves the focus away without Tab or Enter, so the number is applied because the field
        // was left.
        const auto type = [&](HWND field, const char* number) {
            SetFocus(field);
            SetWindowText(field, number);
            SetFocus(editor);
        };
        // With Control held, the drawn rectangle isn't forced into the chosen ratio.
        const auto drawFreely = [&](const RECT& to) {
            const CImageGeometry geometry = view().GetGeometry();
            desktop.holdKey(VK_CONTROL);
            desktop.drag(view(), geometry.ImageToScreenPoint({to.left, to.top}),
                         geometry.ImageToScreenPoint({to.right, to.bottom}), 1, MK_CONTROL);
            desktop.releaseKey(VK_CONTROL);
        };
        constexpr int any = 0, ratio = 1, ratio4To3 = 3, ratio15To10 = 5;
        constexpr RECT whole{0, 0, 80, 60}, drawn{10, 10, 70, 20};
        const auto selectAll = [&] { SendMessage(editor, WM_COMMAND, ids::SelectWholePicture); };
        // 15:10 in 80x60 gives a height of 53, centred from row 3 to 56. 500:1 would be less than
        // a pixel high and still keeps one row. 4:3 in the drawn 60x10 gives a width of 13 around
        // the same centre, from 33 to 46. After the next picture is opened, the same 4:3 is chosen
        // again and has to be applied although the view knows it already.
        const struct {
            const char* what;
            std::function<void()> step;
            RECT selected;
        } steps[] = {
            {"all", selectAll, whole},
            {"15:10", [&] { choose(ratio15To10); }, {0, 3, 80, 56}},
            {"10:15", [&] { SendMessage(editor, WM_COMMAND, ids::SwapSides); }, {20, 0, 60, 60}},
            {"back", [&] { SendMessage(editor, WM_COMMAND, ids::SwapSides); }, {0, 3, 80, 56}},
            {"free", [&] { choose(any); }, {0, 3, 80, 56}},
            {"1:1", [&] { choose(ratio); }, {10, 0, 70, 60}},
            {"500:1", [&] { type(bar.GetCropWidth(), "500"); }, {0, 29, 80, 30}},
            {"500:1000", [&] { type(bar.GetCropHeight(), "1000"); }, {25, 0, 55, 60}},
            {"drawn with Ctrl", [&] { drawFreely(drawn); }, drawn},
            {"a field that is only left", [&] { type(bar.GetCropWidth(), "500"); }, drawn},
            {"another tool", [&] { editor.SelectTool(ZoomTool), editor.SelectTool(SelectionTool); }, drawn},
            {"4:3", [&] { choose(ratio4To3); }, {33, 10, 46, 20}},
            {"the next picture", [&] { editor.GoTo(PictureStep::Next), drawFreely(drawn); }, drawn},
            {"4:3 again", [&] { choose(ratio4To3); }, {33, 10, 46, 20}},
        };
        for (const auto& [what, step, selected] : steps) {
            step();
            // A missing selection is compared as a rectangle of zeros, which none of the steps
            // expects.
            const RECT now = view().GetSelection().value_or(RECT{});
            EXPECT_EQ(now, selected) << what << ": " << now.left << ", " << now.top << ", " << now.right << ", "
                                     << now.bottom;
        }
    });
}

// The view for animations offers neither changes nor tools nor printing, but stepping on has to
// work. The user's tool is remembered meanwhile and set again for the next ordinary picture.
TEST_F(EditorTest, ShowsAnimationsWithoutChangingThem) {
    const std::string first = disk.path + "/a.gif";
    ASSERT_TRUE(copyFile("photo_browser/viewer/fixtures/cells.gif", first));
    picture("b.jpg");
    edit(first, [&](CEditorWnd& editor) {
        for (const UINT id : {ids::EditorSave, ids::EditorRotateLeft, ids::ZoomTool, ids::ActualSize, ids::EditorPrint})
            EXPECT_FALSE(IsCommandEnabled(editor, id)) << id;
        EXPECT_TRUE(IsCommandEnabled(editor, ids::NextFile));
        desktop.pump();
        editor.GoTo(PictureStep::Next);
        EXPECT_EQ(name(editor), "b.jpg");
        EXPECT_EQ(editor.GetSelectedTool(), ZoomTool) << "the tool comes back";
        EXPECT_TRUE(IsCommandEnabled(editor, ids::EditorSave));
    });
}

// A scan may arrive at a moment when the editor can't take it. During a dialog, it waits and is
// shown afterwards. If the user doesn't want to give up an unsaved picture for it, it opens in
// another editor.
TEST_F(EditorTest, ScannedPicturesWaitForDialogs) {
    edit(picture("a.jpg"), [&](CEditorWnd& editor) {
        EXPECT_FALSE(IsCommandEnabled(editor, ids::ScanIntoEditor)) << "nobody has a scanner";
        const OwnedImage scan(KBLCreateImage(30, 20, 24));
        {
            const ModalScope dialog(editor);
            SendMessage(editor, MSG_IMAGE_SCANNED, 0, LPARAM(KBLGetGlobalBlock(scan.get())));
            desktop.advance(3000);
            EXPECT_EQ(name(editor), "a.jpg");
        }
        desktop.advance(2000);
        EXPECT_EQ(editor.GetPath(), "");
        EXPECT_TRUE(editor.GetView());

        // The first scan is in no file yet, so the second one raises a question. Cancel keeps the
        // first where it is.
        answer(IDCANCEL);
        SendMessage(editor, MSG_IMAGE_SCANNED, 0, LPARAM(KBLGetGlobalBlock(scan.get())));
        const auto* other = dynamic_cast<CEditorWnd*>(editor.GetAppContext().GetLastEditor());
        ASSERT_TRUE(other && other != &editor) << "the user wants to go on with the first one";
        EXPECT_TRUE(other->GetView());
        answer(IDNO);
        SendMessage(GetParent(*other), WM_CLOSE);
    });
}

// The browser moves files while the editor shows them, and the editor has to save to where its
// picture is now. The old name is given to another picture on purpose: a save by the old path
// would destroy it.
TEST_F(EditorTest, FollowsItsFileToOtherNamesAndFolders) {
    const std::string old = picture("a.png", red, pngFormat), other = picture("c.png", green, pngFormat),
                      renamed = disk.path + "/b.png", folder = disk.path + "/best", moved = folder + "/b.png";
    outputOf("convert " + old + " -define png:bit-depth=16 -depth 16 " + old);
    ASSERT_TRUE(createFolder(folder));
    edit(old, [&](CEditorWnd& editor) {
        const auto bring = [&](const std::string& from, const std::string& to) { // as the browser does
            ASSERT_TRUE(moveFile(from, to));
            FollowMovedFiles(editor.GetAppContext(), editor, {{from, to}});
        };
        turn(editor);
        bring(old, renamed);
        bring(other, old);
        EXPECT_EQ(editor.GetTitle(), "b.png");
        // The file moves again while the question about finer colours is open. Saving to the path
        // from before the question would create a second file, so this save has to fail, and the
        // next one goes to the new folder.
        desktop.later([&] { bring(renamed, moved); });
        answer(IDYES); // to the loss of finer colours
        EXPECT_FALSE(editor.Save()) << "it was moved while the question was open";
        EXPECT_FALSE(fileExists(renamed));
        answer(IDYES);
        EXPECT_TRUE(editor.Save());
        EXPECT_EQ(questions, 2) << "no other program has written it";
        // The moved file has the turned 60x80, while the green picture under the old name still
        // has its 80x60.
        EXPECT_EQ(outputOf("identify -format '%wx%h ' " + moved + " " + old), "60x80 80x60 ");
        // Moving to the trash is a move, too, but the editor doesn't follow it there. A later save
        // would otherwise end up in the trash.
        EXPECT_TRUE(DoFileOperation(editor.GetAppContext(), nullptr, {}, {moved}, FileAction::Trash));
        EXPECT_EQ(editor.GetPath(), moved) << "not into the trash";
    });
}

// Deleting a changed picture needs a single Enter, with no question about the changes, and the
// neighbour appears. When the last picture is deleted, too, the editor is left empty but still has
// to take the keys on a click.
TEST_F(EditorTest, DeletesThePictureAndShowsItsNeighbour) {
    const std::string first = picture("a.jpg"), second = picture("b.jpg", green);
    edit(second, [&](CEditorWnd& editor) {
        turn(editor);
        desktop.later([&] { desktop.press(VK_RETURN); });
        SendMessage(editor, WM_COMMAND, ids::DeleteFile);
        EXPECT_FALSE(fileExists(second));
        EXPECT_EQ(name(editor), "a.jpg");
        editor.SelectTool(StraightenTool);
        // The line is drawn 10 pixels inside the edges of the displayed picture and falls by a few
        // pixels, so that there is a step to apply when Delete is sent.
        const RECT place = dynamic_cast<CKpxEditorViewBmp&>(*editor.GetView()).GetGeometry().display;
        desktop.drag(*editor.GetView(), {place.left + 10, place.top + 10}, {place.right - 10, place.top + 20});
        ASSERT_TRUE(editor.GetView()->GetOpenStep());
        desktop.later([&] { desktop.press(VK_RETURN); });
        SendMessage(editor, WM_COMMAND, ids::DeleteFile);
        EXPECT_EQ(editor.GetView(), nullptr) << "nobody asks whether to apply its lines";
        EXPECT_EQ(GetWindowText(GetParent(editor)), "Editor");
        SetFocus(GetMainFrame()->GetContext().GetActiveBrowser()->PaneWindow());
        // Without a view, the click reaches the editor's own window, which then takes the focus.
        desktop.click(editor, {200, 100});
        EXPECT_TRUE(editor.HasKeys()) << "Delete would go to the browser";
    });
}

// The editor steps through an album, where one might expect that deleting removes just the link.
// It deletes the photograph, so Enter mustn't be enough; only the explicit OK does it. The box
// that is closed by the key isn't counted, which leaves one question.
TEST_F(EditorTest, EnterDeletesNoPhotographThatAnAlbumLinksTo) {
    const std::vector<std::string> files{picture("a.jpg")};
    edit(files[0], [&](CEditorWnd& editor) {
        const KpxContext core = GetApplicationState().cache;
        std::string album;
        ASSERT_TRUE(KpxUtilCreateNewFolder(core, disk.path.c_str(), &album, "album", KpxAlbum));
        album = path::join(disk.path, album);
        ASSERT_TRUE(KpxUtilCreateMultipleLinks(core, album.c_str(), &files));
        stepThrough(editor, album, KpxSortName);
        desktop.later([&] { desktop.press(VK_RETURN); });
        SendMessage(editor, WM_COMMAND, ids::DeleteFile);
        EXPECT_TRUE(fileExists(files[0]));
        answer(IDOK);
        SendMessage(editor, WM_COMMAND, ids::DeleteFile);
        EXPECT_FALSE(fileExists(files[0]));
        EXPECT_EQ(questions, 1);
        EXPECT_THAT(asked, testing::StartsWith("This deletes the photograph itself"));
    });
}

TEST_F(EditorTest, EnterDeletesNoPagesThatArentShown) {
    const std::string scan = disk.path + "/scan.tif", photograph = disk.path + "/photograph.tif";
    // The second file has two pages as well, but SubfileType 1 marks its second page as a reduced
    // copy of another picture. Nothing is lost unseen with that one, so Enter may delete it, while
    // the scan with two real pages has to stay.
    ASSERT_EQ(outputOf("convert -size 80x60 xc:red xc:blue " + scan + " 2>&1 && convert -depth 8 -size 80x60 xc:red " +
                       "-size 40x30 xc:red " + photograph + " 2>&1 && exiftool -q -overwrite_original " +
                       "-IFD1:SubfileType#=1 " + photograph + " 2>&1"),
              "");
    for (const auto& [file, isKept] : {std::pair(scan, true), {photograph, false}}) // its second page is a small copy
        edit(file, [&](CEditorWnd& editor) {
            desktop.later([&] { desktop.press(VK_RETURN); });
            SendMessage(editor, WM_COMMAND, ids::DeleteFile);
            EXPECT_EQ(fileExists(file), isKept) << file;
        });
}

// When the session ends, there is no time for questions. The changed picture is written to a place
// for unsaved work, and the next start tells the user about it. A name that another program has
// already reserved there mustn't be used.
TEST_F(EditorTest, KeepsChangesWhenTheDesktopEnds) {
    const std::string other = PathForUnsaved("lake", ".tif"); // another program is about to write this file
    edit(picture("lake.jpg"), [&](CEditorWnd& editor) {
        turn(editor);
        SendMessage(GetMainFrame()->FrameWindow(), WM_ENDSESSION, true);
    });
    std::string told;
    // Reserves the first name, so that the editor has to move on to the one with " (1)".
    NoteUnsaved(other, true);
    // As after the home folder was copied for another user.
    SettingsWriteString("Unsaved", path::fileName(other), "/home/anna/" + path::fileName(other));
    Program::answer(told);
    const std::string copy = path::withExtension(other, "") + " (1).tif";
    // The rescued copy can be opened like other files, but saving it asks for a new name and
    // suggests the folder for pictures.
    edit(copy, [&](CEditorWnd& editor) {
        answer(IDCANCEL); // closes the dialog for a new name
        EXPECT_FALSE(editor.Save());
        EXPECT_THAT(asked, testing::HasSubstr(pictures.path)) << "nobody finds it where it was kept";
    });
    EXPECT_THAT(told, testing::HasSubstr(other));
    EXPECT_THAT(told, testing::HasSubstr(copy));
    // The original is 80 wide, so a width of 60 shows that the turn was saved, and not just a copy
    // of the file.
    const OwnedImage image(KBLLoadImage(nullptr, copy.c_str(), nullptr));
    EXPECT_EQ(KBLWidth(image.get()), 60) << "it was turned: " << copy;
    for (const std::string& file : {other, copy})
        (void)deleteFile(file);
}
} // namespace
