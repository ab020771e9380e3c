// The conversion step that sets folder and names of the new files.
#pragma once

#include "interface/image_button.h"
#include "photo_browser/filters/pattern_combo.h"
#include "photo_browser/filters/step_page.h"
#include "photo_browser/filters/target_names.h"

class CPathPage : public CStepPage, public TargetNames {
public:
    CPathPage();
    void LoadSettings() override;
    void SaveSettings() override;
    void ResetDefaults() override;
    PictureChange MakePictureChange() override { return {}; }
    bool Validate() override;
    bool OnInitDialog() override;

    ExistingFiles GetExistingFileOption() override;
    std::string GetFolder() const override { return usesOtherFolder() ? targetFolder() : ""; }
    void SetListLength(size_t pictures) override { listLength = pictures; }
    bool PrepareRun(const std::vector<std::string>& sources, const std::string& extension) override;
    void BuildTargetName(const std::string& source, std::string& target) override;

private:
    bool IsUsable(int control) const override;
    void OnValueChanged(int control) override;
    Change MakeChange() override; // returns copies: this step changes no pixels
    bool makeFolder();
    void browse();
    void insertPlaceholder();

    // Everything that makes up a new name. A copy can try names without changing the page's counter.
    struct Names {
        std::string folder; // "": the folder of the picture
        std::string name, extension;
        int counter = 0, step = 0, digits = 1, letterCase = 0;
        bool renames = false, byFileTime = false;
        std::string next(const std::string& source, const std::string& target);
    };
    Names readNames() const;
    struct Clash {
        std::string stillToCome; // a name that an earlier picture would get, although this picture still has it
        bool isShared = false;   // whether two pictures would get one name
    };
    static Clash findClash(Names names, const std::vector<std::string>& sources, const std::string& extension);

    int longestNumber(size_t pictures) const;

    bool usesOtherFolder() const;
    std::string targetFolder() const;

    size_t listLength = 0;
    int runDigits = 1; // the length of the longest number in all runs
    CHistoryCombo folder;
    CFileNameCombo name, extension;
    CImageButton browseButton, insertButton;
};
