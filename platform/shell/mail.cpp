#include "platform/shell/mail.h"

#include "platform/base/path.h"

// Every desktop has it under this name, which hides what the desktops do differently.
constexpr char composer[] = "xdg-email";

bool canComposeMail() { return !findProgram(composer).empty(); }

Result<Process> composeMail(const std::vector<std::string>& attachments) {
    const std::string program = findProgram(composer);
    if (program.empty()) return Error{-1, "There is no program for e-mail"};
    std::vector<std::string> arguments{"--utf8"}; // or it cuts names that the user's locale doesn't have
    for (const std::string& file : attachments) {
        arguments.emplace_back("--attach");
        arguments.push_back(path::normalized(file));
    }
    return Process::start(program, arguments);
}
