// Reads the pictures for pages. Those announced with Expect() are read ahead on all cores.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "browser_core/events.h"
#include "drawing/document/style.h"
#include "platform/base/work_queue.h"

class PictureReader {
public:
    explicit PictureReader(KpxContext previews) // `previews` is used for files that aren't pictures, such as films
        : previews(previews) {}

    // `styles`: those of the drawing.
    void Expect(const Holder<IVnxStyleList>& styles, const std::vector<std::string>& paths);
    void Stop(); // drops all pictures that were announced but not used
    // Returns false while an announced drawing is being read. Read() would block until it is done, so the caller should
    // wait in a way that lets the user cancel.
    bool IsReady(const std::string& path) const;

    // Returns a style with the picture, which can be added to the drawing's styles. Empty if the file can't be read.
    Holder<IVnxStyle> Read(const Holder<IVnxStyleList>& styles, const std::string& path);

private:
    struct Picture; // read only once, by the first thread that needs it
    const KpxContext previews;
    std::map<std::string, std::shared_ptr<Picture>> expected;
    std::unique_ptr<WorkQueue> queue; // null if there is nothing to read ahead
};
