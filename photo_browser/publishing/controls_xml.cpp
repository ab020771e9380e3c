/*
 * Turns a template's XML into option pages whose controls edit the values in CTemplateParams.
 * LoadControlsXml() passes each top PAGE to buildPage(), which creates the page, lets Builder fill
 * it and then goes on to the nested pages. Builder finds the method for an element by its name;
 * groups call fill() again for their own children. Numbers and formats come from the template as
 * free text, so they pass through the two parsers at the end before controls get them.
 */
#include "photo_browser/publishing/controls_xml.h"

#include <regex>

#include "common/xml/xml_element.h"
#include "photo_browser/publishing/template_controls.h"
#include "platform/base/locale.h"
#include "platform/base/text.h"

namespace {
using Param = CTemplateParam::Type;

// The comparison is exact: "true" in small letters counts as false.
bool isTrue(const XmlElement& element, const char* attribute) { return element.attribute(attribute) == "TRUE"; }

// "&" marks the access key. In a label like "Date & time" it is an ordinary character, so it has to be doubled.
std::string labelOf(const XmlElement& element) {
    // Only an "&" before a space is doubled, so "&Name" keeps its access key. In "Date & time" the
    // match is at 5, the text becomes "Date && time", and the search goes on at 7, behind the
    // pair. In "A && B" the match is the second "&", which is left alone because another one
    // precedes it.
    std::string label = element.attribute("cLabel");
    for (size_t at = 0; (at = label.find("& ", at)) != std::string::npos; at += 2)
        if (at == 0 || label[at - 1] != '&') label.insert(at, 1, '&');
    return label;
}

// `missing` stands in for an absent attribute.
float numberOf(const XmlElement& element, const char* attribute, float missing) {
    return element.has(attribute) ? float(parseNumber(element.attribute(attribute))) : missing;
}

// Empty lines inside the text are kept, but a line break at the end adds none: "a\n\nb\n" gives
// "a", "" and "b".
std::vector<std::string> linesOf(std::string_view text) {
    std::vector<std::string> lines;
    while (!text.empty()) {
        const size_t end = std::min(text.find('\n'), text.size());
        lines.emplace_back(text.substr(0, end));
        // The last line has no line break behind it, so end + 1 would lie beyond the text.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

// ---- groups ---------------------------------------------------------------------------------------------------------

CTemplateGroup::Layout layoutOf(const XmlElement& element) {
    CTemplateGroup::Layout layout{.horizontal = isTrue(element, "bHorizontal"),
                                  .spacing = CTemplateGroup::Layout::usualSpacing()};
    // -1 stands for a missing attribute. A negative number in the template therefore has the same
    // effect as leaving the attribute out.
    const auto units = [&](const char* name) {
        return element.has(name) ? ParseColorOrNumber(element.attribute(name)) : -1;
    };
    const int left = units("iLeftMargin"), top = units("iLeftTop"), right = units("iRightMargin"),
              bottom = units("iBottomTop"), spacing = units("iSpacing");
    if (std::min({left, top, right, bottom}) >= 0) // margins count only if all are given
        layout.margins = {unitsAcross(left), unitsDown(top), unitsAcross(right), unitsDown(bottom)};
    // Spacing is measured in the direction in which the group lines up its contents.
    if (spacing >= 0) layout.spacing = layout.horizontal ? unitsAcross(spacing) : unitsDown(spacing);
    return layout;
}

// ---- fields ---------------------------------------------------------------------------------------------------------

struct Builder {
    // Lives just while one page is filled. The methods that make controls share the signature of
    // Maker, so that fill() can keep them in one table.
    COptionPage& page;
    CTemplateParams& values;

    using Control = std::unique_ptr<CTemplateControl>;
    using Maker = Control (Builder::*)(const XmlElement&, int indent);

    // Registers the value under its variable name and ties it to the control. The proposal is just
    // a default: Add() may bring back a value that was saved earlier.
    OptionPlace place(const XmlElement& element, int indent, Param type, const std::string& proposal) {
        return {page, indent, labelOf(element), values.Add(element.attribute("cVarName"), type, proposal)};
    }
    OptionPlace place(const XmlElement& element, int indent, Param type) {
        return place(element, indent, type, element.attribute("cVarDefault"));
    }

    static CTemplateEdit::Helper tagsOf(const XmlElement& element) {
        return isTrue(element, "bExifButton") ? CTemplateEdit::Helper::Tags : CTemplateEdit::Helper::None;
    }

    Control line(const XmlElement& element, int indent) {
        const std::string letters = element.attribute("eChangeCase");
        const DWORD style = letters == "LOWER" ? ES_LOWERCASE : letters == "UPPER" ? ES_UPPERCASE : 0;
        return std::make_unique<CTemplateEdit>(
            place(element, indent, Param::Text),
            CTemplateEdit::Options{style, ParseColorOrNumber(element.attribute("iLimitLen")), tagsOf(element), {}});
    }
    // The default is the element's own text rather than "cVarDefault". It is trimmed, so that line
    // breaks and indentation around it in the XML don't get into the field. ES_WANTRETURN lets
    // Enter start a new line instead of pressing the dialog's default button.
    Control memo(const XmlElement& element, int indent) {
        return std::make_unique<CTemplateEdit>(
            place(element, indent, Param::Text, std::string(trimText(element.text))),
            CTemplateEdit::Options{ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN, 0, tagsOf(element), {}});
    }
    Control folder(const XmlElement& element, int indent) {
        return std::make_unique<CTemplateEdit>(place(element, indent, Param::Path),
                                               CTemplateEdit::Options{.helper = CTemplateEdit::Helper::Folder});
    }
    Control file(const XmlElement& element, int indent) {
        return std::make_unique<CTemplateEdit>(
            place(element, indent, Param::Path),
            CTemplateEdit::Options{.helper = CTemplateEdit::Helper::File, .filter = element.attribute("cFilter")});
    }
    // Without attributes the range is 0 to 100 in steps of 1. The format falls back to whole
    // numbers if the template's own isn't accepted.
    Control spin(const XmlElement& element, int indent) {
        const CTemplateSpin::Range range{numberOf(element, "fMin", 0), numberOf(element, "fMax", 100),
                                         numberOf(element, "fStep", 1), numberOf(element, "fInc", 0)};
        return std::make_unique<CTemplateSpin>(place(element, indent, Param::Number), range,
                                               SafeNumberFormat(element.attribute("cFormat"), "%.0f"));
    }
    Control check(const XmlElement& element, int indent) {
        const bool proposal = isTrue(element, "cVarDefault");
        const OptionPlace made = place(element, indent, Param::Boolean, proposal ? "true" : "false");
        // Has to come after place(), since Add() may have restored a saved value that is to be
        // overruled here.
        if (isTrue(element, "bForOnce")) made.value.SetBool(proposal); // whatever the last gallery had
        return std::make_unique<CTemplateCheck>(made, isTrue(element, "bPushButton"));
    }
    // Only line breaks are trimmed, so spaces at the ends of the list stay part of the choices.
    Control combo(const XmlElement& element, int indent) {
        return std::make_unique<CTemplateCombo>(place(element, indent, Param::Text),
                                                linesOf(trimText(element.text, "\r\n")), isTrue(element, "bListOnly"));
    }
    // The colour is registered as a decimal number with red in the low byte: "#FF0000" is proposed
    // as "255".
    Control color(const XmlElement& element, int indent) {
        const int proposal = ParseColorOrNumber(element.attribute("cVarDefault"));
        return std::make_unique<CTemplateColor>(place(element, indent, Param::Integer, std::to_string(proposal)));
    }
    // Has no value to register. The indent is unused, but Maker requires the parameter.
    Control spacer(const XmlElement& element, int) {
        return std::make_unique<CTemplateSpacer>(SIZE{unitsAcross(ParseColorOrNumber(element.attribute("iMinWidth"))),
                                                      unitsDown(ParseColorOrNumber(element.attribute("iMinHeight")))});
    }
    Control group(const XmlElement& element, int indent) {
        auto made = std::make_unique<CTemplateGroup>(page, layoutOf(element), labelOf(element));
        fill(*made, element, indent);
        return made;
    }

    // Elements with unknown names are ignored.
    void fill(CTemplateGroup& into, const XmlElement& element, int indent) {
        // PAGE isn't in the table, so nested pages are passed over here and left to buildPage().
        static const std::map<std::string, Maker> makers{
            {"CONT", &Builder::group}, {"CCNT", &Builder::group},  {"VOID", &Builder::spacer}, {"LINE", &Builder::line},
            {"SPIN", &Builder::spin},  {"PATH", &Builder::folder}, {"FILE", &Builder::file},   {"TEXT", &Builder::memo},
            {"CHCK", &Builder::check}, {"COMB", &Builder::combo},  {"COLR", &Builder::color},
        };
        for (const XmlElement& child : element.children) {
            const auto maker = makers.find(child.name);
            if (maker == makers.end()) continue;
            // An indent of its own applies to this child and, if it is a group, to what is inside,
            // but not to the siblings that follow.
            const int own = child.has("iIndent") ? parseInteger(child.attribute("iIndent")) : indent;
            into.Add((this->*maker->second)(child, own));
        }
    }
};

// If the window can't be created, the page is left out together with the pages nested in it.
void buildPage(std::vector<OptionPageEntry>& pages, const XmlElement& element, int depth, HWND host,
               CTemplateParams& values, const std::function<void()>& changed) {
    auto made = std::make_unique<COptionPage>(changed);
    if (!made->Create(host)) return;
    COptionPage& page = *made;
    // The entry keeps the label as written; the heading on the page takes labelOf(), where "&" is
    // doubled.
    const std::string label = element.attribute("cLabel");
    page.SetContent(std::make_unique<CTemplateGroup>(
        page, CTemplateGroup::Layout{.spacing = CTemplateGroup::Layout::usualSpacing()},
        isTrue(element, "bShowCaption") ? labelOf(element) : ""));
    Builder{page, values}.fill(page.GetContent(), element, parseInteger(element.attribute("iIndent")));
    page.Open();
    // Added before the nested pages, which puts them behind it. Moving the pointer leaves the page
    // itself in place, so references to it stay valid.
    pages.push_back({label, depth, std::move(made)});
    for (const XmlElement& child : element.children)
        if (child.name == "PAGE") buildPage(pages, child, depth + 1, host, values, changed);
}
} // namespace

// For "#FF8000" the digits give red 0xFF, green 0x80 and blue 0, and the result is 0x0080FF.
// Digits after the sixth are ignored. Text that isn't a number, like "blue", gives 0.
int ParseColorOrNumber(const std::string& text) {
    const auto hexadecimal = [](const std::string& digits) {
        return uint32_t(std::strtoul(digits.c_str(), nullptr, 16));
    };
    if (text.starts_with('#')) {
        const uint32_t color = hexadecimal(text.substr(1, 6));
        return int(RGB(color >> 16 & 0xFF, color >> 8 & 0xFF, color & 0xFF));
    }
    if (startsWithNoCase(text, "0x")) return int(hexadecimal(text.substr(2)));
    return parseInteger(text);
}

std::string SafeNumberFormat(const std::string& format, const std::string& otherwise) {
    // Accepts one conversion with at most two digits each for width and precision; any other
    // percent sign must be doubled. Flags are matched outside the groups and so get lost: "%+.1e"
    // has the parts "", "", ".1", "e" and "".
    static const std::regex harmless("((?:[^%]|%%)*)%[-+ 0#]*([0-9]{0,2})(\\.[0-9]{0,2})?([eEfFgG])((?:[^%]|%%)*)");
    constexpr size_t longest = 100; // limits the time for the regular expression
    std::smatch parts;
    if (format.size() > longest || !std::regex_match(format, parts, harmless)) return otherwise;
    // The result always uses "f". Without a precision, "%f" stays as it is, while "%g" or "%e"
    // gets two decimals and becomes "%.2f".
    const std::string digits = parts[3].matched || equalNoCase(parts[4].str(), "f") ? parts[3].str() : ".2";
    return parts[1].str() + "%" + parts[2].str() + digits + "f" + parts[5].str();
}

std::vector<OptionPageEntry> LoadControlsXml(const std::string& text, HWND host, CTemplateParams& values,
                                             const std::function<void()>& changed) {
    std::vector<OptionPageEntry> pages;
    const auto root = readXml(text);
    // Text that can't be parsed and a root with another name both give an empty list.
    if (!root || root->name != "PAGES") return pages;
    for (const XmlElement& element : root->children)
        if (element.name == "PAGE") buildPage(pages, element, 0, host, values, changed);
    return pages;
}
