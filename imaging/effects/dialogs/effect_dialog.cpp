/*
 * Runs the modal dialog in which the user sets the values of one effect while two panes show the
 * picture before and after. An EffectForm says which control edits which value, so one class
 * serves all effects. Each input ends in `values`, and changed() then marks only the right-hand
 * preview for redrawing. Both panes draw from `seen`, the reduced picture or a cut-out at full
 * size, which has to be renewed before they repaint. The caller reads `values` after IDOK.
 */
#include "imaging/effects/dialogs/effect_dialog.h"

#include <algorithm>
#include <charconv>

#include "KXL5Res_effects_ids.h"
#include "imaging/core/codec.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/effects/image_header.h"
#include "imaging/effects/picture_tools.h"
#include "imaging/effects/previews.h"
#include "imaging/effects/processing.h"
#include "imaging/effects/transparency.h"
#include "platform/classes/basic_controls.h"
#include "platform/classes/color_dialog.h"

namespace {
constexpr int fieldLength = 4, pageSteps = 20;

// Loaded at the first call and kept for the rest of the process, so the handle stays valid for
// later dialogs.
HMODULE templates() {
    static const ResourceLibrary library;
    return library;
}

// Lets transparent parts of the previews appear white instead of showing colours hidden under
// them.
OwnedImage overWhite(const OwnedImage& image) { return createImage(opaquePixels(ReadLock(image.get()))); }

OwnedImage inTrueColors(HIMAGE image) {
    OwnedImage transparent(KblCreateForEffects(image));
    return transparent ? std::move(transparent) : OwnedImage(KblMakeTrueColor(image));
}

// Returns an empty image if it already fits.
OwnedImage reduced(HIMAGE image, SIZE room) {
    const OwnedImage transparent(KblCreateForEffects(image));
    OwnedImage small(KxlNormalizePreviewSize(transparent ? transparent.get() : image, room.cx, room.cy, 0));
    // Without transparency, the reduced picture is complete. Otherwise its transparency has to be
    // scaled separately and attached below.
    if (!small || !transparent) return small;
    constexpr int areaMean = 3;
    const int width = KBLWidth(small.get()), height = KBLHeight(small.get());
    OwnedImage levels = createImage(width, height, 8);
    IPLResizeAlpha(KBLGetImageTransparentImageEx(transparent.get()), levels.get(), width, height, areaMean);
    // On success the picture owns the levels, so they are released here; after a failure, `levels`
    // still deletes them.
    if (KBLSetImageTransparentEx(small.get(), levels.get())) levels.release();
    return small;
}
} // namespace

// The form is kept by reference and must outlive the dialog; those from formOf() do. The pane
// classes are registered here because the templates name them, and creating the window would fail
// for an unknown class.
EffectDialog::EffectDialog(const EffectForm& form, HIMAGE image, const EffectValues& start, HWND owner)
    : CDialog(UINT(form.dialog), owner, templates())
    , values(start)
    , form(form)
    , image(image)
    , start(start)
    , parent(owner) {
    registerEffectPanes();
}

const MessageMap& EffectDialog::GetMessageMap() const {
    static const MessageMap map{
        CDialog::GetMessageMap(),
        on<WM_HSCROLL>(&EffectDialog::OnHScroll),
        on<WM_HELP>(&EffectDialog::OnHelp),
    };
    return map;
}

// Inserts the controls of the effect between the pictures and the buttons, which are the same in all dialogs.
void EffectDialog::PrepareTemplate(DialogTemplate& description) {
    std::optional<DialogTemplate> frame = LoadDialogTemplate(resources(), KXL5Res_ids::EffectFrame);
    if (!frame) return;
    // The frame's first child holds the two pictures and its last child the buttons. The panes get
    // the numbers of this form, by which OnInitDialog finds them.
    DialogElement &pictures = frame->children.front(), &buttons = frame->children.back();
    pictures.children.front().id = form.before;
    pictures.children.back().id = form.after;
    if (!form.canReset)
        std::erase_if(buttons.children,
                      [](const DialogElement& button) { return button.id == KXL5Res_ids::ResetEffect; });
    description.children.insert(description.children.begin(), pictures);
    description.children.push_back(buttons);
}

