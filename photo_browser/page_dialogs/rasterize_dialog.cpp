/*
 * Asks for the size of the picture made from a page and keeps width and height in pixels as
 * fractions. The radio buttons lead to OnChoice, which takes the size from the resolution if that
 * kind is chosen, then limits and shows it. In the other kind, typing in one pixel field makes
 * follow compute the other from the page's shape. isShowing tells the user's typing from values
 * set by the code, because both send the same notice.
 */
#include "photo_browser/page_dialogs/rasterize_dialog.h"

#include <algorithm>
#include <array>

#include "KPX5Res_page_dialogs_ids.h"
#include "photo_browser/base/settings.h"
#include "platform/base/numbers.h"

using namespace KPX5Res_ids;

namespace {
constexpr const char* section = "Dialogs\\Rasterize";
constexpr int usualResolution = 300, highestResolution = 3000, largestSide = 9999;
// The resolution for `largestSide` pixels may be very high if the page is tiny.
constexpr int mostHidden = 100 * largestSide;
constexpr std::array fixedResolutions = {75, 150}; // the item behind these is the user's own
// Also the position of the radio button behind the fixed ones. One more fixed resolution would
// shift it, and a stored DPIRadio of 2 would then mean the new one.
constexpr int ownChoice = int(fixedResolutions.size());
} // namespace

CRasterizeDialog::CRasterizeDialog(HWND owner, double width, double height)
    : CDialog(RasterizeDialog, owner)
    , inchesAcross(width)
    , inchesDown(height)
    , shape(width / height) {}

const MessageMap& CRasterizeDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        command(RasterByResolution, &CRasterizeDialog::OnChoice),
        command(RasterInPixels, &CRasterizeDialog::OnChoice),
        command(Raster75, &CRasterizeDialog::OnChoice),
        command(Raster150, &CRasterizeDialog::OnChoice),
        command(RasterOwn, &CRasterizeDialog::OnChoice),
        notice(EN_CHANGE, RasterResolution, &CRasterizeDialog::OnOwnResolution),
        notice(EN_CHANGE, RasterWidth, &CRasterizeDialog::OnWidth),
        notice(EN_CHANGE, RasterHeight, &CRasterizeDialog::OnHeight),
    };
    return map;
}

void CRasterizeDialog::DoDataExchange(CDataExchange& data) {
    DDX_Radio(data, RasterByResolution, kind);
    DDX_Radio(data, Raster75, choice);
}

bool CRasterizeDialog::OnInitDialog() {
    kind = SettingsReadInt(section, "TypeRadio", byResolution, byResolution, inPixels);
    choice = SettingsReadInt(section, "DPIRadio", 0, 0, ownChoice);
    ownResolution = SettingsReadInt(section, "DPICustom", usualResolution, 1, highestResolution);
    CDialog::OnInitDialog();

    // Filling an edit field sends EN_CHANGE at once, and OnOwnResolution would then run OnChoice
    // before the size is known.
    isShowing = true;
    const auto setUp = [this](CNumberEdit& field, int id, int most) {
        field.Attach(GetDlgItem(*this, id));
        field.SetRange(1, float(most), 1);
        field.SetFormat("%4.0f");
    };
    setUp(resolutionField, RasterResolution, highestResolution);
    setUp(widthField, RasterWidth, largestSide);
    setUp(heightField, RasterHeight, largestSide);
    resolutionField.SetValue(float(ownResolution));
    isShowing = false;
    // For pixels, OnChoice leaves the size alone, so it must be set before that call. A stored
    // resolution suits pages of other shapes: 100 gives 400 by 800 pixels for 4 by 8 inches.
    takeResolution(kind == inPixels ? SettingsReadInt(section, "DPIHidden", usualResolution, 1, mostHidden)
                                    : chosenResolution());
    OnChoice();
    return true;
}

