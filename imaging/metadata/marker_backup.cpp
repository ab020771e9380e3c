#include "imaging/metadata/marker_backup.h"

#include <algorithm>

#include "imaging/codecs/foreign_texts.h"
#include "imaging/codecs/old_thumbnails.h"
#include "imaging/codecs/photoshop_resources.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/metadata/backup_contents.h"
#include "imaging/metadata/exif_tags.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/imaging_dialogs.h"
#include "imaging/metadata/jpeg_exif.h"
#include "imaging/metadata/picture_index.h"
#include "imaging/metadata/tiff_exif.h"
#include "imaging/metadata/tiff_file.h"
#include "platform/base/bytes.h"

namespace {
constexpr uint8_t endMark[] = {0xFF, 0xFF, 0xFF, 0xFF};

void writeBackup(ByteStream& from, ByteStream& to) {
    const int format = detectExifContainer(from);
    if (format == tiffFormat)
        writeTiffSegments(readTiffData(from), to);
    else
        for (const JpegSegment& segment : readSegments(from).all)
            if (segment.isApplication()) copyBytes(from, to, segment.position, segment.position + segment.size);
    to.write(endMark, sizeof endMark);
}

// Kinds of segments that a file contains only once. For texts and Exif data, the user wants those from the backup.
// Segments that describe the encoding of the picture must come from the edited file. A new audio note stays as well,
// since the backup still has the old one.
struct Kind {
    std::string_view start;
    JpegSegmentDescriptor::Source winner;
};
constexpr Kind kinds[] = {
    {std::string_view("Exif\0", 5), JpegSegmentDescriptor::backup},
    {"http://ns.adobe.com/xap/1.0/", JpegSegmentDescriptor::backup},
    {"http://ns.adobe.com/xmp/", JpegSegmentDescriptor::backup},
    {"Photoshop 3.0", JpegSegmentDescriptor::backup}, // contains captions; parts of two versions can't be combined
    {"JFIF", JpegSegmentDescriptor::edited},
    {"Adobe", JpegSegmentDescriptor::edited},
    {"ICC_PROFILE", JpegSegmentDescriptor::edited},
    {"FPXR", JpegSegmentDescriptor::edited},
};

const Kind* kindOf(const JpegSegmentDescriptor& segment) {
    const auto kind =
        std::ranges::find_if(kinds, [&](const Kind& one) { return segment.identifier.starts_with(one.start); });
    return kind == std::end(kinds) ? nullptr : kind;
}

Behind behindPhotograph(ByteStream& jpeg) {
    MemoryStream film;
    copyFilm(jpeg, film);
    const bool hasFilm = film.size() > 0;
    if (picturesBehind(jpeg).empty()) return hasFilm ? Behind::film : Behind::nothing;
    return hasFilm ? Behind::all : Behind::pictures;
}

class Merge {
public:
    Merge(const std::string& path, const std::string& backupPath)
        : path(path)
        , edited(path)
        , backup(backupPath)
        , rest(readSegments(edited).leadingEnd) {
        collect(readSegments(edited), JpegSegmentDescriptor::edited);
        const size_t own = segments.size();
        collect(segmentsFrom(backup, 0), JpegSegmentDescriptor::backup);
        dropEqual(own);
        chooseBetween();
        putInOrder();
    }

    bool hasNews() const {
        return std::ranges::any_of(
            segments, [](const auto& one) { return one.source == JpegSegmentDescriptor::backup && one.keep; });
    }

    // Returns false if the user has cancelled.
    bool ask() {
        const ImagingDialogs dialogs;
        const auto dialog = dialogs.get(&KxlDlgsInterface::JpegMarkerRestoreDialog);
        const int answer = dialog ? dialog(path.c_str(), segments.data(), int(segments.size()), &newThumbnail) : 0;
        if (answer == 0) throw KxlError::stopped;
        chooseBetween(); // the user may have marked both versions
        return answer == 1;
    }

