// Runs every command on every kind of object and selection. Undo and redo must restore exactly the same drawing, locked
// or hidden objects mustn't change, and disabled commands must do nothing.
#include <functional>

#include "common/drawing/layers.h"
#include "common/drawing/library.h"
#include "drawing/objects/object_cells.h"
#include "drawing/render/test_all_objects.h"
#include "drawing/services/stock_objects.h"
#include "drawing_tools/base/tool_messages.h"
#include "drawing_tools/standard/standard_page.h"
#include "drawing_tools/texts/text_commands.h"
#include "platform/geometry/plane.h"
#include "platform/graphics/test_canvas.h"
#include "platform/objects/data_object.h"

namespace {
using Nodes = std::vector<CStdNode*>;

// One action and what may be expected of it. `effect` selects the checks that expectLaws() makes.
// Commands that can't be asked whether they are enabled keep the default and count as enabled.
struct Command {
    enum Effect {
        sure,    // if it is enabled, it changes something
        unsure,  // may be enabled without having an effect on this selection
        protects // may also change which objects can be selected
    } effect;
    // Not copied, so it must outlive the command, as string literals do.
    const char* name;
    std::function<void()> run;
    std::function<bool()> isEnabled = [] { return true; };
};

// Builds one page with open, locked and hidden objects and a list of selections. The tests run
// commands on these and compare descriptions of the whole drawing. A fixture serves a whole loop
// of commands, so every step has to leave the drawing as it found it.
class EveryCommand : public testing::Test {
protected:
    EveryCommand() {
        page.document->GetVirtualLayers(layers.out());
        // Taken before anything is added, so it holds only the original objects, and the copies
        // made below don't shift its indexes.
        const Nodes first = outermost();
        // The tests rely on the order of these two calls: layer 1 is the locked one and layer 2
        // the hidden one.
        addLayer(first, IVnxVirtualLayers::locked, true);
        addLayer(first, IVnxVirtualLayers::visible, false);
        // A copy that is closed by its own lock while its layer stays open, the third way for an
        // object to be closed.
        choose({first[AllObjects::group]});
        selection.Duplicate(nullptr);
        selection.Lock();

        // The name "all" is compared in CanBeTakenBack, which then also saves the drawing. The
        // nodes are kept for the whole test, so undoing a deletion must bring back the same nodes,
        // not just equal ones.
        selections = {{"nothing", {}}, {"all", first}};
        for (size_t i = 0; i < first.size(); ++i)
            selections.push_back({std::to_string(i), {first[i]}});
        // Pairs each kind with its own kind and with the next one. For i = 0 these are first[0]
        // with first[9] and first[0] with first[10]. For the last i the remainder leads back to
        // first[9].
        for (size_t i = 0; i < AllObjects::kinds; ++i)
            for (const size_t j : {i, (i + 1) % AllObjects::kinds})
                selections.push_back({std::to_string(i) + " and " + std::to_string(j), {first[i], first[9 + j]}});
        // Stores the first node of the current selection, so it must be called right after the
        // command that leaves the new object selected.
        const auto addSelected = [&](const char* name) {
            selections.push_back({name, {selection.GetFirstPosition()}});
        };
        // Works on copies, because grouping the originals would change what the nodes in `first`
        // stand for.
        choose({first[AllObjects::text], first[AllObjects::group]});
        selection.Duplicate(nullptr);
        selection.Group();
        addSelected("a group in a group");
        const tagTRANSFORMMATRIX2D outwards = {.dx = -AllObjects::cell.cx / 2.0};
        choose({first[AllObjects::text]});
        selection.Duplicate(&outwards);
        addSelected("half outside the page");

        services->ThreadAttach();
        // The listener gets a bare pointer to this fixture, so the destructor has to remove it
        // before the fixture goes.
        services->AddListener(answerStyle, this, &listener);
    }
    ~EveryCommand() override {
        // The reverse of the constructor: first the listener, then the thread.
        services->RemoveListener(listener);
        services->ThreadDetach();
    }

    // Answers as a host in which the user has chosen a fill and a pen.
    static void answerStyle(void* context, IUnknown*, uint32_t code, void* data) {
        // Other messages reach this listener too, and only this one carries a DefaultStyleRequest.
        if (code != ToolMessage::defaultStyle || !data) return;
        auto& request = *static_cast<DefaultStyleRequest*>(data);
        // Only fills and pens are answered. A request for another style keeps the answer it came
        // with.
        if (request.style == recordFillStyle)
            request.answer = static_cast<EveryCommand*>(context)->all.sheet.solid(0x20B040);
        if (request.style == recordPenStyle) request.answer = widePen;
    }

