/*
 * Builds the controls for a template's options and writes each change straight into the option's
 * value. A constructor adds its windows to the page, fills them from the value and, for options
 * with a label, lists them in parts, from which the base class derives size and layout. Later,
 * OnNotice() receives what the windows report, stores the new value and then calls TellChange(),
 * so the page finds the value up to date. Page and value are references and have to outlive the
 * control.
 */
#include "photo_browser/publishing/template_controls.h"

#include <algorithm>

#include "KPX5Res_gallery_wizard_ids.h"
#include "interface/modal_state.h"
#include "look_tokens.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/file_helpers.h"
#include "photo_browser/publishing/option_page.h"
#include "photo_browser/publishing/tag_menu.h"
#include "photo_browser/widgets/tool_pictures.h"
#include "platform/base/text.h"
#include "platform/classes/device_contexts.h"
#include "platform/classes/file_dialog.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"

namespace ids = KPX5Res_ids;

namespace {
constexpr int usualField = 160, numberField = 84, colorField = 84, colorButton = 44, toolButton = 28, memoLines = 4;

// Edit controls of Windows break lines only at CR LF. Pairs that are already complete aren't
// doubled: "a\nb" and "a\r\nb" both give "a\r\nb".
std::string withWindowLines(std::string_view text) {
    std::string result;
    for (const char letter : text) {
        if (letter == '\n' && !result.ends_with('\r')) result += '\r';
        result += letter;
    }
    return result;
}

// If the page is too small, the calculated sizes can be negative; they become 0 here.
void put(HWND window, const RECT& place) {
    MoveWindow(window, place.left, place.top, std::max<int>(place.width(), 0), std::max<int>(place.height(), 0), true);
}
} // namespace

// ---- label and field ------------------------------------------------------------------------------------------------

CTemplateField::CTemplateField(const OptionPlace& place, bool hasLines)
    : page(place.page)
    , value(place.value)
    , height(px(look::fieldHeight))
    , indent(place.indent)
    , isLabelAbove(hasLines && indent <= 0 && !place.label.empty()) {
    page.Add(label, *this, SS_LEFT | SS_CENTERIMAGE, place.label, indent > 0 || isLabelAbove);
    // Tells the page about the label; Move() and GetPreferredSize() read the resulting column with
    // GetLabelColumn().
    if (indent > 0) page.NeedLabelColumn(indent, place.label);
}

int CTemplateField::lineAbove() const { return isLabelAbove ? px(look::fieldHeight) : 0; }

SIZE CTemplateField::GetPreferredSize() const {
    // The column includes the gap before the field. It is taken off here because the loop adds a
    // gap for each part, including the first.
    int width = page.GetLabelColumn(indent) - px(look::spaceInline);
    for (const Part& part : parts)
        width += px(look::spaceInline) + px(part.width ? part.width : usualField);
    return {width, height + lineAbove()};
}

// Places the label, then the parts from left to right. What doesn't fit is cut off at the right
// and at the bottom.
void CTemplateField::Move(const RECT& given) {
    RECT place = given;
    if (isLabelAbove) {
        // From here on, place is the area below the label.
        place.top = std::min(place.bottom, place.top + lineAbove());
        put(label, {place.left, given.top, place.right, place.top});
    }
    const int column = page.GetLabelColumn(indent), line = px(look::fieldHeight), gap = px(look::spaceInline);
    const int bottom = grows ? place.bottom : std::min<int>(place.bottom, place.top + height);
    const int labelEnd = std::min<int>(place.right, place.left + std::max(0, column - gap));
    if (!isLabelAbove) put(label, {place.left, place.top, labelEnd, std::min(bottom, int(place.top) + line)});
    // Finds the width for the part that has none of its own. With a place of 300, a column of 100,
    // a gap of 6 and a button of 28, it starts at 206, loses 6 for the field and 34 for the
    // button, and 166 remain. The field then ends at 266 and the button fills 272 to 300.
    int left = int(place.right) - place.left - column + gap;
    for (const Part& part : parts)
        left -= gap + px(part.width);
    int x = place.left + column;
    for (const Part& part : parts) {
        const int width = part.width ? px(part.width) : left;
        // Parts after the first are buttons, which stay one line high beside a field with several
        // lines.
        const bool isTool = &part != &parts.front();
        put(*part.window, {x, place.top, std::min<int>(x + width, place.right),
                           isTool ? std::min(bottom, int(place.top) + line) : bottom});
        x += width + gap;
    }
}

