// Audio notes of pictures: embedded in a JPEG file, in the sound file that the Exif data name, or in a ".wav" file that
// has the name of the picture. Functions return 1, or 0 if there is none or after a failure.
#pragma once

#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#pragma GCC visibility push(default)

extern "C" {
int KxlAudioPresent(const char* path);
int KxlAudioDelete(const char* path); // for JPEG files deletes the embedded note, otherwise the sound file
// Returns the path of a file that can be played. The caller has to delete a temporary one.
int KxlAudioGetFile(const char* path, std::string& name, int& isTemporary);
int KblGetAssociatedAudioName(const char* path, std::string& name); // empty if the note is embedded

int KxlJpegHasAudio(const char* path);
int KxlJpegExtractAudio(const char* jpegPath, const char* wavePath);
int KxlJpegIntegrateAudio(const char* jpegPath, const char* wavePath); // replaces an existing note
int KxlJpegRemoveAudio(const char* jpegPath);
}

class CImageExifData;
std::string soundFileOf(const std::string& picture, const CImageExifData* exif); // empty if there is none

// The name of the sound file in the Exif data of a picture: empty if there is none, nullopt if the note is embedded.
// `picture` is the file to be read. `place` is its original path, which differs if the picture was moved without its
// other files: the Exif data of formats that can't contain them are in a file there, "photo.png.exif".
std::optional<std::string> soundNameIn(const std::string& picture, const std::string& place);
std::string soundFileOf(const std::string& picture, const std::string& place); // empty if there is none

struct SoundUse {
    std::string file, sound;
};
// Lists the files of a folder whose audio note is a ".wav" file in this folder. They may have any format, since a
// photograph shares its note with the raw image or film of the same shot. This reads each file.
std::vector<SoundUse> soundUsesIn(const std::string& folder, const std::stop_token& stop = {});

#pragma GCC visibility pop

class ByteStream;
struct JpegSegments;
bool hasNote(const JpegSegments& segments);
void extractNote(ByteStream& jpeg, ByteStream& wave); // throws KxlError if there is none
