/*
 * Tests saving and opening of drawings, mostly with real files in a test folder. Several tests
 * fill a document, save it, open the file again and compare the text of the records. Others let
 * something go wrong: Impatient cancels after a given number of progress calls, FullDisk limits
 * the file size, BadFilter fails at a chosen step, and LongStream takes the place of a file of
 * gigabytes. After a failed save the old file must be unchanged and the document still marked as
 * modified.
 */
#include <sys/resource.h>

#include <csignal>
#include <map>

#include "common/drawing/progress.h"
#include "drawing/document/test_edits.h"
#include "drawing/files/native_file.h"
#include "drawing/files/test_files.h"
#include "drawing/objects/picture_record.h"
#include "drawing/painting/test_set_aside.h"
#include "drawing/services/format_registry.h"
#include "imaging/core/images.h"
#include "imaging/core/owned_image.h"
#include "imaging/drawings/drawings.h"
#include "platform/base/file.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/objects/data_object.h"

namespace {
class Saving : public DocumentTest {
protected:
    std::string at(const char* name) const { return folder.path + "/" + name; }
    static Holder<IUnknown> open(const std::string& path) {
        Holder<IUnknown> document;
        const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
        openResult = services->OpenDocument(path.c_str(), document.out());
        return document;
    }
    static inline HRESULT openResult = S_OK;
    const TestFolder folder;
};

TEST_F(Saving, KeepsAllOfADrawing) {
    TestDocument test;
    fillDrawing(test);
    const std::string path = at("a.kmf"), records = recordsOf(test.document.get());
    // Marked first, so that the clean state after saving shows that SaveFile has reset it.
    test.document->SetModified(true);
    ASSERT_EQ(fileOf(test.document.get())->SaveFile(path.c_str(), true), S_OK);
    EXPECT_FALSE(test.data().IsDirty(false));

    const auto opened = open(path);
    ASSERT_TRUE(opened);
    EXPECT_EQ(recordsOf(opened.get()), records);
    EXPECT_FALSE(KmfGetKWDocFromIUnknownNR(opened.get())->IsDirty(false));
    Holder<IVnxUndoManager> undo;
    Holder<IVnxDocument>::query(opened.get())->GetUndoManager(undo.out());
    // S_FALSE means that there is nothing to undo: building the document from records must not
    // leave undo steps.
    EXPECT_EQ(undo->Undo(), S_FALSE);
    // The opened document is saved under another extension; equal bytes show that neither the
    // round trip nor the extension changes the content.
    ASSERT_EQ(fileOf(opened.get())->SaveFile(at("b.kcl").c_str(), true), S_OK);
    EXPECT_EQ(readFile(at("b.kcl")).valueOr({}), readFile(path).valueOr({}));
}

TEST_F(Saving, GivesTheSameAfterEverythingIsUndoneAndRedone) {
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        SCOPED_TRACE(seed);
        TestDocument test;
        fillDrawing(test);
        // Drops the steps of fillDrawing, so that undoing everything ends at the state in before.
        // The limit leaves room for the steps of 40 edits.
        test.undo->Flush(false);
        test.undo->SetLimit(1000);
        const std::string before = recordsOf(test.document.get());
        std::mt19937 random(seed);
        int shapes = 10;
        for (int i = 0; i < 40; ++i)
            editAtRandom(test, random, shapes);
        const std::string after = recordsOf(test.document.get());
        while (test.undo->Undo() == S_OK) {
        }
        ASSERT_EQ(recordsOf(test.document.get()), before);
        while (test.undo->Redo() == S_OK) {
        }
        ASSERT_EQ(recordsOf(test.document.get()), after);
        ASSERT_EQ(fileOf(test.document.get())->SaveFile(at("a.kmf").c_str(), true), S_OK);
        ASSERT_EQ(recordsOf(open(at("a.kmf")).get()), after);
    }
}

