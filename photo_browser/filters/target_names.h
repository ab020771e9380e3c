// Interface of the page that renames and moves files, for runs over many files.
#pragma once

#include <string>
#include <vector>

// What to do if the target exists. Numbered like the items of the page's list and the stored setting.
enum class ExistingFiles { Ask, Skip, Replace, FreeName };

class TargetNames {
public:
    virtual ~TargetNames() = default;

    virtual ExistingFiles GetExistingFileOption() = 0;
    virtual std::string GetFolder() const = 0; // "": that of each picture
    // To be called before PrepareRun() with the number of pictures that are left in the list. Their numbers get the
    // same length, since many users convert one picture to try it, and then the rest.
    virtual void SetListLength(size_t pictures) = 0;
    // To be called before each run. `extension` is that of the new format, or "" if files keep their own. Returns false
    // if the run must not start; the user knows why.
    virtual bool PrepareRun(const std::vector<std::string>& sources, const std::string& extension) = 0;
    // To be called once for each file, in their order. On input, `target` is the source path with the new extension.
    virtual void BuildTargetName(const std::string& source, std::string& target) = 0;
};
