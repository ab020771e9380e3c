/*
 * Maps sections and names to values below the program's key in the shared settings store. Integers
 * go through the DWORD functions or the same unsigned numbers, and floats are kept as text.
 * Readers replace a missing value by the default and then apply the limits, so the default is
 * limited as well. Writers pass their result to done(), which drops it.
 */
#include "photo_browser/base/settings.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>

#include "platform/base/bytes.h"
#include "platform/base/settings_store.h"
#include "platform/objects/shell_link.h"

namespace {
constexpr SettingsRoot user = SettingsRoot::user;

SettingsStore& store() { return SettingsStore::shared(); }

// An empty section stands for the program's own key.
std::string keyOf(std::string_view section) {
    std::string key = GetSettingsRootPath();
    if (!section.empty()) key.append("\\").append(section);
    return key;
}

template <typename Value>
Value clamped(Value value, Value min, Value max) {
    if (min == max) return value;
    return value < min ? min : value > max ? max : value; // not std::clamp(), which doesn't allow min > max
}

// Errors are ignored: the old value stays, and callers couldn't do anything about it.
void done(const Result<void>&) {}
} // namespace

std::string GetSettingsRootPath() { return "Software\\KAVEX\\Kavex Pictorium 5"; }

int SettingsReadInt(std::string_view section, std::string_view name, int missing, int min, int max) {
    // Negative numbers survive the way through DWORD: -7 is stored as 0xFFFFFFF9 and becomes -7
    // again.
    return clamped(int(store().number(user, keyOf(section), name).value_or(DWORD(missing))), min, max);
}

DWORD SettingsReadDword(std::string_view section, std::string_view name, DWORD missing) {
    return store().number(user, keyOf(section), name).value_or(missing);
}

float SettingsReadFloat(std::string_view section, std::string_view name, float missing, float min, float max) {
    // The default takes the same way through text as a stored value, so it is also rounded to six
    // decimals.
    const std::string text = SettingsReadString(section, name, fmt::format("{:16.6f}", missing));
    // std::from_chars() doesn't skip the spaces that pad the number to 16 characters. For a blank
    // text the search finds nothing, and the start is limited to the end of the text.
    const size_t start = std::min(text.find_first_not_of(' '), text.size());
    double value = 0;
    std::from_chars(text.data() + start, text.data() + text.size(), value); // 0 if the text isn't a number
    return clamped(float(value), min, max);
}

std::string SettingsReadString(std::string_view section, std::string_view name, std::string_view missing) {
    return store().text(user, keyOf(section), name).value_or(std::string(missing));
}

std::string SettingsReadPath(std::string_view section, std::string_view name) {
    return pathForThisUser(SettingsReadString(section, name));
}

std::optional<ItemIdList> SettingsReadPidl(std::string_view section, std::string_view name) {
    const auto bytes = store().binary(user, keyOf(section), name);
    // An empty value is what SettingsWritePidl() leaves for null, so it means no place, just like
    // a missing one.
    if (!bytes || bytes->empty()) return {};
    return ItemIdList::fromBytes(asBytes(*bytes));
}

void SettingsWriteInt(std::string_view section, std::string_view name, int value) {
    SettingsWriteDword(section, name, DWORD(value));
}

void SettingsWriteDword(std::string_view section, std::string_view name, DWORD value) {
    done(store().setNumber(user, keyOf(section), name, value));
}

void SettingsWriteFloat(std::string_view section, std::string_view name, float value) {
    SettingsWriteString(section, name, fmt::format("{:16.6f}", value));
}

void SettingsWriteString(std::string_view section, std::string_view name, std::string_view text) {
    done(store().setText(user, keyOf(section), name, text));
}

void SettingsWritePidl(std::string_view section, std::string_view name, const ItemIdList* list) {
    std::string_view bytes;
    if (list) bytes = {reinterpret_cast<const char*>(list->bytes().data()), list->bytes().size()};
    done(store().setBinary(user, keyOf(section), name, bytes));
}

HRESULT SettingsDeleteKeyTree(std::string_view section) {
    // With an empty section this would be the key that contains all settings of the program.
    return store().deleteTree(user, keyOf(section)) ? S_OK : E_FAIL;
}
