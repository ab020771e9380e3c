// The operations by which filters exchange pictures. Import filters perform them on a PictureRecorder, which makes
// pages. The player ("wmfimport") turns pages back into operations, from which export filters write files.
//
// Coordinates are real numbers in the picture's own units, with y upwards. The codes are those of the Computer Graphics
// Metafile (ISO/IEC 8632), with the class in the high byte; some are private. The remark behind each element names its
// payload.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "platform/base/types.h"
#include "platform/geometry/real_point.h"
#include "platform/graphics/pixels.h"

enum class Element : uint32_t {
    NoOperation = 0x000,           // nothing
    BeginMetafile = 0x001,         // nothing
    EndMetafile = 0x002,           // nothing
    BeginPicture = 0x003,          // text: the page's name
    BeginPictureBody = 0x004,      // nothing
    EndPicture = 0x005,            // nothing
    BeginFigure = 0x008,           // nothing
    EndFigure = 0x009,             // nothing
    BeginProtectionRegion = 0x00d, // number: its index
    EndProtectionRegion = 0x00e,   // nothing
    BeginCompoundLine = 0x00f,     // nothing; joins the following lines to one, which NewRegion closes
    EndCompoundLine = 0x010,       // nothing
    Message = 0x0ff,               // text
    FontList = 0x10d,              // Names, at most 32
    CharacterSetList = 0x10e,      // Names
    ColorSelectionMode = 0x202,    // number: 0 indexed, 1 direct, 3 each colour tells its kind
    VdcExtent = 0x206,             // two points: the lower left and the upper right corner
    BackgroundColor = 0x207,       // colour
    DeviceViewport = 0x208,        // two points
    ViewportMode = 0x209,          // ViewportUnit
    PageWindowInquiry = 0x2fd,     // nothing; answers with two points
    BackgroundInquiry = 0x2fe,     // nothing; answers with a colour
    ViewportInquiry = 0x2ff,       // nothing; answers with two points
    LineTypeDefinition = 0x211,    // Dashes
    AuxiliaryColor = 0x303,        // colour
    Transparency = 0x304,          // number
    ClipRectangle = 0x305,         // two points
    ClipIndicator = 0x306,         // number: 0 off, 1 on
    NewRegion = 0x30a,             // nothing
    RegionIndicator = 0x311,       // RegionSwitch
    MiterLimit = 0x313,            // real: the greatest length of mitered corners, in widths of the line or edge

    Polyline = 0x401,         // points
    DisjointPolyline = 0x402, // points, in pairs
    Polymarker = 0x403,       // points
    Text = 0x404,             // TextPiece
    RestrictedText = 0x405,   // TextPiece with its size
    AppendText = 0x406,       // TextPiece, whose position is ignored
    Polygon = 0x407,          // points
    PolygonSet = 0x408,       // points with edges
    CellArray = 0x409,        // Cells
    Primitive = 0x40a,        // Shape
    Rectangle = 0x40b,        // two points
    Circle = 0x40c,           // ArcPiece, like the next ones
    Arc3Point = 0x40d,
    Arc3PointClose = 0x40e,
    ArcCenter = 0x40f,
    ArcCenterClose = 0x410,
    Ellipse = 0x411,
    EllipticalArc = 0x412,
    EllipticalArcClose = 0x413,