    void write(ByteStream& to) {
        copyBytes(edited, to, 0, 2);
        std::vector<JpegMarker> markers;
        for (const JpegSegmentDescriptor& segment : segments)
            if (segment.keep) markers.push_back({segment.marker & 0xFF, dataOf(segment)});
        dropOldThumbnails(markers, originals());
        for (const JpegMarker& marker : markers)
            writeSegment(to, uint8_t(marker.code), marker.data);
        copyRest(edited, to, rest);
        correctPictureIndex(edited, to);
    }

private:
    // If the XMP packet of the file still contains the original picture, the pixels haven't changed since the backup,
    // and the original in the backup may be restored, too. Otherwise it could show parts that were cropped away.
    Originals originals() {
        const bool hasOwn = std::ranges::any_of(segments, [&](const JpegSegmentDescriptor& segment) {
            if (segment.source == JpegSegmentDescriptor::backup) return false;
            if (!segment.identifier.starts_with("http://ns.adobe.com/x")) return false;
            const std::vector<uint8_t> bytes = bytesOf(segment);
            return asText(bytes).find("GImage:Data") != std::string_view::npos ||
                   asText(bytes).find("GDepth:Data") != std::string_view::npos;
        });
        return hasOwn ? Originals::stay : Originals::go;
    }

    ByteStream& fileOf(const JpegSegmentDescriptor& segment) {
        return segment.source == JpegSegmentDescriptor::backup ? backup : edited;
    }

    std::vector<uint8_t> bytesOf(const JpegSegmentDescriptor& segment) {
        std::vector<uint8_t> bytes(segment.size);
        fileOf(segment).seek(segment.position);
        fileOf(segment).readExactly(bytes.data(), bytes.size());
        return bytes;
    }

    void collect(const JpegSegments& found, JpegSegmentDescriptor::Source source) {
        for (const JpegSegment& segment : std::span(found.all).first(found.leading)) {
            // These describe pictures that may have been removed or moved since the backup.
            const bool isOld = segment.isPictureIndex() ||
                               (!holdsAny(behind, Behind::pictures) && segment.head.starts_with(lightMapMark));
            if (isOld && source == JpegSegmentDescriptor::backup) continue;
            segments.push_back({uint16_t(0xFF00 | segment.code), segment.size, segment.position, source, 1,
                                segment.head.substr(0, 31)});
        }
    }

    bool isEqualInBoth(const Kind* kind) {
        std::vector<std::vector<uint8_t>> own, saved;
        for (const JpegSegmentDescriptor& segment : segments)
            if (kindOf(segment) == kind)
                (segment.source == JpegSegmentDescriptor::backup ? saved : own).push_back(bytesOf(segment));
        return own == saved;
    }

    // Long profiles, texts and notes take several segments. If one of these differs, the versions stay separate, since
    // a mixture of both couldn't be read.
    void dropEqual(size_t own) {
        std::vector<const Kind*> changed;
        for (const Kind& kind : kinds)
            if (!isEqualInBoth(&kind)) changed.push_back(&kind);
        for (size_t i = 0; i < own; ++i) {
            if (std::ranges::find(changed, kindOf(segments[i])) != changed.end()) continue;
            for (size_t k = own; k < segments.size(); ++k) {
                JpegSegmentDescriptor &a = segments[i], &b = segments[k];
                if (a.marker != b.marker || a.size != b.size || bytesOf(a) != bytesOf(b)) continue;
                a.source = JpegSegmentDescriptor::both;
                segments.erase(segments.begin() + ptrdiff_t(k));
                break;
            }
        }
    }

    static bool isExif(const JpegSegmentDescriptor& segment) { return kindOf(segment) == kinds; }

    // If both versions of what a file contains only once are marked, one of them is written.
    void chooseBetween() {
        for (JpegSegmentDescriptor& segment : segments) {
            const Kind* kind = kindOf(segment);
            if (kind && segment.source != kind->winner && std::ranges::any_of(segments, [&](const auto& other) {
                    return other.keep && other.source == kind->winner && kindOf(other) == kind;
                }))
                segment.keep = 0;
        }
    }

