/*
 * Pastes data objects that hold a single format each and checks what arrives in the document:
 * kind, place, size, colours or number of objects. Helpers build the raw clipboard blocks byte by
 * byte, put moves them into global memory, and pasteFrom runs the pair of Paste calls. Positions
 * are millimetres on a page of 210 by 297, so the expected bounds can be worked out by hand. Loops
 * over cases start a new Calls in each round, so nothing pasted earlier can be counted or measured
 * again.
 */
#include "v3_engine/interfaces/paste.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/base/memory_block.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/stored_data.h"
#include "platform/windows/test_window.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/interfaces/test_calls.h"
#include "v3_engine/views/interfaces.h"

namespace {
// The order is left, right, top, bottom, unlike in a RECT.
constexpr RulerRect whole{0, 210, 0, 297};

// The last argument of SetData hands the memory to the data object, so it isn't freed here. An
// empty block skips the copy, because a movable block of size 0 has no memory to write to.
void put(StoredData& data, UINT number, std::span<const uint8_t> bytes) {
    FORMATETC format;
    format.cfFormat = WORD(number);
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    medium.hGlobal = GlobalAlloc(GMEM_MOVEABLE, bytes.size());
    if (const BlockLock to(medium.hGlobal); !bytes.empty()) std::memcpy(to.get(), bytes.data(), bytes.size());
    EXPECT_EQ(S_OK, data.SetData(&format, &medium, true));
}
// The first call has no mapper and no page rectangle. It must succeed even for damaged data and
// must add no objects, since the tests count them after both calls. Only the result of the second
// call is returned.
HRESULT pasteFrom(Calls& calls, StoredData& data, const RealPoint* drop = nullptr) {
    EXPECT_EQ(S_OK, calls.application->Paste(&data, 1, nullptr, nullptr, nullptr, nullptr, nullptr));
    return calls.application->Paste(&data, 1, nullptr, calls.mapper, &whole, drop, nullptr);
}
// The block is a LOGFONTA of 60 bytes, whose face name starts at offset 28, followed by the
// character at offset 60. A face must be shorter than 32 bytes to keep its closing zero.
std::vector<uint8_t> symbolOf(std::string_view face, char letter) {
    std::vector<uint8_t> block(61);
    block[0] = 48;
    std::memcpy(&block[28], face.data(), face.size());
    block[60] = uint8_t(letter);
    return block;
}
// A BITMAPINFOHEADER of 40 bytes and one row of pixels. Two pixels of 3 bytes are 6 bytes, which
// are padded to 8, so the block has 48.
std::vector<uint8_t> smallPicture() { // 2 by 1 pixels
    std::vector<uint8_t> dib(48);
    dib[0] = 40;
    dib[4] = 2;
    dib[8] = dib[12] = 1;
    dib[14] = 24;
    return dib;
}
} // namespace

TEST(Paste, eachKindLandsWhereItsRuleSays) {
    const struct {
        UINT format;
        std::vector<uint8_t> block;
        int32_t kind;
        // All zero if only the kind is checked.
        RulerRect dropped;
    } cases[] = {
        {CF_DIB, smallPicture(), IV3Object::bitmap, {20, 20 + 2 * 25.4 / 96, 30, 30 + 25.4 / 96}},
        {RegisterClipboardFormat(V3Formats::symbol), symbolOf("DejaVu Sans", 'A'), IV3Object::artisticText, {}},
    };
    for (const auto& [format, block, kind, dropped] : cases) {
        Calls calls;
        calls.start();
        const auto data = Holder<StoredData>::take(new StoredData);
        put(*data, format, block);
        // The drop point becomes the top left corner. At 96 pixels per inch, 2 pixels are 0.529 mm
        // wide, so the picture reaches from 20 to 20.529.
        const RealPoint drop{20, 30};
        ASSERT_EQ(S_OK, pasteFrom(calls, *data, &drop));
        V3ObjectRef ref;
        ASSERT_EQ(S_OK, calls.objects->GetLastObject(&ref, &calls.layer));
        Holder<IV3Object> object;
        int32_t found = 0;
        ASSERT_EQ(S_OK, calls.objects->GetObjectInterface(&ref, object.out()));
        EXPECT_EQ(S_OK, object->GetKind(&found, nullptr));
        EXPECT_EQ(kind, found);
        RulerRect bounds;
        EXPECT_EQ(S_OK, object->GetBounds(calls.mapper, &bounds));
        if (dropped.right == 0) continue;
        EXPECT_NEAR(dropped.left, bounds.left, 0.01);
        EXPECT_NEAR(dropped.right, bounds.right, 0.01);
        EXPECT_NEAR(dropped.top, bounds.top, 0.01);
        EXPECT_NEAR(dropped.bottom, bounds.bottom, 0.01);
    }
}

