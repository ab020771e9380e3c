/*
 * Turns a template document into the parts of a page layout and draws previews of templates.
 * Open() first gives the target the paper and the layers of the template, then reads the places
 * for pictures, puts the decorations on the master page and keeps a copy of the text objects for
 * later pasting. CopiedLayers carries objects between documents and restores their position. That
 * order matters, because pasted objects look for their layers by name. DrawTemplate() works on its
 * own and needs no target.
 */
#include "photo_browser/layouts/page_template.h"

#include <algorithm>

#include "KPX5Res_page_wizard_ids.h"
#include "common/drawing/layers.h"
#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "drawing/document/document_settings.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/object_enumerator.h"
#include "drawing/geometry/matrix.h"
#include "photo_browser/base/application.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/format_text.h"
#include "platform/windows/theme.h"

namespace ids = KPX5Res_ids;

namespace {
using Layers = IVnxVirtualLayers;
// The position in this list is the number of the layer in both documents, so the order has to
// agree with the constants in LayoutLayer.
constexpr UINT layerNames[] = {ids::LayerBelow,        ids::LayerPictures, ids::LayerBetween, ids::LayerTitles,
                               ids::LayerDescriptions, ids::LayerHeaders,  ids::LayerFooters, ids::LayerAbove};
constexpr tagVNXCOPYOPTIONS asObjects = {.metafile = 0, .bitmap = 0, .bitmapDpi = 0};

// Gives the layers the same names in both documents, since copied objects find their layer by its name.
bool setUpLayers(Layers& source, Layers& target) {
    // The values in add() must stand in the same order.
    constexpr int properties[] = {Layers::name, Layers::userValue, Layers::visible, Layers::printable, Layers::locked};
    constexpr int count = int(std::size(properties));
    int last = 0;
    const auto add = [&](const std::string& name, int number, bool isInTemplate) {
        const auto values = [&] {
            return std::array<intptr_t, count>{reinterpret_cast<intptr_t>(name.c_str()), number, true, true, false};
        };
        // One array for each document, so nothing that the first call may write reaches the
        // second.
        auto there = values(), here = values();
        return (!isInTemplate ||
                SUCCEEDED(source.AccessLayerProperties(true, number, properties, there.data(), count))) &&
               SUCCEEDED(target.AddLayer(last, &last, properties, here.data(), count));
    };
    int number = 0;
    for (const UINT name : layerNames)
        if (!add(GetAppText(name), number++, true)) return false;
    // The base layer exists in the target only. The new layers were added behind layer 0, which
    // the target already had. Deleting that one moves them down, so the first name gets number 0
    // and the base layer follows the eight names. Only then does LayoutLayer::base fit as an
    // index.
    return add("@#!BASE_LAYER", LayoutLayer::base, false) && SUCCEEDED(target.DeleteLayer(0)) &&
           SUCCEEDED(target.SetActiveLayer(LayoutLayer::base));
}

bool copyPaper(Layers& source, Layers& target) {
    tagVNXDOCSETTINGS settings;
    if (FAILED(source.GetSettings(&settings))) return false;
    // The decorations are pasted on the master page. Without these flags they would be neither
    // shown nor printed if the template has them switched off.
    settings.flags |= tagVNXDOCSETTINGS::masterVisible | tagVNXDOCSETTINGS::masterPrintable;
    return SUCCEEDED(target.SetSettings(&settings));
}

// Selects all objects on these layers. Returns null if there are none.
const tagSELECTIONINFO* select(IVnxSelection& selection, int page, const std::vector<int>& layers) {
    const tagSELECTIONINFO* info = nullptr;
    // An older selection would otherwise be copied or moved along, and would enlarge the bounds.
    selection.DeselectAll();
    for (const int layer : layers)
        if (FAILED(selection.SelectLayer(page, layer, true))) return nullptr;
    return selection.GetInfo(&info) == S_OK ? info : nullptr;
}
} // namespace

bool CopiedLayers::Copy(IVnxDocument& document, std::vector<int> from) {
    // Kept for Paste(), which has to select the same layers again.
    layers = std::move(from);
    Holder<IVnxSelection> selection;
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    if (!file || FAILED(document.GetSelection(selection.out()))) return false;
    const tagSELECTIONINFO* const info = select(*selection, 1, layers);
    // Empty layers are no failure: `objects` stays null, and Paste() then does nothing.
    if (!info) return true;
    // The top left corner of all copied objects together. It is read before the selection is
    // cleared, since `info` describes the selection.
    corner = {info->bounds.left, info->bounds.top};
    const bool isCopied = SUCCEEDED(file->CreateDataObject(objects.out(), &asObjects));
    selection->DeselectAll();
    return isCopied;
}

// These layers of the page should be empty before the call. Objects that are already there would
// be selected with the pasted ones, distort the bounds and be moved too.
bool CopiedLayers::Paste(IVnxDocument& document, int page) const {
    if (!objects) return true;
    Holder<IVnxSelection> selection;
    const auto file = Holder<IVnxDocumentFile>::query(&document);
    if (!file || FAILED(document.GetSelection(selection.out())) ||
        FAILED(file->Paste(page, 0, objects.get(), 0, &asObjects)))
        return false;
    // Paste() has put the objects in the middle of the page.
    const tagSELECTIONINFO* const info = select(*selection, page, layers);
    // Unlike in Copy(), an empty selection is a failure here, since objects have just been pasted.
    if (!info) return false;
    // One shift for the whole group, so the distances within it stay. If the corner was at 1000,
    // 2000 and the pasted group starts at 1500, 1800, the shift is -500, 200. A shift of zero
    // equals the default matrix and needs no call.
    tagTRANSFORMMATRIX2D back;
    back.dx = double(corner.x) - info->bounds.left;
    back.dy = double(corner.y) - info->bounds.top;
    const bool isPlaced = back == tagTRANSFORMMATRIX2D() || SUCCEEDED(selection->Transform(&back));
    selection->DeselectAll();
    return isPlaced;
}

