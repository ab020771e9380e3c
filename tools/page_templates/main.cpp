// Creates the templates for printed pages: page_templates RESOURCES PICTURES TARGET. Each "<name>.ini" becomes a
// package "<name>.KPT". Its icon shows the page with pictures from the folder PICTURES.
#include <algorithm>
#include <cstdio>
#include <map>

#include "common/drawing/files.h"
#include "common/drawing/layers.h"
#include "drawing/document/document_data.h"
#include "drawing/document/object_records.h"
#include "drawing/objects/built_in_styles.h"
#include "drawing/objects/picture_record.h"
#include "drawing/objects/styled_text.h"
#include "drawing/objects/styles.h"
#include "drawing/services/class_table.h"
#include "drawing/services/library.h"
#include "drawing/services/open_documents.h"
#include "imaging/core/formats.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/saving.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "tools/page_templates/page_plan.h"

namespace {
// The layers of a page, identified by their index. The last one contains objects that are only visible in the template.
enum Layer : int { below, places, between, titles, descriptions, header, footer, above, onlyHere, layerCount };

constexpr uint32_t placeColor = 0xE2E2E2, signColor = 0xB4B4B4, quietText = 0x606060, paperColor = 0xFFFFFF;
constexpr int iconSide = 140; // twice the size in lists

// A document with a single page that is built in memory. After the constructor has set up the
// layers, the other methods add styles and objects, and save() or draw() gives the result. Places
// are relative to the left top corner of the page. The methods can be const because they change
// the document behind the holders and not the members.
class Page {
public:
    explicit Page(SIZE size) {
        document = createObject<IVnxDocument>(CLSID_VnxDocument);
        document->InitNew(1, true, false, nullptr, &size);
        document->GetStyleTable(styles.out());
        Holder<IVnxVirtualLayers> layers;
        document->GetVirtualLayers(layers.out());
        // Adds eight layers, from "Layer 8" down to "Layer 1", each below the earlier ones. So the
        // index in Layer is one less than the number in the name: `titles`, 3, is "Layer 4". The
        // layer that existed before ends up on top as `onlyHere`.
        for (int layer = 0; layer < layerCount - 1; ++layer) { // inserts the layers below the existing one
            const int ids[] = {IVnxVirtualLayers::name, IVnxVirtualLayers::visible, IVnxVirtualLayers::printable};
            const std::string name = "Layer " + std::to_string(layerCount - 1 - layer);
            // The values match `ids` by position. The first one is a bare pointer, so `name` must
            // exist until AddLayer returns.
            intptr_t values[] = {reinterpret_cast<intptr_t>(name.c_str()), true, true};
            layers->AddLayer(-1, nullptr, ids, values, 3);
        }
        document->GetPageRect(&sheet);
    }

    int32_t fill(uint32_t rgb) const {
        tagVNXFILLSTYLEDATA data;
        data.kind = tagVNXFILLSTYLEDATA::solid;
        data.setColor({0, rgb, 0});
        return add(makeStyle(CLSID_VnxFillStyle, &data, sizeof data));
    }

    void shape(const CLSID& id, const RECT& place, int32_t filledWith, Layer layer) const {
        const auto object = createObject<IVnxDrawObject>(id);
        object->Init(document.get());
        object->SetFrame(onPage(place).data());
        // Without a pen only the filled area is visible, so a border has to be made from two
        // areas, as in makeExample().
        object->SetStyle(penRole, IVnxStyleList::noStyle);
        object->SetStyle(fillRole, filledWith);
        document->InsertCustomObject(object.get(), 1, layer, nullptr);
    }

    void text(const PlannedText& planned, const std::string& characters, uint32_t rgb, Layer layer) const {
        // Styles refer to each other by id, so they are added from the inside out: the fill, the
        // font that uses it, the paragraph with this font and finally the text.
        const int32_t font = add(makeFont({"Inter", 0, float(planned.points), 1, fill(rgb), IVnxStyleList::noStyle}));
        const uint32_t alignment = planned.centred ? tagVNXPARAGRAPHSTYLEDATA::centred : tagVNXPARAGRAPHSTYLEDATA::left;
        const int32_t paragraph = add(makeParagraph({alignment, 1}, font));
        const auto object = createObject<IVnxDrawObject>(CLSID_VnxTextObject);
        object->Init(document.get());
        object->SetFrame(onPage(planned.place()).data());
        object->SetStyle(textRole, add(makeText({{paragraph, {{characters}}}})));
        document->InsertCustomObject(object.get(), 1, layer, nullptr);
    }

