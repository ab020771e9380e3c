/*
 * Turns one drawing operation into one line of text: the name of its element, a space and its
 * payload. The name comes from a table, the payload from a visitor with an overload for each kind
 * of value. Short values are written out, while long ones such as point lists, bytes and colour
 * tables are cut or only counted, so that a line stays readable. The text is for people to read
 * and compare; it does not hold enough to rebuild the operation.
 */
#include "operation_text.h"

#include <algorithm>

#include <fmt/format.h>
#include <fmt/ranges.h>

namespace {
// One row of the table below: an element and the text printed for it.
struct Name {
    Element element;
    const char* text;
};
// Searched from the top by textOf, so the order of the rows has no meaning. An element without a
// row is printed as "?", so a new one needs a row here to be recognised in the output.
constexpr Name names[] = {
    {Element::NoOperation, "NoOperation"},
    {Element::BeginMetafile, "BeginMetafile"},
    {Element::EndMetafile, "EndMetafile"},
    {Element::BeginPicture, "BeginPicture"},
    {Element::BeginPictureBody, "BeginPictureBody"},
    {Element::EndPicture, "EndPicture"},
    {Element::BeginFigure, "BeginFigure"},
    {Element::EndFigure, "EndFigure"},
    {Element::BeginProtectionRegion, "BeginProtectionRegion"},
    {Element::EndProtectionRegion, "EndProtectionRegion"},
    {Element::Message, "Message"},
    {Element::FontList, "FontList"},
    {Element::CharacterSetList, "CharacterSetList"},
    {Element::ColorSelectionMode, "ColorSelectionMode"},
    {Element::VdcExtent, "VdcExtent"},
    {Element::BackgroundColor, "BackgroundColor"},
    {Element::DeviceViewport, "DeviceViewport"},
    {Element::ViewportMode, "ViewportMode"},
    {Element::PageWindowInquiry, "PageWindowInquiry"},
    {Element::BackgroundInquiry, "BackgroundInquiry"},
    {Element::ViewportInquiry, "ViewportInquiry"},
    {Element::LineTypeDefinition, "LineTypeDefinition"},
    {Element::AuxiliaryColor, "AuxiliaryColor"},
    {Element::Transparency, "Transparency"},
    {Element::ClipRectangle, "ClipRectangle"},
    {Element::ClipIndicator, "ClipIndicator"},
    {Element::NewRegion, "NewRegion"},
    {Element::RegionIndicator, "RegionIndicator"},
    {Element::MiterLimit, "MiterLimit"},
    {Element::Polyline, "Polyline"},
    {Element::DisjointPolyline, "DisjointPolyline"},
    {Element::Polymarker, "Polymarker"},
    {Element::Text, "Text"},
    {Element::RestrictedText, "RestrictedText"},
    {Element::AppendText, "AppendText"},
    {Element::Polygon, "Polygon"},
    {Element::PolygonSet, "PolygonSet"},
    {Element::CellArray, "CellArray"},
    {Element::Primitive, "Primitive"},
    {Element::Rectangle, "Rectangle"},
    {Element::Circle, "Circle"},
    {Element::Arc3Point, "Arc3Point"},
    {Element::Arc3PointClose, "Arc3PointClose"},
    {Element::ArcCenter, "ArcCenter"},
    {Element::ArcCenterClose, "ArcCenterClose"},
    {Element::Ellipse, "Ellipse"},
    {Element::EllipticalArc, "EllipticalArc"},
    {Element::EllipticalArcClose, "EllipticalArcClose"},
    {Element::LineType, "LineType"},
    {Element::LineWidth, "LineWidth"},
    {Element::LineColor, "LineColor"},
    {Element::MarkerType, "MarkerType"},
    {Element::MarkerSize, "MarkerSize"},
    {Element::MarkerColor, "MarkerColor"},
    {Element::TextFontIndex, "TextFontIndex"},
    {Element::TextPrecision, "TextPrecision"},
    {Element::CharacterExpansion, "CharacterExpansion"},
    {Element::CharacterSpacing, "CharacterSpacing"},
    {Element::TextColor, "TextColor"},
    {Element::CharacterHeight, "CharacterHeight"},
    {Element::CharacterOrientation, "CharacterOrientation"},
    {Element::TextPath, "TextPath"},
    {Element::TextAlignment, "TextAlignment"},
    {Element::CharacterSetIndex, "CharacterSetIndex"},
    {Element::InteriorStyle, "InteriorStyle"},
    {Element::FillColor, "FillColor"},
    {Element::HatchIndex, "HatchIndex"},
    {Element::PatternIndex, "PatternIndex"},
    {Element::EdgeType, "EdgeType"},
    {Element::EdgeWidth, "EdgeWidth"},
    {Element::EdgeColor, "EdgeColor"},
    {Element::EdgeVisibility, "EdgeVisibility"},
    {Element::FillReferencePoint, "FillReferencePoint"},
    {Element::PatternTable, "PatternTable"},
    {Element::ColorTable, "ColorTable"},
    {Element::InterpolatedInterior, "InterpolatedInterior"},
    {Element::GradientCenter, "GradientCenter"},
    {Element::GradientPad, "GradientPad"},
    {Element::GradientAngle, "GradientAngle"},
    {Element::GradientStops, "GradientStops"},
    {Element::GradientKind, "GradientKind"},
    {Element::SlotValue, "SlotValue"},
    {Element::FontMetricsInquiry, "FontMetricsInquiry"},
    {Element::Escape, "Escape"},
    {Element::TextDecoration, "TextDecoration"},
    {Element::TextScript, "TextScript"},
    {Element::TextShadow, "TextShadow"},
    {Element::TextOutline, "TextOutline"},
    {Element::LineCap, "LineCap"},
    {Element::LineJoin, "LineJoin"},
    {Element::EdgeJoin, "EdgeJoin"},
    {Element::LineEndCap, "LineEndCap"},
    {Element::LineArrow, "LineArrow"},
    {Element::BeginSource, "BeginSource"},
    {Element::SourceData, "SourceData"},
    {Element::EndSource, "EndSource"},
    {Element::FillMode, "FillMode"},
    {Element::BeginLayer, "BeginLayer"},
    {Element::EndLayer, "EndLayer"},
    {Element::LayerAttributes, "LayerAttributes"},
    {Element::TextReserve, "TextReserve"},
    {Element::TextExtentInquiry, "TextExtentInquiry"},
    {Element::PictureComment, "PictureComment"},
    {Element::ErrorSummary, "ErrorSummary"},
    {Element::TakeErrors, "TakeErrors"},
    {Element::ClearErrors, "ClearErrors"},
};

// Six significant digits hide the noise of floating point: 0.1 + 0.2 is printed as 0.3. Large
// values lose their last digits, as 1234567 becomes 1.23457e+06.
std::string text(const RealPoint& point) { return fmt::format("({:.6g}, {:.6g})", point.x, point.y); }
// Writes at most eight points and then the full number. Ten points give the first eight, followed
// by "... 10 points"; exactly eight are written without a number, and an empty list gives an empty
// text.
std::string text(const Points& points) {
    constexpr size_t most = 8;
    std::string all;
    for (size_t i = 0; i < std::min(points.size(), most); ++i)
        all += (i ? " " : "") + text(points[i]);
    return points.size() > most ? fmt::format("{} ... {} points", all, points.size()) : all;
}
std::string text(const ColorValue& color) {
    // Indexed by the kind of the colour, so the order must match the values of kind, which have to
    // lie between 0 and 3. A new kind needs its word here first.
    constexpr const char* kinds[] = {"index", "rgb", "cmyk", "gray"};
    return fmt::format("{} {}", kinds[color.kind], fmt::join(color.parts, " "));
}
// Describes an image by its size and place but leaves out the cells themselves. Alpha goes before
// mask, so cells with both marks are told as "with alpha". The three points that place the image
// are packed into a list to get the common format, and three are too few to be cut.
std::string text(const Cells& cells) {
    return fmt::format("{} x {} cells of {} bits{} {}", cells.columns, cells.rows, cells.bits,
                       cells.hasAlpha ? " with alpha"
                       : cells.isMask ? " as a mask"
                                      : "",
                       text(Points{cells.first, cells.rowEnd, cells.last}));
}

// The visitor for payloads. std::visit needs a call that fits each type the payload can hold, so a
// new type without an overload stops the build, unless it converts to one of these; then it is
// silently printed as that other type.
struct Teller {
    // An operation without a payload leaves just the name and the space behind it.
    std::string operator()(std::monostate) const { return {}; }
    std::string operator()(int value) const { return std::to_string(value); }
    std::string operator()(double value) const { return fmt::format("{:.6g}", value); }
    // The quotes make an empty text visible, as well as spaces at its ends.
    std::string operator()(const std::string& value) const { return fmt::format("\"{}\"", value); }
    std::string operator()(const Points& points) const { return text(points); }
    // Polygons can have thousands of corners, so only their number is told.
    std::string operator()(const EdgedPolygons& polygons) const {
        return fmt::format("{} corners", polygons.corners.size());
    }
    std::string operator()(const ColorValue& color) const { return text(color); }
    std::string operator()(const Names& list) const { return fmt::format("{}", fmt::join(list, ", ")); }
    std::string operator()(const Numbers& list) const { return fmt::format("{}", fmt::join(list, ", ")); }
    // Raw data would not be readable, so its length has to do.
    std::string operator()(const Bytes& bytes) const { return fmt::format("{} bytes", bytes.size()); }
    std::string operator()(const ViewportUnit& unit) const {
        return fmt::format("{}, {:.6g} mm", unit.mode, unit.millimeters);
    }
    // The number format applies to each joined length, not to the joined text: type 2 with the
    // lengths 3 and 1.5 gives "2: 3 1.5".
    std::string operator()(const Dashes& dashes) const {
        return fmt::format("{}: {:.6g}", dashes.type, fmt::join(dashes.lengths, " "));
    }
    std::string operator()(const RegionSwitch& region) const {
        return fmt::format("{}, {}", region.index, region.indicator);
    }
    // The text comes first and then the point where it is placed, for example "Total" (10, 20.5).
    std::string operator()(const TextPiece& piece) const {
        return fmt::format("\"{}\" {}", piece.text, text(piece.at));
    }
    std::string operator()(const Alignment& to) const { return fmt::format("{}, {}", to.horizontal, to.vertical); }
    std::string operator()(const Cells& cells) const { return text(cells); }
    // The kind is an enumeration that fmt can't print by itself, so the cast shows its number.
    std::string operator()(const Shape& shape) const {
        return fmt::format("{}: {}", int(shape.kind), text(shape.points));
    }
    // The radius stands behind the points without a label: the last number on the line, outside
    // the brackets, is the radius.
    std::string operator()(const ArcPiece& arc) const { return fmt::format("{} {:.6g}", text(arc.points), arc.radius); }
    // Counts the entries of the table. Stops of gradients below are told in the same way, so only
    // the element name tells the two apart.
    std::string operator()(const Colors& table) const { return fmt::format("{} colours", table.colors.size()); }
    std::string operator()(const Stops& stops) const { return fmt::format("{} colours", stops.colors.size()); }
    std::string operator()(const Setting& setting) const { return std::to_string(setting.value); }
    std::string operator()(const LineEnd& end) const { return std::to_string(end.style); }
    // The name is quoted because it may be empty or have spaces, as in 3 "Top view".
    std::string operator()(const Layer& layer) const { return fmt::format("{} \"{}\"", layer.id, layer.name); }
};
} // namespace

// A line width of 0.35 held as a double gives "LineWidth 0.35". With an element that the table
// lacks, the payload is still printed, as "? 0.35".
std::string textOf(const Operation& operation) {
    const auto* name = std::ranges::find(names, operation.element, &Name::element);
    return fmt::format("{} {}", name == std::end(names) ? "?" : name->text, std::visit(Teller{}, operation.payload));
}
