// A gallery that the wizard has made, in a folder of its own that goes with this object. What the user saves is a copy.
// One that he looks at stays until the program ends: his web browser asks for more pictures as he turns the pages.
#pragma once

#include <string>
#include <vector>

#include "platform/base/result.h"

class CGalleryFolder {
public:
    CGalleryFolder() = default;
    ~CGalleryFolder();
    CGalleryFolder(const CGalleryFolder&) = delete;

    void Clear();                // what it took is free again
    Result<std::string> Renew(); // empty again; ends with "/"
    void SetStartPage(std::string page) {
        startPage = std::move(page);
        isStale = false;
    }
    void MarkStale() { isStale = true; } // something has changed that it was made of
    bool IsCurrent() const;

    const std::string& GetFolder() const { return folder; }
    std::vector<std::string> GetTopEntries() const; // names; folders end with "/"
    Result<void> CopyTo(const std::string& target) const;
    Result<void> Show(); // in the web browser

private:
    std::string folder, startPage;
    bool isStale = true, isShown = false;
};
