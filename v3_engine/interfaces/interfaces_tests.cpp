// Drawings are created, changed, saved and opened only by calls of the interfaces, as by other programs.
#include "platform/base/file.h"
#include "platform/base/test_folder.h"
#include "platform/desktop/memory_host.h"
#include "platform/graphics/printing.h"
#include "platform/objects/component.h"
#include "platform/windows/test_window.h"
#include "v3_engine/document/document.h"
#include "v3_engine/editing/editors.h"
#include "v3_engine/interfaces/test_calls.h"
#include "v3_engine/tables/table.h"
#include "v3_engine/views/interfaces.h"

namespace {
// The queried reference is released at the end of the statement, so the result is valid only as
// long as `calls` holds its document.
CV3DocData& dataOf(const Calls& calls) {
    return *static_cast<CV3Document&>(*Holder<IPersistStorage>::query(calls.document.get())).GetData();
}
} // namespace

// One program builds and saves a drawing and others open the files. The painted pictures are
// compared, so anything lost on the way that can be seen makes the test fail.
TEST(Interfaces, drawingsAreBuiltSavedAndOpened) {
    const TestFolder folder;
    const std::string path = folder.path + "/built.kmf", backup = folder.path + "/built.~km";
    Calls built;
    built.start();
    const std::vector<uint8_t> empty = paint(built);
    draw(built);
    EXPECT_EQ(8u, built.countObjects());
    const std::vector<uint8_t> shown = paint(built);
    EXPECT_NE(empty, shown);
    // A drawing that was never saved has no file of its own, so saving without a path needs a name
    // first.
    EXPECT_EQ(V3_E_NONAME, built.application->SaveFile(nullptr, IV3Application::saveOwn, nullptr));
    // Starts as true, so that it stays true if the callback isn't called and becomes false only
    // when the document reports that it was saved.
    BOOL modified = true;
    built.document->SetModifiedCallback([](BOOL now, void* to) { *static_cast<BOOL*>(to) = now; }, &modified);
    // The path is that of the drawing, but a backup goes beside it with the ending ".~km". It
    // doesn't count as saving: the document stays modified and the drawing's own file isn't
    // created.
    ASSERT_EQ(S_OK, built.application->SaveFile(path.c_str(), IV3Application::saveBackup, nullptr));
    EXPECT_TRUE(modified);
    EXPECT_TRUE(fileExists(backup));
    EXPECT_TRUE(dataOf(built).file.preview.empty()) << "it would only take time";
    EXPECT_FALSE(fileExists(path));
    // Only this call creates the file, makes the preview and reports the document as saved.
    ASSERT_EQ(S_OK, built.application->SaveFile(path.c_str(), IV3Application::saveAs, nullptr));
    EXPECT_FALSE(modified);
    EXPECT_FALSE(dataOf(built).file.preview.empty());
    // Saves again to the same file, which is open.
    ASSERT_EQ(S_OK, built.application->SaveFile(nullptr, IV3Application::saveOwn, nullptr));

    Calls opened;
    ASSERT_EQ(S_OK, opened.application->OpenFile(path.c_str(), 0x21, nullptr, nullptr, nullptr));
    // This program doesn't call start(), so it has to create the mapper for painting itself.
    ASSERT_EQ(S_OK, opened.document->CreateMapper(&opened.mapper, CV3Unit::millimetres));
    EXPECT_EQ(shown, paint(opened));

    const std::string neutral = folder.path + "/neutral.kmf";
    // The layer now has a Czech name. With neutralNames the file must still contain "Main", which
    // is what the program opening it finds.
    dataOf(built).ModifyLayer("Main", {"Hlavní"}, {});
    constexpr uint32_t flags = IV3Application::saveAs | IV3Application::neutralNames;
    ASSERT_EQ(S_OK, built.application->SaveFile(neutral.c_str(), flags, nullptr));
    Calls abroad;
    ASSERT_EQ(S_OK, abroad.application->OpenFile(neutral.c_str(), 0x21, nullptr, nullptr, nullptr));
    EXPECT_EQ(std::vector<std::string>{"Main"}, dataOf(abroad).GetLayerNames());
}