// The list is also empty if the layer can't be enumerated, so callers can't tell that from a layer
// without objects.
std::vector<tagOBJECTDATA> ObjectsOn(IVnxDocument& document, int page, int layer) {
    std::vector<tagOBJECTDATA> found;
    Holder<IVnxEnumObjects> objects;
    if (FAILED(document.CreateObjectEnum(page, layer, objects.out()))) return found;
    for (tagOBJECTDATA object; objects->Next(&object) == S_OK;)
        found.push_back(object);
    return found;
}

Result<CPageTemplate> CPageTemplate::Open(IVnxLibraryServices& services, const std::string& path,
                                          const Holder<IVnxDocument>& target) {
    const auto failure = [&](UINT text) {
        return Error{E_FAIL, formatText(GetAppText(text), {displayText(path::fileName(path))})};
    };
    Holder<IUnknown> opened;
    // The result isn't looked at here; a document that didn't open is caught by the test of
    // `document` below.
    services.OpenDocument(path.c_str(), opened.out());
    const auto document = Holder<IVnxDocument>::query(opened.get());
    Holder<Layers> source, copied;
    if (!document || FAILED(document->GetVirtualLayers(source.out())) || FAILED(target->GetVirtualLayers(copied.out())))
        return failure(ids::TemplateNotOpened);
    // Must come before anything is pasted into the target, or the objects wouldn't find their
    // layers.
    if (!copyPaper(*source, *copied) || !setUpLayers(*source, *copied)) return failure(ids::TemplateNotOpened);

    CPageTemplate result;
    for (const tagOBJECTDATA& place : ObjectsOn(*document, 1, LayoutLayer::pictures)) {
        Holder<IUnknown> object;
        PlaceCorners corners;
        document->GetObjectImplementation(&place, object.out());
        const auto drawn = Holder<IVnxDrawObject>::query(object.get());
        // Objects without a frame don't become places, and don't count in the comparisons below.
        if (drawn && drawn->GetFrame(corners.data()) == S_OK) result.places.push_back(corners);
    }
    if (result.places.empty()) return failure(ids::TemplateWithoutPlaces);
    // Titles and descriptions count as present only if there is exactly one for each place: four
    // places with three titles give no titles. Header and footer need exactly one object.
    const auto has = [&](int layer, size_t count) { return ObjectsOn(*document, 1, layer).size() == count; };
    result.hasTitles = has(LayoutLayer::titles, result.places.size());
    result.hasDescriptions = has(LayoutLayer::descriptions, result.places.size());
    result.hasHeader = has(LayoutLayer::header, 1);
    result.hasFooter = has(LayoutLayer::footer, 1);

    constexpr int masterPage = 0;
    CopiedLayers decorations;
    using namespace LayoutLayer;
    // The decorations are pasted once, on the master page, and their copy is then dropped. The
    // texts are only copied, since they go on the pages later.
    if (!decorations.Copy(*document, {below, LayoutLayer::between, above}) || !decorations.Paste(*target, masterPage) ||
        !result.texts.Copy(*document, {titles, descriptions, header, footer}))
        return failure(ids::TemplateNotOpened);
    return result;
}

OwnedImage DrawTemplate(IVnxLibraryServices& services, const std::string& path) {
    constexpr int longestSide = 1200, edge = 3; // edge: about one pixel in the reduced preview
    Holder<IUnknown> opened;
    services.OpenDocument(path.c_str(), opened.out());
    const auto document = Holder<IVnxDocument>::query(opened.get());
    RECT sheet;
    if (!document || FAILED(document->GetPageRect(&sheet)) || sheet.empty()) return {};
    // The longer side becomes 1200 pixels. A sheet of 2400 x 1800 units gets the scale 0.5 and
    // 1200 x 900 pixels, and with the edges an image of 1206 x 906. The lower limit of 1 keeps a
    // very narrow sheet from vanishing.
    const double scale = double(longestSide) / std::max(sheet.width(), sheet.height());
    const int width = std::max(cutHalf(sheet.width() * scale), 1),
              height = std::max(cutHalf(sheet.height() * scale), 1);
    OwnedImage image(KBLCreateImage(width + 2 * edge, height + 2 * edge, 24));
    if (!image) return {};
    const uint8_t line = GetRValue(GetSysColor(COLOR_BTNSHADOW)); // grey, so one channel is enough
    // Fills the whole image; the page then covers the middle and leaves a grey frame. The page
    // needs its own white background, or this grey would show through.
    std::fill_n(KBLGetBits(image.get()), KBLSizeImage(image.get()), line);
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    const DrawRequest request = {.source = sheet, .device = {.quality = DrawDevice::smooth}, .background = &white};
    const HRESULT drawn = document->DrawPageToBitmaps(KBLGetBitmap(image.get()), nullptr,
                                                      {edge, edge, width + edge, height + edge}, request);
    // Within a conditional expression a local variable isn't moved by itself, hence std::move().
    return SUCCEEDED(drawn) ? std::move(image) : OwnedImage();
}
