/*
 * Applies the consequences of an invoked command to the other commands of the same set. Three
 * tables come first: groups with one command on, toggles, and values to set. A switch then handles
 * the special cases, mostly by enabling commands that depend on others. This order matters,
 * because the switch reads what the tables have just changed. Nothing is remembered here; all
 * state is in the CommandSet.
 */
#include "drawing_tools/standard/command_rules.h"

#include <algorithm>
#include <array>
#include <bit>

#include "drawing/objects/object_cells.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/tables/table_commands.h"
#include "drawing_tools/texts/text_commands.h"

namespace {
using namespace ObjectCommands;
using namespace ObjectCell;
using namespace TextCommands;

// Fills up the rows that have fewer than four commands.
constexpr int none = -1;
// In each row, one command is on.
constexpr std::array<int, 4> choices[] = {
    {fromCorner, fromCenter, none, none},
    {starFromCorner, starFromCenter, starByAngle, none},
    {straightSegments, curvedSegments, none, none},
    {symmetricNode, smoothNode, cuspNode, none},
    {editLetters, editFrame, editPath, editNothing},
    {onLine, inFrame, none, none},
    {TableCommands::atTop, TableCommands::inMiddle, TableCommands::atBottom, none},
    {starFrame, starNodes, none, none},
};

bool isSwitch(int item) {
    // Ranges of item numbers, with both ends included; a single command is both ends of its range.
    // A new command numbered between bold and struckOut would become a toggle, too.
    constexpr std::pair<int, int> switches[] = {{constrained, constrained},
                                                {followsCurve, takesCurveAway},
                                                {joinsEnds, joinsEnds},
                                                {bold, struckOut},
                                                {breaksLines, optionB},
                                                {turnsSides, turnsSides},
                                                {TableCommands::leftBorders, alternative},
                                                {transformsCopy, transformsCopy},
                                                {overwrites, overwrites}};
    return std::ranges::any_of(switches, [item](auto& row) { return item >= row.first && item <= row.second; });
}

// The command `item` sets a value of the command `target`, and invokes it if `invokes` is set.
struct Value {
    int item, target, value;
    bool invokes = false;
};
// For example, editPath puts 2 into TextCommands::mode and then invokes it, while `cornerKind + 1`
// only puts 4 into cornerKind. cornerKind is both a command and the place where the chosen kind is
// kept.
constexpr Value values[] = {
    {cornerKind, cornerKind, 1},
    {cornerKind + 1, cornerKind, 4},
    {cornerKind + 2, cornerKind, 2},
    {cornerKind + 3, cornerKind, 3},
    {alignLeft, alignment, 0},
    {alignRight, alignment, 1},
    {center, alignment, 3},
    {justify, alignment, 2},
    {spread, alignment, 4},
    {editLetters, TextCommands::mode, 0, true},
    {editFrame, TextCommands::mode, 1, true},
    {editPath, TextCommands::mode, 2, true},
    {editNothing, TextCommands::mode, 3, true},
    {starFrame, starMode, 0, true},
    {starNodes, starMode, 1, true},
};

void enableArc(const CommandSet& commands, bool isPart) {
    for (const int item : {int(arcKind), int(swapArc), int(wholeEllipse)})
        commands.enable(item, isPart);
}
float radians(const CommandSet& commands, int item) { return std::bit_cast<float>(commands.data(item)); }
} // namespace

void followRules(const CommandSet& commands, int item) {
    for (const auto& choice : choices)
        if (std::ranges::find(choice, item) != choice.end())
            for (const int each : choice)
                if (each != none) commands.setOn(each, each == item);
    // Must come before the switch: invoking followsCurve turns it on here, and only then does its
    // case enable takesCurveAway. With breaksLines it is the other way round, as turning it on
    // disables frameLayout.
    if (isSwitch(item)) commands.setOn(item, !commands.isOn(item));
    // Off at the beginning of each text.
    if (item == editObject || item == editLetters) commands.setOn(overwrites, false);
    for (const Value& value : values) {
        if (value.item != item) continue;
        // The value is put before the target is invoked, so that its handler finds the new one.
        commands.put(value.target, value.value);
        if (value.invokes) commands.invoke(value.target);
    }

    switch (item) {
    case cornerKind:
    case cornerKind + 1:
    case cornerKind + 2:
    case cornerKind + 3: return commands.enable(cornerSize, item != cornerKind);
    case drawText:
    case followsCurve: return commands.enable(takesCurveAway, commands.isOn(followsCurve));
    case breaksLines: return commands.enable(frameLayout, !commands.isOn(breaksLines));
    case noNodeKind:
        for (const int kind : {symmetricNode, smoothNode, cuspNode})
            commands.setOn(kind, false);
        return;
    case arcStart:
    // Equal angles stand for the whole ellipse, which wholeEllipse sets as 0 and 0. There is no
    // arc then whose kind or direction could be changed.
    case arcEnd: return enableArc(commands, radians(commands, arcStart) != radians(commands, arcEnd));
    case editText:
        // Invoked while letters are being edited, the command leaves the text for the default
        // tool. Otherwise the nested call sets the mode for letters first, so that it is in place
        // when editObject is invoked. The nesting ends there, since editLetters has no case of its
        // own.
        if (commands.data(currentTool) == editObject && commands.data(TextCommands::mode) == int(TextMode::letters))
            return commands.invoke(defaultTool);
        followRules(commands, editLetters);
        return commands.invoke(editObject);
    case swapArc: {
        // The angles are swapped as raw bits, with no need to convert them to floats.
        const int32_t start = commands.data(arcStart);
        commands.put(arcStart, commands.data(arcEnd));
        return commands.put(arcEnd, start);
    }
    case wholeEllipse:
        enableArc(commands, false);
        commands.put(arcStart, 0);
        return commands.put(arcEnd, 0);
    default: return;
    }
}
