// A page of the properties dialog. All pages of a picture change the same Exif data, which the dialog writes when every
// page has saved; a page comes into the dialog by its entry:
//
//     const PicturePageEntry entry{PicturePages::Note, [] { return std::make_unique<CAudioNotePage>(); }};
#pragma once

#include <functional>
#include <memory>

#include "imaging_dialogs/base/imaging_dialog.h"
#include "platform/classes/property_sheet.h"

class KblPictureExif;
class TextReport;

// One file at a time; the dialog's own.
struct EditedPicture {
    std::string path;
    KblPictureExif& exif;
    int keywords;            // the program's set
    std::string audioEditor; // a program; may be empty
};

class CPicturePage : public CPropertyPage {
public:
    explicit CPicturePage(UINT templateId)
        : CPropertyPage(templateId, {}, ownTexts()) {}

    // The page's window is there. The picture stays until Clear().
    virtual void Show(EditedPicture& picture) = 0;
    virtual void Clear() = 0;

    virtual bool IsBusy() const { return false; } // the dialog has to wait: a sound is being recorded or played
    virtual bool HasChanges() { return false; }
    // Into picture.exif, and whatever else the page keeps by itself. False: it couldn't be done, and the user knows.
    virtual bool Save() { return true; }
    virtual void OnWritten() {} // all that was saved is on the disk now

    virtual void AddToReport(TextReport&) const {}
};

enum class PicturePages { Texts, Note, CameraData, AllData }; // from the left

class PicturePageEntry {
public:
    using Make = std::function<std::unique_ptr<CPicturePage>()>;
    PicturePageEntry(PicturePages place, Make make); // a constant outside of functions

    static std::vector<std::unique_ptr<CPicturePage>> makeAll();
};
