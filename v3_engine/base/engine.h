// What the library exports as a whole: its texts, its classes for other programs, its clipboard formats.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

std::string engineText(uint32_t id); // from Ie5kmf3xRes; "" without that library

constexpr CLSID CLSID_V3Document = {0xBF2E0E22, 0x0910, 0x11D0, {0x94, 0x72, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
// The class identifier that files contain.
constexpr CLSID CLSID_V3File = {0xFA176570, 0xAB7E, 0x11CF, {0xB9, 0x2E, 0x00, 0x60, 0x8C, 0xC1, 0xC2, 0x49}};

// Makes a class available to other programs; `make` returns an object with one reference, or null. One line beside each
// class:
//     const EngineClass documents(CLSID_V3Document, [] { return ...; });
struct EngineClass {
    using Make = IUnknown* (*)();
    EngineClass(const CLSID& id, Make make);
};

// Names for RegisterClipboardFormat().
namespace V3Formats {
constexpr char metafile[] = "KavexMetafile"; // a whole drawing, as in its file
constexpr char symbol[] = "VionexSymbol";
constexpr char table[] = "VionexTable";
constexpr char color[] = "VionexColor";
constexpr char text[] = "KavexText";
constexpr char csv[] = "Csv";
} // namespace V3Formats
