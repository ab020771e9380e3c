/*
 * Keeps the settings in a text file that several running programs read and change. Reads go
 * through State::current(), which compares the file's Version and parses the file again if it
 * differs. A write becomes a function on the SettingsTree: change() runs it, keeps it in pending,
 * and flush() replaces the file unless a Batch is open. After a reload the pending functions run
 * again, which merges them with what others wrote. State is used under its lock, and the file is
 * replaced under otherPrograms, taken in that order.
 */
#include "platform/base/settings_store.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <functional>

#include "platform/base/debug.h"
#include "platform/base/events.h"
#include "platform/base/file.h"
#include "platform/base/file_attributes.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/settings_tree.h"
#include "platform/base/time.h"

// Shifting puts the lowest byte first on any machine: 0x01020304 becomes the bytes 04 03 02 01.
SettingsValue SettingsValue::ofNumber(uint32_t value) {
    SettingsValue result{number, std::string(4, '\0')};
    for (int i = 0; i < 4; ++i)
        result.bytes[size_t(i)] = char(value >> 8 * i);
    return result;
}

// Missing high bytes count as zero, so the text "A" gives 65 and an empty one 0. The cast to
// uint8_t keeps a byte such as FF from being extended by its sign into the higher bits.
uint32_t SettingsValue::asNumber() const {
    uint32_t value = 0;
    for (size_t i = 0; i < std::min<size_t>(4, bytes.size()); ++i)
        value |= uint32_t(uint8_t(bytes[i])) << 8 * i;
    return value;
}

namespace {
// Identifies a version of the file. Each write increases the time, so equal times mean equal content.
struct Version {
    uint64_t node = 0, size = 0;
    FILETIME written;
    bool operator==(const Version&) const = default;
};

// A failed stat gives the empty Version, which a new State also has. So a store whose file doesn't
// exist yet keeps its empty tree without loading.
Version versionOf(const std::string& file) {
    struct stat status;
    if (stat(file.c_str(), &status) != 0) return {};
    return {status.st_ino, uint64_t(status.st_size), fromTimespec(status.st_mtim)};
}

std::string fullKey(SettingsRoot root, std::string_view key) {
    // Indexed by SettingsRoot, so the order must follow the enumerators.
    static constexpr std::string_view roots[] = {"user", "machine", "classes"};
    std::string path(roots[int(root)]);
    while (!key.empty()) {
        size_t end = std::min(key.find('\\'), key.size());
        if (end > 0) path.append("\\").append(key.substr(0, end));
        key.remove_prefix(std::min(end + 1, key.size()));
    }
    // In the file, each key is one line.
    std::ranges::replace_if(
        path, [](char c) { return c == '\n' || c == '\r'; }, ' ');
    return path;
}
} // namespace

struct SettingsStore::State {
    using Change = std::function<bool(SettingsTree&)>;

    std::recursive_mutex lock;
    std::string file;
    NamedMutex otherPrograms;
    // tree is the file's content with the pending changes applied. initial is asked for values
    // that tree lacks.
    SettingsTree tree, initial;
    Version version;
    std::vector<Change> pending; // changes that aren't in the file yet
    int batches = 0;
    bool readable = true; // false: the file exists but couldn't be read, so it must not be replaced
    std::string notice;

    // The parameter has been moved from when the mutex is made, hence this->file. The member file
    // must stay declared before otherPrograms.
    explicit State(std::string file)
        : file(std::move(file))
        , otherPrograms(this->file) {}

    SettingsTree& current() {
        Version now = versionOf(file);
        if (now == version) return tree;
        load(now);
        // The reload has dropped the changes that aren't in the file yet. They are repeated in
        // their old order, since a later one may build on an earlier one.
        for (const Change& change : pending)
            change(tree);
        return tree;
    }

