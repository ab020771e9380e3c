/*
 * Checks the exact words that the archive writes and its reaction to damaged ones, then the list
 * and the pool that hold stored objects. Small classes with codes from 60000 stand for real
 * objects. Most archive cases build bytes with written() or bytesOf() and read them with a second
 * archive, which doesn't own them, so the bytes are kept in a variable.
 */
#include "v3_engine/base/archive.h"

#include <algorithm>
#include <array>
#include <cstring>

#include <gtest/gtest.h>

#include "v3_engine/base/color.h"
#include "v3_engine/base/shared_pool.h"

namespace {
// Its length isn't stored: reading takes all that is left in the record, so nothing can follow the
// bytes there.
struct Note : CV3Persistent { // with any number of bytes
    static constexpr uint16_t typeCode = 60000;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t) override {
        bytes.resize(archive.IsLoading() ? archive.GetLeft() : bytes.size());
        archive.Bytes(bytes.data(), bytes.size());
    }
    std::string bytes;
};
const PersistentClass<Note> notes("note");

using Words = std::vector<uint32_t>;
std::vector<uint8_t> bytesOf(const Words& words) {
    std::vector<uint8_t> bytes(words.size() * 4);
    std::memcpy(bytes.data(), words.data(), bytes.size());
    return bytes;
}

template <typename Write>
std::vector<uint8_t> written(Write write) {
    CV3Archive archive;
    write(archive);
    EXPECT_FALSE(archive.Failed());
    return archive.TakeBytes();
}

// An empty note takes 24 bytes: 16 for the header, 4 each for code and version. The node takes 56:
// header 16, name block 16, note 24. With its own header and the count, the list comes to 76.
// 0x00636261 is "abc" and its final zero in little-endian order.
TEST(Archive, recordsHaveTheirLengthKindAndClass) {
    Note empty;
    EXPECT_EQ(written([&](CV3Archive& to) { to.Record(empty); }), bytesOf({24, 4, 3, 0, Note::typeCode, 0}));
    EXPECT_EQ(written([&](CV3Archive& to) { to.EndMarker(); }), bytesOf({16, 8, 0xFFFFFFFF, 0}));
    CV3List<Note> list;
    list.Append(std::make_shared<Note>()).name = "abc";
    EXPECT_EQ(written([&](CV3Archive& to) { to.List(list); }),
              bytesOf({76, 4, 4, 0, 1, 56, 8, 5, 0, 16, 1, 4, 0x00636261, 24, 4, 3, 0, Note::typeCode, 0}));
}

// Pieces of 32768 bytes are compressed one by one. A body that doesn't get smaller is stored as it is.
TEST(Archive, packsLongBodies) {
    // Code and version add 8 bytes, so the body has exactly 70000 and needs three pieces.
    Note text, noise, read;
    text.bytes.assign(70000 - 8, 'x');
    // A fixed start gives the same noise in each run. The top byte of the state is used, as the
    // low bits of such a generator repeat quickly.
    uint32_t state = 1;
    for (int i = 0; i < 50000; ++i)
        noise.bytes += char((state = state * 1664525 + 1013904223) >> 24);
    for (Note* note : {&text, &noise}) {
        auto file = written([&](CV3Archive& to) {
            to.Record(*note, CV3Archive::Packing::packed);
            to.EndMarker();
        });
        CV3Archive from(file);
        from.Record(read);
        // Succeeds only if the archive has returned from the unpacked bytes to the place behind
        // the packed record.
        from.EndMarker();
        EXPECT_FALSE(from.Failed());
        EXPECT_TRUE(read.bytes == note->bytes);
        // Walks from one length to the next, starting behind the 16 bytes of the header. Noise has
        // the mark for a raw body as its first word, so no piece is counted.
        uint32_t at = 16, pieces = 0, length = 0;
        for (; std::memcpy(&length, &file[at], 4), length != 0 && length != UINT32_MAX; at += 4 + length)
            ++pieces;
        EXPECT_EQ(pieces, note == &text ? 3 : 0);
    }
}