    LineType = 0x502,             // number: 1 solid, 2 dash, 3 dot, 4 dash-dot, 5 dash-dot-dot
    LineWidth = 0x503,            // real
    LineColor = 0x504,            // colour
    MarkerType = 0x506,           // number
    MarkerSize = 0x507,           // real
    MarkerColor = 0x508,          // colour
    TextFontIndex = 0x50a,        // number: position in the font list, from 1
    TextPrecision = 0x50b,        // number
    CharacterExpansion = 0x50c,   // real
    CharacterSpacing = 0x50d,     // real: part of the character height
    TextColor = 0x50e,            // colour
    CharacterHeight = 0x50f,      // real: the height of capital letters
    CharacterOrientation = 0x510, // two points: the vectors up and along the line
    TextPath = 0x511,             // number: 0 right, 1 left, 2 up, 3 down
    TextAlignment = 0x512,        // Alignment
    CharacterSetIndex = 0x513,    // number
    InteriorStyle = 0x516,        // number, see Interior
    FillColor = 0x517,            // colour
    HatchIndex = 0x518,           // number: 1 -, 2 |, 3 /, 4 \, 5 +, 6 x
    PatternIndex = 0x519,         // number
    EdgeType = 0x51b,             // number, as LineType
    EdgeWidth = 0x51c,            // real
    EdgeColor = 0x51d,            // colour
    EdgeVisibility = 0x51e,       // number
    FillReferencePoint = 0x51f,   // points: one
    PatternTable = 0x520,         // Cells
    ColorTable = 0x522,           // Colors
    InterpolatedInterior = 0x52b, // points: four
    GradientCenter = 0x57a,       // Numbers: x, y in percent, a switch
    GradientPad = 0x57b,          // number: percent
    GradientAngle = 0x57c,        // number: tenths of a degree
    GradientStops = 0x57d,        // Stops
    GradientKind = 0x57e,         // Setting: 1 linear, 2 radial, 3 square, 4 conical; its parameter
    SlotValue = 0x5e3,            // Numbers: value, slot
    FontMetricsInquiry = 0x5ff,   // nothing; answers with numbers
    Escape = 0x601,               // Numbers: identifier, parameters
    TextDecoration = 0x611,       // Setting: bits 0, 1 underline, 2, 3 strike-out; its colour
    TextScript = 0x612,           // number: 1 superscript, 2 subscript
    TextShadow = 0x613,           // Setting: on; its colour, its distances in percent of the size
    TextOutline = 0x620,          // Setting: its kind and colour
    LineCap = 0x627,              // number: 0 flat, 1 round, 2 square
    LineJoin = 0x628,             // number: 0 miter, 1 round, 2 bevel
    EdgeJoin = 0x629,             // number, like LineJoin
    LineEndCap = 0x646,           // LineEnd
    LineArrow = 0x651,            // LineEnd
    BeginSource = 0x652,          // number, see SourceKind
    SourceData = 0x653,           // Bytes
    EndSource = 0x654,            // nothing
    FillMode = 0x657,             // number: 1 winding, 0 even-odd
    BeginLayer = 0x660,           // Layer
    EndLayer = 0x661,             // nothing
    LayerAttributes = 0x662,      // Layer
    TextReserve = 0x664,          // points: one
    TextExtentInquiry = 0x6fc,    // TextPiece; answers with five points: the end of the text and its corners
    PictureComment = 0x906,       // nothing
    ErrorSummary = 0xf01,         // nothing; answers with numbers
    TakeErrors = 0xf02,           // number: how many; answers with numbers
    ClearErrors = 0xf03,          // nothing
};

struct Interior {
    enum : int { Hollow, Solid, Pattern, Hatch, Empty, GeometricPattern, Interpolated, Gradient };
};

// Kinds of source files that a picture can contain (BeginSource), for filters that write them unchanged.
struct SourceKind {
    enum : int { PostScript = 224, Tiff = 0x6f };
};

using Points = std::vector<RealPoint>;
using Names = std::vector<std::string>;
using Numbers = std::vector<int>;
using Bytes = std::vector<uint8_t>;

// Polygons one after another. Each corner has the edge that leads to the next corner or closes the polygon.
struct EdgedPolygons {
    enum Edge : uint8_t { Hidden = 0, Visible = 1, CloseHidden = 2, CloseVisible = 3 };
    struct Corner {
        RealPoint at;
        Edge edge = Hidden;
        bool closes() const { return edge & CloseHidden; }
    };
    std::vector<Corner> corners;
};

struct ColorValue {
    enum Kind : uint8_t { Index, Rgb, Cmyk, Gray } kind = Rgb;
    std::array<uint8_t, 4> parts{};
    static ColorValue rgb(COLORREF color) {
        return {Rgb, {uint8_t(color), uint8_t(color >> 8), uint8_t(color >> 16), 0}};
    }
    bool operator==(const ColorValue&) const = default;
};

