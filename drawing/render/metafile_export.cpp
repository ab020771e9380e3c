// Exports a page as a metafile, in colour or as separations in grey.
#include <algorithm>

#include "drawing/painting/metafile_pages.h"
#include "drawing/plugins/file_dialog_calls.h"
#include "drawing/render/page_export.h"
#include "platform/base/bytes.h"
#include "platform/base/numbers.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// Returns the header with the size of the picture, which other programs need to place it. Some of them use it in place
// of the coordinate system that the records set, so both must be the same.
std::string placeableHeader(const RECT& source) {
    constexpr double documentUnitsPerInch = 25400;
    const int unitsPerInch = unitsPerInchInMetafile(source);
    const auto units = [&](int length) {
        return uint16_t(cutHalf(std::abs(length) * unitsPerInch / documentUnitsPerInch));
    };
    const uint16_t words[] = {
        0xCDD7, 0x9AC6, 0, 0, 0, units(source.width()), units(source.height()), uint16_t(unitsPerInch), 0, 0};
    std::string bytes;
    const auto add = [&](uint16_t word) { bytes += {char(word & 0xFF), char(word >> 8)}; };
    uint16_t sum = 0;
    for (const uint16_t word : words) {
        add(word);
        sum ^= word;
    }
    add(sum);
    return bytes;
}

Result<std::string> oldMetafile(const PageExport& wanted, const DrawRequest& request, bool isPlaceable) {
    METAFILEPICT made;
    if (const HRESULT result = wanted.document.GetPageMetafile(&made, request); result != S_OK) return errorOf(result);
    const std::string records(asText(GetMetaFileBitsEx(made.hMF)));
    DeleteMetaFile(made.hMF);
    return isPlaceable ? placeableHeader(wanted.source) + records : records;
}

Result<std::string> newMetafile(const PageExport& wanted, const DrawRequest& request) {
    HENHMETAFILE made = nullptr;
    if (const HRESULT result = wanted.document.GetPageEnhMetafile(&made, request); result != S_OK)
        return errorOf(result);
    return std::string(asText(TakeEnhMetaFileBits(made)));
}
} // namespace

Result<void> exportMetafile(const PageExport& wanted) {
    tagWMFEXPORTOPTIONS options;
    const HWND owner = wanted.request.owner;
    if (owner && FileDlgDoExportWmfDialog(owner, wanted.path.c_str(), &options) != IDOK) return gaveUp();
    DrawRequest request = wanted.drawing(wanted.request.page);
    request.progress = wanted.request.progress;
    request.device.output |= DrawDevice::forOfficePrograms;
    if (options.isSeparateColor) request.device.plate = options.colorSeparate;
    const auto file = path::hasExtension(wanted.path, ".wmf") ? oldMetafile(wanted, request, options.isPlaceableHeader)
                                                              : newMetafile(wanted, request);
    return file ? replaceFile(wanted.path, *file) : file.error();
}
