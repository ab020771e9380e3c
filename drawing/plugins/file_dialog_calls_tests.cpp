// Tests for calling the file dialogs: settings of the user must be restored the next time.
#include "drawing/plugins/file_dialog_calls.h"

#include "KVect5Res_services_ids.h"
#include "Platform_common_dialogs_ids.h"
#include "drawing/services/library.h"
#include "drawing/services/registry_settings.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/windows/dialogs/dialog.h"
#include "platform/windows/test_window.h"

namespace {
constexpr const char* section = "Tests\\Open";

class DrawingDialogs : public testing::Test {
protected:
    DrawingDialogs() {
        memoryHost();
        KmfInit(0, 0, nullptr);
    }
    ~DrawingDialogs() override { KmfDone(0); }
    void answer(int key) {
        memoryHost().later([key] { memoryHost().press(key); });
    }
    TestWindow owner{"owner", {0, 0, 900, 700}, {.style = WS_VISIBLE | WS_POPUP}};
};

TEST_F(DrawingDialogs, RememberWhatWasChosen) {
    const TestFolder folder;
    ASSERT_TRUE(File::open(folder.path + "/one.png", FileMode::create));
    std::string path;
    const auto* title = reinterpret_cast<const char*>(uintptr_t(KVect5Res_ids::DrawingCaption));
    SaveRegInt(section, "OpenFilter", 1);
    memoryHost().later([] {
        EXPECT_EQ(GetWindowText(GetActiveWindow()), "Drawing");
        memoryHost().press(VK_ESCAPE);
    });
    int options = 9;
    EXPECT_EQ(FileDlgDoOpenDialog(bitmapFormats, section, owner, title, nullptr, path, &options), IDCANCEL);
    EXPECT_EQ(options, 0);
    EXPECT_EQ(LoadRegString(section, "InitPath", "none"), "none") << "nothing was chosen";
    memoryHost().later([&] {
        SetDlgItemText(GetActiveWindow(), Platform_ids::FileName, folder.path + "/one.png");
        memoryHost().press(VK_RETURN);
    });
    EXPECT_EQ(FileDlgDoOpenDialog(bitmapFormats, section, owner, "Pictures", nullptr, path, nullptr), IDOK);
    EXPECT_EQ(path, folder.path + "/one.png");
    EXPECT_EQ(LoadRegString(section, "InitPath", "none"), folder.path);

    path = folder.path + "/two.png";
    answer(VK_RETURN);
    EXPECT_EQ(
        FileDlgDoSaveDialog(bitmapFormats | askCompressed, section, owner, "Save", nullptr, nullptr, path, &options),
        IDOK);
    EXPECT_EQ(options, 2);
    EXPECT_EQ(LoadRegInt(section, "SaveCompressed", 9, 0, 0), int(SaveOptionOn));
    EXPECT_EQ(LoadRegInt(section, "SaveSelected", 9, 0, 0), 9) << "it wasn't asked";
}

TEST_F(DrawingDialogs, KeepTheOptionsOfExports) {
    SaveRegInt("Dialogs\\ExportBmp", "sizeX", 320);
    tagBMPEXPORTOPTIONS picture;
    answer(VK_ESCAPE);
    EXPECT_EQ(FileDlgDoExportBmpDialog(owner, "/tmp/a.png", 0, 0, 1000, 500, &picture), IDCANCEL);
    EXPECT_EQ(picture.sizeX, 320);
    EXPECT_EQ(picture.posTab, 1);
    EXPECT_EQ(LoadRegInt("Dialogs\\ExportBmp", "bpp", 9, 0, 0), 9);
    answer(VK_RETURN);
    EXPECT_EQ(FileDlgDoExportBmpDialog(owner, "/tmp/a.png", 0, 0, 1000, 500, &picture), IDOK);
    EXPECT_EQ(LoadRegInt("Dialogs\\ExportBmp", "bpp", 9, 0, 0), 24);

    tagWMFEXPORTOPTIONS metafile;
    SaveRegBOOL("Dialogs\\ExportWmf", "isSeparateColor", true);
    answer(VK_RETURN);
    EXPECT_EQ(FileDlgDoExportWmfDialog(owner, "/tmp/a.wmf", &metafile), IDOK);
    EXPECT_TRUE(metafile.isSeparateColor);
    EXPECT_EQ(LoadRegInt("Dialogs\\ExportWmf", "colorSeparate", 9, 0, 0), 2);
}
} // namespace
