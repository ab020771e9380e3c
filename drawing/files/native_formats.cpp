// The formats that the library itself registers.
#include <algorithm>
#include <cstring>

#include "KVect5Res_files_ids.h"
#include "common/drawing/formats.h"
#include "drawing/files/drawing_data.h"
#include "drawing/files/native_file.h"
#include "drawing/services/format_registry.h"
#include "drawing/services/host.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/places.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/component.h"

namespace {
// Describes two drawing formats as rows of a table and wraps each row in a component that answers
// the registry's questions. A probe goes from CFormat to the test function of its row, which looks
// at a stream, a data object or a compound file. The filter that does the reading is merely named
// by its class id. A format whose filter lives in a separate module is offered if that module's
// file exists.
bool isNativeStream(IVnxStream& stream) {
    NativeHeader head;
    // The probe must leave the stream where it was, since whoever opens the source afterwards
    // reads the same header. The position is restored even if the read fails.
    stream.Command(IVnxStream::savePosition);
    const bool isRead = stream.Read(&head, sizeof head, nullptr) == S_OK;
    stream.Command(IVnxStream::restorePosition);
    // The header is looked at after a complete read, because its bytes mean nothing otherwise.
    return isRead && head.isKnown();
}
bool isNative(const CSourceRef& source) {
    // Contents that are a stream are judged by their header alone. A data object is asked for the
    // clipboard format if there is no stream.
    if (const auto stream = Holder<IVnxStream>::query(source.contents.get())) return isNativeStream(*stream);
    const auto data = Holder<IDataObject>::query(source.contents.get());
    FORMATETC format;
    format.cfFormat = WORD(RegisterClipboardFormat(drawingClipboardFormat));
    return data && data->QueryGetData(&format) == S_OK;
}

// Files of version 3 are compound files that contain a header.
bool isVersion3(const CSourceRef& source) {
    Holder<IStorage> storage;
    Holder<IStream> stream;
    // The checks below stop at the first failure, so a source that isn't a file never reaches the
    // storage calls. A stream shorter than these 8 bytes fails by its count, and the second number
    // decides.
    uint32_t head[2] = {}, count = 0;
    return source.kind == CSourceRef::file &&
           SUCCEEDED(StgOpenStorage(source.path.c_str(), STGM_READ | STGM_SHARE_DENY_WRITE, storage.out())) &&
           SUCCEEDED(storage->OpenStream("Header", STGM_READ | STGM_SHARE_EXCLUSIVE, stream.out())) &&
           SUCCEEDED(stream->Read(head, sizeof head, &count)) && count == sizeof head && head[1] == 0x24522690;
}

// Joins the given extensions with those the drawing library reads itself, separated by semicolons.
// Those already in the text are left out: "abc" with the formats abc and xyz gives "abc;xyz". An
// empty start gets no leading semicolon.
std::string ownExtensions(const std::string& others) {
    std::string all = others;
    for (const DrawingFileFormat& format : drawingFileFormats)
        if (format.reader == DrawingFileFormat::byDrawingLibrary && all.find(format.extension) == all.npos)
            all += (all.empty() ? "" : ";") + std::string(format.extension);
    return all;
}

// What distinguishes one format from another. CFormat keeps a reference to its row, so rows must
// outlive the formats.
struct FormatRow {
    const char* tag;
    uint32_t flags;
    CLSID filter;
    bool (*isOf)(const CSourceRef& source);
    const char* module; // the module with the filter; null: this library
    const char* otherExtensions = "";
};
constexpr uint32_t drawings = 2; // category of drawings
// The position of a row is the template argument of make, so a new row also needs its make in the
// list at the end.
constexpr FormatRow rows[] = {
    {"KMF40",
     IVnxFormat::opens | IVnxFormat::imports | IVnxFormat::readsData | IVnxFormat::saves | IVnxFormat::writesData |
         IVnxFormat::usesStreams,
     CLSID_VnxNativeFilter, isNative, nullptr},
    {"KMF30", IVnxFormat::opens | IVnxFormat::imports, CLSID_VnxVersion3Filter, isVersion3, "Ie5kmf3x", version3Backup},
};

class CFormat final : public Component<IVnxFormat> {
public:
    explicit CFormat(const FormatRow& row)
        : row(row)
        , filterText(typeInDialogs(libraryText(KVect5Res_ids::DrawingFiles), extensions)) {}

    uint32_t GetCategory() override { return drawings; }
    uint32_t GetFlags() override { return row.flags; }
    const char* GetVersionTag() override { return row.tag; }
    const char* GetExtensions(uint32_t subIndex) override { return subIndex == 0 ? extensions.c_str() : nullptr; }
    const char* GetFilterText(uint32_t subIndex) override { // users see both as a single file type
        return subIndex == 0 && !row.module ? filterText.c_str() : nullptr;
    }
    // Zero means that the format fits; a null source counts as not fitting.
    int Probe(const CSourceRef* source) override { return source && row.isOf(*source) ? 0 : 1; }
    HRESULT GetFilterClsid(CLSID* id) override {
        if (!id) return E_INVALIDARG;
        *id = row.filter;
        return S_OK;
    }
    // Returns how many descriptors there are, or how many were written. Without a buffer the
    // answer is 1, with room for none it is 0, and a row without readsData, such as KMF30, gives 0
    // in both cases.
    uint32_t GetImportDataObjectFormats(tagVnxFormatDescriptor* formats, uint32_t room) override {
        if (!(row.flags & readsData)) return 0;
        if (formats && room > 0)
            *formats = {RegisterClipboardFormat(drawingClipboardFormat), TYMED_HGLOBAL, DVASPECT_CONTENT};
        return formats ? std::min(room, 1u) : 1;
    }
    int CheckOption(intptr_t) override { return 0; }

private:
    const FormatRow& row;
    // Must stay between row and filterText: members are initialized in the order of declaration,
    // and each of these needs the one before.
    const std::string extensions = ownExtensions(row.otherExtensions);
    const std::string filterText;
};

// Gives an empty holder if the row's module is absent. For KMF30 the file is libIe5kmf3x.so in the
// library's folder; KMF40 has no module and needs no file.
template <size_t index>
Holder<IVnxFormat> make() {
    const FormatRow& row = rows[index];
    if (row.module && !fileExists(path::join(libraryFolder(), std::string("lib") + row.module + ".so"))) return {};
    return Holder<IVnxFormat>::take(new CFormat(row));
}
const LibraryFormats formats{make<0>, make<1>};
} // namespace
