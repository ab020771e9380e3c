// Effects: grey, relief, oil painting, waves.
#include "KPX5Res_filters_ids.h"
#include "imaging/effects/pixel_effects.h"
#include "imaging/effects/processing.h"
#include "photo_browser/filters/picture_filter.h"

using namespace KPX5Res_ids;

namespace {
constexpr auto Slider = FilterValue::Slider, Check = FilterValue::Check, Radio = FilterValue::Radio,
               Color = FilterValue::Color, Place = FilterValue::Place;

// The values run in reading order through a three by three grid and serve as bit numbers in the
// two masks below and as indexes into the lights of makeButton, so a changed order would upset
// both.
enum LightPlace { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
// Bits 0, 2, 6 and 8, which make 325.
constexpr unsigned corners = 1 << TopLeft | 1 << TopRight | 1 << BottomLeft | 1 << BottomRight;
// 511 has bits 0 to 8 set, one for each place; without bit 4 for Center, 495 is left.
constexpr unsigned allButCenter = 511 & ~(1u << Center);

// With the box cleared, nothing is written to the target here.
void makeGrey(const FilterCall& call) {
    if (call[DesaturateBox]) Desaturate(call.source, call.target, call.area());
}
void makeNegative(const FilterCall& call) {
    if (call[Negative]) IPLNot2(call.source, call.target, call.area(), call.area());
}
void makeSepia(const FilterCall& call) { Sepia(call.source, call.target, call.area(), call[SepiaAge]); }
void explode(const FilterCall& call) { Explosion(call.source, call.target, call.area(), call.length(ExplosionShift)); }

// One slider gives both sides, so the blocks are square.
void pixelize(const FilterCall& call) {
    const int side = call.length(PixelizeWidth);
    KblPixelize(call.source, call.target, call.area(), side, side);
}

// Both functions take the same arguments, so the check box only chooses which of them runs.
void oilify(const FilterCall& call) {
    (call[OilifyIntensityBox] ? OilifyIntensity : OilifyRGB)(call.source, call.target, call.area(),
                                                             call.length(OilifyMaskSize));
}

// Amplitude and length are distances in pixels and shrink with a reduced picture: a length of 15
// becomes 7.5 at scale 0.5. The phase is an angle and stays as it is.
void makeWaves(const FilterCall& call) {
    Wave(call.source, call.target, call.area(), call[WavesAmplitude] * call.scale, call[WavesLength] * call.scale,
         call[WavesPhase], call[WavesNearest] == 0, call[WavesReflective]);
}

// ---- effects that compare neighbours: in a reduced picture these are further apart and differ more -----------------

void findEdges(const FilterCall& call) {
    // The amount is divided by the scale to make up for the larger differences: 20 gives 2 at full
    // size and 4 at scale 0.5.
    Edge(call.source, call.target, call.area(), float(call[EdgeAmount]) * 0.1F / call.scale, call[EdgeWrapped]);
}

constexpr int blackAround = 2;

void drawWithPencil(const FilterCall& call) {
    // The weights add up to 0, so an evenly coloured area yields nothing before the three values
    // of 255 come in.
    constexpr int kernel[3][3] = {{0, -1, 0}, {-1, 4, -1}, {0, -1, 0}};
    // This kernel takes a second difference, which grows with the square of the distance between
    // neighbours, hence the squared scale. A slider value of 10 gives 0.25 at full size and 1 at
    // scale 0.5.
    const float divisor = float(call[PencilDrawThin]) * 0.025F / (call.scale * call.scale);
    KblConvolve3x3(call.source, call.target, call.area(), kernel, 255, 255, 255, divisor, blackAround);
}

// Edges that face the light become bright.
struct Relief {
    // Compared with the value of EmbossLightSource to find the kernel.
    LightPlace light;
    int kernel[3][3];
};
// The positive weights lie on the side of the light, and opposite lights have the same kernel with
// the signs swapped. Each kernel adds up to 0, so flat areas show no relief. Center has no entry.
constexpr Relief reliefs[] = {
    {TopLeft, {{1, 1, 0}, {1, 0, -1}, {0, -1, -1}}},  {Top, {{1, 1, 1}, {0, 0, 0}, {-1, -1, -1}}},
    {TopRight, {{0, 1, 1}, {-1, 0, 1}, {-1, -1, 0}}}, {Left, {{1, 0, -1}, {1, 0, -1}, {1, 0, -1}}},
    {Right, {{-1, 0, 1}, {-1, 0, 1}, {-1, 0, 1}}},    {BottomLeft, {{0, -1, -1}, {1, 0, -1}, {1, 1, 0}}},
    {Bottom, {{-1, -1, -1}, {0, 0, 0}, {1, 1, 1}}},   {BottomRight, {{-1, -1, 0}, {-1, 0, 1}, {0, 1, 1}}},
};

// Looks up the kernel for the chosen light and convolves once. A light without an entry would
// leave the target unwritten, which is why the page description excludes Center with allButCenter.
void emboss(const FilterCall& call) {
    const int amount = call[EmbossAmount], ground = call[EmbossCoatingColor];
    // A smaller divisor means a stronger relief. An amount of 1 gives 49.5, 100 gives 2 and 500
    // gives 2 - 400 * 0.004 = 0.4, so it stays above 0 over the slider's range. It is divided by
    // the scale only once later, since these kernels take first differences.
    const double divisor = amount < 100 ? (100 - amount) * 0.5 : 2 - (amount - 100) * 0.0025 * 1.6;
    for (const Relief& relief : reliefs)
        if (relief.light == call[EmbossLightSource])
            KblConvolve3x3(call.source, call.target, call.area(), relief.kernel, GetRValue(ground), GetGValue(ground),
                           GetBValue(ground), float(divisor) / call.scale, blackAround);
    // Works on the finished relief in place, so the coating colour turns grey too. It has to
    // follow the convolution, which reads from the source and would overwrite an earlier result.
    if (call[EmbossDesaturate]) Desaturate(call.target, call.target, call.area());
}

// ---- a button -------------------------------------------------------------------------------------------------------

void makeButton(const FilterCall& call) {
    // Indexed by LightPlace: TopLeft is 0, TopRight 1, BottomRight 2 and BottomLeft 3. The other
    // zeros only fill the places that the corners mask leaves out.
    constexpr int lights[] = {0, 0, 1, 0, 0, 0, 3, 0, 2}; // for the corners, clockwise from the top left
    // The slider states opacity but the function is given the reverse: 100 becomes 0 and 30
    // becomes 70.
    Border3DButton(call.source, call.target, call.length(ButtonWidth, 0), call.length(ButtonHeight, 0),
                   100 - call[ButtonOpacity], call[ButtonSolidEdge] == 0, COLORREF(call[ButtonColor]),
                   lights[call[ButtonLightSource]]);
}

// The edges can't be wider than half the picture.
void limitButton(std::vector<FilterValue>& values, SIZE picture) {
    // Changes the upper ends of two sliders in the given list; the 1000 in the table below is only
    // their bound until the picture is known.
    for (FilterValue& value : values) {
        // Rounds up, so a picture 401 pixels wide allows 201, and one of a single pixel still
        // allows 1.
        if (value.control == ButtonWidth) value.most = (picture.cx + 1) / 2;
        if (value.control == ButtonHeight) value.most = (picture.cy + 1) / 2;
    }
}
} // namespace

// The list is built at the first call and then lives as long as the program, so references to its
// entries stay valid.
const std::vector<PictureFilter>& ArtisticFilters() {
    // The unnamed fields of a value are its kind, control, name in the settings, usual value,
    // least and most, then the number format. The name may differ from the control, as EdgeWrap
    // does from EdgeWrapped; changing it would lose what users have saved. An effect whose pixels
    // depend on others states so in reach, and one that shifts them sets movesPixels.
    static const std::vector<PictureFilter> filters = {
        {.page = DesaturatePage,
         .section = "Dialogs\\Filters\\Desaturate",
         .values = {{Check, DesaturateBox, "Desaturate", 1}},
         .change = makeGrey},
        {.page = NegativePage,
         .section = "Dialogs\\Filters\\Negative",
         .values = {{Check, Negative, "Negative", 1}},
         .change = makeNegative},
        {.page = SepiaPage,
         .section = "Dialogs\\Filters\\Sepia",
         .values = {{Slider, SepiaAge, "SepiaAge", 20, 10, 100}},
         .change = makeSepia},
        {.page = EdgePage,
         .section = "Dialogs\\Filters\\Edge",
         .values = {{Slider, EdgeAmount, "EdgeAmount", 20, 1, 100}, {Radio, EdgeWrapped, "EdgeWrap", 0, 0, 2}},
         .change = findEdges,
         .reach = PreviewFilter::Neighbours},
        {.page = ExplosionPage,
         .section = "Dialogs\\Filters\\Explosion",
         .values = {{Slider, ExplosionShift, "ExplosionShift", 15, 5, 100}},
         .change = explode,
         .reach = PreviewFilter::Neighbours,
         .movesPixels = true},
        {.page = PixelizePage,
         .section = "Dialogs\\Filters\\Pixelize",
         .values = {{Slider, PixelizeWidth, "PixelizeWidth", 5, 1, 64, "%2.0f"}},
         .change = pixelize,
         .reach = PreviewFilter::Picture},
        {.page = OilifyPage,
         .section = "Dialogs\\Filters\\Oilify",
         .values = {{Check, OilifyIntensityBox, "OilifyIntensity", 1},
                    {Slider, OilifyMaskSize, "OilifyMaskSize", 10, 3, 50, "%2.0f"}},
         .change = oilify,
         .followsZoom = true},
        {.page = PencilDrawPage,
         .section = "Dialogs\\Filters\\PencilDraw",
         .values = {{Slider, PencilDrawThin, "PencilDrawThin", 10, 1, 100}},
         .change = drawWithPencil,
         .reach = PreviewFilter::Neighbours},
        {.page = WavesPage,
         .section = "Dialogs\\Filters\\Waves",
         .values = {{Slider, WavesAmplitude, "WavesAmplitude", 10, 1, 100},
                    {Slider, WavesLength, "WavesLength", 15, 1, 50},
                    {Slider, WavesPhase, "WavesPhase", 0, 0, 360, "%3.0f°"},
                    {Radio, WavesNearest, "WavesSmear", 0},
                    {Check, WavesReflective, "WavesReflective", 0}},
         .change = makeWaves,
         .reach = PreviewFilter::Picture,
         .movesPixels = true},
        {.page = EmbossPage,
         .section = "Dialogs\\Filters\\Emboss",
         .values = {{Slider, EmbossAmount, "EmbossAmount", 100, 1, 500},
                    {.kind = Place,
                     .control = EmbossLightSource,
                     .name = "EmbossLightSource",
                     .usual = TopLeft,
                     .most = BottomRight,
                     .places = allButCenter},
                    {Color, EmbossCoatingColor, "EmbossCoatingColor", 0x808080, 0, 0xFFFFFF},
                    {Check, EmbossDesaturate, "EmbossDesaturate", 0}},
         .change = emboss,
         .reach = PreviewFilter::Neighbours},
        {.page = ButtonPage,
         .section = "Dialogs\\Filters\\3DButton",
         .values = {{Slider, ButtonWidth, "3DButtonWidth", 20, 0, 1000},
                    {Slider, ButtonHeight, "3DButtonHeight", 20, 0, 1000},
                    {Slider, ButtonOpacity, "3DButtonOpacity", 50, 0, 100},
                    {Radio, ButtonSolidEdge, "3DButtonSolidEdge", 0},
                    {Color, ButtonColor, "3DButtonColor", 0xFFFFFF, 0, 0xFFFFFF},
                    {.kind = Place,
                     .control = ButtonLightSource,
                     .name = "3DButtonLightSource",
                     .usual = TopLeft,
                     .most = BottomRight,
                     .places = corners}},
         .change = makeButton,
         .reach = PreviewFilter::Picture,
         .limit = limitButton},
    };
    return filters;
}
