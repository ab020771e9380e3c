/*
 * Checks the filters from the inside out: text queries and wildcards on plain strings, then whole
 * filters on a real folder. The wildcard test takes Python's answers as its reference. The folder
 * test prepares files that differ in kind, size and date, then applies one filter after another to
 * the same open folder and compares the names that remain.
 */
#include "browser_core/folders/test_host.h"

#include "browser_core/folders/item_filter.h"
#include "browser_core/folders/text_query.h"
#include "browser_core/folders/wildcard.h"
#include "browser_core/formats.h"
#include "imaging/metadata/exif_files.h"
#include "platform/base/file.h"
#include "platform/base/random.h"

namespace {
using testing::ElementsAre;

TEST(TextQuery, GoesThroughItsWordsFromLeftToRight) {
    // "a or b and c" fails for "b": there is no a, b is found, and then c is missing.
    struct {
        const char *query, *passes, *fails;
        // Set for "cat" alone, which must not be found inside "concatenate".
        bool wholeWords = false;
    } cases[] = {
        {"sunset and not beach", "Sunset at home", "sunset beach"},
        {"\"red car\"", "a red car.", "car red"},
        {"sun*set", "sunny set", "sun"},
        {"sun*set", "sunset!", "moonset"},
        {"s?n", "a sun", "sn"},
        {"cat", "a cat.", "concatenate", true},
        {"a or b and c", "a", "b"}, // true as soon as there is an a
        {"not a", "b", "a"},
        {"žluťoučký", "ŽLUŤOUČKÝ kůň", "kůň"},
        {"izmir caf\u00e9", "Cafe\u0301 in \u0130zmir", "Cafe in \u0130zmir"}, // the accent is written apart
    };
    for (const auto& [query, passes, fails, wholeWords] : cases) {
        EXPECT_TRUE(TextQuery(query).matches(passes, {.wholeWords = wholeWords})) << query << ": " << passes;
        EXPECT_FALSE(TextQuery(query).matches(fails, {.wholeWords = wholeWords})) << query << ": " << fails;
    }
    // A question mark alone leaves nothing to look for, unlike the one in "s?n", which needs a
    // letter in its place.
    EXPECT_TRUE(TextQuery("?").empty());
    EXPECT_FALSE(TextQuery("Sun").matches("sun", {.caseSensitive = true}));
}

// All 4000 comparisons go into one script, so that Python starts only once. Both sides write one
// line with 1 or 0 for each pair.
TEST(Wildcards, AgreeWithPython) {
    // The fixed seed lets a failure be repeated.
    Random random(11);
    const auto make = [&](std::string_view letters) {
        std::string text;
        // The loop includes 0, so a remainder of 0 gives one letter and 7 gives eight.
        for (int i = random.next() % 8; i >= 0; --i)
            text += letters[size_t(random.next()) % letters.size()];
        return text;
    };
    std::string script = "import fnmatch\n";
    std::string own;
    for (int i = 0; i < 4000; ++i) {
        // Complete sets, since random letters would seldom form one. In "[]a]" the first closing
        // bracket is a member of the set, which is why names can contain it.
        const char* const sets[] = {"", "[ab]", "[!b]", "[a-c]*", "[!a-b]?", "[]a]"};
        const std::string pattern = make("ab*?c") + sets[random.next() % 6] + make("*ab?"), name = make("abcd]");
        // The letters include no quotes or backslashes, so they need no escaping in Python. They
        // are all lower case, since fnmatchcase() minds the case and matchesWildcard() doesn't.
        script += "print(int(fnmatch.fnmatchcase('" + name + "', '" + pattern + "')))\n";
        own += matchesWildcard(pattern, name) ? "1\n" : "0\n";
    }
    TestFolder folder;
    // The temporary stream is closed at the end of this statement, so the script is complete on
    // disk before Python reads it.
    std::ofstream(folder.path + "/test.py") << script;
    EXPECT_EQ(own, readByOthers("python3 " + folder.path + "/test.py"));
    EXPECT_TRUE(matchesWildcard("img[0-9]*.JPG", "img7 holiday.jpg"));
    // Differs from Python, which would require a dot here. The random letters contain none, so the
    // comparison above isn't affected.
    EXPECT_TRUE(matchesWildcard("*.*", "no ending"));
    EXPECT_TRUE(matchesWildcard("caf\u00e9.*", "Cafe\u0301.jpg"));
    // Must not take exponential time.
    EXPECT_FALSE(matchesWildcard(std::string(300, '*') + "b", std::string(3000, 'a')));
}

TEST_F(FolderHost, ShowsWhatPassesItsFilter) {
    // POSIX counts offsets westwards, so this zone is 14 hours ahead of UTC. The picture's 07:08
    // on 6 May would be 17:08 on 5 May in UTC, outside the range that one case asks for.
    setenv("TZ", "Far-14", 1); // a time zone in which local and UTC dates differ
    tzset();
    std::filesystem::create_directory(place + "/folder");
    savePicture(place + "/picture.jpg", RGB(1, 2, 3));
    // Exactly the limit of a case below, which so checks that a size equal to the limit passes.
    write("film.MOV", std::string(5000, 'x'));
    write("text.txt");
    write("animation.flc");
    // Early in 1970, so that only this file passes the limits before 1999. It also passes the one
    // for the date taken, although it is no picture: its written date stands in.
    ASSERT_TRUE(setFileTimes(place + "/text.txt", fromUnixTime(1000)));
    CImageExifData exif;
    exif.SetImageTag(ExifTagEntry::text(270, "Sunset at home"));
    exif.SetExifTag(ExifTagEntry::text(36867, "1999:05:06 07:08:09"));
    ASSERT_TRUE(KxlExifJPGUpdateData((place + "/picture.jpg").c_str(), &exif, 0, 0));
    KpxExtFilter* extensions = KpxFormatAddExtension(KpxFormatCreateExtFilter(), "JPG");
    const FILETIME year1999 = *SystemTimeToFileTime({.wYear = 1999, .wMonth = 1, .wDay = 1});
    const FILETIME sixthOfMay = *SystemTimeToFileTime({.wYear = 1999, .wMonth = 5, .wDay = 6});
    const FILETIME seventhOfMay = *SystemTimeToFileTime({.wYear = 1999, .wMonth = 5, .wDay = 7});
    // "T*" has to fit the whole name and so leaves out picture.jpg, while "XT" without a wildcard
    // is found inside text.txt. Folders pass a filter by extension, but not one by name.
    struct {
        KpxAdvFilter filter;
        std::vector<std::string> shown;
    } cases[] = {
        {{.classMask = KpxBitmapFiles}, {"picture.jpg"}},
        {{.classMask = KpxFolders | KpxFlicFiles}, {"folder", "animation.flc"}},
        {{.classMask = KpxOtherFiles}, {"film.MOV", "text.txt"}},
        {{.extensions = extensions}, {"folder", "picture.jpg"}},
        {{.namePattern = "T*"}, {"text.txt"}},
        {{.namePattern = "XT"}, {"text.txt"}},
        {{.sizeCondition = 1, .sizeLimit = 5000}, {"film.MOV"}},
        {{.sizeCondition = 2, .sizeLimit = 4, .classMask = KpxOtherFiles}, {"text.txt"}},
        {{.dateKind = KpxDateWritten, .hasTo = 1, .to = year1999}, {"text.txt"}},
        {{.dateKind = KpxDatePictureTaken, .hasFrom = 1, .hasTo = 1, .from = sixthOfMay, .to = seventhOfMay},
         {"picture.jpg"}},
        {{.dateKind = KpxDatePictureTaken, .hasTo = 1, .to = year1999}, {"text.txt"}},
        {{.description = "sunset and not beach"}, {"picture.jpg"}},
        {{.description = "beach"}, {}},
    };
    open();
    for (size_t i = 0; i < std::size(cases); ++i) {
        EXPECT_TRUE(KpxFolderSetAdvFilter(folder, &cases[i].filter));
        KpxFolderRescan(folder);
        EXPECT_EQ(names(), cases[i].shown) << i;
    }
    KpxFolderSetAdvFilter(folder, nullptr);
    // Without a direct rescan, the removed filter takes effect through KpxCheckForEvents().
    // Earlier notifications are dropped first, so that the wait can't end on one of them.
    told.clear();
    KpxCheckForEvents(0);
    toldUntil("205");
    EXPECT_EQ(names().size(), 5u);
    // Only now, since one of the filters above points to it.
    KpxFormatDeleteExtFilter(extensions);
    EXPECT_TRUE(ItemFilter({.namePattern = "f\u00e9"}).passesName("Cafe\u0301.jpg")) << "the accent is written apart";
}
} // namespace
