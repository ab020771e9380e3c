#include "imaging/metadata/audio_notes.h"

#include <algorithm>

#include "imaging/core/formats.h"
#include "imaging/core/refusals.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/exif_values.h"
#include "imaging/metadata/file_rewrite.h"
#include "imaging/metadata/jpeg_segments.h"
#include "imaging/metadata/picture_index.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
// Each segment of an audio note begins with these bytes, followed by two that identify the note.
constexpr std::string_view header("FPXR\0\0\2\0\4\0\0\0\0", 13);
constexpr size_t fixedHeader = 11;
// The first segment continues with these bytes.
constexpr std::string_view
    streamHead("\xFE\xFF\0\0\0\4\2\0\1\1\0\x10\xC0\x6F\xD0\x11\xBD\1\0\x60\x97\x19\xA1\x80\1\0\0\0", 28);
constexpr uint8_t noteCode = 0xE2;
constexpr size_t longestData = 65530;

struct Piece {
    uint64_t begin, end;
};

std::span<const JpegSegment> leading(const JpegSegments& segments) {
    return std::span(segments.all).first(segments.leading);
}

std::vector<Piece> notePieces(const JpegSegments& segments) {
    std::vector<Piece> pieces;
    std::string mark;
    for (const JpegSegment& segment : leading(segments)) {
        const std::string_view head = segment.head;
        if (segment.code != noteCode || !head.starts_with(header.substr(0, fixedHeader)) || head.size() < header.size())
            continue;
        size_t skipped = header.size();
        if (pieces.empty()) {
            if (!head.substr(skipped).starts_with(streamHead)) continue;
            mark = head.substr(fixedHeader, 2);
            skipped += streamHead.size();
        }
        if (head.substr(fixedHeader, 2) == mark)
            pieces.push_back({segment.position + 4 + skipped, segment.position + segment.size});
    }
    return pieces;
}

// Copies the segments before the picture without audio notes and other data in segments of that type.
void copyWithoutNotes(ByteStream& from, ByteStream& to, const JpegSegments& segments) {
    copyBytes(from, to, 0, 2);
    for (const JpegSegment& segment : leading(segments))
        if (segment.code != noteCode || !segment.head.starts_with(header.substr(0, 5)))
            copyBytes(from, to, segment.position, segment.position + segment.size);
}

void writeNote(ByteStream& wave, ByteStream& to) {
    std::vector<uint8_t> data(header.begin(), header.end());
    data.insert(data.end(), streamHead.begin(), streamHead.end());
    for (uint64_t left = wave.size(); left > 0; data.resize(header.size())) {
        const std::vector<uint8_t> part = wave.readBlock(longestData - data.size());
        if (part.empty()) throw KxlError::read;
        data.insert(data.end(), part.begin(), part.end());
        writeSegment(to, noteCode, data);
        left -= std::min<uint64_t>(left, part.size());
    }
}

// Cameras use either extension. Searching the whole folder for each picture would take too long.
std::string besideWaveName(const std::string& picture) {
    for (const char* extension : {".wav", ".WAV"})
        if (std::string file = path::withExtension(picture, extension); fileExists(file)) return file;
    return {};
}

bool isJpegName(const char* path) { return photographFormatOf(path) == jpegFormat; }
} // namespace

bool hasNote(const JpegSegments& segments) { return !notePieces(segments).empty(); }

void extractNote(ByteStream& jpeg, ByteStream& wave) {
    const std::vector<Piece> pieces = notePieces(readSegments(jpeg));
    if (pieces.empty()) throw KxlError::failed;
    for (const Piece& piece : pieces)
        copyBytes(jpeg, wave, piece.begin, piece.end);
}

static std::string nameIn(const CImageExifData* exif) {
    const ExifTagEntry* related = exif ? exif->FindExifTag(40964) : nullptr;
    std::string name = related ? exifText(*related) : std::string();
    name.erase(0, name.find_last_of("/\\") + 1); // removes the path in the camera
    return std::string(trimText(name));
}

static std::string findSound(const std::string& picture, const std::string& name) {
    const std::string named = name.empty() ? name : path::findInFolder(path::parent(picture), name);
    return !named.empty() && fileExists(named) ? named : besideWaveName(picture);
}

std::string soundFileOf(const std::string& picture, const CImageExifData* exif) {
    return findSound(picture, nameIn(exif));
}

