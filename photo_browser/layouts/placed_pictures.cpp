// How pictures come into the places of pages.
#include <cmath>

#include "KPX5Res_page_wizard_ids.h"
#include "browser_core/previews.h"
#include "common/drawing/selection.h"
#include "drawing/document/object_records.h"
#include "imaging/core/formats.h"
#include "imaging/core/owned_image.h"
#include "imaging/metadata/photograph.h"
#include "photo_browser/base/application.h"
#include "photo_browser/layouts/publish_composer.h"
#include "photo_browser/layouts/record_import.h"
#include "platform/base/numbers.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/format_text.h"

namespace ids = KPX5Res_ids;

namespace {
int32_t distance(POINT a, POINT b) { return cutHalf(std::hypot(double(b.x) - a.x, double(b.y) - a.y)); }

// By PictureFit::Turn: the corners of the place at which those of the picture are.
constexpr size_t cornerOrders[][4] = {{0, 1, 2, 3}, {3, 0, 1, 2}, {2, 3, 0, 1},
                                      {1, 2, 3, 0}, {1, 0, 3, 2}, {3, 2, 1, 0}};

PlaceCorners turned(const PlaceCorners& corners, PictureFit::Turn turn) {
    const auto& order = cornerOrders[turn];
    return {corners[order[0]], corners[order[1]], corners[order[2]], corners[order[3]]};
}

// As it is seen: the file may say that the camera was held upright. 0 x 0: it is no picture.
SIZE shownSize(const std::string& path) {
    const SIZE upright = KblPhotograph(path.c_str()).size(); // known only of photographs
    tagKblFileInfo info{};
    if (upright.cx > 0 || !KBLGetInfoFile(path.c_str(), &info)) return upright;
    return {info.width, info.height};
}

struct PictureRecord {
    ObjectRecordHead head;
    BitmapBody body;
    int32_t style;
    uint32_t role = bitmapRole;
};
static_assert(sizeof(PictureRecord) == 80);

// Puts the picture among the styles of the drawing, and gives its number there; -1: it can't be read.
int32_t importFile(const RecordImport& import, const std::string& path) {
    constexpr uint32_t nameOffset = 36, nameStart = 40;
    const auto size = uint32_t(nameStart + path.size() + 1);
    RecordBlock record(size);
    RecordWriter writer(record.data(), recordBitmapStyle, size);
    writer.header()->reserved = 1; // a path, else an image
    writer.put(nameOffset, nameStart);
    writer.putBytes(nameStart, path.data(), path.size());
    return import.Put(record.header()) ? record.header()->ownStyle : -1;
}
int32_t importImage(const RecordImport& import, HIMAGE image) {
    constexpr uint32_t size = 36, imagePlace = 32;
    if (!image) return -1;
    RecordBlock record(size);
    RecordWriter(record.data(), recordBitmapStyle, size).put(imagePlace, int32_t(image));
    return import.Put(record.header()) ? record.header()->ownStyle : -1;
}
} // namespace

std::optional<tagOBJECTDATA> CPublishComposer::insertPicture(int place, const std::string& path, PictureFit fit) {
    const RecordImport import(*document);
    struct {
        tagVNXTRANSPORTHEADER header = {.size = sizeof(*this), .type = recordPosition};
        int32_t page, layer = LayoutLayer::pictures;
    } position{.page = pageOf(place)};
    if (!import.Put(&position.header)) return {};
    const int32_t style = shownSize(path).cx > 0
                              ? importFile(import, path)
                              : importImage(import, OwnedImage(KpxGetFilePreview(previews, path.c_str())).get());
    if (style < 0) return {};

    PictureRecord picture{.body = {fit.size}, .style = style};
    picture.head.header = {.size = sizeof picture,
                           .type = recordBitmap,
                           .references = 1,
                           .referenceIds = offsetof(PictureRecord, style),
                           .referenceKinds = offsetof(PictureRecord, role)};
    picture.head.frame = turned(cornersOf(place), fit.turn);
    picture.head.width = distance(picture.head.frame[0], picture.head.frame[1]);
    picture.head.height = distance(picture.head.frame[0], picture.head.frame[3]);
    if (!import.Put(&picture.head.header, IVnxRecordSink::selectInserted | IVnxRecordSink::deselectFirst)) return {};
    Holder<IVnxSelection> selection;
    tagOBJECTDATA inserted;
    if (FAILED(document->GetSelection(selection.out())) ||
        FAILED(selection->GetObjectDataAt(selection->GetFirstPosition(), &inserted)))
        return {};
    selection->DeselectAll();
    return inserted;
}

Result<void> CPublishComposer::PlaceImage(int place, const std::string& path, PictureFit fit) {
    const auto inserted = hasPlace(place) ? insertPicture(place, path, fit) : std::nullopt;
    if (!inserted)
        return Error{E_FAIL, formatText(GetAppText(ids::PictureNotPlaced), {displayText(path::fileName(path))})};
    Slot& slot = placed[size_t(place)];
    if (slot.object.complete()) document->DeleteObjects(&slot.object, 1);
    const bool isOther = slot.path != path;
    slot = {{path, fit}, *inserted};
    if (isOther) writePictureTexts(place);
    return {};
}

Result<void> CPublishComposer::PlaceAutomatically(int place, const std::string& path, PictureFit::Size size,
                                                  bool turns) {
    if (document && place == GetPlaceCount() && !InsertPageAfter(GetPageCount()))
        return Error{E_OUTOFMEMORY, GetAppText(ids::PageNotMade)};
    return PlaceImage(place, path, {size, turns ? TurnToFit(place, path) : PictureFit::upright});
}

bool CPublishComposer::ClearPlaceholder(int place) {
    if (!GetSlot(place)) return false;
    Slot& slot = placed[size_t(place)];
    document->DeleteObjects(&slot.object, 1);
    slot = {};
    writePictureTexts(place);
    return true;
}

const CPublishComposer::Placed* CPublishComposer::GetSlot(int place) const {
    return hasPlace(place) && placed[size_t(place)].object.complete() ? &placed[size_t(place)] : nullptr;
}

PictureFit::Turn CPublishComposer::TurnToFit(int place, const std::string& path) const {
    const SIZE shown = hasPlace(place) ? shownSize(path) : SIZE();
    if (shown.cx < 1) return PictureFit::upright;
    const PlaceCorners& corners = cornersOf(place);
    const bool isWide = distance(corners[0], corners[1]) >= distance(corners[0], corners[3]);
    return (shown.cx >= shown.cy) == isWide ? PictureFit::upright : PictureFit::turnedLeft;
}
