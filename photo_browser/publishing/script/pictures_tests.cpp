/*
 * Checks the picture operations at two levels. The plain tests call them on small pictures in
 * memory and read single pixels back through colorAt() and alphaAt(). The Gallery tests write
 * photographs to a folder, run scripts on them through value() and load the saved files again, so
 * a result has to survive both the script and the file format. Some scripts use global variables
 * that an earlier value() in the same test has set, so the order of those calls matters.
 */
#include "imaging/codecs/color_profile.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/core/special_data.h"
#include "imaging/effects/stopping.h"
#include "imaging/effects/transparency.h"
#include "photo_browser/publishing/script/captions.h"
#include "photo_browser/publishing/script/pictures.h"
#include "photo_browser/publishing/script/test_scripts.h"

namespace {
constexpr COLORREF red = RGB(255, 0, 0), blue = RGB(0, 0, 255), white = RGB(255, 255, 255);

// Rows are stored from the bottom up, hence the flipped y, and the bytes of a pixel are in the
// order blue, green, red. Works for pictures with 24 bits only, since x is multiplied by 3.
COLORREF colorAt(HIMAGE image, int x, int y) { // y counts from the top
    const uint8_t* pixel =
        KBLGetBits(image) + size_t(KBLHeight(image) - 1 - y) * size_t(KBLGetScanBytes(image)) + size_t(x) * 3;
    return RGB(pixel[2], pixel[1], pixel[0]);
}
// The alpha channel is a separate plane with one byte per pixel, also stored from the bottom up.
// Returns -1 if there is none, which matches the -1 in the table of the compositing test.
int alphaAt(HIMAGE image, int x, int y) {
    const HIMAGE plane = KBLGetImageTransparentImageEx(image);
    if (!plane) return -1;
    return KBLGetBits(plane)[size_t(KBLHeight(plane) - 1 - y) * size_t(KBLGetScanBytes(plane)) + size_t(x)];
}
OwnedImage transparent(int width, int height, COLORREF color, int alpha) {
    OwnedImage image = filledImage(width, height, color);
    // release() gives the plane away, otherwise the temporary object would destroy it while the
    // image still refers to it.
    KBLSetImageTransparentEx(image.get(), filledPlane(width, height, alpha).release());
    return image;
}

// Writes test photographs into the folder of the script fixture. photo() returns the full path,
// ready to be passed to value() as a selected file. The red quarter at the top left makes it
// visible which part of a picture a pixel came from.
struct Gallery : ScriptTest {
    std::string photo(const char* name, int width, int height) {
        const OwnedImage image = filledImage(width, height, blue);
        const OwnedImage corner = filledImage(width / 2, height / 2, red); // drawn at the top left
        // The part is as large as the whole image although the corner has half its size: only
        // pixels that the source really has are drawn.
        CompositeImage(corner.get(), image.get(), {0, 0, width, height}, 0, 0, 255, 0);
        EXPECT_TRUE(KBLSaveImage(image.get(), (folder.path + "/" + name).c_str(), 90, 0, 95, nullptr));
        return folder.path + "/" + name;
    }
};
} // namespace

