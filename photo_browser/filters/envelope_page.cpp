/*
 * Offers the masks of a folder as a list of small previews and cuts pictures into the chosen
 * shape. listShapes() keeps the list and the names in the same order, so the selected index leads
 * loadShape() to the mask file. The mask is stored already turned, which is why a new turn loads
 * it again, while other values only need a refresh. MakeChange() returns a function with its own
 * hold on mask and values, which fits the shape to each picture it gets.
 */
#include "photo_browser/filters/envelope_page.h"

#include <algorithm>

#include "KPX5Res_filters_ids.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/rotation.h"
#include "interface/ext_slider.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/previews/double_preview.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"

using namespace KPX5Res_ids;

namespace {
// largestPart is both the end of the proportion slider and the size for which limitMoves()
// reckons. farAway is only a first range for the position, until a picture and a shape are known.
constexpr int shapeSide = 60, cellWidth = 65, cellHeight = 70, largestPart = 300, farAway = 100'000;
constexpr std::string_view previewPrefix = "preview_", previewMask = "preview_*.gif";

const PictureFilter& ownFilter() {
    constexpr auto number = FilterValue::Number;
    static const PictureFilter filter = {
        .page = EnvelopePage,
        .section = "Dialogs\\Filters\\Envelope",
        .values = {{FilterValue::Slider, ShapeProportion, "EnvelopeProportion", 100, 25, largestPart, "%4.0f", 1,
                    ExtSliderNarrowEdit},
                   {number, ShapeBlur, "EnvelopeBlur", 20, 0, 1000, "%.0f"},
                   {FilterValue::Color, ShapeGround, "EnvelopeBkgndColor", 0xFFFFFF, 0, 0xFFFFFF},
                   {number, ShapeLeft, "EnvelopeLeft", 0, -farAway, farAway, "%.0f"},
                   {number, ShapeTop, "EnvelopeTop", 0, -farAway, farAway, "%.0f"},
                   {.kind = FilterValue::Combo,
                    .control = ShapeTurn,
                    .name = "EnvelopeTransf",
                    .usual = 0,
                    .most = 5,
                    .items = {ShapeUpright, ShapeTurnedRight, ShapeTurnedLeft, ShapeMirroredSideways,
                              ShapeMirroredUpright, ShapeTurnedOver}},
                   {FilterValue::Check, ShapeInvert, "", 0}},
        .change = nullptr,
        .reach = PreviewFilter::Picture};
    return filter;
}

// The folder lies beside the program's own folder, not inside it.
std::string shapesFolder() { return path::join(path::parent(programFolder()), "Envelopes"); }

// At 100 percent, the shape is as high as a wide picture, or as wide as a tall one.
SIZE shapeSize(HIMAGE shape, SIZE picture, int percent) {
    // Only one side is fitted. In a picture of 1200 x 800, a square shape becomes 800 x 800 at 100
    // percent, but one of 2:1 becomes 1600 x 800 and sticks out. Square pictures go by their
    // width.
    const double aspect = double(KBLWidth(shape)) / KBLHeight(shape);
    const SIZE whole = picture.cx > picture.cy ? SIZE{int(picture.cy * aspect), picture.cy}
                                               : SIZE{picture.cx, int(picture.cx / aspect)};
    return {int(whole.cx * percent * 0.01), int(whole.cy * percent * 0.01)};
}

OwnedImage turned(OwnedImage image, int turn) {
    // Indexed by the position in the turn list of ownFilter(), so both must keep the same order.
    // Entries 3 and 4 are 0 because mirroring is done in place by the flip below.
    constexpr int degrees[] = {0, 90, 270, 0, 0, 180};
    if (turn == 3 || turn == 4) KBLFlipImage(image.get(), turn == 3 ? 1 : 2);
    if (turn < 0 || size_t(turn) >= std::size(degrees) || !degrees[turn]) return image;
    OwnedImage result(KBLRotateImage(image.get(), degrees[turn], 0, nullptr));
    // If the rotation fails, the mask is used unturned rather than lost.
    return result ? std::move(result) : std::move(image);
}
} // namespace

CEnvelopePage::CEnvelopePage()
    : CPictureFilterPage(ownFilter()) {}

const MessageMap& CEnvelopePage::GetMessageMap() const {
    static const MessageMap map{
        CPictureFilterPage::GetMessageMap(),
        notify(LVN_ITEMCHANGED, ShapeList, &CEnvelopePage::OnShapeChosen),
    };
    return map;
}

bool CEnvelopePage::OnInitDialog() {
    CPictureFilterPage::OnInitDialog();
    list.Attach(GetDlgItem(*this, ShapeList));
    listShapes();
    // chosen is still -1, so OnShapeChosen() ignores the notification of this selection and the
    // mask is loaded just once, below.
    list.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    chosen = 0;
    loadShape();
    return true;
}

