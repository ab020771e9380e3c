// Makes pages from operations. Each page begins with BeginPicture and ends with EndPicture. Its box (VdcExtent) may be
// set or changed until then, so nothing has to be measured before. A VdcExtent after EndPicture sets the box of all
// pages so far.
//
//     PictureRecorder recorder;
//     recorder.perform({Element::BeginPicture, "Page 1"});
//     recorder.perform({Element::ViewportMode, ViewportUnit{1, 25.4 / 72}});      // a unit is a point
//     recorder.perform({Element::BeginPictureBody});
//     recorder.perform({Element::FillColor, ColorValue::rgb(RGB(255, 0, 0))});
//     recorder.perform({Element::Polygon, Points{{0, 0}, {100, 0}, {50, 80}}});
//     recorder.perform({Element::VdcExtent, Points{{0, 0}, {595, 842}}});
//     recorder.perform({Element::EndPicture});
//     std::vector<GraphicPage> pages = recorder.takePages();
#pragma once

#include <memory>

#include "common/graphic_filters.h"
#include "graphic_filters/driver_support/operation.h"
#include "graphic_filters/framework/memory_use.h"

class PictureRecorder : public OperationDevice {
public:
    // When the memory limit is exceeded, recording stops, and EndPicture fails for incomplete pages.
    explicit PictureRecorder(MemoryUse* memory = nullptr);
    ~PictureRecorder() override;
    int perform(const Operation& operation) override;
    size_t pageCount() const { return pages.size(); }
    std::vector<GraphicPage> takePages();

private:
    class Page;
    MemoryUse* const memory;
    std::unique_ptr<Page> page;
    Operation fontList;                       // performed at the beginning of each page
    std::vector<std::unique_ptr<Page>> pages; // the complete ones
};
