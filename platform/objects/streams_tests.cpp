/*
 * Passes one text through streams in memory and in a file: it is written by a stream and its
 * clone, read back, copied to a file and read from there. A clone shares the block but has a
 * position of its own, and the expected counts depend on this.
 */
#include "platform/objects/streams.h"

#include <gtest/gtest.h>

#include "platform/base/memory_block.h"
#include "platform/base/test_folder.h"

TEST(Streams, growTheirBlockExactlyAndShareItWithClones) {
    Holder<IStream> stream, clone;
    ASSERT_EQ(S_OK, CreateStreamOnHGlobal(nullptr, true, stream.out()));
    EXPECT_EQ(S_OK, stream->Write("hello", 5, nullptr));
    ASSERT_EQ(S_OK, stream->Clone(clone.out()));
    EXPECT_EQ(S_OK, clone->Write(" you", 4, nullptr));
    HGLOBAL block = nullptr;
    ASSERT_EQ(S_OK, GetHGlobalFromStream(stream.get(), &block));
    EXPECT_EQ(9u, GlobalSize(block));

    char text[16] = {};
    uint32_t read = 0;
    // The clone's write didn't move this stream, which still stands at 5 and reads bytes 5 to 8.
    EXPECT_EQ(S_OK, stream->Read(text, sizeof text, &read)); // fewer bytes at the end aren't a failure
    EXPECT_EQ(4u, read);
    EXPECT_STREQ(" you", text);

    // CopyTo starts at the current position, which is the end by now.
    EXPECT_EQ(S_OK, stream->Seek(0, STREAM_SEEK_SET, nullptr));
    TestFolder folder;
    Holder<IStream> file;
    EXPECT_EQ(STG_E_FILENOTFOUND, CreateStreamOnFile(folder.path + "/a", STGM_READWRITE, file.out()));
    ASSERT_EQ(S_OK, CreateStreamOnFile(folder.path + "/a", STGM_CREATE | STGM_READWRITE, file.out()));
    uint64_t had = 0, put = 0;
    EXPECT_EQ(S_OK, stream->CopyTo(file.get(), UINT64_MAX, &had, &put));
    EXPECT_EQ(9u, put);
    ASSERT_EQ(S_OK, CreateStreamOnFile(folder.path + "/a", STGM_READ, file.out()));
    EXPECT_EQ(STG_E_ACCESSDENIED, file->Write("x", 1, nullptr));
    EXPECT_EQ(S_OK, file->Read(text, sizeof text, &read));
    EXPECT_EQ("hello you", std::string(text, read));

    // The block goes with the last stream that shares it, so both are released before the lock
    // must fail.
    stream.reset();
    clone.reset();
    EXPECT_EQ(nullptr, GlobalLock(block));
}
