/*
 * Checks compound files by writing them, releasing them and reading them back, on disk and in
 * memory. The helpers put(), get() and names() write one stream, read one stream and list one
 * storage, so that a test can compare the states before and after a step. The order of releases
 * matters: a root without STGM_TRANSACTED writes its file when its last reference goes, so tests
 * reset it before they look at the result. Where the gsf program is installed, it serves as a
 * second implementation for both directions.
 */
#include "platform/objects/storage.h"

#include <gmock/gmock.h>

#include <cstdlib>

#include "platform/base/file.h"
#include "platform/base/memory_block.h"
#include "platform/base/test_folder.h"

using testing::ElementsAre;

namespace {
constexpr uint32_t readWrite = STGM_READWRITE | STGM_SHARE_EXCLUSIVE;

// The term i / 251 keeps the text from repeating every 256 bytes, so that exchanged sectors are
// noticed: with seed 1, byte 0 is 7 but byte 256 is 8.
std::string pattern(size_t size, int seed) {
    std::string text(size, '\0');
    for (size_t i = 0; i < size; ++i)
        text[i] = char((i * 31 + i / 251 + size_t(seed) * 7) & 0xFF);
    return text;
}

// Replaces a stream of the same name because of STGM_CREATE. A failed ASSERT_EQ leaves only this
// function; the calling test continues.
void put(IStorage* storage, const std::string& name, const std::string& text) {
    Holder<IStream> stream;
    ASSERT_EQ(S_OK, storage->CreateStream(name, readWrite | STGM_CREATE, stream.out())) << name;
    ASSERT_EQ(S_OK, stream->Write(text.data(), uint32_t(text.size()), nullptr));
}

// Returns "(none)" for a stream that can't be opened, so a test can check for absence with the
// same comparison as for content.
std::string get(IStorage* storage, const std::string& name) {
    Holder<IStream> stream;
    if (FAILED(storage->OpenStream(name, STGM_READ | STGM_SHARE_EXCLUSIVE, stream.out()))) return "(none)";
    STATSTG status;
    stream->Stat(&status, STATFLAG_NONAME);
    std::string text(size_t(status.cbSize), '\0');
    uint32_t read = 0;
    stream->Read(text.data(), uint32_t(text.size()), &read);
    // A short read shortens the text, so it appears as a difference instead of as zeros at the
    // end.
    text.resize(read);
    return text;
}

std::vector<std::string> names(IStorage* storage) {
    Holder<IEnumSTATSTG> elements;
    storage->EnumElements(elements.out());
    std::vector<std::string> result;
    STATSTG element;
    while (elements->Next(1, &element, nullptr) == S_OK)
        result.push_back(element.name);
    return result;
}

// Appends by count and not as a C string, because the streams that gsf prints contain zero bytes.
std::string output(const std::string& command) {
    std::string text;
    FILE* pipe = popen(command.c_str(), "r");
    char part[65536];
    while (size_t count = fread(part, 1, sizeof part, pipe))
        text.append(part, count);
    pclose(pipe);
    return text;
}

struct StorageTest : testing::Test {
    // Must stay before the file name, whose initializer uses its path.
    TestFolder folder;
    std::string file = folder.path + "/drawing.doc";

