// Finds the file with the texts of the user's language, using the guide file and the settings.
#pragma once

#include <string>

#include "platform/base/result.h"

class LanguageFiles {
public:
    // folder: contains the guide file, the resource libraries and the language selector.
    explicit LanguageFiles(std::string folder)
        : folder(std::move(folder)) {}

    Result<std::string> FindGuideFile() const;
    Result<std::string> ReadGuideFile() const; // returns the name of the settings value, at least 10 characters
    Result<std::string> ReadLanguageCode() const;
    Result<std::string> BuildLanguageResourcePath(const std::string& name) const;
    // Starts the language selector and waits for its end. silent: it doesn't ask the user.
    Result<void> RunLanguageSelector(bool silent) const;

    // Returns the file to load, or an error whose code ShowLanguageError() accepts. If the file of the chosen language
    // is missing, it runs the language selector once.
    Result<std::string> find(const std::string& name) const;

private:
    std::string folder;
};

namespace LanguageError {
enum { selectorFailed = 2, stillMissing = 7, nothingThere = 8, unreadable = 9 };
}
