/*
 * Tests the streams through the functions that create them and compares exact result codes, as
 * these tell a short read, a refused call and a used-up stream apart. Memory streams are followed
 * until their block is handed out or freed. The file test runs one file through an abandoned
 * write, a committed one and a read, so its steps depend on their order.
 */
#include "drawing/services/streams.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

#include "platform/base/file.h"
#include "platform/base/memory_block.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

namespace {
using Stream = Holder<IVnxStream>;

TEST(MemoryStreams, GrowAndHandTheirBlockOut) {
    Stream stream;
    uintptr_t cookie = 0;
    ASSERT_EQ(KmfOpenStreamOnHGlobal(stream.out(), nullptr, &cookie), S_OK);
    EXPECT_EQ(stream->Command(IVnxStream::isAtEnd), S_OK);
    // More than the first 32768 bytes of a new block, so the first write already makes it grow.
    std::vector<uint8_t> data(40000);
    std::iota(data.begin(), data.end(), uint8_t(1));
    uint32_t count = 0;
    for (int i = 0; i < 3; ++i)
        ASSERT_EQ(stream->Write(data.data(), uint32_t(data.size()), &count), S_OK);

    int64_t position = -1;
    EXPECT_EQ(stream->Seek(5, IVnxStream::fromEnd, nullptr), E_FAIL);
    EXPECT_EQ(stream->Seek(0, 3, nullptr), E_INVALIDARG);
    // The position is 120000 here, so the sum would overflow.
    EXPECT_EQ(stream->Seek(INT64_MAX, IVnxStream::fromHere, nullptr), E_FAIL);
    EXPECT_EQ(stream->Tell(&position), S_OK);
    // Also shows that the three refused seeks moved nothing.
    EXPECT_EQ(position, 120000);
    EXPECT_EQ(stream->Command(IVnxStream::savePosition), S_OK);
    EXPECT_EQ(stream->Seek(-40000, IVnxStream::fromEnd, &position), S_OK);
    std::vector<uint8_t> read(data.size());
    // One byte too many. The next read gets all 40000 bytes only if this one left the position
    // alone.
    EXPECT_EQ(stream->Read(read.data(), uint32_t(read.size() + 1), &count), E_FAIL);
    EXPECT_EQ(stream->Read(read.data(), uint32_t(read.size()), &count), S_OK);
    EXPECT_EQ(read, data);
    // Moves away from the saved position, so that restoring it has a visible effect.
    stream->Seek(0, IVnxStream::fromStart, nullptr);
    EXPECT_EQ(stream->Command(IVnxStream::restorePosition), S_OK);
    EXPECT_EQ(stream->Command(IVnxStream::isAtEnd), S_OK);
    EXPECT_EQ(stream->Command(IVnxStream::restorePosition), E_FAIL);
    EXPECT_EQ(stream->Command(2), S_FALSE);

    HGLOBAL block = nullptr;
    ASSERT_EQ(KmfGetHGlobalInStream(cookie, &block), S_OK);
    // The capacity had grown to 163840; the block is cut to the data when it is handed out.
    EXPECT_EQ(GlobalSize(block), 120000u);
    EXPECT_EQ(KmfGetHGlobalInStream(cookie, &block), E_INVALIDARG); // the block was already returned
    // The stream still has its store, but no block to write to.
    EXPECT_FALSE(SUCCEEDED(stream->Write("x", 1, nullptr)));
}

TEST(MemoryStreams, TakeABlockOver) {
    const HGLOBAL block = GlobalAlloc(GHND, 100);
    Stream stream;
    uintptr_t cookie = 0;
    ASSERT_EQ(KmfOpenStreamOnHGlobal(stream.out(), block, &cookie), S_OK);
    // Drops the reference held for the cookie, so that reset() below releases the last one.
    EXPECT_EQ(KmfGetHGlobalInStream(cookie, nullptr), S_OK);
    char bytes[100];
    EXPECT_EQ(stream->Read(bytes, 100, nullptr), S_OK);
    // The read ended at byte 100, so this has to enlarge the block that was taken over.
    EXPECT_EQ(stream->Write("more", 4, nullptr), S_OK);
    stream.reset();
    EXPECT_EQ(GlobalSize(block), 0u);
}

TEST(FileStreams, ReplaceAFileOnlyWhenAllIsWritten) {
    const TestFolder folder;
    const std::string file = folder.path + "/drawing";
    ASSERT_TRUE(replaceFile(file, "old"));
    Stream stream;
    ASSERT_EQ(KmfCreateFileStream(file.c_str(), stream.out()), S_OK);
    EXPECT_EQ(stream->Write("new text", 8, nullptr), S_OK);
    // Released without a commit, so the old text must survive.
    stream.reset();
    EXPECT_EQ(*readTextFile(file), "old");

    ASSERT_EQ(KmfCreateFileStream(file.c_str(), stream.out()), S_OK);
    EXPECT_EQ(stream->Write("new text", 8, nullptr), S_OK);
    EXPECT_EQ(stream->Seek(0, IVnxStream::fromStart, nullptr), S_OK);
    EXPECT_EQ(stream->Write("NEW", 3, nullptr), S_OK);
    EXPECT_EQ(KmfCommitFileStream(stream.get()), S_OK);
    EXPECT_EQ(*readTextFile(file), "NEW text");
    EXPECT_EQ(stream->Write("x", 1, nullptr), E_UNEXPECTED);

    ASSERT_EQ(OpenFileStreamForRead(file.c_str(), stream.out()), S_OK);
    char text[20] = {};
    uint32_t count = 0;
    EXPECT_EQ(stream->Command(IVnxStream::isAtEnd), S_FALSE);
    EXPECT_EQ(stream->Read(text, sizeof text, &count), S_FALSE);
    EXPECT_EQ(count, 8u);
    EXPECT_EQ(stream->Command(IVnxStream::isAtEnd), S_OK);
    EXPECT_EQ(stream->Write("x", 1, nullptr), E_FAIL);
    // A file opened for reading has no replacement to commit.
    EXPECT_EQ(KmfCommitFileStream(stream.get()), E_FAIL);
    EXPECT_EQ(OpenFileStreamForRead((file + "2").c_str(), stream.out()), E_FAIL);
    EXPECT_EQ(KmfCreateFileStream("/no/such/folder/file", stream.out()), E_FAIL);
    EXPECT_EQ(stream.get(), nullptr);
}
} // namespace
