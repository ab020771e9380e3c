#include "platform/shell/mail.h"

#include <cstdlib>

#include "platform/base/file.h"
#include "platform/base/path.h"

namespace {
// Every desktop has it under this name, which hides what the desktops do differently.
std::string composer() {
    const char* search = std::getenv("PATH");
    std::string_view folders = search ? search : "/usr/bin";
    while (!folders.empty()) {
        const std::string_view folder = folders.substr(0, folders.find(':'));
        folders.remove_prefix(std::min(folders.size(), folder.size() + 1));
        std::string program = path::join(folder, "xdg-email");
        if (path::isAbsolute(folder) && fileExists(program)) return program;
    }
    return {};
}
} // namespace

bool canComposeMail() { return !composer().empty(); }

Result<Process> composeMail(const std::vector<std::string>& attachments) {
    const std::string program = composer();
    if (program.empty()) return Error{-1, "There is no program for e-mail"};
    std::vector<std::string> arguments;
    for (const std::string& file : attachments) {
        arguments.emplace_back("--attach");
        arguments.push_back(path::normalized(file));
    }
    return Process::start(program, arguments);
}
