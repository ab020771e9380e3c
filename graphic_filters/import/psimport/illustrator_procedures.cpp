/*
 * Builds definitions to put in front of a program whose setup includes Adobe procedure sets by
 * name. Two files of the program folder fill one dictionary, and the set names found in the setup
 * become further names for it.
 */
#include "graphic_filters/import/psimport/illustrator_procedures.h"

#include <cctype>
#include <set>

#include "platform/base/file.h"
#include "platform/base/path.h"

namespace {
// The names of all procedure sets that the document's setup refers to.
std::set<std::string_view> setsOf(std::string_view setup) {
    constexpr std::string_view prefix = "Adobe_";
    std::set<std::string_view> names;
    for (size_t at = 0; (at = setup.find(prefix, at)) != setup.npos;) {
        size_t end = at;
        // A name ends at the first other character: "Adobe_Sample_A 1.0 0" gives Adobe_Sample_A.
        while (end < setup.size() && (std::isalnum(uint8_t(setup[end])) || setup[end] == '_'))
            ++end;
        names.insert(setup.substr(at, end - at));
        at = end;
    }
    return names;
}
} // namespace

std::string missingProcedures(std::string_view program) {
    constexpr size_t longestSetup = 1 << 20;
    const std::string_view beginning = program.substr(0, longestSetup);
    // Without the end mark, find() returns npos and the whole beginning is searched.
    const std::string_view setup = beginning.substr(0, beginning.find("%%EndSetup"));
    if (setup.find("%%IncludeResource: procset Adobe_") == setup.npos &&
        setup.find("%%IncludeProcSet: Adobe_") == setup.npos)
        return {};
    std::string procedures = "/illustrator 300 dict def illustrator begin\n";
    for (const char* file : {"psexport.ps", "psimport.illustrator.ps"}) {
        const auto text = readTextFile(path::join(programFolder(), file));
        // If either file can't be read, nothing is inserted, rather than half of the procedures.
        if (!text) return {};
        procedures += *text;
    }
    procedures += "end\n";
    for (const std::string_view name : setsOf(setup))
        procedures.append("/").append(name).append(" illustrator def\n");
    return procedures;
}
