// The library's own file format: this header, followed by records. The preview record contains a complete bitmap file,
// so that other programs can show it without parsing records.
#pragma once

#include <optional>

#include "drawing/services/class_ids.h"

constexpr CLSID CLSID_VnxNativeFilter = classIds::service(0x83D40FCA);
constexpr CLSID CLSID_VnxVersion3Filter = {
    0x5CBC0A65, 0x467C, 0x11D3, {0x95, 0x5A, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
constexpr const char* version3Backup = ".~km"; // extension of backups that version 3 made

struct NativeHeader {
    static constexpr uint32_t magic[2] = {0xD4015ADD, 0x12345678};
    uint32_t unused1 = 0;
    uint32_t marks[2] = {magic[0], magic[1]};
    uint32_t version = 1;
    uint32_t unused2[5] = {};
    uint32_t preview = 0; // offset of the preview's bitmap file; 0: none
    uint32_t unused3 = 0;
    uint32_t isSymbol = 0; // 1 if the extension is ".kms"
    uint32_t unused4[2] = {};
    uint32_t fileSize = 0;
    uint32_t unused5[8] = {};

    bool isKnown() const { return marks[0] == magic[0] && marks[1] == magic[1] && version <= 1; }
};
static_assert(sizeof(NativeHeader) == 92 && offsetof(NativeHeader, preview) == 36 &&
              offsetof(NativeHeader, isSymbol) == 44 && offsetof(NativeHeader, fileSize) == 56);
