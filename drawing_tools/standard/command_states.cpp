/*
 * Finds out which commands suit a selection. Tables pair questions to the selection with command
 * items, and enable() asks a whole table in one call and passes on the answers. enableCommands()
 * then overrides some answers and adds the commands that depend on the number and kind of the
 * selected objects. The overrides must follow the tables, which would otherwise undo them.
 */
#include "drawing_tools/standard/command_states.h"

#include <span>
#include <vector>

#include "common/drawing/objects.h"
#include "common/drawing/selection.h"
#include "drawing/document/draw_object.h"
#include "drawing/document/transport_record.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing_tools/base/tool_commands.h"

namespace {
using namespace ObjectCommands;

// Several items may share one question: both flips, mirror and turnAround all depend on
// SelectionCode::transform.
struct Rule {
    SelectionCommand command;
    int item;
};
constexpr Rule ofTheView[] = {
    {{SelectionCode::selectAll}, ViewCommands::selectAll},
    {{SelectionCode::deselectAll}, ViewCommands::deselectAll},
    {{SelectionCode::invert}, ViewCommands::invertSelection},
    {{SelectionCode::deleteObjects}, ViewCommands::deleteObjects},
    {{SelectionCode::duplicate}, ViewCommands::duplicate},
    {{SelectionCode::moveToLayer}, ViewCommands::moveToLayer},
    {{SelectionCode::convertToShapes}, ViewCommands::convertToCurves},
    {{SelectionCode::bringToFront}, ViewCommands::bringToFront},
    {{SelectionCode::bringForward}, ViewCommands::bringForward},
    {{SelectionCode::sendToBack}, ViewCommands::sendToBack},
    {{SelectionCode::sendBackward}, ViewCommands::sendBackward},
    {{SelectionCode::group}, ViewCommands::group},
    {{SelectionCode::ungroup}, ViewCommands::ungroup},
    {{SelectionCode::combine}, ViewCommands::combine},
    {{SelectionCode::breakApart}, ViewCommands::breakApart},
    {{SelectionCode::blend}, ViewCommands::blend},
    {{SelectionCode::unblend}, ViewCommands::unblend},
    {{SelectionCode::swapBlend}, ViewCommands::swapBlend},
    {{SelectionCode::lock}, ViewCommands::lock},
    {{SelectionCode::unlockAll}, ViewCommands::unlockAll},
    {{SelectionCode::distort}, ViewCommands::distort},
    {{SelectionCode::transform}, ViewCommands::flipUpsideDown},
    {{SelectionCode::transform}, ViewCommands::flipSideways},
    {{SelectionCode::transform}, ViewCommands::mirror},
    {{SelectionCode::transform}, ViewCommands::turnAround},
    {{SelectionCode::convertObjects}, ViewCommands::clearDistortion},
};
// The second value narrows the question, to one shape operation or to one type of record.
constexpr Rule ofTheDocument[] = {
    {{SelectionCode::shapeOperation, IVnxSelection::unite}, uniteShapes},
    {{SelectionCode::shapeOperation, IVnxSelection::intersect}, intersectShapes},
    {{SelectionCode::shapeOperation, IVnxSelection::subtract}, subtractShapes},
    {{SelectionCode::getRecords, recordCurve}, takeShapes},
};

void enable(IVnxSelection& selection, std::span<const Rule> rules, const CommandSet& commands) {
    std::vector<SelectionCommand> asked;
    for (const Rule& rule : rules)
        asked.push_back(rule.command);
    // The answers are written into the entries of the questions, so `asked[i]` belongs to
    // `rules[i]`. If the request fails, the commands stay as they were.
    if (FAILED(selection.GetCommandStates(asked.data(), int(asked.size()), -1))) return;
    for (size_t i = 0; i < rules.size(); ++i)
        commands.enable(rules[i].item, asked[i].isEnabled);
}

// The index of the standard shape for the selected object; -1: several objects are selected, or none of the shapes.
int32_t shapeOf(IVnxSelection& selection) {
    Holder<IUnknown> object;
    // Stays -1 after the conversion to int32_t if the object can't be asked for its class.
    uint32_t index = uint32_t(-1);
    CLSID id;
    selection.GetObjectAt(selection.GetFirstPosition(), object.out());
    const auto shape = Holder<IVnxDrawObject>::query(object.get());
    if (shape && SUCCEEDED(shape->GetClassID(&id))) KmfCAPGetStdShapeIndex(&index, id);
    return int32_t(index);
}
} // namespace

void enableMoveToLayer(IVnxSelection& selection, const CommandSet& ofView) {
    // A table with one row, so that this command can be brought up to date without asking for all
    // the others.
    constexpr Rule rule[] = {{{SelectionCode::moveToLayer}, ViewCommands::moveToLayer}};
    enable(selection, rule, ofView);
}

void enableCommands(IVnxSelection& selection, const CommandSet& ofDocument, const CommandSet& ofView) {
    enable(selection, ofTheView, ofView);
    // Overrides the answer of the table while a single object is being edited.
    if (ofDocument.data(currentTool) == editObject) ofView.enable(ViewCommands::invertSelection, false);
    enable(selection, ofTheDocument, ofDocument);
    // With shapes taken before, takeShapes is offered whatever is selected. Without them there is
    // nothing to subtract, even if the selection would allow it. The command not named in a branch
    // keeps its answer from the table.
    if (ofDocument.isEnabled(hasTakenShapes))
        ofDocument.enable(takeShapes, true);
    else
        ofDocument.enable(subtractShapes, false);

    const tagSELECTIONINFO* info = nullptr;
    const bool isAny = selection.GetInfo(&info) == S_OK;
    // True if the selection has exactly this number of entries and exactly one of this kind.
    // `holds(2, ObjectKind::text)` thus fits a text with one other object, but not two texts,
    // where the count of the kind is 2. `isAny` is tested first, because `info` may be null
    // without it.
    const auto holds = [&](uint32_t entries, int kind) {
        return isAny && info->entries == entries && info->ofKind[kind] == 1;
    };
    const bool isText = holds(1, ObjectKind::text), isPicture = holds(1, ObjectKind::bitmap);
    ofView.enable(ViewCommands::textToPath, holds(2, ObjectKind::text));
    ofView.enable(ViewCommands::straightenText, isText);
    ofDocument.enable(editText, isText);
    for (int effect = firstEffect; effect <= lastEffect; ++effect)
        ofDocument.enable(effect, isPicture);
    ofDocument.enable(adjustPicture, isPicture);
    // An index is looked up only for a single object; otherwise -1 replaces the one from an
    // earlier selection.
    ofDocument.put(defaultTool, isAny && info->entries == 1 ? shapeOf(selection) : -1);
}
