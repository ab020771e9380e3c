/*
 * Turns a document into the streams and inner storages of a compound file and back. Loading checks
 * the header first, since a file that it rules out is read no further, then fills the pictures and
 * text styles, the embedded objects and at last the records of the document itself. Saving builds
 * the records, styles and picture list in memory and writes only when all three have succeeded.
 * Pictures and their files are matched by position in the list alone, so both directions must
 * count in the same way.
 */
#include "v3_engine/document/document_file.h"

#include <cstring>

#include "platform/base/bytes.h"
#include "platform/base/text.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/streams.h"

namespace {
constexpr char headerName[] = "Header", documentName[] = "Vionex_doc.kmf", pagesName[] = "Vionex_pages.kmf";
constexpr char stylesName[] = "TextStyles.kmf", commentName[] = "Comment.txt", previewName[] = "Preview.bmp";
constexpr char bitmapsName[] = "Bitmaps", bitmapListName[] = "BitmapDB.kmf", embeddedName[] = "OleObjects";
constexpr uint32_t readMode = STGM_READ | STGM_SHARE_EXCLUSIVE;
constexpr uint32_t writeMode = STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE;

// Handles count from 1, since both callers increase them before use: the first picture of the list
// is in "Bitmap1.BMI".
std::string bitmapName(size_t handle) { return "Bitmap" + std::to_string(handle) + ".BMI"; }

// Copies the smallest of three lengths: that of the stream, the one the header states for itself,
// and that of the struct. A stream of 60 bytes which states 104 thus fills the fields up to and
// including `oldestReader`.
HRESULT readHeader(IStorage& from, CV3FileHeader& header) {
    std::vector<uint8_t> bytes;
    const HRESULT result = readStream(from, headerName, bytes);
    if (FAILED(result)) return result;
    uint32_t size = 0;
    if (bytes.size() < sizeof size) return STG_E_READFAULT;
    std::memcpy(&size, bytes.data(), sizeof size);
    // Clears the defaults of the constructor too. Otherwise a stream too short to hold the magic
    // number would pass the check below with the default one.
    std::memset(static_cast<void*>(&header), 0, sizeof header);
    std::memcpy(static_cast<void*>(&header), bytes.data(), std::min({bytes.size(), size_t(size), sizeof header}));
    // The file's own `version` isn't compared. A later format still opens as long as its
    // `oldestReader` isn't above 0x30000.
    const bool isKnown = header.magic == CV3FileHeader().magic && header.oldestReader <= CV3FileHeader::formatVersion;
    return isKnown ? S_OK : STG_E_READFAULT;
}

// Gives false for a stream that can't be read as well as for a damaged one. After damage the pool
// is emptied, so that no half-read entries remain.
template <typename Pool>
bool readPool(IStorage& from, const char* name, Pool& pool, const ArchiveContext& context) {
    std::vector<uint8_t> bytes;
    if (FAILED(readStream(from, name, bytes))) return false;
    CV3Archive archive(bytes);
    archive.context = context;
    archive.context.stream = name;
    pool.Exchange(archive);
    if (archive.Failed()) pool.Clear();
    return !archive.Failed();
}

// If the data of a picture are missing, its entry stays empty.
bool readPictures(IStorage& from, CV3Pictures& pictures, const ArchiveContext& context) {
    Holder<IStorage> bitmaps;
    if (FAILED(from.OpenStorage(bitmapsName, readMode, bitmaps.out()))) return false;
    if (!readPool(*bitmaps, bitmapListName, pictures, context)) return false;
    size_t handle = 0;
    for (const auto& entry : pictures.GetList()) {
        std::vector<uint8_t> bytes;
        // The handle is increased before the tests, so that unused pictures keep their numbers. If
        // the second of three has no uses, the third is still read from "Bitmap3.BMI".
        if (++handle; (*entry)->uses > 0 && SUCCEEDED(readStream(*bitmaps, bitmapName(handle), bytes)))
            (*entry)->value = CV3Image(std::move(bytes));
    }
    return true;
}

// Later versions may store further records behind the document; they are skipped.
HRESULT readRecords(IStorage& from, const ArchiveContext& context, CV3DocData& document) {
    std::vector<uint8_t> bytes;
    const HRESULT result = readStream(from, documentName, bytes);
    if (FAILED(result)) return result;
    CV3Archive archive(bytes);
    archive.context = context;
    archive.context.stream = documentName;
    bool isFound = false;
    // Only the first object record fills the document; later ones and the end marker itself go
    // through SkipRecord. A stream that is intact but has no object record counts as unreadable
    // too.
    for (uint32_t kind = 0; kind != CV3Archive::endMarker && !archive.Failed();) {
        kind = archive.PeekHeader().kind;
        if (kind != CV3Archive::object || isFound) {
            archive.SkipRecord();
        } else {
            archive.Record(document);
            isFound = true;
        }
    }
    return archive.Failed() || !isFound ? STG_E_READFAULT : S_OK;
}

using Bytes = std::vector<uint8_t>;
// Takes the bytes even if the archive has failed, so callers must check the result before they use
// them.
template <typename Write>
bool make(Bytes& bytes, const ArchiveContext& context, Write write) {
    CV3Archive archive;
    archive.context = context;
    write(archive);
    bytes = archive.TakeBytes();
    return !archive.Failed();
}

CV3FileHeader makeHeader(const CV3DocData& document) {
    CV3FileHeader header;
    header.creator = document.file.creator;
    header.nextEmbedded = document.embedded.GetNextNumber();
    header.pages = uint32_t(document.GetPageCount());
    header.objects = uint32_t(document.CountObjects());
    header.layers = uint32_t(document.GetMasterPage()->layers.GetCount());
    // A shape 20000 units wide is therefore entered as 20 mm.
    constexpr double unit = 0.001; // millimetres in a document unit
    const CV3Bounds bounds = document.GetContentBounds(*document.pages.GetAt(1));
    header.width = bounds.Width() * unit;
    header.height = bounds.Height() * unit;
    return header;
}

// Collects the storages that objects still refer to. Save gets this set, so that storages of
// deleted objects don't get into the new file.
std::set<std::string> usedStorages(const CV3DocData& document) {
    std::set<std::string> used;
    for (const auto& page : document.pages)
        for (const auto& layer : (*page)->layers)
            for (const auto& object : (*layer)->objects)
                if (const std::string name = (*object)->GetStorageName(); !name.empty()) used.insert(name);
    return used;
}

HRESULT writePictures(IStorage& to, const CV3Pictures& pictures, const Bytes& list) {
    Holder<IStorage> bitmaps;
    HRESULT result = to.CreateStorage(bitmapsName, writeMode, bitmaps.out());
    if (SUCCEEDED(result)) result = writeStream(*bitmaps, bitmapListName, list);
    size_t handle = 0;
    for (const auto& entry : pictures.GetList())
        if (++handle; SUCCEEDED(result) && (*entry)->value) {
            const Picture& picture = *(*entry)->value.GetStored();
            const auto file = picture.file();
            // A picture whose bytes no longer have the recorded size ends the saving with E_FAIL,
            // rather than leaving a file that lacks it. The streams of the document have been
            // written by then.
            const bool isLost = file->size() != picture.fileSize();
            result = isLost ? E_FAIL : writeStream(*bitmaps, bitmapName(handle), *file);
        }
    return SUCCEEDED(result) ? bitmaps->Commit(0) : result;
}
} // namespace

