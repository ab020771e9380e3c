// A template or a skin: a ZIP archive or a folder with the same structure. It is read without unpacking it.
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

    // The functions below open the package if necessary, and try again if that has failed before.
    bool Open();
    void Close();

    // Names of members aren't case-sensitive. Names that lead out of the package, such as "../file", aren't found.
    int64_t GetMemberSize(const std::string& name) const;                       // -1 if it is missing
    std::string ReadMember(const std::string& name) const;                      // "" if it is missing or damaged
    bool ExtractFile(const std::string& name, const std::string& target) const; // never leaves an incomplete file
    // The caller owns the image.
    HIMAGE LoadImageMember(const std::string& name, const std::string& alternative = {}) const;

    // Unpacks everything into the given folder, or into a temporary one that is deleted with this object. Returns the
    // folder, or "" if any file couldn't be unpacked.
    std::string ExtractAll(const std::string& folder = {});

    // Reads the package's name, description and categories. They are copied to the settings file, which also stores the
    // user's choices.
    void LoadDetails();
    const std::string& GetSettingsFile() const { return settingsFile; }
    const std::string& GetName() const { return name; }
    const std::string& GetDescription() const { return description; }
    const std::vector<std::string>& GetCategories() const { return categories; }
    int GetPreviewImageCount() const { return previewImages; }
    bool MatchesCategory(const std::string& category) const;    // true also for the entry for all templates
    void MergeCategories(std::vector<std::string>& list) const; // the list must be sorted, ignoring case

    HIMAGE GetIcon(); // the package owns the image
    HIMAGE GetPreview();

private:
    struct Reader;
    const Reader* reader() const;
    bool extractInto(const std::string& folder) const;

    std::string path, settingsFile;
    mutable std::unique_ptr<Reader> opened;
    std::string unpacked; // temporary folder of ExtractAll()
    std::string name, description;
    std::vector<std::string> categories;
    int previewImages = 0;
    HIMAGE icon = 0, preview = 0;
};

// Decodes the content of an image file, including its transparency. Format 0: detects the format. Returns 0 on failure.
HIMAGE LoadImageFromMemory(const std::string& bytes, int format = 0);
