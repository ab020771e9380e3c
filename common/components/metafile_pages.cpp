/*
 * Turns metafiles from a file or a data object into a GraphicFile with one page, whose picture is
 * an enhanced metafile. Enhanced ones are used as they are; old ones from both sources go through
 * enhanced(), which plays them into a new metafile. Their size comes from the placement stored
 * with them or, failing that, from their window extent.
 */
#include "common/components/metafile_pages.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/base/file.h"
#include "platform/base/memory_block.h"
#include "platform/base/path.h"
#include "platform/base/reader.h"

namespace {
constexpr int frameUnitsPerInch = 2540;

Error damaged() { return {damagedMetafile, "The metafile is damaged or not complete."}; }

// Keeps only the size of the frame and moves it to the origin: a frame from 100 to 2640 becomes a
// box from 0 to 2540, one inch.
GraphicPage pageOf(Owned<HENHMETAFILE> metafile, const std::string& path) {
    RECT frame;
    GetEnhMetaFileFrame(metafile, &frame, nullptr);
    return {std::move(metafile), {0, 0, frame.width(), frame.height()}, frameUnitsPerInch, path::baseName(path)};
}

// The caller's limit, capped at 2 GiB.
uint64_t mostBytes(const ReadOptions& options) { return std::min<uint64_t>(options.limits.memory, 1ull << 31); }

struct Placement {
    SIZE size; // in hundredths of a millimetre, like the frame
    explicit operator bool() const { return size.cx > 0 && size.cy > 0; }
};

// Empty if the key is missing, the data ends early or the units are 0, which length() would divide
// by. With 1440 units per inch, a distance of 720 gives 720 * 2540 / 1440 = 1270, half an inch.
// Corners in reverse order give the same size.
Placement storedPlacement(std::span<const uint8_t> bytes) {
    constexpr uint32_t key = 0x9AC6CDD7;
    ByteReader in(bytes);
    if (in.u32() != key) return {};
    in.skip(2);
    const int left = in.i16(), top = in.i16(), right = in.i16(), bottom = in.i16(), unitsPerInch = in.u16();
    if (in.failed() || unitsPerInch == 0) return {};
    const auto length = [&](int from, int to) { return std::abs(to - from) * frameUnitsPerInch / unitsPerInch; };
    return {{length(left, right), length(top, bottom)}};
}

// True if the end of the file is missing. The rest can be shown, but the user should be told.
bool isCutOff(std::span<const uint8_t> bytes, bool isEnhanced) {
    constexpr size_t enhancedSizeAt = 48, oldSizeAt = 6, placementBytes = 22;
    const bool isPlaced = !isEnhanced && storedPlacement(bytes);
    ByteReader in(bytes);
    // In old metafiles the size is at byte 6, or at 28 behind a placement. If it says 60 words,
    // the file needs 120 bytes. A file that ends before its size field gives false, and the
    // reading itself must then reject it.
    in.skip(isEnhanced ? enhancedSizeAt : oldSizeAt + (isPlaced ? placementBytes : 0));
    const uint64_t size = in.u32();
    // The size of old metafiles is stored in words.
    return !in.failed() && bytes.size() < (isEnhanced ? size : 2 * size);
}

// For files without a stored placement: each unit of the window is taken for a pixel of the screen.
Placement windowPlacement(HDC dc, HMETAFILE metafile) {
    constexpr uint32_t setWindowExtent = 0x020C;
    constexpr int dotsPerInch = 96;
    Placement placement;
    EnumMetaFile(dc, metafile, [&](HDC, MetaHandles&, const MetaRecord& record) {
        if (record.function != setWindowExtent) return true;
        ByteReader in(record.parameters);
        // The record stores the height before the width. An extent of 96 by 48 becomes 2540 by
        // 1270. Only the first such record counts; without one, the placement stays empty.
        const int height = std::abs(in.i16()), width = std::abs(in.i16());
        placement.size = {width * frameUnitsPerInch / dotsPerInch, height * frameUnitsPerInch / dotsPerInch};
        return false;
    });
    return placement;
}

struct OldMetafile {
    HMETAFILE handle;
    ~OldMetafile() { DeleteMetaFile(handle); }
};

// Returns false if the caller cancelled.
bool play(HDC dc, HMETAFILE metafile, size_t size, const FilterProgress& progress) {
    size_t played = 0;
    int percent = 0;
    bool goesOn = true;
    EnumMetaFile(dc, metafile, [&](HDC target, MetaHandles& handles, const MetaRecord& record) {
        PlayMetaFileRecord(target, handles, record);
        // Counts parameters without the record headers, so the last percentage may stay below 100.
        // Progress is reported only when the whole number rises: with a size of 1000, 25 bytes
        // report 2, and 29 report nothing new.
        played += record.parameters.size();
        const int reached = int(played * 100 / size);
        if (progress && reached > std::exchange(percent, reached)) goesOn = progress(reached);
        return goesOn;
    });
    return goesOn;
}

// Has the unused options so that its signature matches readOldMetafile(), as readMetafile()
// chooses between the two.
Result<GraphicPage> readEnhancedMetafile(std::vector<uint8_t> bytes, const std::string& path, const ReadOptions&) {
    Owned<HENHMETAFILE> metafile = SetEnhMetaFileBits(std::move(bytes));
    if (!metafile) return damaged();
    return pageOf(std::move(metafile), path);
}

// Only borrows the metafile; whoever fills this in keeps it alive and frees it.
struct Recording {
    HMETAFILE metafile;
    size_t size; // of its records, in bytes
    Placement place;
};
Result<GraphicPage> enhanced(const Recording& old, const std::string& path, const FilterProgress& progress) {
    const HDC screen = CreateInformationDC();
    const Placement place = old.place ? old.place : windowPlacement(screen, old.metafile);
    const auto pixels = [&](int units, int resolution, int size) {
        // Hundredths of a millimetre to pixels: on a screen of 1920 pixels and 508 mm, 2540 units
        // are 25.4 * 1920 / 508 = 96 pixels.
        return int(std::lround(units / 100.0 * GetDeviceCaps(screen, resolution) / GetDeviceCaps(screen, size)));
    };
    const SIZE size{pixels(place.size.cx, HORZRES, HORZSIZE), pixels(place.size.cy, VERTRES, VERTSIZE)};
    DeleteDC(screen);
    const RECT frame{0, 0, place.size.cx, place.size.cy};
    const HDC dc = CreateEnhMetaFile(nullptr, place ? &frame : nullptr);
    // The viewport extent has an effect only in a scalable mode like this one, where the window
    // extents in the old records are then fitted to it.
    SetMapMode(dc, MM_ANISOTROPIC);
    if (place) SetViewportExtEx(dc, size.cx, size.cy);
    const bool isWhole = play(dc, old.metafile, old.size, progress);
    // Closed even after a cancellation, since this is what ends the dc.
    Owned<HENHMETAFILE> made = CloseEnhMetaFile(dc);
    if (!isWhole) return Error{GraphicFilters::cancelled, "The metafile isn't read to its end."};
    if (!made) return damaged();
    return pageOf(std::move(made), path);
}

Result<GraphicPage> readOldMetafile(std::vector<uint8_t> bytes, const std::string& path, const ReadOptions& options) {
    const OldMetafile metafile{SetMetaFileBitsEx(bytes)};
    if (!metafile.handle) return damaged();
    return enhanced({metafile.handle, bytes.size(), storedPlacement(bytes)}, path, options.progress);
}

Result<GraphicPage> takeOldMetafile(const STGMEDIUM& medium) {
    const BlockLock<METAFILEPICT> picture(medium.hMetaFilePict);
    if (!picture || picture.size() < sizeof(METAFILEPICT) || !picture->hMF) return damaged();
    // If either extent is 0, the placement is empty and enhanced() uses the window extent. The
    // metafile belongs to the medium, so it isn't deleted here.
    const Placement place{{std::abs(picture->xExt), std::abs(picture->yExt)}};
    return enhanced({picture->hMF, GetMetaFileBitsEx(picture->hMF).size(), place}, "", {});
}
} // namespace

