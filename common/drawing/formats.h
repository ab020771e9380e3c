// The table of all file formats for drawings. Code that lists, opens or writes drawings uses it.
#pragma once

#include <array>
#include <string>

#include "platform/base/path.h"

// The numbers of the imaging library.
enum DrawingFormat : int {
    wmfDrawing = 1010,
    emfDrawing = 1020,
    kbrDrawing = 1030,
    kmfDrawing = 1040,
    kmfByNameDrawing = 1041,
    kmpDrawing = 1042,
    kclDrawing = 1050,
    cdrDrawing = 1060,
    dxfDrawing = 1070,
    pltDrawing = 1080,
    hglDrawing = 1081,
    epsDrawing = 1090,
    psDrawing = 1091,
    aiDrawing = 1100,
    pdfDrawing = 1110,
    dwgDrawing = 1120,
    cmxDrawing = 1130
};

struct DrawingFileFormat {
    enum Reader {
        notRead,
        byDrawingLibrary,
        byFilters
    }; // for formats with a graphic filter, see common/graphic_filters.h
    enum Writer { notWritten, written };

    DrawingFormat id;
    const char* extension;
    Reader reader;
    Writer writer;
};

// In the order of file dialogs. For formats that can't be read, an embedded preview is shown.
constexpr std::array drawingFileFormats = {
    DrawingFileFormat{wmfDrawing, ".wmf", DrawingFileFormat::byFilters, DrawingFileFormat::written},
    DrawingFileFormat{emfDrawing, ".emf", DrawingFileFormat::byFilters, DrawingFileFormat::written},
    DrawingFileFormat{kmfByNameDrawing, ".kmf", DrawingFileFormat::byDrawingLibrary, DrawingFileFormat::written},
    DrawingFileFormat{kmpDrawing, ".kmp", DrawingFileFormat::byDrawingLibrary, DrawingFileFormat::written},
    DrawingFileFormat{dxfDrawing, ".dxf", DrawingFileFormat::notRead, DrawingFileFormat::written},
    DrawingFileFormat{pltDrawing, ".plt", DrawingFileFormat::notRead, DrawingFileFormat::written},
    DrawingFileFormat{hglDrawing, ".hgl", DrawingFileFormat::notRead, DrawingFileFormat::written},
    DrawingFileFormat{epsDrawing, ".eps", DrawingFileFormat::byFilters, DrawingFileFormat::written},
    DrawingFileFormat{psDrawing, ".ps", DrawingFileFormat::byFilters, DrawingFileFormat::notWritten},
    DrawingFileFormat{aiDrawing, ".ai", DrawingFileFormat::byFilters, DrawingFileFormat::written},
    DrawingFileFormat{pdfDrawing, ".pdf", DrawingFileFormat::notRead, DrawingFileFormat::written},
    DrawingFileFormat{kbrDrawing, ".kbr", DrawingFileFormat::notRead, DrawingFileFormat::notWritten},
    DrawingFileFormat{kmfDrawing, ".kmf", DrawingFileFormat::byDrawingLibrary, DrawingFileFormat::notWritten},
    DrawingFileFormat{kclDrawing, ".kcl", DrawingFileFormat::byDrawingLibrary, DrawingFileFormat::notWritten},
    DrawingFileFormat{cdrDrawing, ".cdr", DrawingFileFormat::notRead, DrawingFileFormat::notWritten},
    DrawingFileFormat{dwgDrawing, ".dwg", DrawingFileFormat::notRead, DrawingFileFormat::notWritten},
    DrawingFileFormat{cmxDrawing, ".cmx", DrawingFileFormat::notRead, DrawingFileFormat::notWritten},
};

// Finds the format by the extension; null if there is none.
inline const DrawingFileFormat* drawingFormatOf(const std::string& file) {
    for (const DrawingFileFormat& format : drawingFileFormats)
        if (path::hasExtension(file, format.extension)) return &format;
    return nullptr;
}