// ---- texts and paths ------------------------------------------------------------------------------------------------

CTemplateEdit::CTemplateEdit(const OptionPlace& place, Options wanted)
    : CTemplateField(place, wanted.style & ES_MULTILINE)
    , options(std::move(wanted)) {
    const bool isMemo = options.style & ES_MULTILINE;
    page.Add(edit, *this, WS_TABSTOP | WS_BORDER | options.style | (isMemo ? DWORD(WS_VSCROLL) : ES_AUTOHSCROLL));
    // This is the preferred height only; as the field grows, Move() uses all the height it is
    // given.
    if (isMemo) height = memoLines * px(look::textLine) + px(10);
    grows = isMemo;
    if (options.limit > 0) edit.SetLimitText(options.limit);
    SetWindowText(edit, isMemo ? withWindowLines(value.GetText()) : value.GetText());
    // Has to be the first part, since Move() treats the others as buttons. Without a width, it
    // gets what the button leaves.
    parts.push_back({&edit});
    if (options.helper == Helper::None) return;
    const bool isTags = options.helper == Helper::Tags;
    button.SetImages(isTags ? PlaceholderPicture : FolderPicture, toolPictureMask);
    page.Add(button, *this, WS_TABSTOP | BS_OWNERDRAW | BS_NOTIFY,
             GetAppText(isTags ? ids::InsertTagTip : ids::ChoosePathTip));
    parts.push_back({&button, toolButton});
}

void CTemplateEdit::OnNotice(HWND control, int code) {
    if (control == button && code == BN_CLICKED) options.helper == Helper::Tags ? insertTag() : choose();
    if (control != edit || code != EN_CHANGE) return;
    value.SetText(GetWindowText(edit));
    // Only a path counts as chosen, and emptying the field takes that back.
    value.isChosen = value.type == CTemplateParam::Type::Path && !value.GetText().empty();
    page.TellChange();
}

void CTemplateEdit::insertTag() {
    // Keeps the choice of capitals or small letters for the next time this button is used.
    const auto tag = AskTag(button, lowerCaseTags);
    if (!tag) return;
    tag->isLast ? void(SetWindowText(edit, "")) : edit.ReplaceSel(tag->text, true);
    // The click has moved the focus to the button; this lets the user type on behind the inserted
    // text.
    SetFocus(edit);
}

std::string CTemplateEdit::chosenFile(std::string path) const {
    CFileDialog dialog(CFileDialog::Purpose::Open, GetTopLevel(page));
    dialog.path = std::move(path);
    dialog.filter = options.filter.empty() ? GetAppText(ids::AnyGalleryFile) : options.filter;
    const ModalScope modal(page);
    return dialog.DoModal() == IDOK ? dialog.path : std::string();
}

// Starts from the path in the field. Cancelling either dialog leaves an empty path here, and the
// field then stays as it was.
void CTemplateEdit::choose() {
    std::string path = GetWindowText(edit);
    if (options.helper == Helper::File)
        path = chosenFile(path);
    else if (!SelectFolder(page, {}, path))
        path.clear();
    if (!path.empty()) SetWindowText(edit, path); // also stores the value
}

// ---- numbers --------------------------------------------------------------------------------------------------------

CTemplateSpin::CTemplateSpin(const OptionPlace& place, const Range& range, const std::string& format)
    : CTemplateField(place) {
    page.Add(edit, *this, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL | ES_RIGHT);
    // Accepts the limits in either order, because std::clamp() needs the lower one first.
    const auto [least, most] = std::minmax(range.least, range.most);
    edit.SetRange(least, most, range.step, range.secondStep);
    edit.SetFormat(format);
    // Limits the value to what the field can show.
    value.SetNumber(std::clamp(value.GetNumber(), double(least), double(most)));
    edit.SetValue(float(value.GetNumber()));
    parts.push_back({&edit, numberField});
}

void CTemplateSpin::Move(const RECT& place) {
    // The arrows belong to the field, so they are placed after it has moved.
    CTemplateField::Move(place);
    edit.PlaceArrows();
}

void CTemplateSpin::OnNotice(HWND, int code) {
    if (code != EN_CHANGE) return;
    value.SetNumber(edit.GetValue());
    page.TellChange();
}

