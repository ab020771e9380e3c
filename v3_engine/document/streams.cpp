/*
 * Transfers whole streams in a single call and treats a partial transfer as an error. Callers must
 * check the result before using the bytes, since a failed read can leave the buffer resized.
 */
#include "v3_engine/document/streams.h"

#include "platform/base/numbers.h"

HRESULT readStream(IStream& stream, std::vector<uint8_t>& bytes) {
    STATSTG status;
    // Without STATFLAG_NONAME, Stat would allocate a name that has to be freed here.
    HRESULT result = stream.Stat(&status, STATFLAG_NONAME);
    if (SUCCEEDED(result)) result = stream.Seek(0, STREAM_SEEK_SET, nullptr);
    if (FAILED(result)) return result;
    // Read takes a 32-bit count, so larger streams are refused like those that don't fit into
    // memory.
    if (status.cbSize > UINT32_MAX || !tryResize(bytes, status.cbSize)) return E_OUTOFMEMORY;
    if (bytes.empty()) return S_OK;
    uint32_t read = 0;
    result = stream.Read(bytes.data(), uint32_t(bytes.size()), &read);
    return FAILED(result) ? result : read == bytes.size() ? S_OK : STG_E_READFAULT;
}

HRESULT readStream(IStorage& storage, std::string_view name, std::vector<uint8_t>& bytes) {
    Holder<IStream> stream;
    const HRESULT result = storage.OpenStream(name, STGM_READ | STGM_SHARE_EXCLUSIVE, stream.out());
    return FAILED(result) ? result : readStream(*stream, bytes);
}

HRESULT writeStream(IStorage& storage, std::string_view name, std::span<const uint8_t> bytes) {
    Holder<IStream> stream;
    HRESULT result = storage.CreateStream(name, STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE, stream.out());
    // Empty data still creates the stream, or empties an existing one.
    if (FAILED(result) || bytes.empty()) return result;
    uint32_t written = 0;
    result = stream->Write(bytes.data(), uint32_t(bytes.size()), &written);
    return FAILED(result) ? result : written == bytes.size() ? S_OK : STG_E_MEDIUMFULL;
}
