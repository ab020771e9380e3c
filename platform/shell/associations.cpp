/*
 * Hands files and addresses to the desktop's service, which knows the types and the chosen
 * programs, and describes the suite's own programs in entry files below the user's data folder.
 * Opening groups the files by application and goes on after a failure. Registering compares the
 * wanted text of an entry with the file on disk, so an unchanged entry causes neither a write nor
 * an update of the index. The service can be absent, so its pointer is checked before use.
 */
#include "platform/shell/associations.h"

#include <algorithm>
#include <cerrno>
#include <map>
#include <set>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/replace_file.h"
#include "platform/base/text.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/desktop_service.h"

namespace {
Error noService() { return {-1, "The desktop's own services can't be opened"}; }

// The desktop determines a file's kind by its contents, so there is never a program for an empty file.
Error noProgramFor(const std::string& file) {
    const auto info = fileInfo(file);
    if (info && !info->isFolder() && info->size == 0) return {-1, "The file is empty"};
    return {-1, "No program is installed that opens " + displayText(path::fileName(file))};
}

std::string entryFile(const std::string& id) { return path::join(userDataFolder(), "applications/" + id + ".desktop"); }

// The reason why a link can't be opened: its target may be gone.
std::optional<Error> reasonAgainst(const std::string& file) {
    // Only a readable link whose target can't be resolved gives a reason; ordinary files pass.
    const auto link = readShellLink(file);
    if (!link || resolveShellLink(file)) return std::nullopt;
    return Error{ENOENT, displayText(path::fileName(link->target)) + " has gone. It was in " +
                             displayText(path::parent(link->target))};
}

// Quotes an argument if it needs quotes, since xdg-open finds no program between them. "%" is doubled, because it would
// begin a placeholder for file names.
std::string argument(std::string_view text) {
    const std::string quote = text.find_first_of(" \t\n\"'\\><~|&;$*?#()`") == text.npos ? "" : "\"";
    std::string result = quote;
    for (char c : text) {
        // These characters are escaped for the value, and again within the quotes.
        if (c == '"' || c == '`' || c == '$' || c == '\\') result += "\\\\";
        // A backslash thus becomes four: two remain once the value is read, and one once the
        // quotes are. A dollar sign gets two backslashes before it, of which one is left for the
        // quotes.
        if (c == '\\') result += '\\';
        if (c == '%') result += '%';
        result += c;
    }
    return result + quote;
}

std::string entryText(const ProgramEntry& entry) {
    // The set drops types that several extensions share and sorts the rest, so the text doesn't
    // depend on the order of the extensions. isProgramRegistered() compares whole texts and relies
    // on this.
    std::set<std::string> types;
    for (const std::string& extension : entry.extensions)
        if (std::string type = typeOfExtension(extension); !type.empty()) types.insert(type);
    std::string text = "[Desktop Entry]\nType=Application\nVersion=1.0\nName=" + entry.name +
                       "\nExec=" + argument(entry.program) + " %F\nIcon=" + entry.program +
                       ".png\nCategories=Graphics;\nMimeType=";
    for (const std::string& type : types)
        text += type + ";";
    return text + "\n";
}

// Updates the index in which other programs look up what each program opens.
void updateIndex() {
    constexpr char updater[] = "/usr/bin/update-desktop-database";
    // The result is ignored: without the updater, or if it doesn't start, registering still
    // succeeds.
    if (fileExists(updater)) (void)Process::start(updater, {"-q", path::join(userDataFolder(), "applications")});
}
} // namespace

std::string typeOfExtension(std::string_view extension) {
    DesktopService* service = openDesktopService();
    // The service judges whole file names, so ".PNG" is asked as "x.png".
    return service && !extension.empty() ? service->typeOfName("x" + lowerText(extension)).name : "";
}

Result<void> openFiles(const std::vector<std::string>& files, const std::string& applicationId) {
    DesktopService* service = openDesktopService();
    if (!service) return noService();
    // Grouped so that each application is called once with all its files, not once per file.
    std::map<std::string, std::vector<std::string>> byApplication;
    Result<void> result;
    for (const std::string& file : files) {
        // A failure doesn't end the loop: the other files are still opened, and the caller gets
        // the latest error.
        if (const auto reason = reasonAgainst(file)) {
            result = *reason;
            continue;
        }
        std::string id = applicationId.empty() ? service->defaultFor(service->typeOfFile(file)) : applicationId;
        if (id.empty())
            result = noProgramFor(file);
        else
            byApplication[id].push_back(path::normalized(file));
    }
    for (const auto& [id, some] : byApplication)
        if (auto opened = service->openFiles(id, some); !opened) result = opened;
    // The text is shown to the user as a sentence.
    if (!result) return Error{result.error().code, result.error().text + "."};
    return result;
}

Result<void> openLink(const std::string& address) {
    constexpr std::string_view allowed[] = {"http:", "https:", "ftp:", "mailto:"};
    auto isMeant = [&](std::string_view scheme) { return startsWithNoCase(address, scheme); };
    if (std::ranges::none_of(allowed, isMeant)) return Error{-1, "Only addresses on the Internet can be opened"};
    DesktopService* service = openDesktopService();
    return service ? service->openLink(address) : noService();
}

std::vector<Application> applicationsFor(const std::string& file) {
    DesktopService* service = openDesktopService();
    return service ? service->applicationsFor(service->typeOfFile(file)) : std::vector<Application>();
}

bool isProgramRegistered(const ProgramEntry& entry) {
    // A missing file counts as empty text, which can't equal an entry, since that begins with its
    // header.
    return readTextFile(entryFile(entry.id)).valueOr({}) == entryText(entry);
}

Result<void> registerProgram(const ProgramEntry& entry) {
    if (isProgramRegistered(entry)) return {};
    const std::string file = entryFile(entry.id);
    if (auto made = createFolders(path::parent(file)); !made) return made;
    if (auto written = replaceFile(file, entryText(entry)); !written) return written;
    // Must follow the write, or the index would be built without the new entry.
    updateIndex();
    if (DesktopService* service = openDesktopService()) service->awaitApplication(entry.id + ".desktop");
    return {};
}

Result<void> unregisterProgram(const std::string& id) {
    if (!fileExists(entryFile(id))) return {};
    if (auto gone = deleteFile(entryFile(id)); !gone) return gone;
    updateIndex();
    return {};
}

std::string programForExtension(std::string_view extension) {
    DesktopService* service = openDesktopService();
    // The type is initialised first and is empty without a service, so a null pointer isn't
    // followed here.
    std::string type = typeOfExtension(extension), id = type.empty() ? "" : service->defaultFor(type);
    // "KPX5.desktop" has 12 characters and loses 8, which leaves the id as registerProgram() takes
    // it; ids without this ending stay whole.
    return id.substr(0, id.size() - (id.ends_with(".desktop") ? sizeof ".desktop" - 1 : 0));
}

Result<void> setProgramForExtension(std::string_view extension, const std::string& id) {
    DesktopService* service = openDesktopService();
    if (!service) return noService();
    std::string type = typeOfExtension(extension);
    if (type.empty()) return Error{-1, "The desktop doesn't know files that end in " + std::string(extension)};
    // Adds the ending that programForExtension() takes off. An empty id must stay empty, or it
    // would become ".desktop" instead of removing the choice.
    return service->setDefault(type, id.empty() ? id : id + ".desktop");
}