// If the new file can't be written, the old one stays complete.
TEST(Interfaces, aFailedSaveKeepsTheOldFile) {
    const TestFolder folder;
    const std::string path = folder.path + "/kept.kmf";
    Calls calls;
    calls.start();
    ASSERT_EQ(S_OK, calls.application->SaveFile(path.c_str(), IV3Application::saveAs, nullptr));
    // The size of the file with the empty drawing. Objects are added before the next save, so a
    // file that was replaced would have another size.
    const auto before = fileInfo(path);
    draw(calls);
    struct Stop final : Component<IV3Progress> {
        HRESULT ShowProgress(BOOL) override { return S_OK; }
        HRESULT SetProgressText(const char*) override { return S_OK; }
        // Lets the save begin and stops it on the way: at 40 percent it goes on, at 41 it ends.
        HRESULT Progress(int32_t percent, int32_t) override { return percent > 40 ? stop : S_OK; }
    };
    const auto stop = Holder<IV3Progress>::take(new Stop);
    calls.application->AttachProgressSink(stop.get());
    EXPECT_TRUE(FAILED(calls.application->SaveFile(nullptr, IV3Application::saveOwn, nullptr)));
    Holder<IV3Progress> detached;
    EXPECT_EQ(S_OK, calls.application->DetachProgressSink(detached.out()));
    // The first call gave the receiver back; the second finds none, fails and leaves the holder
    // empty.
    EXPECT_EQ(E_FAIL, calls.application->DetachProgressSink(detached.out()));
    EXPECT_FALSE(detached);
    EXPECT_EQ(before->size, fileInfo(path)->size);
    // An equal size alone doesn't prove that the file is complete, so another program opens it as
    // well.
    Calls opened;
    EXPECT_EQ(S_OK, opened.application->OpenFile(path.c_str(), 0x21, nullptr, nullptr, nullptr));
}

TEST(Interfaces, pagesAndLayers) {
    Calls calls;
    // Before start() the document is neither new nor loaded, so it has no pages to count or to add
    // to.
    EXPECT_EQ(-1, calls.document->GetPageCount());
    EXPECT_EQ(E_UNEXPECTED, calls.document->AddPage(1));
    calls.start();
    IV3Document& document = *calls.document;
    const int32_t pages = document.GetPageCount();
    EXPECT_EQ(S_OK, document.AddPage(1));
    EXPECT_EQ(pages + 1, document.GetPageCount());
    // Page 2 can be deleted again and again because the pages behind it move up.
    while (document.GetPageCount() > 1)
        EXPECT_EQ(S_OK, document.DeletePage(2));
    // Pages that exist but must stay give E_FAIL, while a page number that doesn't exist gives
    // E_INVALIDARG.
    EXPECT_EQ(E_FAIL, document.DeletePage(1));
    EXPECT_EQ(E_FAIL, document.DeletePage(0));
    EXPECT_EQ(E_INVALIDARG, document.DeletePage(7));

    EXPECT_EQ(S_OK, document.AddLayer("Notes", "Main"));
    EXPECT_EQ(V3_E_NAMEINUSE, document.AddLayer("Notes", nullptr));
    EXPECT_EQ(E_FAIL, document.AddLayer("", nullptr));
    EXPECT_EQ(V3_E_NOLAYER, document.AddLayer("More", "Missing"));
    // "Notes" takes 5 bytes and the terminating zero a sixth. A size of 5 is therefore refused and
    // leaves "kept" in the buffer, while 6 is just enough.
    char name[6] = "kept";
    EXPECT_EQ(V3_E_BUFFER, document.GetLastLayerName(name, 5));
    EXPECT_STREQ("kept", name);
    EXPECT_EQ(S_OK, document.GetLastLayerName(name, 6));
    EXPECT_STREQ("Notes", name);
    // The end of the list is S_FALSE, which SUCCEEDED accepts, so loops over layers must compare
    // with S_OK.
    EXPECT_EQ(S_FALSE, document.GetNextLayerName(name, 6, "Notes"));
    EXPECT_STREQ("", name);
    EXPECT_EQ(S_OK, document.DeleteLayer("Notes"));
    EXPECT_EQ(V3_E_ONLYLAYER, document.DeleteLayer("Main"));
}

