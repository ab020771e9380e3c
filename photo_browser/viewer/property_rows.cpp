/*
 * Builds the names and values of a property list in two independent parts: GetFileRows() works
 * from the path and the file system, GetContentRows() from the loaded content, whose type selects
 * the helpers. These append to a shared Rows object, so the order of the calls is the order on the
 * screen. Each content group puts its separator first, before any check that may end it early, so
 * a group without data still leaves an empty row.
 */
#include "photo_browser/viewer/property_rows.h"

#include <algorithm>
#include <fmt/format.h>

#include "KPX5Res_columns_ids.h"
#include "KPX5Res_viewer_ids.h"
#include "common/drawing/document.h"
#include "common/drawing/layers.h"
#include "common/drawing/units.h"
#include "imaging/animation/flic.h"
#include "imaging/animation/frames.h"
#include "imaging/core/images.h"
#include "imaging/core/pages.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/info_template.h"
#include "photo_browser/base/shot_texts.h"
#include "photo_browser/viewer/media_time.h"
#include "photo_browser/viewer/picture_facts.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/media/player.h"
#include "platform/shell/file_types.h"
#include "platform/shell/size_text.h"
#include "platform/shell/volumes.h"

namespace ids = KPX5Res_ids;

namespace {
class Rows {
public:
    void add(UINT name, std::string value) { rows.push_back({GetAppText(name), std::move(value)}); }
    void add(UINT name, int value) { add(name, std::to_string(value)); }
    void gap() { rows.emplace_back(); }
    std::vector<PropertyRow> rows;
};

void addPicture(Rows& rows, const std::string& path, HIMAGE image) {
    rows.gap();
    const PictureFacts facts = PictureFacts::Of(path, image);
    std::string pixels = facts.GetPixelText();
    // The page count is added only for several pages, in parentheses after the pixel text.
    if (const int pages = KblGetPageCount(image); pages > 1)
        pixels += fmt::format(" ({}: {})", GetAppText(ids::DrawingPages), pages);
    rows.add(ids::PixelsColumn, pixels);
    // Multiplies in 64 bits: 30000 x 30000 pixels with 24 bits take about 90,000 bytes a row and
    // 2.7 billion in all, too many for a 32-bit int.
    const int64_t bytes = int64_t(KBLCalcScanBytes(facts.width, facts.bitsPerPixel)) * facts.height;
    rows.add(ids::MemoryColumn, facts.IsKnown() ? FormatFileSize(bytes) : "");
    // Both values must be known; otherwise the row is left out instead of being shown empty.
    if (facts.xDpi >= 1 && facts.yDpi >= 1)
        rows.add(ids::PictureResolution, fmt::format("{} x {}", facts.xDpi, facts.yDpi));
    rows.add(ids::PictureFormat, facts.format);

    // Pairs each row's name with the template that supplies its value. The order of the pairs is
    // the order of the rows.
    static constexpr std::pair<UINT, const char*> shot[] = {
        {ids::TakenColumn, "{PT}"},      {ids::FlashColumn, "{FLASH}"},    {ids::ExposureColumn, "{ET}"},
        {ids::ApertureColumn, "{F}"},    {ids::FocalLengthColumn, "{FL}"}, {ids::IsoColumn, "{ISO}"},
        {ids::AuthorColumn, "{A}"},      {ids::TitleColumn, "{T}"},        {ids::KeywordsColumn, "{K}"},
        {ids::DescriptionColumn, "{D}"}, {ids::PictureAudioNote, "{AUD}"},
    };
    std::vector<std::string> templates;
    for (const auto& [name, text] : shot)
        templates.emplace_back(text);
    // Expands all templates in one call. The loop below relies on values[i] belonging to shot[i],
    // so both lists must keep the same order.
    std::vector<std::string> values = ExpandInfoTemplate(path, templates);
    for (size_t i = 0; i < values.size(); ++i) {
        // {T} leaves out titles that only name the camera, but here the user sees what the file contains.
        if (shot[i].first == ids::TitleColumn) values[i] = ReadShotTexts(path).title;
        rows.add(shot[i].first, values[i]);
    }
}

void addAnimation(Rows& rows, HIMAGE animation) {
    rows.gap();
    tagKblAnimateInfo info;
    if (!KBLGetAnimateInfo(animation, &info)) return;
    rows.add(ids::AnimationFrames, info.frameCount);
    rows.add(ids::AnimationRepetitions,
             info.loopCount <= 0 ? GetAppText(ids::PlayedForever) : std::to_string(info.loopCount));
    rows.add(ids::AnimationText, info.animationText);
}

void addFlic(Rows& rows, const void* flic) {
    rows.gap();
    // The stream arrives as an untyped pointer and is only read here; null leaves just the
    // separator.
    if (flic) rows.add(ids::AnimationFrames, static_cast<const FLICSTREAM*>(flic)->frameCount);
}

void addMedia(Rows& rows, IUnknown* object) {
    rows.gap();
    const auto player = Holder<IMediaPlayer>::query(object);
    const double length = player ? player->duration() : 0;
    // The length serves as both position and limit, so hours appear when the length calls for
    // them. Without a player, the row shows a length of 0.
    rows.add(ids::MediaLength, FormatMediaTime(length, length));
}

// Formats the page size, which is stored in document units.
std::string pageSizeText(IVnxDocument& document, IVnxUnit& unit, const char* abbreviation) {
    IVnxVirtualLayers* found = nullptr;
    if (document.GetVirtualLayers(&found) != S_OK) return {};
    const auto layers = Holder<IVnxVirtualLayers>::take(found);
    const int id = IVnxVirtualLayers::pageSize;
    intptr_t value = 0;
    // The property comes back as an integer that holds the address of a SIZE, so 0 has to be ruled
    // out before the cast below.
    if (layers->AccessLayerProperties(false, IVnxVirtualLayers::documentGeometry, &id, &value, 1) != S_OK || !value)
        return {};
    const SIZE* size = reinterpret_cast<const SIZE*>(value);
    // ToUnits() converts an array of lengths, so both sides are copied into one and converted
    // together.
    const int32_t lengths[2] = {int32_t(size->cx), int32_t(size->cy)};
    double sides[2] = {};
    if (unit.ToUnits(lengths, sides, 2, nullptr, 1) != S_OK) return {};
    // Sides of 210 and 297 with the abbreviation "mm" give "210.00 x 297.00 mm".
    return fmt::format("{:.2f} x {:.2f} {}", sides[0], sides[1], abbreviation);
}

void addDrawing(Rows& rows, IUnknown* object) {
    rows.gap();
    const auto document = Holder<IVnxDocument>::query(object);
    if (!document) return;
    IVnxUnit* found = nullptr;
    // The unit is optional: without it, the rows for unit and page size are missing, but the
    // counts below are still added.
    if (document->GetUnit(&found) == S_OK && found) {
        const auto unit = Holder<IVnxUnit>::take(found);
        const char *name = "", *abbreviation = "";
        unit->GetUnitName(&name);
        unit->GetAbbreviation(&abbreviation);
        rows.add(ids::DrawingUnit, fmt::format("{} ({})", name, abbreviation));
        rows.add(ids::DrawingPageSize, pageSizeText(*document, *unit, abbreviation));
    }
    tagVNXDOCSTATISTICS counts;
    document->GetStatistics(&counts);
    rows.add(ids::DrawingPages, counts.pages);
    rows.add(ids::DrawingLayers, counts.layers);
    // The numbers are indices into counts.objects. They needn't ascend, since the table's order
    // only decides how the rows are arranged.
    static constexpr std::pair<UINT, int> kinds[] = {
        {ids::DrawingCurves, 3},   {ids::DrawingRectangles, 1}, {ids::DrawingEllipses, 2},
        {ids::DrawingPolygons, 4}, {ids::DrawingTexts, 6},      {ids::DrawingTables, 7},
        {ids::DrawingPictures, 5}, {ids::DrawingBlends, 10},    {ids::DrawingGroups, 8},
    };
    for (const auto& [name, kind] : kinds)
        rows.add(name, counts.objects[kind]);
}
} // namespace

