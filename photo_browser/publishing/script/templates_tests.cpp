/*
 * Makes a gallery with each template folder in resources/galleries and examines the page that
 * comes out: its title, the titles of the pictures and the files behind its links. The host, the
 * folders and the recorded questions come from the fixture, and one host is set up anew for each
 * template.
 */
#include <regex>

#include "imaging/metadata/test_commands.h"
#include "photo_browser/publishing/script/test_scripts.h"
#include "platform/base/file.h"
#include "platform/base/path.h"

using Templates = ScriptTest;

// Tests the templates that come with the program.
TEST_F(Templates, MakePagesWhoseLinksLeadToFiles) {
    std::vector<std::string> pictures;
    // A folder that can't be listed counts as empty, which the check of the number below then
    // reports.
    for (const FileInfo& file : listFolder("resources/pictures", "*.jpg").valueOr({}))
        pictures.push_back(path::normalized("resources/pictures/" + file.name));
    ASSERT_GT(pictures.size(), 3u);
    // The only dot is in the folder's name, so a search for the ending in the whole path would cut
    // at the wrong place.
    const std::string withoutEnding = folder.path + "/a.b/scan";
    ASSERT_TRUE(CreatePath(folder.path + "/a.b/"));
    ASSERT_TRUE(copyFile(pictures[0], withoutEnding));
    pictures.push_back(withoutEnding);
    for (const std::string title : {"OLYMPUS DIGITAL CAMERA         ", "My old DIGITAL CAMERA"}) {
        // The names become OL.jpg and My.jpg, so neither title can get into the page through a
        // file name.
        pictures.push_back(folder.path + "/" + title.substr(0, 2) + ".jpg");
        ASSERT_TRUE(copyFile(pictures[0], pictures.back()));
        outputOf("exiftool -q -overwrite_original '-ImageDescription=" + title + "' " + pictures.back());
    }
    // In JavaScript's replace(), $& inserts the text that was found. The title has to survive
    // that, and its markers must stay as they are.
    const std::string options = "var cTitle = \"$PICTURES$ $PAGES$ $&\", bOriginals = true;";
    int templates = 0;
    for (const FileInfo& entry : listFolder("resources/galleries").valueOr({})) {
        if (!entry.isFolder()) continue;
        SCOPED_TRACE(entry.name);
        ++templates;
        // Each template writes to its own folder, so a link can't be satisfied by a file of
        // another one.
        const std::string own = output + entry.name + "/", unpacked = home + entry.name;
        ASSERT_TRUE(CopyFolderTree("resources/galleries/" + entry.name, unpacked));
        ASSERT_TRUE(CreatePath(own));
        ASSERT_TRUE(host.Setup(unpacked)) << host.GetError().text;
        const std::string page = host.CallGenerateAlbum(pictures, options, own), text = LoadTextFile(page);
        ASSERT_FALSE(page.empty()) << host.GetError().text;
        EXPECT_NE(text.find("<h1>$PICTURES$ $PAGES$ $&amp;</h1>"), text.npos) << "no place for pictures";
        EXPECT_EQ(text.find("data-original=\"\""), text.npos) << "a picture without its original";
        EXPECT_NE(text.find("My old DIGITAL CAMERA"), text.npos);
        EXPECT_EQ(text.find("OLYMPUS"), text.npos) << "the camera's name is no title";
        size_t links = 0;
        // The first group is the path without a number behind it: src="a.jpg?12" gives a.jpg.
        // Links that begin with # or ? are passed over.
        const std::regex link("(?:href|src|data-original)=\"([^\"#?][^\"?]*)(\\?\\d+)?\""),
            kept("/[^\"/ ]*\\.jpg(?!\\?\\d)");
        for (std::sregex_iterator found(text.begin(), text.end(), link), end; found != end; ++found, ++links)
            EXPECT_TRUE(fileExists(path::join(own, (*found)[1].str()))) << (*found)[1];
        EXPECT_GE(links, pictures.size());
        EXPECT_FALSE(std::regex_search(text, kept)) << "visitors would see a former gallery's picture";
    }
    // Without this, the test would pass if no template was found.
    EXPECT_GE(templates, 1);
    EXPECT_TRUE(questions.empty());
}
