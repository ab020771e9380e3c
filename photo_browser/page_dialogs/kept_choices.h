// Numbers that a dialog edits and stores in the settings. A table describes them:
//
//     constexpr KeptChoice<Choices> kept[] = {{"scale", PrintScale, DDX_Number, &Choices::scale, 1, 999}};
#pragma once

#include <initializer_list>
#include <string>

#include "interface/number_edit.h"
#include "photo_browser/base/settings.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/dialogs/dialog.h"

template <typename Choices>
struct KeptChoice {
    const char* name; // in the settings; null if it isn't kept
    int control;
    void (*exchange)(CDataExchange& data, int control, int& value);
    int Choices::*value;
    int least = 0, most = 0; // both 0: no limits
};

template <typename Choices, size_t count>
void ReadChoices(const char* section, const KeptChoice<Choices> (&table)[count], Choices& choices) {
    for (const auto& [name, control, exchange, value, least, most] : table)
        if (name) choices.*value = SettingsReadInt(section, name, choices.*value, least, most);
}
template <typename Choices, size_t count>
void WriteChoices(const char* section, const KeptChoice<Choices> (&table)[count], const Choices& choices) {
    for (const auto& each : table)
        if (each.name) SettingsWriteInt(section, each.name, choices.*each.value);
}
template <typename Choices, size_t count>
void ExchangeChoices(CDataExchange& data, const KeptChoice<Choices> (&table)[count], Choices& choices) {
    for (const auto& each : table)
        each.exchange(data, each.control, choices.*each.value);
}

inline void DDX_Number(CDataExchange& data, int control, int& value) {
    if (auto* field = objectOf<CNumberEdit>(data.control(control))) DDX_NumberEdit(data, *field, value);
}

inline void AddItems(HWND dialog, int list, std::initializer_list<std::string> items) {
    for (const std::string& item : items)
        SendDlgItemMessage(dialog, list, CB_ADDSTRING, 0, LPARAM(item.c_str()));
}

// The value that belongs to an item of a list.
template <typename Value, size_t count>
Value ValueOfItem(const Value (&values)[count], int item, Value other) {
    return item >= 0 && size_t(item) < count ? values[item] : other;
}
