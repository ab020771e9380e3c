/*
 * Lets the user choose the formats to show, one at a time or by class. The list itself holds what
 * the methods need: an item's data is its class, and its text begins with the name under which the
 * preference is stored. A click on a class box sets the items of that class in OnUserChange.
 * TakeValues then reads the items, and OnValuesChanged sets the class boxes again from the counts
 * of shownOf.
 */
#include "photo_browser/preferences/setup_formats_page.h"

#include <algorithm>

#include "KPX5Res_preferences_ids.h"
#include "browser_core/formats.h"
#include "imaging/core/formats.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int classBoxes[] = {ids::ShowPictureFormats, ids::ShowDrawingFormats, ids::ShowFilmFormats,
                              ids::ShowSoundFormats}; // for the classes 1 to 4

std::string descriptionOf(const std::string& name) {
    KblFormatRecord record;
    // The library looks formats up by file name, so "jpg" is passed as "x.jpg". An unknown format
    // gets an empty description.
    const int format = KBLGetFormatFileNDA(("x." + name).c_str());
    return format && KBLGetFormatName(format, &record) ? record.name : "";
}
} // namespace

CSetupFormatsPage::CSetupFormatsPage(CAppContext& context)
    : CSetupPageOf(ids::FormatsSetupPage, context) {}

void CSetupFormatsPage::DoDataExchange(CDataExchange& data) {
    DDX_Control(data, ids::FormatList, formats);
    DDX_Radio(data, ids::ShowAllFormats, values.chosenOnly);
    DDX_CheckStates(data, formats, values.formats);
    DDX_Check(data, ids::ShowFolders, values.folders);
    DDX_Check(data, ids::ColourRows, values.colouredRows);
}

void CSetupFormatsPage::PrepareControls() {
    formats.ColourGroups(context.GetEnableHilite());
    uint32_t kind = 0;
    // The low byte of `kind` is the class, so 0x0102 would put a format into class 2.
    for (int i = 0; i < KpxFormatGetCount(); ++i)
        if (const char* name = KpxFormatGetInfo(i, &kind))
            formats.AddItem(std::string(name) + '\t' + descriptionOf(name), int(kind & 0xFF));
}

void CSetupFormatsPage::ReadValues() {
    // In spite of its name, this preference is 1 when only the chosen formats are shown.
    // ApplyValues writes it in the same sense.
    values = {.chosenOnly = context.GetDisplayAllFiles() == 1,
              .folders = context.GetDisplayFolders() != 0,
              .colouredRows = context.GetEnableHilite() != 0};
    // The assignment above has emptied `formats`, so this gives exactly one state for each item.
    for (int i = 0; i < formats.GetCount(); ++i)
        values.formats.push_back(context.IsFormatShown(nameOf(i)) != 0);
}

void CSetupFormatsPage::UseDefaults() {
    values = {
        .chosenOnly = 0, .formats = CheckStates(size_t(formats.GetCount()), 1), .folders = true, .colouredRows = true};
}

CSetupFormatsPage::Shown CSetupFormatsPage::shownOf(int formatClass) const {
    // This local count hides the page's member `shown`, the last applied values.
    Shown shown;
    for (int i = 0; i < formats.GetCount(); ++i) {
        if (formats.GetItemData(i) != formatClass) continue;
        ++shown.all;
        shown.formats += formats.GetCheck(i) != 0;
    }
    return shown;
}

void CSetupFormatsPage::OnValuesChanged() {
    EnableWindow(formats, values.chosenOnly);
    for (int i = 0; i < 4; ++i) {
        const Shown shown = shownOf(i + 1);
        EnableWindow(GetDlgItem(*this, classBoxes[i]), values.chosenOnly && shown.all);
        // The box is checked only if the whole class is: 3 of 4 formats leave it unchecked. The
        // test of `all` keeps an empty class, 0 of 0, from being checked.
        CheckDlgButton(*this, classBoxes[i], shown.all && shown.formats == shown.all);
    }
}

void CSetupFormatsPage::OnUserChange(int control) {
    const auto box = std::ranges::find(classBoxes, control);
    // The position of the box gives the class, counted from 1: the third box, at index 2, sets the
    // formats of class 3.
    if (box == std::end(classBoxes)) return;
    for (int i = 0; i < formats.GetCount(); ++i)
        if (formats.GetItemData(i) == box - classBoxes + 1) formats.SetCheck(i, IsDlgButtonChecked(*this, control));
}

bool CSetupFormatsPage::ApplyValues() {
    if (values.colouredRows != shown.colouredRows) context.SetEnableHilite(values.colouredRows);
    if (values.formats != shown.formats) {
        for (int i = 0; i < formats.GetCount(); ++i)
            context.SetFormatShown(nameOf(i), values.formats[size_t(i)]);
        // The class boxes aren't part of `values`, so they are read from the dialog, where
        // OnValuesChanged keeps them in step with the formats.
        for (int i = 0; i < 4; ++i)
            context.SetDisplayOption(i + 1, IsDlgButtonChecked(*this, classBoxes[i]));
    }
    if (values.chosenOnly != shown.chosenOnly) context.SetDisplayAllFiles(values.chosenOnly);
    if (values.folders != shown.folders) context.SetDisplayFolders(values.folders);
    return true;
}
