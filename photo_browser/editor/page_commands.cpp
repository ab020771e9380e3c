// The editor's commands for pages of drawings, and the bar that shows the look of their texts.
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <utility>

#include <fmt/format.h>

#include "KPX5Res_command_bars_ids.h"
#include "KPX5Res_editor_ids.h"
#include "drawing/objects/character_sets.h"
#include "drawing/objects/object_cells.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/texts/text_commands.h"
#include "interface/number_text.h"
#include "photo_browser/base/application.h"
#include "photo_browser/editor/editor_commands.h"
#include "photo_browser/editor_views/page_view.h"
#include "platform/classes/gdi_objects.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

namespace ids = KPX5Res_ids;

namespace {
// Null while the editor shows a picture, or pages that can't be changed. The run functions below
// use the result unchecked, so they may be called only when their canRun holds.
const PageEditing* editingIn(const CEditorWnd& editor) {
    const CKpxEditorViewVect* const pages = editor.GetPages();
    return pages ? pages->GetEditing() : nullptr;
}

// ---- character sets -------------------------------------------------------------------------------------------------

constexpr int any = 1; // depends on the letters

std::vector<int> characterSetsOf(const CFontCombo& fonts) {
    LOGFONT font;
    int count = 0;
    BYTE* const sets = fonts.GetSelectedFont(font) ? KmfEnumCharSetsInFont(&font, &count) : nullptr;
    // Without a selected font both pointers are null and the vector stays empty. The sets are
    // copied because the library's array is released on the next line.
    std::vector<int> found(sets, sets + (sets ? count : 0));
    KmfFreeEnumeratedCharSets(sets);
    return found;
}

void chooseCharacterSet(CEditorWnd& editor) {
    const PageEditing* const pages = editingIn(editor);
    const std::vector<int> sets = characterSetsOf(editor.GetBar().GetFontCombo());
    const int now = pages->OfDocument().number(ObjectCell::charSet);
    const CMenu menu = CreatePopupMenu();
    // TrackPopupMenu returns 0 if the user chooses nothing, so the ids mustn't begin there. With
    // 50 as the first, id 52 stands for sets[2].
    constexpr UINT first = 50;
    for (size_t i = 0; i < sets.size(); ++i) {
        const std::string name = libraryText(KmfTranslateCharSetToString(sets[i]));
        AppendMenu(menu, sets[i] == now ? MF_CHECKED | MF_RADIOCHECK : MF_STRING, first + i,
                   name.empty() ? std::to_string(sets[i]) : MenuText(name));
    }
    const RECT button = GetWindowRect(editor.GetBar().GetCharacterSetButton());
    const auto chosen =
        size_t(TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, button.left, button.bottom, editor, &button));
    // The menu handles messages while it is open, so the editor may show something else by now.
    // The old pointer is only compared until it is known to be still in use.
    if (chosen >= first && editingIn(editor) == pages) pages->Apply(ObjectCell::charSet, sets[chosen - first]);
    SetFocus(editor);
}

// ---- commands -------------------------------------------------------------------------------------------------------

WindowCommand<CEditorWnd> textCommand(UINT id, int item) {
    // One item serves for everything: applying it runs the command, the enabled bit of its value
    // allows it, and its lowest bit shows the tick.
    return {.id = id,
            .run = [item](CEditorWnd& editor) { editingIn(editor)->Apply(item); },
            .canRun =
                [item](CEditorWnd& editor) {
                    const PageEditing* const pages = editingIn(editor);
                    return pages && pages->CanApply() && pages->OfDocument().value(item) & IVnxUIManager::enabled;
                },
            .isChecked =
                [item](CEditorWnd& editor) {
                    const PageEditing* const pages = editingIn(editor);
                    return pages && pages->OfDocument().value(item) & 1;
                }};
}

WindowCommand<CEditorWnd> alignment(UINT id, int item, int value) {
    auto command = textCommand(id, item);
    // The tick comes from the alignment's number instead of the item's own bit. The five commands
    // compare the same number with different values, so at most one of them is ticked.
    command.isChecked = [value](CEditorWnd& editor) {
        const PageEditing* const pages = editingIn(editor);
        return pages && pages->OfDocument().number(ObjectCell::alignment) == value;
    };
    return command;
}

bool isEdited(CEditorWnd& editor) { return editingIn(editor); }
// Pages that are merely shown are enough here, while isEdited() asks for pages that can be
// changed.
bool showsPages(CEditorWnd& editor) { return editor.GetPages() && !editor.GetPages()->IsEmpty(); }

