/*
 * Compares the Photo CD reader with ImageMagick and operates its dialog. ImageMagick writes the
 * sizes up to the base; DifferenceWriter appends the larger ones in the layout that the reader's
 * Differences class expects, so the two have to change together. Pictures are compared by
 * likeness, not byte for byte. The dialog is answered by a function that is queued before it
 * opens.
 */
#include "imaging/codecs/pcd_dialog.h"
#include "imaging/codecs/pcd_picture.h"
#include "imaging/codecs/test_foreign.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "platform/desktop/memory_host.h"
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/list_box.h"
#include "platform/windows/dialogs/dialog.h"

namespace {
// Writes the larger sizes of a picture: the differences that each row adds to the smaller ones.
class DifferenceWriter {
public:
    explicit DifferenceWriter(std::vector<uint8_t>& file)
        : file(file) {}

    enum Lines { brightness, colorsToo };
    void write(int width, int height, int tables, Lines lines) {
        for (int table = 0; table < tables; ++table) {
            // Counts and lengths are stored less one, so 255 means 256 codes. The code of a value
            // is the value itself in 9 bits, at the top of 16: 3 becomes 3 << 7 = 0x0180.
            put(255, 8);
            for (uint32_t value = 0; value < 256; ++value) {
                put(codeBits - 1, 8);
                put(value << (16 - codeBits), 16);
                put(value, 8);
            }
        }
        // Zeros between the tables and the first row, which the reader has to skip until it finds
        // a mark.
        for (int i = 0; i < 8; ++i)
            put(0, 8);
        for (int y = 0; y < height; ++y) {
            writeLine(0, y, width);
            // Colour planes have half the height, so they get a line for every second row.
            if (lines == colorsToo && y % 2 == 0) {
                writeLine(2, y, width / 2);
                writeLine(3, y, width / 2);
            }
        }
        // A row number equal to the height ends the differences. The zeros after it push out the
        // last bits, since put writes whole bytes.
        beginLine(0, height);
        put(0, 16);
        // Fills the last sector and adds the 12 sectors that the reader skips between two sizes.
        file.resize((file.size() + 2047) / 2048 * 2048 + 12 * 2048);
        bits = count = 0;
    }

private:
    static constexpr uint32_t codeBits = 9; // the first bit is always 0, so codes can't be mistaken for a mark

    void beginLine(uint32_t plane, int y) {
        put(0xFFFFFE, 24);
        // 2 bits for the plane, 13 for the row and an unused one: plane 2 and row 6 give 0x800C.
        put(plane << 14 | uint32_t(y) << 1, 16);
    }
    void writeLine(uint32_t plane, int y, int width) {
        beginLine(plane, y);
        // Differences from -15 to 15. The cast makes a byte of them, -15 becomes 241, which
        // selects the code whose value is read as -15 again.
        for (int x = 0; x < width; ++x)
            put(uint8_t((x * 7 + y * 3) % 31 - 15), codeBits);
    }
    // The value mustn't have more than length bits, or it would change those before it. Up to 7
    // bits wait for the next call.
    void put(uint32_t value, uint32_t length) {
        bits = bits << length | value;
        for (count += length; count >= 8; count -= 8)
            file.push_back(uint8_t(bits >> (count - 8)));
    }
    std::vector<uint8_t>& file;
    uint64_t bits = 0;
    uint32_t count = 0;
};

std::vector<uint8_t> withAllSizes(std::vector<uint8_t> file, DifferenceWriter::Lines lines) {
    // The differences have to begin at sector 388, whatever length ImageMagick's file has. The
    // byte at 0xE02 then announces two larger sizes and no turn.
    file.resize(388 * 2048);
    file[0xE02] = 2 << 2;
    DifferenceWriter differences(file);
    differences.write(1536, 1024, 1, DifferenceWriter::brightness);
    differences.write(3072, 2048, 3, lines);
    return file;
}

// ImageMagick maps the brightest possible highlight to white, which makes real photographs too dark.
Pixels bright(const ForeignPictures& pictures, const std::string& picture) {
    pictures.run("convert '#/" + picture + "' #/dark.ppm && convert #/dark.ppm -evaluate multiply 1.3584 #/one.ppm");
    return pictures.shown("one.ppm");
}

TEST(PhotoCd, ReadsEverySize) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png -resize 768x512! #/in.pcd");
    const auto all = withAllSizes(pictures.bytes("in.pcd"), DifferenceWriter::brightness);
    ASSERT_TRUE(File::open(pictures.path("all.pcd"), FileMode::create)->write(all.data(), all.size()));
    const Transfer transfer(Transfer::load);
    for (int resolution = PcdFile::smallest; resolution <= PcdFile::largest; ++resolution) {
        MemoryStream stream(all);
        const PcdFile file(stream);
        ASSERT_EQ(file.highest, PcdFile::largest);
        const Pixels read = readPcdPicture(stream, file, resolution, transfer);
        EXPECT_EQ(read->width, 96 << resolution);
        EXPECT_GT(psnr(*read, *bright(pictures, "all.pcd[" + std::to_string(resolution) + "]")), 40) << resolution;
    }

