// What the engine's library offers as a whole: its texts, the classes that it makes for others, its clipboard formats.
#pragma once

#include <string>

#include "platform/objects/unknown.h"

std::string engineText(uint32_t id); // Ie5kmf3xRes; "" without the resource library

constexpr CLSID CLSID_V3Document = {0xBF2E0E22, 0x0910, 0x11D0, {0x94, 0x72, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
// The class of the files themselves.
constexpr CLSID CLSID_V3File = {0xFA176570, 0xAB7E, 0x11CF, {0xB9, 0x2E, 0x00, 0x60, 0x8C, 0xC1, 0xC2, 0x49}};

// One line beside each class that others may make: const EngineClass documents(CLSID_V3Document, [] { return ...; });
// The object comes with one reference, or null.
struct EngineClass {
    using Make = IUnknown* (*)();
    EngineClass(const CLSID& id, Make make);
};

// Names for RegisterClipboardFormat().
namespace V3Formats {
constexpr char metafile[] = "KavexMetafile"; // a whole drawing; files carry it as their format
constexpr char symbol[] = "VionexSymbol";
constexpr char table[] = "VionexTable";
constexpr char color[] = "VionexColor";
constexpr char text[] = "KavexText";
constexpr char csv[] = "Csv";
} // namespace V3Formats
