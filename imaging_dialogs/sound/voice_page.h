// The page of the properties on which the spoken note of a picture is heard, recorded and kept: inside the picture, or
// in a sound file beside it.
//
// Saving has two steps, so that the note stands in at least one place at any moment:
//
//     if (!voice.Save()) return false;                     // the note stands in its new place
//     if (voice.HasChangedExif() && !writeExif()) return false;
//     return voice.RemoveOld();                            // and no longer in the old one
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/classes/property_sheet.h"

class CImageExifData;
class VoiceAnnotation;

class CExifPPA : public CPropertyPage {
public:
    // The program for sounds that the user has chosen, with its arguments; empty: none.
    explicit CExifPPA(std::string soundEditor = {});
    ~CExifPPA() override;
    void SetSoundEditor(const std::string& command); // before the page has a window

    // The picture's Exif data, or null. With make they are made where there are none; null then means that this can't
    // be done, and the note isn't stored.
    using ExifSource = std::function<CImageExifData*(bool make)>;
    void Load(const std::string& picture, ExifSource exif);
    void Reset(); // no picture

    bool IsBusy() const; // plays or records
    bool HasChanges() const;

    bool Save();                 // false: the user has been told why, and the changes are kept
    bool HasChangedExif() const; // they name the sound file otherwise than before, and are to be written
    bool RemoveOld();            // after the Exif data were written; false as above

    void Close(); // before the sheet's window goes: ends the sound's thread

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    std::unique_ptr<VoiceAnnotation> note;
};
