#include "imaging/metadata/photograph.h"

#include "imaging/core/codec.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/effects/previews.h"
#include "imaging/metadata/exif_tags.h"

namespace {
::File opened(const char* path) {
    Result<::File> file = ::File::open(path);
    if (!file) throw KxlError::cannotOpen;
    return std::move(*file);
}
} // namespace

// The host's lock is held only while it is read: one thread may open it, and another read and close it.
struct KblPhotograph::File {
    explicit File(const char* path)
        : file(opened(path))
        , stream(file) {
        const FileAccess access(FileAccess::read);
        facts.request = requestFormat | requestInfo | requestExif;
        findCodec(jpegFormat)->reader->read(stream, facts, Transfer(Transfer::load));
    }
    ::File file;
    FileStream stream;
    KblLoadRequest facts;
};

KblPhotograph::KblPhotograph(const char* path) {
    errorOf([&] {
        if (path) open = std::make_unique<File>(path);
    });
}

KblPhotograph::~KblPhotograph() = default;

int KblPhotograph::orientation() const {
    const ExifTagEntry* entry = open && open->facts.exif ? open->facts.exif->FindImageTag(orientationTag) : nullptr;
    return entry && entry->word() >= 1 && entry->word() <= 8 ? int(entry->word()) : 1;
}

SIZE KblPhotograph::size() const { return open ? SIZE{open->facts.width, open->facts.height} : SIZE(); }

HIMAGE KblPhotograph::preview(int maxWidth, int maxHeight) {
    return kxlExported([&]() -> HIMAGE {
        if (!open || maxWidth < 1 || maxHeight < 1) return 0;
        const FileAccess access(FileAccess::read);
        return previewWithin(readJpegPreview(open->stream, {maxWidth, maxHeight}, Transfer(Transfer::load)), maxWidth,
                             maxHeight)
            .release();
    });
}

HIMAGE KblPhotograph::atLeast(int width, int height, std::stop_token stop) {
    return kxlExported([&]() -> HIMAGE {
        if (!open || width < 1 || height < 1) return 0;
        const FileAccess access(FileAccess::read);
        return readJpegAtLeast(open->stream, {width, height}, Transfer(Transfer::load, {.stop = stop})).release();
    });
}
