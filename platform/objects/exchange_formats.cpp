/*
 * Translates between the clipboard formats of a data object and the MIME types of other programs.
 * For outgoing data, offeredTypes() lists the types without converting the contents, and
 * renderType() converts one of them when it is requested. For incoming data, receivedFormats()
 * lists the formats that the types can give, and receiveFormat() produces one. Both directions are
 * driven by a table, offers and receipts. Registered formats outside the tables pass through as
 * unchanged bytes, under a type made from their name, which typeOfName() and formatOfType() must
 * build and take apart in the same way.
 */
#include "platform/objects/exchange_formats.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/base/bytes.h"
#include "platform/base/memory_block.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/dropped_contents.h"
#include "platform/objects/picture_forms.h"
#include "platform/objects/png.h"
#include "platform/objects/shell_link.h"
#include "platform/objects/uri_list.h"

namespace {
using Bytes = std::vector<uint8_t>;

// The same bit as DROPEFFECT_MOVE.
constexpr DWORD moveEffect = 2;
const char preferredEffect[] = "Preferred DropEffect";
const char copiedFiles[] = "x-special/gnome-copied-files";    // "copy" or "cut", then the URIs
const char mateCopiedFiles[] = "x-special/mate-copied-files"; // the same
const char cutSelection[] = "application/x-kde-cutselection"; // "1" if the files in the URI list were cut
// Office programs know enhanced metafiles by this type alone.
const char officeMetafile[] = "application/x-openoffice-emf;windows_formatname=\"Image EMF\"";
const char ownPrefix[] = "application/x-photo-suite."; // followed by the name of a format that only the suite uses

Bytes toBytes(std::string_view text) { return {text.begin(), text.end()}; }
Bytes fetch(IDataObject& data, UINT format) {
    const FORMATETC wanted = formatFor(format);
    STGMEDIUM medium;
    if (FAILED(data.GetData(&wanted, &medium))) return {};
    Bytes bytes = bytesOf(medium);
    ReleaseStgMedium(&medium);
    return bytes;
}

bool has(IDataObject& data, UINT format) {
    const FORMATETC wanted = formatFor(format);
    return data.QueryGetData(&wanted) == S_OK;
}

// ---- formats for other programs ---------------------------------------------------------------------------------

Bytes renderText(IDataObject& data) {
    if (has(data, CF_UNICODETEXT)) {
        const Bytes bytes = fetch(data, CF_UNICODETEXT);
        // An odd last byte is dropped. The bytes are copied because a byte buffer needn't be
        // aligned for 16-bit characters.
        std::u16string text(bytes.size() / 2, u'\0');
        std::memcpy(text.data(), bytes.data(), text.size() * 2);
        // A memory block can be larger than its text, so the text ends at the first zero. Without
        // one, find() returns npos and min() keeps everything.
        text.resize(std::min(text.find(u'\0'), text.size()));
        return toBytes(fromUtf16(text));
    }
    Bytes text = fetch(data, CF_TEXT);
    // These bytes go out as they are, without a conversion, also for the type that promises UTF-8.
    text.erase(std::find(text.begin(), text.end(), 0), text.end());
    return text;
}

Pixels pictureOf(IDataObject& data) {
    // A DIB is preferred, as its bytes are complete in themselves. A bitmap is a handle and has to
    // be read before the medium is released.
    if (has(data, CF_DIB)) return pixelsFromDib(fetch(data, CF_DIB));
    const FORMATETC wanted = formatFor(CF_BITMAP);
    STGMEDIUM medium;
    if (FAILED(data.GetData(&wanted, &medium))) return nullptr;
    const Pixels shared = pixelsOfBitmap(medium.hBitmap);
    Pixels picture = shared ? trueColor(*shared) : nullptr;
    ReleaseStgMedium(&medium);
    return picture;
}

Bytes renderPng(IDataObject& data) {
    const Pixels picture = pictureOf(data);
    return picture ? writePng(*picture) : Bytes();
}

Bytes renderBmp(IDataObject& data) {
    const Pixels picture = pictureOf(data);
    return picture ? bmpFromPixels(*picture) : Bytes();
}

std::vector<std::string> filesOf(IDataObject& data) {
    const FORMATETC wanted = formatFor(CF_HDROP);
    STGMEDIUM medium;
    // Without a file list, this writes the dropped contents to disk. Code that only wants to know
    // whether there are files should query the formats instead.
    if (FAILED(data.GetData(&wanted, &medium))) return droppedContents(data);
    auto files = GetDropFiles(medium.hGlobal);
    ReleaseStgMedium(&medium);
    return files;
}

bool isSuiteLink(const std::string& file) { return path::hasExtension(file, ".lnk"); }

// Other programs can't read the suite's link files, so they get the targets. They must not move these, even if the
// links were cut. The targets aren't accessed, since their disk may not answer.
std::vector<std::string> filesForOthers(IDataObject& data) {
    // A link that can't be read stays in the list under its own path.
    std::vector<std::string> files = filesOf(data);
    for (std::string& file : files)
        if (const auto link = isSuiteLink(file) ? readShellLink(file) : std::nullopt) file = link->target;
    return files;
}
bool isCut(IDataObject& data) {
    // The flags are in the lowest byte: 2 (move) means cut, 5 (copy and link) means copied. With
    // suite links the answer is no, since the receiver would move the targets.
    const Bytes effect = fetch(data, RegisterClipboardFormat(preferredEffect));
    return !effect.empty() && effect[0] & moveEffect && !holdsSuiteLinks(data);
}

Bytes renderUriList(IDataObject& data) { return toBytes(uriList(filesForOthers(data), "\r\n") + "\r\n"); }
Bytes renderCopiedFiles(IDataObject& data) {
    return toBytes((isCut(data) ? "cut\n" : "copy\n") + uriList(filesForOthers(data), "\n"));
}
Bytes renderCutSelection(IDataObject& data) { return toBytes(isCut(data) ? "1" : "0"); }

// Converts an old metafile, without changing its size, for programs that can only read enhanced ones.
HENHMETAFILE enhanced(const METAFILEPICT& old) {
    const bool hasSize = old.xExt != 0 || old.yExt != 0; // hairlines may be 0 high
    // Signs are dropped, and at least 1 is used, so that a hairline doesn't get an empty frame.
    const RECT frame = {0, 0, std::max(std::abs(old.xExt), 1), std::max(std::abs(old.yExt), 1)}; // in 0.01 mm
    // Without a frame, GDI computes one from what is drawn.
    const HDC dc = CreateEnhMetaFile(nullptr, hasSize ? &frame : nullptr);
    // Rounded down, since other programs cut what extends beyond the frame.
    const auto pixels = [&](LONG length, int resolution, int size) {
        // Hundredths of a millimetre to pixels: with 1920 pixels on 480 mm, a length of 1010 gives
        // 40.4, thus 40. A length of 10 gives 0.4, which is raised to 1, as an extent of 0 is
        // invalid.
        return std::max(1, int(std::floor(length / 100.0 * GetDeviceCaps(dc, resolution) / GetDeviceCaps(dc, size))));
    };
    // Must come before the viewport is set, because GDI ignores viewport extents in the fixed
    // mapping modes.
    SetMapMode(dc, MM_ANISOTROPIC);
    if (hasSize) SetViewportExtEx(dc, pixels(frame.right, HORZRES, HORZSIZE), pixels(frame.bottom, VERTRES, VERTSIZE));
    PlayMetaFile(dc, old.hMF);
    return CloseEnhMetaFile(dc);
}

Bytes renderMetafile(IDataObject& data) {
    // An enhanced metafile is passed on directly; the old kind is converted only if there is no
    // other.
    const FORMATETC wanted = formatFor(has(data, CF_ENHMETAFILE) ? CF_ENHMETAFILE : CF_METAFILEPICT);
    STGMEDIUM medium;
    if (FAILED(data.GetData(&wanted, &medium))) return {};
    Bytes bits;
    // The tymed tells which handle the medium contains. For the old kind, the lock ends with this
    // statement, before the medium is released, and the size is checked before the structure is
    // read.
    if (medium.tymed == TYMED_ENHMF)
        bits = GetEnhMetaFileBits(medium.hEnhMetaFile);
    else if (BlockLock<METAFILEPICT> old(medium.hMetaFilePict); old && old.size() >= sizeof(METAFILEPICT))
        bits = TakeEnhMetaFileBits(enhanced(*old.get()));
    ReleaseStgMedium(&medium);
    return bits;
}

// The three values of METAFILEPICT, then the records.
Bytes renderMetafilePicture(IDataObject& data) {
    const FORMATETC wanted = formatFor(CF_METAFILEPICT);
    STGMEDIUM medium;
    if (FAILED(data.GetData(&wanted, &medium))) return {};
    Bytes bytes;
    if (BlockLock<METAFILEPICT> picture(medium.hMetaFilePict); picture && picture.size() >= sizeof(METAFILEPICT)) {
        // Three 32-bit values, 12 bytes in total. The handle in the structure means nothing to
        // another process, so the records themselves follow. receiveMetafilePicture() reads the
        // same layout.
        const int32_t measures[] = {picture->mm, picture->xExt, picture->yExt};
        const Bytes bits = GetMetaFileBitsEx(picture->hMF);
        bytes.assign(reinterpret_cast<const uint8_t*>(measures), reinterpret_cast<const uint8_t*>(measures + 3));
        bytes.insert(bytes.end(), bits.begin(), bits.end());
    }
    ReleaseStgMedium(&medium);
    return bytes;
}

// An omitted second format is 0, which offeredTypes() skips.
struct Offer {
    const char* type;
    UINT formats[2]; // one of them is enough
    Bytes (*render)(IDataObject& data);
};
// The types are offered in this order, ahead of the registered formats.
constexpr Offer offers[] = {
    {"text/plain", {CF_UNICODETEXT, CF_TEXT}, renderText},
    {"text/plain;charset=utf-8", {CF_UNICODETEXT, CF_TEXT}, renderText},
    {"image/png", {CF_DIB, CF_BITMAP}, renderPng},
    {"image/bmp", {CF_DIB, CF_BITMAP}, renderBmp},
    {"text/uri-list", {CF_HDROP}, renderUriList},
    {copiedFiles, {CF_HDROP}, renderCopiedFiles},
    {mateCopiedFiles, {CF_HDROP}, renderCopiedFiles},
    {cutSelection, {CF_HDROP}, renderCutSelection},
    {"image/x-emf", {CF_ENHMETAFILE, CF_METAFILEPICT}, renderMetafile},
    {officeMetafile, {CF_ENHMETAFILE, CF_METAFILEPICT}, renderMetafile},
    {"application/x-photo-suite-metafile", {CF_METAFILEPICT}, renderMetafilePicture},
};

// Registered formats for which there is a standard MIME type.
struct KnownName {
    const char *name, *type;
};
constexpr KnownName knownNames[] = {{"Rich Text Format", "text/rtf"}, {"Csv", "text/csv"}};

std::string replaced(std::string text, std::string_view what, std::string_view with) {
    // The search goes on behind the inserted text, so a replacement is never replaced again.
    for (size_t at = text.find(what); at != text.npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
    return text;
}

// "Csv" becomes "text/csv", and "own drag" becomes "application/x-photo-suite.own%20drag".
std::string typeOfName(const std::string& name) {
    for (const KnownName& known : knownNames)
        if (equalNoCase(name, known.name)) return known.type;
    return ownPrefix + replaced(name, " ", "%20"); // MIME types can't contain blanks
}

// The reverse of typeOfName(). Returns 0 for types that are neither known nor the suite's own.
// Registering a name again gives the same number, so the result can be compared with cfFormat.
UINT formatOfType(const std::string& type) {
    for (const KnownName& known : knownNames)
        if (type == known.type) return RegisterClipboardFormat(known.name);
    if (!type.starts_with(ownPrefix)) return 0;
    // The size of the array includes the final zero, which isn't part of the prefix.
    return RegisterClipboardFormat(replaced(type.substr(sizeof ownPrefix - 1), "%20", " "));
}

// ---- formats of other programs ----------------------------------------------------------------------------------

HGLOBAL blockOf(std::span<const uint8_t> bytes, size_t endingZeros = 0) {
    // The block is zeroed, so the extra bytes terminate the text: "Hi" as UTF-16 needs 4 + 2
    // bytes. If the allocation fails, the result is null, which receiveFormat() detects.
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT, bytes.size() + endingZeros);
    if (BlockLock target(block); target && !bytes.empty()) std::memcpy(target.get(), bytes.data(), bytes.size());
    return block;
}

bool receiveText(const Bytes& bytes, STGMEDIUM& medium) {
    medium.hGlobal = blockOf(bytes, 1);
    return true;
}
bool receiveWideText(const Bytes& bytes, STGMEDIUM& medium) {
    const std::u16string text = toUtf16(asText(bytes));
    medium.hGlobal = blockOf({reinterpret_cast<const uint8_t*>(text.data()), text.size() * 2}, 2);
    return true;
}
Pixels receivedPicture(const Bytes& bytes) {
    // The bytes decide, not the MIME type: what can't be read as PNG is tried as BMP. Transparent
    // parts are put on white.
    if (const Pixels png = readPng(bytes)) return overWhite(*png);
    return pixelsFromBmp(bytes);
}
bool receiveDib(const Bytes& bytes, STGMEDIUM& medium) {
    const Pixels picture = receivedPicture(bytes);
    if (picture) medium.hGlobal = blockOf(dibFromPixels(*picture));
    return picture != nullptr;
}
bool receiveBitmap(const Bytes& bytes, STGMEDIUM& medium) {
    const Pixels picture = receivedPicture(bytes);
    if (picture) medium.hBitmap = bitmapFromPixels(picture);
    return picture != nullptr;
}
// File managers name files on phones and servers by addresses such as "mtp://" and "smb://".
std::string mountedPath(const std::string& address) {
    // Other lines are comments, or what was dragged from a web browser. The desktop's answer can take long.
    if (address.find("://") == address.npos || address.starts_with('#') || address.starts_with("http")) return {};
    // Loaded on first use and kept. A failed attempt is remembered as well, and then the result
    // stays empty.
    static const auto module = loadModule("DesktopService");
    auto* const find = module ? procAddress<FindMountedPath>(*module, "findMountedPath") : nullptr;
    std::string path;
    if (find) find(address, path);
    return path;
}
bool receiveFiles(const Bytes& bytes, STGMEDIUM& medium) {
    // If no line yields a path, the format is refused rather than delivered as an empty list.
    const auto paths = pathsInUriList(asText(bytes), mountedPath);
    if (!paths.empty()) medium.hGlobal = CreateDropFiles(paths);
    return !paths.empty();
}
bool receiveEffect(const Bytes& bytes, STGMEDIUM& medium) {
    // Covers both notations: "cut" at the start of a file manager's list, and the "1" of the KDE
    // type. Anything else counts as copied.
    const bool cut = asText(bytes).starts_with("cut") || asText(bytes).starts_with("1");
    const DWORD effect = cut ? moveEffect : 1 | 4; // 1: copy, 4: link
    medium.hGlobal = blockOf({reinterpret_cast<const uint8_t*>(&effect), sizeof effect});
    return true;
}
bool receiveMetafile(const Bytes& bytes, STGMEDIUM& medium) {
    medium.hEnhMetaFile = SetEnhMetaFileBits(bytes);
    return medium.hEnhMetaFile != nullptr;
}
bool receiveMetafilePicture(const Bytes& bytes, STGMEDIUM& medium) {
    int32_t measures[3];
    // There must be at least one byte of records after the 12 bytes of measures.
    if (bytes.size() <= sizeof measures) return false;
    std::memcpy(measures, bytes.data(), sizeof measures);
    const METAFILEPICT picture{measures[0], measures[1], measures[2],
                               SetMetaFileBitsEx(std::span(bytes).subspan(sizeof measures))};
    if (!picture.hMF) return false;
    // The block contains the metafile's handle, so both now belong to the medium, and releasing it
    // deletes both.
    medium.hMetaFilePict = blockOf({reinterpret_cast<const uint8_t*>(&picture), sizeof picture});
    return true;
}

struct Receipt {
    UINT format;          // 0: "Preferred DropEffect", whose number is assigned by RegisterClipboardFormat()
    const char* types[4]; // in the order of preference
    bool (*receive)(const Bytes& bytes, STGMEDIUM& medium);
};
// receivedFormats() lists the formats in this order.
constexpr Receipt receipts[] = {
    {CF_UNICODETEXT, {"text/plain;charset=utf-8", "UTF8_STRING", "text/plain", "STRING"}, receiveWideText},
    {CF_TEXT, {"text/plain;charset=utf-8", "UTF8_STRING", "text/plain", "STRING"}, receiveText},
    {CF_DIB, {"image/png", "image/bmp", "image/x-bmp", "image/x-MS-bmp"}, receiveDib},
    {CF_BITMAP, {"image/png", "image/bmp", "image/x-bmp", "image/x-MS-bmp"}, receiveBitmap},
    {CF_HDROP, {"text/uri-list"}, receiveFiles},
    {0, {copiedFiles, mateCopiedFiles, cutSelection}, receiveEffect},
    {CF_ENHMETAFILE, {"image/x-emf", officeMetafile}, receiveMetafile},
    {CF_METAFILEPICT, {"application/x-photo-suite-metafile"}, receiveMetafilePicture},
};

UINT numberOf(const Receipt& receipt) {
    return receipt.format ? receipt.format : RegisterClipboardFormat(preferredEffect);
}

// The receipt's order counts, not the sender's: for "image/bmp" followed by "image/png", PNG is
// chosen.
const char* typeFor(const Receipt& receipt, const std::vector<std::string>& types) {
    for (const char* type : receipt.types)
        if (type && std::find(types.begin(), types.end(), type) != types.end()) return type;
    return nullptr;
}

} // namespace

