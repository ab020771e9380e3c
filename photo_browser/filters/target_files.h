// Decides where files are saved if the target may exist.
#pragma once

#include <unordered_map>
#include <unordered_set>

#include "photo_browser/filters/file_run.h"
#include "photo_browser/filters/target_names.h"
#include "platform/base/file_identity.h"

// Replaces the extension by that of the format, unless the path already has one of that format.
std::string WithFormatExtension(const std::string& path, const std::string& extension);
std::string MakeUniqueName(const std::string& path, const FileWork::IsTaken& isTaken); // for example "a (1).jpg"

// Whether both paths name the same directory entry, maybe through other folders or in another spelling. Links to the
// file don't count.
bool IsSamePlace(const std::string& file, const std::string& target);

// The files that runs have read, made or moved. Each is only replaced by the conversion of the same picture.
class ConvertedFiles {
public:
    void Add(const std::string& source, const std::string& file);
    // Whether the target is one of these files, and belongs to another picture than the source.
    bool Hold(const std::string& target, const std::string& source) const;

private:
    struct Entry {
        std::string source, file;
    };
    std::unordered_multimap<std::string, Entry> files; // by name in lower case, since file systems may ignore the case
};

struct RunFiles {
    ConvertedFiles originals; // that conversions have read
    ConvertedFiles named;     // whose names runs have given or left to them
};

// The files of a run that aren't done yet, with a fast search by path and identity.
class FilesToCome {
public:
    explicit FilesToCome(const CFileStrip& strip); // files that are done get removed from the strip
    // Whether the target is one of these files, other than the source.
    bool Hold(const std::string& target, const std::string& source) const;

private:
    bool isWaiting(const std::string& path) const;

    const CFileStrip& strip;
    std::unordered_set<std::string> paths;
    std::unordered_multimap<FileIdentity, std::string> identities;
};

// Applies the policy if the target exists. The answer of the user may change the policy for the following files. A file
// of the run that isn't done yet is never overwritten. Neither is one that was made or moved: whatever the policy, the
// picture gets a free name.
FileAnswer ResolveTarget(HWND owner, const std::string& source, FileSaving& saving, ExistingFiles& policy,
                         const FilesToCome& others, const RunFiles& known, const FileWork::IsTaken& isTaken);