// The panes must be attached before seenPart(), which measures the left one. The ranges must be
// set before showAll(), since arrows and sliders accept only positions within them.
bool EffectDialog::OnInitDialog() {
    before.Attach(GetDlgItem(*this, form.before));
    after.Attach(GetDlgItem(*this, form.after));
    seen = seenPart();
    before.make = [this] { return overWhite(seen); };
    after.make = [this] {
        // The effect gives no image if the values change nothing; the pane then shows the
        // unchanged picture.
        const OwnedImage result = applyBitmapEffect(seen.get(), form.effect, values, nullptr);
        return overWhite(result ? result : seen);
    };
    before.clicked = after.clicked = [this](POINT at, SIZE picture) { toggleZoom(at, picture); };

    for (const EffectForm::Color& color : form.colors) {
        // A deque doesn't move its elements when it grows, so panes that are already attached keep
        // their addresses.
        colorPanes.emplace_back().Attach(GetDlgItem(*this, color.pane));
        colorPanes.back().ramp = color.ramp;
    }
    for (const EffectForm::Number& number : form.numbers) {
        // For hue, -360 to 360 with 1 beyond the slider gives a slider from -359 to 359 and pages
        // of 718 / 20 = 35. For sharpening, 5 / 20 would be 0, hence the minimum of 1.
        const int sliderLeast = number.least + number.beyondSlider, sliderMost = number.most - number.beyondSlider;
        SendDlgItemMessage(*this, number.slider, TBM_SETRANGEMIN, 0, sliderLeast);
        SendDlgItemMessage(*this, number.slider, TBM_SETRANGEMAX, 0, sliderMost);
        SendDlgItemMessage(*this, number.slider, TBM_SETPAGESIZE, 0,
                           std::max(1, (sliderMost - sliderLeast) / pageSteps));
        SendDlgItemMessage(*this, number.field, EM_LIMITTEXT, fieldLength);
        SendDlgItemMessage(*this, number.arrows, UDM_SETRANGE32, WPARAM(intptr_t(number.least)), number.most);
    }
    showAll();
    return true;
}

// ---- values and controls --------------------------------------------------------------------------------------------

void EffectDialog::setNumber(const EffectForm::Number& number, int value) {
    // Setting the arrows also rewrites the field, which sends EN_CHANGE. `writing` keeps OnCommand
    // from reading that text back as if the user had typed it.
    values.*number.value = value;
    writing = true;
    SendDlgItemMessage(*this, number.arrows, UDM_SETPOS32, 0, value);
    SendDlgItemMessage(*this, number.slider, TBM_SETPOS, 1, value);
    writing = false;
    changed();
}

// Ignores a text that isn't a number yet, for example "-" or nothing. Rejects numbers that are out of range.
void EffectDialog::readField(const EffectForm::Number& number) {
    bool bad = false;
    const auto value = int(SendDlgItemMessage(*this, number.arrows, UDM_GETPOS32, 0, LPARAM(&bad)));
    // While the user types a valid number, only the slider follows. Writing the field too would
    // disturb the text being edited.
    if (!bad) {
        values.*number.value = value;
        SendDlgItemMessage(*this, number.slider, TBM_SETPOS, 1, value);
        changed();
        return;
    }
    // Text such as "-" gives invalid_argument and stays, so that "-5" can be typed. "200" for
    // brightness is a number but out of range, so the last accepted value is put back.
    const std::string text = GetDlgItemText(*this, number.field);
    int typed = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), typed).ec != std::errc::invalid_argument)
        setNumber(number, values.*number.value);
}

void EffectDialog::chooseColor(const EffectForm::Color& color) {
    CColorDialog dialog(COLORREF(values.*color.value), *this);
    if (dialog.DoModal() != IDOK) return;
    values.*color.value = int(dialog.color);
    if (form.effect == BitmapEffect::colorize) values.a = values.b = 0; // these values were set for the previous tint
    showAll();
}

void EffectDialog::choose(const EffectForm::Choice& choice) {
    // Choices share the value `a`. A radio button is checked when clicked and stores its value; a
    // check box that has just been cleared stores 0.
    values.a = IsDlgButtonChecked(*this, choice.control) ? choice.value : 0;
    changed();
}

