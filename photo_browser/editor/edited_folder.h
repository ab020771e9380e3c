// The pictures beside the one that is edited, in the order in which the user has seen them. The folder is read when
// somebody wants to go on.
#pragma once

#include <string>

#include "photo_browser/base/panes.h"

class EditedFolder {
public:
    EditedFolder() = default;
    EditedFolder(const EditedFolder&) = delete;
    ~EditedFolder() { Close(); }

    void Open(const std::string& file, KpxFolder shown = nullptr); // null: the file's own, by names
    void Close();
    bool CanStep(PictureStep step, const std::string& from);     // true also as long as nobody has looked
    std::string Find(PictureStep step, const std::string& from); // "": there is none

private:
    void read();
    KpxItem locate(const std::string& file);
    KpxItem neighbour(PictureStep step, KpxItem start) const;

    KpxFolder folder = nullptr;
    KpxItem last = nullptr; // that was looked for; may have gone
    bool isRead = false;
};
