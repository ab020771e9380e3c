// The files that a script may touch, and their texts. Scripts write paths with backslashes; they are translated here
// and nowhere else.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"

enum class FileUse { read, write }; // who may write may read as well

class ScriptFiles {
public:
    void setHome(const std::string& folder) { home = folder; } // where relative paths begin
    void allow(const std::string& path, FileUse use);          // a file, or a folder with all in it
    void allowNothing() { allowed.clear(); }

    // The file that a script's path means; "" when it may not be used like this. Templates were written for disks that
    // don't care for case, so what can't be found is looked for without it.
    std::string native(const std::string& path, FileUse use) const;

private:
    struct Place {
        std::string path; // through all links
        FileUse use;
    };
    bool isAllowed(const std::string& path, FileUse use) const;
    std::string home;
    std::vector<Place> allowed;
};

std::string toScriptPath(const std::string& path);
std::string toNativePath(const std::string& path);

// A page tells its own character set; without one it is UTF-8, or in the code page of old texts where it can't be that.
constexpr size_t longestScriptText = 16 << 20;
Result<std::string> loadScriptText(const std::string& file);
Result<void> saveScriptText(const std::string& file, const std::string& text); // as a page that tells nothing in UTF-8
