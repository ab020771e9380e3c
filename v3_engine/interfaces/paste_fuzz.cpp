// Pastes data that any program may put on the clipboard or drag onto a page. The first byte selects the format.
#include <cstring>

#include "platform/base/memory_block.h"
#include "platform/objects/clipboard.h"
#include "platform/objects/stored_data.h"
#include "v3_engine/base/engine.h"
#include "v3_engine/document/document.h"
#include "v3_engine/interfaces/application_interface.h"
#include "v3_engine/interfaces/document_interface.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0) return 0;
    static const UINT formats[] = {RegisterClipboardFormat(V3Formats::metafile),
                                   RegisterClipboardFormat(V3Formats::symbol), CF_DIB, CF_HDROP,
                                   RegisterClipboardFormat(V3Formats::color)};
    FORMATETC format;
    // The remainder makes each first byte valid: 7 % 5 = 2 selects CF_DIB.
    format.cfFormat = WORD(formats[*data % std::size(formats)]);
    STGMEDIUM medium;
    medium.tymed = TYMED_HGLOBAL;
    // An input of one byte gives an empty block, which tests the size checks.
    medium.hGlobal = GlobalAlloc(GMEM_MOVEABLE, size - 1);
    if (size > 1) std::memcpy(BlockLock(medium.hGlobal).get(), data + 1, size - 1);
    const auto offered = Holder<StoredData>::take(new StoredData);
    // With true, the block passes to `offered`, so it isn't freed here.
    offered->SetData(&format, &medium, true);

    const auto document = Holder<CV3Document>::take(new CV3Document);
    const auto application = Holder<IV3Application>::query(document.get());
    application->OpenFile(nullptr, IV3Application::newFile, nullptr, nullptr, nullptr);
    CV3Mapper* mapper = nullptr;
    const auto pages = Holder<IV3Document>::query(document.get());
    if (pages->CreateMapper(&mapper, CV3Unit::millimetres) != S_OK) abort();
    constexpr RulerRect shown{0, 210, 0, 297};
    const HRESULT result = application->Paste(offered.get(), 1, nullptr, mapper, &shown, nullptr, nullptr);
    pages->FreeMapper(mapper);
    CV3DocData& drawing = *document->GetData();
    // The new document is empty, so it must have objects exactly if the call succeeded. Both a
    // failure that leaves objects and a success without them stop the run.
    if (SUCCEEDED(result) != (drawing.CountObjects() > 0)) abort();
    while (drawing.TakeBackStep()) {
    }
    // What was pasted has to be covered by undo steps: once they are all taken back, no object may
    // be left.
    if (drawing.CountObjects() > 0) abort();
    return 0;
}
