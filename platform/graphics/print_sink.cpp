/*
 * Collects the drawing calls of a page as operations with their state, then replays them in the
 * same order on a document, once per copy. The drawing methods go through add(), which refuses
 * them when the page is closed; writePage() ends by dropping the operations and closing it.
 */
#include "platform/graphics/print_sink.h"

#include "platform/graphics/metafiles/recorded_picture.h"
#include "platform/graphics/page_writer.h"

bool PrintSink::add(const DrawState& state, decltype(PageOperation::what) what) {
    if (open) operations.push_back({state, std::move(what)});
    return open;
}

bool PrintSink::draw(const DrawState& state, const Figure& figure, Paint parts) {
    return add(state, PageFigure{figure, parts});
}

bool PrintSink::draw(const DrawState& state, const RoundBox& box, Paint parts) {
    return add(state, PageBox{box, parts});
}

bool PrintSink::fill(const DrawState& state, std::span<const RECT> rects, const Brush& brush, BinaryTable table) {
    return add(state, PageFill{{rects.begin(), rects.end()}, brush, table});
}

bool PrintSink::addCopy(const DrawState& state, const BlockCopy& copy, bool blends) {
    if (!open) return false;
    auto picture = pictureOf({copy.to, copy}, 32, true);
    // Without a picture there is nothing to record, and true keeps the caller from taking this for
    // a closed page.
    if (!picture) return true;
    return add(state, PageCopy{std::move(picture->pixels), picture->to.box(), copy.table, blends, copy.opacity});
}

bool PrintSink::copy(const DrawState& state, const BlockCopy& copy) { return addCopy(state, copy, false); }
bool PrintSink::blend(const DrawState& state, const BlockCopy& copy) { return addCopy(state, copy, true); }

bool PrintSink::text(const DrawState& state, const TextRun& run) {
    // The cast isn't checked: a run that arrives here has to be a LetterRun.
    const auto& letters = static_cast<const LetterRun&>(run);
    return add(state, PageLine{letters.line, std::string(letters.text), letters.start});
}

Result<void> PrintSink::writePage(PageDocument& document, int copies) {
    Result<void> result;
    for (int copy = 0; copy < copies && result; ++copy) {
        document.startPage();
        result = PageWriter(document, info).write(operations);
        // Called after an error too, since each startPage() needs its endPage(). The loop then
        // stops, and the page is dropped all the same.
        document.endPage();
    }
    dropPage();
    return result;
}

void PrintSink::dropPage() {
    operations.clear();
    open = false;
}
