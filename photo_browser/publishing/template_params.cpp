/*
 * Keeps the options of a template as text and converts them between three forms: the value in
 * memory, the entry in the settings file and the literal in the script. Add() starts with the
 * proposal, then lets a stored value replace it; later BuildScript() and SaveAll() write the
 * current values out. Values that aren't text are parsed and formatted anew each time they are
 * set, so nothing but a plain literal gets into the script. SetFile() must come before Add() for
 * stored values to be found.
 */
#include "photo_browser/publishing/template_params.h"

#include <algorithm>
#include <cerrno>
#include <cmath>

#include <fmt/format.h>

#include "photo_browser/base/old_text.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/publishing/script/script_files.h"
#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/locale.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"

namespace {
// The first character is the one in the text, the second the one that follows the backslash in the
// escaped form. Both directions use this table.
constexpr struct { char letter, sign; } escapes[] = {{'\\', '\\'}, {'"', '"'}, {'\t', 't'}, {'\r', 'r'}, {'\n', 'n'}};

std::string escaped(std::string_view text) {
    std::string result;
    for (const char letter : text) {
        const auto* escape = std::ranges::find(escapes, letter, [](const auto& each) { return each.letter; });
        if (escape != std::end(escapes))
            result.append({'\\', escape->sign});
        else
            result += letter;
    }
    return result;
}

std::string unescaped(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // A backslash at the very end yields 0, which matches no entry, so it is kept. So is one
        // before an unknown sign: \q stays \q.
        const char sign = text[i] == '\\' && i + 1 < text.size() ? text[i + 1] : '\0';
        const auto* escape = std::ranges::find(escapes, sign, [](const auto& each) { return each.sign; });
        // Skips the sign too. In C:\\new the pair becomes one backslash and the n after it is read
        // as a letter, not as part of a line break.
        if (escape != std::end(escapes)) ++i;
        result += escape != std::end(escapes) ? escape->letter : text[i];
    }
    return result;
}

// Replaces CR LF by LF, which scripts expect.
std::string withPlainLines(std::string text) {
    // After the CR is erased, the position is that of the LF, where the search goes on. A CR
    // without LF stays.
    for (size_t at = 0; (at = text.find("\r\n", at)) != std::string::npos;)
        text.erase(at, 1);
    return text;
}

std::string quoted(const std::string& text) { return '"' + text + '"'; }

// Letters beyond ASCII are allowed; their bytes are negative.
bool isVariableName(const std::string& name) {
    // BuildScript() writes names without quotes, so blanks, '=', ';' and line breaks must not
    // pass. Setting bit 0x20 turns capitals into small letters: 'A' is 0x41 and becomes 0x61.
    const auto fits = [](char letter) {
        return letter < 0 || letter == '_' || letter == '$' || (letter >= '0' && letter <= '9') ||
               ((letter | 0x20) >= 'a' && (letter | 0x20) <= 'z');
    };
    return !name.empty() && !(name[0] >= '0' && name[0] <= '9') && std::ranges::all_of(name, fits);
}
} // namespace

// ---- one value ------------------------------------------------------------------------------------------------------

CTemplateParam::CTemplateParam(std::string name, Type type, std::string_view proposal)
    : name(std::move(name))
    , type(type) {
    // Proposals for texts and paths are expected in escaped form, like stored ones but without the
    // need for quotes.
    SetAs(isText() ? unescaped(proposal) : proposal);
}

void CTemplateParam::SetBool(bool value) { text = value ? "true" : "false"; }
void CTemplateParam::SetInt(int value) { text = std::to_string(value); }
// Infinity and NaN have no form that could be read back as a plain number, so they become 0. The
// format gives six decimals and no exponent: 12.5 becomes 12.500000.
void CTemplateParam::SetNumber(double value) { text = fmt::format("{:f}", std::isfinite(value) ? value : 0); }

void CTemplateParam::SetAs(std::string_view value) {
    switch (type) {
    case Type::Boolean: SetBool(equalNoCase(value, "true")); break;
    case Type::Integer: SetInt(parseInteger(value)); break;
    case Type::Number: SetNumber(parseNumber(value)); break;
    case Type::Text:
    case Type::Path: SetText(value); break;
    }
}

// A number other than 0 counts as true, but a text only if it reads "true"; the text "1" is false.
bool CTemplateParam::GetBool() const { return equalNoCase(text, "true") || (!isText() && GetNumber() != 0); }
int CTemplateParam::GetInt() const { return parseInteger(text); }
double CTemplateParam::GetNumber() const { return parseNumber(text); }

std::string CTemplateParam::StoredForm() const { return isText() ? quoted(escaped(text)) : text; }

std::string CTemplateParam::ScriptForm() const {
    if (!isText()) return text;
    // Escaping has to come last: it must also cover the backslashes of the converted path, and
    // line breaks can be found only before they are escaped.
    return quoted(escaped(withPlainLines(type == Type::Path ? toScriptPath(text) : displayText(text))));
}

void CTemplateParam::ReadStored(std::string_view stored) { SetAs(isText() ? unescaped(stored) : stored); }

// ---- all of them ----------------------------------------------------------------------------------------------------

// Packages may contain a file with values. So paths chosen by the user are noted in the program's settings.
std::string CTemplateParams::chosenSection() const { return "Dialogs\\HTMLPublish\\Chosen\\" + path::baseName(file); }

CTemplateParam& CTemplateParams::Add(const std::string& name, CTemplateParam::Type type, std::string_view proposal) {
    // The values are held by pointers, so the returned reference stays valid when more are added,
    // until Clear().
    CTemplateParam& value = *values.emplace_back(
        std::make_unique<CTemplateParam>(isVariableName(name) ? name : std::string(), type, proposal));
    if (value.name.empty() || section.empty()) return value;
    // A file that can't be read counts as empty here, and the proposal stays.
    const auto stored = IniText(readTextFile(file).valueOr({})).value(section, value.name);
    if (!stored) return value;
    // Paths may contain any bytes.
    value.ReadStored(type == CTemplateParam::Type::Path ? *stored : FromOldText(*stored));
    // A path counts as the user's only if the program's settings hold the same one under this
    // name. If the file beside the template was exchanged and names another path, the comparison
    // fails.
    value.isChosen = type == CTemplateParam::Type::Path && !value.GetText().empty() &&
                     SettingsReadString(chosenSection(), value.name) == value.GetText();
    return value;
}

std::string CTemplateParams::BuildScript() const {
    std::string script;
    for (const auto& value : values)
        if (!value->name.empty()) script += "var " + value->name + " = " + value->ScriptForm() + ";\n";
    return script;
}

bool CTemplateParams::SaveAll() const {
    const auto old = readTextFile(file);
    if (!old && old.error().code != ENOENT) return false; // a file that can't be read mustn't be replaced
    // Starts with the old contents, so that entries other than those set below survive.
    IniText settings(old ? *old : std::string());
    for (const auto& value : values) {
        if (value->name.empty()) continue;
        settings.set(section, value->name, value->StoredForm());
        if (value->isChosen) SettingsWriteString(chosenSection(), value->name, value->GetText());
    }
    return bool(replaceFile(file, settings.text()));
}

std::vector<std::string> CTemplateParams::GetChosenPaths() const {
    std::vector<std::string> paths;
    for (const auto& value : values)
        if (value->isChosen) paths.push_back(value->GetText());
    return paths;
}
