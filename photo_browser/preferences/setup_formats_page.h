// The file formats that the program shows.
#pragma once

#include "photo_browser/preferences/setup_page.h"

struct FormatValues {
    int chosenOnly = 0; // 0: shows all files
    CheckStates formats;
    bool folders = false, colouredRows = false;
    bool operator==(const FormatValues&) const = default;
};

class CSetupFormatsPage : public CSetupPageOf<FormatValues> {
public:
    explicit CSetupFormatsPage(CAppContext& context);

private:
    void DoDataExchange(CDataExchange& data) override;
    void PrepareControls() override;
    void ReadValues() override;
    void UseDefaults() override;
    bool ApplyValues() override;
    void OnValuesChanged() override;
    void OnUserChange(int control) override;

    std::string nameOf(int item) const { return formats.GetText(item).substr(0, formats.GetText(item).find('\t')); }
    struct Shown {
        int formats = 0, all = 0; // number of shown formats in a class, and of all
    };
    Shown shownOf(int formatClass) const;

    CCheckList formats; // grouped by class
};
