// Spoken notes: inside a JPEG file, in the sound file that the Exif data name, or in one beside the picture that has
// its name and ends with ".wav". All give 1, or 0.
#pragma once

#include <optional>
#include <stop_token>
#include <string>
#include <vector>

#pragma GCC visibility push(default)

extern "C" {
int KxlAudioPresent(const char* path);
int KxlAudioDelete(const char* path); // of a JPEG file the note inside, else the file beside it
// What can be played. A temporary file is the caller's to delete.
int KxlAudioGetFile(const char* path, std::string& name, int& isTemporary);
int KblGetAssociatedAudioName(const char* path, std::string& name); // empty for a note inside the picture

int KxlJpegHasAudio(const char* path);
int KxlJpegExtractAudio(const char* jpegPath, const char* wavePath);
int KxlJpegIntegrateAudio(const char* jpegPath, const char* wavePath); // in place of the note before
int KxlJpegRemoveAudio(const char* jpegPath);
}

class CImageExifData;
std::string soundFileOf(const std::string& picture, const CImageExifData* exif); // "" when there is none

// The name that a picture's Exif data give its sound file: "" without one, nothing when the note is inside. Formats
// without Exif data have them in a file beside the picture's place, "photo.png.exif". A picture that was moved alone is
// read where it lies now, and its place is where it was.
std::optional<std::string> soundNameIn(const std::string& picture, const std::string& place);
std::string soundFileOf(const std::string& picture, const std::string& place); // "" when there is none

struct SoundUse {
    std::string file, sound;
};
// Which files of a folder have one of its ".wav" files as their sound, whatever they hold: a photograph shares its note
// with the negative or film of the same shot. Each file is read for it.
std::vector<SoundUse> soundUsesIn(const std::string& folder, const std::stop_token& stop = {});

#pragma GCC visibility pop

class ByteStream;
struct JpegSegments;
bool hasNote(const JpegSegments& segments);
void extractNote(ByteStream& jpeg, ByteStream& wave); // throws KxlError when there is none
