/*
 * Runs both ends of a channel within one process, under the same key, and compares the bytes that
 * arrive. Posting blocks until the other end has taken the message, so the tests post on threads
 * of their own while the receiving end polls. The receiver appends each message, length field
 * included, to the list given as user data.
 */
#include "browser_core/viewer_channel.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

#include "platform/base/thread.h"

namespace {
using Messages = std::vector<std::string>;

void take(const ipcMessage* message, void* user) {
    static_cast<Messages*>(user)->emplace_back(reinterpret_cast<const char*>(message), message->length);
}

// Builds an expected message from its 32-bit numbers, in the byte order of the machine, and the
// raw bytes after them.
std::string bytes(std::initializer_list<uint32_t> numbers, std::string_view rest = {}) {
    std::string text;
    for (const uint32_t number : numbers)
        text.append(reinterpret_cast<const char*>(&number), sizeof number);
    return text.append(rest);
}

TEST(ViewerChannel, CommandsReachTheOtherEnd) {
    char key[64];
    // 38 characters and the terminating zero.
    ASSERT_EQ(ipcGenerateKeyword(key, 60), 39);
    Messages viewer, host;
    const ipcChannel there = ipcOpenChannel(key, take, nullptr, &viewer, 4096);
    const ipcChannel here = ipcOpenChannel(key, take, nullptr, &host, 4096);
    ASSERT_TRUE(there && here);
    Thread poster("host", [&](std::stop_token) {
        ipcShowKViewer(here, 1);
        ipcOpenFileKViewer(here, "/photos/holiday2.jpg");
        ipcOpenFileKViewer(here, std::string(5000, 'x').c_str()); // too long, so it isn't sent
        ipcConvertFileKViewer(here, "/a");
        ipcStopKViewer(here);
    });
    // This polling is what lets the poster go on; each of its commands waits here to be copied.
    while (!poster.hasEnded(1))
        ipcCheckForData(there);
    using namespace std::string_view_literals;
    // The lengths are 8 + 4 = 12 for numbers, 8 + 20 + 4 = 32 for the first path and 8 + 2 + 4 =
    // 14 for the second. The path of 5000 characters leaves no trace.
    EXPECT_EQ(viewer, (Messages{bytes({12, 2, 1}), bytes({32, 3}, "/photos/holiday2.jpg\0\0\0\0"sv),
                                bytes({14, 5}, "/a\0\0\0\0"sv), bytes({12, 1, 0})}));
    ipcMessage late{sizeof late};
    EXPECT_FALSE(ipcPostData(there, &late)); // the other end has closed
    ipcCloseChannel(there);
    EXPECT_TRUE(host.empty());
}

TEST(ViewerChannel, BothEndsMayPostAtOnce) {
    Messages received[2];
    ipcChannel ends[2];
    std::vector<Thread> posters;
    for (int i = 0; i < 2; ++i)
        ends[i] = ipcOpenChannel("both ends", take, nullptr, &received[i], 64);
    for (int i = 0; i < 2; ++i)
        posters.emplace_back("end", [&, i](std::stop_token) {
            // Just the length field, 4 bytes, which is the least that post() accepts.
            const ipcMessage message{sizeof message};
            for (int count = 0; count < 20; ++count)
                ipcPostData(ends[i], &message);
            // Some messages have already come in while this end waited for the lock; the rest are
            // fetched here, as the other end may still be posting.
            while (received[i].size() < 20)
                ipcCheckForData(ends[i]);
        });
    posters.clear();
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(received[i].size(), 20u);
        ipcCloseChannel(ends[i]);
    }
}

TEST(ViewerChannel, RefusesWhatItCannotCarry) {
    EXPECT_FALSE(ipcOpenChannel(std::string(129, 'k').c_str(), take, nullptr, nullptr, 100));
    EXPECT_FALSE(ipcOpenChannel("key", nullptr, nullptr, nullptr, 100));
    // Ten characters and the zero that is written behind them.
    char cut[11];
    EXPECT_EQ(ipcGenerateKeyword(cut, 10), 10);
    EXPECT_EQ(std::strlen(cut), 10u);
    EXPECT_FALSE(ipcStartKViewer(take, nullptr, nullptr)); // the viewer isn't installed
}
} // namespace
