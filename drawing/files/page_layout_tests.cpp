// Tests for filling a template, as the publishing program does it: copied texts get other characters, and pictures are
// added by their paths.
#include "drawing/files/test_files.h"
#include "imaging/core/formats.h"
#include "imaging/core/saving.h"
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/base/text.h"
#include "platform/objects/data_object.h"

namespace {
// Copies a text from one document to another, then adds a picture and replaces the text's
// characters through raw records. Each batch of records needs a target that is created before and
// freed after it. Style records come before the objects that refer to them, and the text has to be
// selected before its characters are sent. At the end the document is saved and its size compared
// with that of the picture file.
class PageLayouts : public DocumentTest {};

TEST_F(PageLayouts, GetTheirTextsAndPicturesFromRecords) {
    TestDocument layout, page;
    addText(*layout.document, 1, 0);
    layout.selection->SelectAll(1);
    Holder<IDataObject> texts;
    const tagVNXCOPYOPTIONS options = {36, 1, 1, 0, 0, 0, 0, 0, 0};
    ASSERT_EQ(fileOf(layout.document.get())->CreateDataObject(texts.out(), &options), S_OK);
    const auto file = fileOf(page.document.get());
    ASSERT_EQ(file->Paste(1, 0, texts.get(), 0, &options), S_OK);

    // The picture's style gets an id, to which the object then refers.
    const TestFolder folder;
    const std::string path = folder.path + "/a.jpg";
    const OwnedImage image(KBLCreateImage(300, 200, 24));
    ASSERT_TRUE(KBLSaveImage(image.get(), path.c_str(), jpegFormat, 0, 80, nullptr));
    CRecordTarget* target = nullptr;
    ASSERT_EQ(file->CreateImportTarget(&target), S_OK);
    // Nine numbers of 4 bytes make the 36 bytes that the first one states.
    int32_t place[] = {36, recordPosition, 0, 0, 0, 0, -1, 1, 0};
    EXPECT_EQ(file->PutRecord(reinterpret_cast<tagVNXTRANSPORTHEADER*>(place), 0, target), S_OK);
    // The path begins at byte 40 and is followed by a zero, so a path of 10 characters needs 51
    // bytes.
    const auto size = uint32_t(41 + path.size());
    RecordBlock picture(size);
    RecordWriter named(picture.data(), recordBitmapStyle, size);
    named.header()->reserved = 1;
    // Byte 36 holds the place where the path begins.
    named.put(36, 40);
    named.putBytes(40, path.data(), path.size());
    EXPECT_EQ(file->PutRecord(picture.header(), 0, target), S_OK);
    // PutRecord has written the new style's id into the record passed to it. The object's record
    // below copies this id, so it can't be built any earlier.
    ASSERT_GE(picture.header()->ownStyle, 0);
    // Twenty numbers make 80 bytes. The frame's corners run from 0, 0 over 3000, 0 and 3000, 2000
    // to 0, 2000, which keeps the picture's ratio of 300 to 200.
    int32_t shown[] = {80,
                       recordBitmap,
                       1,
                       1,
                       72,
                       76,
                       -1,
                       3000,
                       2000,
                       0,
                       0,
                       3000,
                       0,
                       3000,
                       2000,
                       0,
                       2000,
                       2,
                       picture.header()->ownStyle,
                       bitmapRole};
    EXPECT_EQ(file->PutRecord(reinterpret_cast<tagVNXTRANSPORTHEADER*>(shown),
                              IVnxRecordSink::selectInserted | IVnxRecordSink::deselectFirst, target),
              S_OK);
    EXPECT_EQ(file->FreeTarget(target), S_OK);

    // Selects the text and replaces its characters.
    CStdNode* const layer = pageOf(page.data().GetPage(1))->layers()->GetFirst();
    CStdNode* node = layerOf(layer)->objects()->GetFirst();
    // Searches the first layer for a text; the picture is among its neighbours by now.
    while (node && objectOf(node)->kind() != ObjectKind::text)
        node = node->next();
    ASSERT_TRUE(node);
    const tagOBJECTDATA text = {layer, page.data().GetPage(1), node, objectOf(node)};
    // The picture was selected when it was inserted. The next record goes to the selection, so the
    // text must be alone in it.
    page.selection->DeselectAll();
    page.selection->SelectObject(&text);
    // The line break separates two paragraphs, which are read back one by one below.
    const std::u16string characters = toUtf16("Page 1 of 2\r\n27. 12. 2026");
    // The 25 characters and a closing zero take 2 bytes each, after a head of 28: 28 + 2 * 26 =
    // 80.
    const auto length = uint32_t(28 + 2 * (characters.size() + 1));
    RecordBlock record(length);
    RecordWriter(record.data(), recordPageTexts, length).putBytes(28, characters.data(), characters.size() * 2);
    ASSERT_EQ(file->CreateImportTarget(&target), S_OK);
    EXPECT_EQ(file->PutRecord(record.header(), IVnxRecordSink::toSelection, target), S_OK);
    EXPECT_EQ(file->FreeTarget(target), S_OK);
    Holder<IVnxStyleList> styles;
    page.document->GetStyleTable(styles.out());
    // The style is asked for after the record has been put, since the text may refer to another
    // style by then.
    const StyledText now = readText(styles.get(), text.object->implementation()->GetStyle(textRole));
    ASSERT_EQ(now.size(), 2u);
    EXPECT_EQ(now[0].runs[0].text, "Page 1 of 2");
    EXPECT_EQ(now[1].runs[0].text, "27. 12. 2026");

    // The saved file contains the original picture file, not its pixels.
    const std::string saved = folder.path + "/a.kmp";
    ASSERT_EQ(file->SaveFile(saved.c_str(), true), S_OK);
    // Uncompressed, the pixels would take 300 * 200 * 3 = 180,000 bytes, far more than the 20,000
    // allowed for everything besides the picture file.
    EXPECT_LT(fileInfo(saved)->size, fileInfo(path)->size + 20'000);
}
} // namespace
