#include "platform/shell/mail.h"

#include <fmt/format.h>

#include "platform/base/path.h"

// A script that exists on all desktops and calls the desktop's own command.
constexpr char composer[] = "xdg-email";

bool canComposeMail() { return !findProgram(composer).empty(); }

// Returns the file's URI for an address. It is encoded twice, since the script decodes the address, and then hands over
// a list of files that is split at each comma.
static std::string uriInAddress(const std::string& file) {
    constexpr std::string_view plain = "/-_.0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::string uri = "file://";
    for (const char c : file)
        uri +=
            plain.find(c) != plain.npos ? std::string(1, c) : fmt::format("%25{:02X}", static_cast<unsigned char>(c));
    return uri;
}

Result<Process> composeMail(const std::vector<std::string>& attachments) {
    const std::string program = findProgram(composer);
    if (program.empty()) return Error{-1, "There is no program for e-mail"};
    std::vector<std::string> arguments{"--utf8"}; // otherwise it cuts file names that the user's locale can't encode
    std::string address;
    for (const std::string& file : attachments) {
        const std::string path = path::normalized(file);
        if (path.find(',') != path.npos)
            address += (address.empty() ? "mailto:?attach=" : "&attach=") + uriInAddress(path);
        else
            arguments.insert(arguments.end(), {"--attach", path});
    }
    if (!address.empty()) arguments.push_back(address);
    return Process::start(program, arguments);
}