// Decides which kind of medium belongs to a format. receiveFormat() relies on this both to check a
// request and to label its result, so a new kind of handle needs a case here.
FORMATETC formatFor(UINT clipboardFormat) {
    FORMATETC format;
    format.cfFormat = WORD(clipboardFormat);
    switch (clipboardFormat) {
    case CF_BITMAP: format.tymed = TYMED_GDI; break;
    case CF_METAFILEPICT: format.tymed = TYMED_MFPICT; break;
    case CF_ENHMETAFILE: format.tymed = TYMED_ENHMF; break;
    default: format.tymed = TYMED_HGLOBAL; break;
    }
    return format;
}

// Leaves the medium to the caller, who has to release it. A memory block is returned in its full
// size, which can exceed the data.
std::vector<uint8_t> bytesOf(const STGMEDIUM& medium) {
    if (medium.tymed == TYMED_HGLOBAL) {
        BlockLock bytes(medium.hGlobal);
        return bytes ? Bytes(bytes.get(), bytes.get() + bytes.size()) : Bytes();
    }
    Bytes all;
    if (medium.tymed != TYMED_ISTREAM || !medium.pstm) return all;
    // The source may have left the position at the end after writing.
    medium.pstm->Seek(0, STREAM_SEEK_SET, nullptr);
    // Starts with 1 only to enter the loop, which ends when a read returns nothing. After an error
    // the pieces read so far are discarded, so that no truncated data is passed on.
    for (uint32_t read = 1; read > 0;) {
        uint8_t piece[16384];
        if (FAILED(medium.pstm->Read(piece, sizeof piece, &read))) return {};
        all.insert(all.end(), piece, piece + read);
    }
    return all;
}

