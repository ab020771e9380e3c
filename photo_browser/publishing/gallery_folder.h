// A gallery made by the wizard, in a temporary folder that is deleted with this object. Saving makes a copy. After
// Show(), the folder stays until the program ends, since the web browser loads more pictures as the user turns the
// pages.
#pragma once

#include <stop_token>
#include <string>
#include <vector>

#include "platform/base/result.h"

class CGalleryFolder {
public:
    CGalleryFolder() = default;
    ~CGalleryFolder();
    CGalleryFolder(const CGalleryFolder&) = delete;

    void Clear();                // deletes the folder
    Result<std::string> Renew(); // creates a new, empty folder; the path ends with "/"
    void SetStartPage(std::string page) {
        startPage = std::move(page);
        isStale = false;
    }
    void MarkStale() { isStale = true; } // to be called when pictures or options have changed
    bool IsCurrent() const;

    const std::string& GetFolder() const { return folder; }
    std::vector<std::string> GetTopEntries() const; // names of folders end with "/"
    // For any thread, which may outlive the object. If another thread is still copying to that folder, waits until it
    // has ended.
    static Result<void> Copy(const std::string& gallery, const std::string& target, const std::stop_token& stop);
    Result<void> Show(); // opens it in the web browser

private:
    std::string folder, startPage;
    bool isStale = true, isShown = false;
};
