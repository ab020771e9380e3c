// libtiff over streams. It says nothing on the terminal, and no exception crosses it.
#pragma once

#include <memory>

#include <tiffio.h>

#include "imaging/core/byte_stream.h"

class TiffHandle {
public:
    enum Mode { read, write };
    TiffHandle(ByteStream& stream, Mode mode); // throws KxlError::wrongFormat when it is no TIFF file

    operator TIFF*() const { return tiff.get(); }
    ByteStream& file() const;
    int countErrors() const; // of the library, since the file was opened
    // Of the current page, with the defaults of the format; 0 when it has none.
    template <typename T>
    T value(uint32_t tag) const {
        T found{};
        return TIFFGetFieldDefaulted(tiff.get(), tag, &found) ? found : T{};
    }
    // Writes what is left. Nothing is done before.
    void finish();

private:
    struct Client;
    struct Close {
        void operator()(TIFF* tiff) const { TIFFClose(tiff); }
    };
    std::shared_ptr<Client> client; // outlives the handle, which still writes while it closes
    std::unique_ptr<TIFF, Close> tiff;
};
