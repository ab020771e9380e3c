// Which of several scanners is taken.
#pragma once

#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

// Fills the list and chooses the scanner that was used last, else the first.
void FillSources(CComboBox& list, const std::vector<std::string>& sources);
std::string TakeSource(const CComboBox& list); // remembers it as well; "" when there is none

class CTwainSourceDialog : public CDialog {
public:
    CTwainSourceDialog(HWND owner, std::vector<std::string> sources);
    std::string source; // after OK

private:
    bool OnInitDialog() override;
    void OnOK() override;

    const std::vector<std::string> sources;
    CComboBox list;
};