// Moves objects between two layers, first one by one through their references and then as a group
// through the selection.
TEST(Interfaces, objectsAreTakenOutAndPutElsewhere) {
    Calls calls;
    calls.start();
    draw(calls);
    IV3Objects& objects = *calls.objects;
    ASSERT_EQ(S_OK, calls.document->AddLayer("Other", nullptr));
    CV3Place other;
    ASSERT_EQ(S_OK, calls.document->FindLayer(&other, 1, "Other"));
    V3ObjectRef ref, none;
    EXPECT_EQ(S_FALSE, objects.GetFirstObject(&ref, &other));
    ASSERT_EQ(S_OK, objects.GetFirstObject(&ref, &calls.layer));
    // An object that is still in a layer can't be inserted a second time.
    EXPECT_EQ(E_INVALIDARG, objects.InsertObject(&ref, &other, nullptr));
    // The reference keeps the object after it is deleted, so the same object can be inserted into
    // the other layer. Of the 8 drawn objects, 7 remain in the first one.
    EXPECT_EQ(S_OK, objects.DeleteObject(&ref));
    EXPECT_EQ(S_OK, objects.InsertObject(&ref, &other, nullptr));
    EXPECT_EQ(7u, calls.countObjects());
    V3ObjectRef lowest, first;
    ASSERT_EQ(S_OK, objects.GetFirstObject(&lowest, &calls.layer));
    ASSERT_EQ(S_OK, objects.DeleteObject(&lowest));
    ASSERT_EQ(S_OK, objects.InsertObject(&lowest, &calls.layer, nullptr));
    ASSERT_EQ(S_OK, objects.GetFirstObject(&first, &calls.layer));
    EXPECT_EQ(lowest.object, first.object) << "without a neighbour it is the lowest one";
    // A reference without an object gives -1 instead of failing.
    EXPECT_EQ(-1, objects.GetPenWidth(&none, calls.mapper));

    EXPECT_EQ(S_OK, objects.SelectAll(1));
    EXPECT_EQ(S_OK, objects.GroupSelection());
    uint32_t count = 0;
    // Values that aren't wanted can be null. The count is compared with the one after the move, so
    // the group must still be selected then.
    EXPECT_EQ(S_OK, objects.GetSelectionInfo(nullptr, &count, nullptr, nullptr, nullptr, nullptr));
    const std::vector<uint8_t> before = paint(calls);
    EXPECT_EQ(S_OK, objects.MoveSelectionToLayer("Other"));
    EXPECT_EQ(0u, calls.countObjects());
    uint32_t moved = 0;
    EXPECT_EQ(S_OK, objects.GetSelectionInfo(nullptr, &moved, nullptr, nullptr, nullptr, nullptr));
    EXPECT_EQ(count, moved);
    // The objects lie in another layer now but must look the same.
    EXPECT_EQ(before, paint(calls));
    // The parts of the group stay selected, so the next call deletes them all and leaves the layer
    // empty.
    EXPECT_EQ(S_OK, objects.UngroupSelection());
    EXPECT_EQ(S_OK, objects.DeleteSelection(1));
    EXPECT_EQ(S_FALSE, objects.GetFirstObject(&ref, &other));
}

