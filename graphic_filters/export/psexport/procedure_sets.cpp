/*
 * Builds the PostScript text that announces, defines, starts and ends the procedure sets of a
 * document. The version in DocumentNeeds picks a table of sets, and the same test for hatches is
 * applied to the list in the header comments, the definitions and the commands, so that these
 * agree. The operators come from psexport.ps in the program's folder, which is read as a whole and
 * cut into sections. The procedures for pictures in plain PostScript come from that file too, but
 * depend on no version.
 */
#include "graphic_filters/export/psexport/procedure_sets.h"

#include <algorithm>
#include <span>

#include <fmt/format.h>

#include "platform/base/file.h"
#include "platform/base/path.h"

namespace {
struct Set {
    std::string_view name, version;
    std::string_view section = {}; // the section of psexport.ps; empty: the set has no operators
    bool isForHatches = false;     // only for documents with hatches
    bool takesNames = false;       // the main dictionaries are pushed before its name when it is initialized
    // A set with false here is still defined and initialized; it is just missing from the list of
    // suppliedSets().
    bool isListed = true;
};
// procedureSets() writes the definitions in the order of these tables. The order of initialization
// is given separately in familyOf().
constexpr Set ofVersion3[] = {
    {"Adobe_packedarray", "2.0 0"},
    {"Adobe_cmykcolor", "1.1 0"},
    {"Adobe_cshow", "1.1 0"},
    {"Adobe_customcolor", "1.0 0"},
    {"Adobe_typography_AI3", "1.0 0", "texts"},
    {"Adobe_pattern_AI3", "1.0 0", "patterns", true},
    {"Adobe_Illustrator_AI3", "1.0 0", "painting"},
};
constexpr Set ofVersion5[] = {
    {"Adobe_level2_AI5", "1.0 0"},
    {"Adobe_typography_AI5", "1.0 0", "texts", false, true},
    {"Adobe_pattern_AI5", "1.0 0", "patterns", true, true},
    {"Adobe_Illustrator_AI5", "1.0 0", "painting"},
    {"Adobe_cshow", "2.0 8", {}, false, false, false},
};
// The patterns aren't marked as being for hatches here, so documents of version 6 and later get
// the same sets with and without hatches.
constexpr Set ofVersion6[] = {
    {"Adobe_level2_AI5", "1.2 0"},
    {"Adobe_screens_AI5", "1.0 0"},
    {"Adobe_typography_AI5", "1.0 0", "texts", false, true},
    {"Adobe_ColorImage_AI6", "1.1 0", "rasters"},
    {"Adobe_blend_AI5", "1.0 0", "gradients", false, true},
    {"Adobe_pattern_AI5", "1.0 0", "patterns", false, true},
    {"Adobe_Illustrator_AI5", "1.0 0", "painting"},
    {"Adobe_cshow", "2.0 8", {}, false, false, false},
};

// The members refer to their elements without owning them. The arrays behind the two lists last
// because the objects in familyOf() are static and initialized in place.
struct Family {
    std::span<const Set> sets;
    std::initializer_list<std::string_view> begin, end; // the sets to be initialized and terminated, in this order
};
// Versions below 5 share the first family and those from 6 the last one, so 4 is treated like 3
// and 7 like 6. Each initialize begins a dictionary and each terminate ends one, so both lists of
// a family must keep the same number of sets, with and without hatches.
const Family& familyOf(int version) {
    static const Family version3{
        ofVersion3,
        {"Adobe_cshow", "Adobe_customcolor", "Adobe_typography_AI3", "Adobe_pattern_AI3", "Adobe_Illustrator_AI3"},
        {"Adobe_Illustrator_AI3", "Adobe_typography_AI3", "Adobe_customcolor", "Adobe_pattern_AI3",
         "Adobe_packedarray"}};
    static const Family version5{
        ofVersion5,
        {"Adobe_level2_AI5", "Adobe_cshow", "Adobe_typography_AI5", "Adobe_pattern_AI5", "Adobe_Illustrator_AI5"},
        {"Adobe_Illustrator_AI5", "Adobe_pattern_AI5", "Adobe_typography_AI5", "Adobe_cshow", "Adobe_level2_AI5"}};
    static const Family version6{
        ofVersion6,
        {"Adobe_level2_AI5", "Adobe_cshow", "Adobe_screens_AI5", "Adobe_typography_AI5", "Adobe_blend_AI5",
         "Adobe_pattern_AI5", "Adobe_ColorImage_AI6", "Adobe_Illustrator_AI5"},
        {"Adobe_Illustrator_AI5", "Adobe_pattern_AI5", "Adobe_blend_AI5", "Adobe_ColorImage_AI6",
         "Adobe_typography_AI5", "Adobe_screens_AI5", "Adobe_cshow", "Adobe_level2_AI5"}};
    return version >= earliestGradients ? version6 : version >= earliestLayers ? version5 : version3;
}

bool isLeftOut(const Set& set, const DocumentNeeds& needs) { return set.isForHatches && !needs.hasHatches; }

std::string commands(const DocumentNeeds& needs, std::span<const std::string_view> names, std::string_view command) {
    const Family& family = familyOf(needs.version);
    std::string lines;
    for (const std::string_view name : names) {
        // The result is used unchecked: a name in `begin` or `end` must also be in the family's
        // table.
        const Set& set = *std::ranges::find(family.sets, name, &Set::name);
        if (isLeftOut(set, needs)) continue;
        // These two operands are what the "pop pop" in procedureSets() removes. For "terminate"
        // they would stay on the stack.
        if (set.takesNames && command == "initialize") lines += "Adobe_Illustrator_AI5_vars Adobe_Illustrator_AI5 ";
        lines += fmt::format("{} /{} get exec\r\n", name, command);
    }
    return lines;
}

class Sections {
public:
    static Result<Sections> load() {
        auto text = readTextFile(path::join(programFolder(), "psexport.ps"));
        if (!text) return text.error();
        return Sections(std::move(*text));
    }