    int32_t pictureOf(const std::string& file) const {
        // The path starts at offset 40, which is also the value stored at offset 36, and one more
        // byte follows it. A path of 7 characters gives a record of 48 bytes.
        const auto size = uint32_t(41 + file.size());
        RecordBlock named(size);
        RecordWriter writer(named.data(), recordBitmapStyle, size);
        writer.header()->reserved = uint32_t(PictureSource::path);
        writer.put(36, 40);
        writer.putBytes(40, file.data(), file.size());
        return addPicture(std::move(named));
    }
    // The record holds the handle of the image in its last four bytes, and the caller keeps the
    // ownership. A temporary image, as in makeTemplate(), lives until this call has returned.
    int32_t pictureOf(const OwnedImage& image) const {
        constexpr uint32_t size = 36;
        RecordBlock held(size);
        RecordWriter(held.data(), recordBitmapStyle, size).put(32, int32_t(image.get()));
        return addPicture(std::move(held));
    }
    // Pictures go to the layer `places`. The frame, the fit and the style are all passed in one
    // record, so no calls of SetFrame or SetStyle are needed.
    void picture(int32_t style, const RECT& place, BitmapBody::Fit fit = BitmapBody::trimmed) const {
        const StyleReference shown[] = {{style, bitmapRole}};
        RecordBlock record = makeShapeRecord(recordBitmap, onPage(place), BitmapBody{fit}, shown);
        const auto object = createObject<IVnxDrawObject>(CLSID_VnxBitmapObject);
        object->Init(document.get());
        object->WriteData(record.header());
        document->InsertCustomObject(object.get(), 1, places, nullptr);
    }

    bool save(const std::string& path) const {
        // Only S_OK counts as saved, so other success codes are reported as a failure, too.
        return Holder<IVnxDocumentFile>::query(document.get())->SaveFile(path.c_str(), true) == S_OK;
    }

    OwnedImage draw(int longestSide) const {
        // Scales the page so that its longer side gets `longestSide` pixels. A page of 21000 x
        // 29700 drawn with 140 becomes 98 x 140, as the division rounds down. The product is
        // calculated in 64 bits, since it can exceed an int for large pages.
        const int longest = std::max(sheet.width(), sheet.height());
        const SIZE size = {int(int64_t(sheet.width()) * longestSide / longest),
                           int(int64_t(sheet.height()) * longestSide / longest)};
        OwnedImage image(KBLCreateImage(size.cx, size.cy, 24));
        const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
        const DrawRequest request = {.source = sheet, .device = {.quality = DrawDevice::smooth}, .background = &white};
        document->DrawPageToBitmaps(KBLGetBitmap(image.get()), nullptr, {0, 0, size.cx, size.cy}, request);
        return image;
    }

private:
    // Moves a place by the origin of the page: with sheet.left at 100, a left edge of 50 becomes
    // 150.
    ObjectFrame onPage(const RECT& place) const {
        return frameAround(
            {sheet.left + place.left, sheet.top + place.top, sheet.left + place.right, sheet.top + place.bottom});
    }
    int32_t addPicture(RecordBlock record) const {
        const auto style = createObject<IVnxStyle>(CLSID_VnxBitmapStyle);
        // A rejected record gives noStyle instead of an id, and the callers continue with it.
        return SUCCEEDED(style->WriteData(record.header())) ? add(style) : int32_t(IVnxStyleList::noStyle);
    }
    int32_t add(const Holder<IVnxStyle>& style) const {
        int32_t id = IVnxStyleList::noStyle;
        styles->AddStyle(style.get(), &id);
        return id;
    }

