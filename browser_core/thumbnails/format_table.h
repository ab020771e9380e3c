// The kinds of files that hosts offer in their lists. Made when somebody first asks: that looks for players.
#pragma once

#include <string>
#include <vector>

#include "browser_core/formats.h"

inline const std::string videoExtensions = ".avi;.qt;.mov;.mpg;.mpeg;.mpe;.m1v;.asf;.wmv;";
inline const std::string audioExtensions = ".wav;.mpa;.mp2;.mp3;.au;.aif;.aiff;.snd;.wma;.mid;.midi;.rmi;";

class FormatTable {
public:
    struct Entry {
        std::string name; // "JPG", at most 7 letters
        KpxFormatKind kind;
    };
    static const std::vector<Entry>& entries(); // on the owner's thread
    static void forget();                       // with the drawing library its formats go

private:
    void add(std::string_view name, KpxFormatKind kind); // the first of a name wins
    void addList(const std::string& extensions, KpxFormatKind kind);
    std::vector<Entry> all;
};
