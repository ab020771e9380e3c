/*
 * Switches one reference between a path, an object of the caller and a stream opened here. Each
 * setter calls Free() first, so a failed open leaves the reference empty. commit() then completes
 * whatever the last setter began.
 */
#include "drawing/services/source_ref.h"

#include "platform/base/exported.h"
#include "platform/base/replace_file.h"

void CSourceRef::SetPath(const std::string& name) {
    Free();
    kind = file;
    path = name;
}

void CSourceRef::SetStream(IUnknown* from) {
    // Free() drops `contents`, which may hold the last reference to `from`.
    const Holder<IUnknown> held(from);
    Free();
    kind = given;
    contents = held;
}

HRESULT CSourceRef::OpenReadStream(const std::string& name) {
    Free();
    Holder<IVnxStream> stream;
    const HRESULT result = OpenFileStreamForRead(name.c_str(), stream.out());
    if (SUCCEEDED(result)) {
        kind = ownStream;
        contents = stream.get();
    }
    return result;
}

HRESULT CSourceRef::CreateFileStream(const std::string& name) {
    Free();
    Holder<IVnxStream> stream;
    const HRESULT result = KmfCreateFileStream(name.c_str(), stream.out());
    if (SUCCEEDED(result)) {
        kind = ownStream;
        contents = stream.get();
    }
    return result;
}

HRESULT CSourceRef::CreateFile(const std::string& name) {
    Free();
    auto opened = ReplaceFile::open(name);
    if (!opened) return E_FAIL;
    replacement = std::make_shared<ReplaceFile>(std::move(*opened));
    kind = file;
    path = replacement->temporaryPath();
    return S_OK;
}

HRESULT CSourceRef::commit() {
    // Tested before `kind`, since CreateFile() and SetPath() both set `file`.
    if (replacement) return replacement->commit() ? S_OK : E_FAIL;
    // A stream from OpenReadStream() gives E_FAIL here, as it has nothing to replace.
    return kind == ownStream ? KmfCommitFileStream(Holder<IVnxStream>::query(contents.get()).get()) : S_OK;
}
