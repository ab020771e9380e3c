/*
 * Runs real TCP connections over the loopback address, with both ends in this process. Pair
 * supplies a listener and two connected ends; a second thread joins in where one end must read, or
 * a wait must be cancelled, while the main thread blocks. Failures are compared by error code, so
 * a wait that ends for the wrong reason is noticed too.
 */
#include <gtest/gtest.h>

#include <cerrno>

#include "platform/base/socket.h"
#include "platform/base/thread.h"
#include "platform/base/time.h"

namespace {
constexpr uint32_t loopback = 0x7F000001;

// The order of the members matters: the caller needs the listener's port, and accept() needs a
// caller that has already connected.
struct Pair {
    explicit Pair(int milliseconds = 200)
        : caller(*Socket::connect("127.0.0.1", listener.ownAddress().port, Patience{milliseconds})) {}
    Socket listener = *Socket::listen({loopback, 0});
    Socket caller;
    Socket called = *listener.accept();
};
} // namespace

TEST(Socket, CarriesMoreThanItHoldsAndTellsTheEnd) {
    Pair pair(60'000); // a long limit, since on a busy machine the reader may start late
    EXPECT_EQ(pair.caller.peerAddress(), pair.listener.ownAddress());
    EXPECT_EQ(pair.called.peerAddress(), pair.caller.ownAddress());
    std::string sent(20'000'000, ' '), received;
    // at * 7 alone would repeat every 256 bytes; at / 1000 shifts the pattern, so that lost or
    // swapped blocks show.
    for (size_t at = 0; at < sent.size(); ++at)
        sent[at] = char(at * 7 + at / 1000);
    const Thread reader("reader", [&](const std::stop_token&) {
        std::string part(100'000, 0);
        // An error ends the loop like a normal end; the comparison below then finds the text too
        // short.
        for (size_t count; (count = pair.called.receive(part.data(), part.size()).valueOr(0)) > 0;)
            received.append(part, 0, count);
    });
    EXPECT_TRUE(pair.caller.send(sent));
    EXPECT_TRUE(pair.caller.finishSending());
    EXPECT_TRUE(reader.hasEnded(60'000));
    EXPECT_TRUE(received == sent);
}

TEST(Socket, WaitsEnd) {
    Pair pair;
    char byte = 0;
    EXPECT_EQ(pair.caller.receive(&byte, 1).error().code, ETIMEDOUT);
    EXPECT_EQ(pair.caller.waitForData().error().code, ETIMEDOUT);
    EXPECT_EQ(pair.caller.send(std::string(50'000'000, 'x')).error().code, ETIMEDOUT); // the peer doesn't read
    EXPECT_GT(pair.caller.bytesOnTheirWay(), 0U);
    EXPECT_EQ(pair.caller.waitForArrival().error().code, ETIMEDOUT);

    std::stop_source wish;
    const Socket patient = *Socket::connect(pair.listener.ownAddress(), {60'000, wish.get_token()});
    const uint64_t begin = GetTickCount64();
    const Thread other("other", [&](const std::stop_token&) {
        Sleep(20);
        wish.request_stop();
    });
    EXPECT_EQ(patient.receive(&byte, 1).error().code, ECANCELED);
    // Half of the time limit, yet far more than the 20 ms before the cancellation, so a slow
    // machine still passes.
    EXPECT_LT(GetTickCount64() - begin, 30'000U);
}

TEST(Socket, HostsThatDoNotAnswer) {
    const Pair pair; // the caller's own port: no program listens there, and no other can get it
    EXPECT_EQ(Socket::connect("127.0.0.1", pair.caller.ownAddress().port).error().code, ECONNREFUSED);
    EXPECT_EQ(findHost("localhost", 21).valueOr({}), (SocketAddress{loopback, 21}));
    // The explicit length keeps the zero byte; without it the second name would be just "a".
    for (const std::string& name : {std::string(), std::string("a\0b", 3), std::string("no such name")})
        EXPECT_EQ(findHost(name, 21).error().code, EINVAL) << name;
    std::stop_source wish;
    wish.request_stop();
    EXPECT_EQ(findHost("localhost", 21, {1000, wish.get_token()}).error().code, ECANCELED);
}