    // Adds a layer with copies of two objects, and then locks or hides it.
    void addLayer(const Nodes& objects, int property, intptr_t value) const {
        // AddLayer() takes the position and writes the index of the new layer back to the same
        // variable, which MoveToLayer() then uses.
        int index = 0;
        layers->GetLayerRange(nullptr, &index);
        const int ids[] = {IVnxVirtualLayers::visible, IVnxVirtualLayers::printable};
        // The layer starts out visible and not locked, so that it can take the copies. The
        // property that closes it is set last.
        intptr_t values[] = {true, true};
        EXPECT_EQ(layers->AddLayer(index, &index, ids, values, 2), S_OK);
        choose({objects[AllObjects::rectangle], objects[AllObjects::text]});
        selection.Duplicate(nullptr);
        selection.MoveToLayer(index);
        layers->AccessLayerProperties(true, index, &property, &value, 1);
    }

    Nodes outermost() const {
        Nodes nodes;
        // Members of a group follow it in the same list, so the walk goes on behind the last node
        // of each object. From rectangle, group, a, b, ellipse it takes rectangle, group and
        // ellipse.
        for (CStdNode* node = all.objects().GetFirst(); node; node = lastNodeOf(node)->next())
            nodes.push_back(node);
        return nodes;
    }
    // Replaces the selection. Each node must be selectable, so objects that are locked or on
    // closed layers can't be passed.
    void choose(const Nodes& nodes) const {
        selection.DeselectAll();
        for (const CStdNode* node : nodes)
            EXPECT_EQ(selection.SelectObject(&objectOf(node)->place()), S_OK);
    }

    // ---- comparing drawings ----

    struct Drawing {
        std::string all, closed; // `closed`: the objects that can't be selected
        // Compares both strings. Two drawings with the same objects still differ if another set of
        // them is closed.
        bool operator==(const Drawing&) const = default;
    };
    // Writes the whole document as text, from the master page through every page, layer and node,
    // members of groups included. Two calls give equal results only if the order of the objects is
    // the same too.
    Drawing describe() const {
        Drawing drawing;
        for (const CStdNode* each = all.sheet.data().GetMasterPage(); each; each = each->next())
            for (const CStdNode* layer = pageOf(each)->layers()->GetFirst(); layer; layer = layer->next()) {
                // Marks where a layer begins, so that moving an object to another layer shows even
                // if the order stays. Objects A and B on one layer followed by an empty one give
                // "\nAB\n", one on each layer "\nA\nB".
                drawing.all += '\n';
                for (CStdNode* node = layerOf(layer)->objects()->GetFirst(); node; node = node->next()) {
                    const std::string object = describe(*objectOf(node));
                    drawing.all += object;
                    // One reason is enough to be closed: a locked layer, a hidden layer or a lock
                    // on the object itself. Such objects are in both strings.
                    if (!IsNodeSelectable(notOnLockedLayers | notOnHiddenLayers | notLocked, layer, node))
                        drawing.closed += object;
                }
            }
        return drawing;
    }
    // The data of the object and of its styles.
    std::string describe(const CCustomObject& object) const {
        std::optional<RecordBlock> own;
        EXPECT_EQ(readObject(*object.implementation(), 0, 0, own), S_OK);
        // Takes the length from the header, because the records are binary and may contain zero
        // bytes.
        const auto bytesOf = [](RecordBlock& record) {
            return std::string(static_cast<const char*>(record.data()), record.header()->size);
        };
        // The lock is written separately, so that locking counts as a change whatever the record
        // holds.
        std::string text = (object.locked ? "!" : " ") + bytesOf(*own);
        // An object refers to its styles by id, so a style changed in place would not show in the
        // object's own record. References without a style or without readable data are left out,
        // on every call alike.
        for (uint32_t i = 0; i < own->header()->references; ++i) {
            const auto style = styleOf(all.sheet.styles.get(), referenceAt(*own->header(), i).id);
            uint32_t size = 0;
            if (!style || FAILED(style->GetDataSize(&size))) continue;
            RecordBlock record(size);
            if (style->ReadData(size, record.data()) == S_OK) text += bytesOf(record);
        }
        return text;
    }

