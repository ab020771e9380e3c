// Base class of all pages of the filter dialog, also used to convert many files. A page edits some settings, stores
// them, and applies them to pictures.
//
// Images passed to a page stay the caller's and are only read. *target is an image of the caller: a copy of the source,
// or 0 if CreatesOwnImage(). Apply() and ApplyFinal() either write into that image and return false, or store a new one
// in *target and return true. The caller owns the new image and has to free the old one, so call ApplyToImage() or
// ApplyFinalToImage(), which do that. If *target is 0 afterwards, the page has failed.
#pragma once

#include "imaging/core/owned_image.h"
#include "interface/check_property_page.h"
#include "photo_browser/previews/preview_filter.h"

class CDoublePreview;

using PictureChange = std::function<OwnedImage(HIMAGE picture)>; // returns a new image; empty if it failed

class CFilterPage : public CCheckPropertyPage {
public:
    using CCheckPropertyPage::CCheckPropertyPage;

    virtual bool IsEnabled() const { return true; }           // whether this step of a conversion is applied
    virtual bool CreatesOwnImage() const { return false; }    // stores a new image, maybe with another size or depth
    virtual bool WantsZoomedPreview() const { return false; } // too slow for whole pictures
    virtual void UpdatePreview(bool force);                   // without force, only if automatic previews are on
    virtual void LoadSettings() {}
    virtual void SaveSettings() {}
    virtual void ResetDefaults() {}
    virtual void RestoreEnabled() {}                     // reads from the settings whether the step is on
    virtual void SetFileName(const std::string&) {}      // full path of the next picture
    virtual bool StripMetadata() const { return false; } // whether metadata are removed when the picture is saved
    virtual bool MakesSmaller() const { return false; }  // changed pictures have fewer pixels, so details are lost
    virtual double GetShareLeft() const { return 0; }    // of the area of the shown picture, after a crop
    virtual void SetEmbeddedMode(bool) {}                // the dialog returns the picture, or the page is a step
    virtual bool Validate() { return true; }             // false if a value is wrong; the page has told the user
    virtual bool Apply(HIMAGE, HIMAGE*, float) { return false; } // the scale is below 1 for reduced previews
    virtual bool ApplyFinal(HIMAGE, HIMAGE*) { return false; }   // as the last step before saving
    // The filter for the present settings, for previews that follow a slider. It runs on another thread and mustn't use
    // the page. If it is empty, the preview calls Apply().
    virtual PreviewFilter MakePreviewFilter() { return {}; }
    // The same for saving many files: called with whole pictures in 24 bits, on any thread. Empty if the page changes
    // no pixels.
    virtual PictureChange MakePictureChange();

    void SetPreview(CDoublePreview* newPreview) { preview = newPreview; } // to be called before Create()
    void SetMostWidth(int width) { mostWidth = width; } // to be called before Create(); in units of 96 dpi
    void SetAutoPreview(bool on);
    bool ApplyToImage(HIMAGE source, HIMAGE* target, float scale);
    bool ApplyFinalToImage(HIMAGE source, HIMAGE* target);

    bool OnInitDialog() override;
    void OnOK() override;

protected:
    void PrepareTemplate(DialogTemplate& description) override;
    void Refresh() { UpdatePreview(false); } // to be called by message handlers when a control has changed

    CDoublePreview* preview = nullptr;
    bool autoPreview = false;

private:
    int mostWidth = 0;
};
