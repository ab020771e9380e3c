// Which file holds the texts, by the guide file and the user's settings.
#pragma once

#include <string>

#include "platform/base/result.h"

class LanguageFiles {
public:
    // The folder with the guide file, the resource libraries and the language selector.
    explicit LanguageFiles(std::string folder)
        : folder(std::move(folder)) {}

    Result<std::string> FindGuideFile() const;
    Result<std::string> ReadGuideFile() const; // the name of the settings value, at least 10 characters
    Result<std::string> ReadLanguageCode() const;
    Result<std::string> BuildLanguageResourcePath(const std::string& name) const;
    // Starts the selector and waits for its end; "silent" asks the user nothing.
    Result<void> RunLanguageSelector(bool silent) const;

    // The file to load, or an error with the code that ShowLanguageError() takes. The selector runs once when the
    // chosen language is missing.
    Result<std::string> find(const std::string& name) const;

private:
    std::string folder;
};

namespace LanguageError {
enum { selectorFailed = 2, stillMissing = 7, nothingThere = 8, unreadable = 9 };
}
