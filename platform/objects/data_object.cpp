/*
 * Copies and releases the media that carry clipboard and drag data, and converts lists of paths to
 * and from CF_HDROP blocks. CopyStgMedium() and ReleaseStgMedium() are counterparts: for each kind
 * of medium, the copy made by one is what the other frees. CreateDropFiles() writes UTF-8 names,
 * while GetDropFiles() also reads UTF-16 and checks the block first.
 */
#include "platform/objects/data_object.h"

#include <cstring>

#include "platform/base/memory_block.h"
#include "platform/base/text.h"
#include "platform/graphics/gdi.h"
#include "platform/graphics/metafiles/metafile.h"
#include "platform/objects/snapshot_enumerator.h"

namespace {

HGLOBAL copyBlock(HGLOBAL block) {
    BlockLock source(block);
    HGLOBAL copy = source ? GlobalAlloc(GMEM_MOVEABLE, source.size()) : nullptr;
    if (BlockLock target(copy); target) std::memcpy(target.get(), source.get(), source.size());
    return copy;
}

HGLOBAL copyMetafilePicture(HGLOBAL block) {
    HGLOBAL copy = copyBlock(block);
    BlockLock<METAFILEPICT> picture(copy);
    // The copied bytes still hold the handle of the source. Without a metafile of its own, the
    // copy would share it, and releasing both would delete it twice.
    if (picture && picture.size() >= sizeof(METAFILEPICT)) picture->hMF = CopyMetaFile(picture->hMF);
    return copy;
}

void freeMetafilePicture(HGLOBAL block) {
    // The lock lasts only for this statement, so it has ended when the block is freed.
    if (BlockLock<METAFILEPICT> picture(block); picture && picture.size() >= sizeof(METAFILEPICT))
        DeleteMetaFile(picture->hMF);
    GlobalFree(block);
}

} // namespace

void ReleaseStgMedium(STGMEDIUM* medium) {
    if (!medium) return;
    // The medium is cleared before anything is released, so a second call finds TYMED_NULL and
    // does nothing.
    const STGMEDIUM old = std::exchange(*medium, STGMEDIUM());
    // Even with a release owner, the receiver has got a reference of its own.
    if (old.tymed == TYMED_ISTREAM && old.pstm) old.pstm->Release();
    if (old.tymed == TYMED_ISTORAGE && old.pstg) old.pstg->Release();
    if (old.pUnkForRelease) {
        old.pUnkForRelease->Release();
        return;
    }
    switch (old.tymed) {
    case TYMED_HGLOBAL: GlobalFree(old.hGlobal); break;
    case TYMED_GDI: DeleteObject(old.hBitmap); break;
    case TYMED_MFPICT: freeMetafilePicture(old.hMetaFilePict); break;
    case TYMED_ENHMF: DeleteEnhMetaFile(old.hEnhMetaFile); break;
    default: break;
    }
}

// The copy is cleared before the source is read, so the two must be different objects. It gets no
// release owner.
HRESULT CopyStgMedium(const STGMEDIUM& source, STGMEDIUM* copy) {
    if (!copy) return E_INVALIDARG;
    *copy = {};
    switch (source.tymed) {
    case TYMED_HGLOBAL: copy->hGlobal = copyBlock(source.hGlobal); break;
    case TYMED_GDI:
        if (Pixels pixels = pixelsOfBitmap(source.hBitmap)) copy->hBitmap = bitmapFromPixels(copyPixels(*pixels));
        break;
    case TYMED_MFPICT: copy->hMetaFilePict = copyMetafilePicture(source.hMetaFilePict); break;
    case TYMED_ENHMF: copy->hEnhMetaFile = CopyEnhMetaFile(source.hEnhMetaFile); break;
    case TYMED_ISTREAM:
        copy->pstm = source.pstm;
        if (copy->pstm) copy->pstm->AddRef();
        break;
    case TYMED_ISTORAGE:
        copy->pstg = source.pstg;
        if (copy->pstg) copy->pstg->AddRef();
        break;
    default: return DV_E_TYMED;
    }
    // The union makes this one test cover all kinds. The type is set only afterwards, so a failed
    // copy stays TYMED_NULL and can be passed to ReleaseStgMedium().
    if (!copy->handle) return E_OUTOFMEMORY;
    copy->tymed = source.tymed;
    return S_OK;
}

HRESULT CreateFormatEnumerator(std::span<const FORMATETC> formats, IEnumFORMATETC** out) {
    if (!out) return E_INVALIDARG;
    *out = new SnapshotEnumerator<IEnumFORMATETC, FORMATETC>({formats.begin(), formats.end()});
    return S_OK;
}

HGLOBAL CreateDropFiles(std::span<const std::string> paths) {
    std::string names;
    // The extra byte is the final zero of the name. An empty path would look like the end of the
    // list to GetDropFiles().
    for (const std::string& path : paths)
        names.append(path.c_str(), path.size() + 1);
    names += '\0';
    // For "/a" and "/b" the names take 3 + 3 + 1 = 7 bytes, and the block 27 with its header.
    HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, sizeof(DROPFILES) + names.size());
    if (BlockLock bytes(block); bytes) {
        const DROPFILES head;
        std::memcpy(bytes.get(), &head, sizeof head);
        std::memcpy(bytes.get() + sizeof head, names.data(), names.size());
    }
    return block;
}

namespace {
// Copies the bytes into a string first, since the start may not be aligned for the character type.
// An odd last byte of UTF-16 is ignored, and so is a last name without a final zero.
template <typename Character>
std::vector<std::basic_string<Character>> namesIn(const uint8_t* start, size_t bytes) {
    std::vector<std::basic_string<Character>> names;
    std::basic_string<Character> text(bytes / sizeof(Character), 0);
    std::memcpy(text.data(), start, text.size() * sizeof(Character));
    for (size_t at = 0;;) {
        const size_t end = text.find(Character(0), at);
        if (end == text.npos || end == at) return names; // an empty name ends the list
        names.push_back(text.substr(at, end - at));
        at = end + 1;
    }
}
} // namespace

std::vector<std::string> GetDropFiles(HGLOBAL block) {
    BlockLock bytes(block);
    DROPFILES head;
    if (!bytes || bytes.size() < sizeof head) return {};
    std::memcpy(&head, bytes.get(), sizeof head);
    // The offset comes from the block, so it is checked before use. If it equals the size, no
    // bytes are left and the list is empty.
    if (head.pFiles < sizeof head || head.pFiles > bytes.size()) return {};
    const uint8_t* start = bytes.get() + head.pFiles;
    const size_t left = bytes.size() - head.pFiles;
    if (!head.fWide) return namesIn<char>(start, left);
    std::vector<std::string> names;
    for (const std::u16string& name : namesIn<char16_t>(start, left))
        names.push_back(fromUtf16(name));
    return names;
}
