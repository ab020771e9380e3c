/*
 * Runs service and caller in one process and checks that the name is reachable, and taken, exactly
 * as long as the service object lives.
 */
#include <gtest/gtest.h>

#include "platform/base/local_service.h"

TEST(LocalService, OneProgramAnswersUnderAName) {
    EXPECT_FALSE(LocalService::send("photos", "hello"));
    {
        const auto service = LocalService::open("photos", [](const std::string& text) { return text + "!"; });
        ASSERT_TRUE(service);
        EXPECT_FALSE(LocalService::open("photos", {}));
        const std::string text(300'000, 'x'); // more than a socket holds
        // The text needs several partial sends and receives in both directions.
        EXPECT_EQ(LocalService::send("photos", text).valueOr({}), text + "!");
        EXPECT_EQ(LocalService::send("photos", "").valueOr({}), "!");
    }
    EXPECT_FALSE(LocalService::send("photos", "hello"));
    // The name is free again as soon as the first service is destroyed.
    EXPECT_TRUE(LocalService::open("photos", {}));
}
