/*
 * Tests the clipboard functions against a desktop in memory. Data travel both ways: a test sets
 * them by format or as an object and reads with onDesktop() what other programs would get, or it
 * puts an OtherProgram on the desktop and reads its bytes through GetClipboardData(). The
 * clipboard object outlives the single tests, so each test sets content of its own, and the test
 * of the viewers takes its windows out of the chain at the end.
 */
#include "platform/base/bytes.h"
#include "platform/objects/clipboard.h"

#include <gmock/gmock.h>

#include <map>

#include "platform/base/memory_block.h"
#include "platform/base/reader.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/exchange_formats.h"
#include "platform/objects/picture_forms.h"
#include "platform/objects/png.h"
#include "platform/objects/shell_link.h"
#include "platform/objects/stored_data.h"

using testing::Contains;

namespace {
const std::string officeMetafile = "application/x-openoffice-emf;windows_formatname=\"Image EMF\"";

// Plays the data of another program: a map from type names to bytes. A type that it doesn't offer
// gives no bytes.
struct OtherProgram : HostData {
    std::map<std::string, std::string> content;
    explicit OtherProgram(std::map<std::string, std::string> content)
        : content(std::move(content)) {}
    std::vector<std::string> formats() const override {
        std::vector<std::string> names;
        for (const auto& each : content)
            names.push_back(each.first);
        return names;
    }
    std::vector<uint8_t> data(const std::string& format) const override {
        auto found = content.find(format);
        return found == content.end() ? std::vector<uint8_t>()
                                      : std::vector<uint8_t>(found->second.begin(), found->second.end());
    }
};

// No terminator is added, so a test must spell out the zero bytes it needs. The caller owns the
// block until SetClipboardData() succeeds.
HGLOBAL block(std::string_view bytes) {
    HGLOBAL handle = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    std::copy(bytes.begin(), bytes.end(), BlockLock(handle).get());
    return handle;
}
// Takes the whole block, including zero bytes at the end, so that terminators are compared too.
std::string textIn(void* handle) {
    BlockLock bytes(static_cast<HGLOBAL>(handle));
    return bytes ? std::string(bytes.get(), bytes.get() + bytes.size()) : "(none)";
}
std::string onDesktop(const std::string& type) {
    const auto bytes = host().clipboard()->data(type);
    return {bytes.begin(), bytes.end()};
}

struct ClipboardTest : testing::Test {
    MemoryHost& desktop = memoryHost();
};

TEST_F(ClipboardTest, carriesTextBothWays) {
    EXPECT_EQ(nullptr, SetClipboardData(CF_TEXT, block("x")));
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_TRUE(EmptyClipboard());
    // UTF-16 with the low byte first: four letters and a terminator are 5 units, or 10 bytes. The
    // desktop gets them as UTF-8 without the terminator.
    HGLOBAL wide = block(std::string_view("G\0r\0\xFC\0n\0\0\0", 10));
    EXPECT_EQ(wide, SetClipboardData(CF_UNICODETEXT, wide));
    EXPECT_TRUE(CloseClipboard());
    EXPECT_EQ("Grün", onDesktop("text/plain"));

    EXPECT_TRUE(IsClipboardFormatAvailable(CF_TEXT));
    EXPECT_FALSE(IsClipboardFormatAvailable(CF_DIB));
    EXPECT_EQ(nullptr, GetClipboardData(CF_TEXT));
    ASSERT_TRUE(OpenClipboard(nullptr));
    // CF_TEXT was never set, so it is converted from CF_UNICODETEXT. The ü takes two bytes, so the
    // text has 5 bytes, and 6 with the terminator.
    EXPECT_EQ(std::string("Grün\0", 6), textIn(GetClipboardData(CF_TEXT)));
    // A format that was set comes back as the same handle, not as a copy.
    EXPECT_EQ(wide, GetClipboardData(CF_UNICODETEXT));
    CloseClipboard();

    desktop.setClipboard(std::make_shared<OtherProgram>(std::map<std::string, std::string>{{"UTF8_STRING", "ü"}}));
    // Runs the posted call that releases our old data.
    desktop.pump();
    EXPECT_EQ(nullptr, GlobalLock(wide)); // the block was freed together with the old content
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_EQ(std::string("\xFC\0\0\0", 4), textIn(GetClipboardData(CF_UNICODETEXT)));
    CloseClipboard();
}

TEST_F(ClipboardTest, carriesPicturesBothWays) {
    // The picture is 3 pixels wide and 2 high, with 8 bits for each pixel, which are indexes into
    // the colors. These have blue first, so {0, 0, 255, 0} is red.
    Pixels picture = createPixels({3, 2, 8});
    picture->colors = {{0, 0, 255, 0}, {255, 0, 0, 0}};
    picture->colors.resize(256);
    picture->row(0)[1] = 1; // one blue pixel, all others are red
    OpenClipboard(nullptr);
    EmptyClipboard();
    SetClipboardData(CF_BITMAP, bitmapFromPixels(picture));
    CloseClipboard();
    const std::string png = onDesktop("image/png"), bmp = onDesktop("image/bmp");

    for (const auto& [type, bytes] : std::map<std::string, std::string>{{"image/png", png}, {"image/bmp", bmp}}) {
        desktop.setClipboard(std::make_shared<OtherProgram>(std::map<std::string, std::string>{{type, bytes}}));
        ASSERT_TRUE(OpenClipboard(nullptr));
        const std::string dib = textIn(GetClipboardData(CF_DIB));
        const Pixels back = pixelsFromDib(asBytes(dib));
        ASSERT_TRUE(back) << type;
        // The DIB has 3 bytes for each pixel: blue, green and red. Byte 3 is the blue of the
        // second pixel in row 0, and byte 5 is the red of the second pixel in row 1.
        EXPECT_EQ(255, back->row(0)[3]);
        EXPECT_EQ(255, back->row(1)[5]);
        const Pixels bitmap = pixelsOfBitmap(static_cast<HBITMAP>(GetClipboardData(CF_BITMAP)));
        ASSERT_TRUE(bitmap) << type;
        EXPECT_EQ(3, bitmap->width);
        CloseClipboard();
    }

    const auto clear = writePng(*createPixels({2, 2, 32}), true); // black, but fully transparent
    desktop.setClipboard(
        std::make_shared<OtherProgram>(std::map<std::string, std::string>{{"image/png", std::string(asText(clear))}}));
    ASSERT_TRUE(OpenClipboard(nullptr));
    const Pixels white = pixelsFromDib(asBytes(textIn(GetClipboardData(CF_DIB))));
    CloseClipboard();
    ASSERT_TRUE(white);
    // Transparent places must come out on a white ground; without it the zero bytes of the picture
    // would show as black.
    EXPECT_EQ(255, white->row(0)[0]);
}

TEST_F(ClipboardTest, carriesMetafilesBothWays) {
    const HDC dc = CreateEnhMetaFile(nullptr, nullptr);
    Rectangle(dc, 0, 0, 96, 48);
    OpenClipboard(nullptr);
    EmptyClipboard();
    SetClipboardData(CF_ENHMETAFILE, CloseEnhMetaFile(dc));
    CloseClipboard();
    const std::string metafile = onDesktop("image/x-emf");
    EXPECT_FALSE(metafile.empty());
    EXPECT_EQ(metafile, onDesktop(officeMetafile));
    for (const std::string& type : {std::string("image/x-emf"), officeMetafile}) {
        desktop.setClipboard(std::make_shared<OtherProgram>(std::map<std::string, std::string>{{type, metafile}}));
        ASSERT_TRUE(OpenClipboard(nullptr));
        EXPECT_EQ(metafile, asText(GetEnhMetaFileBits(static_cast<HENHMETAFILE>(GetClipboardData(CF_ENHMETAFILE)))));
        CloseClipboard();
    }
}

TEST_F(ClipboardTest, othersGetOldMetafilesAsEnhancedOnesOfTheirSize) {
    const HDC dc = CreateMetaFile();
    SetMapMode(dc, MM_ANISOTROPIC);
    SetWindowExtEx(dc, 32000, 16000);
    FillSolidRect(dc, {16000, 0, 32000, 16000}, RGB(255, 0, 0));
    // The extents are in hundredths of a millimetre: 50.8 by 25.4 mm, or 2 by 1 inches. The
    // drawing has its own 32000 by 16000 units, and its right half is red.
    const METAFILEPICT picture{.xExt = 5080, .yExt = 2540, .hMF = CloseMetaFile(dc)};
    OpenClipboard(nullptr);
    EmptyClipboard();
    SetClipboardData(CF_METAFILEPICT, block({reinterpret_cast<const char*>(&picture), sizeof picture}));
    CloseClipboard();
    const std::string bits = onDesktop(officeMetafile);
    EXPECT_EQ(bits, onDesktop("image/x-emf"));
    const HENHMETAFILE metafile = SetEnhMetaFileBits(asBytes(bits));
    ASSERT_TRUE(metafile);
    RECT frame;
    GetEnhMetaFileFrame(metafile, &frame, nullptr);
    EXPECT_EQ(frame, (RECT{0, 0, 5080, 2540}));
    ByteReader header(asBytes(bits)), viewport(asBytes(bits));
    // The header has the height of the reference device in pixels at byte 76 and in millimetres at
    // byte 84.
    header.skip(76);
    // Finds the record that sets the extent of the viewport, by its type 11 and its size of 16
    // bytes; the height is at byte 12 of it.
    viewport.skip(bits.find(std::string_view("\x0B\0\0\0\x10\0\0\0", 8)) + 12);
    const int pixelsHigh = header.i32();
    header.skip(4);
    // The height of the viewport, in hundredths of a millimetre, must not exceed the frame. On a
    // device with 1000 pixels for 250 mm, 101 pixels give 2525 and pass, while 102 give 2550 and
    // fail.
    EXPECT_LE(100.0 * viewport.i32() * header.i32() / pixelsHigh, 2540) << "other programs would cut the lower border";
    const HDC screen = CreateCompatibleDC(nullptr);
    const HBITMAP bitmap = bitmapFromPixels(createPixels({20, 10, 32}));
    SelectObject(screen, bitmap);
    PlayEnhMetaFile(screen, metafile, {0, 0, 20, 10});
    // Red starts at 16000 of 32000 units, which is column 10 of 20, so columns 9 and 10 check the
    // edge. Row 9 is the last one and must be covered too.
    for (int x : {0, 9, 10, 19})
        EXPECT_EQ(GetPixel(screen, x, 9), x < 10 ? 0 : RGB(255, 0, 0)) << x;
    DeleteDC(screen);
    DeleteObject(bitmap);
    DeleteEnhMetaFile(metafile);
}

TEST_F(ClipboardTest, othersGetTheFilesBehindLinksOfTheSuite) {
    const TestFolder folder;
    const std::string photo = folder.path + "/photo.jpg", link = photo + ".lnk";
    // The photo itself is never created, so the link must be resolved without finding its target.
    ASSERT_TRUE(createShellLink(link, {.target = photo})); // the photo may be on a disk that doesn't answer
    OpenClipboard(nullptr);
    EmptyClipboard();
    SetClipboardData(CF_HDROP, CreateDropFiles({&link, 1}));
    CloseClipboard();
    EXPECT_EQ("copy\nfile://" + photo, onDesktop("x-special/gnome-copied-files"));
    EXPECT_EQ("file://" + photo + "\r\n", onDesktop("text/uri-list"));

    // The clipboard isn't emptied this time, so the effect is added to the files that were set
    // before. The value 2 asks for moving.
    OpenClipboard(nullptr);
    SetClipboardData(RegisterClipboardFormat("Preferred DropEffect"), block(std::string_view("\2\0\0\0", 4)));
    CloseClipboard();
    EXPECT_EQ("copy\nfile://" + photo, onDesktop("x-special/gnome-copied-files")) << "cut links don't move photos";
    // Under its own name the effect would still tell another process of the suite to move the
    // files.
    EXPECT_THAT(host().clipboard()->formats(),
                testing::Not(testing::Contains("application/x-photo-suite.Preferred%20DropEffect")));
}

TEST_F(ClipboardTest, carriesFilesWithTheWishToMoveThem) {
    const UINT effectFormat = RegisterClipboardFormat("Preferred DropEffect"),
               own = RegisterClipboardFormat("My format_1");
    const std::string files[] = {"/tmp/a b", "/tmp/ä%"};
    OpenClipboard(nullptr);
    EmptyClipboard();
    SetClipboardData(CF_HDROP, CreateDropFiles(files));
    SetClipboardData(effectFormat, block(std::string_view("\2\0\0\0", 4)));
    SetClipboardData(own, block("private"));
    CloseClipboard();
    EXPECT_EQ("file:///tmp/a%20b\r\nfile:///tmp/%C3%A4%25\r\n", onDesktop("text/uri-list"));
    for (const char* type : {"x-special/gnome-copied-files", "x-special/mate-copied-files"})
        EXPECT_EQ("cut\nfile:///tmp/a%20b\nfile:///tmp/%C3%A4%25", onDesktop(type));
    EXPECT_EQ("1", onDesktop("application/x-kde-cutselection"));

    // The data as another process of the suite gets them.
    std::map<std::string, std::string> all;
    // The bytes are fetched before setClipboard() replaces the data. The new source has nothing
    // but bytes, so everything read below must be rebuilt from them.
    for (const std::string& type : host().clipboard()->formats())
        all[type] = onDesktop(type);
    desktop.setClipboard(std::make_shared<OtherProgram>(all));
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_THAT(GetDropFiles(static_cast<HGLOBAL>(GetClipboardData(CF_HDROP))), testing::ElementsAreArray(files));
    EXPECT_EQ(std::string("\2\0\0\0", 4), textIn(GetClipboardData(effectFormat)));
    EXPECT_EQ("private", textIn(GetClipboardData(own)));
    CloseClipboard();

    // Data of a file manager that offers only the standard list.
    desktop.setClipboard(std::make_shared<OtherProgram>(std::map<std::string, std::string>{
        {"text/uri-list", "# comment\r\nfile://localhost/tmp/x\r\nhttp://there/y\r\nfile://elsewhere/z\r\n"}}));
    ASSERT_TRUE(OpenClipboard(nullptr));
    // The comment, the web address and the file of another host are skipped; localhost counts as
    // this computer.
    EXPECT_THAT(GetDropFiles(static_cast<HGLOBAL>(GetClipboardData(CF_HDROP))), testing::ElementsAre("/tmp/x"));
    CloseClipboard();

    // Files that were cut on a phone. Only the desktop knows their addresses; without one, this spelling stands for
    // them.
    desktop.setClipboard(std::make_shared<OtherProgram>(std::map<std::string, std::string>{
        {"text/uri-list", "FILE:///run/phone/a.jpg\r\nfile:///tmp/x\r\nunknown://phone/b.jpg\r\n"},
        {"x-special/mate-copied-files", "cut\nFILE:///run/phone/a.jpg"}}));
    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_THAT(GetDropFiles(static_cast<HGLOBAL>(GetClipboardData(CF_HDROP))),
                testing::ElementsAre("/run/phone/a.jpg", "/tmp/x"));
    // The wish to move comes from the second list, although that names only one of the two files.
    EXPECT_EQ(std::string("\2\0\0\0", 4), textIn(GetClipboardData(effectFormat)));
    CloseClipboard();
}

// As by a drawing: its file, which only the suite can show, and a picture of it.
TEST_F(ClipboardTest, othersPasteThePictureAndNotTheFileThatTheyCouldDrop) {
    const auto data = Holder<StoredData>::take(new StoredData);
    for (const char* name : {"FileGroupDescriptor", "FileContents"}) {
        FORMATETC format = formatFor(RegisterClipboardFormat(name));
        STGMEDIUM medium{.tymed = TYMED_HGLOBAL, .hGlobal = block("file")};
        ASSERT_EQ(data->SetData(&format, &medium, true), S_OK);
    }
    const auto isFile = testing::Contains("text/uri-list");
    ASSERT_EQ(OleSetClipboard(data.get()), S_OK);
    EXPECT_THAT(host().clipboard()->formats(), testing::Not(isFile));
    // The same data are offered as a file when they are dragged; only the second argument differs.
    EXPECT_THAT(offeredTypes(*data, OfferedBy::drag), isFile);
}

struct Document : StoredData { // records when it is destroyed
    bool& alive;
    explicit Document(bool& alive)
        : alive(alive) {
        alive = true;
    }
    ~Document() override { alive = false; }
};

TEST_F(ClipboardTest, keepsAnObjectUntilItIsFlushedOrReplaced) {
    const UINT format = RegisterClipboardFormat("Drawing");
    bool alive = false;
    for (bool flush : {true, false}) {
        auto document = Holder<IDataObject>::take(new Document(alive));
        const FORMATETC description = formatFor(format);
        STGMEDIUM medium;
        medium.tymed = TYMED_HGLOBAL;
        medium.hGlobal = block("lines");
        document->SetData(&description, &medium, true);
        EXPECT_EQ(S_OK, OleSetClipboard(document.get()));
        Holder<IDataObject> got;
        EXPECT_EQ(S_OK, OleGetClipboard(got.out()));
        EXPECT_EQ(document.get(), got.get());
        got.reset();
        // Now only the clipboard holds a reference, so the flag shows when it lets go.
        document.reset();
        EXPECT_TRUE(alive);
        if (flush)
            OleFlushClipboard();
        else
            desktop.setClipboard(std::make_shared<OtherProgram>(std::map<std::string, std::string>{}));
        // An object replaced by another program is released by a posted call, so messages must run
        // first.
        desktop.pump();
        EXPECT_FALSE(alive);
        // A flushed format stays available from the copy, while after a change by another program
        // it is gone. So flush is also the expected answer.
        EXPECT_EQ(flush, IsClipboardFormatAvailable(format));
    }
}

// One counter and one successor for each viewer; the number in the template tells a window
// procedure which ones are its own.
int notices[2];
HWND nextViewer[2];
template <int number>
LRESULT viewer(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_DRAWCLIPBOARD) {
        ++notices[number];
        // The clipboard tells only the first window, so without this the next ones would miss the
        // change.
        if (nextViewer[number]) SendMessage(nextViewer[number], message, wParam, lParam);
        return 0;
    }
    if (message == WM_CHANGECBCHAIN) {
        if (HWND(wParam) == nextViewer[number]) nextViewer[number] = HWND(lParam);
        return 0;
    }
    return DefWindowProc(window, message, wParam, lParam);
}

