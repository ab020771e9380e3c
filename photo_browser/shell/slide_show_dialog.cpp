/*
 * Edits a copy of the stored slide show settings, which is loaded when the dialog is constructed
 * and written back only by OK. Most values travel through DoDataExchange(); the time is copied
 * separately, and the font dialog changes the copy directly. The header and the footer share their
 * code: an index, 0 or 1, selects both the control ids in `captionControls` and the objects in
 * `captions`, whose `params` refer into `settings`.
 */
#include "photo_browser/shell/slide_show_dialog.h"

#include "KPX5Res_slide_show_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/classes/font_dialog.h"
#include "platform/classes/win_app.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/menu.h"
#include "platform/windows/resources.h"

using namespace KPX5Res_ids;

struct CSlideshowDialog::CaptionControls {
    int shown, text, places, font, ground, place, alignment, placeLabel, alignmentLabel;
};
// The order must match `captions`: the header first, then the footer.
const CSlideshowDialog::CaptionControls CSlideshowDialog::captionControls[2] = {
    {SlideHeaderShown, SlideHeader, SlideHeaderPlaces, SlideHeaderFont, SlideHeaderGround, SlideHeaderPlace,
     SlideHeaderAlignment, SlideHeaderPlaceLabel, SlideHeaderAlignmentLabel},
    {SlideFooterShown, SlideFooter, SlideFooterPlaces, SlideFooterFont, SlideFooterGround, SlideFooterPlace,
     SlideFooterAlignment, SlideFooterPlaceLabel, SlideFooterAlignmentLabel},
};

CSlideshowDialog::CSlideshowDialog(HWND owner)
    : CDialog(SlideShowDialog, owner)
    , settings(LoadSlideShowSettings()) {}

bool CSlideshowDialog::OnInitDialog() {
    seconds.Attach(GetDlgItem(*this, SlideTime));
    // The same limits apply when the time is read from the settings.
    seconds.SetRange(0.1F, 60, 1);
    seconds.SetFormat("%2.1f");
    seconds.SetValue(settings.seconds);
    for (size_t i = 0; i < captions.size(); ++i) {
        const CaptionControls& controls = captionControls[i];
        SetDlgItemText(*this, controls.places, GetAppText(InsertPlaceTip));
        captions[i].places.SetImages(PlaceholderPicture, toolPictureMask);
        captions[i].places.Attach(GetDlgItem(*this, controls.places));
        captions[i].ground.Attach(GetDlgItem(*this, controls.ground));
        // The lists need their entries before the data exchange can select one by its index.
        for (const int list : {controls.place, controls.alignment})
            for (const UINT side : {SideLeft, SideMiddle, SideRight}) // in the order of SlideSide
                SendDlgItemMessage(*this, list, CB_ADDSTRING, 0, LPARAM(GetAppText(side).c_str()));
    }
    CDialog::OnInitDialog();
    // Reads the check boxes, so it has to follow the exchange that sets them.
    enableCaptions();
    return true;
}

void CSlideshowDialog::DoDataExchange(CDataExchange& data) {
    // A radio group is exchanged as the zero-based position of the checked button, starting at the
    // given id. The order of the buttons therefore has to follow the stored numbers: the third
    // button gives scope 2, SlideScope::SubFolders.
    DDX_Radio(data, SlidesSelected, settings.scope);
    DDX_Radio(data, SlidesByHand, settings.advances);
    DDX_Check(data, SlideBitmaps, settings.bitmaps);
    DDX_Check(data, SlideDrawings, settings.drawings);
    DDX_Check(data, SlideFilms, settings.films);
    DDX_Check(data, SlideSounds, settings.sounds);
    DDX_Check(data, SlidesHideCursor, settings.hidesPointer);
    DDX_Check(data, SlidesLoop, settings.show.loop);
    DDX_Check(data, SlidesRightClick, settings.show.rightClickGoesBack);
    DDX_Check(data, SlideNotes, settings.show.sound);
    DDX_Check(data, SlideStripShown, settings.show.stripShown);
    // The exchange needs an int, so the enum is copied out and back. While the controls are being
    // filled, this returns the same value.
    const auto exchangeSide = [&data](int list, SlideSide& side) {
        int index = int(side);
        DDX_CBIndex(data, list, index);
        side = SlideSide(index);
    };
    for (size_t i = 0; i < captions.size(); ++i) {
        const CaptionControls& controls = captionControls[i];
        SlideCaptionParams& params = captions[i].params;
        DDX_Check(data, controls.shown, params.shown);
        DDX_Text(data, controls.text, params.text);
        exchangeSide(controls.place, params.place);
        exchangeSide(controls.alignment, params.alignment);
        DDX_ColorButton(data, captions[i].ground, params.ground);
    }
}