TEST_F(Saving, OpensTheDeepestGroupsThatCanBeMade) {
    TestDocument test;
    test.add(0);
    // Each call puts the group so far and one new object into a new group, so the depth grows by
    // 1.
    const auto group = [&] {
        test.add(1);
        test.selection->SelectAll(1);
        return test.selection->Group();
    };
    int depth = 0;
    // Ends when Group() refuses; 300 only bounds the loop if it never does. The refused call
    // leaves its new object beside the deepest group, and that drawing must open too.
    while (depth < 300 && group() == S_OK)
        ++depth;
    EXPECT_EQ(depth, 256);
    test.expectSound();
    ASSERT_EQ(fileOf(test.document.get())->SaveFile(at("a.kmf").c_str(), true), S_OK);
    EXPECT_TRUE(open(at("a.kmf")));
}

TEST_F(Saving, ShowsOtherProgramsAPreview) {
    TestDocument test;
    tagVNXFILLSTYLEDATA fill;
    fill.kind = tagVNXFILLSTYLEDATA::solid;
    fill.setColor({0, 0x0000FF, 0});
    const int32_t red = addStyle(*test.document, makeStyle(CLSID_VnxFillStyle, &fill, sizeof fill));
    test.add({0, 0, 30000, 30000}).object->implementation()->SetStyle(fillRole, red);
    ASSERT_EQ(fileOf(test.document.get())->SaveFile(at("a.kmf").c_str(), true), S_OK);
    const OwnedImage preview(KVLLoadImagePreviewOffset(at("a.kmf").c_str(), 0, 120, 90, nullptr));
    ASSERT_TRUE(preview);
    EXPECT_EQ(KBLWidth(preview.get()), 120);
    ASSERT_EQ(KBLbpp(preview.get()), 8);
    auto at = [&](int x) { // returns the colour of a pixel in the middle row
        // Row 45 of 90 is in the middle whether rows are stored from the top or from the bottom.
        // Pixels of an 8-bit image are palette indexes, so the colour is looked up.
        const uint8_t* row = KBLGetBits(preview.get()) + 45 * KBLGetScanBytes(preview.get());
        const RGBQUAD color = KBLGetBitmapInfoHeader(preview.get())->bmiColors[row[x]];
        return std::vector<int>{color.rgbRed, color.rgbGreen, color.rgbBlue};
    };
    // A square fitted into 120 x 90 pixels is at most 90 wide, from column 15 to 105. So column 60
    // lies inside it and column 5 on the paper.
    EXPECT_GT(at(60)[0], 230); // approximately, as the preview's palette has few colours
    EXPECT_LT(at(60)[1], 20);
    EXPECT_EQ(at(5), (std::vector<int>{255, 255, 255}));
}

// Accepts the given number of SetPos() calls while it is shown, then cancels. With patience 1, the
// first call leaves 0, and the second one returns cancelled and leaves -1; one more would leave
// -2. So a value of at least -1 shows that nobody asked again after the cancellation. A call
// before Show(true) uses up no patience and returns cancelled.
class Impatient final : public Component<IVnxProgress> {
public:
    explicit Impatient(int patience)
        : patience(patience) {}
    HRESULT SetPos(const float*, const char*) override {
        if (isShown && patience-- > 0) return S_OK;
        // Emptied before the call, so that it runs at most once, even if it causes further
        // SetPos() calls.
        if (meanwhile) std::exchange(meanwhile, nullptr)();
        return cancelled;
    }
    HRESULT SetPos(const float*, uint32_t) override { return SetPos(nullptr, nullptr); }
    HRESULT Show(bool show) override { return isShown = show, S_OK; }
    HRESULT SetPhases(uint32_t, const float*, bool) override { return S_OK; }
    HRESULT NextPhase() override { return S_OK; }
    HRESULT SetDelay(int, bool) override { return S_OK; }
    int patience;
    std::function<void()> meanwhile;

private:
    bool isShown = false;
};