// A receiver that keeps only the latest text shows what the host is told when the selection
// changes.
TEST(Interfaces, hostsAreToldWhatIsSelected) {
    struct StatusLine final : Component<IV3Notify> {
        HRESULT Notify(intptr_t, intptr_t) override { return S_OK; }
        HRESULT ShowStatusText(int32_t pane, const char* text) override {
            // The pane's number is put in front, so that one comparison checks both the pane and
            // the text.
            shown = std::to_string(pane) + ' ' + text;
            return S_OK;
        }
        std::string shown;
    };
    const auto line = Holder<StatusLine>::take(new StatusLine);
    Calls calls;
    calls.start();
    draw(calls);
    // Nothing may be selected before the receiver is set, so that the text below comes from the
    // one object selected afterwards.
    EXPECT_EQ(S_OK, calls.objects->DeselectAll());
    EXPECT_EQ(S_OK, calls.application->SetNotifySink(line.get()));
    V3ObjectRef ref;
    EXPECT_EQ(S_OK, calls.objects->GetFirstObject(&ref, &calls.layer));
    EXPECT_EQ(S_OK, calls.objects->SelectObject(&ref));
    EXPECT_EQ("5 Rectangle on Main", line->shown);
    EXPECT_EQ(S_OK, calls.objects->DeselectAll());
    EXPECT_EQ("5 ---", line->shown);
    EXPECT_EQ(S_OK, calls.application->ClearNotifySink());
    EXPECT_EQ(S_OK, calls.objects->SelectAll(1));
    // After the receiver is removed, selecting everything must leave the last text as it was.
    EXPECT_EQ("5 ---", line->shown);
}

// The part is 2000 wide and 1000 high, so in 100 by 100 pixels one pixel stands for 20 units. It
// fills the whole width but only 50 rows, from 25 to 75, with equal strips above and below. No
// drawing has to be open for this.
TEST(Interfaces, partsAreFittedIntoTheMiddle) {
    const Calls calls;
    const auto mapping = Holder<IV3Mapping>::query(calls.document.get());
    const RECT device{0, 0, 100, 100};
    const RulerRect wide{0, 2000, 0, 1000};
    POINT pixel;
    RealPoint place{1000, 500};
    // The last argument gives the direction: false turns the place into a pixel, true the pixel
    // into a place. The middle of the part, 1000 and 500, lands on pixel 50, 50.
    EXPECT_EQ(S_OK, mapping->MapPoint(&device, &wide, &pixel, &place, false));
    EXPECT_EQ((POINT{50, 50}), pixel);
    // Row 25 is where the fitted part begins, so it must give 0 although it isn't the device's
    // first row.
    pixel = {0, 25};
    EXPECT_EQ(S_OK, mapping->MapPoint(&device, &wide, &pixel, &place, true));
    EXPECT_EQ(0, place.y);
}

TEST(Interfaces, pagesArePrintedUntilSomebodyStopsThem) {
    const TestFolder folder;
    Calls calls;
    calls.start();
    draw(calls);
    struct Count final : Component<IV3Progress> {
        HRESULT ShowProgress(BOOL) override { return S_OK; }
        HRESULT SetProgressText(const char*) override { return S_OK; }
        HRESULT Progress(int32_t percent, int32_t) override {
            last = percent;
            // Percentages end at 100, so the initial limit of 1000 lets a print run to its end.
            return percent >= most ? stop : S_OK;
        }
        int32_t most = 1000, last = 0;
    };
    const auto count = Holder<Count>::take(new Count);
    calls.application->AttachProgressSink(count.get());
    const V3Output output;
    V3PrintSettings settings;
    const auto print = [&] {
        // Each print gets a printer context of its own, which is deleted whether the print was
        // finished or stopped.
        const HDC printer = CreatePrinterDC({.outputFile = folder.path + "/printed.pdf"});
        const HRESULT result = calls.document->Print(printer, &output, &settings, "Drawing", "Printing");
        DeleteDC(printer);
        return result;
    };
    EXPECT_EQ(S_OK, print());
    EXPECT_EQ(100, count->last);
    EXPECT_TRUE(fileExists(folder.path + "/printed.pdf"));
    // The second print gets a limit it must reach on the way, and Print reports the stop as
    // E_ABORT.
    count->most = 30;
    EXPECT_EQ(E_ABORT, print());
    calls.application->DetachProgressSink(nullptr);
}