TEST(Compositing, WeighsColoursAndJoinsPlanes) {
    // The weight of red is the source's alpha times `alpha`, divided by 255. In the last case 200
    // * 128 / 255 is about 100, which gives red 100 and blue 255 - 100 = 155. The target's own
    // alpha doesn't influence the colour, so blue counts fully even where the target's alpha is 0.
    // With GFX_OVER_ALPHA the colour is still weakened to 100, but the plane gets the source's
    // full 255.
    const struct {
        int sourceAlpha, targetAlpha, alpha, flags; // -1: no alpha channel
        COLORREF color;                             // expected for red on blue
        int plane;
    } cases[] = {
        {-1, -1, 255, 0, red, -1},
        {-1, -1, 128, 0, RGB(128, 0, 127), -1},
        {128, -1, 255, 0, RGB(128, 0, 127), 255}, // the target gets an alpha channel
        {-1, 0, 255, 0, red, 255},
        {-1, 0, 100, 0, RGB(100, 0, 155), 100},
        {-1, 0, 100, GFX_OVER_ALPHA, RGB(100, 0, 155), 255},
        {-1, 50, 255, GFX_KEEP_ALPHA, red, 50},
        {200, 0, 128, GFX_KEEP_ALPHA, RGB(100, 0, 155), 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(testing::Message() << each.sourceAlpha << ' ' << each.targetAlpha << ' ' << each.alpha << ' '
                                        << each.flags);
        const OwnedImage source =
            each.sourceAlpha < 0 ? filledImage(4, 4, red) : transparent(4, 4, red, each.sourceAlpha);
        const OwnedImage target =
            each.targetAlpha < 0 ? filledImage(8, 8, blue) : transparent(8, 8, blue, each.targetAlpha);
        // The part is cut to the 4 x 4 pixels of the source, which would cover columns 6 to 9 and
        // rows -2 to 1 of the target. Only columns 6 and 7 of rows 0 and 1 lie inside its 8 x 8
        // pixels, so 6, 1 and 7, 0 must be drawn, and 6, 2 just below must stay blue.
        EXPECT_TRUE(CompositeImage(source.get(), target.get(), {0, 0, 99, 99}, 6, -2, each.alpha, each.flags));
        const COLORREF mixed = colorAt(target.get(), 6, 1);
        EXPECT_NEAR(GetRValue(mixed), GetRValue(each.color), 1);
        EXPECT_NEAR(GetBValue(mixed), GetBValue(each.color), 1);
        EXPECT_NEAR(alphaAt(target.get(), 7, 0), each.plane, 1);
        EXPECT_EQ(colorAt(target.get(), 6, 2), blue);
        // Left and right are both 3, so the part is empty and nothing can be drawn.
        EXPECT_FALSE(CompositeImage(source.get(), target.get(), {3, 0, 3, 4}, 0, 0, 255, 0));
    }
}

TEST(Turning, KeepsTheWholePictureAndFillsItsCorners) {
    // A wide and a tall picture, so that exchanged sides are noticed. 40 x 20 becomes 20 x 39
    // after a quarter turn.
    for (const auto& [width, height] : {std::pair{40, 20}, {20, 40}}) {
        const OwnedImage image = filledImage(width, height, blue), corner = filledImage(width / 2, height / 2, red);
        CompositeImage(corner.get(), image.get(), {0, 0, width, height}, 0, 0, 255, 0);
        const OwnedImage quarter = rotatedPicture(image.get(), 90, white, 0);
        ASSERT_EQ(KBLWidth(quarter.get()), height);
        ASSERT_EQ(KBLHeight(quarter.get()), width - 1);        // the same as CalcRectAfterRotate() returns
        EXPECT_EQ(colorAt(quarter.get(), height - 4, 3), red); // rotated clockwise
        // The other three quarters are blue. Full alpha near each corner shows that a quarter turn
        // leaves no background inside the picture.
        for (const auto& [x, y] : {std::pair{3, 3}, {3, width - 5}, {height - 4, width - 5}}) {
            EXPECT_EQ(colorAt(quarter.get(), x, y), blue);
            EXPECT_EQ(alphaAt(quarter.get(), x, y), 255);
        }
        // At 45 degrees both sizes need (40 + 20) * 0.707 = 42.4 pixels in width, cut to 42. The
        // corner of the result lies outside the turned picture, so it has the background's colour
        // with alpha 0, while the middle is opaque.
        const OwnedImage slanted = rotatedPicture(image.get(), 45, white, GFX_INTERPOLATE | GFX_SMOOTH_EDGES);
        EXPECT_EQ(KBLWidth(slanted.get()), 42);
        EXPECT_EQ(colorAt(slanted.get(), 0, 0), white);
        EXPECT_EQ(alphaAt(slanted.get(), 0, 0), 0);
        EXPECT_EQ(alphaAt(slanted.get(), 21, 21), 255);
    }
}

TEST(Sharpening, KeepsTheBrightness) {
    // The weights are integers, so amounts such as 0.33 and 7.77 would reveal rounding that isn't
    // balanced. The sum must be exactly 10,000, or even areas would become lighter or darker.
    for (const double amount : {0.0, 0.33, -0.5, 1.5, 7.77}) {
        int sum = 0;
        for (const auto& row : sharpenKernel(amount).rows)
            for (const int weight : row)
                sum += weight;
        EXPECT_EQ(sum, 10'000) << amount;
    }
    // An even grey has nothing to sharpen. The corner pixel is checked because it lacks neighbours
    // on two sides.
    const OwnedImage grey = filledImage(9, 9, RGB(90, 90, 90));
    sharpenPicture(grey.get(), 1.5);
    EXPECT_EQ(colorAt(grey.get(), 0, 0), RGB(90, 90, 90));
}

TEST(Captions, AreTransparentAroundTheirLetters) {
    TextLook look{.font = {.lfHeight = -24, .lfFaceName = "DejaVu Sans"}, .color = red, .background = white};
    look.flags = GFX_TEXT_TRANSPARENT;
    // Holds `look` by reference, so the outline set below applies to the second caption without
    // another lambda.
    const auto captionImage = [&](const std::string& text) {
        const Caption caption(text, 200, look);
        return caption.Draw({0, 0, caption.GetSize().cx, caption.GetSize().cy});
    };
    const OwnedImage plain = captionImage("M & M");
    look.outline = 3;
    look.outlineColor = blue;
    const OwnedImage outlined = captionImage("M & M");
    // The outline of 3 pixels is added above and below the text: 2 * 3 = 6.
    EXPECT_EQ(KBLHeight(outlined.get()), KBLHeight(plain.get()) + 6);
    // Counts the pixels that are more than half opaque, so faint smoothed edges don't matter.
    const auto covered = [](HIMAGE image) {
        int count = 0;
        for (int y = 0; y < KBLHeight(image); ++y)
            for (int x = 0; x < KBLWidth(image); ++x)
                count += alphaAt(image, x, y) > 128;
        return count;
    };
    EXPECT_GT(covered(plain.get()), 300);
    EXPECT_GT(covered(outlined.get()), 2 * covered(plain.get()));
    // The text is short and starts at the left, so the top right corner of the 200 pixels stays
    // transparent, even with an outline.
    EXPECT_EQ(alphaAt(outlined.get(), 199, 0), 0);
}

// Templates may write thousands of letters as tall as the screen, so hidden ones mustn't cost time.
TEST(Captions, AreDrawnWhereTheyAreSeen) {
    TextLook look{.font = {.lfHeight = -40, .lfFaceName = "DejaVu Sans"}, .color = red, .background = white};
    look.outline = 4;
    look.outlineColor = blue;
    // Each alignment shifts the lines differently, so a wrong offset in a partly drawn caption
    // could show up in one of them only.
    for (const int side : {0, int(GFX_TEXT_CENTER), int(GFX_TEXT_RIGHT)}) {
        look.flags = side;
        // The hundred letters without a space are far wider than the 300 pixels allowed.
        const Caption caption("A word " + std::string(100, 'W') + "\nand some more words", 300, look);
        const SIZE size = caption.GetSize();
        const OwnedImage whole = caption.Draw({0, 0, size.cx, size.cy});
        // Cuts 30 pixels off at the top and bottom and takes columns 90 to 189, so letters are cut
        // at the edges of the part.
        const RECT part{90, 30, 190, size.cy - 30};
        const OwnedImage seen = caption.Draw(part);
        int wanted = 0, drawn = 0;
        for (int y = 0; y < part.height(); ++y)
            for (int x = 0; x < part.width(); ++x) {
                // Compares the same area in both pictures: x, y of the part is x + 90, y + 30 of
                // the whole caption.
                wanted += colorAt(whole.get(), x + part.left, y + part.top) == red;
                drawn += colorAt(seen.get(), x, y) == red;
            }
        // Makes sure that the area contains letters, as two empty pictures would also agree. The
        // numbers of red pixels may then differ by 5 percent.
        EXPECT_GT(wanted, 1'000);
        EXPECT_NEAR(drawn, wanted, wanted / 20) << side;
    }
    // The stop is requested before the caption is made. 10,000 lines of letters 40 pixels high
    // would need about 400,000 pixels, so a height below 1,000 proves that the layout ended early.
    // `stoppable` has to exist until the caption has been measured.
    std::stop_source dropped;
    dropped.request_stop();
    const StoppableEffects stoppable(dropped.get_token());
    EXPECT_LT(Caption(std::string(10'000, '\n'), 300, look).GetSize().cy, 1'000);
}

TEST_F(Gallery, SizesAreKnownAtOnceAndTrueInTheFiles) {
    const std::string square = photo("square.jpg", 400, 400), wide = photo("wide.jpg", 800, 200);
    // The sizes are width and height of the square photograph, then of the wide one. Keeping the
    // aspect within 200 x 100 turns 400 x 400 into 100 x 100 and 800 x 200 into 200 x 50. A width
    // of 0 leaves the picture as it is. A negative border counts as 0: 400 + 10 + 20 = 430 wide,
    // but 400 + 0 + 5 = 405 high.
    const struct {
        const char *change, *size;
    } cases[] = {
        {"i.Resize(200, 100, GFX_KEEP_ASPECT | GFX_INTERPOLATE)", "100,100,200,50"},
        {"i.Resize(0, 100, 0)", "400,400,800,200"},
        {"i.Resize(1600, 1600, GFX_KEEP_ASPECT)", "1600,1600,1600,400"},
        {"i.AddBorders(10, -5, 20, 5, 0, 255)", "430,405,830,205"},
        {"i.Rotate(90, 0, 0)", "400,399,200,799"},
        {"i.Shadow(0, 128, 6, 6, 8, 0)", "410,410,810,210"},
        {"(i.Resize(40, 40, 16), i.SharpenBlur(-1), i.Render(255))", "40,40,40,10"},
        {"(c = new CImage(), c.CopyImage(i), i.Close(), i.CopyImage(c), i.CopyImage(i))", "400,400,800,200"},
        {"(i.Sepia(10), i.Pixelize(4, 4), i.Wave(1, 9, 0, true, false), i.Buttonize(5, 5, 50, false, 255, 4))",
         "400,400,800,200"},
    };
    for (const auto& each : cases) {
        // One script handles both photographs and asks for the sizes before it saves. The array
        // becomes a text with commas, the same form as in the table.
        const std::string sizes = value("(s = [], [0, 1].forEach(function (n) { i = new CImage(); "
                                        "i.Load(lSelectedFiles.GetAt(n), 0); " +
                                            std::string(each.change) +
                                            "; s.push(i.GetWidth(), i.GetHeight()); "
                                            "i.SaveAs(output + n + '.png', PNGformat, 0, 0); }), s)",
                                        {square, wide});
        EXPECT_EQ(sizes, each.size) << each.change;
        std::string files;
        // Measures the files themselves, because the size told to the script could differ from
        // that of the saved pixels.
        for (const char* name : {"0.png", "1.png"}) {
            const OwnedImage image(KBLLoadImage(nullptr, (output + name).c_str(), nullptr));
            files += (files.empty() ? "" : ",") + std::to_string(KBLWidth(image.get())) + "," +
                     std::to_string(KBLHeight(image.get()));
        }
        EXPECT_EQ(files, sizes) << each.change;
    }
}

TEST_F(Gallery, ReadsWhatItHasSavedAndTellsWhatItCouldNot) {
    // The braces in the file's name are intended: {NAME} is replaced by "good {name}", and the
    // {name} inside it must not be replaced again. The last {name} comes from the second file,
    // which gives "bad".
    const std::string good = photo("good {name}.jpg", 64, 32), bad = folder.path + "/bad.jpg";
    ASSERT_TRUE(SaveTextFile(bad, "no picture"));
    EXPECT_EQ(
        value("(i = new CImage(), [i.Load(lSelectedFiles.GetAt(1), 0), i.IsLoaded(), i.SaveAs(output + 'x', 90, 0, 0), "
              "i.Load(lSelectedFiles.GetAt(0), 0), i.GetImageFormat(), i.SaveAs(output + 'no\\\\x', 90, 0, 0), "
              "i.SaveAs(output + 'a.gif', GIFformat, 0, 0), GetFileSize(output + 'a.gif') > 50, "
              "i.Load(output + 'a.gif', 0), GetImageType(output + 'a.gif'), "
              "ReplaceExifStrings('{NAME} {W}x{H} {name}', lSelectedFiles.GetAt(0), lSelectedFiles.GetAt(1))])",
              {good, bad}),
        "0,false,false,1,90,false,true,true,1,20,good {name} 64x32 bad");
    const std::string behind = output + "behind";
    ASSERT_TRUE(SaveTextFile(behind, "no picture"));
    for (const char* name :
         {"a.pcx", "a.gif", "a.tif", "a.bmp", "a.wpg", "a.ico", "a.tga", "a.jpg", "a.png", "a.bmi"}) {
        (void)deleteFile(output + name);
        std::filesystem::create_symlink(behind, output + name); // must be replaced itself, not the file behind it
        const std::string format = std::to_string(KBLGetFormatFileExt(name));
        // `i` is the image from the first script, as global variables last from one value() to the
        // next.
        EXPECT_EQ(value("(i.CreateNew(8, 8, 255, 128), i.SaveAs(output + '" + std::string(name) + "', " + format +
                        ", 90, 0))"),
                  "true")
            << name;
        EXPECT_EQ(KBLWidth(OwnedImage(KBLLoadImage(nullptr, (output + name).c_str(), nullptr)).get()), 8) << name;
    }
    EXPECT_EQ(readTextFile(behind).valueOr(""), "no picture");
    EXPECT_EQ(value("i.SaveAs(output + 'x', 70, 0, 0)"), "false") << "MacPaint pictures are only read";
    // 300 letters are more than the 255 bytes that common file systems allow for a name. This ends
    // the script with a message instead of returning false.
    const std::string refused = value("(i.CreateNew(8, 8, 0, 255), i.SaveAs(output + 'x'.repeat(300), 90, 0, 0))");
    EXPECT_TRUE(refused.starts_with("stopped: xxx") && refused.ends_with("x couldn't be saved: the name is too long."))
        << refused;
    // The function returns the name of a page that it never wrote, so the host has to look for the
    // file and report an error.
    ASSERT_TRUE(setUp("function GenerateAlbum(home, output) { return output + 'index.html'; }\ntrue;"));
    EXPECT_EQ(host.CallGenerateAlbum({}, "", output), "");
    EXPECT_EQ(host.GetError().text, "index.html couldn't be saved.");
}

TEST_F(Gallery, ColoursKeepTheirMeaning) {
    const OwnedImage image = filledImage(64, 32, blue);
    constexpr uint32_t tiff = 30, size = 200;
    // A minimal profile: zeros except for the colour space, which ICC headers have at byte 16.
    auto* const profile = static_cast<char*>(calloc(size, 1));
    std::ranges::copy(std::string_view("RGB "), profile + 16);
    const tagSpecialDataBlock block{profileTag, size, profile};
    ASSERT_TRUE(KblCreateSpecialDataSection(image.get(), tiff) && KblAddSpecialData(image.get(), &block));
    const std::string path = folder.path + "/wide colours.jpg";
    ASSERT_TRUE(KBLSaveImage(image.get(), path.c_str(), 90, 0, 90, nullptr));
    // Tries to pass the profile on to a plain picture, which succeeds only if the saved file has
    // one.
    const auto hasProfile = [this](const std::string& name) {
        const OwnedImage saved(KBLLoadImage(nullptr, (output + name).c_str(), nullptr)),
            plain = filledImage(1, 1, blue);
        return KblTransferColorProfile(saved.get(), plain.get()) == 1;
    };
    // Each change has to keep the profile, also a copy there and back; "0" changes nothing.
    // CreateNew() on the same object must drop it, since the new pixels have nothing to do with
    // the photograph.
    for (const char* change : {"i.Resize(16, 8, 0)", "i.Rotate(5, 0, 0)", "(c.CopyImage(i), i.CopyImage(c))", "0"}) {
        value("(i = new CImage(), c = new CImage(), i.Load(lSelectedFiles.GetAt(0), 0), " + std::string(change) +
                  ", i.SaveAs(output + 'a.jpg', JPGformat, 90, 0), "
                  "i.CreateNew(8, 8, 0, 255), i.SaveAs(output + 'new.jpg', JPGformat, 90, 0))",
              {path});
        EXPECT_TRUE(hasProfile("a.jpg")) << change;
        EXPECT_FALSE(hasProfile("new.jpg"));
    }
}

TEST_F(Gallery, PhotographsComeInAnyOrderAndAsLargeAsTheyAreUsed) {
    const std::string a = photo("a.jpg", 1600, 800), b = photo("b.jpg", 600, 1200);
    std::vector<std::string> files;
    for (int i = 0; i < 20; ++i)
        files.insert(files.end(), {a, a, b});
    // Most photographs are reduced, so the next ones are decoded in small size. The last one of each loop is needed in
    // full size.
    EXPECT_EQ(value("(sum = 0, [1, 7, 3].forEach(function (step) { for (n = 0; n < 60; n += step) {"
                    "  i = new CImage(); i.Load(lSelectedFiles.GetAt(n), 0); c = new CImage(); c.CopyImage(i);"
                    "  c.Resize(100, 100, 17);"
                    "  if (n % 9 == 0) { i.SharpenBlur(0); i.SaveAs(output + 'whole.png', PNGformat, 0, 0); }"
                    "  sum += i.GetWidth() + c.GetWidth(); } }), sum)",
                    files),
              std::to_string(60 / 3 * (2 * 1700 + 650) + 6 * 1700 + 3 * 650 + 20 * 1700));
    const OwnedImage whole(KBLLoadImage(nullptr, (output + "whole.png").c_str(), nullptr));
    ASSERT_EQ(KBLWidth(whole.get()), 1600);
    // The red quarter ends at 800, 400. Two pixels before it the colour must still be red and two
    // pixels after it blue, which an enlarged picture would blur. The tolerance of 30 is for JPEG
    // losses.
    EXPECT_NEAR(GetRValue(colorAt(whole.get(), 798, 398)), 255, 30); // it isn't an enlarged reduced version
    EXPECT_NEAR(GetRValue(colorAt(whole.get(), 802, 402)), 0, 30);
}
