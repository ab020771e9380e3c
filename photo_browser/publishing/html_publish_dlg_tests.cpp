/*
 * Plays the wizard from the first step to the last with simulated clicks and keys, using a small
 * template whose script writes the title and the names of the pictures into the first page. Each
 * test gives run() a queue of steps, and these check controls, messages and files while the dialog
 * is open. The fixture makes three pictures, a template, a target folder and a separate folder for
 * temporary galleries, so that a test can count what is left there. Settings and the template's
 * stored options outlive a single run, and tests with several runs depend on that.
 */
#include "photo_browser/publishing/html_publish_dlg.h"

#include <fstream>

#include "KPX5Res_gallery_wizard_ids.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/metadata/test_commands.h"
#include "photo_browser/base/file_helpers.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/publishing/test_wizard.h"
#include "photo_browser/widgets/test_widgets.h"
#include "platform/base/file.h"
#include "platform/base/places.h"
#include "platform/classes/basic_controls.h"
#include "platform/shell/associations.h"
#include "platform/windows/test_window.h"

using namespace KPX5Res_ids;

namespace {
// Writes a page with the names of the pictures. Fails if the title is "bad".
constexpr const char* script = "function GenerateAlbum(home, output) {\n"
                               "  if (cTitle == 'bad') return '';\n"
                               "  var names = [];\n"
                               "  for (var i = 0; i < lSelectedFiles.GetCount(); ++i)\n"
                               "    names.push(GetFileName(lSelectedFiles.GetAt(i)));\n"
                               "  CreateDir(output + 'parts');\n"
                               "  SaveString(output + 'parts\\\\more.txt', 'more', 0);\n"
                               "  SaveString(output + 'index.html', cTitle + ':' + names.join(), 0);\n"
                               "  return output + 'index.html';\n"
                               "}\ntrue;";

struct Wizard : testing::Test, WizardSteps {
    WidgetGround ground{1200, 780};
    const TestFolder disk;
    const std::string templates = disk.path + "/templates", target = disk.path + "/target",
                      opened = disk.path + "/opened";
    std::vector<std::string> files;
    RunningCore core;

    // TMPDIR must be set before a wizard runs, since its galleries are counted in that folder. The
    // template asks for one picture in the preview, so a preview shows only "a" while the gallery
    // shows "a,b,c".
    void SetUp() override {
        ASSERT_TRUE(CreatePath(ownTemp));
        setenv("TMPDIR", ownTemp.c_str(), 1);
        const std::string package = templates + "/Plain.kht";
        ASSERT_TRUE(CreatePath(package) && CreatePath(target));
        SaveTextFile(package + "/main.js", script);
        SaveTextFile(package + "/details.ini", "[general]\nname=Plain\n[preview]\nimages=1\n");
        SaveTextFile(package + "/controls.xml",
                     "<PAGES><PAGE><LINE cVarName='cTitle' cVarDefault='Title'/></PAGE></PAGES>");
        for (const char* name : {"a.png", "b.png", "c.png"})
            savePicture(files.emplace_back(disk.path + "/" + name), RGB(1, 2, 3), 30, 20);
        SettingsWriteString(CHtmlPublishDlg::section, "cLastPath", target);
        // Makes the wizard start with the pictures, whatever an earlier run has stored. Most of
        // the queues count their clicks on "next" from there.
        SettingsWriteDword(CHtmlPublishDlg::section, "bSkipImageSelectPage", 0);
    }

    // Later tests must not look for temporary files in a folder that belonged to this one.
    void TearDown() override { unsetenv("TMPDIR"); }

