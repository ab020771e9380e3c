/*
 * Turns a stream of operations into enhanced metafiles, one for a page. While a page is open,
 * PictureRecorder::perform() passes operations to its Page, which fixes its scale when the body
 * begins and then lets an OperationPainter draw into the metafile's device context. EndPicture
 * closes the metafile and moves the Page to the list of complete ones. The box may still change
 * there, so size and corner are computed only in takePages().
 */
#include "graphic_filters/framework/picture_recorder.h"

#include <cmath>
#include <optional>

#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/framework/operation_painter.h"
#include "graphic_filters/framework/picture_frame.h"
#include "platform/graphics/metafiles/recorded_size.h"

namespace {
constexpr double millimetersPerInch = 25.4;
constexpr double usualInches = 5;       // for the longer side of a page without a size
constexpr double finestUnits = 25400;   // per inch
constexpr double longestSide = 1 << 24; // in units; larger pages get coarser units

// A list without exactly two corners gives no box, and setBox() then keeps the one it had.
std::optional<RealBox> boxOf(const Points& corners) {
    if (corners.size() != 2) return std::nullopt;
    RealBox box;
    for (const RealPoint& corner : corners)
        box.add(corner);
    return box;
}
} // namespace

class PictureRecorder::Page {
public:
    Page(std::string name, MemoryUse* memory)
        : name(std::move(name))
        , memory(memory) {}

    void setBox(const Points& corners) { box = boxOf(corners).value_or(box); }
    // Without a call, a unit stays a point. A mode other than 1 gives 0, which makes beginBody()
    // derive the unit from the box. Once the painter exists, the scale is in use, so the unit
    // can't change any more.
    void setUnit(const ViewportUnit& unit) {
        if (!painter) millimeters = unit.mode == 1 ? std::max(unit.millimeters, 0.0) : 0;
    }

    void beginBody() {
        const double side = std::max(box.width(), box.height());
        // The negated comparison also catches NaN. A page whose longer side has 1000 units becomes
        // 5 inches long, with 5 * 25.4 / 1000 = 0.127 millimetres for a unit.
        if (!(millimeters > 0))
            millimeters = side > 0 ? usualInches * millimetersPerInch / side : millimetersPerInch / 72;
        scale = finestUnits * millimeters / millimetersPerInch;
        if (side * scale > longestSide) scale = longestSide / side;
        dc = CreateEnhMetaFile(nullptr, nullptr);
        // Maps logical units to their true length, so that all programs agree on the size.
        constexpr int pixels = 1 << 14;
        // The number of window units along 16384 pixels. If 1920 pixels are 480 mm wide, these are
        // 4096 mm, or 4096000 units at 1000 units per millimetre.
        const auto unitsIn = [this](int size, int resolution) {
            return int(std::lround(pixels * double(GetDeviceCaps(dc, size)) / GetDeviceCaps(dc, resolution) /
                                   millimeters * scale));
        };
        SetMapMode(dc, MM_ANISOTROPIC);
        SetWindowExtEx(dc, unitsIn(HORZSIZE, HORZRES), unitsIn(VERTSIZE, VERTRES));
        SetViewportExtEx(dc, pixels, pixels);
        SetWindowOrgEx(dc, 0, 0); // withFrame() replaces it by the page's corner
        // Operations have y upwards but the metafile has y downwards, hence the negative scale.
        painter.emplace(dc, PaintPlace{scale, -scale, 0, 0});
    }

    int perform(const Operation& operation) {
        if (!painter) return filterDone;
        if (isCut || (memory && memory->isExceeded())) {
            // Stays set, so a page that has lost an operation fails in finish() even if memory
            // becomes free again.
            isCut = true;
            return tooLarge;
        }
        const int result = painter->perform(operation);
        constexpr unsigned often = 64; // counting each time would be slower than many operations
        if (memory && (++performed % often == 0 || operation.element == Element::CellArray)) count();
        return result;
    }