bool holdsSuiteLinks(IDataObject& data) {
    // The format is queried first. Otherwise filesOf() would write dropped contents to disk just
    // to list the types.
    return has(data, CF_HDROP) && std::ranges::any_of(filesOf(data), isSuiteLink);
}

std::vector<std::string> offeredTypes(IDataObject& data, OfferedBy way) {
    std::vector<std::string> types;
    for (const Offer& offer : offers)
        if (has(data, offer.formats[0]) || (offer.formats[1] && has(data, offer.formats[1])))
            types.push_back(offer.type);
    // From the clipboard, other programs would paste such a file, which they can't show, instead of the picture.
    if (way == OfferedBy::drag && !has(data, CF_HDROP) && hasDroppedContents(data)) types.push_back("text/uri-list");

    const bool areLinks = holdsSuiteLinks(data);
    Holder<IEnumFORMATETC> formats;
    if (FAILED(data.EnumFormatEtc(DATADIR_GET, formats.out())) || !formats) return types;
    FORMATETC format;
    for (uint32_t fetched = 0; formats->Next(1, &format, &fetched) == S_OK;) {
        const std::string name = GetClipboardFormatName(format.cfFormat);
        // Predefined formats have no registered name; the table takes care of them. Media other
        // than blocks and streams can't be turned into bytes by bytesOf().
        if (name.empty() || !(format.tymed & (TYMED_HGLOBAL | TYMED_ISTREAM))) continue;
        // Other processes of the suite get the targets, too, and would move them.
        if (areLinks && name == preferredEffect) continue;
        // A source may list a format more than once, for example for each medium, but its type is
        // offered once.
        if (std::string type = typeOfName(name); std::find(types.begin(), types.end(), type) == types.end())
            types.push_back(std::move(type));
    }
    return types;
}