void CSlideshowDialog::OnOK() {
    // If the exchange fails, the dialog stays open and nothing is stored.
    if (!UpdateData(Exchange::Save)) return;
    settings.seconds = seconds.GetValue();
    SaveSlideShowSettings(settings);
    EndDialog(*this, IDOK);
}

Answer CSlideshowDialog::OnCommand(UINT id, int code, HWND control) {
    const Answer answer = CDialog::OnCommand(id, code, control);
    // Typing a time selects the timed advance. Setting the text from code also sends EN_CHANGE, so
    // the focus is tested to tell the user's input from SetValue() in OnInitDialog().
    if (code == EN_CHANGE && int(id) == SlideTime && GetFocus() == HWND(seconds)) {
        CheckDlgButton(*this, SlidesByHand, BST_UNCHECKED);
        CheckDlgButton(*this, SlidesByTime, BST_CHECKED);
    }
    if (code != BN_CLICKED) return answer;
    for (size_t i = 0; i < captions.size(); ++i) {
        if (int(id) == captionControls[i].shown) enableCaptions();
        if (int(id) == captionControls[i].places) insertPlace(i);
        if (int(id) == captionControls[i].font) chooseFont(i);
    }
    return answer;
}

// The check box itself isn't in the list, so a hidden caption can be switched on again.
void CSlideshowDialog::enableCaptions() {
    for (const CaptionControls& controls : captionControls)
        for (const int control : {controls.text, controls.places, controls.font, controls.ground, controls.place,
                                  controls.alignment, controls.placeLabel, controls.alignmentLabel})
            EnableWindow(GetDlgItem(*this, control), IsDlgButtonChecked(*this, controls.shown));
}

void CSlideshowDialog::insertPlace(size_t caption) {
    const CMenu menu = LoadMenu(GetResourceModule(), SlidePlaces);
    const HMENU places = GetSubMenu(menu, 0);
    const RECT button = GetWindowRect(captions[caption].places);
    // TPM_RETURNCMD makes the call return the chosen id, or 0 if the menu is dismissed, and
    // TPM_NONOTIFY keeps the choice from also arriving as a command.
    const auto chosen =
        UINT(TrackPopupMenu(places, TPM_RETURNCMD | TPM_NONOTIFY | TPM_RIGHTBUTTON, button.right, button.top, *this));
    if (!chosen) return;
    const HWND field = GetDlgItem(*this, captionControls[caption].text);
    const std::string text = GetMenuString(places, chosen, MF_BYCOMMAND);
    // The placeholder is the part of the menu text after the last tab: from "Name\t{NAME}",
    // "{NAME}" replaces the selection or goes in at the caret. Without a tab, npos + 1 is 0 and
    // the whole text is inserted.
    if (chosen == PlaceNothing)
        SetWindowText(field, "");
    else
        SendMessage(field, EM_REPLACESEL, true, LPARAM(text.c_str() + text.rfind('\t') + 1));
    SetFocus(field);
}

void CSlideshowDialog::chooseFont(size_t caption) {
    SlideCaptionParams& params = captions[caption].params;
    CFontDialog dialog(params.font, params.color, *this);
    // Cancelling leaves the caption as it was. Accepted values still reach the settings only
    // through OnOK().
    if (dialog.DoModal() != IDOK) return;
    params.font = dialog.font;
    params.color = dialog.color;
}