    // Paints the page and its surroundings. Checks that nothing is painted outside of GetPageBounds().
    std::vector<uint32_t> paint(IVnxDocument& document) const {
        // One pixel stands for 1000 units, and 40 pixels are added on each side. A page 200000
        // units wide is painted on 280 pixels.
        constexpr int units = 1000, around = 40 * units; // to a pixel
        const RECT shown = grown(page.page, around);
        const TestCanvas canvas(shown.width() / units, shown.height() / units, 32, true);
        const DrawRequest request = {.source = shown, .device = {.quality = DrawDevice::smooth}};
        EXPECT_EQ(document.DrawPage(canvas.dc, {0, 0, canvas.pixels->width, canvas.pixels->height}, request), S_OK);
        // The bounds that the document itself reports. They are compared with the pixels that were
        // really painted.
        RECT contents;
        document.GetPageBounds(1, 0, nullptr, nullptr, &contents);
        std::vector<uint32_t> pixels;
        bool isInside = true;
        for (int y = 0; y < canvas.pixels->height; ++y)
            for (int x = 0; x < canvas.pixels->width; ++x) {
                pixels.push_back(GetPixel(canvas.dc, x, y));
                // Back from the pixel to the document, at its upper left corner.
                const POINT at = {shown.left + x * units, shown.top + y * units};
                // Allows one pixel of blur around the bounds. With contents from 5000 to 9000, the
                // pixels at 4000 and 9000 may be painted, those at 3000 and 10000 may not. The
                // margins look unequal because `at` is the upper left corner of a pixel.
                isInside &= pixels.back() == TestCanvas::ground ||
                            (at.x > contents.left - 2 * units && at.x < contents.right + units &&
                             at.y > contents.top - 2 * units && at.y < contents.bottom + units);
            }
        // Checked once after the loops, so a stray object gives one failure and not one for each
        // pixel.
        EXPECT_TRUE(isInside);
        return pixels;
    }
    // Compares pixels of the saved and the current drawing. It is called after expectLaws(), which
    // ends with the command done again, so the file contains the result of the command.
    void expectSameWhenOpened() const {
        const std::string path = all.folder.path + "/drawing.kmf";
        Holder<IUnknown> opened;
        EXPECT_EQ(Holder<IVnxDocumentFile>::query(page.document.get())->SaveFile(path.c_str(), false), S_OK);
        // ASSERT leaves the function here, since without a document there would be nothing to
        // paint.
        ASSERT_EQ(services->OpenDocument(path.c_str(), opened.out()), S_OK);
        EXPECT_TRUE(paint(*Holder<IVnxDocument>::query(opened.get())) == paint(*page.document));
    }

    // ---- commands ----

    Command ofView(Command::Effect effect, const char* name, int item) const {
        // The closures copy the item but reach the page through `this`, so a command must not
        // outlive its fixture.
        return {effect, name, [=, this] { page.viewCommands.invoke(item); },
                [=, this] { return page.viewCommands.isEnabled(item); }};
    }
    Command ofDocument(Command::Effect effect, const char* name, int item) const {
        return {effect, name, [=, this] { page.commands.invoke(item); },
                [=, this] { return page.commands.isEnabled(item); }};
    }
    // Runs the command while one object is edited, with all of its parts selected.
    Command inside(const char* name, int item, const CommandSet& commands) const {
        // Counts as unsure because not every selection can be edited, or has parts on which the
        // command works. The command set is copied into the closure.
        return {Command::unsure, name, [=, this] {
                    page.commands.invoke(ObjectCommands::editObject);
                    page.viewCommands.invoke(ViewCommands::selectAll);
                    commands.invoke(item);
                    // Ends the editing, so that the description is taken without an open tool and
                    // the next command starts from the default one.
                    page.commands.invoke(ObjectCommands::defaultTool);
                }};
    }
    // Only enabled if the new object would be visible and selectable.
    Command drawing(const char* name, int item, LineKind kind = {}) const {
        return {Command::sure, name,
                [=, this] {
                    // The kind is stored first, so that it is already set when the drawing tool
                    // starts.
                    page.commands.put(item, intptr_t(kind));
                    page.commands.invoke(item);
                    // Draws across 90 by 60 pixels.
                    memoryHost().drag(page.window, {60, 70}, {150, 130});
                    page.commands.invoke(ObjectCommands::defaultTool);
                },
                [this] {
                    // Layers 1 and 2 are closed, which leaves layer 0. With another active layer
                    // expectLaws() demands that drawing changes nothing.
                    int active = 0;
                    layers->GetActiveLayer(&active);
                    return active == 0;
                }};
    }
    // The result of `run` is dropped: a call may fail, as long as the drawing obeys the same laws.
    Command call(const char* name, const std::function<HRESULT()>& run) const { return {Command::unsure, name, run}; }
    std::vector<Command> commands() const;
    void expectLaws(const Command& command) const;