void CEnvelopePage::ResetDefaults() {
    // The turn is left out because it is already part of the loaded mask. Resetting the number
    // without loading the mask again would make the two disagree.
    for (const FilterValue& value : filter.values)
        if (value.control != ShapeTurn) values[value.control] = value.usual;
    ShowValues();
}

// ---- shapes ---------------------------------------------------------------------------------------------------------

void CEnvelopePage::listShapes() {
    list.Setup({.width = shapeSide, .height = shapeSide, .textHeight = 1});
    list.SetIconSpacing(cellWidth, cellHeight);
    list.DeleteAllItems();
    names.clear();
    const std::string folder = shapesFolder();
    // A folder that can't be read counts as empty; the list stays empty and no shape is loaded.
    for (const FileInfo& file : listFolder(folder, previewMask).valueOr({}))
        names.push_back(file.name);
    // Must come before the items are inserted, since an index in the list is used as an index into
    // names.
    std::ranges::sort(names);
    for (std::string& name : names) {
        OwnedImage preview(KBLLoadImage(nullptr, path::join(folder, name).c_str(), nullptr));
        if (preview && KBLbpp(preview.get()) < 24) preview.reset(KblMakeTrueColor(preview.get()));
        // A preview that couldn't be loaded still gets its item, as a missing one would shift all
        // later indices against names.
        list.InsertItem({}, preview.release());
        // Only now, since loading the preview needed the full name: preview_star.gif becomes
        // star.gif, the mask that loadShape() opens.
        name.erase(0, previewPrefix.size());
    }
}

void CEnvelopePage::loadShape() {
    OwnedImage mask;
    if (chosen >= 0 && size_t(chosen) < names.size())
        mask.reset(KBLLoadImage(nullptr, path::join(shapesFolder(), names[size_t(chosen)]).c_str(), nullptr));
    // A new object replaces the old one instead of changing it, so functions already made by
    // MakeChange() keep the mask they started with.
    shape = mask ? std::make_shared<const OwnedImage>(turned(std::move(mask), values[ShapeTurn])) : nullptr;
    limitMoves();
}

// Lets the user move even the largest shape completely out of the picture.
void CEnvelopePage::limitMoves() {
    const HIMAGE picture = preview ? preview->GetSourceImage() : 0;
    if (!picture || !shape) return;
    // The shape starts centred. For a picture 1200 wide and a square shape of at most 2400, the
    // limit is 1800, which puts the left edge at -600 + 1800 = 1200, just outside.
    const SIZE size{KBLWidth(picture), KBLHeight(picture)}, largest = shapeSize(shape->get(), size, largestPart);
    LimitNumber(ShapeLeft, (size.cx + largest.cx) / 2);
    LimitNumber(ShapeTop, (size.cy + largest.cy) / 2);
}

void CEnvelopePage::OnShapeChosen() {
    const int now = list.GetSelectedItem();
    // While the selection moves, the list also reports moments with nothing selected; the last
    // shape stays in use then.
    if (chosen < 0 || now < 0 || now == chosen) return;
    chosen = now;
    loadShape();
    Refresh();
}

void CEnvelopePage::OnValueChanged(int control) {
    TakeValues();
    // Loads from the file again, because turning the mask in memory would add to its previous
    // turn.
    if (control == ShapeTurn) loadShape();
    Refresh();
}

// ---- pictures -------------------------------------------------------------------------------------------------------

CEnvelopePage::Change CEnvelopePage::MakeChange() {
    return [shape = shape, values = values](HIMAGE source, float scale) {
        OwnedImage target(KBLCreateImageFrom(source, 0));
        // Without a mask, the target goes back as it was created; null means that it couldn't be
        // created.
        if (!shape || !target) return target.release();
        const FilterCall call{values, source, target.get(), scale};
        const SIZE picture{KBLWidth(source), KBLHeight(source)};
        const SIZE size = shapeSize(shape->get(), picture, call[ShapeProportion]);
        // Offsets are in pixels of the full picture and need the scale: 100 becomes 25 at 0.25.
        // The size doesn't, as it comes from the already scaled source.
        const int left = (picture.cx - size.cx) / 2 + int(float(call[ShapeLeft]) * scale);
        const int top = (picture.cy - size.cy) / 2 + int(float(call[ShapeTop]) * scale);
        Envelope(source, target.get(), shape->get(), {left, top, left + size.cx - 1, top + size.cy - 1},
                 COLORREF(call[ShapeGround]), call.length(ShapeBlur, 0), call[ShapeInvert]);
        return target.release();
    };
}
