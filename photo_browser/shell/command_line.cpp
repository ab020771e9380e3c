/*
 * Sorts the arguments in one pass into switches, a browse path and the parts of an ordinary path,
 * and notes which of them are existing files. Afterwards either several files or the joined path
 * decide what is opened. A path on a disk that doesn't respond ends the parsing at once.
 */
#include "photo_browser/shell/command_line.h"

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/shell/volumes.h"

namespace {
constexpr std::string_view browsePrefix = "/BROWSE:";

// Some programs put quotes into the path.
std::string_view withoutQuotes(std::string_view text) {
    // The second test sees the shortened text, so a lone quote simply becomes empty.
    if (text.starts_with('"')) text.remove_prefix(1);
    if (text.ends_with('"')) text.remove_suffix(1);
    return text;
}
} // namespace

CommandLine CommandLine::parse(const std::vector<std::string>& arguments) {
    CommandLine result;
    std::string rest;
    std::vector<std::string> files;
    for (const std::string& each : arguments) {
        if (const std::string path = path::normalized(withoutQuotes(each)); isOutOfReach(path))
            return {.silentPath = path};
        // Switches count only before the path begins; a later "/b" is joined to it.
        if (startsWithNoCase(each, browsePrefix))
            result.browsePath = each.substr(browsePrefix.size());
        else if (rest.empty() && result.wish == Nothing && (each == "/b" || each == "--browse"))
            result.wish = Browse;
        else if (rest.empty() && result.wish == Nothing && (each == "/e" || each == "--edit"))
            result.wish = Edit;
        else {
            rest += (rest.empty() ? "" : " ") + each; // joins the parts of an unquoted path with spaces
            if (fileExists(each)) files.push_back(path::normalized(each));
        }
    }
    // If the joined text is itself a file, the arguments were pieces of one name with spaces.
    if (files.size() > 1 && !fileExists(rest)) {
        result.path = files.front();
        result.files = std::move(files);
        result.wish = Browse;
        return result;
    }
    if (const std::string_view path = withoutQuotes(rest); !path.empty()) result.path = path::normalized(path);
    if (result.wish == Nothing && !result.path.empty()) result.wish = folderExists(result.path) ? Browse : Edit;
    return result;
}
