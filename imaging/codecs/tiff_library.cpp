/*
 * Lets libtiff read and write a ByteStream through callbacks that keep exceptions out of its code.
 * A Client is the handle that libtiff passes to these callbacks; run() does the work on the stream
 * there, catches an exception and remembers the first one. Messages of libtiff are counted or
 * dropped instead of printed. After writing, finish() must be called, since it is what turns a
 * remembered error into an exception.
 */
#include "imaging/codecs/tiff_library.h"

#include <algorithm>

struct TiffHandle::Client {
    ByteStream& stream;
    KxlError error = KxlError::none; // the first error of the stream
    int errors = 0;                  // number of errors that libtiff has reported

    template <typename Work>
    static auto run(thandle_t handle, Work&& work) -> decltype(work(std::declval<ByteStream&>())) {
        auto& self = *static_cast<Client*>(handle);
        // The result if the work throws. For the unsigned toff_t this is the highest value, which
        // libtiff takes as a failed seek.
        decltype(work(self.stream)) value(-1);
        const KxlError thrown = errorOf([&] { value = work(self.stream); });
        if (self.error == KxlError::none) self.error = thrown;
        return value;
    }

    // libtiff treats the result -1 as a length and would write before its buffer, so failures return 0 instead. Too few
    // bytes are a failure as well.
    static tmsize_t readBytes(thandle_t handle, void* to, tmsize_t count) {
        const auto read = run(handle, [&](ByteStream& stream) { return tmsize_t(stream.read(to, size_t(count))); });
        return std::max<tmsize_t>(read, 0);
    }
    static tmsize_t writeBytes(thandle_t handle, void* from, tmsize_t count) {
        return run(handle, [&](ByteStream& stream) {
            stream.write(from, size_t(count));
            return count;
        });
    }
    static toff_t seek(thandle_t handle, toff_t offset, int origin) {
        return run(handle, [&](ByteStream& stream) {
            // Offsets are unsigned, so a step backwards arrives as a huge number and the sum wraps
            // around: from size 100, an offset of -8 leads to 92.
            const uint64_t from = origin == SEEK_CUR ? stream.position() : origin == SEEK_END ? stream.size() : 0;
            stream.seek(from + offset);
            return toff_t(stream.position());
        });
    }
    static toff_t size(thandle_t handle) {
        return run(handle, [](ByteStream& stream) { return toff_t(stream.size()); });
    }
};

TiffHandle::TiffHandle(ByteStream& stream, Mode mode)
    : client(new Client{stream}) {
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   TIFFOpenOptionsFree);
    if (!options) throw KxlError::outOfMemory;
    // A result other than 0 keeps libtiff from calling its global handlers too, which would print.
    const TIFFErrorHandlerExtR silent = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };
    const TIFFErrorHandlerExtR count = [](TIFF*, void* client, const char*, const char*, va_list) {
        return ++static_cast<Client*>(client)->errors;
    };
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), count, client.get());
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), silent, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), tmsize_t(1) << 31); // as much as for the largest picture
    stream.seek(0);
    // The "m" turns off memory mapping, so all data passes through readBytes. Closing does nothing
    // because the stream belongs to the caller.
    tiff.reset(TIFFClientOpenExt(
        "picture", mode == read ? "rm" : "w", client.get(), Client::readBytes, Client::writeBytes, Client::seek,
        [](thandle_t) { return 0; }, Client::size, [](thandle_t, void**, toff_t*) { return 0; },
        [](thandle_t, void*, toff_t) {}, options.get()));
    if (!tiff) throw mode == read ? KxlError::wrongFormat : KxlError::write;
}

ByteStream& TiffHandle::file() const { return client->stream; }
int TiffHandle::countErrors() const { return client->errors; }

void TiffHandle::finish() {
    const bool written = TIFFFlush(tiff.get()) != 0;
    // Closing can still write, so the stream's error is examined only afterwards. The handle is
    // empty from here on.
    tiff.reset();
    if (!written || client->error != KxlError::none) throw KxlError::write;
}
