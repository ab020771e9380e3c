// Pictures of a PostScript document, in the form that its version has for them.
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
    // The corners are points. 0, or why it can't be written.
    int add(const Cells& cells, const Look& look);
    // From now on the pieces of one picture come, until its end.
    void beginBands(const Cells& whole) { bands = Bands{whole}; }
    void endBands();

    // Plain PostScript needs procedures for pictures; the page has to end their dictionary.
    bool takeDictionary() { return std::exchange(hasDictionary, false); }
    void keepFiles() { files.clear(); } // the run went well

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
    void dual(std::string_view text); // to the file of its own as well
    std::string newFile();

    BodyFile& body;
    const PsSettings& settings;
    const std::string documentName;
    std::optional<Bands> bands;
    bool hasDictionary = false;
    std::vector<uint8_t> pending; // of a raster's line that isn't full
    File own;
    int failure = 0; // of that one
    int lastNumber = 0;
    std::vector<std::string> files; // made beside the document, and removed when the run fails
};
