/*
 * Tests the export framework from a whole run down to single settings. The runs use small drivers
 * and sessions that fail or cancel on purpose, and compare both the returned code and what is then
 * in the file. The other tests cover an output without threads, the parsing of profiles, the way
 * of settings through a profile and back, and the bytes of a TIFF preview.
 */
#include "graphic_filters/framework/export_run.h"

#include <gtest/gtest.h>

#include "graphic_filters/framework/export_settings.h"
#include "graphic_filters/framework/tiff_preview.h"
#include "platform/base/bytes.h"
#include "platform/base/test_folder.h"
#include "platform/base/test_threads.h"

namespace {
// Writes "0000 " when opened, one x for each operation, and replaces the zeros by "1234" when
// closed. So the content shows whether close() was reached and how many operations arrived: three
// of them give "1234 xxx".
struct WritingDriver : DeviceDriver {
    OutputFile* output = nullptr;
    // The count is at least 1 when it is compared, so -1 lets no operation fail.
    int failsAt = -1; // the number of the operation
    int count = 0;
    int open(const OpenRecord& record) override {
        output = &record.output;
        return output->write("0000 ");
    }
    int perform(const Operation&) override { return ++count == failsAt ? int(driverMemory) : output->write("x"); }
    int close() override { return output->overwrite(0, "1234"); }
};

// Cancels by progress() alone; message() returns true so that it can't be the cause.
struct Stopping : HostSession {
    bool progress(int) override { return false; }
    bool message(Severity, int, const std::string&) override { return true; }
};
} // namespace

TEST(ExportRun, replacesTheFileOnlyWhenAllWentWell) {
    const TestFolder folder;
    const std::string path = folder.path + "/page.txt";
    // The old content shows later whether a failed run has touched the file.
    ASSERT_TRUE(replaceFile(path, "old"));
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    LineTo(dc, 100, 100);
    std::vector<GraphicPage> pages;
    pages.push_back({CloseEnhMetaFile(dc), {0, 0, 100, 100}, 96, {}});
    const Profile profile;

    WritingDriver failing;
    // The eighth operation fails, when the header and seven x are written already; the old file
    // must survive that.
    failing.failsAt = 8;
    EXPECT_EQ(exportPages({.fileName = path}, pages, failing, profile), driverMemory);
    EXPECT_EQ(readTextFile(path).valueOr(""), "old");

    Stopping session;
    WritingDriver stopped;
    EXPECT_EQ(exportPages({.fileName = path, .session = &session}, pages, stopped, profile), cancelledByUser);
    EXPECT_EQ(readTextFile(path).valueOr(""), "old");

    WritingDriver whole;
    EXPECT_EQ(exportPages({.fileName = path}, pages, whole, profile), 0);
    EXPECT_EQ(readTextFile(path).valueOr(""), "1234 " + std::string(size_t(whole.count), 'x'));

    // The same pages give the same number of operations, so the bytes in memory must equal the
    // file of the run before.
    std::vector<uint8_t> inMemory;
    WritingDriver nameless;
    EXPECT_EQ(exportPages({.written = &inMemory}, pages, nameless, profile), 0);
    EXPECT_EQ(asText(inMemory), readTextFile(path).valueOr(""));
    // With neither a name nor a vector there is no place for the output, and the run ends before
    // the driver is opened.
    EXPECT_EQ(exportPages({}, pages, nameless, profile), driverFile);

    WritingDriver nowhere;
    EXPECT_EQ(exportPages({.fileName = folder.path + "/missing/page.txt"}, pages, nowhere, profile), driverFile);
}