TEST_F(Saving, OpensNothingWhenTheUserCancels) {
    TestDocument test;
    fillDrawing(test);
    ASSERT_EQ(fileOf(test.document.get())->SaveFile(at("a.kmf").c_str(), true), S_OK);
    const auto services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    // 1000 is more than the calls that opening this drawing makes, so that run must succeed; the
    // others are cancelled at the first, second and sixth call.
    for (const int patience : {0, 1, 5, 1000}) {
        const auto progress = Holder<Impatient>::take(new Impatient(patience));
        Holder<IUnknown> document;
        const HRESULT result =
            services->OpenDocument(at("a.kmf").c_str(), document.out(), {.progress = progress.get()});
        EXPECT_EQ(result, patience < 1000 ? E_ABORT : S_OK);
        EXPECT_EQ(bool(document), patience == 1000);
        EXPECT_GE(progress->patience, -1) << "it stops at once";
    }
}

TEST_F(Saving, LeavesTheOldFileWhenTheUserCancels) {
    TestDocument test;
    fillDrawing(test);
    const std::string path = at("a.kmf");
    // The complete save comes last, as the comparison after the loop needs its result in path.
    for (const int patience : {0, 3, 1000}) {
        ASSERT_TRUE(replaceFile(path, "old"));
        test.document->SetModified(true);
        const auto progress = Holder<Impatient>::take(new Impatient(patience));
        const bool isWhole = patience == 1000;
        EXPECT_EQ(fileOf(test.document.get())->SaveFile(path.c_str(), true, {}, progress.get()),
                  isWhole ? S_OK : E_ABORT);
        EXPECT_EQ(readTextFile(path).valueOr("") != "old", isWhole);
        EXPECT_EQ(test.data().IsDirty(false), !isWhole);
        EXPECT_GE(progress->patience, -1) << "it stops at once";
    }
    // At a logout, unsaved pages are kept while the progress window of their saving is open.
    const auto progress = Holder<Impatient>::take(new Impatient(3));
    // Runs inside the outer SaveFile, so this also checks that a document can be saved while
    // another saving of it is under way.
    progress->meanwhile = [&] {
        EXPECT_EQ(fileOf(test.document.get())->SaveFile(at("kept.kmf").c_str(), false), S_OK);
    };
    EXPECT_EQ(fileOf(test.document.get())->SaveFile(at("b.kmf").c_str(), true, {}, progress.get()), E_ABORT);
    EXPECT_EQ(readFile(at("kept.kmf")).valueOr({}), readFile(path).valueOr({}));
    EXPECT_FALSE(fileExists(at("b.kmf")));
}

// ---- failures -------------------------------------------------------------------------------------------------------

class FullDisk { // limits the size of files that this process can write
public:
    // Writing beyond the limit raises SIGXFSZ, which would end the process; ignored, it lets the
    // write fail with EFBIG, so SaveFile sees an ordinary error.
    explicit FullDisk(rlim_t bytes) {
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &old);
        // Only the soft limit is lowered. An ordinary process can't raise a lowered hard limit
        // again, and the destructor has to.
        const rlimit low = {bytes, old.rlim_max};
        setrlimit(RLIMIT_FSIZE, &low);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &old); }
    FullDisk(const FullDisk&) = delete;
    FullDisk& operator=(const FullDisk&) = delete;

private:
    rlimit old;
};

// Fails at one of the steps of writing, after writing some data.
class BadFilter final : public Component<IVnxDocFilter, IVnxRecordSink> {
public:
    enum Step { begin, prepare, sink, record, end, finish, none };
    // Static, since the library creates the filter itself from its class id and the test has no
    // pointer to it. The value outlives a test, so it has to be set back to none.
    static inline Step bad = none;

