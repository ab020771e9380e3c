// Reads the pictures of pages, on all cores when it is told beforehand which ones will be wanted.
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
    explicit PictureReader(KpxContext previews) // for files that aren't pictures, such as films
        : previews(previews) {}

    void Expect(const Holder<IVnxStyleList>& styles, const std::vector<std::string>& paths); // of the drawing
    void Stop(); // what nobody has asked for yet is forgotten
    // False while an expected drawing is read: that may take long, and whoever asks for it had better hear the user.
    bool IsReady(const std::string& path) const;

    // What the drawing shows as the picture, to be added to its styles. Empty: the file can't be read.
    Holder<IVnxStyle> Read(const Holder<IVnxStyleList>& styles, const std::string& path);

private:
    struct Picture; // read once, by who needs it first
    const KpxContext previews;
    std::map<std::string, std::shared_ptr<Picture>> expected;
    std::unique_ptr<WorkQueue> queue; // while there is anything to read ahead
};
