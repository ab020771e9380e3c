#include "imaging/metadata/photograph.h"

#include "imaging/core/codec.h"
#include "imaging/core/exif_data.h"
#include "imaging/core/formats.h"
#include "imaging/core/loading.h"
#include "imaging/effects/previews.h"
#include "imaging/metadata/exif_tags.h"

struct KblPhotograph::File {
    explicit File(const char* path)
        : stream(path) {
        facts.request = requestFormat | requestInfo | requestExif;
        findCodec(jpegFormat)->reader->read(stream, facts, Transfer(Transfer::load));
    }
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
        return previewWithin(readJpegPreview(open->stream, {maxWidth, maxHeight}, Transfer(Transfer::load)), maxWidth,
                             maxHeight)
            .release();
    });
}

HIMAGE KblPhotograph::atLeast(int width, int height, std::stop_token stop) {
    return kxlExported([&]() -> HIMAGE {
        if (!open || width < 1 || height < 1) return 0;
        return readJpegAtLeast(open->stream, {width, height}, Transfer(Transfer::load, {.stop = stop})).release();
    });
}
