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
    // Above the history, without being part of it, in place of those that were offered before.
    void Offer(const std::vector<std::string>& texts, const std::string& chosen);
    std::vector<std::string> GetHistory() const; // the newest first, without what is offered

    void SubclassEdit();
    CHistoryEdit& Edit() { return edit; }

private:
    int put(const std::string& text, int place); // unless it is there already; gives where it stands
    void dropOffers();

    std::string section;
    int offered = 0; // so many entries at the top
    CHistoryEdit edit;
};
