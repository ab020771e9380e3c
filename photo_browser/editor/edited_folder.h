// The pictures in the folder of the edited one, in the order of the browser. The folder is read when the user first
// goes to another picture, and then follows changes on the disk.
#pragma once

#include <string>

#include "photo_browser/base/panes.h"

class EditedFolder {
public:
    EditedFolder() = default;
    EditedFolder(const EditedFolder&) = delete;
    ~EditedFolder() { Close(); }

    // `shown` is the browser's folder. If it is null, the file's folder is opened and sorted by name.
    void Open(const std::string& file, KpxFolder shown = nullptr);
    void Close();
    bool CanStep(PictureStep step, const std::string& from);     // also true while the folder isn't read yet
    std::string Find(PictureStep step, const std::string& from); // "" if there is none

private:
    void read();
    KpxItem locate(const std::string& file);
    void noteNeighbours(KpxFolder list, KpxItem item, const std::string& file);
    KpxItem beside(PictureStep step, const std::string& from);
    KpxItem neighbour(PictureStep step, KpxItem start) const;

    KpxFolder folder = nullptr;
    KpxItem last = nullptr; // the last result of locate(); may have been deleted
    // The paths of a picture and of its neighbours when the user came to it.
    std::string noted, before, behind;
    bool isRead = false;
};
