// Tests the information that the viewer shows about a file.
#include "imaging/metadata/test_commands.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/viewer/media_time.h"
#include "photo_browser/viewer/test_viewer.h"
#include "photo_browser/viewer/viewer_property_list.h"
#include "platform/base/memory_block.h"
#include "platform/media/player.h"
#include "platform/objects/clipboard.h"

namespace {
using testing::Contains;
using testing::IsSupersetOf;
const std::string fixtures = "photo_browser/viewer/fixtures/";

// Finds the property list among the viewer's child windows and switches to the page with details,
// so that each test can compare the rows as text.
struct ViewerDetails : ViewerTest {
    ViewerDetails() {
        EnumChildWindows(viewer, [&](HWND child) {
            if (auto* found = objectOf<CViewerPropertyList>(child)) list = found;
            // Returning false ends the enumeration once the list is found.
            return !list;
        });
        viewer.ShowInfoPage();
    }
    // Joins both columns of a row with an equals sign, so a row in which both are empty becomes a
    // lone "=".
    std::vector<std::string> rows() const {
        std::vector<std::string> all;
        for (int i = 0; i < list->GetItemCount(); ++i)
            all.push_back(list->GetItemText(i, 0) + "=" + list->GetItemText(i, 1));
        return all;
    }
    CViewerPropertyList* list = nullptr;
};

TEST_F(ViewerDetails, EachKindOfFileTellsItsOwn) {
    show(fixtures + "shot.jpg");
    EXPECT_THAT(rows(), IsSupersetOf({"Name=shot.jpg", "Kind=JPG", "=", "Pixels=16 x 12 x 24", "Resolution=300 x 300",
                                      "Flash=Not fired", "Exposure=1/250 s", "Aperture=8.00", "Focal length=35.00 mm",
                                      "ISO=100", "Author=Anna Berg", "Title=Last light", "Audio note=No"}));
    // Works on a copy, since exiftool changes the file in place and other tests need the fixture
    // as it is.
    const std::string named = disk.path + "/named.jpg";
    std::filesystem::copy_file(fixtures + "shot.jpg", named);
    outputOf("exiftool -q -overwrite_original -ImageDescription='OLYMPUS DIGITAL CAMERA' " + named);
    show(named);
    EXPECT_THAT(rows(), Contains("Title=OLYMPUS DIGITAL CAMERA")) << "what the file contains, unlike in captions";
    show(fixtures + "cells.gif");
    EXPECT_THAT(rows(), IsSupersetOf({"Frames=4", "Repetitions=2", "Pixels=60 x 20 x 4"}));
    // The list is filled anew for each file, so rows of the photograph shown before must be gone.
    EXPECT_THAT(rows(), testing::Not(Contains("Flash=Not fired"))) << "there was no camera";
    show(fixtures + "colors.flc");
    EXPECT_THAT(rows(), Contains("Frames=3"));
    if (mediaAvailable()) {
        show("platform/media/fixtures/film.avi");
        EXPECT_THAT(rows(), Contains("Length=00:00"));
    }
    // The dots belong to the parent folder and must not be taken for the start of an extension, so
    // the kind stays empty.
    const std::string plain = disk.path + "/folder.with.dots/name";
    std::filesystem::create_directories(plain);
    viewer.ShowFile(plain);
    EXPECT_THAT(rows(), IsSupersetOf({"Name=name", "Kind=", "Size="}));
    viewer.ShowFile("");
    EXPECT_THAT(rows(), testing::IsEmpty());
}

TEST_F(ViewerDetails, MediaTimesHaveHoursOnlyWhenTheyNeedThem) {
    EXPECT_EQ(FormatMediaTime(3725.4, 3725.4), "1:02:05");
    EXPECT_EQ(FormatMediaTime(5, 3725.4), "0:00:05");
    EXPECT_EQ(FormatMediaTime(59.9, 59.9), "00:59");
}

TEST_F(ViewerDetails, RowsAreCopiedInColumns) {
    show(fixtures + "shot.jpg");
    SetFocus(*list);
    desktop.press('A', MK_CONTROL);
    EXPECT_EQ(list->GetSelectedCount(), list->GetItemCount());
    // Index -1 addresses all rows, so this clears the selection that Ctrl+A made.
    list->SetItemState(-1, 0, LVIS_SELECTED);
    // Row 1 between them isn't selected and must be missing from the copied text.
    for (const int row : {0, 2})
        list->SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    desktop.press('C', MK_CONTROL);
    ASSERT_TRUE(OpenClipboard(frame));
    const auto text = HGLOBAL(GetClipboardData(CF_TEXT));
    EXPECT_STREQ(static_cast<const char*>(GlobalLock(text)), "Name                shot.jpg\r\n"
                                                             "Kind                JPG\r\n");
    // The memory belongs to the clipboard, so it is unlocked here but not freed.
    GlobalUnlock(text);
    CloseClipboard();
}

TEST_F(ViewerDetails, ThePageAndItsColumnsComeBack) {
    // A stored width that is too large is limited when it is read: 20000 becomes 9999.
    SettingsWriteInt("viewer", "Preview_PropertyWidth", 20000);
    viewer.LoadState("viewer");
    EXPECT_EQ(list->GetColumnWidth(0), 9999);
    EXPECT_EQ(list->GetColumnWidth(1), 200);
    list->SetColumnWidth(0, 123);
    viewer.SaveState("viewer");

    CViewerWnd other;
    ASSERT_TRUE(other.Create(frame, 0, {0, 0, 100, 100}));
    // A new viewer starts with the picture, so the change after LoadState() can only come from the
    // stored page.
    EXPECT_TRUE(other.IsImagePage());
    other.LoadState("viewer");
    EXPECT_FALSE(other.IsImagePage());
    // Saving under another name shows that the second viewer really took over the width of 123.
    other.SaveState("other");
    EXPECT_EQ(SettingsReadInt("other", "Preview_PropertyWidth", 0), 123);
}
} // namespace
