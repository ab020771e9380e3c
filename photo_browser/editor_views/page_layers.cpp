/*
 * Collects the objects of a layer and, from these, its texts with their characters, and builds the
 * record that gives a text new characters.
 */
#include "photo_browser/editor_views/page_layers.h"

#include "drawing/document/object_enumerator.h"
#include "drawing/document/object_records.h"
#include "drawing/objects/text_engine.h"
#include "drawing/services/host.h"
#include "platform/base/text.h"

std::vector<tagOBJECTDATA> ObjectsOn(IVnxDocument& document, int page, int layer) {
    std::vector<tagOBJECTDATA> found;
    Holder<IVnxEnumObjects> objects;
    if (FAILED(document.CreateObjectEnum(page, layer, objects.out()))) return found;
    for (tagOBJECTDATA object; objects->Next(&object) == S_OK;)
        found.push_back(object);
    return found;
}

std::vector<PageText> TextsOn(IVnxDocument& document, int page, int layer) {
    std::vector<PageText> found;
    for (const tagOBJECTDATA& each : ObjectsOn(document, page, layer)) {
        Holder<IUnknown> object;
        document.GetObjectImplementation(&each, object.out());
        const auto drawn = Holder<IVnxDrawObject>::query(object.get());
        // Objects that can't be queried as drawn ones give null here, and are passed over like
        // texts without characters.
        char* const read = drawn ? textExtractPlainTextFromHSTYLE(&document, drawn->GetStyle(textRole)) : nullptr;
        if (read && *read) found.push_back({drawn, read});
        // The string in `found` is a copy, so the library's own can go.
        KmfFreeLoadedString(read);
    }
    return found;
}

RecordBlock CharactersRecord(const std::string& text) {
    const std::u16string characters = toUtf16(text);
    // Counts UTF-16 units and a final zero: "Lake" needs 2 * (4 + 1) = 10 bytes after the header,
    // of which putBytes fills 8.
    const auto size = uint32_t(sizeof(tagVNXTRANSPORTHEADER) + 2 * (characters.size() + 1));
    RecordBlock record(size);
    RecordWriter(record.data(), recordPageTexts, size)
        .putBytes(sizeof(tagVNXTRANSPORTHEADER), characters.data(), characters.size() * 2);
    return record;
}
