#include <gtest/gtest.h>

#include "platform/objects/classes.h"

TEST(GuidText, goesBothWaysAndRefusesOtherForms) {
    const GUID expected = {0x83D40FC6, 0x18B7, 0x11D2, {0x99, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
    const std::string text = "{83D40FC6-18B7-11D2-99DB-000044050E60}";
    GUID guid;
    EXPECT_EQ(S_OK, CLSIDFromString(text, &guid));
    EXPECT_EQ(expected, guid);
    EXPECT_EQ(text, StringFromGUID(expected));
    EXPECT_EQ(S_OK, CLSIDFromString("{83d40fc6-18b7-11d2-99db-000044050e60}", &guid));
    EXPECT_EQ(expected, guid);

    for (const char* bad : {"", "83D40FC6-18B7-11D2-99DB-000044050E60", "{83D40FC6-18B7-11D2-99DB-000044050E60} ",
                            "{83D40FC6-18B7-11D2-99DB-000044050E6G}", "{83D40FC6018B7-11D2-99DB-000044050E60}"}) {
        guid = expected;
        EXPECT_EQ(CO_E_CLASSSTRING, CLSIDFromString(bad, &guid)) << bad;
        EXPECT_EQ(GUID(), guid) << bad;
    }
}
