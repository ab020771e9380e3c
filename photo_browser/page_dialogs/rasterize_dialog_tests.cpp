/*
 * Drives the dialog with planned clicks and typing and checks the pixel size it returns. The
 * settings last from one call of choose to the next, so the checks build on each other and depend
 * on their order.
 */
#include "photo_browser/page_dialogs/rasterize_dialog.h"

#include "KPX5Res_page_dialogs_ids.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/page_dialogs/test_dialogs.h"

using namespace KPX5Res_ids;

namespace {
SIZE choose(double width, double height, const std::vector<Step>& steps) {
    const WidgetGround ground;
    plan(steps);
    plan({presses(VK_RETURN)});
    CRasterizeDialog dialog(ground, width, height);
    EXPECT_EQ(dialog.DoModal(), IDOK);
    return dialog.GetPixelSize();
}

TEST(PageAsPicture, KeepsItsShapeInAnySize) {
    EXPECT_EQ(choose(8, 4, {}), (SIZE{2400, 1200})) << "fine enough for prints";
    EXPECT_EQ(choose(8, 4, {clicks(Raster150)}), (SIZE{1200, 600}));
    EXPECT_EQ(choose(8, 4, {clicks(RasterOwn), types(RasterResolution, "2000")}), (SIZE{16000, 8000}))
        << "only typed pixels have limits";
    // Begins with the 16000 by 8000 of the call before; the change to pixels cuts the width to
    // 9999.
    EXPECT_EQ(choose(8, 4,
                     {clicks(RasterInPixels), shows(RasterWidth, "9999"), types(RasterWidth, "800"),
                      shows(RasterHeight, " 400")}),
              (SIZE{800, 400}));
    EXPECT_EQ(SettingsReadInt("Dialogs\\Rasterize", "DPIHidden", 0), 100);
    EXPECT_EQ(choose(8, 4, {}), (SIZE{800, 400})) << "the next page begins with the last choice";
    // Still in pixels: the typed height is within the limit, and the shape of 0.5 gives the width.
    EXPECT_EQ(choose(4, 8, {types(RasterHeight, "9000")}), (SIZE{4500, 9000}));
}
} // namespace