// Applies each change to every object, also to kinds it isn't meant for, and takes it back. The
// picture must then be the same as before.
TEST(Interfaces, looksAndTextsCanBeTakenBack) {
    Calls calls;
    calls.start();
    draw(calls);
    IV3Objects& objects = *calls.objects;
    CV3DocData& data = dataOf(calls);
    V3ObjectRef each;
    for (HRESULT found = objects.GetFirstObject(&each, &calls.layer); found == S_OK;
         found = objects.GetNextObject(&each, &calls.layer))
        // Letters can have another look than their path.
        if (const CV3LetterLook* letters = each.Get()->GetLetterLook()) {
            // Gives the letters a look unlike that of their path. If both were alike, a mistake
            // that confuses them when a change is taken back wouldn't show in the picture.
            CV3LetterLook other = *letters;
            other.fill.SetKind(CV3Fill::solid);
            other.fill.color = CV3Color(RGB(200, 0, 200));
            other.pen.width = 200;
            // Null means that no undo place is given: this is part of the initial drawing, not one
            // of the changes under test.
            each.Get()->SetLetterLook(other, nullptr);
        }
    const std::vector<uint8_t> drawn = paint(calls);
    const std::function<void(const V3ObjectRef&)> changes[] = {
        [&](const V3ObjectRef& ref) { objects.SetFillColor(&ref, RGB(0, 200, 0)); },
        [&](const V3ObjectRef& ref) {
            // Some of the changes make two calls, which can leave more than one undo step.
            objects.SetPenStyle(&ref, 0);
            objects.SetPenWidth(&ref, 3, calls.mapper);
        },
        [&](const V3ObjectRef& ref) {
            objects.SetShadowParam1(&ref, CV3Shadow::colored);
            objects.SetShadowParam2(&ref, calls.mapper, 9);
        },
        [&](const V3ObjectRef& ref) { objects.SetParagraphText(&ref, calls.mapper, "more ž я ", nullptr, 3); },
        [&](const V3ObjectRef& ref) { objects.SetArtText(&ref, calls.mapper, "else", nullptr, false); },
        [&](const V3ObjectRef& ref) { objects.TableCellCommand(&ref, clearCell, 1, 1); },
    };
    for (const auto& change : changes) {
        V3ObjectRef ref;
        // At least one object must look different after the change. Otherwise a call that does
        // nothing would pass, as there would be nothing to take back.
        bool isSeen = false;
        for (HRESULT found = objects.GetFirstObject(&ref, &calls.layer); found == S_OK;
             found = objects.GetNextObject(&ref, &calls.layer)) {
            data.ClearUndo();
            change(ref);
            isSeen |= paint(calls) != drawn;
            // Takes back every step there is, because their number depends on the change and on
            // the object.
            while (data.TakeBackStep()) {
            }
            EXPECT_EQ(drawn, paint(calls)) << &change - changes << " of " << ref.Get()->GetTypeCode();
        }
        EXPECT_TRUE(isSeen) << &change - changes;
    }
}

TEST(Interfaces, aColourOfAGradientReplacesTheOneAtItsPosition) {
    Calls calls;
    calls.start();
    V3ObjectRef ref;
    const V3Corners corners = box(20, 20, 90, 60);
    ASSERT_EQ(S_OK, calls.objects->CreateRectangle(&ref, calls.mapper, &corners, 2, 8));
    // The stops are added out of order and two share position 50. The result must be sorted by
    // position, with 9 in place of 8: 1 at 0, 9 at 50 and 7 at 100.
    for (const auto& [color, position] : {std::pair(7, 100), {8, 50}, {9, 50}, {1, 0}})
        calls.objects->AddFillStop(&ref, COLORREF(color), position);
    std::vector<COLORREF> colors;
    for (const CV3ColorStop& stop : ref.Get()->GetFill().stops)
        colors.push_back(stop.color.GetRGB());
    EXPECT_EQ((std::vector<COLORREF>{1, 9, 7}), colors);
}

