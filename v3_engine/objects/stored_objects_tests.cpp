// Reads drawings that another program has written (tools/old_drawings). They must be saved unchanged.
#include <cstring>

#include <gtest/gtest.h>

#include "imaging/effects/picture_tools.h"
#include "v3_engine/document/document.h"
#include "v3_engine/document/streams.h"

namespace {
// Files created with this mode are deleted on release, so the tests leave none behind.
constexpr uint32_t createMode = STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_DELETEONRELEASE;

// The data of a packed outermost record: pieces, each preceded by its length, until a length of 0.
std::string recordOf(IStorage& file) {
    std::vector<uint8_t> packed;
    EXPECT_EQ(readStream(file, "Vionex_doc.kmf", packed), S_OK);
    std::string record;
    uint32_t length = 0;
    // The first length is at byte 16. If it is 100, the piece takes bytes 20 to 119 and the next
    // length is at 120.
    for (size_t at = 16; at + sizeof length <= packed.size(); at += length) {
        std::memcpy(&length, packed.data() + at, sizeof length);
        at += sizeof length;
        // A length that exceeds the remaining bytes ends the reading too. The subtraction can't
        // wrap, because the loop condition has left room for the length itself.
        if (length == 0 || length > packed.size() - at) break;
        std::string piece(32768, '\0');
        // Passed in as the room in the buffer and returned as the unpacked size, so only that part
        // is appended.
        unsigned long size = piece.size();
        EXPECT_EQ(KBLdecompress(piece.data(), &size, packed.data() + at, length), 0);
        record.append(piece, 0, size);
    }
    return record;
}

// The path is relative, so the tests must run in the directory that contains v3_engine.
Holder<IStorage> openFixture(const std::string& name) {
    Holder<IStorage> file;
    EXPECT_EQ(StgOpenStorage("v3_engine/fixtures/" + name + ".kmf", STGM_READ | STGM_SHARE_DENY_WRITE, file.out()),
              S_OK);
    return file;
}

// The record of the document; "" if it couldn't be saved.
std::string saved(CV3Document& document) {
    Holder<IStorage> copy;
    EXPECT_EQ(StgCreateDocfile("", createMode, copy.out()), S_OK);
    return SUCCEEDED(document.Save(copy.get(), false)) ? recordOf(*copy) : std::string();
}

TEST(StoredObjects, areWrittenAsTheyWereRead) {
    for (const char* name : {"shapes", "groups", "looks", "embedded"}) {
        SCOPED_TRACE(name);
        const auto document = Holder<CV3Document>::take(new CV3Document);
        const Holder<IStorage> file = openFixture(name);
        ASSERT_EQ(document->Load(file.get()), S_OK);
        // The unpacked records are compared, so a different packing of the same data wouldn't
        // count as a change.
        const std::string before = recordOf(*file), after = saved(*document);
        // Two empty records would be equal as well, so a failed reading must not pass.
        EXPECT_GT(before.size(), 1000);
        EXPECT_TRUE(before == after);
    }
}

// Saving must not change the objects, since views paint them on their threads meanwhile.
TEST(StoredObjects, stayAsTheyAreWhileTheyAreWritten) {
    for (const char* name : {"shapes", "groups", "looks", "texts", "table"}) {
        SCOPED_TRACE(name);
        const auto document = Holder<CV3Document>::take(new CV3Document);
        ASSERT_EQ(document->Load(openFixture(name).get()), S_OK);
        const CV3DocData& data = *document->GetData();
        // Collects the addresses of style values and path points. If saving replaced a style's
        // value or rebuilt a path elsewhere, they would differ, even with equal contents.
        const auto heldByPainters = [&] {
            std::vector<const void*> held;
            for (const auto& style : data.GetTextStyles()->GetList())
                held.push_back((*style)->value.get());
            for (const auto& page : data.pages)
                for (const auto& layer : (*page)->layers)
                    for (const auto& object : (*layer)->objects)
                        held.push_back((*object)->GetPath().data());
            return held;
        };
        const std::string whole = saved(*document);
        const auto before = heldByPainters();
        ASSERT_FALSE(whole.empty());
        int most = 0;
        // `most` grows with the calls seen so far. If saving asks three times, patience 0, 1 and 2
        // cancel at the first, second and third question, and patience 3 lets it finish and ends
        // the loop.
        for (int patience = 0; patience <= most; ++patience) { // also if the user cancels after any number of objects
            int asked = 0;
            document->context.progress = [&](double) { return asked++ < patience; };
            const bool isCancelled = saved(*document).empty();
            EXPECT_EQ(isCancelled, asked > patience);
            most = std::max(most, asked);
        }
        // The callback refers to variables of the loop that are gone by now, so it must be removed
        // before the next save.
        document->context.progress = {};
        EXPECT_GT(most, 0);
        EXPECT_TRUE(heldByPainters() == before);
        // Cancelled attempts must not leave traces in later records either.
        EXPECT_TRUE(saved(*document) == whole);
    }
}
} // namespace