TEST_F(ClipboardTest, tellsEachViewerOnceForEachChange) {
    HWND windows[2];
    const WNDPROC procedures[] = {viewer<0>, viewer<1>};
    for (int i : {0, 1}) {
        WNDCLASS description;
        description.lpfnWndProc = procedures[i];
        description.lpszClassName = "viewer" + std::to_string(i);
        RegisterClass(description);
        windows[i] = CreateWindowEx(0, description.lpszClassName, "", WS_POPUP, 0, 0, 10, 10, nullptr, 0, nullptr);
        // The later window goes to the front: windows[1] is first, and windows[0] is its next.
        nextViewer[i] = SetClipboardViewer(windows[i]);
    }
    // Delivers the message that each viewer gets when it joins, so that it isn't counted below.
    desktop.pump();
    notices[0] = notices[1] = 0;
    OpenClipboard(windows[0]);
    EXPECT_FALSE(OpenClipboard(windows[1]));
    EmptyClipboard();
    SetClipboardData(CF_TEXT, block("a"));
    SetClipboardData(RegisterClipboardFormat("b"), block("b"));
    // Two formats were set, but only closing publishes them, so this is one change.
    CloseClipboard();
    desktop.pump();
    EXPECT_EQ(1, notices[0]);
    EXPECT_EQ(1, notices[1]);

    // windows[0] isn't first, so windows[1] gets WM_CHANGECBCHAIN, takes over the successor and
    // answers 0.
    EXPECT_TRUE(ChangeClipboardChain(windows[0], nextViewer[0]));
    desktop.setClipboard(nullptr);
    desktop.pump();
    EXPECT_EQ(1, notices[0]);
    EXPECT_EQ(2, notices[1]);
    // Takes the last window out before it is destroyed, since the chain outlives the test.
    ChangeClipboardChain(windows[1], nextViewer[1]);
    for (HWND window : windows)
        DestroyWindow(window);
}

} // namespace