    // Selects the whole text of the field that has the focus, so that the typed title replaces it
    // instead of being added.
    static Step types(const std::string& title) {
        return [title] {
            SendMessage(GetFocus(), EM_SETSEL, 0, -1);
            memoryHost().type(title);
        };
    }
    // Each run makes a new wizard, so what a second one still knows must come from the settings or
    // from the template's stored options.
    int run(std::deque<Step> script) {
        CHtmlPublishDlg wizard(ground, files, nullptr, templates);
        wizard.leftOut = {"film.avi"};
        return play(std::move(script), [&] { return wizard.DoModal(); });
    }
    // Keeps galleries of tests that run at the same time apart.
    const std::string ownTemp = disk.path + "/temp";
    // The pattern matches the prefix that CGalleryFolder::Renew() gives to its folders. A folder
    // that can't be listed counts as empty.
    size_t galleries() const { return listFolder(ownTemp, "KPL*").valueOr({}).size(); }
    std::string saved() const { return readTextFile(target + "/index.html").valueOr("nothing"); }
};

TEST_F(Wizard, SavesTheWholeGalleryAndNothingElse) {
    // A file that was in the target folder before; saving a gallery there must leave it alone.
    const std::string letter = target + "/letter.txt";
    SaveTextFile(letter, "mine");
    const auto next = clicks(WizardNext), save = clicks(SaveGallery), back = clicks(WizardBack);
    const Step agree = [] { memoryHost().press(VK_RETURN); }, refuse = [] { memoryHost().press(VK_ESCAPE); };
    const TestWindow pane("pane", {0, 0, 50, 50});
    // Goes through pictures, template and options to the last step. The title "bad" makes the
    // script return an empty page name, so the first attempt to save fails and must leave neither
    // a copy nor a temporary folder. With "Good" the same way succeeds.
    const int result = run({
        [] {
            EXPECT_EQ(GetWindowText(control(MarkedImages)), "3 of 3 pictures marked");
            TestWindow::take();
        },
        clicks(MarkNoImages),
        [] { EXPECT_FALSE(IsWindowEnabled(control(WizardNext))); },
        clicks(MarkAllImages),
        clicks(SkipImagePage),
        next,
        next,
        types("bad"),
        back,
        [this] { EXPECT_NE(LoadTextFile(templates + "/Plain.ini").find("\"bad\""), std::string::npos); },
        next,
        next,
        save,
        [] { EXPECT_EQ(GetWindowText(GetFocus()), "target") << "the next gallery belongs beside it"; },
        agree, // chooses the folder
        [this] {
            EXPECT_NE(message().find("didn't name the first page"), std::string::npos) << message();
            EXPECT_EQ(saved(), "nothing");
            EXPECT_EQ(galleries(), 0u) << "what it took is free again";
        },
        agree,
        back,
        types("Good"),
        next,
        next, // asks, since no gallery was made
        [] { EXPECT_NE(message().find("will be lost"), std::string::npos) << message(); },
        refuse,
        save,
        agree,
        [this] {
            EXPECT_EQ(saved(), "Good:a,b,c");
            EXPECT_EQ(GetWindowText(control(AboutSaving)), "Copied to target.");
            EXPECT_EQ(TestWindow::taken(), "") << "a pane got the keys for a moment, which some desktops leave there";
        },
        save,
        agree, // chooses the same folder, which has these files now
        [this] {
            EXPECT_NE(message().find("Replace them?"), std::string::npos) << message();
            // Written while the question is open: if the wizard copied in spite of "No", the file
            // would hold "Good:a,b,c" again.
            SaveTextFile(target + "/index.html", "kept");
        },
        agree, // to "No", the default
        [this] { EXPECT_EQ(saved(), "kept"); },
        back,
        next,
        [] { EXPECT_EQ(GetWindowText(control(AboutSaving)), "Copies it to a folder of yours."); },
        next, // closes the wizard
    });
    EXPECT_EQ(result, IDOK);
    // The script wrote this file with a backslash in its path, so it's found here only if that
    // became a real subfolder and the copy included it.
    EXPECT_EQ(readTextFile(target + "/parts/more.txt").valueOr(""), "more");
    EXPECT_EQ(readTextFile(letter).valueOr(""), "mine");
    // The gallery was never opened in a web browser, so its folder went away with the wizard.
    EXPECT_EQ(galleries(), 0u);

    // The next time, the wizard starts with the templates and shows the last title instead of the one proposed by the
    // template.
    const auto namesLeftOut = [] {
        return GetWindowText(control(StepDescription)).find("film.avi") != std::string::npos;
    };
    run({[=] { EXPECT_TRUE(control(GalleryTemplates) && namesLeftOut()); }, next,
         [=] {
             EXPECT_FALSE(namesLeftOut());
             EXPECT_EQ(GetWindowText(GetFocus()), "Good");
             // If the field didn't select its text when it got the focus, this would give
             // "GoodGood".
             memoryHost().type("Good"); // replaces the selected text
             EXPECT_EQ(GetWindowText(GetFocus()), "Good");
         },
         clicks(TemplateDefaults), refuse});
    // The defaults of the template were chosen and the wizard then left with Escape, which must
    // not overwrite the stored title.
    EXPECT_NE(LoadTextFile(templates + "/Plain.ini").find("\"Good\""), std::string::npos);
}

TEST_F(Wizard, EnterAloneMakesAFolderForTheGallery) {
    const std::string before = homeFolder();
    const auto next = clicks(WizardNext);
    // In the first case the last path is the home folder itself, so the gallery needs a new folder
    // with a general name. In the second the last path no longer exists, and only its name is used
    // again, within the home folder.
    for (const auto& [last, made] : {std::pair{"", "Web gallery"}, {"/gone/Summer", "Summer"}}) {
        // The length of the last path tells the cases apart: "home0" and "home12". So the second
        // run can't find files of the first.
        const std::string home = disk.path + "/home" + std::to_string(strlen(last));
        ASSERT_TRUE(CreatePath(home));
        setenv("HOME", home.c_str(), 1);
        SettingsWriteString(CHtmlPublishDlg::section, "cLastPath", home + last);
        run({next, next, next, clicks(SaveGallery), [] { memoryHost().press(VK_RETURN); }, next});
        EXPECT_EQ(readTextFile(home + "/" + made + "/index.html").valueOr("nothing"), "Title:a,b,c");
        EXPECT_FALSE(fileExists(home + "/index.html")) << "among the user's folders";
    }
    setenv("HOME", before.c_str(), 1);
}

TEST_F(Wizard, TellsThatTwoGalleriesAreMixed) {
    SaveTextFile(target + "/index.html", "old");
    // The gallery needs a folder of this name, so the copy fails here although index.html gets
    // replaced. That leaves old and new files side by side, which the message must tell.
    SaveTextFile(target + "/parts", "in the way of a folder");
    const auto next = clicks(WizardNext), save = clicks(SaveGallery);
    const Step agree = [] { memoryHost().press(VK_RETURN); }, replace = [] { memoryHost().press('Y', MK_ALT); };
    run({next, next, next, save, agree, replace, // chooses the folder and lets files be replaced
         [this] {
             EXPECT_NE(message().find("parts of both"), std::string::npos) << message();
             EXPECT_EQ(saved(), "Title:a,b,c");
             // Clears the way while the message is still open. The next attempt asks again about
             // index.html and then succeeds.
             std::filesystem::remove(target + "/parts");
         },
         agree, save, agree, replace, [] { EXPECT_EQ(GetWindowText(control(AboutSaving)), "Copied to target."); },
         next});
}

TEST_F(Wizard, APreviewIsNeverTheGallery) {
    const std::string browser = disk.path + "/browser";
    // Stands for the web browser and copies the page it's given. Writing under another name and
    // renaming it at the end means that a waiting test can't read half a file.
    std::ofstream(browser) << "#!/bin/sh\ncat \"$1\" > " + opened + ".new; mv " + opened + ".new " + opened;
    std::filesystem::permissions(browser, std::filesystem::perms(0700));
    // This name matches two types of files, so the type can't be used to find the program that opens it.
    ASSERT_TRUE(
        SaveTextFile(configFolder() + "/mimeapps.list", "[Default Applications]\ntext/html=test-browser.desktop\n"));
    ASSERT_TRUE(registerProgram({"test-browser", "Browser", browser, {".txt"}}));
    const auto next = clicks(WizardNext);
    // Removes the copy after the comparison, so that the next call waits for a new page instead of
    // finding the old one.
    const auto shows = [this](const std::string& expected) -> Step {
        return [this, expected] {
            EXPECT_TRUE(pumpUntil([&] { return fileExists(opened); }));
            EXPECT_EQ(readTextFile(opened).valueOr(""), expected);
            std::filesystem::remove(opened);
        };
    };
    run({next,
         next,
         clicks(PreviewGallery),
         shows("Title:a"),
         next,
         clicks(OpenGallery),
         shows("Title:a,b,c"),
         [this] { // a picture is corrected
             // Marks the finished gallery from outside; the preview has only "a" and doesn't
             // match. If the wizard opened the same gallery again after the picture changed, the
             // page would read "Title:former", so the expected "Title:a,b,c" proves that a new one
             // was made.
             EXPECT_EQ(outputOf("sed -i s/a,b,c/former/ " + ownTemp + "/KPL*/index.html"), "");
             savePicture(files[1], RGB(1, 2, 3), 20, 20);
         },
         clicks(OpenGallery),
         shows("Title:a,b,c"),
         clicks(WizardBack),
         clicks(PreviewGallery),
         shows("Title:a"),
         next,
         clicks(OpenGallery),
         shows("Title:a,b,c"),
         next, // asks, since looking at the gallery doesn't keep it
         [] { EXPECT_NE(message().find("will be lost"), std::string::npos) << message(); },
         [] { memoryHost().press(VK_ESCAPE); },
         clicks(SaveGallery),
         [] { memoryHost().press(VK_RETURN); },
         [this] { EXPECT_EQ(saved(), "Title:a,b,c"); },
         [] { memoryHost().press(VK_ESCAPE); }});
    // One preview and one album: making either anew deletes its predecessor, and the last of each
    // was shown, so both stay until the program ends.
    EXPECT_EQ(galleries(), 2u) << "people still look at them";
}
} // namespace