std::vector<PropertyRow> GetFileRows(const std::string& path) {
    Rows rows;
    rows.add(ids::NameColumn, path::fileName(path));
    // Keeps the final slash: "a/b/c.gif" gives "a/b/". Without a slash, npos + 1 wraps around to 0
    // and the folder is empty.
    rows.add(ids::FolderColumn, path.substr(0, path.rfind('/') + 1));
    const std::string extension = path::extension(path);
    // Drops the leading dot, so ".gif" becomes "GIF". The minimum is needed for files without
    // extension, since substr(1) throws on an empty string.
    rows.add(ids::ExtensionColumn, upperText(extension.substr(std::min<size_t>(1, extension.size()))));
    // Up to here only the path's text was used. Everything below asks the file system, so a path
    // out of reach ends with three rows.
    if (isOutOfReach(path)) return std::move(rows.rows);
    SHFILEINFO type;
    SHGetFileInfo(path, &type, SHGFI_TYPENAME);
    rows.add(ids::TypeColumn, type.szTypeName);
    const auto found = fileInfo(path);
    const FileInfo info = found ? *found : FileInfo();
    // Folders and files that weren't found keep this row, with an empty value.
    rows.add(ids::SizeColumn, found && !info.isFolder() ? FormatFileSize(int64_t(info.size)) : "");
    rows.add(ids::FileCreated, FormatFileTime(info.created));
    rows.add(ids::ChangedColumn, FormatFileTime(info.written));
    rows.add(ids::FileOpened, FormatFileTime(info.accessed));
    return std::move(rows.rows);
}

std::vector<PropertyRow> GetContentRows(const std::string& path, const KpxLoadedImage& loaded) {
    Rows rows;
    switch (loaded.type) {
    // Falls through on purpose: an animation gets its own group first and then the group of a
    // picture.
    case KpxAnimatedGif: addAnimation(rows, loaded.image); [[fallthrough]];
    case KpxBitmap: addPicture(rows, path, loaded.image); break;
    case KpxDrawing: addDrawing(rows, loaded.object); break;
    case KpxFlic: addFlic(rows, loaded.flic); break;
    case KpxAudio:
    case KpxVideo: addMedia(rows, loaded.object); break;
    default: break;
    }
    return std::move(rows.rows);
}