// Throws KxlError if the picture can't be read.
static std::optional<std::string> readSoundName(const std::string& picture, const std::string& place) {
    FileStream file(picture);
    const int format = detectExifContainer(file);
    if (format == tiffFormat) return nameIn(readTiffExif(file).get());
    if (format != jpegFormat) return nameIn(loadSideExif(place).get());
    const JpegSegments segments = readSegments(file);
    if (hasNote(segments)) return std::nullopt;
    return nameIn(parseExifBlock(exifBlock(file, segments)).get());
}

std::optional<std::string> soundNameIn(const std::string& picture, const std::string& place) {
    std::optional<std::string> name = "";
    kxlExported([&] {
        name = readSoundName(picture, place);
        return 1;
    });
    return name;
}

std::string soundFileOf(const std::string& picture, const std::string& place) {
    const std::optional<std::string> name = soundNameIn(picture, place);
    return name ? findSound(place, *name) : std::string();
}

std::vector<SoundUse> soundUsesIn(const std::string& folder, const std::stop_token& stop) {
    std::vector<SoundUse> uses;
    const std::vector<FileInfo> files = listFolder(folder).valueOr({});
    const auto isSound = [](const FileInfo& file) { return path::hasExtension(file.name, ".wav"); };
    if (std::ranges::none_of(files, isSound)) return uses;
    for (const FileInfo& each : files) {
        if (stop.stop_requested()) break;
        const std::string file = path::join(folder, each.name);
        const std::string sound = each.isFolder() || isSound(each) ? "" : soundFileOf(file, file);
        if (path::hasExtension(sound, ".wav")) uses.push_back({file, sound});
    }
    return uses;
}

int KxlJpegHasAudio(const char* path) {
    return kxlExported([&] {
        FileStream file(path);
        return hasNote(readSegments(file)) ? 1 : 0;
    });
}

int KxlJpegExtractAudio(const char* jpegPath, const char* wavePath) {
    return kxlExported([&] {
        rewriteFile(jpegPath, wavePath, extractNote);
        return 1;
    });
}

int KxlJpegIntegrateAudio(const char* jpegPath, const char* wavePath) {
    return kxlExported([&] {
        rewriteFile(jpegPath, jpegPath, [&](ByteStream& from, ByteStream& to) {
            FileStream wave(wavePath);
            if (wave.size() == 0) throw KxlError::damaged;
            const JpegSegments segments = readSegments(from);
            copyWithoutNotes(from, to, segments);
            writeNote(wave, to);
            copyRest(from, to, segments.leadingEnd);
            correctPictureIndex(from, to);
        });
        return 1;
    });
}

int KxlJpegRemoveAudio(const char* jpegPath) {
    return kxlExported([&] {
        rewriteFile(jpegPath, jpegPath, [](ByteStream& from, ByteStream& to) {
            const JpegSegments segments = readSegments(from);
            copyWithoutNotes(from, to, segments);
            copyRest(from, to, segments.leadingEnd);
            correctPictureIndex(from, to);
        });
        return 1;
    });
}

int KxlAudioPresent(const char* path) {
    return kxlExported([&] {
        if (!path) return 0;
        return (isJpegName(path) && KxlJpegHasAudio(path)) || !besideWaveName(path).empty() ? 1 : 0;
    });
}

int KxlAudioDelete(const char* path) {
    return kxlExported([&] {
        if (!path) return 0;
        if (isJpegName(path)) return KxlJpegRemoveAudio(path);
        const std::string beside = besideWaveName(path);
        return !beside.empty() && isDone(deleteFile(beside)) ? 1 : 0;
    });
}

int KblGetAssociatedAudioName(const char* path, std::string& name) {
    name.clear();
    return kxlExported([&] {
        if (!path) return 0;
        const std::optional<std::string> told = readSoundName(path, path);
        if (!told) return 1;
        name = findSound(path, *told);
        return name.empty() ? 0 : 1;
    });
}

int KxlAudioGetFile(const char* path, std::string& name, int& isTemporary) {
    isTemporary = 0;
    return kxlExported([&] {
        if (!KblGetAssociatedAudioName(path, name)) return 0;
        if (!name.empty()) return 1;
        const Result<std::string> file = createTempFile(tempPath(), "kbl", ".wav");
        if (!file) throwRefused(KxlError::cannotOpen, file.error());
        if (!KxlJpegExtractAudio(path, file->c_str())) {
            (void)deleteFile(*file);
            return 0;
        }
        name = *file;
        isTemporary = 1;
        return 1;
    });
}
