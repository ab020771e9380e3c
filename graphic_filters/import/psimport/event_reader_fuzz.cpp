// Any bytes as output of a document's program, and as comments of a document.
#include "graphic_filters/import/psimport/document_comments.h"
#include "graphic_filters/import/psimport/event_reader.h"
#include "graphic_filters/import/psimport/page_recorder.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    readComments(programOf({data, size}));
    const FilterRequest request;
    const Profile profile;
    ImportRun run(request, profile);
    EventReader reader(run.memory());
    // The remainder selects one of the values 0 to 2, so the input alone decides and a run can be
    // repeated.
    PageRecorder pages(run, {.box = RealBox{{0, 0}, {100, 100}}}, PageRecorder::Box(size % 3));
    reader.tell(pages);
    // Split in the middle, so that lines and picture data may continue from one call to the next.
    reader.take({data, size / 2});
    reader.take({data + size / 2, size - size / 2});
    reader.finish();
    pages.finish(true);
    run.takePages();
    return 0;
}
