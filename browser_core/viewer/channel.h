// One end of a channel between two processes. A message stays in shared memory until the other end has copied it.
#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "browser_core/viewer_channel.h"
#include "platform/base/events.h"

class Channel {
public:
    static std::shared_ptr<Channel> open(const std::string& key, uint32_t maximumSize);
    ~Channel();

    ipcChannel handle = nullptr;
    ipcReceiveCallback receive = nullptr;
    ipcAbortCallback abort = nullptr;
    void* user = nullptr;

    bool post(std::span<const uint8_t> message); // the first four bytes contain the length
    void checkForData();

private:
    // Flags in shared memory; take() resets them.
    struct Signals {
        std::atomic<uint32_t> available, received, terminated;
    };
    Channel(SharedMemory message, SharedMemory signals, const std::string& key);
    Signals& signals() const { return *static_cast<Signals*>(signalMemory.data()); }
    static bool take(std::atomic<uint32_t>& signal, int milliseconds = 0);
    void lock();
    std::optional<std::vector<uint8_t>> takeMessage();

    SharedMemory message, signalMemory;
    NamedMutex mutex; // held while posting
};