HRESULT readDocument(IStorage& from, const ArchiveContext& context, CV3DocData& document) {
    CV3FileHeader header;
    HRESULT result = readHeader(from, header);
    if (FAILED(result)) return result;
    // The lists get only the observer of the caller's context; its other options apply to the
    // document's records alone.
    ArchiveContext lists;
    lists.observe = context.observe;
    const bool hasPictures = readPictures(from, *document.GetPictures(), lists);
    const bool hasStyles = readPool(from, stylesName, *document.GetTextStyles(), lists);
    // Missing or damaged lists don't change `result`. The flag matters when saving: the document
    // then refuses to overwrite its own file, but can be saved to another one.
    document.file.isIncomplete = !hasPictures || !hasStyles;
    document.file.creator = header.creator;
    Holder<IStorage> embedded;
    // A file without this storage is fine, but an error while loading an existing one also keeps
    // the records from being read.
    if (SUCCEEDED(from.OpenStorage(embeddedName, readMode, embedded.out())))
        result = document.embedded.Load(*embedded, header.nextEmbedded);
    if (SUCCEEDED(result)) result = readRecords(from, context, document);
    Bytes comment;
    // The results of this stream and of the preview are ignored on purpose: neither decides
    // whether the drawing opens, and both are read even after an error.
    readStream(from, commentName, comment);
    document.description = toUtf8(asText(comment));
    readStream(from, previewName, document.file.preview);
    return result;
}

HRESULT writeDocument(IStorage& to, const ArchiveContext& context, CV3DocData& document) {
    const CV3FileHeader header = makeHeader(document);
    const std::string comment = fromUtf8(document.description);
    Bytes records, styles, pictures;
    // The chain stops at the first part that fails, and `to` hasn't been touched by then.
    const bool isMade =
        make(records, context,
             [&](CV3Archive& archive) {
                 // The end marker is what the loop in readRecords stops at, so it has to follow
                 // the document's record.
                 archive.Record(document, CV3Archive::Packing::packed);
                 archive.EndMarker();
             }) &&
        make(styles, context, [&](CV3Archive& archive) { document.GetTextStyles()->Exchange(archive); }) &&
        make(pictures, context, [&](CV3Archive& archive) { document.GetPictures()->Exchange(archive); });
    if (!isMade) return STG_E_WRITEFAULT;

    // `makePreview` is null until other code sets it; the preview is then empty, as it is when the
    // settings switch it off. The result is also kept in the document, which is why that isn't
    // const.
    if (!context.keepsPreview)
        document.file.preview = document.settings.savesPreview && makePreview ? makePreview(document) : Bytes();
    const auto bytesOf = [](const void* data, size_t size) {
        return std::span(static_cast<const uint8_t*>(data), size);
    };
    // The spans own nothing: the comment, header and byte vectors above must stay alive and
    // unchanged until the loop has ended. The stream of pages is written empty, and readDocument
    // doesn't open it.
    const std::pair<const char*, std::span<const uint8_t>> streams[] = {
        {commentName, bytesOf(comment.data(), comment.size())},
        {previewName, document.file.preview},
        {headerName, bytesOf(&header, sizeof header)},
        {documentName, records},
        {pagesName, {}},
        {stylesName, styles},
    };
    HRESULT result = WriteClassStg(&to, CLSID_V3File);
    // After the first error the remaining streams are skipped and that error is returned.
    for (const auto& [name, bytes] : streams)
        if (SUCCEEDED(result)) result = writeStream(to, name, bytes);
    if (SUCCEEDED(result)) result = writePictures(to, *document.GetPictures(), pictures);
    return SUCCEEDED(result) ? document.embedded.Save(to, embeddedName, usedStorages(document)) : result;
}