    // Must stay the first member, because `selection` and `all` are initialized from it.
    const StandardPage page;
    IVnxSelection& selection = *page.selection;
    const AllObjects all{page.document};
    Holder<IVnxVirtualLayers> layers;
    std::vector<std::pair<std::string, Nodes>> selections;
    const Holder<IVnxLibraryServices> services = stockObject<IVnxLibraryServices>(CLSID_VnxLibraryServices);
    IVnxLibraryServices::ListenerHandle listener = nullptr;
};

std::vector<Command> EveryCommand::commands() const {
    using enum Command::Effect;
    using Arrange = IVnxSelection;
    const auto paste = [this] {
        const auto file = Holder<IVnxDocumentFile>::query(page.document.get());
        const tagVNXCOPYOPTIONS options{.metafile = 0, .bitmap = 0};
        Holder<IDataObject> copied;
        // Only S_OK goes on to paste. Any other result, for example for an empty selection, is
        // returned with the drawing untouched.
        const HRESULT result = file->CreateDataObject(copied.out(), &options);
        return result == S_OK ? file->Paste(1, -1, copied.get(), 0, &options) : result;
    };
    const auto distort = [this] {
        const RECT& box = page.page;
        const ObjectFrame from = frameAround(box);
        ObjectFrame to = from;
        // Moves two corners of a frame around the page and keeps the others. On a page of 800 by
        // 400 one goes down by 50 and one left by 100. The frame belongs to the page, so the same
        // distortion applies to every selection.
        to[1].y += box.height() / 8;
        to[2].x -= box.width() / 8;
        return selection.ApplyToObjects(from.data(), to.data());
    };
    // A command may be `sure` only if its enabled state is exact. Bringing to front is not: an
    // object that is already in front stays where it is. Only locking and unlocking may change
    // which objects are closed.
    return {
        ofView(sure, "flip", ViewCommands::flipSideways),
        ofView(sure, "group", ViewCommands::group),
        ofView(unsure, "ungroup", ViewCommands::ungroup), // also enabled for blends
        ofView(sure, "duplicate", ViewCommands::duplicate),
        ofView(sure, "delete", ViewCommands::deleteObjects),
        ofView(protects, "lock", ViewCommands::lock),
        ofView(protects, "unlock all", ViewCommands::unlockAll),
        ofView(unsure, "to front", ViewCommands::bringToFront),
        ofView(unsure, "forward", ViewCommands::bringForward),
        ofView(unsure, "backward", ViewCommands::sendBackward),
        ofView(unsure, "to back", ViewCommands::sendToBack),
        ofView(sure, "to layer", ViewCommands::moveToLayer),
        ofView(sure, "to curves", ViewCommands::convertToCurves),
        ofView(sure, "combine", ViewCommands::combine),
        ofView(unsure, "break apart", ViewCommands::breakApart), // also enabled for curves with a single path
        ofView(sure, "blend", ViewCommands::blend),
        ofView(sure, "unblend", ViewCommands::unblend),
        ofView(sure, "swap blend", ViewCommands::swapBlend),
        ofView(unsure, "text to path", ViewCommands::textToPath), // also enabled for pictures, which have no outline
        ofView(unsure, "straighten text", ViewCommands::straightenText),
        ofView(unsure, "straighten", ViewCommands::clearDistortion),
        ofDocument(sure, "unite", ObjectCommands::uniteShapes),
        ofDocument(sure, "intersect", ObjectCommands::intersectShapes),
        ofDocument(sure, "negative", ObjectCommands::lastEffect),
        ofDocument(unsure, "fill", ObjectCommands::applyFill),
        ofDocument(unsure, "pen", ObjectCommands::applyPen),
        ofDocument(unsure, "shadow", ObjectCommands::applyShadow),
        ofDocument(unsure, "transparency", ObjectCommands::applyTransparency),
        call("align", [this] { return selection.Arrange(Arrange::align, Arrange::centerX, Arrange::toPage); }),
        call("same size", [this] { return selection.Arrange(Arrange::sameSize, Arrange::largestWidth, 0); }),
        call("distribute",
             [this] { return selection.Arrange(Arrange::distributeSorted, Arrange::equalGapsY, Arrange::toPage); }),
        call("distort", distort),
        call("copy along path", [this] { return selection.CopyAlongPath(3, true, false); }),
        call("copy and paste", paste),
        inside("bold letters", TextCommands::bold, page.commands),
        inside("letters to the right", TextCommands::alignRight, page.commands),
        inside("fill inside", ObjectCommands::applyFill, page.commands),
        inside("pen inside", ObjectCommands::applyPen, page.commands),
        inside("round corners", ObjectCell::cornerKind + 1, page.commands),
        inside("insert nodes", ObjectCommands::insertNodes, page.commands),
        inside("break at nodes", ObjectCommands::breakAtNodes, page.commands),
        inside("delete inside", ViewCommands::deleteObjects, page.viewCommands),
        inside("to curves inside", ViewCommands::convertToCurves, page.viewCommands),
    };
}

// Runs the command once on the current selection, then undoes and repeats it. It leaves the
// command done, so the caller has to undo it before the next one.
void EveryCommand::expectLaws(const Command& command) const {
    // Empties the list, so that the Undo() below can only meet this command and reports S_FALSE if
    // it recorded nothing.
    page.undo->Flush(false);
    page.document->SetModified(false);
    const Drawing before = describe();
    // Asked before running, because the command may change the selection on which the answer
    // depends.
    const bool isEnabled = command.isEnabled();
    // Also run when disabled, to see that it then does nothing.
    command.run();
    const Drawing after = describe();
    const bool hasChanged = after.all != before.all;
    EXPECT_TRUE(command.effect == Command::protects || after.closed == before.closed);
    EXPECT_TRUE(isEnabled || !hasChanged);
    // An enabled command that changes nothing fails only if it is `sure`. With `unsure` or
    // `protects` the same outcome passes.
    EXPECT_TRUE(!isEnabled || hasChanged || command.effect != Command::sure);

    // Has to come before Undo(). A command without effect must not mark the document as modified
    // either.
    EXPECT_EQ(all.sheet.data().IsDirty(false), hasChanged);

    // One step must take everything back. A command that records two steps fails at the comparison
    // below, one that records an empty step fails here.
    EXPECT_EQ(page.undo->Undo(), hasChanged ? S_OK : S_FALSE);
    EXPECT_TRUE(describe() == before) << "undone";
    EXPECT_EQ(page.undo->Redo(), hasChanged ? S_OK : S_FALSE);
    EXPECT_TRUE(describe() == after) << "done again";
}

TEST_F(EveryCommand, CanBeTakenBack) {
    // Inside this test `all` is the list of commands and hides the member of the same name.
    const std::vector<Command> all = commands();
    for (const auto& [name, nodes] : selections)
        for (const Command& command : all) {
            SCOPED_TRACE(std::string(command.name) + ", " + name);
            choose(nodes);
            expectLaws(command);
            // With everything selected, one file shows the result for all these objects at once.
            if (name == "all") expectSameWhenOpened();
            // Takes back what expectLaws() has done again. Otherwise the next command could meet
            // nodes that were deleted or changed. If nothing was recorded, this does nothing.
            page.undo->Undo();
        }
}

// The chosen shapes lie on an open layer while the active one is closed. A command that put its
// new objects into the active layer would change `closed`, and expectLaws() would notice.
TEST_F(EveryCommand, PutsNothingIntoClosedLayers) {
    const std::vector<Command> all = commands();
    const Nodes shapes = {outermost()[AllObjects::rectangle], outermost()[AllObjects::ellipse]};
    for (const int active : {1, 2})
        for (const Command& command : all) {
            SCOPED_TRACE(std::string(command.name) + ", active layer " + std::to_string(active));
            // Set before expectLaws() clears the undo list and the modified mark, so the switch
            // isn't counted as part of the command.
            layers->SetActiveLayer(active);
            choose(shapes);
            expectLaws(command);
            page.undo->Undo();
        }
}

// On layer 0 drawing is enabled and must add something. On layers 1 and 2 the same drag must leave
// the drawing unchanged.
TEST_F(EveryCommand, NewObjectsAreSeenAndCanBeTakenBack) {
    for (const int active : {0, 1, 2}) {
        layers->SetActiveLayer(active);
        for (const Command& command : {drawing("line", ObjectCommands::drawLine, LineKind::freehand),
                                       drawing("table", ObjectCommands::drawTable)}) {
            SCOPED_TRACE(std::string(command.name) + ", active layer " + std::to_string(active));
            expectLaws(command);
            page.undo->Undo();
        }
    }
}
} // namespace
