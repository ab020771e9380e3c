/*
 * Runs one sequence of writes, seeks and reads over a memory stream, a file and a set of
 * callbacks, so that all three must behave alike. The sequence ends with settle() at position 10,
 * which the callback case then looks for in the caller's own position. A second test opens a file
 * at an offset and expects that place to count as position 0.
 */
#include "imaging/core/byte_stream.h"

#include <cstring>
#include <numeric>

#include <gtest/gtest.h>

#include "platform/base/test_folder.h"

namespace {
// A callback stream over a block, with other data before the picture.
struct CallerStream {
    std::vector<uint8_t> bytes = std::vector<uint8_t>(5, 'x');
    int64_t at = 5;
    // The record holds this object's address, so a copy of the struct would still work on the
    // original's bytes.
    tagSTREAMCB record{read, write, seek, tell, this};

    static CallerStream& self(tagSTREAMCB* stream) { return *static_cast<CallerStream*>(stream->handle); }
    static int read(tagSTREAMCB* stream, void* buffer, int count) {
        CallerStream& me = self(stream);
        count = int(std::min<int64_t>(count, int64_t(me.bytes.size()) - me.at));
        std::memcpy(buffer, me.bytes.data() + me.at, size_t(count));
        me.at += count;
        return count;
    }
    static int write(tagSTREAMCB* stream, const void* buffer, int count) {
        CallerStream& me = self(stream);
        // Grows for writes past the end but never shrinks, so overwriting a byte in the middle
        // keeps what follows.
        me.bytes.resize(std::max(me.bytes.size(), size_t(me.at + count)));
        std::memcpy(me.bytes.data() + me.at, buffer, size_t(count));
        me.at += count;
        return count;
    }
    static int seek(tagSTREAMCB* stream, int64_t offset, int origin) {
        CallerStream& me = self(stream);
        me.at = offset + (origin == SEEK_END ? int64_t(me.bytes.size()) : origin == SEEK_CUR ? me.at : 0);
        return 0;
    }
    static int64_t tell(tagSTREAMCB* stream) { return self(stream).at; }
};

// Reads small and large pieces forwards and backwards, and compares them with the same bytes in memory.
void exercise(ByteStream& stream) {
    std::vector<uint8_t> expected(200'000);
    // The values wrap after 255, so index 70,000 holds 112 until it is set to 99 below.
    std::iota(expected.begin(), expected.end(), 0);
    // The pieces grow as 1, 4, 13 and so on up to 88,573, and the last is cut to the remaining
    // 67,146. Both tiny writes and ones above the buffer's 64 KiB occur.
    for (size_t at = 0, part = 1; at < expected.size(); at += part, part = part * 3 + 1)
        stream.write(expected.data() + at, std::min(part, expected.size() - at));
    stream.seek(70'000);
    stream.putByte(expected[70'000] = 99);
    EXPECT_EQ(stream.getByte(), expected[70'001]);
    EXPECT_EQ(stream.size(), expected.size());

    std::vector<uint8_t> found(150'000);
    for (size_t start : {0, 69'999, 3, 65'536, 199'990}) {
        stream.seek(start);
        EXPECT_EQ(stream.getByte(), expected[start]);
        // getByte() has already taken one byte, hence the 1: from 199,990 only 9 bytes are left.
        const size_t wanted = std::min(found.size(), expected.size() - start - 1);
        EXPECT_EQ(stream.read(found.data(), found.size()), wanted);
        EXPECT_EQ(std::memcmp(found.data(), expected.data() + start + 1, wanted), 0) << start;
    }
    EXPECT_EQ(stream.getByte(), -1);
    stream.seek(199'000);
    EXPECT_EQ(stream.readBlock(size_t(1) << 40).size(), 1000u);
    stream.seek(10);
    stream.settle();
}

TEST(ByteStreams, ReadWhatWasWritten) {
    MemoryStream memory;
    exercise(memory);
    EXPECT_EQ(memory.take().size(), 200'000u);

    const TestFolder folder;
    Result<File> file = File::open(folder.path + "/a", FileMode::create);
    FileStream onFile(*file);
    exercise(onFile);

    CallerStream caller;
    CallbackStream onCallbacks(&caller.record);
    exercise(onCallbacks);
    // The 5 bytes before the picture plus the 10 at which exercise() settled.
    EXPECT_EQ(caller.at, 15); // the position for the next reader
    EXPECT_EQ(caller.bytes[4], 'x');
}

TEST(ByteStreams, BeginInsideAContainer) {
    const TestFolder folder;
    const std::string path = folder.path + "/a";
    Result<File> file = File::open(path, FileMode::create);
    ASSERT_TRUE(file->write("containerBMP"));
    FileStream stream(path, 9);
    EXPECT_EQ(stream.size(), 3u);
    EXPECT_EQ(stream.getByte(), 'B');
    EXPECT_THROW(FileStream(folder.path + "/missing"), KxlError);
}
} // namespace