std::vector<uint8_t> renderType(IDataObject& data, const std::string& type) {
    // The table comes first, so its types are always converted. Other types are looked up by the
    // name they contain.
    for (const Offer& offer : offers)
        if (type == offer.type) return offer.render(data);
    const UINT format = formatOfType(type);
    if (!format) return {};
    FORMATETC wanted = formatFor(format);
    // offeredTypes() also accepts formats that exist only as a stream, so these must be requested,
    // too.
    wanted.tymed |= TYMED_ISTREAM;
    STGMEDIUM medium;
    if (FAILED(data.GetData(&wanted, &medium))) return {};
    Bytes bytes = bytesOf(medium);
    ReleaseStgMedium(&medium);
    return bytes;
}

std::vector<FORMATETC> receivedFormats(const std::vector<std::string>& types) {
    std::vector<FORMATETC> formats;
    auto add = [&](UINT number) {
        const bool known =
            std::any_of(formats.begin(), formats.end(), [&](const FORMATETC& each) { return each.cfFormat == number; });
        // A format can be reached in two ways: the drop effect comes from a file manager's type
        // and also from the suite's own type for it. It is listed once, and 0 means that a type
        // has no format.
        if (number && !known) formats.push_back(formatFor(number));
    };
    for (const Receipt& receipt : receipts)
        if (typeFor(receipt, types)) add(numberOf(receipt));
    for (const std::string& type : types)
        add(formatOfType(type));
    return formats;
}