    // ImageMagick can't read differences in colour channels.
    const auto colorful = withAllSizes(pictures.bytes("in.pcd"), DifferenceWriter::colorsToo);
    // 450 sectors end within the differences of size 4, which begin at 388 and take about 867:
    // some 70 of its 1024 rows are corrected, the others are just doubled.
    MemoryStream plain(all), colored(colorful), cut({all.data(), 450 * 2048});
    const PcdFile file(plain);
    const Pixels largest = readPcdPicture(plain, file, 5, transfer);
    const double likeness = psnr(*readPcdPicture(colored, file, 5, transfer), *largest);
    // Limits on both sides: the differences in the colours must have an effect, but a moderate
    // one.
    EXPECT_GT(likeness, 25);
    EXPECT_LT(likeness, 35);
    plain.seek(0);
    EXPECT_GT(psnr(*readPcdPicture(cut, file, 4, transfer), *readPcdPicture(plain, file, 4, transfer)), 25)
        << "a file that ends early lacks some sharpness";
}

TEST(PhotoCd, OpensInTheBaseSizeAndTurned) {
    const ForeignPictures pictures;
    pictures.run("convert #/in.png -resize 768x512! #/in.pcd");
    auto file = pictures.bytes("in.pcd");
    for (uint8_t quarters : {0, 1, 3}) {
        // Bits 2 and 3 stay 0, so the base size is the highest in these files.
        file[0xE02] = quarters;
        ASSERT_TRUE(File::open(pictures.path("turned.pcd"), FileMode::create)->write(file.data(), file.size()));
        const OwnedImage image(KBLLoadImage(nullptr, pictures.path("turned.pcd").c_str(), nullptr));
        ASSERT_TRUE(image);
        EXPECT_GT(psnr(ReadLock(image.get()).pixels(), *bright(pictures, "turned.pcd[3]")), 40) << int(quarters);
        tagKblFileInfo info{};
        EXPECT_EQ(KBLGetInfoFile(pictures.path("turned.pcd").c_str(), &info), 1);
        // An odd number of quarter turns swaps width and height.
        EXPECT_EQ(info.width, quarters ? 512 : 768);
    }
}

PcdChoice chosen(const std::function<void(HWND)>& answer) {
    memoryHost();
    const HWND owner = CreateWindowEx(0, "Static", "", WS_VISIBLE, 0, 0, 400, 300, nullptr, 0, nullptr);
    // Bits 1 to 5, as resolutions() returns for a file with all sizes: 64 - 2 = 0x3E.
    PcdChoice choice{.resolutions = 0x3E};
    // Has to be queued before ChoosePcdResolution, whose result is returned right after the call.
    memoryHost().later([&] { answer(GetActiveWindow()); });
    ChoosePcdResolution(owner, choice);
    DestroyWindow(owner);
    return choice;
}

TEST(PhotoCd, AsksForASize) {
    const PcdChoice grey = chosen([](HWND dialog) {
        EXPECT_FALSE(IsWindowEnabled(GetDlgItem(dialog, 1009)));
        const auto click = [&](int id) { SendDlgItemMessage(dialog, id, BM_CLICK); };
        click(1002);
        EXPECT_TRUE(IsWindowEnabled(GetDlgItem(dialog, 1009)));
        // The fifth entry stands for size 5, whose bit is the 0x20 expected below.
        SendDlgItemMessage(dialog, 1009, LB_SETCURSEL, 4);
        click(1003);
        // 3072 x 2048 pixels of 3 bytes.
        EXPECT_EQ(GetDlgItemText(dialog, 1011), "18 874 368 bytes in memory");
        click(1007);
        // Keeps a picture of the dialog if the environment names a folder for it.
        if (const char* folder = std::getenv("PICTURES"))
            memoryHost().savePicture(dialog, folder + std::string("/pcd.png"));
        click(IDOK);
    });
    EXPECT_EQ(grey.resolutions, 0x20);
    EXPECT_EQ(grey.depth, 9);
    const PcdChoice cancelled = chosen([](HWND) { memoryHost().press(VK_ESCAPE); });
    // The bit of the base size, 1 << 3.
    EXPECT_EQ(cancelled.resolutions, 8);
    EXPECT_EQ(cancelled.depth, 24);
}
} // namespace