    Holder<IStorage> create(const std::string& path, uint32_t mode = 0) {
        Holder<IStorage> storage;
        EXPECT_EQ(S_OK, StgCreateDocfile(path, readWrite | STGM_CREATE | mode, storage.out()));
        return storage;
    }
    Holder<IStorage> open(const std::string& path, uint32_t mode = STGM_READ) {
        Holder<IStorage> storage;
        EXPECT_EQ(S_OK, StgOpenStorage(path, mode | STGM_SHARE_EXCLUSIVE, storage.out()));
        return storage;
    }
};

// Sizes around the limits of small streams and sectors, and enough data that the list of table sectors exceeds the
// header.
TEST_F(StorageTest, keepsStreamsOfAllSizesReadableForOthers) {
    // In sectors of 512 bytes, the last size needs 17579 of them. A table sector describes 128, so
    // there are at least 138 table sectors, while the header has room for 109.
    const size_t sizes[] = {0, 1, 63, 64, 65, 511, 512, 4095, 4096, 4097, 100000, 9000000};
    const CLSID classId = {0x12345678, 0x9ABC, 0xDEF0, {1, 2, 3, 4, 5, 6, 7, 8}};
    {
        // The block ends the life of both storages before the file is opened for reading.
        auto root = create(file);
        EXPECT_EQ(S_OK, WriteClassStg(root.get(), classId));
        Holder<IStorage> inner;
        ASSERT_EQ(S_OK, root->CreateStorage("Ordner", readWrite, inner.out()));
        // Odd sizes go to the root and even ones to the inner storage; the loop that reads them
        // back and the paths for gsf depend on this rule.
        for (size_t size : sizes)
            put(size % 2 ? root.get() : inner.get(), "stream" + std::to_string(size), pattern(size, 1));
        // A directory entry has 128 bytes, so 100 more streams spread the directory over many
        // sectors. The names also contain a character outside ASCII.
        for (int i = 0; i < 100; ++i)
            put(inner.get(), "Stück " + std::to_string(i), std::to_string(i));
        EXPECT_EQ(S_OK, root->Commit(0));
    }
    auto root = open(file);
    CLSID read;
    EXPECT_EQ(S_OK, ReadClassStg(root.get(), &read));
    EXPECT_EQ(classId, read);
    Holder<IStorage> inner;
    // This name and those below differ in case from the ones used for creating, which must not
    // matter.
    ASSERT_EQ(S_OK, root->OpenStorage("ORDNER", STGM_READ, inner.out()));
    // EXPECT_TRUE with the size as its message keeps a failure from printing megabytes of text.
    for (size_t size : sizes)
        EXPECT_TRUE(get(size % 2 ? root.get() : inner.get(), "STREAM" + std::to_string(size)) == pattern(size, 1))
            << size;
    EXPECT_EQ("77", get(inner.get(), "stück 77"));

    // Skipping leaves the test here, after everything that needs no other program has been
    // checked.
    if (std::system("command -v gsf > /dev/null") != 0) GTEST_SKIP() << "nothing to compare with";
    EXPECT_TRUE(output("gsf cat " + file + " Ordner/stream9000000") == pattern(9000000, 1));
    EXPECT_TRUE(output("gsf cat " + file + " stream4095") == pattern(4095, 1));
    EXPECT_EQ("77", output("gsf cat " + file + " 'Ordner/Stück 77'"));
    // The reverse: reads a file that another program has written.
    std::system(("cd " + folder.path +
                 " && mkdir in && printf small > in/a && head -c 70000 drawing.doc > in/b && gsf "
                 "createole out.doc in > /dev/null")
                    .c_str());
    auto foreign = open(folder.path + "/out.doc");
    ASSERT_EQ(S_OK, foreign->OpenStorage("in", STGM_READ, inner.out()));
    EXPECT_EQ("small", get(inner.get(), "a"));
    // With 70000 bytes, this stream lies above the limit of 4096 for small streams, while "a" lies
    // below it, so both kinds of storing are read.
    EXPECT_EQ(70000u, get(inner.get(), "b").size());
}

TEST_F(StorageTest, changesAndRemovesElements) {
    auto root = create(file);
    put(root.get(), "a", "one");
    put(root.get(), "bb", "two");
    Holder<IStream> stream;
    // Without STGM_CREATE an existing element is an error, and "A" is the same name as "a".
    EXPECT_EQ(STG_E_FILEALREADYEXISTS, root->CreateStream("A", readWrite, stream.out()));
    EXPECT_EQ(STG_E_FILENOTFOUND, root->OpenStream("c", STGM_READ, stream.out()));
    // The last name has 32 characters, one more than allowed.
    for (const char* bad : {"", "a/b", "a:b", "a!", "12345678901234567890123456789012"})
        EXPECT_EQ(STG_E_INVALIDNAME, root->CreateStream(bad, readWrite, stream.out())) << bad;

    ASSERT_EQ(S_OK, root->OpenStream("a", readWrite, stream.out()));
    uint64_t position = 0;
    // "one" is cut to "on". Three bytes behind the new end is position 5, and writing one byte
    // there makes the size 6, with zeros at 2 to 4. From position 6, a move by -7 would lead to -1
    // and is refused.
    EXPECT_EQ(S_OK, stream->SetSize(2));
    EXPECT_EQ(S_OK, stream->Seek(3, STREAM_SEEK_END, &position));
    EXPECT_EQ(5u, position);
    EXPECT_EQ(S_OK, stream->Write("x", 1, nullptr));
    EXPECT_EQ(STG_E_INVALIDFUNCTION, stream->Seek(-7, STREAM_SEEK_CUR, &position));
    // The explicit length keeps the zeros in the expected text. The stream is still open here, so
    // its changes must be visible through a second one.
    EXPECT_EQ(std::string("on\0\0\0x", 6), get(root.get(), "a"));

    EXPECT_EQ(S_OK, root->DestroyElement("A"));
    EXPECT_EQ(STG_E_FILENOTFOUND, root->DestroyElement("a"));
    // The stream outlives its element, but can no longer be written to.
    EXPECT_EQ(STG_E_REVERTED, stream->Write("x", 1, nullptr));
    EXPECT_THAT(names(root.get()), ElementsAre("bb"));
    root.reset();

    root = open(file);
    EXPECT_THAT(names(root.get()), ElementsAre("bb"));
    // The root was opened with STGM_READ, so both removing an element and opening one for writing
    // are refused.
    EXPECT_EQ(STG_E_ACCESSDENIED, root->DestroyElement("bb"));
    EXPECT_EQ(STG_E_ACCESSDENIED, root->OpenStream("bb", readWrite, stream.out()));
}

// Closing a document without saving must keep the pictures that its objects delete from the storage while they are
// destroyed.
TEST_F(StorageTest, transactedChangesNeedACommitAtEachLevel) {
    {
        auto root = create(file);
        Holder<IStorage> objects;
        root->CreateStorage("Objects", readWrite, objects.out());
        put(objects.get(), "picture", "pixels");
    }
    // The pass without a commit must come first: it leaves the picture in the file, and the second
    // pass needs it there to delete it.
    for (bool commit : {false, true}) {
        auto root = open(file, readWrite);
        Holder<IStorage> objects;
        // Only the inner storage is transacted. The root writes the file on release in both
        // passes, so what decides is whether the inner changes have reached the root.
        ASSERT_EQ(S_OK, root->OpenStorage("Objects", readWrite | STGM_TRANSACTED, objects.out()));
        put(objects.get(), "new", "1");
        EXPECT_EQ(S_OK, objects->Revert());
        EXPECT_THAT(names(objects.get()), ElementsAre("picture"));
        EXPECT_EQ(S_OK, objects->DestroyElement("picture"));
        if (commit) {
            EXPECT_EQ(S_OK, objects->Commit(0));
        }
        // Drops the uncommitted changes before the root is released and writes the file.
        objects.reset();
        root.reset();
        root = open(file);
        ASSERT_EQ(S_OK, root->OpenStorage("Objects", STGM_READ, objects.out()));
        EXPECT_EQ(commit ? "(none)" : "pixels", get(objects.get(), "picture"));
    }

    // Now the root itself is transacted, so its release alone saves nothing.
    auto root = open(file, readWrite | STGM_TRANSACTED);
    put(root.get(), "a", "kept");
    EXPECT_EQ(S_OK, root->Commit(0));
    put(root.get(), "a", "dropped");
    put(root.get(), "b", "dropped");
    EXPECT_EQ(S_OK, root->Revert());
    EXPECT_EQ("kept", get(root.get(), "a"));
    // A change after Revert() that isn't committed must be lost with the release as well.
    put(root.get(), "a", "dropped");
    root.reset();
    root = open(file);
    EXPECT_EQ("kept", get(root.get(), "a"));
    EXPECT_EQ("(none)", get(root.get(), "b"));
}

TEST_F(StorageTest, copiesAndCompacts) {
    auto root = create(file);
    Holder<IStorage> inner;
    root->CreateStorage("inner", readWrite, inner.out());
    // Half a megabyte is written and deleted again, so that the size at the end shows whether
    // deleted data stay in the file.
    put(inner.get(), "old", pattern(500000, 2));
    inner->DestroyElement("old");
    put(inner.get(), "kept", pattern(50000, 3));
    inner.reset();

    // The lambda limits the life of the temporary storage: when it returns the name, the storage
    // has been released and the check for a leftover file makes sense.
    const std::string temporaryName = [&] {
        Holder<IStorage> temporary;
        EXPECT_EQ(S_OK, StgCreateDocfile("", readWrite | STGM_CREATE | STGM_DELETEONRELEASE, temporary.out()));
        put(temporary.get(), "only here", "x");
        EXPECT_EQ(S_OK, root->CopyTo(temporary.get()));
        // The first root must be released before the file is created anew, because only one writer
        // can have it open. The new file starts empty, so its content can come only from the
        // temporary storage.
        root.reset();
        root = create(file);
        EXPECT_EQ(S_OK, temporary->CopyTo(root.get()));
        STATSTG status;
        temporary->Stat(&status, 0);
        return status.name;
    }();
    EXPECT_FALSE(fileExists(temporaryName));
    root.reset();
    root = open(file);
    EXPECT_THAT(names(root.get()), ElementsAre("inner", "only here"));
    ASSERT_EQ(S_OK, root->OpenStorage("inner", STGM_READ, inner.out()));
    EXPECT_TRUE(get(inner.get(), "kept") == pattern(50000, 3));
    // The 50000 bytes fill 98 sectors of 512 bytes, 50176 in all. The limit leaves some room for
    // tables and the directory, but none for the deleted stream.
    EXPECT_LT(fileInfo(file)->size, 60000u);
}

TEST_F(StorageTest, guardsTheFileOnDisk) {
    auto first = create(file);
    put(first.get(), "a", "1");
    EXPECT_EQ(S_OK, first->Commit(0));
    Holder<IStorage> second;
    // A second writer is refused while the first is open, but a reader is admitted and sees the
    // last commit.
    EXPECT_EQ(STG_E_SHAREVIOLATION, StgOpenStorage(file, readWrite, second.out()));
    EXPECT_EQ(S_OK, StgOpenStorage(file, STGM_READ, second.out()));
    put(first.get(), "a", "2");
    // Writes "2" by replacing the file, and makes room for the next writer.
    first.reset();
    EXPECT_EQ("1", get(second.get(), "a")); // the state when it was opened
    EXPECT_EQ(S_OK, StgOpenStorage(file, readWrite, first.out()));
    EXPECT_EQ("2", get(first.get(), "a"));

    EXPECT_EQ(STG_E_FILENOTFOUND, StgOpenStorage(file + "x", STGM_READ, second.out()));
    EXPECT_EQ(STG_E_FILENOTFOUND, StgCreateDocfile(folder.path + "/no/such", readWrite, second.out()));
    EXPECT_EQ(STG_E_FILEALREADYEXISTS, StgCreateDocfile(file, readWrite, second.out()));
    ASSERT_TRUE(File::open(folder.path + "/text", FileMode::create)->write("just text"));
    EXPECT_EQ(STG_E_INVALIDHEADER, StgOpenStorage(folder.path + "/text", STGM_READ, second.out()));
    // S_FALSE counts as success for SUCCEEDED(), so callers have to compare with S_OK.
    EXPECT_EQ(S_FALSE, StgIsStorageFile(folder.path + "/text"));
    EXPECT_EQ(S_OK, StgIsStorageFile(file));
}

TEST(StorageOnMemory, isRewrittenInPlace) {
    Holder<ILockBytes> bytes;
    // Without a block, an empty one is allocated, which the byte store then owns.
    ASSERT_EQ(S_OK, CreateILockBytesOnHGlobal(nullptr, true, bytes.out()));
    Holder<IStorage> root;
    ASSERT_EQ(S_OK, StgCreateDocfileOnILockBytes(bytes.get(), readWrite, root.out()));
    put(root.get(), "a", pattern(20000, 1));
    root.reset();
    ASSERT_EQ(S_OK, StgOpenStorageOnILockBytes(bytes.get(), readWrite, root.out()));
    // Here the bytes are both the source of "a" and the target of the commit. Since "0" sorts
    // before "a", writing must not overwrite data of "a" that are still to be read.
    put(root.get(), "0", pattern(30000, 2)); // inserted before the other stream
    EXPECT_EQ(S_OK, root->Commit(0));
    // Reads through the root that has just committed, so it must know where "a" lies now.
    EXPECT_TRUE(get(root.get(), "a") == pattern(20000, 1));
    root.reset();
    ASSERT_EQ(S_OK, StgOpenStorageOnILockBytes(bytes.get(), STGM_READ, root.out()));
    EXPECT_TRUE(get(root.get(), "a") == pattern(20000, 1));
}

TEST(StorageOfOthers, withLargeSectorsIsRead) {
    Holder<IStorage> root;
    // The path is relative, so the test has to run in the folder that contains "platform".
    ASSERT_EQ(S_OK, StgOpenStorage("platform/objects/fixtures/storage_fuzz/large_sectors.doc", STGM_READ, root.out()));
    EXPECT_EQ("small", get(root.get(), "tiny"));
    // With 5000 bytes this stream is above the limit for small streams, and "tiny" is below it.
    EXPECT_EQ(std::string(5000, 'L'), get(root.get(), "large"));
}

} // namespace
