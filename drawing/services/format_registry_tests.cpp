/*
 * Checks the format registry with made-up formats whose properties come from a table row. The
 * fixture starts the library, empties the registry and lets add() register the rows of a test,
 * numbered from 1. That number travels in the first field of the filter's class id, so tests can
 * compare enumerations and search results as plain numbers. Since equal scores put the latest
 * format first, the expected orders depend on the order of the rows.
 */
#include "drawing/services/format_registry.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "drawing/services/library.h"
#include "platform/base/test_folder.h"
#include "platform/objects/component.h"

namespace {
struct Row {
    const char* extensions;
    uint32_t flags = IVnxFormat::opens | IVnxFormat::saves;
    uint32_t category = 8;
    const char* tag = "";
    char firstLetter = 0; // identifies files of this format; 0: accepts any file
};

class TestFormat final : public Component<IVnxFormat> {
public:
    TestFormat(const Row& row, uint32_t number)
        : row(row)
        , number(number) {}
    uint32_t GetCategory() override { return row.category; }
    uint32_t GetFlags() override { return row.flags; }
    const char* GetVersionTag() override { return row.tag; }
    const char* GetExtensions(uint32_t) override { return row.extensions; }
    const char* GetFilterText(uint32_t) override { return nullptr; }
    // Reads one letter, from the stream if the source offers one, else from the file at its path.
    // The result 0 means recognised. A row without a letter yields 0 for whatever was read.
    int Probe(const CSourceRef* source) override {
        char letter = 0;
        if (const auto stream = Holder<IVnxStream>::query(source->contents.get()))
            stream->Read(&letter, 1, nullptr);
        else
            std::ifstream(source->path) >> letter;
        return row.firstLetter && letter != row.firstLetter;
    }
    // The number goes into Data1, where order() and the search test read it back.
    HRESULT GetFilterClsid(CLSID* id) override { return *id = {number, 0, 0, {}}, S_OK; }
    // Offers two kinds of data, both marked with the row's number. Without a buffer it returns 2,
    // otherwise how many it filled: with room for 1 it writes one and returns 1.
    uint32_t GetImportDataObjectFormats(tagVnxFormatDescriptor* formats, uint32_t room) override {
        for (uint32_t i = 0; formats && i < std::min(room, 2u); ++i)
            formats[i].clipboardFormat = number;
        return formats ? std::min(room, 2u) : 2;
    }
    // Only option 7 gives 0, which means accepted.
    int CheckOption(intptr_t option) override { return option != 7; }

private:
    const Row row;
    const uint32_t number;
};

class FormatRegistry : public testing::Test {
protected:
    void SetUp() override {
        // Starting the library registers its own formats, so the registry can be emptied only
        // afterwards. Otherwise they would mix with the rows.
        ASSERT_GE(KmfInit(0, 0, nullptr), 0);
        ieReleaseAllFormats();
    }
    void TearDown() override { KmfDone(0); }

