/*
 * Edits a local copy of the profile's font list, padded to a fixed number of lines. A row of the
 * list box and its entry in fonts share one index, which OnLine and OnAssign rely on. OnAssign
 * changes the entry and its row together, and the file stays untouched until OnOK.
 */
#include "graphic_filters/settings/font_table_dialog.h"

#include <fmt/format.h>

#include "FltGdi32Res_profiles_ids.h"
#include "graphic_filters/driver_support/font_table.h"
#include "graphic_filters/settings/texts.h"
#include "platform/base/text.h"

namespace ids = FltGdi32Res_ids;

FontTableDialog::FontTableDialog(ProfileFile& file, HWND owner)
    : CDialog(ids::FontTable, owner, filterTexts())
    , file(file)
    , fonts(file.fonts()) {
    // Without a list, drivers use the standard fonts. These are added here, or the first font that the user adds would
    // replace all of them.
    if (fonts.empty())
        for (const DriverFont& font : standardFonts())
            fonts.push_back({font.substitute, font.name});
    // Empty entries give the user free lines to assign to; a list beyond the capacity is cut off
    // here.
    fonts.resize(FontTable::capacity);
}

const MessageMap& FontTableDialog::GetMessageMap() const {
    static const MessageMap map{CDialog::GetMessageMap(),
                                notice(LBN_SELCHANGE, ids::FontLines, &FontTableDialog::OnLine),
                                command(ids::AssignFont, &FontTableDialog::OnAssign)};
    return map;
}

bool FontTableDialog::OnInitDialog() {
    lines.Attach(GetDlgItem(*this, ids::FontLines));
    for (size_t line = 0; line < fonts.size(); ++line)
        lines.AddString(textOfLine(line));
    CComboBox names;
    names.Attach(GetDlgItem(*this, ids::FontName));
    for (const DriverFont& font : standardFonts())
        names.AddString(font.name);
    names.Detach();
    lines.SetCurSel(0);
    // Selecting a row by message sends no LBN_SELCHANGE, so the name is shown by a direct call.
    OnLine();
    return true;
}

std::string FontTableDialog::textOfLine(size_t line) const {
    const std::string& name = fonts[line].used;
    return name.empty() ? fmt::format("{:02}:", line + 1) : fmt::format("{:02}: {}", line + 1, name);
}

void FontTableDialog::OnLine() {
    if (const int line = lines.GetCurSel(); line >= 0) SetDlgItemText(*this, ids::FontName, fonts[size_t(line)].used);
}

void FontTableDialog::OnAssign() {
    const int line = lines.GetCurSel();
    if (line < 0) return;
    // A blank name clears the line, and OnOK then drops it.
    fonts[size_t(line)] = {"", std::string(trimText(GetDlgItemText(*this, ids::FontName)))};
    isChanged = true;
    // A list box can't change a row's text in place. The row is replaced at the same index, and
    // selected again because deleting it loses the selection.
    lines.DeleteString(line);
    lines.InsertString(line, textOfLine(size_t(line)));
    lines.SetCurSel(line);
}

void FontTableDialog::OnOK() {
    // The padding must not reach the file. Without an assignment nothing is written, so merely
    // confirming the dialog doesn't store the standard fonts in a profile that has no list.
    std::erase_if(fonts, [](const Profile::FontPair& font) { return font.used.empty(); });
    if (isChanged) file.setFonts(fonts);
    EndDialog(*this, IDOK);
}
