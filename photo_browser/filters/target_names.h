// What a run over files asks of the page that moves and renames them.
#pragma once

#include <string>
#include <vector>

// When a file with the new name is there already. As the page's list and the settings count them.
enum class ExistingFiles { Ask, Skip, Replace, FreeName };

class TargetNames {
public:
    virtual ~TargetNames() = default;

    virtual ExistingFiles GetExistingFileOption() = 0;
    // Before each run. The extension is that of the format in which the files are saved; "": they keep their own.
    // False: nothing is to be done, and the user knows why.
    virtual bool PrepareRun(const std::vector<std::string>& sources, const std::string& extension) = 0;
    // Once for each file, in their order. The target goes in as the source with the new extension.
    virtual void BuildTargetName(const std::string& source, std::string& target) = 0;
};