HRESULT receiveFormat(const HostData& data, const std::vector<std::string>& types, const FORMATETC& format,
                      STGMEDIUM* medium) {
    // The caller must accept the usual medium. A request for CF_TEXT as a stream alone fails here,
    // before data is fetched.
    const FORMATETC usual = formatFor(format.cfFormat);
    if (!(usual.tymed & format.tymed)) return DV_E_TYMED;
    *medium = {};
    medium->tymed = usual.tymed;
    bool received = false;
    // If the suite's own format is available, it is used unchanged. Otherwise, a MIME type is converted.
    for (const std::string& type : types)
        if (formatOfType(type) == format.cfFormat) {
            // The suite's own types stand for registered formats, for which formatFor() always
            // chooses a memory block.
            medium->hGlobal = blockOf(data.data(type));
            received = true;
            break;
        }
    for (const Receipt& receipt : receipts) {
        // Nothing is converted once the unchanged format was found or a receipt has succeeded.
        const char* type = !received && numberOf(receipt) == format.cfFormat ? typeFor(receipt, types) : nullptr;
        if (type) received = receipt.receive(data.data(type), *medium);
    }
    // Some receive functions report success without checking their allocation, so the handle is
    // tested as well. On failure the medium is emptied, and the caller doesn't see a tymed without
    // data.
    if (received && medium->handle) return S_OK;
    *medium = {};
    return DV_E_FORMATETC;
}
