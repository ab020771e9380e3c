/*
 * Checks the previews and whole images that the library gives to a host, both directly and through
 * notifications. A fixture starts the core, opens a context with a cache file in a folder of its
 * own and records what its callback receives. Most tests save pictures of a single colour, ask for
 * them and pump events until the expected number of notices has come; the colour then shows which
 * picture or which version of it was used. Drawings, Exif orientation and the cache file are
 * compared with fixed results or with those of other programs.
 */
#include "browser_core/load_failures.h"
#include "browser_core/previews.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include <map>

#include "browser_core/thumbnails/pictures.h"
#include "browser_core/thumbnails/recent_previews.h"
#include "browser_core/thumbnails/test_commands.h"
#include "browser_core/thumbnails/test_pictures.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/metadata/exif_files.h"
#include "platform/base/bytes.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/classes/gdi_objects.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/graphics/scale.h"

namespace {
// One call of the callback as the tests compare it later, when the image itself is gone.
struct Notice {
    int32_t code;
    KpxRequest request;
    COLORREF color; // of the image, which the callback has freed
};

class Previews : public testing::Test {
protected:
    Previews() {
        context = KpxContextCreate_V5((folder.path + "/cache.dat").c_str(), nullptr);
        notify = KpxNotifyCreateFromCallback(context, take, this);
    }
    ~Previews() override {
        KpxNotifyClose(notify);
        KpxContextClose(context);
    }
    // Both kinds of result end up as one image handle: a preview comes as the handle itself, a
    // whole image inside a KpxLoadedImage. The colour must be read before the image is freed.
    static int32_t take(void* user, KpxContext, int32_t code, uintptr_t first, uintptr_t second) {
        auto& test = *static_cast<Previews*>(user);
        HIMAGE image = HIMAGE(second);
        if (code == KpxImageReady) image = reinterpret_cast<KpxLoadedImage*>(second)->image;
        test.notices.push_back({code, KpxRequest(first), colorOf(image)});
        KBLDeleteImage(image);
        // Runs last, so that a hook which pumps events again finds this notice already recorded.
        if (test.onNotice) test.onNotice();
        return 0;
    }
    // The number is the file name, so using a number twice in a test overwrites the picture.
    std::string picture(int number, COLORREF color, int width = 320, int height = 200) {
        const std::string path = folder.path + "/" + std::to_string(number) + ".jpg";
        savePicture(path, color, width, height);
        return path;
    }

