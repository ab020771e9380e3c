// Lets the user choose one of several scanners.
#pragma once

#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

// Fills the list and selects the scanner that was used last or, if it isn't there, the first one.
void FillSources(CComboBox& list, const std::vector<std::string>& sources);
// Returns the selected scanner and stores it for the next time; "" if there is none.
std::string TakeSource(const CComboBox& list);

class CTwainSourceDialog : public CDialog {
public:
    CTwainSourceDialog(HWND owner, std::vector<std::string> sources);
    std::string source; // valid after OK

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const std::vector<std::string> sources;
    CComboBox list;
};
