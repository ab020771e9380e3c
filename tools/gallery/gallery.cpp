// Creates a web gallery without a window:
//
//     gallery TEMPLATE OUTPUT [name=value ...] picture or folder...
//
// The template is a package or a folder. Options are passed to its script, for example true, 12 or any text.
#include <cstdio>
#include <regex>

#include "imaging/core/formats.h"
#include "photo_browser/base/template_package.h"
#include "photo_browser/publishing/script/script_host.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/classes/win_app.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/resources.h"

namespace {
// Prints the messages of the script and answers its questions with No or Cancel.
ScriptDialogs printedDialogs() {
    // The low four bits of the type tell the buttons, the higher ones the icon and other flags. A
    // question with Yes, No and a question mark is 0x24; the mask leaves 4, which is MB_YESNO, and
    // the answer is No.
    const auto ask = [](const std::string& text, const std::string&, UINT type) {
        std::fprintf(stderr, "%s\n", text.c_str());
        return (type & 0xF) == MB_OK                                        ? IDOK
               : (type & 0xF) == MB_YESNO || (type & 0xF) == MB_YESNOCANCEL ? IDNO
                                                                            : IDCANCEL;
    };
    return {ask, [](const ScriptFileQuestion&) { return std::string(); }};
}

// Makes a line of script from an option. Whole values that read as true, false or a number stay
// bare, so 12 becomes a number, while 12px becomes the text "12px".
std::string declaration(const std::string& name, const std::string& value) {
    if (std::regex_match(value, std::regex("true|false|-?[0-9]+(\\.[0-9]+)?")))
        return "var " + name + " = " + value + ";\n";
    // A line break or a quote would end the literal too early, and a backslash would change the
    // letter after it.
    std::string quoted;
    for (const char letter : value)
        quoted += letter == '\n'                    ? "\\n"
                  : letter == '"' || letter == '\\' ? std::string("\\") + letter
                                                    : std::string(1, letter);
    return "var " + name + " = \"" + quoted + "\";\n";
}

struct Wishes {
    std::string options;
    std::vector<std::string> pictures;
    // Folders are tested first, so one with "=" in its name is not taken for an option. Only files
    // directly in a folder count, if their name has a known picture format; a folder that can't be
    // listed adds nothing. A picture named a=b.jpg would become an option, but ./a=b.jpg does not.
    void add(const std::string& argument) {
        std::smatch option;
        if (folderExists(argument)) {
            for (const FileInfo& file : listFolder(argument).valueOr({}))
                if (!file.isFolder() && KBLGetFormatFileNDA(file.name.c_str()))
                    pictures.push_back(path::normalized(path::join(argument, file.name)));
        } else if (std::regex_match(argument, option, std::regex("([A-Za-z_]\\w*)=([^]*)"))) {
            options += declaration(option[1], option[2]);
        } else {
            pictures.push_back(path::normalized(argument));
        }
    }
};

// An error that the script host has already shown went through printedDialogs to stderr, so it is
// not printed again.
int fail(const CScriptHost& host) {
    if (!host.GetError().wasShown) std::fprintf(stderr, "%s\n", host.GetError().text.c_str());
    return 1;
}
} // namespace

int main(int count, char** arguments) {
    if (count < 4) {
        std::fprintf(stderr, "gallery TEMPLATE OUTPUT [name=value ...] picture or folder...\n");
        return 2;
    }
    SetResourceModule(LoadResourceLibrary("KPX5Res"));
    CTemplatePackage package(path::normalized(arguments[1]));
    const std::string output = path::withSeparator(path::normalized(arguments[2]));
    Wishes wishes;
    for (int i = 3; i < count; ++i)
        wishes.add(arguments[i]);
    if (auto made = createFolders(output); !made) {
        std::fprintf(stderr, "%s\n", made.error().text.c_str());
        return 1;
    }
    CScriptHost host(printedDialogs());
    // The unpacked template has to be set up before the album function in its script can be
    // called.
    if (!host.Setup(package.ExtractAll())) return fail(host);
    // Returns the path of the page to open; an empty one means that the script failed.
    const std::string page = host.CallGenerateAlbum(wishes.pictures, wishes.options, output);
    if (page.empty()) return fail(host);
    std::printf("%s\n", page.c_str());
}
