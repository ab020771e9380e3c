/*
 * Reads and writes named numbers and texts under one key of the user's settings, and gives the
 * caller's default or an empty text if a value can't be read.
 */
#include "file_dialogs/remembered.h"

#include "file_dialogs/state.h"
#include "platform/base/settings_store.h"

// The root is joined in here, so later changes of it don't reach this object.
RememberedSettings::RememberedSettings(const char* section)
    : key(libraryState().root + (section && *section ? std::string("\\") + section : "")) {}

int RememberedSettings::number(const char* name, int missing) const {
    // Negative numbers survive the storage as uint32_t: -1 becomes 0xFFFFFFFF and is cast back to
    // -1.
    return int(SettingsStore::shared().number(SettingsRoot::user, key, name).value_or(uint32_t(missing)));
}

std::string RememberedSettings::text(const char* name) const {
    return SettingsStore::shared().text(SettingsRoot::user, key, name).value_or("");
}

// Errors are ignored: the user needn't know that a choice wasn't remembered.
void RememberedSettings::setNumber(const char* name, int value) const {
    (void)SettingsStore::shared().setNumber(SettingsRoot::user, key, name, uint32_t(value));
}

void RememberedSettings::setText(const char* name, const std::string& value) const {
    (void)SettingsStore::shared().setText(SettingsRoot::user, key, name, value);
}
