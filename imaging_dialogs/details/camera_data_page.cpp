/*
 * Fills the controls of a page with values from a picture's Exif data and writes them into a
 * report. The tables `facts` and `dates` tell which tag belongs to which control, and factText and
 * dateOf turn the tag into text. A missing tag gives a fixed text instead of an empty control.
 * AddToReport reads the controls back, so it reports what Show or Clear has put there last.
 */
#include "imaging_dialogs/details/camera_data_page.h"

#include "KXL5Res_exif_ids.h"
#include "KXL5Res_properties_ids.h"
#include "imaging/metadata/exif_values.h"
#include "imaging/metadata/picture_exif.h"
#include "imaging_dialogs/base/text_report.h"
#include "imaging_dialogs/details/moment_text.h"
#include "platform/base/file.h"
#include "platform/base/locale.h"

namespace ids = KXL5Res_ids;

namespace {
using Find = const ExifTagEntry* (CImageExifData::*)(int tag) const;
// Image tags and camera tags are looked up by different methods, so each table row names the one
// to call for its tag.
constexpr Find ofImage = &CImageExifData::FindImageTag, ofCamera = &CImageExifData::FindExifTag;

// `missing` is the text for an absent tag. For the orientation this is the normal one, so a
// picture without the tag isn't shown as unknown.
struct Fact {
    int control;
    Find find;
    int tag;
    int missing = ids::Unknown;
};
constexpr Fact facts[] = {
    {ids::Maker, ofImage, 271},
    {ids::Model, ofImage, 272},
    {ids::Software, ofImage, 305},
    {ids::ColorSpace, ofCamera, 40961},
    {ids::Orientation, ofImage, 274, ids::OrientationNormal},
    {ids::Components, ofCamera, 37121},
    {ids::ResolutionUnit, ofImage, 296, ids::NoResolutionUnit},
    {ids::Across, ofImage, 282, ids::NoResolution},
    {ids::Down, ofImage, 283, ids::NoResolution},
};

// fractionTag is looked up among the camera tags in dateOf, even if the date itself is an image
// tag, as for FileDate.
struct Date {
    int control;
    Find find;
    int tag, fractionTag;
};
constexpr Date dates[] = {
    {ids::Taken, ofCamera, 36867, 37521},
    {ids::Digitised, ofCamera, 36868, 37522},
    {ids::FileDate, ofImage, 306, 37520},
};

// Labels and values in the order of the report. The components and the thumbnail are shown on the
// page but not reported.
constexpr int reported[][2] = {
    {ids::VersionLabel, ids::ExifVersion},
    {ids::TakenLabel, ids::Taken},
    {ids::DigitisedLabel, ids::Digitised},
    {ids::FileDateLabel, ids::FileDate},
    {ids::MakerLabel, ids::Maker},
    {ids::ModelLabel, ids::Model},
    {ids::SoftwareLabel, ids::Software},
    {ids::AcrossLabel, ids::Across},
    {ids::DownLabel, ids::Down},
    {ids::UnitLabel, ids::ResolutionUnit},
    {ids::OrientationLabel, ids::Orientation},
    {ids::ColorSpaceLabel, ids::ColorSpace},
};

// dateOf and versionText pass on what they found without checking it, so null arrives here when
// the tag is absent.
std::string valueOf(const ExifTagEntry* entry) { return CImageExifData::FormatTagValue(entry).value; }

std::string factText(const CImageExifData& exif, const Fact& fact) {
    const ExifTagEntry* entry = (exif.*fact.find)(fact.tag);
    if (!entry) return ownText(UINT(fact.missing));
    const std::string text = valueOf(entry);
    // A value without a text of its own is shown as its number.
    return text.empty() ? std::to_string(int32_t(entry->word())) : text;
}

// Returns an empty text if the data contain no date.
std::string dateOf(const CImageExifData& exif, const Date& date) {
    std::string text = ExifDateText(valueOf((exif.*date.find)(date.tag)));
    const int fraction = parseInteger(valueOf(exif.FindExifTag(date.fractionTag)));
    // A fraction makes sense only behind a time, which is recognised by its colon. With a fraction
    // of 37, \":37\" is appended; a missing or zero fraction adds nothing.
    if (fraction > 0 && text.find(':') != text.npos) text += ":" + std::to_string(fraction);
    return text;
}

// For example, "0220" means 2.20.
std::string versionText(const CImageExifData& exif) {
    const std::string text = valueOf(exif.FindExifTag(36864));
    return text.empty() ? ownText(ids::Unknown) : formatNumber("%.2f", parseNumber(text) / 100);
}

const PicturePageEntry entry{PicturePages::CameraData, [] { return std::make_unique<CCameraDataPage>(); }};
} // namespace

CCameraDataPage::CCameraDataPage()
    : CPicturePage(ids::CameraDataPage) {}

void CCameraDataPage::Show(EditedPicture& picture) {
    // Without Exif data, `exif` refers to the empty local object. Each lookup then finds nothing,
    // and the loops below write the texts for missing values without a branch of their own.
    const CImageExifData none, &exif = picture.exif.Get() ? *picture.exif.Get() : none;
    for (const Fact& fact : facts)
        SetDlgItemText(*this, fact.control, factText(exif, fact));
    for (const Date& date : dates) {
        std::string text = dateOf(exif, date);
        const auto file = fileInfo(picture.path);
        // Only the file date falls back on the time of the file; for the other dates that time
        // would be a false statement about the photograph.
        if (text.empty())
            text = date.control == ids::FileDate && file ? MomentText(file->written) : ownText(ids::Unknown);
        SetDlgItemText(*this, date.control, text);
    }
    SetDlgItemText(*this, ids::ExifVersion, versionText(exif));
    SetDlgItemText(*this, ids::HasThumbnail,
                   ownText(picture.exif.HasThumbnail() ? ids::ThumbnailInside : ids::NoThumbnailInside));
}

// Leaves the same texts as Show does for a picture without data, except that the file date becomes
// unknown too.
void CCameraDataPage::Clear() {
    for (const Fact& fact : facts)
        SetDlgItemText(*this, fact.control, ownText(UINT(fact.missing)));
    for (const int control : {ids::Taken, ids::Digitised, ids::FileDate, ids::ExifVersion})
        SetDlgItemText(*this, control, ownText(ids::Unknown));
    SetDlgItemText(*this, ids::HasThumbnail, ownText(ids::NoThumbnailInside));
}

void CCameraDataPage::AddToReport(TextReport& report) const {
    report.AddTitle(ownText(ids::ReportCameraData));
    for (const auto& [label, value] : reported)
        report.AddControls(*this, label, value);
    report.AddFreeLine();
}
