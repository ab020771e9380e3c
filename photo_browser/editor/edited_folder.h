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
    bool IsEmpty(); // reads the folder first; false if its disk doesn't answer
    // copy: a copy of the picture `from`, which is shown instead of it and left out; "" if there is none.
    // CanStep() is also true while the folder isn't read yet. Find() returns "" if there is no such picture.
    bool CanStep(PictureStep step, const std::string& from, const std::string& copy);
    std::string Find(PictureStep step, const std::string& from, const std::string& copy = {});
    bool ShowsLinkTo(const std::string& file); // as albums and search results do; false if it also has the file itself
    // To be called when First or Last has led to a picture, even if that was shown already. Steps then go on from its
    // present place, not from where it was before it was saved.
    void ForgetNeighbours();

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
