/*
 * Describes the parts of the palette in constant tables and makes a dialog object from each entry.
 * An entry joins a dialog with its rows of buttons, its fields and an optional condition, which
 * the palette evaluates against the document's commands. The conditions compare the current tool
 * and, where needed, the mode or shape that is kept in the tool's own item. The objects are made
 * in the order of the table, which becomes the order from top to bottom.
 */
#include "tools/KVect5/palette/palette_parts.h"

#include "KVect5_options_ids.h"
#include "KVect5_palette_ids.h"
#include "KVect5_texts_ids.h"
#include "drawing/objects/object_cells.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/texts/text_commands.h"
#include "tools/KVect5/palette/text_page.h"

namespace ids = KVect5_ids;
using namespace ObjectCommands;

namespace {
// ---- conditions for showing a part ----------------------------------------------------------------------------------

bool works(const HostState& commands, int tool) { return commands.number(currentTool) == tool; }
// A tool number of 0 counts like the default tool, so the commands for the selection are offered
// in both cases.
bool selects(const HostState& commands) { return works(commands, defaultTool) || works(commands, 0); }
// `editObject` has two roles: it is the tool's number in `currentTool`, and also the item whose
// number is the mode. Both are checked, so a mode that is still stored while another tool works
// has no effect.
bool edits(const HostState& commands, EditMode mode) {
    return works(commands, editObject) && commands.number(editObject) == int(mode);
}
// Both ends of the range are included: with 4 and 9, the shapes 4 and 9 match but 10 doesn't. The
// shape's number alone isn't sufficient, because the item can be read while another tool is in
// use.
bool draws(const HostState& commands, int first, int last) { // a standard shape with an index in this range
    const int shape = commands.number(drawShape);
    return works(commands, drawShape) && shape >= first && shape <= last;
}
bool drawsRectangle(const HostState& commands) { return draws(commands, 0, 1); }
bool drawsEllipse(const HostState& commands) { return draws(commands, 2, 3); }
// Freehand lines are left out, so the part with the kinds of segments is hidden for them.
bool drawsPath(const HostState& commands) {
    return works(commands, drawLine) && commands.number(drawLine) != int(LineKind::freehand);
}
// For curves and blends the mode is enough. A star also needs bit 0 in the value of `starNodes`.
bool editsNodes(const HostState& commands) {
    const bool editsPath = edits(commands, EditMode::curve) || edits(commands, EditMode::blend);
    return editsPath || (edits(commands, EditMode::star) && commands.value(starNodes) & 1);
}
// True for every standard shape that is drawn and for the three kinds that are edited. The parts
// for boxes, stars, corners, arcs, tips and depth are shown only in some of these cases, so
// ShapePage is visible whenever one of them is.
bool isAboutShape(const HostState& commands) {
    return works(commands, drawShape) || edits(commands, EditMode::rectangle) || edits(commands, EditMode::ellipse) ||
           edits(commands, EditMode::star);
}
bool editsText(const HostState& commands) { return edits(commands, EditMode::text); }
bool writes(const HostState& commands) {
    return editsText(commands) || edits(commands, EditMode::table) || works(commands, drawText);
}
// The mode only matters while a text is edited: there it must be `letters`. Tables and new texts
// pass without this check.
bool writesLetters(const HostState& commands) {
    return writes(commands) && (!editsText(commands) || commands.number(TextCommands::mode) == int(TextMode::letters));
}
bool drawsStar(const HostState& commands) { return draws(commands, 4, 9); }
// Shape 4 is also in the range of drawsStar(), so it gets the parts for stars except those that
// exclude it explicitly.
bool drawsPolygon(const HostState& commands) { return draws(commands, 4, 4); } // its sides are always straight

// ---- rows and fields of the parts -----------------------------------------------------------------------------------

constexpr CommandRowLook tools[] = {
    {ids::SelectRow, ids::SelectTools, ids::SelectPictures}, {ids::LineRow, ids::LineTools, ids::LinePictures},
    {ids::ShapeRow, ids::ShapeTools, ids::ShapePictures},    {ids::StarRow, ids::StarTools, ids::StarPictures},
    {ids::TextRow, ids::TextTools, ids::TextPictures},       {ids::PlaceRow, ids::PlaceTools, ids::PlacePictures},
};
// The first value of each row must be a placeholder in the dialog of the part that uses the table,
// since the row takes its position from there and then removes it.
constexpr CommandRowLook selection[] = {
    {ids::TurnRow, ids::TurnCommands, ids::TurnPictures},
    {ids::OrderRow, ids::OrderCommands, ids::OrderPictures},
    {ids::AlignRow, ids::AlignCommands, ids::AlignPictures},
    {ids::LevelRow, ids::LevelCommands, ids::LevelPictures},
    {ids::GroupRow, ids::GroupCommands, ids::GroupPictures},
    {ids::MergeRow, ids::MergeCommands, ids::MergePictures},
    {ids::OutlineRow, ids::OutlineCommands, ids::OutlinePictures},
};
constexpr ValueLook blendValues[] = {{ids::BlendSteps, ObjectCell::blendSteps, ValueLook::number, 1, 999}};

constexpr CommandRowLook nodes[] = {
    {ids::NodeRow, ids::NodeCommands, ids::NodePictures},
    {ids::NodeKindRow, ids::NodeKinds, ids::NodeKindPictures},
    {ids::SegmentRow, ids::SegmentCommands, ids::SegmentPictures},
};
constexpr CommandRowLook line[] = {
    {ids::SegmentKindRow, ids::SegmentKinds, ids::SegmentKindPictures},
    {ids::PathRow, ids::PathCommands, ids::PathPictures},
};
// Serves rectangles and ellipses alike, as BoxPage is shown while either is drawn.
constexpr CommandRowLook box[] = {{ids::BoxStartRow, ids::BoxStarts, ids::BoxStartPictures}};
constexpr CommandRowLook star[] = {{ids::StarStartRow, ids::StarStarts, ids::StarStartPictures}};
constexpr CommandRowLook corners[] = {{ids::CornerRow, ids::CornerKinds, ids::CornerPictures}};
constexpr CommandRowLook arc[] = {{ids::ArcRow, ids::ArcCommands, ids::ArcPictures}};

constexpr ValueLook cornerValues[] = {{ids::CornerSize, ObjectCell::cornerSize, ValueLook::length, 0, 1000}};
// Negative angles are accepted too, up to a full turn in either direction.
constexpr ValueLook arcValues[] = {{ids::ArcStart, ObjectCell::arcStart, ValueLook::angle, -360, 360},
                                   {ids::ArcEnd, ObjectCell::arcEnd, ValueLook::angle, -360, 360}};
// The number of arms and the sharpness are in separate tables because they belong to separate
// parts: a polygon has the first but not the second.
constexpr ValueLook tipValues[] = {{ids::StarArms, ObjectCell::starArms, ValueLook::number, 2, 100}};
constexpr ValueLook depthValues[] = {{ids::StarSharpness, ObjectCell::starSharpness, ValueLook::part, 0, 100}};

constexpr CommandRowLook starModes[] = {{ids::StarModeRow, ids::StarModes, ids::StarModePictures}};

constexpr CommandRowLook letters[] = {
    {ids::LetterStyleRow, ids::LetterStyles, ids::LetterStylePictures},
    {ids::AlignmentRow, ids::LineAlignments, ids::LineAlignmentPictures},
};
constexpr ValueLook letterValues[] = {{ids::FontSize, ObjectCell::fontSize, ValueLook::points, 1, 2800},
                                      {ids::LineSpacing, ObjectCell::lineSpacing, ValueLook::part, 10, 1000}};
constexpr CommandRowLook textModes[] = {{ids::TextModeRow, ids::TextModes, ids::TextModePictures}};
// These rows appear only while a text is edited in frame mode, when the part with the letters is
// hidden.
constexpr CommandRowLook textFrame[] = {{ids::TextFormRow, ids::TextForms, ids::TextFormPictures},
                                        {ids::TextHeightRow, ids::TextHeights, ids::TextHeightPictures},
                                        {ids::LetterRow, ids::LetterTurns, ids::LetterTurnPictures}};
constexpr CommandRowLook table[] = {{ids::TableRow, ids::TableCommands, ids::TablePictures},
                                    {ids::CellHeightRow, ids::CellHeights, ids::CellHeightPictures},
                                    {ids::CellBorderRow, ids::CellBorders, ids::CellBorderPictures}};

// For example, drawing shape 4 shows the parts for shapes, stars and tips, while shape 6 adds the
// one for depth. A part that doesn't begin a group joins whichever visible part stands above it,
// so moving an entry can put it into another group.
constexpr PaletteLook parts[] = {
    {ids::ToolsPage, tools},
    {ids::SelectionPage, selection, blendValues, selects, true},
    {ids::PicturePage,
     {},
     {},
     [](const HostState& c) { return selects(c) && c.value(adjustPicture) & IVnxUIManager::enabled; }},
    {ids::LinePage, line, {}, drawsPath, true},
    {ids::ShapePage, {}, {}, isAboutShape, true},
    {ids::StarModePage, starModes, {}, [](const HostState& c) { return edits(c, EditMode::star); }},
    {ids::NodesPage, nodes, {}, editsNodes, true},
    {ids::BoxPage, box, {}, [](const HostState& c) { return drawsRectangle(c) || drawsEllipse(c); }},
    {ids::StarPage, star, {}, drawsStar},
    {ids::CornersPage, corners, cornerValues,
     [](const HostState& c) { return drawsRectangle(c) || edits(c, EditMode::rectangle); }},
    {ids::ArcPage, arc, arcValues, [](const HostState& c) { return drawsEllipse(c) || edits(c, EditMode::ellipse); }},
    {ids::TipsPage, {}, tipValues, [](const HostState& c) { return drawsStar(c) || edits(c, EditMode::star); }},
    {ids::DepthPage,
     {},
     depthValues,
     [](const HostState& c) { return (drawsStar(c) && !drawsPolygon(c)) || edits(c, EditMode::star); }},
    {ids::TablePage, table, {}, [](const HostState& c) { return edits(c, EditMode::table); }, true},
    {ids::TextHeadingPage, {}, {}, writes, true},
    {ids::TextModePage, textModes, {}, editsText},
    {ids::TextPage, letters, letterValues, writesLetters},
    {ids::NewTextPage, {}, {}, [](const HostState& c) { return works(c, drawText) && c.number(drawText) == 1; }},
    {ids::TextFramePage,
     textFrame,
     {},
     [](const HostState& c) { return editsText(c) && c.number(TextCommands::mode) == int(TextMode::frame); }},
};
} // namespace

// Only the objects are made here; their windows follow when the palette calls Create for each of
// them.
std::vector<std::unique_ptr<PalettePage>> makePaletteParts() {
    std::vector<std::unique_ptr<PalettePage>> made;
    // The loop must use a reference: each page keeps a reference to its entry, which would dangle
    // if it referred to a copy.
    for (const PaletteLook& part : parts)
        if (part.dialog == ids::TextPage)
            made.push_back(std::make_unique<TextPage>(part));
        else
            made.push_back(std::make_unique<PalettePage>(part));
    return made;
}
