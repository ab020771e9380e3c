#include "browser_core/formats.h"

#include "browser_core/thumbnails/file_kind.h"
#include "browser_core/thumbnails/format_table.h"
#include "platform/base/exported.h"
#include "platform/base/file.h"
#include "platform/base/text.h"

int KpxGetImageType(const char* path) {
    return exported([&]() -> int {
        if (!path || !fileExists(path)) return KpxNoImage;
        const KpxImageType type = imageTypeOf(path);
        return type == KpxUnseenGif ? countFrames(path) : type;
    });
}

int KpxFormatGetCount() {
    return exported([&] { return int(FormatTable::entries().size()); });
}

const char* KpxFormatGetInfo(int index, uint32_t* kind) {
    return exported([&]() -> const char* {
        const auto& entries = FormatTable::entries();
        if (index < 0 || size_t(index) >= entries.size()) return nullptr;
        if (kind) *kind = entries[size_t(index)].kind;
        return entries[size_t(index)].name.c_str();
    });
}

KpxExtFilter* KpxFormatCreateExtFilter() {
    return exported([&] { return new KpxExtFilter; });
}

KpxExtFilter* KpxFormatAddExtension(KpxExtFilter* filter, const char* extension) {
    return exported([&]() -> KpxExtFilter* {
        if (!filter || !extension) return nullptr;
        filter->extensions += "*." + lowerText(extension) + ";";
        return filter;
    });
}

KpxExtFilter* KpxFormatDuplicateExtFilter(const KpxExtFilter* filter) {
    return exported([&] { return filter ? new KpxExtFilter(*filter) : nullptr; });
}

void KpxFormatDeleteExtFilter(KpxExtFilter* filter) { delete filter; }