TEST(OutputFile, isWrittenWhereNoThreadCanBeStarted) {
    const TestFolder folder;
    const std::string path = folder.path + "/page.txt", part(100'000, 'x');
    // Must exist before the output is created, and stays in force until the test ends.
    const NoNewThreads none;
    auto output = OutputFile::create(path);
    for (int count = 0; output && count < 20; ++count)
        EXPECT_EQ(output->write(part), 0);
    // The -1 makes the test fail, rather than dereference nothing, if there is no output.
    EXPECT_EQ(output ? output->commit() : -1, 0);
    EXPECT_EQ(readTextFile(path).valueOr("").size(), 20 * part.size());
}

TEST(Profile, isReadFromTheUsersFile) {
    ASSERT_TRUE(replaceFile(configFolder() + "/testfilter.ini",
                            "[testfilter]\n~Mode=Usual\nUsual=testfilter.1\n"
                            "[Usual]\nDriver=testfilter.1\nSize=12 mm\nFont[001]=\"Helvetica\", \"Swiss:Arial\"\n"
                            "Font[002]=\"\", \"Roman:Times\"\nColorTableSource=own\n"
                            "Color[000]=(255, 0, 10), \"Red\"\nColor[002]=(1, 1, 1), \"behind a gap\"\n"
                            "[Empty]\nSize=1\n"));
    // No section is asked for, so "~Mode" selects it: "Usual".
    const auto profile = Profile::load("testfilter");
    ASSERT_TRUE(profile);
    EXPECT_EQ(profile->name(), "Usual");
    // The unit behind the number is ignored: "12 mm" gives 12.
    EXPECT_EQ(profile->number("Size", 1), 12);
    EXPECT_EQ(profile->number("Missing", 7), 7);
    ASSERT_EQ(profile->fonts().size(), 2u);
    EXPECT_EQ(profile->fonts()[0].wanted, "Helvetica");
    EXPECT_EQ(profile->fonts()[0].used, "Swiss:Arial");
    EXPECT_EQ(profile->fonts()[1].wanted, "");
    // The list ends at the first missing number: without Color[001], Color[002] isn't reached.
    ASSERT_EQ(profile->colors().size(), 1u);
    EXPECT_EQ(profile->colors()[0].color, ColorValue::rgb(RGB(255, 0, 10)));
    EXPECT_EQ(profile->colors()[0].name, "Red");
    EXPECT_FALSE(Profile::load("testfilter", "Empty")); // the profile has no "Driver"
    EXPECT_TRUE(Profile::load("filterwithoutfile"));
}

TEST(ExportSettings, goThroughProfiles) {
    TiffSettings settings;
    settings.pixels = PixelFormat::TrueColor;
    settings.width = 8.27;
    // The exact comparison of 8.27 holds because the value has fewer digits than the six that are
    // written.
    const auto back = settingsOf<TiffSettings>(profileOf(settings));
    EXPECT_EQ(back.pixels, PixelFormat::TrueColor);
    EXPECT_EQ(back.width, 8.27);
    // Mixes the spellings of false and true; "Include Preview" is missing, so its default, true,
    // must remain.
    const Profile partly(IniText("[p]\nHide AI Selection=false\nBackground Rect=0\nAI=7\nCreate PS Raster Files=yes\n"),
                         "p");
    const auto ps = settingsOf<PsSettings>(partly);
    EXPECT_FALSE(ps.hidesIllustrator || ps.hasBackground);
    EXPECT_TRUE(ps.hasRasterFiles && ps.hasPreview);
    EXPECT_EQ(ps.illustratorVersion, 7);
}

TEST(TiffPreview, hasAFileOfItsOwn) {
    const auto preview = TiffPreview::open({}, nullptr);
    ASSERT_TRUE(preview) << preview.error().text;
    // The extent is 7200 by 3600 units of 1/7200 inch, thus 1 by 0.5 inches, or 72 by 36 pixels at
    // 72 dots per inch.
    for (const Operation& operation :
         {Operation{Element::VdcExtent, Points{{0, 0}, {7200, 3600}}},
          Operation{Element::ViewportMode, ViewportUnit{1, 25.4 / 7200}}, Operation{Element::BeginPictureBody},
          Operation{Element::Polyline, Points{{0, 0}, {7200, 3600}}}, Operation{Element::EndPicture}})
        EXPECT_EQ((*preview)->perform(operation), 0);
    EXPECT_EQ((*preview)->close(), 0);
    const std::vector<uint8_t>& file = (*preview)->file();
    // At one bit per pixel, a row of 72 pixels takes 9 bytes, and there are 36 rows.
    ASSERT_GT(file.size(), 36 * 9u);
    // The file header has 8 bytes, the entry count 2 and each directory entry 12, with its value
    // at offset 8. The width is in the second entry and the height in the third, 12 bytes on. Both
    // are below 256, so the lowest byte, which comes first, is enough.
    constexpr size_t widthPlace = 8 + 2 + 12 + 8;
    EXPECT_EQ(file[0], 'I');
    EXPECT_EQ(file[widthPlace], 72);
    EXPECT_EQ(file[widthPlace + 12], 36);
}
