/*
 * Checks the settings functions and their users against the shared settings store. Within a test,
 * later lines rely on what earlier ones have stored, so their order matters. Expected values cover
 * limits, defaults, screen scales, copied paths and window states.
 */
#include <gtest/gtest.h>

#include "photo_browser/base/favorites.h"
#include "photo_browser/base/preferences.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/stored_lengths.h"
#include "platform/base/places.h"
#include "platform/base/settings_store.h"
#include "platform/graphics/scale.h"
#include "platform/windows/test_window.h"

TEST(Settings, ReadsAreClampedAndFallBackToTheirDefaults) {
    struct Case {
        int stored, min, max, read;
    };
    // Equal limits, as in the third case, leave -7 as it is; the fourth limits it to -5.
    for (const Case& each : {Case{50, 100, 20000, 100}, {50000, 100, 20000, 20000}, {-7, 0, 0, -7}, {-7, -5, 5, -5}}) {
        SettingsWriteInt("Test", "number", each.stored);
        EXPECT_EQ(SettingsReadInt("Test", "number", 1, each.min, each.max), each.read);
    }
    // The default is limited, too: 9 becomes 5.
    EXPECT_EQ(SettingsReadInt("Test\\Missing", "number", 9, 1, 5), 5);
    EXPECT_EQ(SettingsReadString("Test", "text", "abc"), "abc");
    // An empty text is a stored value, so the default no longer applies.
    SettingsWriteString("Test", "text", "");
    EXPECT_EQ(SettingsReadString("Test", "text", "abc"), "");
    // Nothing is stored under this name yet; the default of 2.5 is limited to 2.
    EXPECT_FLOAT_EQ(SettingsReadFloat("Test", "real", 2.5f, 0, 2), 2);
    SettingsWriteFloat("Test", "real", 1.5f);
    EXPECT_EQ(SettingsReadString("Test", "real"), "        1.500000"); // the format that other programs read
    EXPECT_FLOAT_EQ(SettingsReadFloat("Test", "real", 0), 1.5f);
}

// Lengths are stored independently of the screen's scale: 100 written at scale 1 is read as 150 at
// 1.5, and 75 written at 1.5 as 50 at 1. The result of 150 shows that the limit of 120 doesn't
// apply to the scaled length.
TEST(Settings, LengthsHoldOnEachScreen) {
    SettingsWriteLength("Test", "length", 100);
    setScreenScale(1.5);
    EXPECT_EQ(SettingsReadLength("Test", "length", 60, 0, 120), 150);
    // A default is returned as it is, without scaling.
    EXPECT_EQ(SettingsReadLength("Test\\Missing", "length", 60, 0, 120), 60);
    SettingsWriteLength("Test", "length", 75);
    setScreenScale(1);
    EXPECT_EQ(SettingsReadLength("Test", "length", 60, 0, 120), 50);
}

TEST(Settings, PlacesComeBackOnlyWhole) {
    const ItemIdList place(ItemId{ItemKind::Name, "Pictures"});
    SettingsWritePidl("Test", "place", &place);
    EXPECT_EQ(SettingsReadPidl("Test", "place"), place);
    SettingsWritePidl("Test", "place", nullptr);
    EXPECT_EQ(SettingsReadPidl("Test", "place"), std::nullopt);
    const std::string key = GetSettingsRootPath() + "\\Test";
    // The length is given explicitly because the bytes contain a zero. They don't form a list, so
    // reading must return nothing.
    ASSERT_TRUE(SettingsStore::shared().setBinary(SettingsRoot::user, key, "place", std::string("\xFF\x00\x01", 3)));
    EXPECT_EQ(SettingsReadPidl("Test", "place"), std::nullopt);
}

// A path in a home folder that doesn't exist here is read as the same path in the user's own home.
TEST(Settings, PathsOfAnotherComputerMeanThisHome) {
    const std::string missing = "/home/nobody has this name";
    SettingsWriteString("Preferences\\Folders", "AlbumsFolder", missing + "/Albums");
    SettingsWriteInt("Favorites", "count", 1);
    SettingsWriteString("Favorites\\0", "path", missing);
    Preferences preferences;
    preferences.Load();
    EXPECT_EQ(preferences.AlbumsFolder, homeFolder() + "/Albums");
    LoadFavorites();
    EXPECT_EQ(CFavoritesList::shared().GetFirst()->item.path, homeFolder());
    // Saving a favorite that the user hasn't changed must keep the stored path, not the one that
    // replaced it on loading.
    SaveFavorites();
    EXPECT_EQ(SettingsReadString("Favorites\\0", "path"), missing) << "the other home may come back";
}

TEST(Settings, ATreeGoesWhole) {
    SettingsWriteInt("Tree\\Inner\\Deep", "number", 1);
    EXPECT_EQ(SettingsDeleteKeyTree("Tree"), S_OK);
    EXPECT_EQ(SettingsReadInt("Tree\\Inner\\Deep", "number", 0), 0);
    // Nothing is left of the tree after the first call, so the second one fails.
    EXPECT_EQ(SettingsDeleteKeyTree("Tree"), E_FAIL);
}

TEST(Settings, WindowsComeBackWhereTheyWere) {
    const TestWindow window("window", {10, 20, 410, 320}, {.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE});
    RECT place;
    MoveWindow(window, 30, 40, 500, 300, true);
    SaveWindowPlacement("Test", "Window", window);
    // Moves the window away, so that the next check can only succeed if the placement is really
    // restored.
    MoveWindow(window, 0, 0, 200, 200, true);
    RestoreWindowPlacement("Test", "Window", window);
    GetWindowRect(window, &place);
    EXPECT_EQ(place, (RECT{30, 40, 530, 340}));

    // A program that was closed while it was minimised must start visible.
    SettingsWriteInt("Test\\Window", "Show state", SW_SHOWMINIMIZED);
    // The stored minimised state brings the window back maximised.
    RestoreWindowPlacement("Test", "Window", window);
    EXPECT_TRUE(IsZoomed(window));
    // Without a stored placement the window keeps its state, here maximised.
    RestoreWindowPlacement("Test", "Nothing stored", window);
    EXPECT_TRUE(IsZoomed(window));
}