SIZE CRasterizeDialog::GetPixelSize() const {
    // A side of a very narrow page may round to 0, but a picture needs at least one pixel.
    return {std::max(roundHalfAway(width), 1), std::max(roundHalfAway(height), 1)};
}

int CRasterizeDialog::chosenResolution() const {
    return choice == ownChoice ? ownResolution : fixedResolutions[size_t(choice)];
}

void CRasterizeDialog::takeResolution(int dotsPerInch) {
    width = dotsPerInch * inchesAcross;
    height = dotsPerInch * inchesDown;
}

void CRasterizeDialog::OnChoice() {
    UpdateData(Exchange::Save);
    if (kind == byResolution) takeResolution(chosenResolution());
    limitPixels();
    for (const int id : {RasterWidthLabel, RasterWidth, RasterHeightLabel, RasterHeight})
        EnableWindow(GetDlgItem(*this, id), kind == inPixels);
    for (const int id : {Raster75, Raster150, RasterOwn})
        EnableWindow(GetDlgItem(*this, id), kind == byResolution);
    EnableWindow(resolutionField, kind == byResolution && choice == ownChoice);
}

void CRasterizeDialog::OnOwnResolution() {
    if (isShowing) return;
    ownResolution = int(resolutionField.GetValue());
    OnChoice();
}

// ---- pixels ---------------------------------------------------------------------------------------------------------

// The limit applies to typed pixels only: a high resolution may result in larger pictures.
void CRasterizeDialog::limitPixels() {
    // By resolution, the limit grows with the size and nothing is scaled. In pixels, 16000 by 8000
    // shrinks to 9999 by about 5000, both sides by the same factor.
    const double most = kind == inPixels ? largestSide : std::max({width, height, double(largestSide)});
    if (const double longer = std::max(width, height); longer > most) {
        width *= most / longer;
        height *= most / longer;
    }
    isShowing = true;
    // Each range is narrowed so that the other side stays between 1 and the limit: for a shape of
    // 2, the width runs from 2 to 9999 and the height from 1 to 4999.5.
    widthField.SetRange(float(std::max(shape, 1.0)), float(std::min(most, most * shape)), 1);
    heightField.SetRange(float(std::max(1 / shape, 1.0)), float(std::min(most, most / shape)), 1);
    isShowing = false;
    showPixels();
}

void CRasterizeDialog::showPixels() {
    isShowing = true;
    widthField.SetValue(float(GetPixelSize().cx));
    heightField.SetValue(float(GetPixelSize().cy));
    isShowing = false;
}

// Updates the other field, but not the one that the user types in.
void CRasterizeDialog::follow(CNumberEdit& typedIn, double& own, CNumberEdit& other, double& otherSide, double ratio) {
    if (isShowing || kind != inPixels) return;
    const int typed = int(typedIn.GetValue());
    // The field shows a rounded number, so a difference below 1 is no new input and the exact side
    // is kept: 5000 shown for 4999.5 changes nothing.
    if (std::abs(typed - own) < 1) return;
    own = typed;
    otherSide = typed * ratio;
    isShowing = true;
    other.SetValue(float(roundHalfAway(otherSide)));
    isShowing = false;
}

void CRasterizeDialog::OnWidth() { follow(widthField, width, heightField, height, 1 / shape); }
void CRasterizeDialog::OnHeight() { follow(heightField, height, widthField, width, shape); }

void CRasterizeDialog::OnOK() {
    SettingsWriteInt(section, "TypeRadio", kind);
    SettingsWriteInt(section, "DPIRadio", choice);
    SettingsWriteInt(section, "DPICustom", ownResolution);
    // 800 pixels across 8 inches are stored as 100. Rounding may change the size a little: 805
    // pixels give 101 and come back as 808. The bound of 1 matches the least value that
    // OnInitDialog accepts.
    if (kind == inPixels) SettingsWriteInt(section, "DPIHidden", std::max(roundHalfAway(width / inchesAcross), 1));
    CDialog::OnOK();
}