const CommandFamily<CEditorWnd> pageCommands{
    textCommand(ids::TextBold, TextCommands::bold),
    textCommand(ids::TextItalic, TextCommands::italic),
    alignment(ids::TextLeft, TextCommands::alignLeft, 0),
    alignment(ids::TextRight, TextCommands::alignRight, 1),
    alignment(ids::TextJustified, TextCommands::justify, 2),
    alignment(ids::TextCentre, TextCommands::center, 3),
    alignment(ids::TextStretched, TextCommands::spread, 4),
    {.id = ids::TextCharacterSet, .run = chooseCharacterSet, .canRun = isEdited},
    {.id = ids::DuplicateObjects,
     .run = [](CEditorWnd& editor) { editingIn(editor)->OfView().invoke(ViewCommands::duplicate); },
     .canRun =
         [](CEditorWnd& editor) { return isEdited(editor) && editor.IsCommandEnabled(ViewCommand::HasSelection); }},
    {.id = ids::ChangeDrawing, .run = &CEditorWnd::EditPages, .canRun = showsPages},
    {.id = ids::PageAsPicture,
     .run =
         [](CEditorWnd& editor) {
             // If the page can't be drawn, nothing happens. release() gives up ownership, so the
             // image passes to OpenImage().
             if (OwnedImage page = editor.GetPages()->DrawCurrentPage()) editor.OpenImage(page.release());
         },
     .canRun = showsPages},
};
} // namespace

// Removes commands for pages from menus while a picture is shown, and the other way round. Also removes the names of
// shortcuts whose keys the view needs itself.
void CEditorWnd::OnInitMenuPopup(HMENU menu) {
    constexpr UINT ofPages[] = {ids::ExportPagesPdf, ids::EditorCut,      ids::DuplicateObjects, ids::PlacePictureTool,
                                ids::TextFrameTool,  ids::PageSelectTool, ids::EditTextTool,     ids::PageAsPicture};
    constexpr UINT ofPictures[] = {ids::SelectTool, ids::StraightenTool, ids::PerspectiveTool, ids::RedEyeTool};
    // Ids that this popup doesn't contain are simply not found, so the same lists serve all menus
    // of the editor.
    for (const UINT id : GetPages() ? std::span<const UINT>(ofPictures) : ofPages)
        DeleteMenu(menu, id, MF_BYCOMMAND);
    if (!GetPages() || isEdited(*this)) DeleteMenu(menu, ids::ChangeDrawing, MF_BYCOMMAND);
    for (const Shortcut& each : MenuShortcuts(ids::EditorMenu)) {
        MenuItem item;
        const bool isKept = GetView() && GetView()->KeepsKey(each.key, each.modifiers == NoModifier);
        if (!isKept || !GetMenuItem(menu, each.command, MF_BYCOMMAND, &item)) continue;
        // Cuts the text at the tab before the key's name. Without a tab find() returns npos, and
        // the minimum keeps the whole text.
        item.text.resize(std::min(item.text.find('\t'), item.text.size()));
        SetMenuItem(menu, each.command, MF_BYCOMMAND, item);
    }
    Default();
}

// ---- the status bar and the bar for texts ---------------------------------------------------------------------------

// What the user can do with the current tool.
static std::string hintFor(const HostState& commands) {
    // ObjectCommands::editObject has two roles: as a value of the current tool, and as the item
    // whose number tells the mode of editing.
    switch (commands.number(ObjectCommands::currentTool)) {
    case ObjectCommands::placePicture: return GetAppText(ids::DragPictureFrame);
    case ObjectCommands::drawText: return GetAppText(ids::DragTextFrame);
    case ObjectCommands::editObject:
        return commands.number(ObjectCommands::editObject) == int(EditMode::bitmap) ? GetAppText(ids::CornersDistort)
                                                                                    : "";
    default: return {};
    }
}

void CEditorWnd::OnPageValue(int item) {
    const PageEditing* const pages = editingIn(*this);
    const bool isInStatusBar =
        item == ObjectCommands::currentTool || item == ObjectCommands::editObject || item == ObjectCommands::size;
    if (pages && isInStatusBar) {
        // Measures go before the hint, so the advice on the tool gives way as soon as there is
        // something to measure.
        const std::string measures = pages->Measures(),
                          text = measures.empty() ? hintFor(pages->OfDocument()) : measures;
        // Also called without a change, which mustn't remove the message about missing fonts.
        if (std::exchange(pageHint, text) != text) SetStatusText(2, text);
    }
    // A change of one of these four refreshes all the fields of the bar.
    for (const int shown :
         {int(ObjectCell::fontFace), int(ObjectCell::charSet), int(ObjectCell::fontSize), int(ObjectCell::lineSpacing)})
        if (item == shown) return ShowTextLook();
}

