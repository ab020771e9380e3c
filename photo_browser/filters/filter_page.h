// What every page of the filter dialog can do: the dialog and the conversion of many files drive all of them through
// this class. A page edits a few settings, keeps them, and applies them to pictures.
//
// Images that a page gets stay the caller's and are only read. *target is an image of the caller's, a copy of the
// source unless the page makes its own, where it may be 0. Apply() and ApplyFinal() either write into it and give
// false, or store a new image there and give true: then the caller owns the new one and frees what was there before.
// Callers take the way through ApplyToImage() and ApplyFinalToImage(), which do that. A target of 0 afterwards is a
// failure.
#pragma once

#include "imaging/core/owned_image.h"
#include "interface/check_property_page.h"
#include "photo_browser/previews/preview_filter.h"

class CDoublePreview;

using PictureChange = std::function<OwnedImage(HIMAGE picture)>; // gives a new image; empty: it failed

class CFilterPage : public CCheckPropertyPage {
public:
    using CCheckPropertyPage::CCheckPropertyPage;

    virtual bool IsEnabled() const { return true; }           // takes part in a conversion
    virtual bool CreatesOwnImage() const { return false; }    // of another size or depth than the source
    virtual bool WantsZoomedPreview() const { return false; } // its lengths follow the scale of the preview
    virtual void UpdatePreview(bool force);                   // without force only while previews are automatic
    virtual void LoadSettings() {}
    virtual void SaveSettings() {}
    virtual void ResetDefaults() {}
    virtual void RestoreEnabled() {}                     // as it was in the settings
    virtual void SetFileName(const std::string&) {}      // whole path of the picture that comes next
    virtual bool StripMetadata() const { return false; } // nothing but the picture is to be saved
    virtual void SetEmbeddedMode(bool) {}                // the picture is the editor's, or other pages come before
    virtual bool Validate() { return true; }             // false: the user has been told what is wrong
    virtual bool Apply(HIMAGE, HIMAGE*, float) { return false; } // at a scale of 1, but in a reduced preview
    virtual bool ApplyFinal(HIMAGE, HIMAGE*) { return false; }   // as the last step before saving
    // What the present settings do, for previews that follow a slider: runs without the page, on another thread.
    // Nothing to run: the preview waits for Apply() instead.
    virtual PreviewFilter MakePreviewFilter() { return {}; }
    // What they do as the last step before saving, for many files at once: the same, on whole pictures of 24 bits.
    // Empty: the page changes no pixels.
    virtual PictureChange MakePictureChange();

    void SetPreview(CDoublePreview* newPreview) { preview = newPreview; } // before the page's window is made
    void SetMostWidth(int width) { mostWidth = width; }                   // the same; for 96 dpi
    void SetAutoPreview(bool on);
    bool ApplyToImage(HIMAGE source, HIMAGE* target, float scale);
    bool ApplyFinalToImage(HIMAGE source, HIMAGE* target);

    bool OnInitDialog() override;
    void OnOK() override;

protected:
    void PrepareTemplate(DialogTemplate& description) override;
    void Refresh() { UpdatePreview(false); } // for message maps: a control has changed

    CDoublePreview* preview = nullptr;
    bool autoPreview = false;

private:
    int mostWidth = 0;
};
