/*
 * Writes one line of text on a picture and runs the controls and settings for it. The numbers,
 * colours and switches are in the filter values of the base class, while the font name and the
 * typed pattern are kept here beside them. MakeChange() expands the pattern for the current file
 * and packs text, font and values into a function of its own. That function gets the picture and a
 * scale, so a reduced preview and the full picture go through the same code.
 */
#include "photo_browser/filters/text_page.h"

#include <algorithm>

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_program_ids.h"
#include "imaging/batch/batch_steps.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/owned_image.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/info_template.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/filters/placeholder_menu.h"
#include "photo_browser/filters/placement.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/device_contexts.h"
#include "platform/graphics/text_clusters.h"
#include "platform/windows/dialogs/dialog.h"

using namespace KPX5Res_ids;

namespace {
constexpr Placement place{TextPlace, TextTurn, TextMoveRight, TextMoveDown, TextTransparency};
constexpr const char* usualFace = "Arial";

// There is no fixed change function here, because the result depends on the file and the typed
// pattern; MakeChange() supplies it. The values of the text are appended to those of the
// placement.
PictureFilter ownFilter() {
    PictureFilter filter = {.page = TextPage,
                            .section = "Dialogs\\Convert\\TextOverlay",
                            .values = place.values("PT"),
                            .change = nullptr,
                            .reach = PreviewFilter::Picture};
    filter.values.insert(filter.values.end(),
                         {FilterValue::number(SizeOfText, "PTSize", 36, 2, 10000),
                          {FilterValue::Color, TextColour, "PTColorText", 0, 0, 0xFFFFFF},
                          {FilterValue::Color, TextGroundColour, "PTColorBackground", 0xFFFFFF, 0, 0xFFFFFF},
                          {FilterValue::Check, BoldOfText, "PTBold", 0},
                          {FilterValue::Check, ItalicOfText, "PTItalic", 0},
                          {FilterValue::Check, TextUnderline, "PTUnderline", 0},
                          {FilterValue::Check, TextOnGround, "PTSolidBG", 0}});
    return filter;
}

LOGFONT fontOf(const FilterValues& values, const std::string& face, float scale) {
    // A negative height means the height of the characters without the extra line space. It is
    // rounded and kept at 1 or more, since 0 would select a default height. Size 10 at scale 0.25
    // gives 2.5 + 0.5, so -3; size 2 at scale 0.1 gives 0.7, cut to 0 and raised to 1, so -1.
    LOGFONT font;
    font.lfHeight = -std::max(1, int(float(values[SizeOfText]) * scale + 0.5F));
    font.lfWeight = values[BoldOfText] ? 700 : 400;
    font.lfItalic = values[ItalicOfText];
    font.lfUnderline = values[TextUnderline];
    font.lfFaceName = face;
    return font;
}
} // namespace

CTextPage::CTextPage()
    : CStepPage(ownFilter())
    , face(usualFace) {}

// Reads the metadata of the file here, once, and not in each preview in the background.
CTextPage::Change CTextPage::MakeChange() {
    std::string written = ExpandInfoTemplate(fileName, {GetWindowText(pattern)}).front();
    // Without the cast, bytes of letters outside ASCII would be negative where char is signed, and
    // would turn into blanks.
    std::ranges::replace_if(
        written, [](char letter) { return uint8_t(letter) < ' '; }, ' '); // the text has a single line
    // Found from the expanded text, since the metadata can decide it as much as the pattern does.
    written.insert(0, GetReadingMark(written));
    // Everything is captured by value. The function doesn't touch the page or its controls, so it
    // can run in the background while the user goes on typing.
    return [values = values, face = face, written](HIMAGE source, float scale) -> HIMAGE {
        OwnedImage target(KBLCreateImageFrom(source, 0));
        // With no text there is nothing to draw, and the new image is returned as it is.
        if (written.empty() || !target) return target.release();
        const LOGFONT font = fontOf(values, face, scale);
        // Distances shrink with the picture and lose their fraction: 15 at scale 0.5 becomes 7.
        const auto length = [&](int control) { return int(float(values[control]) * scale); };
        // The call takes the opacity, so a transparency of 30 is passed as 70. If it fails,
        // `target` frees the new image on return.
        if (!KblConvertAddOverlayText(target.get(), written.c_str(), &font, 100 - values[TextTransparency],
                                      length(TextMoveRight), length(TextMoveDown), place.position(values),
                                      unsigned(values[TextTurn]), COLORREF(values[TextColour]), 1, 1,
                                      values[TextOnGround], COLORREF(values[TextGroundColour])))
            return 0;
        return target.release();
    };
}