    // Exif data come first, the others are sorted by their codes.
    void putInOrder() {
        const auto first = [&](bool saved) {
            return std::ranges::find_if(segments, [&](const auto& one) {
                return isExif(one) && (one.source == JpegSegmentDescriptor::backup) == saved;
            });
        };
        std::vector<JpegSegmentDescriptor> ordered;
        for (bool saved : {true, false})
            if (const auto found = first(saved); found != segments.end()) {
                ordered.push_back(*found);
                segments.erase(found);
            }
        std::ranges::stable_sort(segments, {}, &JpegSegmentDescriptor::marker);
        segments.insert(segments.begin(), ordered.begin(), ordered.end());
    }

    // The orientation of the edited file, since the picture may have been rotated since the backup. 0: another program
    // may have removed the camera data, so the picture lies as it did.
    int orientationNow() const {
        if (const ExifTagEntry* const own = ownExif ? ownExif->FindImageTag(orientationTag) : nullptr)
            return int(own->word());
        const ExifTagEntry *const width = savedExif ? savedExif->FindExifTag(widthTag) : nullptr,
                                  *const height = savedExif ? savedExif->FindExifTag(heightTag) : nullptr;
        tagKblFileInfo file{};
        const bool isTurned = width && height && KBLGetInfoFile(path.c_str(), &file) &&
                              (width->word() > height->word()) != (file.width > file.height);
        return isTurned ? uprightOrientation : 0;
    }

    bool takeOrientation(CImageExifData& exif) const {
        const ExifTagEntry* const saved = exif.FindImageTag(orientationTag);
        const int before = saved ? int(saved->word()) : uprightOrientation;
        if (orientation == 0 || orientation == before) return false;
        exif.SetImageTag(ExifTagEntry::number(orientationTag, ExifType::shortNumber, uint32_t(orientation)));
        return true;
    }

    // Omits the thumbnail if the picture can't be read, so that its data aren't lost.
    std::vector<uint8_t> withNewThumbnail(const CImageExifData& exif) const {
        std::vector<uint8_t> block;
        if (errorOf([&] { block = exifWithThumbnailOf(path, &exif); }) != KxlError::none)
            block = buildExifBlock(exif, 0, 0, ExifPreview{});
        if (block.empty()) throw KxlError::failed;
        return block;
    }

    // Replaces the thumbnail from the backup, which may show parts that were cropped away since.
    std::vector<uint8_t> dataOf(const JpegSegmentDescriptor& segment) {
        std::vector<uint8_t> data = bytesOf(segment);
        data.erase(data.begin(), data.begin() + 4);
        if (segment.source != JpegSegmentDescriptor::edited && isExif(segment))
            if (const auto exif = parseExifBlock(data, MakerNotes::all)) {
                if (segment.source == JpegSegmentDescriptor::backup) exif->blankMakersPictures();
                if (takeOrientation(*exif) || newThumbnail || segment.source == JpegSegmentDescriptor::backup)
                    return withNewThumbnail(*exif);
            }
        if (segment.source == JpegSegmentDescriptor::backup && segment.identifier.starts_with(packetMark)) {
            orientPacket(data, orientation);
            tagKblFileInfo file{};
            KBLGetInfoFile(path.c_str(), &file);
            dropAnnouncements(data, {file.width, file.height}, behind, originals());
            changeSizes(data, sizesBehind());
        }
        return data;
    }

    // Turning a photograph or removing its data has written the pictures behind it anew, in the same order.
    std::vector<ChangedSize> sizesBehind() {
        const std::vector<IndexedPicture> before = listedPictures(backup, segmentsFrom(backup, 0)),
                                          now = picturesBehind(edited);
        std::vector<ChangedSize> sizes;
        for (size_t i = 0; i < std::min(before.size(), now.size()); ++i)
            sizes.push_back({before[i].size, now[i].size});
        return sizes;
    }

