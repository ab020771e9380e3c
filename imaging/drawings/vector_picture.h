// A picture that can be drawn at any size.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/graphics/metafiles/metafile.h"

class VectorPicture {
public:
    virtual ~VectorPicture() = default;
    virtual bool draw(HDC dc, const RECT& place) const = 0;
    virtual bool copyAsMetafile(METAFILEPICT& out) const = 0; // the caller takes the ownership of the metafile
    virtual SIZE proportions() const { return {}; }           // 0 x 0: uses the size in the file's information
};

// A metafile in its stored form, with its size if known.
class MetafilePicture : public VectorPicture {
public:
    explicit MetafilePicture(std::span<const uint8_t> file); // throws KxlError::damaged
    explicit MetafilePicture(const METAFILEPICT& picture);   // the caller keeps the ownership

    bool draw(HDC dc, const RECT& place) const override;
    bool copyAsMetafile(METAFILEPICT& out) const override;
    // 0 x 0 if the header has a size, otherwise that of the window that the records set.
    SIZE proportions() const override;
    void save(const char* path) const; // throws KxlError

    size_t byteCount() const { return bits.size(); }

private:
    std::vector<uint8_t> bits;       // without the header that contains the size
    float widthMm = 0, heightMm = 0; // 0: unknown
};

// The first page of a drawing, opened by the drawing library. Throws KxlError if that library isn't installed or can't
// read the file.
std::shared_ptr<const VectorPicture> openDrawingDocument(const char* path);

struct Drawing {
    int format = 0;
    SIZE size; // in the units of the drawing
    std::shared_ptr<const VectorPicture> picture;
};
Drawing loadDrawing(const char* path); // selects the reader by the extension; throws KxlError
