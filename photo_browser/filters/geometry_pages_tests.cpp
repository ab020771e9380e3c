// Pages that crop and rotate.
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/transparency.h"
#include "photo_browser/filters/test_filter_pages.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/classes/list_ctrl.h"

using namespace KPX5Res_ids;

namespace {
COLORREF pixelOf(HIMAGE image, int x, int y) {
    // Rows are stored from the bottom up and pixels as blue, green, red. In a picture 300 high, y
    // = 0 is the stored row 299.
    const uint8_t* pixel = KBLGetBits(image) + (KBLHeight(image) - 1 - y) * KBLGetScanBytes(image) + x * 3;
    return RGB(pixel[2], pixel[1], pixel[0]);
}

TEST(CropPage, CutsThePartThatIsWished) {
    struct Cut {
        int align, wishWidth, wishHeight;
        RECT wanted; // right and bottom included
    };
    const OwnedImage source = picture(401, 300);
    // In a picture of 401 x 300, alignment 6 puts the cut at the bottom right: 401 - 100 = 301 and
    // 300 - 50 = 250. 0 and 12 both centre it, with 301 / 2 = 150 on the left. A wish of 1000 is
    // limited to the 401 columns there are.
    for (const Cut& cut : {Cut{6, 100, 50, {301, 250, 400, 299}},
                           {0, 100, 50, {150, 125, 249, 174}},
                           {12, 100, 50, {150, 125, 249, 174}},
                           {2, 1000, 50, {0, 0, 400, 49}}}) {
        // Stored before the page is made, which starts from these settings. With fixed
        // proportions, typing the height would change the width again.
        keep({{"Crop", "Align", cut.align}, {"Crop", "KeepAspect", 0}});
        const Page page(CropPage);
        SetDlgItemText(*page.page, CutWidth, std::to_string(cut.wishWidth));
        SetDlgItemText(*page.page, CutHeight, std::to_string(cut.wishHeight));
        for (int i = 0; i < 2; ++i) { // a smaller picture in between must not change the size
            // The order of these declarations is part of the test: the small picture has to be
            // cropped before the large one.
            const OwnedImage small = picture(20, 20), cropped = page.apply(small.get()),
                             result = page.apply(source.get());
            const RECT& wanted = cut.wanted;
            const OwnedImage part(KBLCropImage(source.get(), wanted.left, wanted.top, wanted.right, wanted.bottom));
            EXPECT_TRUE(pixelsOf(result.get()) == pixelsOf(part.get())) << cut.align << ", " << cut.wishWidth;
        }
    }
}

struct CropPageWithPreview : testing::Test {
    // The page object exists before this body runs, but its window doesn't. Settings and a picture
    // in the preview have to be there before Create, since the page shows the size of that picture
    // from the start.
    CropPageWithPreview() {
        keep({{"Crop", "KeepAspect", 1}});
        preview.Create(ground, {0, 0, 600, 300}, "Dialogs\\Filter");
        preview.SetImage(picture(400, 300).release());
        page->SetPreview(&preview);
        page->Create(ground);
    }
    // Declared before the windows that stand on it, so it is destroyed after them. The page holds
    // a pointer to the preview and therefore comes last.
    const WidgetGround ground{1000, 700};
    CDoublePreview preview;
    const std::unique_ptr<CFilterPage> page = MakeFilterPage(CropPage);
};

TEST_F(CropPageWithPreview, ProposesEachPictureWholeUntilASizeIsChosen) {
    // Imitates the step to the next file: first the new picture, then its name, after which the
    // fields are read.
    const auto sizeFor = [&](int wide, int high) {
        preview.SetImage(picture(wide, high).release());
        page->SetFileName("next.jpg");
        return GetDlgItemText(*page, CutWidth) + " x " + GetDlgItemText(*page, CutHeight);
    };
    EXPECT_EQ(sizeFor(300, 400), "300 x 400");
    // The page still shows 300 x 400. Nothing was chosen, so a picture of another shape must come
    // out whole and not cut to 300.
    const OwnedImage other = picture(400, 300), whole = page->MakePictureChange()(other.get());
    EXPECT_EQ(KBLWidth(whole.get()), 400) << "when applied to all";
    // Typed digit by digit, as a user would. It ends at the number that was there before, so
    // comparing the text with the proposal could not reveal the choice.
    for (const char* typed : {"3", "30", "300"})
        SetDlgItemText(*page, CutWidth, typed);
    const OwnedImage asShown = page->MakePictureChange()(other.get());
    EXPECT_EQ(KBLWidth(asShown.get()), 300) << "the size of the picture shown is a choice, too";
    // The height follows from the 300 x 400 on show: 150 * 400 / 300 = 200. The next picture has
    // other proportions, and yet the chosen size stays.
    SetDlgItemText(*page, CutWidth, "150");
    EXPECT_EQ(sizeFor(400, 300), "150 x 200");
    SetDlgItemText(*page, CutWidth, "300");
    const OwnedImage cut = page->MakePictureChange()(other.get());
    EXPECT_EQ(KBLWidth(cut.get()), 300) << "the whole size of the picture before is a choice here";
}

TEST_F(CropPageWithPreview, CutsNothingUntilANumberIsChanged) {
    // Without a picture there is no size to propose, so the page has to tell "nothing chosen" from
    // a number.
    preview.SetImage(0); // the first file can't be read
    const std::unique_ptr<CFilterPage> opened = MakeFilterPage(CropPage);
    opened->SetPreview(&preview);
    opened->Create(ground);
    const OwnedImage large = picture(900, 700);
    const auto widthLeft = [&] {
        const OwnedImage cut = opened->MakePictureChange()(large.get());
        return KBLWidth(cut.get());
    };
    EXPECT_EQ(widthLeft(), 900);
    // Two clicks bring the box through both of its states.
    for (int i = 0; i < 2; ++i) {
        memoryHost().click(GetDlgItem(*opened, KeepAspect), {5, 5});
        EXPECT_EQ(widthLeft(), 900) << "proportions alone are no size";
    }
    SetDlgItemText(*opened, CutWidth, "200");
    EXPECT_EQ(widthLeft(), 200);
    opened->ResetDefaults();
    EXPECT_EQ(widthLeft(), 900);
}

TEST_F(CropPageWithPreview, KeepsTheProportionsOfThePicture) {
    EXPECT_EQ(GetDlgItemText(*page, CutWidth), "400");
    // At 400 x 300, a width of 200 gives 200 * 300 / 400 = 150, and a height of 30 gives 30 * 400
    // / 300 = 40. Either field can lead.
    SetDlgItemText(*page, CutWidth, "200");
    EXPECT_EQ(GetDlgItemText(*page, CutHeight), "150");
    SetDlgItemText(*page, CutHeight, "30");
    EXPECT_EQ(GetDlgItemText(*page, CutWidth), "40");

    // Proportions that suffer from rounding: with 1.1 instead of 1.09 the height would be 991, and
    // 9 rows would be lost.
    preview.SetImage(picture(1090, 1000).release());
    page->ResetDefaults();
    CheckDlgButton(*page, KeepAspect, BST_CHECKED);
    SetDlgItemText(*page, CutWidth, "1090");
    EXPECT_EQ(GetDlgItemText(*page, CutHeight), "1000") << "nothing is cut away";
}

TEST(RotatePage, KeepsTheSignOfItsAngle) {
    // Negative angles turn clockwise. The page shows -90 as a free angle, while +90 is the quarter
    // turn below.
    SettingsWriteFloat("Dialogs\\Filters\\Rotate", "Angle", -90);
    const Page page(RotatePage);
    const auto isOn = [&](int button) { return IsDlgButtonChecked(*page.page, button) != 0; };
    EXPECT_TRUE(isOn(RotateClockwise) && isOn(RotateFree));
    const OwnedImage source = picture(), result = page.apply(source.get());
    // The turned picture is as wide as the source was high, so the top left corner arrives at the
    // right end of the top row.
    EXPECT_EQ(pixelOf(result.get(), height - 1, 0), pixelOf(source.get(), 0, 0)) << "clockwise";

    memoryHost().click(GetDlgItem(*page.page, RotateAnticlockwise), {5, 5});
    EXPECT_TRUE(isOn(RotateQuarter) && !isOn(RotateFree));
    // Going from the quarter turn to a free angle takes the 90 degrees along as the number to
    // start from.
    memoryHost().click(GetDlgItem(*page.page, RotateFree), {5, 5});
    EXPECT_TRUE(!isOn(RotateQuarter) && isOn(RotateFree));
    EXPECT_EQ(GetDlgItemText(*page.page, RotateAngle), "90.0°");
    memoryHost().click(GetDlgItem(*page.page, RotateHalf), {5, 5});
    page.page->SaveSettings();
    EXPECT_EQ(SettingsReadFloat("Dialogs\\Filters\\Rotate", "Angle", 0), 180);
    page.page->ResetDefaults();
    EXPECT_EQ(GetDlgItemText(*page.page, RotateAngle), "0.0°");
}

// The transparent part is black. It must not darken the red part next to it.
TEST(RotatePage, TurnsTransparencyWithThePicture) {
    // The right half is red and opaque, the left half black and transparent. Rows of 40 * 3 = 120
    // and of 40 bytes are multiples of 4, so the loops can do without the scan width.
    const OwnedImage source(KBLCreateImage(40, 40, 24));
    const HIMAGE alpha = KBLCreateImage(40, 40, 8);
    for (int y = 0; y < 40; ++y)
        for (int x = 20; x < 40; ++x) {
            KBLGetBits(source.get())[y * 120 + x * 3 + 2] = 255;
            KBLGetBits(alpha)[y * 40 + x] = 255;
        }
    ASSERT_TRUE(KBLSetImageTransparentEx(source.get(), alpha));
    // A quarter turn brings the right half to the top. At 30 degrees the square needs about 40 *
    // (0.87 + 0.5) = 55 pixels a side, and its corners are empty.
    for (const float angle : {90.0F, 30.0F}) {
        SettingsWriteFloat("Dialogs\\Filters\\Rotate", "Angle", angle);
        const OwnedImage result = Page(RotatePage).apply(source.get());
        const HIMAGE turned = KBLGetImageTransparentImageEx(result.get());
        ASSERT_TRUE(turned) << angle;
        const int side = KBLWidth(turned), middle = side / 2;
        const auto opacityAt = [&](int x, int y) {
            return KBLGetBits(turned)[(side - 1 - y) * KBLGetScanBytes(turned) + x];
        };
        EXPECT_EQ(opacityAt(middle, 2), angle == 90 ? 255 : 0) << angle << ": a corner, or what was on the right";
        // Up and to the right of the centre lies the red half at both angles: at 30 degrees the
        // point is 8 * 0.87 + 12 * 0.5 = 13 pixels from the dividing line, at 90 degrees 12. The
        // next point is its mirror image.
        EXPECT_EQ(opacityAt(middle + 8, middle - 12), 255) << angle;
        EXPECT_EQ(opacityAt(middle - 8, middle + 12), 0) << angle;
        // Pixels on the edge may be faint, but where more than 100 of 255 is visible, the colour
        // must be nearly full red. Mixing in the black beside it would lower that.
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x)
                ASSERT_TRUE(opacityAt(x, y) <= 100 || GetRValue(pixelOf(result.get(), x, y)) > 240) << x << ", " << y;
    }
}

