#include "imaging/drawings/drawing_formats.h"

#include <algorithm>
#include <cstring>

#include "KXL5Res_formats_ids.h"
#include "imaging/core/byte_stream.h"
#include "imaging/core/errors.h"
#include "imaging/core/texts.h"
#include "imaging/drawings/drawings.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
using namespace KXL5Res_ids;

enum Needs { nothing, plots, plotsAndPostScript };
enum Ways { imported = 1, exported = 2, both = imported | exported };
struct Offered {
    int format;
    Needs needs;
    Ways ways;
};
// In the order in which callers list them.
constexpr Offered formats[] = {{wmfDrawing, nothing, both},
                               {emfDrawing, nothing, both},
                               {kmfByNameDrawing, nothing, both},
                               {kmpDrawing, nothing, both},
                               {dxfDrawing, plots, both},
                               {pltDrawing, plots, both},
                               {hglDrawing, plots, both},
                               {epsDrawing, plotsAndPostScript, both},
                               {aiDrawing, plotsAndPostScript, both},
                               {pdfDrawing, plotsAndPostScript, exported},
                               {kbrDrawing, nothing, imported},
                               {kmfDrawing, nothing, imported},
                               {kclDrawing, nothing, imported},
                               {cdrDrawing, plots, imported},
                               {dwgDrawing, plots, imported},
                               {cmxDrawing, plots, imported}};

std::vector<int> offered(Ways way, DrawingFilters filters) {
    std::vector<int> result;
    for (const Offered& each : formats) {
        const bool isReady = each.needs == nothing || (filters.plots && (each.needs == plots || filters.postScript));
        if (each.ways & way && isReady) result.push_back(each.format);
    }
    return result;
}

const std::vector<KblFormatRecord>& drawingFormats() {
    struct Source {
        const char* extension;
        int id, name;
    };
    static const auto all = [] {
        std::vector<KblFormatRecord> records;
        for (const Source& source : {Source{".wmf", wmfDrawing, DrawingWmf},
                                     {".emf", emfDrawing, DrawingEmf},
                                     {".kbr", kbrDrawing, DrawingKbr},
                                     {".kmf", kmfDrawing, DrawingKmf},
                                     {".kmf", kmfByNameDrawing, DrawingKmfPlain},
                                     {".kcl", kclDrawing, DrawingKcl},
                                     {".cdr", cdrDrawing, DrawingCdr},
                                     {".dxf", dxfDrawing, DrawingDxf},
                                     {".plt", pltDrawing, DrawingPlt},
                                     {".hgl", hglDrawing, DrawingHgl},
                                     {".eps", epsDrawing, DrawingEps},
                                     {".ai", aiDrawing, DrawingAi},
                                     {".pdf", pdfDrawing, DrawingPdf},
                                     {".dwg", dwgDrawing, DrawingDwg},
                                     {".cmx", cmxDrawing, DrawingCmx},
                                     {".kmp", kmpDrawing, DrawingKmp}}) {
            KblFormatRecord& record = records.emplace_back(KblFormatRecord{});
            std::strcpy(record.extension, source.extension);
            record.id = source.id;
            std::ranges::copy(cutText(resourceText(source.name), sizeof record.name - 1), record.name);
        }
        return records;
    }();
    return all;
}

int copyListed(const std::vector<int>& formats, int index, KblFormatRecord* out) {
    return index >= 0 && size_t(index) < formats.size() ? KVLGetFormatName(formats[size_t(index)], out) : 0;
}

const std::vector<int>& importList() {
    static const std::vector<int> formats = importedDrawings(DrawingFilters::present());
    return formats;
}

const std::vector<int>& exportList() {
    static const std::vector<int> formats = exportedDrawings(DrawingFilters::present());
    return formats;
}
} // namespace

// The graphic filters make pages, but no document takes them in yet, and none of them reads plots.
DrawingFilters DrawingFilters::present() { return {}; }

std::vector<int> importedDrawings(DrawingFilters filters) { return offered(imported, filters); }
std::vector<int> exportedDrawings(DrawingFilters filters) { return offered(exported, filters); }

DrawingHead::DrawingHead(const char* path) {
    FileStream file(path);
    size = file.read(bytes.data(), bytes.size());
}

