// The files that a script may access, and their texts. Scripts use backslashes in paths; only the functions here
// convert them.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"

enum class FileUse { read, write }; // write includes read

class ScriptFiles {
public:
    void setHome(const std::string& folder) { home = folder; } // the folder for relative paths
    void allow(const std::string& path, FileUse use);          // path: a file, or a folder with everything in it
    void allowNothing() { allowed.clear(); }

    // Returns the real path of a script's path, or "" if the script mustn't access it in this way. Many templates were
    // written for file systems that ignore case, so if the file doesn't exist, the case of its path is ignored.
    std::string native(const std::string& path, FileUse use) const;

private:
    struct Place {
        std::string path; // with links resolved
        FileUse use;
    };
    bool isAllowed(const std::string& path, FileUse use) const;
    std::string home;
    std::vector<Place> allowed;
};

std::string toScriptPath(const std::string& path);
std::string toNativePath(const std::string& path);

// Texts are read as UTF-8 if they are valid, otherwise in the character set that the page declares, or in the old
// default code page.
constexpr size_t longestScriptText = 16 << 20;
Result<std::string> loadScriptText(const std::string& file);
// In the character set that the page declares, by default UTF-8.
Result<void> saveScriptText(const std::string& file, const std::string& text);