TEST(EnvelopePage, CutsPicturesOfAnySizeIntoTheShape) {
    // The colour is a COLORREF with red in the lowest byte, so 0x0000FF is the RGB(255, 0, 0)
    // expected below.
    keep({{"Envelope", "EnvelopeBkgndColor", 0x0000FF}, {"Envelope", "EnvelopeBlur", 0}});
    const Page page(EnvelopePage);
    auto& list = *objectOf<CListCtrl>(GetDlgItem(*page.page, ShapeList));
    // Stops here if the list is too short, since entry 1 is selected next.
    ASSERT_GE(list.GetItemCount(), 10);
    list.SetItemState(1, LVIS_SELECTED, LVIS_SELECTED); // a circle
    // One page handles a wide and a tall picture in turn, so a shape kept from the first would not
    // fit the second. The corner lies outside the circle and the centre inside.
    for (const SIZE size : {SIZE{300, 200}, {60, 90}}) {
        const OwnedImage source = picture(size.cx, size.cy), result = page.apply(source.get());
        EXPECT_EQ(pixelOf(result.get(), 0, 0), RGB(255, 0, 0));
        EXPECT_EQ(pixelOf(result.get(), size.cx / 2, size.cy / 2), pixelOf(source.get(), size.cx / 2, size.cy / 2));
    }
}
} // namespace
