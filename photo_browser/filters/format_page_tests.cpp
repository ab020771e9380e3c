/*
 * Checks the format page, the settings behind it and the two dialogs with real windows and stored
 * settings. The page tests write values to the section first, create a page, choose entries as a
 * user would and compare the settings that result. The dialog tests queue their key presses and
 * clicks before DoModal, which returns only when the dialog is closed.
 */
#include "photo_browser/filters/format_page.h"

#include <cstring>

#include "KPX5Res_convert_ids.h"
#include "photo_browser/filters/format_dialogs.h"
#include "photo_browser/filters/test_filter_pages.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/windows/controls/combo_box.h"

using namespace KPX5Res_ids;

namespace {
constexpr const char* section = "Dialogs\\Convert\\Format";

void choose(HWND page, int list, int code) {
    const HWND combo = GetDlgItem(page, list);
    for (int i = 0; i < int(SendMessage(combo, CB_GETCOUNT)); ++i)
        if (SendMessage(combo, CB_GETITEMDATA, WPARAM(i)) == code) SendMessage(combo, CB_SETCURSEL, WPARAM(i));
    // CB_SETCURSEL sends no notification to the parent, so the message that a user's choice would
    // cause is sent here.
    SendMessage(page, WM_COMMAND, MAKEWPARAM(list, CBN_SELCHANGE), LPARAM(combo));
}

TEST(FormatPage, OffersWhatTheFormatCanHold) {
    // Despite their names, PFPalette holds the format and PFFormat the depth, as the expectations
    // below show.
    SettingsWriteInt(section, "PFPalette", pngFormat);
    SettingsWriteInt(section, "PFFormat", greyDepth);
    const Page page(FormatPage);
    // A reference, so it shows the current values after each choice below.
    const auto& settings = static_cast<CFormatPage&>(*page.page).GetSettings();
    EXPECT_EQ(settings.format, pngFormat);
    EXPECT_EQ(settings.depth, greyDepth);

    struct {
        int depth, format, gives;
        bool dithers, hasPalettes;
    } const cases[] = {{4, jpegFormat, 24, false, false},
                       {24, gifFormat, 8, true, true},
                       {1, pngFormat, 1, true, false},
                       {4, tgaFormat, 8, true, true},
                       {24, tiffFormat, 24, false, false}};
    // `gives` is the depth after the switch. A 4 can't stay for JPEG, which has no 8 either, so
    // the first possible depth, 24, is taken. For TGA the same 4 becomes 8.
    for (const auto& each : cases) {
        // Starts each case from BMP, which offers both 4 and 24, so that the depth isn't limited
        // by the format of the case before.
        choose(*page.page, SaveFormatList, bmpFormat);
        choose(*page.page, DepthList, each.depth);
        choose(*page.page, SaveFormatList, each.format);
        EXPECT_EQ(settings.depth, each.gives) << each.format;
        EXPECT_EQ(IsWindowEnabled(GetDlgItem(*page.page, DitheringList)), each.dithers) << each.format;
        EXPECT_EQ(IsWindowEnabled(GetDlgItem(*page.page, PaletteList)), each.hasPalettes) << each.format;
    }
    // GIF turns 24 into 8, and PNG has to undo that, since the 8 came from the format.
    choose(*page.page, SaveFormatList, gifFormat);
    choose(*page.page, SaveFormatList, pngFormat);
    EXPECT_EQ(settings.depth, 24) << "nobody has chosen fewer colours";
}

TEST(FormatPage, TellsTheWriterItsOptions) {
    FormatSettings settings;
    settings.progressive = settings.optimized = true;
    settings.sampling = 2;
    settings.quality = 70;
    tagKxlFormatInfo record = settings.GetRecord();
    // Progressive and optimised have one bit each, 0x400 and 0x800 in some order, and both are set
    // here.
    EXPECT_EQ(record.flags, 0xC00u);
    EXPECT_EQ(record.subsampling, 2);
    EXPECT_EQ(record.options, 32);
    EXPECT_EQ(record.quality, 70);
    settings.depth = greyDepth;
    EXPECT_EQ(settings.GetRecord().colorMode, 1);

    // Assigning a whole new object also resets the JPEG options from above, so no flags may be
    // left.
    settings = {.format = gifFormat};
    EXPECT_EQ(settings.GetRecord().flags, 0u);
    EXPECT_EQ(settings.GetRecord().options, 1);
    settings = {.format = tiffFormat, .tiffCompression = 4, .printColors = true};
    EXPECT_EQ(settings.GetRecord().colorMode, 5);
    // The TIFF compression reaches the writer unchanged as `options`.
    EXPECT_EQ(settings.GetRecord().options, 4);
}

TEST(FormatPage, ChangesColoursAndKeepsWhatWasForced) {
    // The stored format differs from the one forced below, so the test fails if forcing has no
    // effect.
    SettingsWriteInt(section, "PFPalette", jpegFormat);
    const OwnedImage source = picture();
    for (const int depth : {1, 4, 8, 24, greyDepth}) {
        FormatSettings settings{.depth = depth};
        const OwnedImage made = settings.WithColors(source.get());
        ASSERT_TRUE(made);
        // greyDepth is a code and not a number of bits: grey pictures have 8 bits per pixel.
        EXPECT_EQ(KBLbpp(made.get()), depth == greyDepth ? 8 : depth);
    }
    loadSkinAndTexts();
    CFormatPage page;
    // The two -1 leave dithering and palette as stored.
    page.ForceSettings(tiffFormat, 24, -1, -1);
    page.EnableFormatChoice(false);
    const WidgetGround ground;
    ASSERT_TRUE(page.Create(ground));
    // Resetting would bring the default format, but the choice is switched off and TIFF has to
    // stay.
    page.ResetDefaults();
    EXPECT_EQ(page.GetExportSettings().format, tiffFormat);
    EXPECT_EQ(page.GetFormatExtension(), ".tif");
    EXPECT_FALSE(IsWindowEnabled(GetDlgItem(page, SaveFormatList)));
}

TEST(FormatPage, SingleFilesArentSavedLikeSmallCopies) {
    SettingsWriteInt(section, "PFPalette", jpegFormat);
    SettingsWriteInt(section, "PFFormat", 24);
    // A low quality that suits small copies only. It must neither reach the single file nor be
    // overwritten by it.
    SettingsWriteInt(section, "PFJpegQuality", 15);
    SettingsWriteDword(section, "PFDropData", 1);
    loadSkinAndTexts();
    const WidgetGround ground;
    CFormatPage page;
    page.SetForOneFile();
    ASSERT_TRUE(page.Create(ground));
    EXPECT_EQ(page.GetSettings().quality, KblGetDefaultJpegQuality());
    EXPECT_FALSE(page.StripMetadata());
    // Both choices differ from the stored values, so the checks below would notice if they were
    // saved.
    choose(page, SaveFormatList, pngFormat);
    choose(page, DepthList, greyDepth);
    page.SaveSettings();
    EXPECT_EQ(SettingsReadInt(section, "PFJpegQuality", 0), 15) << "the next conversion has its choice again";
    EXPECT_EQ(SettingsReadDword(section, "PFDropData", 0), 1u);
    EXPECT_EQ(SettingsReadInt(section, "PFPalette", 0), jpegFormat);
    EXPECT_EQ(SettingsReadInt(section, "PFFormat", 0), 24);

    // A page without SetForOneFile gets all stored values, including the quality of 15.
    CFormatPage next;
    ASSERT_TRUE(next.Create(ground));
    const FormatSettings& settings = next.GetSettings();
    EXPECT_EQ(std::tuple(settings.format, settings.depth, settings.quality), std::tuple(int(jpegFormat), 24, 15));
    // Removes the stored values, which other tests would otherwise read.
    SettingsDeleteKeyTree(section);
}

TEST(FormatDialogs, GiveWhatWasChosen) {
    const WidgetGround ground(900, 600);
    CFormatSettingsDialog whole(ground);
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    EXPECT_EQ(whole.DoModal(), IDOK);
    EXPECT_EQ(whole.record.format, pngFormat);
    EXPECT_EQ(whole.depth, 24);

    // Differs from the compressions in the records, so a dialog that mixed in stored settings
    // would fail the comparison.
    SettingsWriteInt(section, "PFTIFCompression", tagKxlFormatInfo::deflate); // of the last conversion
    using Info = tagKxlFormatInfo;
    const Info records[] = {{jpegFormat, Info::jpeg, 42, Info::rgb, Info::progressive | Info::optimized, 3},
                            {tiffFormat, Info::lzw, 42, Info::cmyk, Info::interlaced},
                            {pngFormat, Info::plain, 42, Info::rgb, Info::interlaced}};
    for (const Info& record : records) {
        CFormatSettingsDialog again(ground, record);
        memoryHost().later([] { memoryHost().press(VK_RETURN); });
        EXPECT_EQ(again.DoModal(), IDOK);
        // Compares the whole record, so a field that the dialog changes without being asked is
        // noticed, too.
        EXPECT_EQ(std::memcmp(&again.record, &record, sizeof record), 0) << record.format;
    }
    CFormatSettingsDialog few(ground, {.format = gifFormat});
    // The record has no place for these three, so they go in and out through the fields of the
    // dialog.
    few.depth = 8;
    few.palette = 1;
    few.dithering = 0;
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    EXPECT_EQ(few.DoModal(), IDOK);
    EXPECT_EQ(std::tuple(few.depth, few.palette, few.dithering), std::tuple(8, 1, 0));
    SettingsDeleteKeyTree(section);

    // 0x5F is 0x40 plus 0x1F: all compressions and print colours, but not 0x80 for interlaced
    // files. The 4 selects LZW.
    CFormatOptionsDialog options(ground, 0x5F, 4, 75); // as for TIFF files
    memoryHost().later([] {
        const HWND dialog = GetActiveWindow();
        EXPECT_TRUE(IsDlgButtonChecked(dialog, SaveLzw));
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, SaveInterlaced)));
        memoryHost().click(GetDlgItem(dialog, SaveJpeg), {8, 8});
        memoryHost().click(GetDlgItem(dialog, SavePrintColours), {8, 8});
    });
    // Queued second, so that Enter closes the dialog after the clicks.
    memoryHost().later([] { memoryHost().press(VK_RETURN); });
    EXPECT_EQ(options.DoModal(), IDOK);
    // JPEG has replaced LZW: 0x10 for it and 0x40 for print colours give 0x50.
    EXPECT_EQ(options.flags, 0x50u);
    EXPECT_EQ(options.quality, 75);
}
} // namespace
