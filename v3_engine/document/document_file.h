// A document in its compound file: streams of records, pictures, embedded objects, comment and preview.
#pragma once

#include "platform/objects/storage.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"

// The first stream. Unnamed numbers stay as they are.
struct CV3FileHeader {
    static constexpr uint32_t formatVersion = 0x30000;

    uint32_t size = 104, magic = 0x24522690, version = formatVersion, mark = 0x12345678;
    CV3FileRest::Creator creator;
    uint32_t oldestReader = formatVersion, unused[2] = {};
    uint32_t nextEmbedded = 0, pages = 0, objects = 0, layers = 0, unused2 = 0;
    double width = 0, height = 0; // of what is drawn on the first page, in millimetres
};
static_assert(sizeof(CV3FileHeader) == 104);

// A damaged list of pictures or text styles doesn't keep a drawing from opening; the document says that it is
// incomplete.
HRESULT readDocument(IStorage& from, const ArchiveContext& context, CV3DocData& document);
// Makes everything first, so that a failure there leaves the storage as it was.
HRESULT writeDocument(IStorage& to, const ArchiveContext& context, CV3DocData& document);

// The first page as a small picture, a BMP file; empty when nothing is on it. Who paints pages stands above this
// folder.
inline std::vector<uint8_t> (*makePreview)(const CV3DocData& document) = nullptr;
