// Names and icons of kinds of files, cached by extension. Thread-safe.
#pragma once

#include <string>
#include <string_view>

enum class FileIcon : int { // indices in the system image lists
    File,
    Folder,
    Home,
    Computer,
    Trash,
    Disk,
    RemovableDisk,
    CameraCard,
    Disc,
    NetworkFolder,
    Album,
    Picture,
    Film,
    Sound,
    Text,
    Document,
    Archive,
    Program,
    Count
};

struct FileKind {
    std::string typeName;
    FileIcon icon = FileIcon::File;
};
FileKind kindOfName(std::string_view fileName);
bool isPicture(std::string_view fileName); // or film
std::string folderTypeName(FileIcon icon); // of folders and volumes
