// The settings of the suite: a tree of keys with numbers, texts and bytes, shared by all running programs of the user.
// Names match without regard to case. Keys are paths such as "Software\\KAVEX\\Language".
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/result.h"
#include "platform/base/types.h"

#pragma GCC visibility push(default)

enum class SettingsRoot { user, machine, classes };

struct SettingsValue {
    enum Type { number, text, binary };
    Type type = number;
    std::string bytes; // a number as 4 bytes (lowest first), a text, or bytes
    bool operator==(const SettingsValue&) const = default;
    static SettingsValue ofNumber(uint32_t value);
    uint32_t asNumber() const; // made of the first 4 bytes, whatever the type
};

class SettingsStore {
public:
    // The store of this user; in tests, one of the test program.
    static SettingsStore& shared();
    // The initial file provides values that the first one lacks. It is never written.
    SettingsStore(std::string file, std::string initialFile);
    ~SettingsStore();

    // Empty if there is no such value; reading never fails. Cheap: the file is read again only when it has changed.
    std::optional<SettingsValue> value(SettingsRoot root, std::string_view key, std::string_view name);
    // These convert values of other types by their bytes.
    std::optional<uint32_t> number(SettingsRoot root, std::string_view key, std::string_view name);
    std::optional<std::string> text(SettingsRoot root, std::string_view key, std::string_view name);
    std::optional<std::string> binary(SettingsRoot root, std::string_view key, std::string_view name);
    bool hasKey(SettingsRoot root, std::string_view key);
    std::vector<std::string> subkeys(SettingsRoot root, std::string_view key);
    std::vector<std::string> valueNames(SettingsRoot root, std::string_view key);

    // Each write changes only this value in the file, so running programs don't undo each other's changes.
    Result<void> set(SettingsRoot root, std::string_view key, std::string_view name, SettingsValue value);
    Result<void> setNumber(SettingsRoot root, std::string_view key, std::string_view name, uint32_t value);
    Result<void> setText(SettingsRoot root, std::string_view key, std::string_view name, std::string_view value);
    Result<void> setBinary(SettingsRoot root, std::string_view key, std::string_view name, std::string_view value);
    Result<void> createKey(SettingsRoot root, std::string_view key); // creates missing parents, too
    Result<void> deleteValue(SettingsRoot root, std::string_view key, std::string_view name);
    Result<void> deleteTree(SettingsRoot root, std::string_view key); // fails if the key is missing

    // A message for the user if a damaged file was found or a write was refused, else "". Each message is returned
    // once.
    std::string takeNotice();

    // Joins many writes: the file is written once, when the outermost Batch ends.
    class Batch {
    public:
        explicit Batch(SettingsStore& store);
        ~Batch();
        Batch(const Batch&) = delete;
        Batch& operator=(const Batch&) = delete;
        // Ends the batch early and returns whether its changes were written; refused changes are lost. Inside another
        // batch, they are only written when the outermost one ends.
        Result<void> end();

    private:
        SettingsStore& store;
        bool hasEnded = false;
    };

private:
    struct State;
    std::unique_ptr<State> state;
};

#pragma GCC visibility pop
