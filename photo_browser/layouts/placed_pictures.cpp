// Puts pictures into the places of pages.
#include <algorithm>

#include "KPX5Res_page_wizard_ids.h"
#include "common/components/component_calls.h"
#include "drawing/document/object_data.h"
#include "drawing/document/object_records.h"
#include "drawing/document/style.h"
#include "drawing/painting/picture.h"
#include "drawing/services/class_ids.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/photograph.h"
#include "photo_browser/base/application.h"
#include "photo_browser/layouts/publish_composer.h"
#include "platform/base/numbers.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/geometry/plane.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
// The frame's sizes in insertPicture() and the choice of orientation in turnFor() both use this
// measure, so they agree on a place's sides.
int32_t sideBetween(POINT a, POINT b) { return cutHalf(distance(a, b)); }

// For each PictureFit::Turn: the corners of the place, in the order of the picture's corners.
constexpr size_t cornerOrders[][4] = {{0, 1, 2, 3}, {3, 0, 1, 2}, {2, 3, 0, 1},
                                      {1, 2, 3, 0}, {1, 0, 3, 2}, {3, 2, 1, 0}};

// The turn is an index into cornerOrders, whose rows therefore have to keep the order of the enum.
// For turnedLeft the row is {3, 0, 1, 2}: the picture's corner 0 goes to the place's corner 3, and
// its corner 1 to the place's corner 0.
PlaceCorners turned(const PlaceCorners& corners, PictureFit::Turn turn) {
    const auto& order = cornerOrders[turn];
    return {corners[order[0]], corners[order[1]], corners[order[2]], corners[order[3]]};
}

// Returns the size of the upright picture; 0 x 0 if the file isn't a picture.
SIZE shownSize(const std::string& path) {
    // A width of 0 tells PlaceTurned() that it has to place the picture first and measure it
    // afterwards.
    tagKblFileInfo info{};
    return KblGetShownInfo(path.c_str(), &info) ? SIZE{info.width, info.height} : SIZE();
}

// Written to the object as one block. Its header gives the positions of `style` and `role` within
// the block, so both have to stay members of this struct.
struct PictureRecord {
    ObjectRecordHead head;
    BitmapBody body;
    int32_t style;
    uint32_t role = bitmapRole;
};
static_assert(sizeof(PictureRecord) == 80);
} // namespace

// Returns a style with the picture. The caller has to release a reference to it. If the picture is used in another
// place, its style is reused.
int32_t CPublishComposer::pictureStyle(const Holder<IVnxStyleList>& styles, const std::string& path) {
    // An empty slot has no complete object, so only pictures that are really on a page are found.
    const auto shown =
        std::ranges::find_if(placed, [&](const Slot& slot) { return slot.object.complete() && slot.path == path; });
    int32_t style = IVnxStyleList::noStyle;
    if (shown != placed.end()) {
        // The style gets another reference here, so the caller releases it in the same way as one
        // from AddStyle(), and the picture already shown keeps its own.
        style = shown->object.object->implementation()->GetStyle(bitmapRole);
        return SUCCEEDED(styles->AddStyleRef(style)) ? style : IVnxStyleList::noStyle;
    }
    const Holder<IVnxStyle> read = reader.Read(styles, path);
    return read && SUCCEEDED(styles->AddStyle(read.get(), &style)) ? style : IVnxStyleList::noStyle;
}

// Leaves `placed` alone and returns nothing on failure, so that PlaceImage() can decide what
// happens to the picture that is there now.
std::optional<tagOBJECTDATA> CPublishComposer::insertPicture(int place, const std::string& path, PictureFit fit) {
    constexpr uint32_t insideProcess = 1;
    Holder<IVnxStyleList> styles;
    Holder<IVnxDrawObject> object;
    KceCreateInstance(CLSID_VnxBitmapObject, nullptr, insideProcess, IVnxDrawObject::iid, object.outVoid());
    // The result of KceCreateInstance() isn't looked at; a null object stands for its failure and
    // has to be tested before Init().
    if (!object || FAILED(object->Init(document.get())) || FAILED(document->GetStyleTable(styles.out()))) return {};
    const int32_t style = pictureStyle(styles, path);
    if (style == IVnxStyleList::noStyle) return {};

    PictureRecord picture{.body = {fit.size}, .style = style};
    // The record refers to one style. The two offsets say where its id and its role are found.
    picture.head.header = {.size = sizeof picture,
                           .type = recordBitmap,
                           .references = 1,
                           .referenceIds = offsetof(PictureRecord, style),
                           .referenceKinds = offsetof(PictureRecord, role)};
    // The frame has the order of the picture's corners, so the width and height below are those of
    // the picture, not of the place. If the place's sides measure 300 from corner 0 to 1 and 200
    // from 0 to 3, a picture turned left gets width 200 and height 300.
    picture.head.frame = turned(cornersOf(place), fit.turn);
    picture.head.width = sideBetween(picture.head.frame[0], picture.head.frame[1]);
    picture.head.height = sideBetween(picture.head.frame[0], picture.head.frame[3]);
    tagOBJECTDATA inserted;
    // The reference from pictureStyle() is held until both calls are over and is then released
    // whether they succeeded or not.
    const bool isThere =
        SUCCEEDED(object->WriteData(&picture.head.header)) &&
        SUCCEEDED(document->InsertCustomObject(object.get(), pageOf(place), LayoutLayer::pictures, &inserted));
    styles->ReleaseStyleRef(style); // the object has its own reference now
    return isThere ? std::optional(inserted) : std::nullopt;
}