void CEditorWnd::ShowTextLook() {
    const PageEditing* const pages = editingIn(*this);
    CFontCombo& fonts = rebar.GetFontCombo();
    // The notice may come while no pages are edited or before the bar has its window.
    if (!pages || !fonts) return;
    const HostState& look = pages->OfDocument();
    for (int i = 0; i < fonts.GetCount(); ++i)
        if (fonts.GetItemData(i) == look.number(ObjectCell::fontFace) && i != fonts.GetCurSel()) fonts.SetCurSel(i);

    const auto show = [](HWND control, const std::string& text) {
        // Setting an equal text again would needlessly move the cursor in the field.
        if (GetWindowText(control) != text) SetWindowText(control, text);
    };
    // A text whose set depends on its letters is shown with the user's default set.
    const int named = look.number(ObjectCell::charSet), set = named == any ? KmfGetUserDefaultCharSet() : named;
    const std::string name = libraryText(KmfTranslateCharSetToShortcut(set));
    show(rebar.GetCharacterSetButton(), name.empty() ? std::to_string(set) : name);
    // The state holds plain 32-bit integers, so a float travels as its bit pattern: 31.5 is
    // 0x41FC0000. Converting the integer by value would give a huge number.
    const float size = std::bit_cast<float>(look.number(ObjectCell::fontSize));
    // Rounds to one decimal, and the format drops needless zeros: 17.33 is shown as 17.3, and 12
    // as 12.
    show(rebar.GetFontSizeCombo(), fmt::format("{:g}", std::round(size * 10) / 10));
    // The field has just been overwritten, so no typed size is waiting any more.
    isSizeWanted = false;
    rebar.GetLineSpacingEdit().SetValue(std::bit_cast<float>(look.number(ObjectCell::lineSpacing)) * 100);
}

// Keeps the character set if the new font has it.
void CEditorWnd::OnTextFont() {
    const PageEditing* const pages = editingIn(*this);
    const CFontCombo& fonts = rebar.GetFontCombo();
    if (!pages || fonts.GetCurSel() < 0) return;
    const std::vector<int> sets = characterSetsOf(fonts);
    // In order of preference: the text's present set, the user's default, then 0. If the font has
    // none of them, its first set is taken; if it names no sets, the present one stays.
    const int wanted[] = {pages->OfDocument().number(ObjectCell::charSet), KmfGetUserDefaultCharSet(), 0};
    pages->Apply(ObjectCell::fontFace, int32_t(fonts.GetItemData(fonts.GetCurSel())));
    const auto* const found =
        std::ranges::find_if(wanted, [&](int set) { return std::ranges::find(sets, set) != sets.end(); });
    const int set = found != std::end(wanted) ? *found : sets.empty() ? wanted[0] : sets[0];
    // A set that depends on the letters is left so. Otherwise a second item is applied only if the
    // set really differs.
    if (wanted[0] != any && set != wanted[0]) pages->Apply(ObjectCell::charSet, set);
    ShowTextLook();
}

// The fields for size and line spacing show rounded numbers, those of the first letter. A field that the user leaves
// unchanged mustn't round the text's own number. A size that was typed or chosen counts even if the field has shown it
// before, since other letters may have another one.
void CEditorWnd::OnTextSize() {
    const PageEditing* const pages = editingIn(*this);
    // The flag is cleared as it is read, so leaving the field after a choice from its list doesn't
    // apply the size twice.
    if (!pages || !std::exchange(isSizeWanted, false)) return;
    const float size = parseTypedNumber(GetWindowText(rebar.GetFontSizeCombo()));
    // A number that isn't above zero is ignored, and ShowTextLook() puts the text's own size back
    // into the field.
    if (size > 0) pages->Apply(ObjectCell::fontSize, std::bit_cast<int32_t>(size));
    ShowTextLook();
}

void CEditorWnd::OnTextSizeChosen() {
    // OnTextSize() does nothing unless the size is marked as wanted.
    isSizeWanted = true;
    OnTextSize();
}

void CEditorWnd::OnLineSpacing() {
    const PageEditing* const pages = editingIn(*this);
    const int reason = rebar.GetLineSpacingEdit().GetReason();
    if (!pages || (reason != ArrowReason && reason != EnterReason && reason != TabReason && reason != LeftReason))
        return;
    // The value must be read before ShowTextLook() overwrites it. The field then shows the text's
    // own spacing, and if both agree, the user has changed nothing: a spacing of 1.2075 stays
    // exact although the field shows 121%.
    const float percent = rebar.GetLineSpacingEdit().GetValue();
    ShowTextLook();
    if (percent != rebar.GetLineSpacingEdit().GetValue())
        pages->Apply(ObjectCell::lineSpacing, std::bit_cast<int32_t>(percent / 100));
    // Shows what the text has now, whether or not the new spacing was applied.
    ShowTextLook();
}
