// A template or a skin: a ZIP archive, or a folder of the same form, that is read without unpacking it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "common/packing/zip_archive.h"
#include "platform/base/types.h"

class CTemplatePackage {
public:
    explicit CTemplatePackage(std::string path);
    ~CTemplatePackage();
    CTemplatePackage(const CTemplatePackage&) = delete;
    CTemplatePackage& operator=(const CTemplatePackage&) = delete;

    // Everything else opens the package by itself; one that could not be opened is tried again each time.
    bool Open();
    void Close();

    // Members are found without regard to case. Names that lead out of the package find nothing.
    int64_t GetMemberSize(const std::string& name) const;                       // -1: missing
    std::string ReadMember(const std::string& name) const;                      // "" also when it is damaged
    bool ExtractFile(const std::string& name, const std::string& target) const; // a whole member, or no file
    HIMAGE LoadImageMember(const std::string& name, const std::string& alternative = {}) const; // the caller's own

    // Everything into a folder: the given one, or a new one that goes with this object. "" when any file is missing.
    std::string ExtractAll(const std::string& folder = {});

    // What the package says of itself. It is kept beside the package in a file that also holds the user's choices.
    void LoadDetails();
    const std::string& GetSettingsFile() const { return settingsFile; }
    const std::string& GetName() const { return name; }
    const std::string& GetDescription() const { return description; }
    const std::vector<std::string>& GetCategories() const { return categories; }
    int GetPreviewImageCount() const { return previewImages; }
    bool MatchesCategory(const std::string& category) const;    // also the entry for all templates
    void MergeCategories(std::vector<std::string>& list) const; // which is sorted without regard to case

    HIMAGE GetIcon(); // kept; the package's own
    HIMAGE GetPreview();

private:
    struct Reader;
    const Reader* reader() const;
    bool extractInto(const std::string& folder) const;

    std::string path, settingsFile;
    mutable std::unique_ptr<Reader> opened;
    std::string unpacked; // a folder of our own
    std::string name, description;
    std::vector<std::string> categories;
    int previewImages = 0;
    HIMAGE icon = 0, preview = 0;
};

// A picture from the bytes of a file; format 0: found out. Keeps its transparency. 0 = it can't be read.
HIMAGE LoadImageFromMemory(const std::string& bytes, int format = 0);