    const std::string path;
    FileStream edited, backup;
    const uint64_t rest;
    const Behind behind = behindPhotograph(edited);
    const std::shared_ptr<CImageExifData> ownExif = parseExifBlock(exifBlock(edited)),
                                          savedExif = parseExifBlock(exifBlock(backup, segmentsFrom(backup, 0)));
    const int orientation = orientationNow();
    std::vector<JpegSegmentDescriptor> segments;
    int newThumbnail = 0;
};

int containerOf(const std::string& path) {
    FileStream file(path);
    return detectExifContainer(file);
}

// As for JPEG files, thumbnails in the backup could show parts that have been cropped away since.
void dropOldPictures(TiffPageData& page) {
    if (page.exif) page.exif->blankMakersPictures();
    for (ExifTagEntry& text : page.texts) {
        const size_t before = text.data.size();
        if (text.tag == packetTag) dropAnnouncements(text.data, {}, Behind::nothing);
        if (text.tag == resourcesTag || text.tag == recordsTag) dropThumbnails(text.data);
        // The new size may not be a multiple of the old type's size.
        if (text.data.size() != before) text.type = ExifType::byte;
    }
    std::erase_if(page.texts, [](const ExifTagEntry& text) { return text.data.empty(); });
}

// The pages of the file keep their orientation, so their XMP packets have to follow it.
void orientPackets(const std::string& path, std::vector<TiffPageData>& pages) {
    FileStream file(path);
    TiffFile tiff(file);
    uint32_t at = tiff.firstOffset();
    for (TiffPageData& page : pages) {
        const TiffFile::Directory own = tiff.directory(at);
        for (ExifTagEntry& text : page.texts)
            if (text.tag == packetTag)
                orientPacket(text.data, int(std::max(own.value(orientationTag), uint32_t(uprightOrientation))));
        at = own.next;
    }
}

void restoreTiff(const std::string& path, const std::string& backupPath) {
    FileStream backup(backupPath);
    std::vector<TiffPageData> pages = tiffDataIn(backup);
    if (pages.empty()) throw KxlError::failed;
    std::ranges::for_each(pages, dropOldPictures);
    orientPackets(path, pages);
    replaceTiffData(path, pages);
}

void restoreJpeg(const std::string& path, const std::string& backupPath, bool silent) {
    const auto whenRead = FileStamp::of(path);
    auto merge = std::make_unique<Merge>(path, backupPath);
    if (!(silent ? merge->hasNews() : merge->ask())) return;
    const auto write = [&](ByteStream&, ByteStream& to) {
        merge->write(to);
        merge.reset(); // closes the file before it is replaced
    };
    rewriteFile(path, path, write, whenRead);
}
} // namespace

int KxlJPGMarkerBackup(const char* path, const char* backupPath) {
    return kxlExported([&] {
        if (!path || !backupPath) throw KxlError::badArgument;
        rewriteFile(path, backupPath, [](ByteStream& from, ByteStream& to) {
            if (detectExifContainer(from) == tiffFormat && !hasRemovableTiffData(from)) throw KxlError::failed;
            from.seek(0);
            writeBackup(from, to);
        });
        (void)setFileAttributes(backupPath, FILE_ATTRIBUTE_HIDDEN);
        return 1;
    });
}

int KblHasRemovableData(const char* path) {
    return kxlExported([&] {
        if (!path) return 0;
        FileStream file(path);
        const int format = detectExifContainer(file);
        return int(format == jpegFormat ? hasRemovableData(file) : format == tiffFormat && hasRemovableTiffData(file));
    });
}

int KxlJPGMarkerRestore(const char* path, const char* backupPath, int silent) {
    return kxlExported([&] {
        if (!path || !backupPath) throw KxlError::badArgument;
        const int format = containerOf(path);
        if (format == 0) throw KxlError::wrongFormat;
        if (format == jpegFormat)
            restoreJpeg(path, backupPath, silent != 0);
        else
            restoreTiff(path, backupPath);
        return 1;
    });
}
