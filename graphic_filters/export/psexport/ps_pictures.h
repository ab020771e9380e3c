// Writes the pictures of a PostScript document, in the form that its version of Illustrator needs.
#pragma once

#include <optional>

#include "graphic_filters/export/psexport/body_file.h"
#include "graphic_filters/framework/export_settings.h"

class PsPictures {
public:
    PsPictures(BodyFile& body, const PsSettings& settings, std::string documentName)
        : body(body)
        , settings(settings)
        , documentName(std::move(documentName)) {}
    ~PsPictures();
    PsPictures(const PsPictures&) = delete;

    struct Look {
        const Palette& palette;
        COLORREF maskColor;
    };
    // The corners are given in points. Returns 0 or an error code.
    int add(const Cells& cells, const Look& look);
    // Until endBands(), add() gets parts of one picture.
    void beginBands(const Cells& whole) { bands = Bands{whole}; }
    void endBands();

    // True if the page has to end the dictionary of pictureProcedures(), which plain PostScript needs for pictures.
    bool takeDictionary() { return std::exchange(hasDictionary, false); }
    void keepFiles() { files.clear(); } // after a successful run

private:
    struct Bands {
        Cells whole;
        bool hasBegun = false;
    };
    struct Frame;
    int addPlain(const Cells& cells, const Look& look, const Frame& frame);
    void addPlaced(const Cells& cells, const Look& look);
    void endPlaced();
    void addRaster(const Cells& cells, const Look& look);
    void writeComments(size_t fewest);
    void endRaster();
    void dual(std::string_view text); // writes to the document and to the open picture file
    std::string newFile();

    BodyFile& body;
    const PsSettings& settings;
    const std::string documentName;
    std::optional<Bands> bands;
    bool hasDictionary = false;
    std::vector<uint8_t> pending; // bytes that don't fill a line yet
    File own;
    int failure = 0; // of writing `own`
    int lastNumber = 0;
    std::vector<std::string> files; // picture files beside the document; deleted unless keepFiles() is called
};