    Holder<IVnxDocument> document;
    Holder<IVnxStyleList> styles;
    RECT sheet;
};

// Draws the placeholder for a picture: a grey area with a symbol of a hill and the sun in its middle. It is a single
// picture, so that the symbol moves with the area.
OwnedImage drawPlace(SIZE size) {
    // Sets the resolution of the placeholder: an area of 60000 x 40000 is drawn with 300 x 200
    // pixels.
    constexpr int unitsPerPixel = 200;
    const Page page(size);
    // The symbol is 8 units wide, a quarter of the shorter side: for 60000 x 40000 a unit is 1250
    // and the symbol 10000 wide. The limit of 60000 stops its growth at a unit of 1875.
    const int unit = std::min({size.cx, size.cy, 60000}) / 32, x = size.cx / 2, y = size.cy / 2;
    const auto box = [&](int left, int top, int right, int bottom) {
        return RECT{x + left * unit, y + top * unit, x + right * unit, y + bottom * unit};
    };
    const int32_t ground = page.fill(placeColor), sign = page.fill(signColor);
    page.shape(CLSID_VnxRectangle, {0, 0, size.cx, size.cy}, ground, below);
    // The order of these calls matters, since they share a layer and later shapes cover earlier
    // ones. The second rectangle is half a unit smaller on each side and leaves a frame of the
    // first one. The circle and the bar are then drawn inside it.
    page.shape(CLSID_VnxRectangle, box(-4, -3, 4, 3), sign, above);
    page.shape(CLSID_VnxRectangle,
               {x - 4 * unit + unit / 2, y - 3 * unit + unit / 2, x + 4 * unit - unit / 2, y + 3 * unit - unit / 2},
               ground, above);
    page.shape(CLSID_VnxEllipse, box(-3, -2, -1, 0), sign, above);
    page.shape(CLSID_VnxRectangle, box(-3, 1, 3, 2), sign, above);
    return page.draw(std::max(size.cx, size.cy) / unitsPerPixel);
}

Page makeTemplate(const PagePlan& plan) {
    Page page(plan.size);
    std::map<std::pair<int, int>, int32_t> pictures; // by width and height
    for (const RECT& place : plan.pictures) {
        // Places of the same size share one placeholder, so it is drawn and stored once. A new
        // entry has no useful value until the next line sets it.
        const auto [picture, isNew] = pictures.try_emplace({place.width(), place.height()});
        if (isNew) picture->second = page.pictureOf(drawPlace({place.width(), place.height()}));
        page.picture(picture->second, place);
    }
    if (plan.header) page.text(*plan.header, "Header", 0, header);
    if (plan.footer) page.text(*plan.footer, "Footer", quietText, footer);
    for (const PlannedText& title : plan.titles)
        page.text(title, "Title", 0, titles);
    for (const PlannedText& description : plan.descriptions)
        page.text(description, "Description", quietText, descriptions);
    return page;
}

Page makeExample(const PagePlan& plan, const std::vector<std::string>& pictures, size_t first) {
    Page page(plan.size);
    // The page needs a border, since lists are white in the light skin, too.
    const int edge = int(std::max(plan.size.cx, plan.size.cy) * 2 / iconSide);
    page.shape(CLSID_VnxRectangle, {0, 0, plan.size.cx, plan.size.cy}, page.fill(signColor), below);
    // Covers the grey page except for the edge, which remains as the border. Both areas are in the
    // same layer, so this one must come second.
    page.shape(CLSID_VnxRectangle, {edge, edge, plan.size.cx - edge, plan.size.cy - edge}, page.fill(paperColor),
               below);
    // Continues with the first picture after the last one: with 5 pictures and `first` at 4, three
    // places show the pictures 4, 0 and 1. The list must not be empty, which main() checks.
    for (const RECT& place : plan.pictures)
        page.picture(page.pictureOf(pictures[first++ % pictures.size()]), place,
                     plan.showsWholePictures ? BitmapBody::whole : BitmapBody::trimmed);
    return page;
}

Result<void> write(const std::string& path, const std::string& text) {
    auto file = File::open(path, FileMode::create);
    if (!file) return file.error();
    const auto written = file->write(text);
    // The result of close() is returned as well, so an error that only appears while closing isn't
    // lost.
    return written ? file->close() : written;
}

bool make(const std::string& source, const std::vector<std::string>& pictures, size_t firstPicture,
          const std::string& target) {
    // A file that can't be read is treated like an empty one.
    const std::string text = readTextFile(source).valueOr("");
    const std::string folder = path::join(target, path::baseName(source) + ".KPT");
    const PagePlan plan{IniText(text)};
    // The steps run in this order and end at the first failure. A plan without pictures is
    // rejected before anything is created, and the folder must exist before the files are written
    // to it. Files written before a failure remain.
    return !plan.pictures.empty() && createFolders(folder) && write(path::join(folder, "details.ini"), text) &&
           makeTemplate(plan).save(path::join(folder, "page.kmp")) &&
           KBLSaveImage(makeExample(plan, pictures, firstPicture).draw(iconSide).get(),
                        path::join(folder, "icon.bmp").c_str(), bmpFormat, 0, 0, nullptr);
}

// A folder that can't be listed gives an empty list, which main() handles like a folder without
// matching files.
std::vector<std::string> filesIn(const std::string& folder, std::string_view masks) {
    std::vector<std::string> files;
    for (const FileInfo& info : listFolder(folder, masks).valueOr({}))
        files.push_back(path::join(folder, info.name));
    return files;
}
} // namespace

int main(int count, char** arguments) {
    if (count != 4) return std::puts("page_templates RESOURCES PICTURES TARGET"), 2;
    // Must succeed before the first document is created. KmfDone() below is its counterpart and
    // runs when the pages, which are local to make(), are gone.
    if (KmfInit(0, 0, nullptr) < 0) return 1;
    const auto pictures = filesIn(arguments[2], "*.jpg");
    // Starts with 1 if there are no pictures, so the exit code reports this even without any
    // template to create.
    int failures = pictures.empty();
    size_t number = 0; // the number of the first picture, so that each icon shows others
    for (const std::string& source : filesIn(arguments[1], "*.ini")) {
        // Without pictures make() isn't called, and each template is reported as failed. Otherwise
        // `number` advances for each template, even if make() fails.
        if (!pictures.empty() && make(source, pictures, number++, arguments[3])) continue;
        std::printf("%s makes no template\n", source.c_str());
        ++failures;
    }
    KmfDone(0);
    return failures > 0;
}
