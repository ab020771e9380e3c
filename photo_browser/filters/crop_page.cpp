/*
 * Cuts a piece of chosen size and position out of pictures. Width and height in the values are a
 * mere proposal, the size of the current picture, until OnValueChanged() sees them differ and sets
 * isSizeChosen. Loading and resetting go back to the proposal, and a new file renews it only while
 * nothing is chosen. MakeChange() packs size and position into a function that works on any
 * picture at any scale.
 */
#include "photo_browser/filters/crop_page.h"

#include <algorithm>

#include "KPX5Res_filters_ids.h"
#include "imaging/core/images.h"
#include "imaging/effects/picture_tools.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/base/numbers.h"

using namespace KPX5Res_ids;

namespace {
// Limits both fields, and stands in MakeChange() for a size that leaves pictures up to this side
// whole.
constexpr int mostSide = 65536;
// Cells are counted by rows from 0 at the top left, so 4 is row 1, column 1.
constexpr int middle = 4;

const PictureFilter& ownFilter() {
    static const PictureFilter filter = {.page = CropPage,
                                         .section = "Dialogs\\Filters\\Crop",
                                         .values = {FilterValue::place(CropAlign, "Align"),
                                                    {FilterValue::Check, KeepAspect, "KeepAspect", 0},
                                                    FilterValue::number(CutWidth, "", 640, 1, mostSide),
                                                    FilterValue::number(CutHeight, "", 480, 1, mostSide)},
                                         .change = nullptr,
                                         .reach = PreviewFilter::Picture};
    return filter;
}
} // namespace

CCropPage::CCropPage()
    : CPictureFilterPage(ownFilter()) {}

// ---- values ---------------------------------------------------------------------------------------------------------

void CCropPage::LoadSettings() {
    CPictureFilterPage::LoadSettings();
    // After the base class, so that the size of the picture wins over what was loaded for both
    // fields.
    takeWholePicture();
}

void CCropPage::ResetDefaults() {
    takeWholePicture();
    values[CropAlign] = middle;
    values[KeepAspect] = 0;
    ShowValues();
}

void CCropPage::takeWholePicture() {
    isSizeChosen = false;
    const HIMAGE picture = preview ? preview->GetSourceImage() : 0;
    // Without a picture, the old numbers stay. The initial 1 x 1 of whole keeps the division in
    // OnValueChanged() valid.
    if (!picture) return;
    whole = {KBLWidth(picture), KBLHeight(picture)};
    values[CutWidth] = whole.cx;
    values[CutHeight] = whole.cy;
}

// Until the user chooses a size, each picture is proposed whole. Otherwise the size of the first one would cut those
// that are upright.
void CCropPage::SetFileName(const std::string&) {
    if (!*this) return;
    TakeValues();
    if (isSizeChosen) return;
    takeWholePicture();
    ShowNumber(CutWidth, values[CutWidth]);
    ShowNumber(CutHeight, values[CutHeight]);
}

// Share of the area that is kept, or 0 as long as no size is chosen. A field larger than the
// picture counts as its full side: 640 x 480 out of 1280 x 960 gives 0.5 * 0.5 = 0.25.
double CCropPage::GetShareLeft() const {
    const HIMAGE picture = preview ? preview->GetSourceImage() : 0;
    if (!picture || !isSizeChosen) return 0;
    const auto left = [&](int control, int side) { return std::min(1.0, double(values[control]) / side); };
    return left(CutWidth, KBLWidth(picture)) * left(CutHeight, KBLHeight(picture));
}

void CCropPage::OnValueChanged(int control) {
    const SIZE before{values[CutWidth], values[CutHeight]};
    TakeValues();
    // Before the proportions are applied, since ticking "Keep proportions" alone chooses no size.
    isSizeChosen |= SIZE{values[CutWidth], values[CutHeight]} != before;
    // For a picture of 3000 x 2000, the ratio is 1.5: a height of 480 sets the width to 720, and a
    // width of 640 sets the height to 427. When the box is ticked, the width leads.
    const double ratio = double(whole.cx) / whole.cy;
    if (values[KeepAspect] && control == CutHeight)
        ShowNumber(CutWidth, std::max(1, roundHalfAway(values[CutHeight] * ratio)));
    if (values[KeepAspect] && (control == CutWidth || control == KeepAspect))
        ShowNumber(CutHeight, std::max(1, roundHalfAway(values[CutWidth] / ratio)));
    Refresh();
}

// ---- pictures -------------------------------------------------------------------------------------------------------

// The same size is cut out of all files, limited to the size of each picture. Without a chosen size, all stay whole.
CCropPage::Change CCropPage::MakeChange() {
    const SIZE size = isSizeChosen ? SIZE{values[CutWidth], values[CutHeight]} : SIZE{mostSide, mostSide};
    return [wish = size, cell = values[CropAlign]](HIMAGE source, float scale) {
        const int width = KBLWidth(source), height = KBLHeight(source);
        // The wish is in pixels of the full picture: at a scale of 0.25, 640 becomes 160. Clamping
        // keeps at least one pixel and never exceeds the source.
        const int cutWidth = std::clamp(int(float(wish.cx) * scale + 0.5F), 1, width);
        const int cutHeight = std::clamp(int(float(wish.cy) * scale + 0.5F), 1, height);
        // Column and row are 0, 1 or 2 halves of the free space. Cell 5 with 400 pixels free
        // across and 200 down starts at 400, 100.
        const int left = (width - cutWidth) * (cell % 3) / 2, top = (height - cutHeight) * (cell / 3) / 2;
        return KBLCropImageEx(source, left, top, left + cutWidth - 1, top + cutHeight - 1, 1);
    };
}