    HRESULT BeginWrite(IVnxDocumentFile*, const CSourceRef* target, const WriteRequest&, void**, void**) override {
        // Writes before it fails, so that saving directly into the old file would be noticed: its
        // content would no longer be "old".
        return Holder<IVnxStream>::query(target->contents.get())->Write("new", 3, nullptr), at(begin);
    }
    HRESULT PrepareWrite(intptr_t, void**, void*) override { return at(prepare); }
    // The filter is its own sink. The caller gets a reference of its own, which release() takes
    // from the temporary holder.
    HRESULT GetRecordSink(IVnxRecordSink** out, void**, void*) override {
        *out = Holder<IVnxRecordSink>(this).release();
        return at(sink);
    }
    HRESULT FinishWrite(void**, void*) override { return at(finish); }
    HRESULT PutRecord(tagVNXTRANSPORTHEADER*, uint32_t, void*) override { return at(record); }
    HRESULT BeginImport(void**, intptr_t) override { return S_OK; }
    HRESULT EndImport(void*) override { return at(end); }
    HRESULT SetImportOption(void*, int, intptr_t) override { return S_OK; }

    HRESULT Open(IVnxDocumentFile*, IVnxProgress*, const CSourceRef*, intptr_t, uint32_t*, void**) override {
        return E_NOTIMPL;
    }
    HRESULT Prepare(intptr_t, uint32_t*, void*) override { return E_NOTIMPL; }
    HRESULT GetDocumentInfo(int*, int*, int*, uint32_t*, void*) override { return E_NOTIMPL; }
    HRESULT GetPageInfo(int, int*, int*, int*, uint32_t*, void*) override { return E_NOTIMPL; }
    HRESULT SetOption(int, intptr_t, uint32_t*, void*) override { return E_NOTIMPL; }
    HRESULT ImportPage(IVnxDocumentFile*, CRecordTarget*, const RECT*, const tagVNXOPENRECORD*, const POINT*, uint32_t*,
                       void*) override {
        return E_NOTIMPL;
    }
    HRESULT Close(uint32_t*, void*) override { return E_NOTIMPL; }

private:
    static HRESULT at(Step step) { return step == bad ? E_ACCESSDENIED : S_OK; }
};
constexpr CLSID badFilterId = {0x7E57, 2, 1, {}};
const LibraryClasses testClasses{{badFilterId, makeComponent<BadFilter>}};

class BadFormat final : public Component<IVnxFormat> {
public:
    uint32_t GetCategory() override { return 8; }
    uint32_t GetFlags() override { return saves | usesStreams; }
    const char* GetVersionTag() override { return ""; }
    const char* GetExtensions(uint32_t) override { return ".bad"; }
    const char* GetFilterText(uint32_t) override { return nullptr; }
    int Probe(const CSourceRef*) override { return 1; }
    HRESULT GetFilterClsid(CLSID* id) override { return *id = badFilterId, S_OK; }
    uint32_t GetImportDataObjectFormats(tagVnxFormatDescriptor*, uint32_t) override { return 0; }
    int CheckOption(intptr_t) override { return 0; }
};

TEST_F(Saving, LeavesTheOldFileWhenAnythingFails) {
    TestDocument test;
    fillDrawing(test);
    ASSERT_EQ(ieRegisterFormat(Holder<BadFormat>::take(new BadFormat).get(), nullptr), S_OK);
    // Also checks the modified mark: only S_OK may clear it, so S_FALSE for an unknown extension
    // has to leave it set.
    auto save = [&](const std::string& path) {
        test.document->SetModified(true);
        const HRESULT result = fileOf(test.document.get())->SaveFile(path.c_str(), true);
        EXPECT_EQ(test.data().IsDirty(false), result != S_OK) << path;
        return result;
    };
    for (const char* name : {"a.kmf", "a.bad"})
        ASSERT_TRUE(replaceFile(at(name), "old"));
    for (const auto step : {BadFilter::begin, BadFilter::prepare, BadFilter::sink, BadFilter::record, BadFilter::end,
                            BadFilter::finish}) {
        BadFilter::bad = step;
        EXPECT_EQ(save(at("a.bad")), E_ACCESSDENIED) << step;
        EXPECT_EQ(readTextFile(at("a.bad")).valueOr(""), "old") << step;
    }
    // The file needs more than 1000 bytes, so each limit stops the writing, at its start or part
    // of the way. full is destroyed after each turn, which lifts the limit before anything else is
    // written.
    for (const rlim_t room : {0, 50, 1000}) {
        const FullDisk full(room);
        EXPECT_EQ(save(at("a.kmf")), E_FAIL) << room;
    }
    EXPECT_EQ(readTextFile(at("a.kmf")).valueOr(""), "old");
    EXPECT_EQ(save(at("missing/a.kmf")), E_FAIL);
    EXPECT_EQ(save("/proc/a.kmf"), E_FAIL);
    EXPECT_EQ(save(at("a.xyz")), S_FALSE);

    BadFilter::bad = BadFilter::none;
    EXPECT_EQ(save(at("a.bad")), S_OK);
    EXPECT_EQ(readTextFile(at("a.bad")).valueOr(""), "new");
    const auto left = std::filesystem::directory_iterator(folder.path);
    EXPECT_EQ(std::distance(begin(left), end(left)), 2); // no temporary files remain
}

