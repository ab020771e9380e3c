// The file types that hosts offer in their lists. Created when it is first needed, since that searches for media
// players.
#pragma once

#include <string>
#include <vector>

#include "browser_core/formats.h"

inline const std::string videoExtensions = ".avi;.qt;.mov;.mpg;.mpeg;.mpe;.m1v;.asf;.wmv;";
inline const std::string audioExtensions = ".wav;.mpa;.mp2;.mp3;.au;.aif;.aiff;.snd;.wma;.mid;.midi;.rmi;";

class FormatTable {
public:
    struct Entry {
        std::string name; // for example "JPG", at most 7 letters
        KpxFormatKind kind;
    };
    static const std::vector<Entry>& entries(); // to be called on the owner's thread
    static void forget(); // called when the drawing library is closed, since its formats are in the table

private:
    void add(std::string_view name, KpxFormatKind kind); // does nothing if the name exists already
    void addList(const std::string& extensions, KpxFormatKind kind);
    std::vector<Entry> all;
};
