// Where files are written that may be there already.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "photo_browser/filters/file_run.h"
#include "photo_browser/filters/target_names.h"
#include "platform/base/file_identity.h"

// With the extension of a format, or as it is where it names that format already.
std::string WithFormatExtension(const std::string& path, const std::string& extension);
std::string MakeUniqueName(const std::string& path, const FileWork::IsTaken& isTaken); // "a (1).jpg"

// Whether the target is where the file stands, by whatever road or spelling. Links to it and its second names aren't.
bool IsSamePlace(const std::string& file, const std::string& target);

// The files of a run, found under each of their names without asking the disk about all of them.
class FilesToCome {
public:
    explicit FilesToCome(const CFileStrip& strip); // which loses those that are done
    // Whether the target is another of these files than its own source.
    bool Hold(const std::string& target, const std::string& source) const;

private:
    bool isWaiting(const std::string& path) const;

    const CFileStrip& strip;
    std::unordered_set<std::string> paths;
    std::unordered_multimap<FileIdentity, std::string> identities;
};

// Follows the policy, which the user's answer may change for the files behind this one. None of those that are still to
// be worked on is ever overwritten.
FileAnswer ResolveTarget(HWND owner, const std::string& source, FileSaving& saving, ExistingFiles& policy,
                         const FilesToCome& others, const FileWork::IsTaken& isTaken);