    // Declared first: KpxInit() runs before the constructor opens the context, and KpxDone() after
    // the destructor has closed it.
    RunningCore core;
    TestFolder folder;
    KpxContext context;
    KpxNotify notify;
    std::vector<Notice> notices;
    std::function<void()> onNotice;
};

TEST_F(Previews, ComeInTheOrderInWhichTheyWereAskedFor) {
    std::vector<KpxRequest> requests;
    for (int i = 0; i < 40; ++i) {
        // Every fourth picture takes much longer to decode than those after it.
        const int size = i % 4 ? 100 : 1600;
        // Red climbs from 0 to 234 while green falls from 255 to 21, so all 40 colours stay within
        // a byte.
        requests.push_back(
            KpxGetFilePreviewAsync(context, picture(i, RGB(i * 6, 255 - i * 6, 90), size, size).c_str(), notify));
    }
    ASSERT_TRUE(pumpUntil([&] { return notices.size() == requests.size(); }));
    for (int i = 0; i < 40; ++i) {
        // The position in the list is the order of arrival, so equal indexes mean that no quick
        // picture overtook a slow one.
        EXPECT_EQ(notices[size_t(i)].request, requests[size_t(i)]);
        EXPECT_TRUE(isNear(notices[size_t(i)].color, RGB(i * 6, 255 - i * 6, 90))) << i;
    }
}

TEST_F(Previews, KeptOnesDoNotWaitForDecoders) {
    const std::string kept = picture(0, RGB(9, 9, 9));
    // The direct call makes the preview and puts it into the cache; the image returned is not
    // needed.
    KBLDeleteImage(KpxGetFilePreview(context, kept.c_str()));
    RecentPreviews::shared().clear(); // leaves it in the cache file only
    // Holds the decoders until all 17 requests have been made, so that the kept preview cannot win
    // or lose by chance.
    KpxThreadPause(1);
    for (int i = 1; i <= 16; ++i)
        KpxGetFilePreviewAsync(context, picture(i, RGB(99, 99, 99), 1600, 1600).c_str(), notify);
    const KpxRequest request = KpxGetFilePreviewAsync(context, kept.c_str(), notify);
    KpxThreadPause(0);
    ASSERT_TRUE(pumpUntil([&] { return notices.size() == 17; }));
    // It was requested last, but must overtake decoding.
    EXPECT_NE(notices.back().request, request);
}

// A preview must follow its file, first when only the time of the file changes and then when not
// even that does.
TEST_F(Previews, AreNotOutdated) {
    const std::string path = picture(1, RGB(200, 30, 30));
    const auto colorNow = [&] {
        const HIMAGE image = KpxGetFilePreview(context, path.c_str());
        const COLORREF color = colorOf(image);
        KBLDeleteImage(image);
        return color;
    };
    EXPECT_TRUE(isNear(colorNow(), RGB(200, 30, 30)));
    const auto before = fileInfo(path);
    do // repeats until the file time has changed, since it has a coarse resolution
        savePicture(path, RGB(30, 30, 200));
    while (fileInfo(path)->written == before->written);
    // With equal sizes a comparison of sizes alone would return the old red preview.
    ASSERT_EQ(fileInfo(path)->size, before->size); // only the time differs
    EXPECT_TRUE(isNear(colorNow(), RGB(30, 30, 200)));

    // A failing disk leaves zeros in a file, and the good copy from a backup has the same size and time.
    const std::vector<uint8_t> good = *readFile(path);
    std::vector<uint8_t> damaged = good;
    // Keeps the first two thirds of the bytes and clears the rest.
    std::fill(damaged.begin() + ptrdiff_t(good.size() * 2 / 3), damaged.end(), uint8_t(0));
    for (const auto& version : {damaged, good}) {
        ASSERT_TRUE(File::open(path, FileMode::create)->write(version.data(), version.size()));
        // Both versions get the same time, so size and time cannot tell them apart.
        ASSERT_TRUE(setFileTimes(path, fromUnixTime(1'000'000'000)));
        // The damaged version must not show the colour and the good one must, so whatever came of
        // the damaged file may not be served again for the good one.
        EXPECT_EQ(isNear(colorNow(), RGB(30, 30, 200)), version == good);
    }
}

TEST_F(Previews, WaitWhilePausedAndGoWhenCancelled) {
    std::map<std::string, KpxRequest> requests;
    KpxThreadPause(1);
    // The right side of an assignment is evaluated first, so size() does not count the new key yet
    // and the files are numbered 0, 1 and 2.
    for (const char* name : {"first", "cancelled", "last"})
        requests[name] =
            KpxGetFilePreviewAsync(context, picture(int(requests.size()), RGB(9, 99, 200)).c_str(), notify);
    const KpxRequest whole = KpxGetFileImageAsync(context, picture(9, RGB(50, 50, 50)).c_str(), notify);
    // Gives a worker that ignores the pause time to finish something, which the next call would
    // then report.
    Sleep(20);
    KpxCheckForEvents(0);
    EXPECT_TRUE(notices.empty());
    EXPECT_TRUE(KpxNotifyCancelOperation(requests["cancelled"]));
    // The second attempt must fail, because the request has already gone.
    EXPECT_FALSE(KpxNotifyCancelOperation(requests["cancelled"]));
    onNotice = [&] { EXPECT_EQ(KpxCheckForEvents(0), 1); }; // a nested call must send no notifications
    KpxThreadPause(0);
    ASSERT_TRUE(pumpUntil([&] { return notices.size() == 3; }));
    // Four requests less the cancelled one make three notices. This further wait would reveal a
    // late fourth.
    Sleep(20);
    KpxCheckForEvents(0);
    ASSERT_EQ(notices.size(), 3u);
    // Sorted by request, since this test does not care whether the whole image comes before or
    // after the previews.
    std::map<KpxRequest, int32_t> codes;
    for (const Notice& notice : notices)
        codes[notice.request] = notice.code;
    EXPECT_EQ(codes,
              (std::map<KpxRequest, int32_t>{
                  {requests["first"], KpxPreviewReady}, {requests["last"], KpxPreviewReady}, {whole, KpxImageReady}}));
}

TEST_F(Previews, TellWhatIsDroppedAtTheEnd) {
    // Keeps both requests waiting, so that KpxDone() finds one to drop. The cancelled one must not
    // be reported again.
    KpxThreadPause(1);
    const KpxRequest request = KpxGetFilePreviewAsync(context, picture(1, RGB(1, 2, 3)).c_str(), notify);
    const KpxRequest cancelled = KpxGetFilePreviewAsync(context, picture(2, RGB(1, 2, 3)).c_str(), notify);
    KpxNotifyCancelOperation(cancelled);
    KpxDone();
    ASSERT_EQ(notices.size(), 1u);
    EXPECT_EQ(notices[0].code, KpxRequestDropped);
    EXPECT_EQ(notices[0].request, request);
    // Balances the KpxDone() above, as the fixture will call it once more.
    KpxInit();
}

TEST_F(Previews, AreStoredInTheCacheFileAsThisSays) {
    // The storage also serves as the number of the picture and the name of the cache file, which
    // gives 0.jpg with 0.dat and 90.jpg with 90.dat.
    for (const int storage : {0, int(jpegFormat)}) {
        const std::string cache = folder.path + "/" + std::to_string(storage) + ".dat";
        const KpxPreviewParams params{.capacity = 10, .width = 60, .height = 40, .storage = storage};
        ASSERT_TRUE(KpxContextChangeCache_V5(context, cache.c_str(), &params));
        const std::string path = picture(storage, RGB(20, 160, 60));
        // The first turn makes the preview and the second gets the kept one, which must look the
        // same.
        for (int turn = 0; turn < 2; ++turn) {
            const HIMAGE image = KpxGetFilePreview(context, path.c_str());
            EXPECT_EQ(KBLWidth(image), 60);
            // The picture of 320x200 is fitted into 60x40: the width limits it, and 200 * 60 / 320
            // = 37.5 is cut to 37.
            EXPECT_EQ(KBLHeight(image), 37);
            EXPECT_TRUE(isNear(colorOf(image), RGB(20, 160, 60)));
            KBLDeleteImage(image);
        }
        int used = 0, capacity = 0;
        EXPECT_TRUE(KpxContextGetCacheInfo(context, &used, &capacity));
        // Two turns for the same file must take one place, not two.
        EXPECT_EQ(used, 1);
        EXPECT_EQ(capacity, 10);
        // A separate reader checks the bytes in the file, since the library could misread its own
        // mistakes consistently.
        const std::string told =
            readByOthers("python3 browser_core/thumbnails/read_cache.py " + cache + " " + folder.path);
        EXPECT_THAT(told, testing::StartsWith(storage ? "90.jpg jpeg" : "0.jpg 60x37x24"));
    }
    EXPECT_EQ(readByOthers("identify -format '%m %wx%h' " + folder.path + "/90.jpg.preview.jpg"), "JPEG 60x37");
    const KpxPreviewParams wrong{.storage = 45};
    EXPECT_FALSE(KpxContextChangeCache_V5(context, (folder.path + "/x.dat").c_str(), &wrong));
    // Changing from 0.dat to 90.dat has removed the former, while the refused change must leave
    // the cache in use alone.
    EXPECT_TRUE(fileExists(folder.path + "/90.dat"));
    EXPECT_FALSE(fileExists(folder.path + "/0.dat"));
}

TEST_F(Previews, GrowWithTheScreen) {
    const std::string path = picture(1, RGB(20, 160, 60));
    const auto widthAt = [&](double scale) {
        setScreenScale(scale);
        RecentPreviews::shared().clear(); // as if the program had been started with this scale
        const HIMAGE image = KpxGetFilePreview(context, path.c_str());
        const int width = KBLWidth(image);
        KBLDeleteImage(image);
        // Restores the scale at once, so that neither the checks below nor later tests run with a
        // changed one.
        setScreenScale(1);
        return width;
    };
    EXPECT_EQ(widthAt(1), 92);
    // Twice the scale gives twice the width, 2 * 92 = 184. The third call must not get this larger
    // preview back, although the file is the same.
    EXPECT_EQ(widthAt(2), 184);
    EXPECT_EQ(widthAt(1), 92);
}

// Changes the cache while previews are being made with the old settings.
TEST_F(Previews, HaveTheSizeOfTheCacheThatHoldsThem) {
    std::vector<std::string> paths;
    for (int i = 0; i < 12; ++i)
        paths.push_back(picture(i, RGB(i, i, i), 900, 600));
    const std::string cache = folder.path + "/switched.dat";
    for (int round = 0; round < 12; ++round) {
        for (const std::string& path : paths)
            KpxGetFilePreviewAsync(context, path.c_str(), notify);
        // Waits from 0 to 11 ms, so that the change meets the workers at a different point in each
        // round.
        Sleep(uint32_t(round));
        const int width = round % 2 ? 60 : 90;
        // The pictures are 900x600, so they become 90x60 or 60x40. The height of 200 never limits
        // them, and the width alone tells which settings were used.
        const KpxPreviewParams params{.capacity = 50, .width = width, .height = 200};
        ASSERT_TRUE(KpxContextChangeCache_V5(context, cache.c_str(), &params));
        for (const std::string& path : paths) {
            const HIMAGE image = KpxGetFilePreview(context, path.c_str());
            // A preview that was finished for the replaced cache would have the width of the round
            // before.
            ASSERT_EQ(KBLWidth(image), width) << round;
            KBLDeleteImage(image);
        }
    }
}

TEST_F(Previews, StandUprightWhateverTheFileSays) {
    const std::string path = folder.path + "/corners.jpg", witness = folder.path + "/witness.png";
    // Adds a vertical gradient from red to yellow and a horizontal one of black and blue. The four
    // corners get different colours, so any wrong turn or reflection shows.
    readByOthers("convert -size 160x96 gradient:red-yellow -size 96x160 \\( gradient:black-blue -rotate 90 \\) "
                 "-compose plus -composite -quality 98 -sampling-factor 1x1 " +
                 path);
    for (uint32_t tag = 1; tag <= 8; ++tag) {
        CImageExifData exif;
        // 274 is the orientation tag of Exif, whose values from 1 to 8 cover all turns and
        // reflections.
        exif.SetImageTag(ExifTagEntry::number(274, ExifType::shortNumber, tag));
        ASSERT_TRUE(KxlExifJPGUpdateData(path.c_str(), &exif, 0, 0));
        // ImageMagick turns the same file by the same tag, and its result is the measure for both
        // the whole image and the preview.
        readByOthers("convert " + path + " -auto-orient " + witness);
        const HIMAGE expected = KBLLoadImage(nullptr, witness.c_str(), nullptr);
        KpxLoadedImage whole;
        ASSERT_TRUE(KpxGetFileImage(context, path.c_str(), &whole));
        const HIMAGE preview = KpxGetFilePreview(context, path.c_str());
        ASSERT_EQ(KBLWidth(whole.image), KBLWidth(expected)) << tag;
        // Tags from 5 on swap the sides. 160x96 is limited by its width of 92, but 96x160 by the
        // height of 69: 96 * 69 / 160 = 41.4, cut to 41.
        EXPECT_EQ(KBLWidth(preview), tag < 5 ? 92 : 41) << tag;
        for (const double x : {0.1, 0.9})
            for (const double y : {0.1, 0.9}) {
                EXPECT_TRUE(isNear(colorAt(whole.image, x, y), colorAt(expected, x, y))) << tag << ' ' << x << ' ' << y;
                EXPECT_TRUE(isNear(colorAt(preview, x, y), colorAt(expected, x, y))) << tag << ' ' << x << ' ' << y;
            }
        KBLDeleteImage(expected);
        KBLDeleteImage(preview);
        KpxFreeLoadedImage(&whole);
    }
}

TEST_F(Previews, WholeImagesComeReducedToTheirRoom) {
    const std::string jpeg = picture(1, RGB(1, 2, 3), 1600, 1200), png = path::withExtension(jpeg, ".png");
    savePicture(png, RGB(1, 2, 3), 1600, 1200, 100);
    // The room has two sizes. The JPEG cases shrink to fit the first: 900x700 gives 900x675, and
    // 100x30 gives 40x30. The PNG case shrinks to fit the second, where 1024 / 1600 = 0.64 and
    // 1200 * 0.64 = 768. A room larger than the picture must not enlarge it.
    const struct {
        std::string path;
        KpxImageRoom room;
        SIZE size;
    } cases[] = {{jpeg, {}, {1600, 1200}},
                 {jpeg, {{2000, 1200}, {2000, 1300}}, {1600, 1200}},
                 {jpeg, {{900, 700}, {1024, 768}}, {900, 675}},
                 {jpeg, {{100, 30}, {1024, 768}}, {40, 30}},
                 {png, {{100, 30}, {1024, 800}}, {1024, 768}}};
    std::optional<KpxLoadedImage> loaded;
    // Unlike the callback of the fixture, this one keeps the image, and the loop frees it after
    // the comparison.
    const auto take = [](void* user, KpxContext, int32_t, uintptr_t, uintptr_t image) {
        *static_cast<decltype(loaded)*>(user) = *reinterpret_cast<KpxLoadedImage*>(image);
        return 0;
    };
    const KpxNotify taker = KpxNotifyCreateFromCallback(context, take, &loaded);
    for (const auto& [path, room, size] : cases) {
        loaded.reset();
        KpxGetFileImageAsync(context, path.c_str(), taker, room);
        ASSERT_TRUE(pumpUntil([&] { return loaded.has_value(); }));
        EXPECT_EQ((SIZE{KBLWidth(loaded->image), KBLHeight(loaded->image)}), size);
        // The size of the picture in the file is reported even when the image was reduced.
        EXPECT_EQ(loaded->wholeSize, (SIZE{1600, 1200}));
        KpxFreeLoadedImage(&*loaded);
    }
    KpxNotifyClose(taker);
}

TEST_F(Previews, DrawingsThatCannotBeReadSayWhy) {
    const std::string path = folder.path + "/a.eps";
    KpxLoadedImage loaded;
    // The programs fail before the first page, fail after a page, and end well without showpage.
    const struct {
        const char* program;
        bool hasPages, isWhole;
    } cases[] = {{"nonsense", false, false},
                 {"0 0 9 9 rectfill showpage nonsense", true, false},
                 {"0 0 9 9 rectfill", true, true}};
    for (const auto& [program, hasPages, isWhole] : cases) {
        // Unlike printf, fmt leaves the percent signs as they are, so the file gets the two that a
        // PostScript header comment needs.
        ASSERT_TRUE(replaceFile(path, fmt::format("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 9 9\n{}\n", program)));
        // Succeeds even without a page; the missing object and the text of the failure tell what
        // happened.
        ASSERT_TRUE(KpxGetFileImage(context, path.c_str(), &loaded));
        EXPECT_EQ(loaded.type, KpxDrawing);
        EXPECT_EQ(loaded.object != nullptr, hasPages);
        EXPECT_EQ(KpxGetLoadFailure(path).empty(), isWhole);
        KpxFreeLoadedImage(&loaded);
    }
}

std::string greenMetafile(const RECT& frame) {
    // The frame is in hundredths of a millimetre, so the one used below, 9000 by 900, is 90 by 9
    // mm.
    const HDC dc = CreateEnhMetaFile(nullptr, &frame);
    const CBrush green = CreateSolidBrush(RGB(0, 255, 0));
    const RECT all{-1000, -1000, 1000, 1000};
    FillRect(dc, all, green);
    const Owned<HENHMETAFILE> metafile = CloseEnhMetaFile(dc);
    // The bytes are copied into the string before the metafile is freed.
    return std::string(asText(GetEnhMetaFileBits(metafile)));
}

TEST_F(Previews, DrawingsWithoutOneArePaintedWithinTheBox) {
    const std::string eps = "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 ", green = " 0 1 0 setrgbcolor clippath fill ";
    // Drawings are fitted into 92x69: 900x90 becomes 92x9.2 and so 92x9, and 90x900 becomes 6.9x69
    // and so 7x69. The damaged program fails before its first page, so it must give no image.
    const struct {
        const char* name;
        std::string bytes;
        SIZE size;
        COLORREF color;
    } cases[] = {
        {"wide.eps", eps + "900 90\n" + green, {92, 9}, RGB(0, 255, 0)},
        {"tall.eps", eps + "90 900\n" + green, {7, 69}, RGB(0, 255, 0)},
        // An endless program: only the first page is needed.
        {"pages.ps", eps + "92 69\n" + green + "showpage {} loop", {92, 69}, RGB(0, 255, 0)},
        {"damaged.ps", eps + "92 69\n" + green + "nonsense", {0, 0}, CLR_INVALID},
        {"own.kmf", readTextFile("v3_engine/fixtures/rectangle.kmf").valueOr({}), {92, 56}, RGB(220, 30, 40)},
        {"wide.emf", greenMetafile({0, 0, 9000, 900}), {92, 9}, RGB(0, 255, 0)},
    };
    for (const auto& [name, bytes, size, color] : cases) {
        const std::string path = folder.path + "/" + name;
        ASSERT_TRUE(replaceFile(path, bytes));
        // The function must pass drawings over at once, because a slow one would hold up the
        // photographs. The call below still has to deliver the preview.
        EXPECT_EQ(makePreviewOf(path, Context::find(context)->previews()), 0) << name << ": photographs wait for it";
        const HIMAGE image = KpxGetFilePreview(context, path.c_str());
        EXPECT_EQ((SIZE{KBLWidth(image), KBLHeight(image)}), size) << name;
        EXPECT_TRUE(isNear(colorOf(image), color)) << name;
        KBLDeleteImage(image);
    }
    int used = 0, capacity = 0;
    KpxContextGetCacheInfo(context, &used, &capacity);
    // Six drawings less the damaged one, which must not take a place in the cache.
    EXPECT_EQ(used, 5);
}

TEST_F(Previews, DoNotWaitForADrawingThatNeverEnds) {
    const std::string endless = folder.path + "/endless.ps";
    ASSERT_TRUE(replaceFile(endless, "%!PS\n{} loop\n"));
    std::vector<KpxRequest> requests;
    for (const std::string& path : {endless, picture(1, RGB(9, 9, 9)), endless, picture(2, RGB(9, 9, 9))})
        requests.push_back(KpxGetFilePreviewAsync(context, path.c_str(), notify));
    // Only the two photographs can finish, although an endless drawing was requested before each
    // of them.
    ASSERT_TRUE(pumpUntil([&] { return notices.size() == 2; }));
    EXPECT_EQ(notices[0].request, requests[1]);
    EXPECT_EQ(notices[1].request, requests[3]);
    // A drawing can be cancelled for as long as no notice of it has come, but only once.
    EXPECT_TRUE(KpxNotifyCancelOperation(requests[0]));
    EXPECT_FALSE(KpxNotifyCancelOperation(requests[0]));
    // KpxDone() cancels requests[2].
}

// Loads, cancels, pauses and changes at once, for the sanitizers.
TEST_F(Previews, SurviveAHastyUser) {
    std::vector<std::string> paths;
    for (int i = 0; i < 24; ++i)
        paths.push_back(picture(i, RGB(i, i, i), 200 + i * 20, 150));
    std::vector<KpxRequest> requests;
    size_t cancelled = 0;
    for (int round = 0; round < 30; ++round) {
        for (size_t i = 0; i < paths.size(); ++i) {
            // Every fifth picture is loaded whole, so both kinds of request are under way
            // together.
            requests.push_back(i % 5 ? KpxGetFilePreviewAsync(context, paths[i].c_str(), notify)
                                     : KpxGetFileImageAsync(context, paths[i].c_str(), notify));
            // Picks a request about seven ninths along the list, an index that is always valid: 0
            // of 1, 7 of 9. It may have been reported already, and then the call returns 0 and
            // adds nothing.
            if (i % 3 == 0) cancelled += size_t(KpxNotifyCancelOperation(requests[requests.size() * 7 / 9]));
        }
        KpxThreadPause(round % 2);
        KpxCheckForEvents(1);
        // Happens in rounds 9, 19 and 29, with room for only 8 of the 24 pictures.
        if (round % 10 == 9) KpxContextChangeCache(context, (folder.path + "/other.dat").c_str(), 8);
    }
    // The odd rounds paused 15 times. As many calls end every pause, even if the earlier ones that
    // had nothing to end did not count.
    for (int round = 0; round < 15; ++round)
        KpxThreadPause(0);
    // Each request must end in exactly one way, by a notice or by a successful cancellation; a
    // lost one would run into the time limit.
    ASSERT_TRUE(pumpUntil([&] { return notices.size() + cancelled == requests.size(); }));
}
} // namespace
