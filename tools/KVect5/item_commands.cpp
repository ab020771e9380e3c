/*
 * Ties command ids to the items that carry them out and supplies the values these items start
 * with. A constant table holds one row for each command; findItemCommand() looks up a single row
 * by its id, and itemCommands() gives access to the whole table, for instance to go through all
 * commands. The starting values are kept apart from the table, as numbers for some items and as a
 * plain list of those that are switched on. Everything handed out refers to static data, so the
 * pointers and spans stay valid while the program runs, and no order of calls is needed.
 */
#include "tools/KVect5/item_commands.h"

#include <algorithm>
#include <bit>

#include "KVect5_options_ids.h"
#include "KVect5_palette_ids.h"
#include "KVect5_style_ids.h"
#include "KVect5_texts_ids.h"
#include "KVect5_window_ids.h"
#include "drawing/geometry/shapes.h"
#include "drawing/objects/object_cells.h"
#include "drawing/objects/style_data.h"
#include "drawing/objects/text_layout.h"
#include "drawing_tools/base/tool_commands.h"
#include "drawing_tools/tables/table_commands.h"
#include "drawing_tools/texts/text_commands.h"

namespace ids = KVect5_ids;

namespace {
using namespace ObjectCommands;
constexpr auto ofDocument = ItemCommand::ofDocument, ofView = ItemCommand::ofView;

// Turns the kind into the number that a row keeps as its value. This must stay constexpr, because
// the table is evaluated at compile time.
constexpr int line(LineKind kind) { return int(kind); }
// The same for corners. The table and the initial data both use it, so the corner kind set at the
// start is the very value in the row of ids::PlainCorners.
constexpr int corner(CornerKind kind) { return int(kind); }

// A row gives the command id, the owner of the item, the item and, where needed, a value and a
// further item. Items from ViewCommands must go with ofView and the others with ofDocument. An
// item alone doesn't identify a row: drawShape occurs ten times, with values from 0 to 9, so
// ids::DrawStar is drawShape with 5. The corner rows work differently: each has its own item, from
// cornerKind to cornerKind + 3, and the last three also name cornerKind itself. The effects count
// up from firstEffect, so their offsets must keep matching the numbering of the effects.
constexpr ItemCommand commands[] = {
    // ---- tools ----
    {ids::SelectObjects, ofDocument, defaultTool},
    {ids::EditObject, ofDocument, editObject},
    {ids::PickColor, ofDocument, pickColor},
    {ids::ZoomTool, ofDocument, zoomByFrame},

    {ids::DrawPath, ofDocument, drawLine, line(LineKind::path)},
    {ids::DrawStraightPath, ofDocument, drawLine, line(LineKind::straightPath)},
    {ids::DrawCurve, ofDocument, drawLine, line(LineKind::segment)},
    {ids::DrawStraightLine, ofDocument, drawLine, line(LineKind::straightSegment)},
    {ids::DrawFreehand, ofDocument, drawLine, line(LineKind::freehand)},

    {ids::DrawRectangle, ofDocument, drawShape, 0},
    {ids::DrawSquare, ofDocument, drawShape, 1},
    {ids::DrawEllipse, ofDocument, drawShape, 2},
    {ids::DrawCircle, ofDocument, drawShape, 3},
    {ids::DrawPolygon, ofDocument, drawShape, 4},
    {ids::DrawStar, ofDocument, drawShape, 5},
    {ids::DrawFlower, ofDocument, drawShape, 6},
    {ids::DrawRosette, ofDocument, drawShape, 7},
    {ids::DrawCog, ofDocument, drawShape, 8},
    {ids::DrawWhirl, ofDocument, drawShape, 9},

    {ids::DrawTextFrame, ofDocument, drawText, 0},
    {ids::DrawTextLine, ofDocument, drawText, 1},
    {ids::PlacePicture, ofDocument, placePicture},
    {ids::DrawTable, ofDocument, drawTable},

    // ---- the selection ----
    {ids::FlipSideways, ofView, ViewCommands::flipSideways},
    {ids::FlipUpsideDown, ofView, ViewCommands::flipUpsideDown},
    {ids::MirrorFreely, ofView, ViewCommands::mirror},
    {ids::TurnAround, ofView, ViewCommands::turnAround},
    {ids::Distort, ofView, ViewCommands::distort},
    {ids::BringToFront, ofView, ViewCommands::bringToFront},
    {ids::BringForward, ofView, ViewCommands::bringForward},
    {ids::SendBackward, ofView, ViewCommands::sendBackward},
    {ids::SendToBack, ofView, ViewCommands::sendToBack},
    {ids::GroupObjects, ofView, ViewCommands::group},
    {ids::UngroupObjects, ofView, ViewCommands::ungroup},
    {ids::LockObjects, ofView, ViewCommands::lock},
    {ids::UnlockAll, ofView, ViewCommands::unlockAll},
    {ids::MoveToLayer, ofView, ViewCommands::moveToLayer},
    {ids::Duplicate, ofView, ViewCommands::duplicate},
    {ids::DeleteObjects, ofView, ViewCommands::deleteObjects},
    {ids::SelectAll, ofView, ViewCommands::selectAll},
    {ids::UniteShapes, ofDocument, uniteShapes},
    {ids::IntersectShapes, ofDocument, intersectShapes},
    {ids::TakeShapes, ofDocument, takeShapes},
    {ids::SubtractShapes, ofDocument, subtractShapes},
    {ids::ConvertToCurves, ofView, ViewCommands::convertToCurves},
    {ids::CombineOutlines, ofView, ViewCommands::combine},
    {ids::BreakOutlines, ofView, ViewCommands::breakApart},
    {ids::TextToPath, ofView, ViewCommands::textToPath},
    {ids::StraightenText, ofView, ViewCommands::straightenText},
    {ids::TransformsCopy, ofDocument, transformsCopy},
    {ids::BlendObjects, ofView, ViewCommands::blend},
    {ids::Unblend, ofView, ViewCommands::unblend},
    {ids::SwapBlend, ofView, ViewCommands::swapBlend},
    {ids::ApplyFill, ofDocument, applyFill},
    {ids::ApplyPen, ofDocument, applyPen},
    {ids::ApplyTransparency, ofDocument, applyTransparency},
    {ids::ApplyShadow, ofDocument, applyShadow},

    {ids::AdjustPicture, ofDocument, adjustPicture},
    {ids::EffectBrightness, ofDocument, firstEffect},
    {ids::EffectChannels, ofDocument, firstEffect + 1},
    {ids::EffectHue, ofDocument, firstEffect + 2},
    {ids::EffectSharpen, ofDocument, firstEffect + 3},
    {ids::EffectBlur, ofDocument, firstEffect + 4},
    {ids::EffectEmboss, ofDocument, firstEffect + 5},
    {ids::EffectEdges, ofDocument, firstEffect + 6},
    {ids::EffectMosaic, ofDocument, firstEffect + 7},
    {ids::EffectTwoColors, ofDocument, firstEffect + 8},
    {ids::EffectColorize, ofDocument, firstEffect + 9},
    {ids::EffectNegative, ofDocument, firstEffect + 10},

    // ---- lines and nodes ----
    {ids::StraightSegment, ofDocument, straightSegments},
    {ids::CurvedSegment, ofDocument, curvedSegments},
    {ids::EditTangent, ofDocument, editTangent},
    {ids::EndPath, ofDocument, endPath},
    {ids::ClosePath, ofDocument, closePaths},
    {ids::JoinEnds, ofDocument, joinsEnds},
    {ids::InsertNodes, ofDocument, insertNodes},
    {ids::DeleteNodes, ofDocument, deleteNodes},
    {ids::BreakAtNodes, ofDocument, breakAtNodes},
    {ids::SymmetricNode, ofDocument, symmetricNode},
    {ids::SmoothNode, ofDocument, smoothNode},
    {ids::CuspNode, ofDocument, cuspNode},
    {ids::ToLines, ofDocument, toLines},
    {ids::ToCurves, ofDocument, toCurves},

    // ---- shapes ----
    {ids::PlainCorners, ofDocument, ObjectCell::cornerKind, corner(cornerPlain)},
    {ids::CutCorners, ofDocument, ObjectCell::cornerKind + 1, corner(cornerChamfer), ObjectCell::cornerKind},
    {ids::RoundCorners, ofDocument, ObjectCell::cornerKind + 2, corner(cornerRound), ObjectCell::cornerKind},
    {ids::HollowCorners, ofDocument, ObjectCell::cornerKind + 3, corner(cornerInvertedRound), ObjectCell::cornerKind},
    {ids::BoxFromCorner, ofDocument, fromCorner},
    {ids::BoxFromCenter, ofDocument, fromCenter},
    {ids::StarFromCorner, ofDocument, starFromCorner},
    {ids::StarFromCenter, ofDocument, starFromCenter},
    {ids::StarByAngle, ofDocument, starByAngle},
    {ids::PieSlice, ofDocument, ObjectCell::arcKind, 0},
    {ids::OpenArc, ofDocument, ObjectCell::arcKind, 1},
    {ids::SwapArc, ofDocument, swapArc},
    {ids::WholeEllipse, ofDocument, wholeEllipse},
    {ids::StarFrame, ofDocument, starFrame},
    {ids::StarNodes, ofDocument, starNodes},

    // ---- texts ----
    {ids::Bold, ofDocument, TextCommands::bold},
    {ids::Italic, ofDocument, TextCommands::italic},
    {ids::Underlined, ofDocument, TextCommands::underlined},
    {ids::StruckOut, ofDocument, TextCommands::struckOut},
    {ids::AlignLeft, ofDocument, TextCommands::alignLeft, tagVNXPARAGRAPHSTYLEDATA::left},
    {ids::AlignRight, ofDocument, TextCommands::alignRight, tagVNXPARAGRAPHSTYLEDATA::right, ObjectCell::alignment},
    {ids::AlignCenter, ofDocument, TextCommands::center, tagVNXPARAGRAPHSTYLEDATA::centred, ObjectCell::alignment},
    {ids::Justify, ofDocument, TextCommands::justify, tagVNXPARAGRAPHSTYLEDATA::justified, ObjectCell::alignment},
    {ids::SpreadLines, ofDocument, TextCommands::spread, tagVNXPARAGRAPHSTYLEDATA::spread, ObjectCell::alignment},
    {ids::TextAlongCurve, ofDocument, TextCommands::followsCurve},
    {ids::TextReplacesCurve, ofDocument, TextCommands::takesCurveAway},
    {ids::WriteText, ofDocument, TextCommands::editLetters},
    {ids::ChangeTextFrame, ofDocument, TextCommands::editFrame},
    {ids::ChangeTextLine, ofDocument, TextCommands::editPath},
    {ids::TextOnLine, ofDocument, TextCommands::onLine},
    {ids::TextInFrame, ofDocument, TextCommands::inFrame},
    {ids::TextAtTop, ofDocument, TextCommands::verticalLayout, 0},
    {ids::TextInMiddle, ofDocument, TextCommands::verticalLayout, TextPlace::middle},
    {ids::TextAtBottom, ofDocument, TextCommands::verticalLayout, TextPlace::bottom},

    {ids::LettersTurn, ofDocument, TextCommands::letterLayout, 0},
    {ids::LettersUpright, ofDocument, TextCommands::letterLayout, TextPlace::upright},
    {ids::BreakLines, ofDocument, TextCommands::breaksLines},

    // ---- tables ----
    {ids::CellSizes, ofDocument, TableCommands::sizes},
    {ids::InsertCells, ofDocument, TableCommands::insert},
    {ids::DeleteCells, ofDocument, TableCommands::deleteLines},
    {ids::CellsAtTop, ofDocument, TableCommands::atTop},
    {ids::CellsInMiddle, ofDocument, TableCommands::inMiddle},
    {ids::CellsAtBottom, ofDocument, TableCommands::atBottom},
    {ids::BorderLeft, ofDocument, TableCommands::leftBorders},
    {ids::BorderTop, ofDocument, TableCommands::topBorders},
    {ids::BorderRight, ofDocument, TableCommands::rightBorders},
    {ids::BorderBottom, ofDocument, TableCommands::bottomBorders},
    {ids::BorderInside, ofDocument, TableCommands::innerBorders},
    {ids::LinesOfTexts, ofDocument, TableCommands::changesTexts},
};

// The data of an item is an integer, so fractional values are stored by their bits rather than
// converted. The font size 24.f becomes 0x41C00000, which is 1103101952; a plain 24 would be read
// back as a tiny fraction close to zero. The sharpness of stars and the line spacing follow the
// same rule, while the other rows hold ordinary integers. A new row must use the form that readers
// of its item expect.
const ItemData initialData[] = {
    {ObjectCell::cornerKind, corner(cornerPlain)},
    {ObjectCell::cornerSize, 5000},
    {ObjectCell::starArms, 5},
    {ObjectCell::starSharpness, std::bit_cast<int>(0.5f)},
    {ObjectCell::blendSteps, 10},
    {ObjectCell::fontSize, std::bit_cast<int>(24.f)},
    {ObjectCell::lineSpacing, std::bit_cast<int>(1.f)},
    {ObjectCell::charSet, 1},
};
} // namespace

