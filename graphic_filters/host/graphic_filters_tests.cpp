#include "common/graphic_filters.h"

#include <gtest/gtest.h>

#include "graphic_filters/host/filter_library.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/graphics/gdi.h"

extern "C" GraphicFilters* GetGraphicFilters();

namespace {
const std::string tiffs = "graphic_filters/import/tiffimport/fixtures/tiffimport_fuzz/";
}

TEST(GraphicFilters, knowTheirFormats) {
    const auto formats = formatsOf("PS Format,0,.PS.AI;Postscript File,1,.PS");
    ASSERT_EQ(formats.size(), 3u);
    EXPECT_EQ(formats[1].extension, ".ai");
    EXPECT_TRUE(formats[1].canRead && !formats[1].canWrite);
    EXPECT_EQ(formats[2].name, "Postscript File");
    EXPECT_TRUE(!formats[2].canRead && formats[2].canWrite);

    const auto all = GetGraphicFilters()->formats();
    for (const char* extension : {".emf", ".wmf", ".tif"})
        EXPECT_NE(std::ranges::find(all, extension, &GraphicFormat::extension), all.end()) << extension;
}

TEST(GraphicFilters, readAllPagesOrSome) {
    GraphicFilters& filters = *GetGraphicFilters();
    const auto all = filters.read(tiffs + "pages.tif", {});
    ASSERT_TRUE(all) << all.error().text;
    ASSERT_EQ(all->pages.size(), 2u);
    EXPECT_EQ(all->pages[0].box.width(), 21 * all->pages[0].unitsPerInch / 72);
    const auto second = filters.read(tiffs + "pages.tif", {.pages = {2}});
    ASSERT_TRUE(second);
    EXPECT_EQ(second->pages.size(), 1u);
}

TEST(GraphicFilters, sourcesGoAlongWhenAsked) {
    struct Listener : DeviceDriver {
        std::vector<Operation> source;
        int perform(const Operation& operation) override {
            if (operation.element >= Element::BeginSource && operation.element <= Element::EndSource)
                source.push_back(operation);
            return 0;
        }
    };
    const auto player = loadModule("wmfimport");
    ASSERT_TRUE(player);
    auto* play = procAddress<decltype(ImportFile)>(*player, "ImportFile");
    for (const bool keeps : {false, true}) {
        const auto file = GetGraphicFilters()->read(tiffs + "pages.tif", {.keepsSource = keeps});
        ASSERT_TRUE(file);
        Listener listener;
        ASSERT_EQ(play(file->pages, listener, nullptr), 0);
        ASSERT_EQ(listener.source.size(), keeps ? 3u : 0u);
        if (!keeps) continue;
        EXPECT_EQ(std::get<int>(listener.source[0].payload), int(SourceKind::Tiff));
        EXPECT_EQ(std::get<Bytes>(listener.source[1].payload), readFile(tiffs + "pages.tif").valueOr({}));
    }
}

TEST(GraphicFilters, metafilesArePages) {
    const TestFolder folder;
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    Rectangle(dc, 0, 0, 96, 48);
    const Owned<HENHMETAFILE> drawn = CloseEnhMetaFile(dc);
    const auto bits = GetEnhMetaFileBits(drawn);
    ASSERT_TRUE(replaceFile(folder.path + "/new.EMF", {reinterpret_cast<const char*>(bits.data()), bits.size()}));
    const HDC old = CreateMetaFile();
    SetWindowExtEx(old, 96, 48);
    Rectangle(old, 0, 0, 96, 48);
    const HMETAFILE closed = CloseMetaFile(old);
    const auto oldBits = GetMetaFileBitsEx(closed);
    DeleteMetaFile(closed);
    ASSERT_TRUE(replaceFile(folder.path + "/old.wmf", {reinterpret_cast<const char*>(oldBits.data()), oldBits.size()}));
    for (const char* name : {"/new.EMF", "/old.wmf"}) {
        const auto file = GetGraphicFilters()->read(folder.path + name, {});
        ASSERT_TRUE(file) << name << file.error().text;
        ASSERT_EQ(file->pages.size(), 1u);
        const GraphicPage& page = file->pages[0];
        EXPECT_NEAR(page.box.width() / double(page.unitsPerInch), 1, 0.02) << name;
        EXPECT_NEAR(page.box.height() / double(page.unitsPerInch), 0.5, 0.02) << name;
        RECT bounds;
        GetEnhMetaFileFrame(page.picture, nullptr, &bounds);
        EXPECT_NEAR(bounds.width(), 95, 2) << name;
    }
}

TEST(GraphicFilters, sayWhyNothingWasRead) {
    GraphicFilters& filters = *GetGraphicFilters();
    const TestFolder folder;
    const auto put = [&](const char* name, const char* text) {
        EXPECT_TRUE(replaceFile(folder.path + name, text));
        return folder.path + name;
    };
    struct Case {
        std::string path;
        FilterProgress progress;
        int code;
    };
    for (const Case& each : {Case{folder.path + "/missing.tif", {}, 7}, Case{put("/damaged.tif", "II*"), {}, 14},
                             Case{tiffs + "pages.tif", [](int) { return false; }, GraphicFilters::cancelled},
                             Case{put("/letter.txt", "x"), {}, 7}}) {
        const auto file = filters.read(each.path, {.progress = each.progress});
        ASSERT_FALSE(file) << each.path;
        EXPECT_EQ(file.error().code, each.code) << each.path;
        EXPECT_FALSE(file.error().text.empty());
    }
}