// Depending on the mapping mode, extents are a size in hundredths of a millimetre, or only proportions.
TEST(Paste, metafilesAreAsLargeAsTheySay) {
    // An extent of 4000 by 1000 is 40 by 10 mm. Negative extents, and those in text mode, give
    // only proportions: the width is then half of the page, 105, and the height follows, as 105 /
    // 4 = 26.25. Without extents the picture takes half of the page in both directions.
    constexpr LONG anisotropic = 8, text = 1;
    const struct {
        LONG mode, width, height;
        double shownWidth, shownHeight;
    } cases[] = {
        {anisotropic, 4000, 1000, 40, 10},
        {anisotropic, -4000, -1000, 105, 26.25},
        {text, 200, 400, 105, 210},
        {anisotropic, 0, 0, 105, 148.5},
    };
    for (const auto& [mode, width, height, shownWidth, shownHeight] : cases) {
        Calls calls;
        calls.start();
        const HDC dc = CreateMetaFile();
        Rectangle(dc, 0, 0, 100, 100);
        const METAFILEPICT picture{mode, width, height, CloseMetaFile(dc)};
        FORMATETC format;
        format.cfFormat = CF_METAFILEPICT;
        format.tymed = TYMED_MFPICT;
        STGMEDIUM medium;
        medium.tymed = TYMED_MFPICT;
        medium.hMetaFilePict = GlobalAlloc(GMEM_MOVEABLE, sizeof picture);
        // The temporary lock lasts until the end of the statement, so the block stays locked
        // during the copy.
        std::memcpy(BlockLock(medium.hMetaFilePict).get(), &picture, sizeof picture);
        const auto data = Holder<StoredData>::take(new StoredData);
        ASSERT_EQ(S_OK, data->SetData(&format, &medium, true));
        ASSERT_EQ(S_OK, pasteFrom(calls, *data));
        RulerRect bounds;
        // This works without a reference to the new object because pasting leaves it selected.
        ASSERT_EQ(S_OK, calls.objects->GetSelectionBounds(calls.mapper, 1, &bounds));
        EXPECT_NEAR(shownWidth, bounds.right - bounds.left, 0.01);
        EXPECT_NEAR(shownHeight, bounds.bottom - bounds.top, 0.01);
        // Without a drop point the picture is centred across the page, at 210 / 2.
        EXPECT_NEAR(105, (bounds.left + bounds.right) / 2, 0.01);
    }
}

// The part under the pointer gets the colour. The last visible part of an object can't be removed.
TEST(Paste, coloursLandWhereTheyAreDropped) {
    Calls calls;
    calls.start();
    V3ObjectRef ref;
    const V3Corners corners = box(50, 50, 150, 150);
    ASSERT_EQ(S_OK, calls.objects->CreateRectangle(&ref, calls.mapper, &corners, 1, 0));
    calls.objects->SetPenStyle(&ref, 0);
    calls.objects->SetPenWidth(&ref, 2, calls.mapper);
    calls.objects->SetFillKind(&ref, CV3Fill::solid);
    calls.objects->SetShadowParam1(&ref, CV3Shadow::colored);
    // The shadow is moved by 10 mm both ways and so covers 60 to 160. The point at 156 therefore
    // hits the shadow but neither the fill nor the outline, which ends at 151.
    calls.objects->SetShadowParam2(&ref, calls.mapper, 10);
    calls.objects->SetShadowParam3(&ref, calls.mapper, 10);
    calls.insert(ref);
    const TestWindow window("view", {0, 0, 210, 297}, {.style = WS_VISIBLE | WS_POPUP});
    Holder<IV3View> view;
    ASSERT_EQ(S_OK, Holder<IV3Views>::query(calls.document.get())->CreateView(view.out(), window));
    // A colour block is 8 bytes: the colour model, then the value. The array is a parameter, so it
    // outlives the copy made by put.
    const auto drop = [&](RealPoint at, std::array<uint32_t, 2> color) {
        const auto data = Holder<StoredData>::take(new StoredData);
        put(*data, RegisterClipboardFormat(V3Formats::color), {reinterpret_cast<const uint8_t*>(color.data()), 8});
        return calls.application->PasteEx(data.get(), 1, nullptr, calls.mapper, &whole, &at, nullptr, view.get());
    };
    constexpr RealPoint inside{100, 100}, edge{50, 100}, beside{20, 20}, shadow{156, 156};
    constexpr uint32_t none = 99;
    EXPECT_EQ(S_OK, drop(inside, {0, 0x123456}));
    EXPECT_EQ(0x123456, calls.objects->GetFillColor(&ref));
    // The outline keeps its colour, because a drop changes only the part that was hit.
    EXPECT_EQ(0, calls.objects->GetPenColor(&ref));
    EXPECT_EQ(S_OK, drop(edge, {0, 0x654321}));
    EXPECT_EQ(0x654321, calls.objects->GetPenColor(&ref));
    EXPECT_EQ(S_OK, drop(shadow, {0, 0x222222}));
    EXPECT_EQ(0x222222, calls.objects->GetShadowColor(&ref));
    EXPECT_EQ(0x123456, calls.objects->GetFillColor(&ref));
    EXPECT_EQ(E_FAIL, drop(beside, {0, 0x111111}));
    EXPECT_EQ(E_FAIL, drop(inside, {50, 0x111111})); // an invalid colour model
    EXPECT_EQ(S_OK, drop(inside, {none, 0}));
    EXPECT_EQ(CV3Fill::none, calls.objects->GetFillKind(&ref));
    // The fill is gone by now, so removing the outline as well is refused and the pen style stays.
    EXPECT_EQ(E_FAIL, drop(edge, {none, 0}));
    EXPECT_EQ(0, calls.objects->GetPenStyle(&ref));
}