// ---- one of several -------------------------------------------------------------------------------------------------

CTemplateCombo::CTemplateCombo(const OptionPlace& place, const std::vector<std::string>& items, bool listOnly)
    : CTemplateField(place) {
    page.Add(combo, *this,
             WS_TABSTOP | CBS_HASSTRINGS | (listOnly ? CBS_DROPDOWNLIST : CBS_DROPDOWN | CBS_AUTOHSCROLL));
    for (const std::string& item : items)
        combo.AddString(item);
    parts.push_back({&combo});
    const std::string& text = value.GetText();
    // Allows a value to be the beginning of an item, in any case: "larg" selects "Large". An empty
    // text would match every item, so it is excluded. An exact match is tried first, otherwise
    // "Small" could select "Small caps" if that came earlier.
    const auto begins = [&](const std::string& item) { return !text.empty() && startsWithNoCase(item, text); };
    auto chosen = std::ranges::find(items, text);
    if (chosen == items.end()) chosen = std::ranges::find_if(items, begins);
    if (chosen != items.end()) {
        combo.SetCurSel(int(chosen - items.begin()));
        value.SetText(*chosen); // the script gets the whole text of the item
    } else if (!listOnly) {
        // A text that isn't in the list can be shown only if the user may type. With a mere list,
        // nothing is selected and the value keeps its text.
        SetWindowText(combo, text);
    }
}

void CTemplateCombo::OnNotice(HWND, int code) {
    const int chosen = combo.GetCurSel();
    // At this notice the field can still show the former text, so the new one is taken from the
    // list.
    if (code == CBN_SELCHANGE && chosen >= 0)
        value.SetText(combo.GetText(chosen));
    else if (code == CBN_EDITCHANGE)
        value.SetText(GetWindowText(combo));
    else
        return;
    page.TellChange();
}

// ---- colours --------------------------------------------------------------------------------------------------------

CTemplateColor::CTemplateColor(const OptionPlace& place)
    : CTemplateField(place) {
    const auto color = COLORREF(value.GetInt());
    page.Add(edit, *this, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL | ES_UPPERCASE);
    edit.SetColor(color);
    page.Add(button, *this, WS_TABSTOP | BS_OWNERDRAW | BS_NOTIFY);
    button.SetColor(color);
    parts = {{&edit, colorField}, {&button, colorButton}};
}

void CTemplateColor::OnNotice(HWND control, int code) {
    // The chosen colour goes into the field, whose EN_CHANGE then stores it below. An unchanged
    // colour is skipped, so it doesn't count as a change.
    if (control == button && code == BN_CLICKED && button.GetColor() != edit.GetColor())
        edit.SetColor(button.GetColor()); // also stores the value
    if (control != edit || code != EN_CHANGE) return;
    // Keeps the button in step while the user types a colour.
    button.SetColor(edit.GetColor());
    value.SetInt(int(edit.GetColor()));
    page.TellChange();
}

// ---- on and off -----------------------------------------------------------------------------------------------------

CTemplateCheck::CTemplateCheck(const OptionPlace& place, bool pushLike)
    : page(place.page)
    , value(place.value) {
    page.Add(button, *this, WS_TABSTOP | BS_AUTOCHECKBOX | BS_NOTIFY | (pushLike ? BS_PUSHLIKE : 0), place.label);
    button.SetCheck(value.GetBool());
    SIZE text;
    GetTextExtentPoint(CClientDC(nullptr), place.label, &text);
    // Adds room for the borders of a button, or for the box and its distance from the text.
    width = text.cx + (pushLike ? px(24) : px(look::check + look::spaceInline));
    height = px(look::fieldHeight);
}

SIZE CTemplateCheck::GetPreferredSize() const { return {width, height}; }

void CTemplateCheck::Move(const RECT& place) {
    // Takes no more than the preferred size, so a click in the empty space beside the text does
    // nothing.
    put(button, {place.left, place.top, std::min<int>(place.left + width, place.right),
                 std::min<int>(place.top + height, place.bottom)});
}

void CTemplateCheck::OnNotice(HWND, int code) {
    if (code != BN_CLICKED) return;
    // BS_AUTOCHECKBOX has already switched the box when this notice comes, so the new state can be
    // read from it.
    value.SetBool(button.GetCheck());
    page.TellChange();
}