TEST(Archive, keepsItsFirstErrorAndStandsWhereTheRecordBegan) {
    struct Case {
        Words words;
        ArchiveCode code;
    };
    const Case cases[] = {
        {{20, 4, 4, 0, 0}, ArchiveCode::wrongKind},                          // a list
        {{24, 4, 3, 1, 10, 0}, ArchiveCode::notReserved},                    //
        {{24, 4, 3, 0, 25, 0}, ArchiveCode::unknownClass},                   // no class has this code
        {{24, 4, 3, 0, Note::typeCode, 0}, ArchiveCode::unknownClass},       // no colour
        {{24, 4, 3, 0, 10, 0}, ArchiveCode::damaged},                        // a colour without its fields
        {{0, 4, 3, 0, 10, 0}, ArchiveCode::wrongKind},                       // shorter than its header
        {{28, 4, 3, 0, 10, 0}, ArchiveCode::wrongKind},                      // longer than the file
        {{32, 0x40000004, 3, 0, 40000, 0, 0, 0}, ArchiveCode::damaged},      // a piece that is too long
        {{32, 0x40000004, 3, 0, 8, 0x12345678, 0, 0}, ArchiveCode::damaged}, // bytes that don't unpack
        {{1, 2}, ArchiveCode::damaged},                                      // no header
    };
    for (const Case& each : cases) {
        // A valid record comes first, so that the start of the damaged one, 24, differs from the
        // start of the file.
        Words file = {24, 4, 3, 0, Note::typeCode, 0};
        file.insert(file.end(), each.words.begin(), each.words.end());
        const auto bytes = bytesOf(file);
        CV3Archive from(bytes, 24);
        std::unique_ptr<CV3Color> color;
        from.Record(color);
        SCOPED_TRACE(&each - cases);
        EXPECT_EQ(from.GetError(), each.code);
        EXPECT_EQ(from.GetPosition(), 24);
        EXPECT_FALSE(color);
        // Starts at 7 to show that a read after the failure really stores 0. Once the error is
        // taken, the same call delivers the first word of the damaged record.
        uint32_t after = 7;
        from.Value(after);
        EXPECT_EQ(after, 0);
        EXPECT_EQ(from.TakeError(), each.code);
        from.Value(after);
        EXPECT_EQ(after, each.words[0]);
    }
}

// Records that are nested too deeply, and a list whose count exceeds its record.
TEST(Archive, boundsDepthAndCounts) {
    // Writing nests by the depth, which isn't stored; reading goes on while the record has bytes
    // left. A depth of 40 makes 41 records, within the limit of 60, and 2000 makes far too many.
    struct Nest : CV3Persistent {
        uint16_t GetTypeCode() const override { return 60001; }
        void Exchange(CV3Archive& archive, uint32_t) override {
            Nest inner;
            if (!archive.IsLoading() && depth > 0) inner.depth = depth - 1;
            if (archive.IsLoading() ? archive.GetLeft() > 0 : depth > 0) archive.Record(inner);
        }
        int depth = 0;
    };
    for (const int depth : {40, 2000}) {
        Nest nest;
        nest.depth = depth;
        const auto file = written([&](CV3Archive& to) { to.Record(nest); });
        CV3Archive from(file);
        from.Record(nest);
        EXPECT_EQ(from.Failed(), depth == 2000);
    }
    // No bytes are left after the count, so it's refused before a node is read.
    const auto list = bytesOf({20, 4, 4, 0, 0x7FFFFFFF});
    CV3Archive from(list);
    CV3List<Note> notes;
    from.List(notes);
    EXPECT_EQ(from.GetError(), ArchiveCode::damaged);
}