    int finish() {
        if (!painter) return noMemory;
        // The painter draws into `dc`, so it must go before the metafile is closed. count() needs
        // the open `dc` too.
        painter.reset();
        if (memory) count();
        made = CloseEnhMetaFile(dc);
        dc = nullptr;
        return isCut ? tooLarge : made ? filterDone : noMemory;
    }

    // May be called only once, since it gives the metafile away. For a box of 595 x 842 points,
    // the origin is (0, -297039), as y was negated, and the size is 20990 x 29704 hundredths of a
    // millimetre.
    GraphicPage take() {
        const auto units = [this](double length) { return int(std::lround(length * scale)); };
        const auto hundredths = [this](double length) { return int(std::lround(length * millimeters * 100)); };
        const double width = box.width(), height = box.height();
        const SIZE size{hundredths(width), hundredths(height)};
        GraphicPage page;
        page.picture = size.cx > 0 && size.cy > 0
                           ? withFrame(made.release(), {{units(box.lower.x), units(-box.upper.y)}, size})
                           : made.release();
        page.box = {0, 0, units(width), units(height)};
        page.unitsPerInch = int(std::lround(scale * millimetersPerInch / millimeters));
        page.name = name;
        return page;
    }

    ~Page() {
        if (dc) DeleteDC(dc);
    }

private:
    void count() {
        // This is the size of the whole recording, so only the growth since the last call is
        // added.
        const size_t size = GetRecordedSize(dc);
        memory->add(size - counted);
        counted = size;
    }

    std::string name;
    MemoryUse* const memory;
    size_t counted = 0; // bytes that `memory` contains already
    unsigned performed = 0;
    bool isCut = false; // the memory limit was exceeded
    RealBox box{{0, 0}, {0, 0}};
    double millimeters = millimetersPerInch / 72; // of a unit of the operations
    double scale = 1;
    HDC dc = nullptr;
    std::optional<OperationPainter> painter;
    Owned<HENHMETAFILE> made;
};

PictureRecorder::PictureRecorder(MemoryUse* memory)
    : memory(memory) {}
PictureRecorder::~PictureRecorder() = default;

int PictureRecorder::perform(const Operation& operation) {
    const Payload& payload = operation.payload;
    switch (operation.element) {
    case Element::BeginPicture: {
        const auto* name = std::get_if<std::string>(&payload);
        page = std::make_unique<Page>(name ? *name : std::string(), memory);
        return filterDone;
    }
    case Element::EndPicture: {
        if (!page) return badPage;
        // After a failure the page isn't listed. It stays the current one until the next
        // BeginPicture replaces it.
        if (const int failure = page->finish()) return failure;
        pages.push_back(std::move(page));
        return filterDone;
    }
    default: break;
    }
    // Remembered between pages too, because beginBody() makes a new painter, which must be told
    // the fonts again.
    if (operation.element == Element::FontList) fontList = operation;
    if (!page) {
        const auto* corners = std::get_if<Points>(&payload);
        for (size_t i = 0; corners && operation.element == Element::VdcExtent && i < pages.size(); ++i)
            pages[i]->setBox(*corners);
        return filterDone;
    }
    if (const auto* corners = std::get_if<Points>(&payload); corners && operation.element == Element::VdcExtent) {
        page->setBox(*corners);
    } else if (const auto* unit = std::get_if<ViewportUnit>(&payload)) {
        page->setUnit(*unit);
    } else if (operation.element == Element::BeginPictureBody) {
        page->beginBody();
        page->perform(fontList);
    } else {
        return page->perform(operation);
    }
    return filterDone;
}

std::vector<GraphicPage> PictureRecorder::takePages() {
    std::vector<GraphicPage> taken;
    // Empties the list first, so a second call can't take the same metafiles again.
    for (const auto& each : std::exchange(pages, {})) {
        taken.push_back(each->take());
        if (!taken.back().picture) taken.pop_back();
    }
    return taken;
}
