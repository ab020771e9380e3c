/*
 * Hands out handles for channels and builds the viewer's commands on top of them. Each call looks
 * up its handle in one table, and commands for an unknown handle are dropped. ipcStartKViewer()
 * generates a key, opens a channel with it and passes the key to the new process, which can open
 * the other end. Commands then go through send() and wait in post() until the viewer has copied
 * them.
 */
#include "browser_core/viewer_channel.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "browser_core/viewer/channel.h"
#include "platform/base/exported.h"
#include "platform/base/handle_table.h"
#include "platform/base/process.h"
#include "platform/objects/classes.h"

namespace {
constexpr size_t longestKey = 128;
constexpr uint32_t viewerMessageSize = 4096;

enum class ViewerCommand : uint32_t { close = 1, show = 2, open = 3, terminate = 4, convert = 5 };

HandleTable<ipcChannel, Channel>& channels() {
    static HandleTable<ipcChannel, Channel> all;
    return all;
}

// A message consists of its length, the command and the argument.
void send(ipcChannel channel, ViewerCommand command, std::string_view argument) {
    const auto opened = channels().find(channel);
    if (!opened) return;
    // The length counts the head too: a number gives 8 + 4 = 12, the path "/a" with its four zero
    // bytes 8 + 2 + 4 = 14.
    const uint32_t head[2] = {uint32_t(sizeof head + argument.size()), uint32_t(command)};
    std::vector<uint8_t> message(head[0]);
    std::memcpy(message.data(), head, sizeof head);
    std::ranges::copy(argument, message.begin() + sizeof head);
    // The result is ignored, so a message larger than the shared memory is dropped without notice
    // to the caller.
    opened->post(message);
}

void send(ipcChannel channel, ViewerCommand command, uint32_t value) {
    // The view points to the parameter itself, which is enough because send() copies the bytes
    // before it returns.
    send(channel, command, std::string_view(reinterpret_cast<const char*>(&value), sizeof value));
}

void sendPath(ipcChannel channel, ViewerCommand command, const char* path) {
    // A terminating zero and three more bytes.
    if (path) send(channel, command, std::string(path) + std::string(4, '\0'));
}
} // namespace

ipcChannel ipcOpenChannel(const char* key, ipcReceiveCallback receive, ipcAbortCallback abort, void* user,
                          uint32_t maximumSize) {
    return exported([&]() -> ipcChannel {
        // A key of 128 characters is accepted, one of 129 isn't. The memory must hold at least the
        // length field.
        if (!key || !receive || maximumSize < sizeof(ipcMessage) || std::strlen(key) > longestKey) return nullptr;
        const auto channel = Channel::open(key, maximumSize);
        if (!channel) return nullptr;
        channel->receive = receive;
        channel->abort = abort;
        channel->user = user;
        // The callbacks are set before the channel gets into the table, so nobody can find it by
        // handle without a receiver. The handle is kept in the channel because post() passes it to
        // the abort callback.
        return channel->handle = channels().add(channel);
    });
}

void ipcCloseChannel(ipcChannel channel) {
    exported([&] { channels().remove(channel); });
}

int ipcGenerateKeyword(char* buffer, int size) {
    return exported([&]() -> int {
        GUID guid;
        if (!buffer || size < 0) return 0;
        // A failure is returned as a negative number, so callers have to test for <= 0, not just
        // for 0.
        if (const HRESULT result = CoCreateGuid(&guid); FAILED(result)) return result;
        const std::string text = StringFromGUID(guid);
        // For a text of 38 characters, size 60 copies all and returns 39. Size 10 copies 10,
        // writes the zero to buffer[10] and returns 10.
        const size_t length = std::min(text.size(), size_t(size));
        std::memcpy(buffer, text.data(), length);
        buffer[length] = 0;
        return size > int(text.size()) ? int(text.size()) + 1 : size;
    });
}

int ipcPostData(ipcChannel channel, const ipcMessage* message) {
    return exported([&] {
        const auto opened = channels().find(channel);
        // The message's own length field decides how many bytes are read from the caller's memory,
        // so the whole content must follow it directly.
        return opened && message && opened->post({reinterpret_cast<const uint8_t*>(message), message->length});
    });
}

void ipcCheckForData(ipcChannel channel) {
    exported([&] {
        if (const auto opened = channels().find(channel)) opened->checkForData();
    });
}

ipcChannel ipcStartKViewer(ipcReceiveCallback receive, ipcAbortCallback abort, void* user) {
    return exported([&]() -> ipcChannel {
        // One more than the size passed on, since a key that is cut has its zero at buffer[size].
        char key[longestKey + 1];
        if (ipcGenerateKeyword(key, longestKey) <= 0) return nullptr;
        const ipcChannel channel = ipcOpenChannel(key, receive, abort, user, viewerMessageSize);
        if (channel && Process::start("KViewer5", {std::string("/ipcguid:") + key})) return channel;
        // Reached if the channel couldn't be opened or the process couldn't be started; in the
        // latter case the unused channel must not stay in the table.
        ipcCloseChannel(channel);
        return nullptr;
    });
}

void ipcStopKViewer(ipcChannel channel) {
    exported([&] {
        // Sent before closing: post() comes back when the viewer has copied the command or the
        // abort callback has given up, and the handle is of no use afterwards.
        send(channel, ViewerCommand::close, 0u);
        ipcCloseChannel(channel);
    });
}

void ipcTerminateKViewer(ipcChannel channel) {
    exported([&] {
        send(channel, ViewerCommand::terminate, 0u);
        ipcCloseChannel(channel);
    });
}

void ipcShowKViewer(ipcChannel channel, int show) {
    exported([&] { send(channel, ViewerCommand::show, uint32_t(show)); });
}
void ipcOpenFileKViewer(ipcChannel channel, const char* path) {
    exported([&] { sendPath(channel, ViewerCommand::open, path); });
}
void ipcConvertFileKViewer(ipcChannel channel, const char* path) {
    exported([&] { sendPath(channel, ViewerCommand::convert, path); });
}
