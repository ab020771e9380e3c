/*
 * Tests how loads on two threads share the budget of 1 GB and how a single load ends at 4 GB.
 */
#include "imaging/core/load_budget.h"

#include <atomic>
#include <optional>
#include <thread>

#include <gtest/gtest.h>

#include "imaging/core/errors.h"

namespace {
constexpr size_t megabyte = 1 << 20;

TEST(LoadBudget, LetsLargePicturesWaitForEachOther) {
    std::optional<LoadShare> first;
    first.emplace();
    LoadShare::take(900 * megabyte);
    std::atomic<bool> small = false, large = false;
    std::thread others([&] {
        {
            // 900 + 10 MB fit into 1024 MB, so this load passes at once; the 300 MB below don't
            // fit and wait for first.reset().
            const LoadShare share;
            LoadShare::take(10 * megabyte);
            small = true;
        }
        const LoadShare share;
        LoadShare::take(300 * megabyte);
        large = true;
        LoadShare::take(2000 * megabyte); // a load that has begun doesn't wait
    });
    while (!small)
        std::this_thread::yield();
    EXPECT_FALSE(large);
    first.reset();
    others.join();
    EXPECT_TRUE(large);
}

TEST(LoadBudget, HasAnEndForEach) {
    LoadShare::take(9000 * megabyte); // memory outside of a load isn't counted
    const LoadShare share;
    EXPECT_EQ(errorOf([] {
                  // 64 calls reach exactly 4096 MB, which is still allowed; the 65th throws.
                  for (int frame = 0; frame < 100; ++frame)
                      LoadShare::take(64 * megabyte);
              }),
              KxlError::outOfMemory);
}
} // namespace