DrawingHead::DrawingHead(std::span<const uint8_t> from)
    : size(std::min(from.size(), bytes.size())) {
    std::copy_n(from.begin(), size, bytes.begin());
}

uint16_t DrawingHead::u16(size_t at) const { return uint16_t(bytes[at] | bytes[at + 1] << 8); }
uint32_t DrawingHead::u32(size_t at) const { return u16(at) | uint32_t(u16(at + 2)) << 16; }

bool DrawingHead::isPlacedMetafile() const { return holds(22) && u32(0) == 0x9AC6CDD7; }
bool DrawingHead::isMetafile() const { return isPlacedMetafile() || (holds(22) && u16(0) == 1 && u16(4) == 0x300); }
bool DrawingHead::isKbr() const { return holds(4) && u16(0) == 666 && u16(2) >= 1 && u16(2) <= 5; }
bool DrawingHead::isCompound() const { return holds(8) && u32(0) == 0xE011CFD0 && u32(4) == 0xE11AB1A1; }
bool DrawingHead::isZip() const { return holds(4) && u32(0) == 0x04034B50; }
bool DrawingHead::isPlainKmf() const {
    return holds(bytes.size()) && u32(4) == 0xD4015ADD && u32(8) == 0x12345678 && u32(12) <= 1;
}

Holder<IStream> compoundStream(const char* path, const char* name) {
    const FileAccess access(FileAccess::read);
    Holder<IStorage> storage;
    Holder<IStream> stream;
    if (SUCCEEDED(StgOpenStorage(path, STGM_READ | STGM_SHARE_DENY_WRITE, storage.out())))
        storage->OpenStream(name, STGM_READ | STGM_SHARE_EXCLUSIVE, stream.out());
    return stream;
}

std::optional<std::array<uint8_t, kmfHeaderSize>> compoundKmfHeader(const char* path) {
    const auto stream = compoundStream(path, "Header");
    std::array<uint8_t, kmfHeaderSize> header;
    uint32_t count = 0;
    if (!stream || FAILED(stream->Read(header.data(), kmfHeaderSize, &count)) || count != kmfHeaderSize) return {};
    const DrawingHead numbers(header);
    if (numbers.u32(4) != 0x24522690 || numbers.u32(8) > 0x30000) return {};
    return header;
}

int KVLCountImportFormats() {
    return kxlExported([&] { return int(importList().size()); });
}
int KVLCountExportFormats() {
    return kxlExported([&] { return int(exportList().size()); });
}
int KVLEnumerateImportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyListed(importList(), index, out); });
}
int KVLEnumerateExportFormats(int index, KblFormatRecord* out) {
    return kxlExported([&] { return copyListed(exportList(), index, out); });
}

int KVLGetFormatName(int id, KblFormatRecord* out) {
    return kxlExported([&]() -> int {
        const auto found = std::ranges::find(drawingFormats(), id, &KblFormatRecord::id);
        if (found == drawingFormats().end() || !out) return 0;
        *out = *found;
        return 1;
    });
}

int KVLGetFormatFileExt(const char* path) {
    return kxlExported([&]() -> int {
        if (!path || std::strcmp(path, "*") == 0) return 0;
        const std::string extension = path::extension(path);
        int format = 0; // the last one counts: two share an extension
        for (const KblFormatRecord& record : drawingFormats())
            if (equalAsciiNoCase(extension, record.extension)) format = record.id;
        return format;
    });
}

int KVLGetFormatFileNDA(const char* path) {
    return kxlExported([&] { return path && path::baseName(path) != "*" ? KVLGetFormatFileExt(path) : 0; });
}

int KVLGetFormatFile(const char* path) {
    const int named = KVLGetFormatFileNDA(path);
    const int held = kxlExported([&]() -> int {
        if (!path) return 0;
        const DrawingHead head(path);
        if (head.isMetafile()) return wmfDrawing;
        if (head.isKbr()) return kbrDrawing;
        return (head.isCompound() ? compoundKmfHeader(path).has_value() : head.isPlainKmf()) ? kmfDrawing : 0;
    });
    return held ? held : named;
}

int KVLGetFormatFileOffset(const char* path, int64_t) { return KVLGetFormatFile(path); }