    void load(Version now) {
        tree = {};
        // This Version was taken before reading. If the file is replaced meanwhile, the next
        // access sees another one and reads again.
        version = now;
        auto text = readTextFile(file);
        // A missing file may be created by the next write. After other errors the content is
        // unknown.
        readable = text || text.error().code == ENOENT;
        if (!text) return;
        if (auto parsed = SettingsTree::parse(*text)) {
            tree = std::move(*parsed);
            return;
        }
        std::string copy = file + ".damaged";
        const auto kept = copyFile(file, copy, Existing::replace);
        readable = bool(kept);
        notice = kept ? "The settings were damaged and start anew. The old file was kept as \"" + copy + "\"."
                      : "The settings are damaged, and can't be changed until there is a copy. " + kept.error().text;
        OutputDebugString(notice);
    }

    Result<void> change(Change change) {
        std::lock_guard guard(lock);
        // A change that finds nothing to do, such as setting a value to what it already is,
        // succeeds without a write.
        if (!change(current())) return {};
        // Added after current() has run. Otherwise a reload there would already apply the change,
        // its own run would find nothing to do, and it would return unwritten.
        pending.push_back(std::move(change));
        return batches > 0 ? Result<void>() : flush();
    }

    // Other programs may have written meanwhile: reads their file again and applies only our own changes to it.
    Result<void> flush() {
        if (pending.empty()) return {};
        if (!otherPrograms.lock(10000)) return refused(systemError("write", file, errno));
        if (!readable) version = {}; // tries again to read the file
        // Read under the mutex, so that another store can't replace the file between this and
        // write(). It must come before readable is tested, since loading sets that.
        std::string text = current().text();
        Result<void> written = readable ? write(text) : Error{EACCES, "The settings can't be read"};
        otherPrograms.unlock();
        if (!written) // names the settings file, since users don't know the temporary one
            return refused(readable ? systemError("write", file, written.error().code) : written.error());
        pending.clear();
        return {};
    }

    Result<void> write(const std::string& text) {
        // Private, since it contains addresses of servers and names of users.
        auto replacement = ReplaceFile::openPrivate(file);
        if (!replacement) return replacement.error();
        if (auto written = replacement->write(text); !written) return written;
        // Lets the time grow even if the clock stands still or was set back: after a file written
        // at tick 1000, a clock at 990 gives 1001.
        FILETIME next = std::max(currentFileTime(), FILETIME{version.written.ticks + 1});
        // Set on the temporary file, so that the new content has its final time when others first
        // see it.
        if (auto timed = setFileTimes(replacement->temporaryPath(), next); !timed) return timed;
        if (auto committed = replacement->commit(); !committed) return committed;
        // tree already equals what was written, so taking over the new Version spares a reload.
        version = versionOf(file);
        return {};
    }

    // Restores the old values after a write has failed.
    Error refused(Error error) {
        // Dropped, or the next reload would bring the refused changes back.
        pending.clear();
        load(versionOf(file));
        // A notice that nobody has taken yet, such as one about damage from load(), is kept.
        if (notice.empty()) notice = "The settings couldn't be saved. " + error.text;
        return error;
    }
};

SettingsStore& SettingsStore::shared() {
    static SettingsStore store(path::join(configFolder(), "settings.txt"),
                               path::join(programFolder(), "initial_settings.txt"));
    return store;
}

SettingsStore::SettingsStore(std::string file, std::string initialFile)
    : state(std::make_unique<State>(std::move(file))) {
    // A missing or damaged initial file leaves initial empty and gives no notice. The settings
    // file itself is read at the first access.
    auto text = readTextFile(initialFile);
    if (auto tree = SettingsTree::parse(text ? *text : "")) state->initial = std::move(*tree);
}

SettingsStore::~SettingsStore() = default;

// The value is copied under the lock, as found points into a tree that the next access may
// replace. Since initial is asked for single values, deleting a value brings its initial one back.
std::optional<SettingsValue> SettingsStore::value(SettingsRoot root, std::string_view key, std::string_view name) {
    std::string path = fullKey(root, key);
    std::lock_guard guard(state->lock);
    const SettingsValue* found = state->current().value(path, name);
    if (!found) found = state->initial.value(path, name);
    return found ? std::optional(*found) : std::nullopt;
}

std::optional<uint32_t> SettingsStore::number(SettingsRoot root, std::string_view key, std::string_view name) {
    auto found = value(root, key, name);
    return found ? std::optional(found->asNumber()) : std::nullopt;
}

