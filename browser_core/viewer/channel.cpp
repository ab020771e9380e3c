/*
 * Passes one message at a time through memory shared by two processes. post() takes the named
 * mutex, copies the message in, raises `available` and waits for `received`; checkForData() at the
 * other end copies it out, raises `received` and then calls the receiver. Each flag is cleared by
 * the take() that sees it. The receiving end has to keep polling, or the poster stays in post()
 * until its abort callback returns 0.
 */
#include "browser_core/viewer/channel.h"

#include <algorithm>
#include <cstring>

#include "platform/base/thread.h"
#include "platform/base/time.h"

namespace {
constexpr int lockStep = 50, receiveStep = 10'000, lookEvery = 2; // in milliseconds
constexpr uint32_t headSize = sizeof(ipcMessage);
} // namespace

std::shared_ptr<Channel> Channel::open(const std::string& key, uint32_t maximumSize) {
    auto message = SharedMemory::open(key + "_FIMA", maximumSize);
    auto signals = SharedMemory::open(key + "_EVENTS", sizeof(Signals));
    if (!message || !signals) return nullptr;
    return std::shared_ptr<Channel>(new Channel(std::move(*message), std::move(*signals), key));
}

Channel::Channel(SharedMemory message, SharedMemory signals, const std::string& key)
    : message(std::move(message))
    , signalMemory(std::move(signals))
    , mutex(key + "_LOCK") {}

Channel::~Channel() {
    signals().terminated = 1;
    takeMessage(); // otherwise its sender would wait for ever
}

bool Channel::take(std::atomic<uint32_t>& signal, int milliseconds) {
    const uint64_t end = GetTickCount64() + uint64_t(milliseconds);
    while (!signal.exchange(0)) {
        if (GetTickCount64() >= end) return false;
        Sleep(lookEvery);
    }
    return true;
}

// If both ends want to post at once, each receives the other's message while waiting for the lock.
void Channel::lock() {
    // The first try doesn't wait; later ones wait up to 50 ms, with a look for messages between
    // them.
    for (int step = 0; !mutex.lock(step); step = lockStep)
        checkForData();
}

bool Channel::post(std::span<const uint8_t> bytes) {
    if (bytes.size() < headSize || bytes.size() > message.size() || take(signals().terminated)) return false;
    lock();
    std::memcpy(message.data(), bytes.data(), bytes.size());
    signals().available = 1;
    // The abort callback is asked after every 10 s without an answer; without one the wait goes
    // on.
    while (!take(signals().received, receiveStep))
        if (abort && !abort(handle, 1)) break;
    mutex.unlock();
    return true;
}

std::optional<std::vector<uint8_t>> Channel::takeMessage() {
    if (!take(signals().available)) return std::nullopt;
    const auto* const start = static_cast<const uint8_t*>(message.data());
    uint32_t length;
    std::memcpy(&length, start, sizeof length);
    // The length comes from shared memory, so it is forced into the mapped range: 0 becomes 4, and
    // too large a value becomes the size of the memory.
    const size_t size = std::clamp<size_t>(length, headSize, message.size());
    std::vector<uint8_t> copy(start, start + size);
    // The receiver reads the length from the copy, so it must match the bytes really copied.
    std::memcpy(copy.data(), &size, sizeof length);
    // Only after the copy, because the sender then releases the lock and the next message may
    // overwrite this one.
    signals().received = 1;
    return copy;
}

void Channel::checkForData() {
    const auto copy = takeMessage();
    if (copy) receive(reinterpret_cast<const ipcMessage*>(copy->data()), user);
}