    // Returns a section without comments and empty lines.
    std::string section(std::string_view name) const {
        // The line end belongs to the search text, so that a section whose name merely begins with
        // `name` isn't found.
        const std::string start = fmt::format("%%Section {}\n", name);
        std::string lines;
        // A set without operators has an empty name and gets an empty text, as does a name that
        // isn't in the file.
        size_t at = name.empty() ? text.npos : text.find(start);
        if (at == text.npos) return lines;
        for (at += start.size(); at < text.size() && !text.substr(at).starts_with("%%Section");) {
            // A last line without a line end reaches to the end of the text; `at` then lies behind
            // it and the loop stops before substr() could throw.
            const size_t end = std::min(text.find('\n', at), text.size());
            std::string_view line = std::string_view(text).substr(at, end - at);
            at = end + 1;
            // Two spaces before the sign mark a comment behind code. An indented comment line
            // becomes empty here and is dropped below, while lines with "%%" are kept.
            if (const size_t comment = line.find("  % "); comment != line.npos) line = line.substr(0, comment);
            if (!line.empty() && !line.starts_with("% ")) lines.append(line).append("\r\n");
        }
        return lines;
    }

private:
    explicit Sections(std::string text)
        : text(std::move(text)) {}
    std::string text;
};
} // namespace

std::string suppliedSets(const DocumentNeeds& needs) {
    std::string lines;
    for (const Set& set : familyOf(needs.version).sets)
        if (set.isListed && !isLeftOut(set, needs))
            lines += fmt::format("{} procset {} {}\r\n", lines.empty() ? "%%DocumentSuppliedResources:" : "%%+",
                                 set.name, set.version);
    return lines;
}

Result<std::string> procedureSets(const DocumentNeeds& needs) {
    const auto sections = Sections::load();
    if (!sections) return sections.error();
    std::string lines;
    for (const Set& set : familyOf(needs.version).sets) {
        if (isLeftOut(set, needs)) continue;
        // Doubled braces are literal ones for fmt. The dictionary has room for 100 entries, which
        // include initialize and terminate; interpreters of Level 1 can't enlarge it.
        lines += fmt::format("%%BeginResource: procset {0} {1}\r\n/{0} 100 dict def\r\n{0} begin\r\n"
                             "/initialize {{ {2}{0} begin }} def\r\n/terminate {{ end }} def\r\n",
                             set.name, set.version, set.takesNames ? "pop pop " : "");
        lines += sections->section(set.section) + "end\r\n%%EndResource\r\n";
    }
    // The commands for sets with `takesNames` push this dictionary by name, so it must exist
    // before setsBegin() is run.
    if (needs.version >= earliestLayers) lines += "/Adobe_Illustrator_AI5_vars 1 dict def\r\n";
    return lines;
}

std::string setsBegin(const DocumentNeeds& needs) {
    return commands(needs, familyOf(needs.version).begin, "initialize");
}
std::string setsEnd(const DocumentNeeds& needs) { return commands(needs, familyOf(needs.version).end, "terminate"); }

Result<std::string> pictureProcedures() {
    const auto sections = Sections::load();
    if (!sections) return sections.error();
    // Both sections share one dictionary with room for 20 entries, which is left open here.
    return "/myapp_pictures 20 dict def\r\nmyapp_pictures begin\r\n%%BeginProcSet: myapp_basicimage 1.0 0\r\n" +
           sections->section("pictures") + "%%EndProcSet\r\n%%BeginProcSet: myapp_colorimage 1.0 0\r\n" +
           sections->section("colorpictures") + "%%EndProcSet\r\n";
}
