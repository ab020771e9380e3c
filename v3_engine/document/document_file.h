// Reads and writes a document as a compound file: streams of records, pictures, embedded objects, comment and preview.
#pragma once

#include "platform/objects/storage.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/document_data.h"

// The contents of the first stream. The fields without a name are kept as they are.
struct CV3FileHeader {
    static constexpr uint32_t formatVersion = 0x30000;

    uint32_t size = 104, magic = 0x24522690, version = formatVersion, mark = 0x12345678;
    CV3FileRest::Creator creator;
    uint32_t oldestReader = formatVersion, unused[2] = {};
    uint32_t nextEmbedded = 0, pages = 0, objects = 0, layers = 0, unused2 = 0;
    double width = 0, height = 0; // of the objects on the first page, in millimetres
};
static_assert(sizeof(CV3FileHeader) == 104);

// Damaged lists of pictures or text styles don't prevent a drawing from being opened, but the document is marked as
// incomplete then.
HRESULT readDocument(IStorage& from, const ArchiveContext& context, CV3DocData& document);
// Creates all records before it writes, so that an error in them leaves the storage unchanged.
HRESULT writeDocument(IStorage& to, const ArchiveContext& context, CV3DocData& document);

// Returns a small picture of the first page as a BMP file; empty if the page has no objects. Set in
// v3_engine/editing/upward_calls.cpp, since this folder can't include the painting code.
inline std::vector<uint8_t> (*makePreview)(const CV3DocData& document) = nullptr;
