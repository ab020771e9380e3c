// The file types that the desktop opens with this program. If the user unchecks a type, it is returned to the previous
// program.
#pragma once

#include "photo_browser/preferences/setup_page.h"

struct FileTypeValues {
    CheckStates own;
    bool openInRunning = false;
    bool operator==(const FileTypeValues&) const = default;
};

class CSetupFileTypesPage : public CSetupPageOf<FileTypeValues> {
public:
    explicit CSetupFileTypesPage(CAppContext& context);
    bool OnApply() override;

private:
    struct FileType { // in the order of the list
        std::string extension, desktopType;
        std::string previousProgram;
    };
    void DoDataExchange(CDataExchange& data) override;
    void PrepareControls() override;
    void ReadValues() override;
    void UseDefaults() override;
    bool ApplyValues() override;
    void OnValuesChanged() override { last = values.own; }
    void OnUserChange(int control) override;

    void addFormats(int (*enumerate)(int, struct KblFormatRecord*), int group);
    CheckStates ownTypes() const; // the current associations of the desktop
    void checkAll(bool on);

    CCheckList list;
    std::vector<FileType> types;
    CheckStates last;
};