// Ends at the first zero byte: the number 65, stored as 41 00 00 00, gives "A".
std::optional<std::string> SettingsStore::text(SettingsRoot root, std::string_view key, std::string_view name) {
    auto found = value(root, key, name);
    return found ? std::optional(std::string(found->bytes.c_str())) : std::nullopt;
}

std::optional<std::string> SettingsStore::binary(SettingsRoot root, std::string_view key, std::string_view name) {
    auto found = value(root, key, name);
    return found ? std::optional(std::move(found->bytes)) : std::nullopt;
}

// This and the two listings below don't ask initial, so a key that exists only there isn't found,
// though value() finds its values.
bool SettingsStore::hasKey(SettingsRoot root, std::string_view key) {
    std::lock_guard guard(state->lock);
    return state->current().hasKey(fullKey(root, key));
}

std::vector<std::string> SettingsStore::subkeys(SettingsRoot root, std::string_view key) {
    std::lock_guard guard(state->lock);
    return state->current().subkeys(fullKey(root, key));
}

std::vector<std::string> SettingsStore::valueNames(SettingsRoot root, std::string_view key) {
    std::lock_guard guard(state->lock);
    return state->current().valueNames(fullKey(root, key));
}

// The function owns copies of its arguments, since it may stay in pending after this call and may
// run several times. Therefore it doesn't move value into the tree either.
Result<void> SettingsStore::set(SettingsRoot root, std::string_view key, std::string_view name, SettingsValue value) {
    return state->change([path = fullKey(root, key), name = std::string(name),
                          value = std::move(value)](SettingsTree& tree) { return tree.set(path, name, value); });
}

Result<void> SettingsStore::setNumber(SettingsRoot root, std::string_view key, std::string_view name, uint32_t value) {
    return set(root, key, name, SettingsValue::ofNumber(value));
}

Result<void> SettingsStore::setText(SettingsRoot root, std::string_view key, std::string_view name,
                                    std::string_view value) {
    return set(root, key, name, {SettingsValue::text, std::string(value)});
}

Result<void> SettingsStore::setBinary(SettingsRoot root, std::string_view key, std::string_view name,
                                      std::string_view value) {
    return set(root, key, name, {SettingsValue::binary, std::string(value)});
}

Result<void> SettingsStore::createKey(SettingsRoot root, std::string_view key) {
    return state->change([path = fullKey(root, key)](SettingsTree& tree) { return tree.createKey(path); });
}

Result<void> SettingsStore::deleteValue(SettingsRoot root, std::string_view key, std::string_view name) {
    return state->change([path = fullKey(root, key), name = std::string(name)](SettingsTree& tree) {
        return tree.deleteValue(path, name);
    });
}

Result<void> SettingsStore::deleteTree(SettingsRoot root, std::string_view key) {
    // Asked beforehand because change() reports success when there was nothing to delete, as it
    // does for deleteValue().
    if (!hasKey(root, key)) return Error{ENOENT, "There is no such settings key"};
    return state->change([path = fullKey(root, key)](SettingsTree& tree) { return tree.deleteTree(path); });
}

std::string SettingsStore::takeNotice() {
    std::lock_guard guard(state->lock);
    return std::exchange(state->notice, {});
}

// The count belongs to the store, so changes by other threads also wait while a batch is open. The
// store must outlive the batch.
SettingsStore::Batch::Batch(SettingsStore& store)
    : store(store) {
    std::lock_guard guard(store.state->lock);
    ++store.state->batches;
}

Result<void> SettingsStore::Batch::end() {
    std::lock_guard guard(store.state->lock);
    // hasEnded is tested first, so that the destructor doesn't lower the count again after an
    // explicit end(). Of two nested batches, the inner one lowers it from 2 to 1 and returns
    // success with nothing written yet.
    if (std::exchange(hasEnded, true) || --store.state->batches > 0) return {};
    return store.state->flush();
}

// A destructor can't return the error. Callers that must know it call end().
SettingsStore::Batch::~Batch() {
    if (auto written = end(); !written) OutputDebugString(written.error().text);
}
