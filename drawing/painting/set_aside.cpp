#include "drawing/painting/set_aside.h"

#include <mutex>
#include <span>

#include "platform/base/file.h"
#include "platform/base/places.h"

namespace {
// A temporary file for the bytes of many objects, since the number of open files is limited.
class Shelf {
public:
    explicit Shelf(File opened)
        : file(std::move(opened)) {}

    static std::shared_ptr<Shelf> open() {
        const auto path = createTempFile(cacheFolder(), "pic");
        if (!path) return {};
        auto file = File::open(*path, FileMode::readWrite);
        (void)deleteFile(*path); // it can still be used while it is open
        return file ? std::make_shared<Shelf>(std::move(*file)) : nullptr;
    }
    bool write(const std::vector<uint8_t>& bytes, uint64_t& place) {
        const std::lock_guard guard(lock);
        if (!file.seek(int64_t(end)) || !file.write(bytes.data(), bytes.size())) return false;
        place = std::exchange(end, end + bytes.size());
        return true;
    }
    bool read(uint64_t place, std::span<uint8_t> bytes) {
        const std::lock_guard guard(lock);
        return file.seek(int64_t(place)) && file.read(bytes.data(), bytes.size()).valueOr(0) == bytes.size();
    }
    bool isFull() {
        constexpr uint64_t most = 256 << 20; // a file is deleted only when nothing in it is used any more
        const std::lock_guard guard(lock);
        return end >= most;
    }

private:
    std::mutex lock;
    File file;
    uint64_t end = 0;
};

std::shared_ptr<Shelf> shelfFor(const std::vector<uint8_t>& bytes, uint64_t& place) {
    constexpr size_t large = 128 << 10;
    constexpr uint64_t keptFree = 256 << 20; // the drawing must still be saved
    static std::mutex choosing;
    static std::weak_ptr<Shelf> current;
    if (bytes.size() < large) return {};
    if (const auto disk = diskSpace(cacheFolder()); !disk || disk->free < keptFree) return {};
    const std::lock_guard guard(choosing);
    auto shelf = current.lock();
    if (!shelf || shelf->isFull()) current = shelf = Shelf::open();
    return shelf && shelf->write(bytes, place) ? shelf : nullptr;
}
} // namespace

struct SetAside::Stored {
    explicit Stored(std::vector<uint8_t> bytes)
        : count(bytes.size())
        , shelf(shelfFor(bytes, place)) {
        if (!shelf) kept = std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
    }

    uint64_t place = 0;
    const size_t count;
    const std::shared_ptr<Shelf> shelf;
    Bytes kept; // the bytes themselves, if there is no file
    std::mutex reading;
    std::weak_ptr<const std::vector<uint8_t>> inUse; // the latest result of get(), as long as a caller holds it
};

SetAside::SetAside(std::vector<uint8_t> bytes)
    : stored(std::make_shared<Stored>(std::move(bytes))) {}

size_t SetAside::size() const { return stored->count; }

bool SetAside::isThere() const {
    uint8_t last = 0;
    return stored->kept || stored->shelf->read(stored->place + stored->count - 1, {&last, 1});
}

SetAside::Bytes SetAside::get() const {
    if (stored->kept) return stored->kept;
    const std::lock_guard guard(stored->reading);
    if (auto known = stored->inUse.lock()) return known;
    std::vector<uint8_t> bytes(stored->count);
    if (!stored->shelf->read(stored->place, bytes)) bytes.clear();
    auto read = std::make_shared<const std::vector<uint8_t>>(std::move(bytes));
    stored->inUse = read;
    return read;
}
