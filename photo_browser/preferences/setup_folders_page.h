// The folders of pictures, albums and search results.
#pragma once

#include "photo_browser/preferences/setup_page.h"

// ReadValues and UseDefaults fill this record by position, so changing the order of the paths
// would swap folders without an error from the compiler.
struct FolderValues {
    std::string pictures, albums, results;
    bool operator==(const FolderValues&) const = default;
};

class CSetupFoldersPage : public CSetupPageOf<FolderValues> {
public:
    explicit CSetupFoldersPage(CAppContext& context);

private:
    void DoDataExchange(CDataExchange& data) override;
    void PrepareControls() override;
    void OnUserChange(int control) override;
    void ReadValues() override;
    void UseDefaults() override;
    bool ApplyValues() override;

    std::array<CImageButton, 3> browseButtons;
};
