// A combo box that remembers what was typed into it.
#pragma once

#include "platform/classes/basic_controls.h"
#include "platform/classes/choice_controls.h"

class CHistoryEdit : public CEdit {
public:
    void AppendText(const std::string& text); // can be undone
};

class CHistoryCombo : public CComboBox {
public:
    // The default text stands in an empty history and is no part of it.
    void LoadHistory(const std::string& valueName, int defaultTextId = -1);
    void SaveHistory();
    void AddEntry(const std::string& text, bool asDefault = false); // to the top, and chooses it

    void SubclassEdit();
    CHistoryEdit& Edit() { return edit; }

private:
    std::string section;
    bool topIsDefault = false;
    CHistoryEdit edit;
};
