// A page of the properties dialog. All pages change the same Exif data, which the dialog writes after each page has
// saved its changes. Pages are registered by a global constant:
//
//     const PicturePageEntry entry{PicturePages::Note, [] { return std::make_unique<CAudioNotePage>(); }};
#pragma once

#include <functional>
#include <memory>

#include "imaging_dialogs/base/imaging_dialog.h"
#include "platform/classes/property_sheet.h"

class KblPictureExif;
class TextReport;

// The picture that the dialog currently shows. Owned by the dialog.
struct EditedPicture {
    std::string path;
    KblPictureExif& exif;
    int keywords;            // the program's keyword set
    std::string audioEditor; // path of a program; may be empty
};

class CPicturePage : public CPropertyPage {
public:
    explicit CPicturePage(UINT templateId)
        : CPropertyPage(templateId, {}, ownTexts()) {}

    // Called when the page's window exists. `picture` is valid until Clear().
    virtual void Show(EditedPicture& picture) = 0;
    virtual void Clear() = 0;

    // The dialog can't be closed, because a sound is being recorded or played.
    virtual bool IsBusy() const { return false; }
    virtual bool HasChanges() { return false; }
    // Saves the changes to picture.exif, and other data that the page manages. Returns false after a failure that was
    // reported to the user.
    virtual bool Save() { return true; }
    virtual void OnWritten() {} // called when all saved data were written to the disk

    virtual void AddToReport(TextReport&) const {}
};

enum class PicturePages { Texts, Note, CameraData, AllData }; // in the order of the tabs

class PicturePageEntry {
public:
    using Make = std::function<std::unique_ptr<CPicturePage>()>;
    PicturePageEntry(PicturePages place, Make make); // entries must be global constants

    static std::vector<std::unique_ptr<CPicturePage>> makeAll();
};
