/*
 * Describes the profile dialogs for PDF, EPS, Illustrator and TIFF as tables, and opens them. A
 * row ties a key of the profile file to its controls, their values or limits, or the condition
 * under which they can be used. A ProfileWindow refers to the tables through spans, which don't
 * own them, so the tables must live as long as the program. editProfiles() loads the file, runs
 * the dialog on it and passes on the answer.
 */
#include "graphic_filters/settings/profile_window.h"

#include "FltGdi32Res_profiles_ids.h"
#include "graphic_filters/framework/export_settings.h"
#include "graphic_filters/settings/profile_dialog.h"
#include "platform/windows/dialogs/dialog.h"

namespace ids = FltGdi32Res_ids;

namespace {
// Makes one function for each settings type, because ProfileWindow holds a plain function pointer.
template <typename Settings>
Profile usual() {
    return profileOf(Settings());
}

// Without values, the file stores the id of the chosen button, such as 106 for ColorsGray. New ids
// in the resources would therefore change the meaning of saved profiles, and a button must keep
// its id between first and last.
constexpr SettingChoice colors = {"Color Mode", ids::ColorsNormal, ids::ColorsInverseGray};
constexpr SettingChoice pixels = {"Bitmap Mode", ids::PixelsBilevel, ids::PixelsTrueColor};
constexpr SettingChoice resolution = {"Resolution Mode", ids::ResolutionScreen, ids::ResolutionOwn};
constexpr SettingNeed ownResolution = {ids::ResolutionX, ids::ResolutionUnit, "Resolution Mode", ids::ResolutionOwn};
constexpr SettingNeed faxOnly = {ids::CompressionHuffman, ids::CompressionHuffman, "Bitmap Mode", ids::PixelsBilevel};

// ---- PDF ------------------------------------------------------------------------------------------------------------

constexpr SettingChoice pdfChoices[] = {
    colors,
    {"Line Mode", ids::LinesDevice, ids::LinesStroked},
    {"Fill Mode", ids::FillsDevice, ids::FillsStroked},
    {"Color Bitmap Compression", ids::ImagesPlain, ids::ImagesLzw},
    {"Monochrome Bitmap Compression", ids::FaxesPlain, ids::FaxesGroup4},
    {"Graphics and Text Compression", ids::ContentPlain, ids::ContentLzw},
};
// The key is spelled in full for PDF; the PostScript tables use Background Rect.
constexpr SettingSwitch pdfSwitches[] = {{"Background Rectangle", ids::BackgroundRectangle},
                                         {"Ascii Encoding", ids::AsciiEncoding}};

// ---- PostScript, EPS and Illustrator --------------------------------------------------------------------------------

// Inverse pages get a background, because white objects would vanish on white paper.
constexpr SettingEffect inverseEffects[] = {{"Color Mode", ids::ColorsInverse, "Background Rect", 1},
                                            {"Color Mode", ids::ColorsInverseGrays, "Background Rect", 1},
                                            {"Color Mode", ids::ColorsInverseGray, "Background Rect", 1}};

// One value for each button from Illustrator3 to Illustrator7, in the order of their ids:
// valueOf(Illustrator5) takes index 1, which gives 5.
constexpr int versions[] = {3, 5, 6, 7};
constexpr SettingChoice caps = {"Line Cap", ids::CapsDevice, ids::CapsStroked};
constexpr SettingChoice version = {"AI", ids::Illustrator3, ids::Illustrator7, versions};
constexpr SettingChoice illustratorChoices[] = {colors, caps, version};
constexpr SettingSwitch illustratorSwitches[] = {{"Background Rect", ids::BackgroundRectangle}};

constexpr SettingChoice epsChoices[] = {
    colors, caps, version, pixels, resolution, {"Compression Mode", ids::CompressionNone, ids::CompressionLzw}};
// The switch for the operators shares the key AI with the version buttons. 0 means off, and
// switching it on writes 3, the value of Illustrator3, so that a version is chosen at once.
constexpr SettingSwitch epsSwitches[] = {{"Background Rect", ids::BackgroundRectangle},
                                         {"Color Printer", ids::ColorPrinter},
                                         {"AI", ids::IllustratorOperators, 3},
                                         {"Include Preview", ids::IncludePreview}};
constexpr SettingNumber previewResolution[] = {{"X Resolution", ids::ResolutionX, 32, 400},
                                               {"Y Resolution", ids::ResolutionY, 32, 400}};
// The version controls are shown while Hide AI Selection is 0; any other value hides them.
constexpr SettingNeed hiddenVersion = {
    ids::IllustratorVersion, ids::Illustrator7, "Hide AI Selection", 0, SettingNeed::Equal, true};
constexpr SettingNeed illustratorNeeds[] = {hiddenVersion};
// A control can come under several rows: Illustrator7 depends on Hide AI Selection being 0 and
// also on AI being anything but 0.
constexpr SettingNeed epsNeeds[] = {hiddenVersion,
                                    ownResolution,
                                    faxOnly,
                                    {ids::Illustrator3, ids::Illustrator7, "AI", 0, SettingNeed::Different},
                                    {ids::Format, ids::ResolutionUnit, "Include Preview", 1}};
// The defaults from usual() stand in for missing keys, but these values replace what the profile
// has. They must fit together: no compression goes with any kind of pixels, and ResolutionOwn is
// what makes the two 72s count.
constexpr ProfileWindow::Value epsPlainest[] = {{"Color Mode", ids::ColorsNormal},
                                                {"Background Rect", 1},
                                                {"AI", 0},
                                                {"Color Printer", 0},
                                                {"Line Cap", ids::CapsDevice},
                                                {"Include Preview", 0},
                                                {"Bitmap Mode", ids::PixelsBilevel},
                                                {"Compression Mode", ids::CompressionNone},
                                                {"Resolution Mode", ids::ResolutionOwn},
                                                {"X Resolution", 72},
                                                {"Y Resolution", 72}};

// ---- TIFF -----------------------------------------------------------------------------------------------------------

constexpr SettingChoice tiffChoices[] = {colors,
                                         pixels,
                                         resolution,
                                         {"Compression Mode", ids::CompressionNone, ids::CompressionGroup4},
                                         {"Size Mode", ids::SizeScreen, ids::SizeOwn}};
// The limits are doubles because sizes can have fractions, such as 6.5; the least size, 0.03125,
// is 1/32.
constexpr SettingNumber tiffNumbers[] = {{"X Resolution", ids::ResolutionX, 1, 9999},
                                         {"Y Resolution", ids::ResolutionY, 1, 9999},
                                         {"Width", ids::PictureWidth, 0.03125, 22},
                                         {"Height", ids::PictureHeight, 0.03125, 22}};
// Group 3 and Group 4 need bilevel pixels just as Huffman does, but EPS has no row for them, as
// its choice ends with CompressionLzw.
constexpr SettingNeed tiffNeeds[] = {
    ownResolution,
    faxOnly,
    {ids::CompressionGroup3, ids::CompressionGroup4, "Bitmap Mode", ids::PixelsBilevel},
    {ids::PictureWidth, ids::SizeUnit, "Size Mode", ids::SizeOwn}};
} // namespace