// The span refers to the array above without copying it.
std::span<const ItemData> initialItemData() { return initialData; }
// Lists items without values, unlike initialItemData(). Where commands offer alternatives, just
// one of them is listed: fromCorner but not fromCenter, starFromCorner but neither starFromCenter
// nor starByAngle. The borders of tables are independent of each other, so all five are listed
// together.
std::span<const int> initiallyOn() {
    // Has to be static, since the returned span only points to the array; an ordinary local array
    // would be gone when the caller reads it.
    static constexpr int items[] = {fromCorner,
                                    starFromCorner,
                                    starFrame,
                                    TextCommands::editLetters,
                                    straightSegments,
                                    TableCommands::leftBorders,
                                    TableCommands::topBorders,
                                    TableCommands::rightBorders,
                                    TableCommands::bottomBorders,
                                    TableCommands::innerBorders};
    return items;
}
// The rows come in the order of the table, and several of them can share an item, so a caller that
// starts from an item has to compare the value as well.
std::span<const ItemCommand> itemCommands() { return commands; }

// Returns null for an id that isn't in the table, so callers must check the result before using
// it.
const ItemCommand* findItemCommand(UINT id) {
    // Compares just the id of each row, from the top, and stops at the first match:
    // ids::DrawCircle gives the row with drawShape and 3. A second row with the same id would
    // never be found, so ids must be unique, whereas the order of the rows makes no difference
    // here.
    const auto found = std::ranges::find(commands, id, &ItemCommand::id);
    return found == std::end(commands) ? nullptr : &*found;
}
