/*
 * Turns a picture file into an editor that places the picture on the page. A file is first tried
 * as a metafile and then as a bitmap, and the result carries its original size in inches. The
 * editor makes no new object for each frame: it gives the corners to the one that was read, and is
 * over as soon as that has been placed.
 */
#include "v3_engine/editing/picture_maker.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "Ie5kmf3xRes_editing_ids.h"
#include "drawing/plugins/file_dialog_calls.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/stored_picture.h"
#include "platform/base/file.h"
#include "platform/base/numbers.h"
#include "platform/classes/wait_cursor.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/editing/frame_maker.h"
#include "v3_engine/editing/placed_metafile.h"
#include "v3_engine/objects/bitmap.h"
#include "v3_engine/objects/metafile.h"

namespace ids = Ie5kmf3xRes_ids;

namespace {
constexpr double unitsPerInch = 25400;

struct PlacedPicture {
    std::shared_ptr<CV3PictureShape> object; // null if it can't be read
    double width = 0, height = 0;            // its original size, in inches
};

PlacedPicture readPicture(CV3DocData& document, const std::string& path) {
    const auto file = readFile(path);
    if (!file) return {};
    if (PlacedMetafile metafile = readPlacedMetafile(*file); metafile.handle) {
        auto object = std::make_shared<CV3Metafile>();
        object->SetMetafile(std::move(metafile.handle), metafile.window);
        return {std::move(object), metafile.width, metafile.height};
    }
    constexpr double pixelsPerInch = 96;
    OwnedImage image(KblLoadStoredPicture(*file));
    if (!image) return {};
    PlacedPicture picture{nullptr, KBLWidth(image.get()) / pixelsPerInch, KBLHeight(image.get()) / pixelsPerInch};
    auto object = std::make_shared<CV3Bitmap>();
    object->SetDocument(&document);
    // If the image is refused, the size is set but the object stays null, so the caller has to
    // test the object.
    if (object->SetImage(std::move(image))) picture.object = std::move(object);
    return picture;
}

class PictureMaker final : public V3FrameMaker {
public:
    PictureMaker(CV3DocData& document, V3EditView& view, PlacedPicture picture)
        : V3FrameMaker(document, view)
        , picture(std::move(picture)) {}
    bool IsOver() const override { return isPlaced; }

private:
    std::shared_ptr<CV3Object> Make(const Frame& frame) override {
        // A drag can go in any direction. Sorting the coordinates keeps the picture from being
        // mirrored when the drag ends above or to the left of its start.
        const auto [left, right] = std::minmax(frame[0].x, frame[2].x);
        const auto [top, bottom] = std::minmax(frame[0].y, frame[2].y);
        picture.object->SetCorners(frameOf({left, top, right, bottom}), nullptr);
        return picture.object;
    }
    // Pictures that are larger than the page are reduced to its size.
    std::shared_ptr<CV3Object> MakeAt(POINT corner) override {
        const RECT& page = document.GetMeasure().page;
        const double width = picture.width * unitsPerInch, height = picture.height * unitsPerInch;
        // One factor for both directions keeps the proportions. On a page 200000 units wide, a
        // picture of 3000 by 30 pixels would be 793750 units wide, so it is reduced to 200000 by
        // 2000.
        const double part = std::min({1.0, page.width() / width, page.height() / height});
        return Make(frameOf({corner.x, corner.y, cut(corner.x + width * part), cut(corner.y + height * part)}));
    }
    void OnMade(const CV3Place&) override { isPlaced = true; }
    // The height isn't zero, since placePicture refuses such pictures.
    double GetProportion() const override { return picture.width / picture.height; }

    PlacedPicture picture;
    bool isPlaced = false;
};

std::string readableTypes() {
    std::string types;
    KblFormatRecord format;
    // The index runs until the library has no further format. A format named Bitmap with the
    // extension .bmp gives "Bitmap (*.bmp)|*.bmp|".
    for (int i = 0; KBLEnumerateImportFormats(i, &format); ++i)
        types += fmt::format("{} (*{})|*{}|", format.name, format.extension, format.extension);
    // Metafiles are read by readPicture without the imaging library, so their types are added
    // separately.
    return types + engineText(ids::WindowsMetafileType) + engineText(ids::EnhancedMetafileType);
}
} // namespace

std::shared_ptr<V3Editor> placePicture(const std::string& path, CV3DocData& document, V3EditView& view) {
    const CWaitCursor wait;
    PlacedPicture picture = readPicture(document, path);
    if (!picture.object || picture.width <= 0 || picture.height <= 0) return nullptr;
    return std::make_shared<PictureMaker>(document, view, std::move(picture));
}

std::shared_ptr<V3Editor> makePicture(CV3DocData& document, V3EditView& view) {
    std::string path;
    const std::string title = engineText(ids::ChoosePicture);
    if (FileDlgDoOpenDialog(0, "OpenSaveDlgs\\PlacePicture", view.GetWindow(), title.c_str(), readableTypes().c_str(),
                            path, nullptr) != IDOK)
        return nullptr;
    std::shared_ptr<V3Editor> maker = placePicture(path, document, view);
    if (!maker) MessageBox(view.GetWindow(), engineText(ids::PictureNotRead), title, MB_ICONEXCLAMATION);
    return maker;
}