const ProfileWindow pdfProfiles = {ids::PdfProfile,    "pdfexport", "pdfexport",
                                   usual<PdfSettings>, pdfChoices,  pdfSwitches};
const ProfileWindow epsProfiles = {ids::EpsProfile, "psexport",        "psexport", usual<PsSettings>, epsChoices,
                                   epsSwitches,     previewResolution, epsNeeds,   epsPlainest,       inverseEffects};
// Shares the file psexport.ini with epsProfiles but has its own list of profiles in the section
// aiexport. The empty braces hold the places of numbers and plainest, since the members are filled
// by position.
const ProfileWindow illustratorProfiles = {
    ids::IllustratorProfile, "psexport", "aiexport",    usual<PsSettings>, illustratorChoices, illustratorSwitches, {},
    illustratorNeeds,        {},         inverseEffects};
const ProfileWindow tiffProfiles = {ids::TiffProfile, "tiffexport", "tiffexport", usual<TiffSettings>,
                                    tiffChoices,      {},           tiffNumbers,  tiffNeeds};

Result<bool> editProfiles(const ProfileWindow& window, HWND parent) {
    auto file = ProfileFile::open(window.filter, window.section);
    if (!file) return file.error();
    if (file->isMissing()) return true;
    // The dialog changes the local file object. Without OK, the changes vanish with it on return.
    return ProfileDialog(window, *file, parent).DoModal() == IDOK;
}