// Brings all controls in line with `values`, after the start, a reset or a new colour. The
// repeated calls of changed() cost little, because the preview is only made when it is painted.
void EffectDialog::showAll() {
    for (const EffectForm::Number& number : form.numbers)
        setNumber(number, values.*number.value);
    for (const EffectForm::Choice& choice : form.choices)
        CheckDlgButton(*this, choice.control, values.a == choice.value);
    for (size_t i = 0; i < form.colors.size(); ++i)
        colorPanes[i].SetColor(COLORREF(values.*form.colors[i].value));
    changed();
}

// The left picture doesn't depend on the values, so it isn't made again.
void EffectDialog::changed() { after.Change(); }

// ---- messages -------------------------------------------------------------------------------------------------------

Answer EffectDialog::OnCommand(UINT id, int code, HWND control) {
    if (code == EN_CHANGE && !writing) {
        const auto number = std::ranges::find(form.numbers, int(id), &EffectForm::Number::field);
        if (number != form.numbers.end()) readField(*number);
    }
    // Leaving a field replaces unfinished text, such as "-" or nothing, with the value in use.
    if (code == EN_KILLFOCUS) {
        const auto number = std::ranges::find(form.numbers, int(id), &EffectForm::Number::field);
        if (number != form.numbers.end()) setNumber(*number, values.*number->value);
    }
    if (code == BN_CLICKED) {
        const auto color = std::ranges::find(form.colors, int(id), &EffectForm::Color::button);
        if (color != form.colors.end()) chooseColor(*color);
        const auto choice = std::ranges::find(form.choices, int(id), &EffectForm::Choice::control);
        if (choice != form.choices.end()) choose(*choice);
        if (id == KXL5Res_ids::ResetEffect) {
            values = start;
            showAll();
        }
    }
    return CDialog::OnCommand(id, code, control);
}

void EffectDialog::OnHScroll(int code, int position, HWND control) {
    const auto number = std::ranges::find(form.numbers, GetDlgCtrlID(control), &EffectForm::Number::slider);
    // TB_ENDTRACK brings no new position. `position` is only meaningful while the thumb is
    // dragged; after keys or clicks on the channel, the slider is asked instead.
    if (number == form.numbers.end() || code >= TB_ENDTRACK) return;
    const bool dragged = code == TB_THUMBPOSITION || code == TB_THUMBTRACK;
    setNumber(*number, dragged ? position : int(SendMessage(control, TBM_GETPOS)));
}

// Passes the number of the dialog to the parent, which shows the help.
Answer EffectDialog::OnHelp(const HELPINFO& help) {
    HELPINFO own = help;
    own.iCtrlId = 0;
    own.dwContextId = uintptr_t(form.dialog);
    // SendMessage returns only after the parent has handled the message, so it may point to a
    // local structure.
    return parent ? SendMessage(parent, WM_HELP, 0, LPARAM(&own)) : 0;
}

// ---- preview --------------------------------------------------------------------------------------------------------

void EffectDialog::toggleZoom(POINT at, SIZE picture) {
    if (center)
        center.reset();
    else
        center = POINT{at.x * KBLWidth(image) / picture.cx, at.y * KBLHeight(image) / picture.cy};
    seen = seenPart();
    before.Change();
    after.Change();
}

OwnedImage EffectDialog::seenPart() const {
    const SIZE room = before.Room();
    // An empty result of reduced() means that the picture already fits, so it is shown in its own
    // size.
    if (!center) {
        OwnedImage small = reduced(image, room);
        return small ? std::move(small) : inTrueColors(image);
    }
    // Keeps the cut-out within the picture. With a width of 1000, room for 258 and a centre at
    // 400, it starts at 271; a centre at 950 is limited to 742. If the picture is narrower than
    // the room, the limit is 0. The right and bottom edges passed below are inclusive.
    const int left = std::clamp<int>(center->x - room.cx / 2, 0, std::max<int>(KBLWidth(image) - room.cx, 0));
    const int top = std::clamp<int>(center->y - room.cy / 2, 0, std::max<int>(KBLHeight(image) - room.cy, 0));
    const OwnedImage part(KBLCropImageEx(image, left, top, left + room.cx - 1, top + room.cy - 1, 1));
    return inTrueColors(part.get());
}