TEST(Archive, passesOverBlocksOfAnotherLength) {
    // The first block has 8 bytes, not 4, so 1 and 2 are passed over and value keeps its 5. The
    // second one fits and delivers 3.
    const auto file = bytesOf({8, 1, 2, 4, 3, 99});
    CV3Archive from(file);
    uint32_t value = 5, last = 0;
    EXPECT_FALSE(from.Block(&value, 4));
    EXPECT_EQ(value, 5);
    EXPECT_TRUE(from.Block(&value, 4));
    from.Value(last);
    EXPECT_EQ(value, 3);
    EXPECT_EQ(last, 99);
}

TEST(List, findsPlacesThatMoved) {
    CV3List<Note> list;
    std::vector<std::shared_ptr<CV3Node<Note>>> nodes;
    for (int i = 0; i < 6; ++i)
        nodes.push_back(std::make_shared<CV3Node<Note>>(std::make_shared<Note>()));
    // Gives 0, 2, 5 at first. The calls below fill the gaps to 0, 1, 2, 3, 4, 5, so nodes move
    // after they were inserted, and IndexOf() has to find their new places.
    for (int i : {5, 2, 0})
        list.Insert(0, nodes[i]);
    list.InsertAfter(*nodes[0], nodes[1]);
    list.InsertBefore(*nodes[5], nodes[3]);
    list.InsertAfter(*nodes[3], nodes[4]);
    for (size_t i = 0; i < nodes.size(); ++i)
        EXPECT_EQ(list.IndexOf(*nodes[i]), i);
    EXPECT_EQ(nodes[0]->GetPrev(), nullptr);
    EXPECT_EQ(nodes[5]->GetNext(), nullptr);
    EXPECT_EQ(list.Remove(*nodes[0]), nodes[0]);
    EXPECT_EQ(nodes[0]->GetNext(), nullptr);
    EXPECT_EQ(nodes[1]->GetPrev(), nullptr);
    EXPECT_EQ(nodes[4]->GetNext(), nodes[5].get());
}

struct Entry : CV3Persistent {
    static constexpr uint16_t typeCode = 60002;
    static constexpr bool zeroIsLast = true;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t) override { archive.Values(uses, value); }
    bool Equals(int other) const { return value == other; }
    uint32_t uses = 0;
    int value = 0;
};
const PersistentClass<Entry> entries("entry");

TEST(SharedPool, keepsHandlesWhileTheyAreInUse) {
    const auto pool = std::make_shared<CV3SharedPool<Entry>>();
    for (const int value : {10, 20, 30})
        pool->AddValue(value);
    EXPECT_EQ(pool->AddValue(20), 2);
    EXPECT_FALSE(pool->ReleaseHandle(2));
    {
        // One use of the value 20 is left at this point. The first object takes it over and the
        // copy adds another, which makes 2.
        const CV3PoolUse<Entry> use(pool, 2), copy = use; // both uses end here
        EXPECT_EQ(pool->GetList().GetAt(1)->object->uses, 2);
    }
    EXPECT_FALSE(pool->AddRefHandle(2));
    EXPECT_EQ(pool->GetEntry(2), nullptr);
    EXPECT_EQ(pool->GetEntry(3)->value, 30);
    EXPECT_EQ(pool->GetEntry(0)->value, 30);
    EXPECT_EQ(pool->GetEntry(77)->value, 30);
    EXPECT_EQ(CV3PoolUse<Entry>(pool, 0).GetEntry()->value, 30);

    // The unused second entry has to survive in the file; otherwise handle 3 would no longer lead
    // to 30.
    const auto file = written([&](CV3Archive& to) { pool->Exchange(to); });
    CV3Archive from(file);
    CV3SharedPool<Entry> again;
    again.Exchange(from);
    EXPECT_EQ(again.GetEntry(3)->value, 30);
    EXPECT_EQ(again.AddValue(40), 2); // reuses the free entry
    EXPECT_TRUE(pool->ReleaseHandle(3));
    // Entries 2 and 3 are both unused now and go together, since no used one follows them.
    EXPECT_EQ(pool->GetList().GetCount(), 1);
}
} // namespace