bool holdsMetafile(IDataObject& data) {
    return std::ranges::any_of(metafileFormats,
                               [&](const FORMATETC& format) { return data.QueryGetData(&format) == S_OK; });
}

Result<GraphicFile> readMetafile(IDataObject& data) {
    for (const FORMATETC& format : metafileFormats) {
        STGMEDIUM medium;
        if (FAILED(data.GetData(&format, &medium))) continue;
        // The page needs its own copy, because the medium is released before the result is
        // checked, and so after failures too.
        auto page =
            medium.tymed == TYMED_ENHMF ? pageOf(CopyEnhMetaFile(medium.hEnhMetaFile), "") : takeOldMetafile(medium);
        ReleaseStgMedium(&medium);
        if (!page) return page.error();
        GraphicFile file;
        file.pages.push_back(std::move(*page));
        return file;
    }
    return damaged();
}

bool isMetafile(const std::string& path) {
    return path::hasExtension(path, ".emf") || path::hasExtension(path, ".wmf");
}

Result<GraphicFile> readMetafile(const std::string& path, const ReadOptions& options) {
    const bool isEnhanced = path::hasExtension(path, ".emf");
    auto bytes = readFile(path, mostBytes(options));
    if (!bytes) return bytes.error();
    GraphicFile file;
    // Checked before the bytes are moved away. The message reaches the caller only if a page can
    // still be made.
    if (isCutOff(*bytes, isEnhanced)) file.messages.push_back(damaged().text);
    auto page = (isEnhanced ? readEnhancedMetafile : readOldMetafile)(std::move(*bytes), path, options);
    if (!page) return page.error();
    file.pages.push_back(std::move(*page));
    return file;
}
