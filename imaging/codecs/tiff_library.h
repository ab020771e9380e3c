// Connects libtiff to byte streams. It prints no messages, and exceptions of the streams don't pass through its code.
#pragma once

#include <memory>

#include <tiffio.h>

#include "imaging/core/byte_stream.h"

class TiffHandle {
public:
    enum Mode { read, write };
    TiffHandle(ByteStream& stream, Mode mode); // throws KxlError::wrongFormat if it isn't a TIFF file

    operator TIFF*() const { return tiff.get(); }
    ByteStream& file() const;
    int countErrors() const; // the number of errors that libtiff has reported since the file was opened
    // The value of a tag of the current page, or its default value; 0 if there is neither.
    template <typename T>
    T value(uint32_t tag) const {
        T found{};
        return TIFFGetFieldDefaulted(tiff.get(), tag, &found) ? found : T{};
    }
    // Writes buffered data. Until this has succeeded, the file isn't complete.
    void finish();

private:
    struct Client;
    struct Close {
        void operator()(TIFF* tiff) const { TIFFClose(tiff); }
    };
    std::shared_ptr<Client> client; // must outlive the handle, which still writes while it is being closed
    std::unique_ptr<TIFF, Close> tiff;
};