TEST_F(Saving, NeverWritesADrawingWithoutItsPhotographs) {
    TestDocument test;
    addPictureAndStar(*test.document, 1, 0, pictureSetAside().get());
    const auto file = fileOf(test.document.get());
    ASSERT_EQ(file->SaveFile(at("a.kmf").c_str(), true), S_OK);
    const auto saved = readFile(at("a.kmf")).valueOr({});
    // Shows that the photograph itself is in the file, not just a reference to it.
    EXPECT_GT(saved.size(), 300'000u);
    test.selection->SelectAll(1);
    // Copying works as long as the picture can be read, so the failure further down is due to
    // losePictures().
    Holder<IDataObject> copied;
    EXPECT_EQ(file->CreateDataObject(copied.out(), nullptr), S_OK);

    losePictures();
    EXPECT_EQ(file->SaveFile(at("a.kmf").c_str(), true), E_FAIL);
    EXPECT_EQ(readFile(at("a.kmf")).valueOr({}), saved);
    copied = {};
    EXPECT_EQ(file->CreateDataObject(copied.out(), nullptr), E_FAIL);
}

// Stores the complete length, but only the first bytes of each piece.
class LongStream final : public Component<IVnxStream> {
public:
    // A read beyond the end returns S_FALSE without moving the position. Otherwise the zeroed
    // buffer is filled from the kept pieces that start within the range; what was dropped reads as
    // zeros.
    HRESULT Read(void* buffer, uint32_t length, uint32_t*) override {
        std::memset(buffer, 0, length);
        if (position + length > end) return S_FALSE;
        for (auto piece = kept.lower_bound(position); piece != kept.end(); ++piece) {
            const int64_t place = piece->first - position;
            if (place >= length) break;
            piece->second.copy(static_cast<char*>(buffer) + place, size_t(length - place));
        }
        position += length;
        return S_OK;
    }
    HRESULT Write(const void* data, uint32_t length, uint32_t* count) override {
        // Keeps at most 1 MiB of each write, while the position moves by the full length. A
        // picture of 64 MiB written in one piece thus takes 1 MiB of memory.
        kept[position] = {static_cast<const char*>(data), std::min(length, 1u << 20)};
        end = std::max(end, position += length);
        *count = length;
        return S_OK;
    }
    HRESULT Seek(int64_t offset, int origin, int64_t* place) override {
        position = offset + (origin == fromStart ? 0 : origin == fromHere ? position : end);
        if (place) *place = position;
        return S_OK;
    }
    HRESULT Tell(int64_t* place) override { return Seek(0, fromHere, place); }
    HRESULT Command(int) override { return S_FALSE; }

private:
    std::map<int64_t, std::string> kept;
    int64_t position = 0, end = 0;
};

TEST_F(Saving, DrawingsMayHaveFourGigabytes) {
    const TestDocument test;
    const auto filter = createObject<IVnxDocFilter>(CLSID_VnxNativeFilter);
    CSourceRef file;
    auto write = [&](int megabytes) {
        // A new stream for each run. The second run's stays in file and is read below, so the
        // order of the two runs matters.
        file.SetStream(Holder<IUnknown>::take(new LongStream).get());
        void *cookie = nullptr, *context = nullptr;
        Holder<IVnxRecordSink> sink;
        EXPECT_EQ(filter->BeginWrite(nullptr, &file, {}, &cookie, &context), S_OK);
        filter->GetRecordSink(sink.out(), &cookie, context);
        constexpr int step = 64;
        RecordBlock picture(step << 20), page(sizeof(tagVNXTRANSPORTHEADER));
        *picture.header() = {
            .size = step << 20, .type = recordBitmapStyle, .reserved = uint32_t(PictureSource::record)};
        *page.header() = {.size = sizeof(tagVNXTRANSPORTHEADER), .type = recordPageBegin};
        // 4096 makes 64 pictures of 64 MiB, which is 2^32 bytes and no longer fits into 32 bits.
        // 1024 makes 16 pictures, which with the page record are the 17 records expected below.
        // FinishWrite reports a drawing that became too large.
        for (int i = 0; i < megabytes; i += step)
            sink->PutRecord(picture.header(), 0, nullptr);
        sink->PutRecord(page.header(), 0, nullptr);
        return filter->FinishWrite(&cookie, context);
    };
    EXPECT_EQ(write(4096), drawingTooLarge);
    ASSERT_EQ(write(1024), S_OK);
    // Writing has left the position at the end, and reading must begin at the first byte.
    Holder<IVnxStream>::query(file.contents.get())->Seek(0, IVnxStream::fromStart, nullptr);

    void* context = nullptr;
    uint32_t flags = 0;
    int pages = 0;
    ASSERT_EQ(filter->Open(nullptr, nullptr, &file, 0, &flags, &context), S_OK);
    filter->GetDocumentInfo(&pages, nullptr, nullptr, &flags, context);
    EXPECT_EQ(pages, 1);
    const auto records = Holder<RecordText>::take(new RecordText);
    records->keepsAll = false;
    CRecordTarget* target = nullptr;
    const auto host = fileOf(test.document.get());
    // Options 0 mean no map, renumbering or fetching, so the target passes the records on
    // unchanged and needs no style source.
    host->CreateTarget(records.get(), nullptr, &target, 0);
    EXPECT_EQ(filter->ImportPage(host.get(), target, nullptr, nullptr, nullptr, &flags, context), S_OK);
    EXPECT_EQ(records->codes.size(), 17u);
    host->FreeTarget(target);
    filter->Close(&flags, context);
}

TEST_F(Saving, DamagedFilesAreNotOpened) {
    TestDocument test;
    fillDrawing(test);
    const std::string path = at("a.kmf");
    ASSERT_EQ(fileOf(test.document.get())->SaveFile(path.c_str(), true), S_OK);
    const std::string good = readTextFile(path).valueOr("");
    ASSERT_GT(good.size(), 1000u);
    auto opens = [&](const std::string& bytes) {
        EXPECT_TRUE(replaceFile(path, bytes));
        return bool(open(path));
    };
    EXPECT_TRUE(opens(good));
    // Bytes after the drawing do no harm, while a single missing one at its end does.
    EXPECT_TRUE(opens(good + "behind the end"));
    EXPECT_TRUE(opens("")); // an empty file opens as a new drawing
    EXPECT_FALSE(opens("x"));
    for (const size_t size : {size_t(60), sizeof(NativeHeader), sizeof(NativeHeader) + 10, good.size() - 1})
        EXPECT_FALSE(opens(good.substr(0, size))) << size;
    for (const size_t place : {size_t(4), size_t(12), size_t(56), sizeof(NativeHeader)}) {
        // Flips one bit in a fresh copy, so each case has a single damaged byte, the one after
        // place.
        std::string damaged = good;
        damaged[place + 1] ^= 0x40;
        EXPECT_FALSE(opens(damaged)) << place;
    }
}
} // namespace
