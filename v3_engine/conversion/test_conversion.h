// For tests: converts old drawings to the drawing library, and looks at the records and pictures that result.
#pragma once

#include <gtest/gtest.h>

#include "common/components/drawing_library.h"
#include "common/drawing/document.h"
#include "common/test_drawings.h"
#include "platform/objects/component.h"
#include "platform/objects/png.h"
#include "v3_engine/conversion/conversion.h"
#include "v3_engine/conversion/page_groups.h"
#include "v3_engine/document/document.h"

// Opens the library anew for each test. If that fails, the assertion in SetUp keeps the body of
// the test from running.
class Conversion : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(DrawingLibrary::open()); }
    void TearDown() override { DrawingLibrary::close(); }
};

// The path is relative, so tests must run from the directory that contains v3_engine. Failures are
// only expectations, as ASSERT macros can't be used in a function that returns a value; the
// document is returned in any case.
inline Holder<CV3Document> loadOldDrawing(const std::string& name) {
    auto document = Holder<CV3Document>::take(new CV3Document);
    Holder<IStorage> file;
    EXPECT_EQ(StgOpenStorage("v3_engine/fixtures/" + name + ".kmf", STGM_READ | STGM_SHARE_DENY_WRITE, file.out()),
              S_OK);
    EXPECT_EQ(document->Load(file.get()), S_OK);
    return document;
}

// Sends the page at index 1 only, which must exist. The groups are worked out for the whole page
// first; then the objects must follow in painting order, since a group is sent when its topmost
// member comes.
inline void send(const CV3DocData& from, V3Conversion& to) {
    const CV3Page& page = *from.pages.GetAt(1)->object;
    V3PageGroups groups(from, page, to);
    for (const auto& layer : page.layers)
        for (const auto& object : (*layer)->objects)
            groups.Send(*object->object);
}

inline Holder<IVnxDocument> convert(const CV3DocData& from, IVnxLibraryServices& library) {
    Holder<IUnknown> made;
    const RECT& page = from.GetMeasure().page;
    const SIZE size = {page.width(), page.height()};
    EXPECT_EQ(library.CreateDocument(made.out(), nullptr, &size), S_OK);
    const auto document = Holder<IVnxDocument>::query(made.get());
    const auto file = Holder<IVnxDocumentFile>::query(made.get());
    RECT target;
    document->GetPageRect(&target);
    CRecordTarget* records = nullptr;
    EXPECT_EQ(file->CreateImportTarget(&records), S_OK);
    V3Conversion conversion(*file, records);
    // The distance between the corners of the old and the new page, needed before the first object
    // is sent. An old left edge at 500 and a new one at -1000 give 1500.
    conversion.origin = {page.left - target.left, page.top - target.top};
    send(from, conversion);
    EXPECT_EQ(file->FreeTarget(records), S_OK);
    return document;
}

inline Pixels paint(IVnxDocument& document, SIZE size) {
    RECT page;
    document.GetPageRect(&page);
    Pixels pixels = createPixels({size.cx, size.cy, 32, true});
    const HBITMAP bitmap = bitmapFromPixels(pixels);
    const tagCOLORDATALITE white = {0, 0xFFFFFF, 0};
    const DrawRequest request = {.source = page, .device = {.quality = 6}, .background = &white};
    EXPECT_EQ(document.DrawPageToBitmaps(bitmap, nullptr, {0, 0, size.cx, size.cy}, request), S_OK);
    DeleteObject(bitmap);
    return pixels;
}

// The part of all pixels that differ visibly. Small differences are ignored, since edges are smoothed differently.
inline double differentPart(const PixelMemory& a, const PixelMemory& b) {
    constexpr int visible = 64;
    int different = 0;
    for (int y = 0; y < a.height; ++y)
        for (int x = 0; x < a.width; ++x) {
            int most = 0;
            for (int channel = 0; channel < 3; ++channel)
                most = std::max(most, std::abs(a.row(y)[4 * x + channel] - b.row(y)[4 * x + channel]));
            different += most > visible;
        }
    return double(different) / (a.width * a.height);
}

// Keeps the records, and gives styles ids as a document does.
class RecordListener final : public Component<SilentDocumentFile> {
public:
    std::vector<std::vector<uint8_t>> records;
    HRESULT PutRecord(tagVNXTRANSPORTHEADER* record, uint32_t, CRecordTarget*) override {
        // Must come before the copy, so that both the sender and the kept record see the id. It is
        // 100 plus the index among all records, not just styles: a style that comes third gets
        // 102.
        if ((record->type & recordCodeMask) <= recordTextStyle) record->ownStyle = int32_t(100 + records.size());
        const auto* bytes = reinterpret_cast<const uint8_t*>(record);
        records.emplace_back(bytes, bytes + record->size);
        return S_OK;
    }
    const tagVNXTRANSPORTHEADER& at(size_t index) const {
        return reinterpret_cast<const tagVNXTRANSPORTHEADER&>(*records[index].data());
    }
    std::vector<uint32_t> types() const {
        std::vector<uint32_t> types;
        for (size_t i = 0; i < records.size(); ++i)
            types.push_back(at(i).type);
        return types;
    }
    // A value that can't be read fails the test but doesn't stop it; the result is then zero
    // unless readRecord changed it.
    template <typename Value>
    Value read(size_t index, size_t offset) const {
        Value value{};
        EXPECT_TRUE(readRecord(at(index), offset, value));
        return value;
    }
};
