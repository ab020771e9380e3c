// Receives the drawing of a printer's context. It collects the operations until the page ends and then passes them to
// the printing plug-in.
#pragma once

#include "platform/graphics/page_operations.h"
#include "platform/graphics/print_service.h"

class PrintSink : public Sink {
public:
    explicit PrintSink(DeviceInfo info)
        : info(info) {}

    // Drawing outside of a page is discarded.
    void startPage() { open = true; }
    bool pageIsOpen() const { return open; }
    Result<void> writePage(PageDocument& document, int copies); // ends the page
    void dropPage();

    DeviceInfo device() const override { return info; }
    bool keepsCurves() const override { return true; }
    bool draw(const DrawState& state, const Figure& figure, Paint parts) override;
    bool draw(const DrawState& state, const RoundBox& box, Paint parts) override;
    bool fill(const DrawState& state, std::span<const RECT> rects, const Brush& brush, BinaryTable table) override;
    bool copy(const DrawState& state, const BlockCopy& copy) override;
    bool blend(const DrawState& state, const BlockCopy& copy) override;
    bool text(const DrawState& state, const TextRun& run) override;
    bool lay(const DrawState& state, const PrintedPicture& picture) { return add(state, PageLaidPicture{picture}); }

private:
    bool add(const DrawState& state, decltype(PageOperation::what) what);
    bool addCopy(const DrawState& state, const BlockCopy& copy, bool blends);

    DeviceInfo info;
    bool open = false;
    std::vector<PageOperation> operations;
};