// ---- controls -------------------------------------------------------------------------------------------------------

const MessageMap& CTextPage::GetMessageMap() const {
    static const MessageMap map{CStepPage::GetMessageMap(),
                                notice(CBN_EDITCHANGE, PictureText, &CTextPage::OnTextTyped)};
    return map;
}

// The base class comes last, so that it finds the controls attached and the font list filled.
bool CTextPage::OnInitDialog() {
    pattern.Attach(GetDlgItem(*this, PictureText));
    pattern.SubclassEdit();
    // A page within a sheet uses another history name than one that stands alone.
    pattern.LoadHistory(GetSheet() ? "TextOverlay" : "TextOverlayAlone", ProgramName, "TextOverlay");
    insert.Attach(GetDlgItem(*this, InsertText));
    insert.SetImages(PlaceholderPicture, toolPictureMask);
    SetWindowText(insert, GetAppText(InsertKnownTip));
    showStyles();
    fillFonts();
    return CStepPage::OnInitDialog();
}

// Shows the label of each button in the style that it switches on. WM_SETFONT doesn't hand over
// the font, so the fonts must live in `styles` as long as the buttons use them. A further entry in
// `looks` needs a larger array.
void CTextPage::showStyles() {
    const struct {
        int button;
        LOGFONT font;
    } looks[] = {
        {BoldOfText, {.lfWeight = 700}}, {ItalicOfText, {.lfItalic = true}}, {TextUnderline, {.lfUnderline = true}}};
    for (size_t i = 0; i < std::size(looks); ++i) {
        styles[i] = CreateFontIndirect(looks[i].font);
        SendMessage(GetDlgItem(*this, looks[i].button), WM_SETFONT, WPARAM(HFONT(styles[i])), true);
    }
}

void CTextPage::fillFonts() {
    const HWND list = GetDlgItem(*this, FontOfText);
    EnumFontFamilies(CClientDC(nullptr), {}, [&](const FontFamily& family) {
        SendMessage(list, CB_ADDSTRING, 0, LPARAM(family.font.lfFaceName.c_str()));
        return true;
    });
}

void CTextPage::DoDataExchange(CDataExchange& data) {
    CStepPage::DoDataExchange(data);
    // A font that isn't installed stays in the list, and the nearest one is drawn.
    const HWND list = GetDlgItem(*this, FontOfText);
    // Only when the controls are being filled. The search covers the whole list for the exact name
    // and gives a negative result if it is missing; then the name goes to the top. This has to
    // precede the exchange below, which selects the name in the list.
    if (!data.saves() && int(SendMessage(list, CB_FINDSTRINGEXACT, WPARAM(-1), LPARAM(face.c_str()))) < 0)
        SendMessage(list, CB_INSERTSTRING, 0, LPARAM(face.c_str()));
    DDX_CBString(data, FontOfText, face);
}

void CTextPage::OnValueChanged(int control) {
    // The placeholder goes in before the base class hears of the click, so whatever that triggers
    // sees the new text.
    if (control == InsertText) insertPlaceholder();
    CStepPage::OnValueChanged(control);
}

void CTextPage::insertPlaceholder() {
    const auto chosen = AskPlaceholder(PictureTextMenu, insert);
    if (!chosen) return;
    // Such a choice replaces the whole pattern instead of extending it; with an empty text it just
    // clears it.
    if (chosen->isLast) SetWindowText(pattern, "");
    if (!chosen->text.empty()) pattern.Edit().AppendText(chosen->text);
    SetFocus(pattern.Edit()); // with the caret behind the placeholder
}

// ---- settings -------------------------------------------------------------------------------------------------------

void CTextPage::LoadSettings() {
    CStepPage::LoadSettings();
    face = SettingsReadString(text, "PTFont", usualFace);
}

void CTextPage::SaveSettings() {
    CStepPage::SaveSettings();
    SettingsWriteString(text, "PTFont", face);
    pattern.SaveHistory();
}

void CTextPage::ResetDefaults() {
    // Set before the base class resets the rest, so that it already meets the usual font.
    face = usualFace;
    CStepPage::ResetDefaults();
}