struct ViewportUnit {
    int mode = 1;           // 1: `millimeters` counts; otherwise the target chooses the size
    double millimeters = 0; // of one unit
};

// The dashes and gaps in turn of a custom line type, whose number is negative.
struct Dashes {
    int type = -1;
    std::vector<double> lengths;
};

struct RegionSwitch {
    int index = 0;
    int indicator = 2; // 1 off, 2 clip
};

struct TextPiece {
    RealPoint at;
    double width = 0, height = 0; // RestrictedText: the greatest width; a negative one is reached exactly
    bool isFinal = true;          // false: AppendText follows
    std::string text;             // UTF-8; export filters write only the characters of Windows-1252
    std::vector<double> advances; // one for each character; empty: those of the font. Only PictureRecorder uses them
};

struct Alignment {
    int horizontal = 0; // 0 default, 1 left, 2 centre, 3 right, 4 continuous
    int vertical = 0;   // 0 default, 1 top, 2 capitals, 3 half, 4 base line, 5 bottom, 6 continuous
    double alongLine = 0, acrossLine = 0;
};

// A picture as a parallelogram: its first row runs from `first` to `rowEnd`, and its last row ends at `last`.
struct Cells {
    RealPoint first, last, rowEnd;
    int columns = 0, rows = 0;
    int bits = 24; // for each cell: 1, 2, 4 or 8 are indices of the colour table; 24 and 32 are colours, red first
    bool isMask = false;   // 1 bit only: ones are painted in the fill colour, zeros not at all
    Bytes data;            // beginning with the first row; each is padded to 4 bytes
    bool hasAlpha = false; // 32 bits only: the fourth byte is the alpha; colours aren't premultiplied
    Pixels photograph;     // replaces `data`: 24 bits, blue first. Only import filters use it
};

struct Shape {
    enum Kind : int {
        EndBands = -6,
        BeginBands = -5, // the cell arrays up to EndBands are parts of one picture
        RoundRectangle = -4,
        SmoothCurve = -3,
        WeightedSpline = -2,
        Spline = -1, // of order 3: joined cubic curves, as in PolyBezier
    } kind = Spline;
    Points points; // BeginBands: `first`, `last` and `rowEnd` of the whole picture
    int order = 3;
    double weight = 1;
    double radiusX = 0, radiusY = 0;
    int columns = 0, rows = 0, bits = 24; // BeginBands: of the whole picture
    bool isMask = false;
};

// Circles have a centre and a radius, ellipses a centre and the ends of two conjugate diameters. Arcs begin and end in
// the directions of the vectors, or go through three points.
struct ArcPiece {
    Points points;
    double radius = 0;
    RealPoint startVector, endVector;
    enum Close : int { Pie, Chord } close = Pie;
};

struct Colors {
    int first = 0;
    std::vector<ColorValue> colors;
};

struct Stops {
    int steps = 0;                  // 0: 16 for each position
    std::vector<double> positions;  // 0 to 1
    std::vector<ColorValue> colors; // one more than positions
};

struct Setting {
    int value = 0;
    double x = 0, y = 0;
    ColorValue color;
};

struct LineEnd {
    int ends = 3; // 1 the start, 2 the end, 3 both
    int style = 0;
    double length = 1, width = 1; // see EndStyle
};

struct Layer {
    int id = 0;
    std::string name;
    bool isVisible = true, isLocked = false;
};

using Payload = std::variant<std::monostate, int, double, std::string, Points, ColorValue, Names, Numbers, Bytes,
                             ViewportUnit, Dashes, RegionSwitch, TextPiece, Alignment, Cells, Shape, ArcPiece, Colors,
                             Stops, Setting, LineEnd, Layer, EdgedPolygons>;

struct Operation {
    Element element = Element::NoOperation;
    Payload payload = {};
};

// Receives operations. Drivers write files from them, PictureRecorder makes pages, and OperationPainter draws them.
class OperationDevice {
public:
    virtual ~OperationDevice() = default;
    virtual int perform(const Operation& operation) = 0; // returns 0 or an error code (filter_results.h)
};
