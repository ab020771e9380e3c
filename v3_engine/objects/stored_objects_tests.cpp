// Drawings that another program made (tools/old_drawings): what is read is written back as it was.
#include <cstring>

#include <gtest/gtest.h>

#include "imaging/effects/picture_tools.h"
#include "v3_engine/document/document.h"
#include "v3_engine/document/streams.h"

namespace {
constexpr uint32_t createMode = STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_DELETEONRELEASE;

// Of a packed outermost record: pieces behind their lengths, until a length of 0.
std::string recordOf(IStorage& file) {
    std::vector<uint8_t> packed;
    EXPECT_EQ(readStream(file, "Vionex_doc.kmf", packed), S_OK);
    std::string record;
    uint32_t length = 0;
    for (size_t at = 16; at + sizeof length <= packed.size(); at += length) {
        std::memcpy(&length, packed.data() + at, sizeof length);
        at += sizeof length;
        if (length == 0 || length > packed.size() - at) break;
        std::string piece(32768, '\0');
        unsigned long size = piece.size();
        EXPECT_EQ(KBLdecompress(piece.data(), &size, packed.data() + at, length), 0);
        record.append(piece, 0, size);
    }
    return record;
}

TEST(StoredObjects, areWrittenAsTheyWereRead) {
    for (const char* name : {"shapes", "groups", "looks", "embedded"}) {
        SCOPED_TRACE(name);
        const auto document = Holder<CV3Document>::take(new CV3Document);
        Holder<IStorage> file, copy;
        ASSERT_EQ(StgOpenStorage(std::string("v3_engine/fixtures/") + name + ".kmf", STGM_READ | STGM_SHARE_DENY_WRITE,
                                 file.out()),
                  S_OK);
        ASSERT_EQ(document->Load(file.get()), S_OK);
        ASSERT_EQ(StgCreateDocfile("", createMode, copy.out()), S_OK);
        ASSERT_EQ(document->Save(copy.get(), false), S_OK);
        const std::string before = recordOf(*file), after = recordOf(*copy);
        EXPECT_GT(before.size(), 1000);
        EXPECT_TRUE(before == after);
    }
}
} // namespace
