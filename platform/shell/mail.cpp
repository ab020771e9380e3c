#include "platform/shell/mail.h"

#include "platform/base/path.h"

// A script that exists on all desktops and calls the desktop's own command.
constexpr char composer[] = "xdg-email";

bool canComposeMail() { return !findProgram(composer).empty(); }

Result<Process> composeMail(const std::vector<std::string>& attachments) {
    const std::string program = findProgram(composer);
    if (program.empty()) return Error{-1, "There is no program for e-mail"};
    std::vector<std::string> arguments{"--utf8"}; // otherwise it cuts file names that the user's locale can't encode
    for (const std::string& file : attachments) {
        arguments.emplace_back("--attach");
        arguments.push_back(path::normalized(file));
    }
    return Process::start(program, arguments);
}