// Runs table commands without an editor, with an editor but no selected cells, with cells
// selected, and while a text is being written.
TEST(Interfaces, commandsReachTheSelectedCells) {
    Calls calls;
    calls.start();
    draw(calls);
    IV3Objects& objects = *calls.objects;
    CV3DocData& data = dataOf(calls);
    V3ObjectRef table;
    ASSERT_EQ(S_OK, objects.GetFirstObject(&table, &calls.layer));
    while (table.Get()->GetTypeCode() != CV3Table::typeCode)
        ASSERT_EQ(S_OK, objects.GetNextObject(&table, &calls.layer));
    // Reads the grid anew at each use, since the commands in between change it.
    const auto grid = [&]() -> const CV3TableGrid& { return dynamic_cast<const CV3Table&>(*table.Get()).GetGrid(); };
    const int32_t size = 30;
    const auto run = [&](int32_t code) { return objects.TableCommand(&table, 0, code, 0, 1, &size, 0); };
    // These commands work on selected cells, and without an editor there are none.
    for (const int32_t code : {textSize, copyCells, cutCells, pasteCells})
        EXPECT_EQ(E_FAIL, run(code)) << code;

    const TestWindow window("view", {0, 0, 400, 500}, {.style = WS_VISIBLE | WS_POPUP});
    Holder<IV3View> view;
    Holder<IV3Views>::query(calls.document.get())->CreateView(view.out(), window);
    view->SetCurrentPage(1);
    startEditing(data, editorFor(table, data, dynamic_cast<V3EditView&>(*view)));
    EXPECT_EQ(E_FAIL, run(textSize)) << "nothing is selected";
    data.editor->Run(V3EditCommand::selectAll);
    EXPECT_EQ(S_OK, run(textSize));
    // A cell other than the first one shows that the size reached the whole selection.
    EXPECT_EQ(size, grid().GetTextStyle(grid().GetCell(2, 1))->size);
    EXPECT_EQ(S_OK, run(cutCells));
    EXPECT_EQ("", grid().GetCell(0, 0).text);
    EXPECT_EQ(S_OK, run(pasteCells));
    EXPECT_EQ("Cell", grid().GetCell(0, 0).text);
    // The letter is still in the editor when its row is deleted, and the command must work
    // nevertheless.
    data.editor->Letter('x');
    EXPECT_EQ(S_OK, run(deleteRow)) << "the text that is being written";
    // Sent to the window with the focus, as a real key would be, so the editor must still be open
    // and have the focus after the row was deleted.
    SendMessage(GetFocus(), WM_CHAR, 'y');
    EXPECT_EQ(S_OK, run(insertRow));
    // The new row is inserted in front, so the cell being written moves from row 0 to row 1. One
    // row was deleted and one inserted, which makes 3 again.
    EXPECT_EQ("y", grid().GetCell(0, 1).text) << "what was being written moves with its cell";
    EXPECT_EQ(3u, grid().rows.size());
    stopEditing(data);
    // Ending the editor must not write its text to the first cell, which belongs to the new row
    // now.
    EXPECT_EQ("", grid().GetCell(0, 0).text);
    // Unlike the commands for selected cells, deleting a row works without an editor.
    EXPECT_EQ(S_OK, run(deleteRow));
    EXPECT_EQ(2u, grid().rows.size());

    CV3TableGrid wide = grid();
    // Ends at exactly 1201 columns. The grid is a copy and is put into the table without an undo
    // place.
    while (wide.columns.size() < 1201)
        wide.InsertColumn(0, 1000);
    dynamic_cast<CV3Table&>(*table.Get()).SetGrid(wide, nullptr);
    int warnings = 0;
    // Must be queued before the command runs, because the command returns only after its warning
    // is closed, and this key press closes it.
    memoryHost().later([&] {
        ++warnings;
        memoryHost().press(VK_RETURN);
    });
    EXPECT_EQ(S_OK, run(insertColumn)) << "more than have letters are said to be too many";
    EXPECT_EQ(1, warnings);
}