Result<void> CPublishComposer::PlaceImage(int place, const std::string& path, PictureFit fit) {
    // The new picture is inserted while the slot still has the old one. A failure therefore
    // changes nothing, and placing the same file with another fit finds its style in
    // pictureStyle() instead of reading the file again.
    const auto inserted = hasPlace(place) ? insertPicture(place, path, fit) : std::nullopt;
    if (!inserted)
        return Error{E_FAIL, formatText(GetAppText(ids::PictureNotPlaced), {displayText(path::fileName(path))})};
    Slot& slot = placed[size_t(place)];
    if (slot.object.complete()) document->DeleteObjects(&slot.object, 1);
    // Has to be compared before the slot is overwritten. The texts don't depend on the fit, so
    // they stay if only that changes.
    const bool isOther = slot.path != path;
    // This also sets isTurnedToFit back to false; PlaceTurned() sets it afterwards.
    slot = {{path, fit}, *inserted};
    if (isOther) writePictureTexts(place);
    return {};
}

void CPublishComposer::ExpectPictures(const std::vector<std::string>& paths) {
    Holder<IVnxStyleList> styles;
    if (document && SUCCEEDED(document->GetStyleTable(styles.out()))) reader.Expect(styles, paths);
}

Result<void> CPublishComposer::PlaceAutomatically(int place, const std::string& path, PictureFit::Size size,
                                                  bool turns) {
    // With 4 places per page and 2 pages, place 8 is the one after the last: page 3 is added and
    // the place exists. A higher number adds no page and fails in PlaceImage().
    if (document && place == GetPlaceCount() && !InsertPageAfter(GetPageCount()))
        return Error{E_OUTOFMEMORY, GetAppText(ids::PageNotMade)};
    return turns ? PlaceTurned(place, path, size) : PlaceImage(place, path, {size});
}

Result<void> CPublishComposer::PlaceTurned(int place, const std::string& path, PictureFit::Size size) {
    // Without such a place the size stays 0 x 0, so turnFor() isn't called and PlaceImage()
    // reports the error.
    const SIZE shown = hasPlace(place) ? shownSize(path) : SIZE();
    auto result = PlaceImage(place, path, {size, shown.cx > 0 ? turnFor(place, shown) : PictureFit::upright});
    // The size of a drawing is known only after it was placed.
    if (result && shown.cx <= 0)
        if (const PictureFit::Turn turn = turnFor(place, sizeIn(place)); turn != PictureFit::upright)
            result = PlaceImage(place, path, {size, turn});
    if (result) placed[size_t(place)].isTurnedToFit = true;
    return result;
}

// The slot has to be filled, since its object is used without a test. A failure gives 0 x 0, for
// which turnFor() chooses upright.
SIZE CPublishComposer::sizeIn(int place) const {
    Holder<IVnxStyleList> styles;
    if (FAILED(document->GetStyleTable(styles.out()))) return {};
    const int32_t id = placed[size_t(place)].object.object->implementation()->GetStyle(bitmapRole);
    const Holder<IVnxStyle> style = styleOf(styles.get(), id);
    const void* picture = nullptr;
    if (!style || FAILED(style->GetValue(&picture))) return {};
    return static_cast<const Picture*>(picture)->proportions();
}

bool CPublishComposer::ClearPlaceholder(int place) {
    if (!GetSlot(place)) return false;
    Slot& slot = placed[size_t(place)];
    document->DeleteObjects(&slot.object, 1);
    // The slot is emptied before the texts are written, because writePictureTexts() writes empty
    // texts for an empty path.
    slot = {};
    writePictureTexts(place);
    return true;
}

// The result points into `placed`, so it must not be kept while pages are added or deleted.
const CPublishComposer::Placed* CPublishComposer::GetSlot(int place) const {
    return hasPlace(place) && placed[size_t(place)].object.complete() ? &placed[size_t(place)] : nullptr;
}

PictureFit::Turn CPublishComposer::turnFor(int place, SIZE picture) const {
    if (picture.cx < 1) return PictureFit::upright;
    const PlaceCorners& corners = cornersOf(place);
    // The picture is turned if only one of the two is wide: 600 x 400 in a place with the sides
    // 200 and 300 is turned left. Equal sides count as wide.
    const bool isWide = sideBetween(corners[0], corners[1]) >= sideBetween(corners[0], corners[3]);
    return (picture.cx >= picture.cy) == isWide ? PictureFit::upright : PictureFit::turnedLeft;
}