    // The temporary holder drops its reference at the end of the statement. From then on the
    // registry's own reference keeps the format alive.
    static void add(std::initializer_list<Row> rows) { // rows are numbered from 1
        uint32_t number = 0;
        for (const Row& row : rows)
            EXPECT_EQ(ieRegisterFormat(Holder<TestFormat>::take(new TestFormat(row, ++number)).get(), nullptr), S_OK);
    }
    // Asks for up to 20 ids at once, more than the tests here register, and relies on the count
    // instead of the result of Next().
    static std::vector<uint32_t> order(int type = allFormats) {
        Holder<IVnxEnumFilterClsid> ids;
        EXPECT_EQ(ieEnumFormats(type, nullptr, ids.out(), nullptr), S_OK);
        CLSID found[20];
        uint32_t count = 0;
        ids->Next(20, found, &count);
        std::vector<uint32_t> numbers;
        for (uint32_t i = 0; i < count; ++i)
            numbers.push_back(found[i].Data1);
        return numbers;
    }
    const TestFolder folder;
};

TEST_F(FormatRegistry, AsksTheBestFormatsFirst) {
    // The native tag puts 5 first. Then come category 15, category 2 and the two rows of category
    // 1, of which the later row 4 precedes row 2. Category 8 is last. Only row 1 keeps the default
    // flags, so it is the only opener.
    add({{".a"}, {".b", 0, 1}, {".c", 0, 2}, {".d", 0, 1}, {".e", 0, 8, "KMF40"}, {".f", 0, 15}});
    EXPECT_EQ(order(), (std::vector<uint32_t>{5, 6, 3, 4, 2, 1}));
    EXPECT_EQ(order(openers), (std::vector<uint32_t>{1}));
    EXPECT_EQ(order(nativeFormats), (std::vector<uint32_t>{5}));
    Holder<IVnxEnumFormat> formats;
    EXPECT_EQ(ieEnumFormats(9, nullptr, nullptr, formats.out()), E_INVALIDARG);
    ASSERT_EQ(ieEnumFormats(allFormats, nullptr, nullptr, formats.out()), S_OK);
    // Skipping all six would reach the end, so the position must stay at the start. Skipping five
    // then leaves just row 1.
    EXPECT_EQ(formats->Skip(6), S_FALSE);
    EXPECT_EQ(formats->Skip(5), S_OK);
    Holder<IVnxEnumFormat> copy;
    // The copy takes over the position, so it has one format left.
    formats->Clone(copy.out());
    IVnxFormat* last[3] = {};
    uint32_t fetched = 0;
    // The count may be null only when a single format is requested. The refused call must not move
    // the position, as the next one still gets row 1.
    EXPECT_EQ(copy->Next(3, last, nullptr), E_POINTER);
    EXPECT_EQ(copy->Next(3, last, &fetched), S_OK);
    EXPECT_EQ(fetched, 1u);
    EXPECT_STREQ(last[0]->GetExtensions(0), ".a");
    last[0]->Release();
    EXPECT_EQ(copy->Next(1, last, nullptr), S_FALSE);

    HRESULT elsewhere = S_OK;
    std::thread([&] {
        elsewhere = ieRegisterFormat(Holder<TestFormat>::take(new TestFormat({}, 1)).get(), nullptr);
    }).join();
    EXPECT_EQ(elsewhere, E_UNEXPECTED);
}

TEST_F(FormatRegistry, ListsExtensions) {
    uint32_t size = 5;
    char text[16] = "x";
    EXPECT_EQ(ieGetExtensionList(0, 8, 0, text, &size), S_FALSE);
    EXPECT_EQ(size, 5u);
    add({{".a"}, {"*.b", 0}, {".cc"}});
    // The size includes the terminating null: ".cc;.a;" has 7 characters, so 8 is needed. Row 2
    // has no flags and is left out.
    EXPECT_EQ(ieGetExtensionList(0, 8, IVnxFormat::opens, nullptr, &size), S_FALSE);
    EXPECT_EQ(size, 8u);
    EXPECT_EQ(ieGetExtensionList(0, 8, IVnxFormat::opens, text, &size), S_OK);
    EXPECT_STREQ(text, ".cc;.a;");
    // One byte short, the list ends after the last entry that fits as a whole, and the call
    // reports an error.
    size = 7;
    EXPECT_EQ(ieGetExtensionList(0, 8, IVnxFormat::opens, text, &size), E_INVALIDARG);
    EXPECT_STREQ(text, ".cc;");
    size = sizeof text;
    EXPECT_EQ(ieGetExtensionList(0, 1, 0, text, &size), S_FALSE);
    // The formats do match here, but they have no filter text, which counts like an empty list.
    EXPECT_EQ(ieGetFilterList(0, 8, 0, text, &size), S_FALSE);
}

TEST_F(FormatRegistry, FindsFormatsByExtensionAndContents) {
    constexpr uint32_t opens = IVnxFormat::opens, streams = IVnxFormat::usesStreams;
    // Rows 1 and 3 share an extension apart from its case, and differ in the letter and in whether
    // they use streams. Row 4 accepts any contents, which shows when the search goes beyond the
    // extension.
    add({{".PIC", opens, 8, "", 'p'},
         {".x;.tar.gz", opens | streams, 8, "", 'z'},
         {".pic", opens | streams, 8, "", 'q'},
         {".no"}});
    auto find = [&](const char* name, const char* contents, CSourceRef* source = nullptr) {
        const std::string path = folder.path + "/" + name;
        // The temporary stream closes at the end of the statement, so the contents are on disk
        // before the search opens the file.
        std::ofstream(path) << contents;
        CLSID id;
        const HRESULT result = ieFindOpenFilterForFile(path.c_str(), &id, source);
        return result == S_OK ? int(id.Data1) : result == S_FALSE ? 0 : -1;
    };
    CSourceRef source;
    EXPECT_EQ(find("a.pic", "p", &source), 1);
    EXPECT_EQ(source.kind, CSourceRef::file);
    EXPECT_EQ(find("a.pic", "q", &source), 3);
    EXPECT_EQ(source.kind, CSourceRef::ownStream);
    // Row 4 would accept this file, but it isn't asked when the extension belongs to other
    // formats.
    EXPECT_EQ(find("a.pic", "r"), 0);
    // The last part of ".tar.gz" is enough for a match, but as the next check shows, it must be a
    // whole extension: ".ar" doesn't match.
    EXPECT_EQ(find("a.gz", "z"), 2);
    EXPECT_EQ(find("a.ar", "z"), 0);
    EXPECT_EQ(find("plain", "z"), 4); // the latest one that accepts any file
    CLSID id;
    EXPECT_EQ(ieFindOpenFilterForFile((folder.path + "/missing.x").c_str(), &id, nullptr), E_FAIL);
    EXPECT_EQ(ieFindOpenFilterForFile(nullptr, &id, nullptr), E_INVALIDARG);
}

TEST_F(FormatRegistry, SharesRoomForClipboardFormats) {
    add({{".a"}, {".b"}});
    tagVnxFormatDescriptor formats[3];
    EXPECT_EQ(ieGetImportDataObjectFormatArray(nullptr, 0), 4u);
    // Row 2 is asked first and fills two of the three places, which leaves one for row 1.
    EXPECT_EQ(ieGetImportDataObjectFormatArray(formats, 3), 3u);
    EXPECT_EQ(formats[1].clipboardFormat, 2u);
    EXPECT_EQ(formats[2].clipboardFormat, 1u);
}
} // namespace