// With their pictures and text styles; both as a storage and as the bytes of a compound file.
TEST(Paste, drawings) {
    Calls source;
    source.start();
    draw(source);
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, 0);
    Holder<ILockBytes> bytes;
    Holder<IStorage> storage;
    // With false, releasing the lock bytes doesn't free the block.
    ASSERT_EQ(S_OK, CreateILockBytesOnHGlobal(block, false, bytes.out()));
    ASSERT_EQ(S_OK, StgCreateDocfileOnILockBytes(bytes.get(), STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE,
                                                 storage.out()));
    ASSERT_EQ(S_OK, source.application->SaveToStorage(storage.get()));

    const UINT format = RegisterClipboardFormat(V3Formats::metafile);
    // Hides the page rectangle of the same name within this test; pasteFrom still uses the
    // rectangle.
    const auto whole = Holder<StoredData>::take(new StoredData);
    FORMATETC stored;
    stored.cfFormat = WORD(format);
    stored.tymed = TYMED_ISTORAGE;
    STGMEDIUM medium;
    medium.tymed = TYMED_ISTORAGE;
    medium.pstg = storage.get();
    // With false, the storage stays with its holder here, which must live until the last paste.
    ASSERT_EQ(S_OK, whole->SetData(&stored, &medium, false));
    const auto asBytes = Holder<StoredData>::take(new StoredData);
    HGLOBAL written = nullptr;
    // Asks for the handle again instead of using the first one, since the block has grown from 0
    // bytes while the storage was written.
    ASSERT_EQ(S_OK, GetHGlobalFromILockBytes(bytes.get(), &written));
    std::vector<uint8_t> file;
    if (const BlockLock lock(written); lock) file.assign(lock.get(), lock.get() + lock.size());
    put(*asBytes, format, file);

    const std::vector<uint8_t> shown = paint(source);
    for (StoredData* data : {whole.get(), asBytes.get()}) {
        Calls target;
        target.start();
        ASSERT_EQ(S_OK, pasteFrom(target, *data));
        EXPECT_EQ(8u, target.countObjects());
        EXPECT_EQ(shown, paint(target));
    }

    // Truncated or damaged data either paste nothing or a whole drawing.
    for (size_t size = 0; size < file.size(); size += file.size() / 40 + 1) {
        // The step is a fortieth of the file plus one byte, which gives at most 40 sizes, starting
        // with an empty block.
        const auto damaged = Holder<StoredData>::take(new StoredData);
        put(*damaged, format, std::span(file).first(size));
        Calls target;
        target.start();
        // Both sides must agree: a failed paste leaves no objects, and a successful one leaves at
        // least one.
        EXPECT_TRUE(FAILED(pasteFrom(target, *damaged)) == (target.countObjects() == 0));
    }
}

TEST(Paste, damagedBlocksPasteNothing) {
    const std::vector<uint8_t> symbol = symbolOf("DejaVu Sans", 'A'), picture = smallPicture();
    std::vector<uint8_t> huge = picture;
    // Sets the highest byte of the width, which makes it 0x7F000002 pixels while the block still
    // has only 48 bytes.
    huge[7] = 0x7F;
    const struct {
        UINT format;
        // Only a view, so the vectors above must outlive the table. The cut blocks are each one
        // byte short: 60 of 61 for a symbol, 7 of 8 for a colour, 39 of 40 for a picture header.
        std::span<const uint8_t> block;
    } cases[] = {
        {RegisterClipboardFormat(V3Formats::symbol), std::span(symbol).first(60)},
        {RegisterClipboardFormat(V3Formats::color), std::span(symbol).first(7)},
        {RegisterClipboardFormat(V3Formats::metafile), symbol},
        {CF_DIB, std::span(picture).first(39)},
        {CF_DIB, huge},
        {CF_HDROP, symbol},
    };
    for (const auto& [format, block] : cases) {
        Calls calls;
        calls.start();
        const auto data = Holder<StoredData>::take(new StoredData);
        put(*data, format, block);
        EXPECT_EQ(E_FAIL, pasteFrom(calls, *data)) << format;
        EXPECT_EQ(0u, calls.countObjects());
    }
}
