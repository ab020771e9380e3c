// Something that can be drawn at any size.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "platform/graphics/metafiles/metafile.h"

class VectorPicture {
public:
    virtual ~VectorPicture() = default;
    virtual bool draw(HDC dc, const RECT& place) const = 0;
    virtual bool copyAsMetafile(METAFILEPICT& out) const = 0; // the metafile is the caller's
    virtual SIZE proportions() const { return {}; }           // 0 x 0: those that the file's information says
};

// A metafile as it is stored, with its size where that is known.
class MetafilePicture : public VectorPicture {
public:
    explicit MetafilePicture(std::span<const uint8_t> file); // throws KxlError::damaged
    explicit MetafilePicture(const METAFILEPICT& picture);   // which stays the caller's

    bool draw(HDC dc, const RECT& place) const override;
    bool copyAsMetafile(METAFILEPICT& out) const override;
    SIZE proportions() const override; // of the window that the records set
    void save(const char* path) const; // throws KxlError

    size_t byteCount() const { return bits.size(); }

private:
    std::vector<uint8_t> bits;       // without a placement in front
    float widthMm = 0, heightMm = 0; // 0: unknown
};

// The first page of a drawing that the drawing library opened. Throws KxlError when it is missing or can't read the
// file.
std::shared_ptr<const VectorPicture> openDrawingDocument(const char* path);

struct Drawing {
    int format = 0;
    SIZE size; // in units of its own
    std::shared_ptr<const VectorPicture> picture;
};
Drawing loadDrawing(const char* path); // by the file's extension; throws KxlError
