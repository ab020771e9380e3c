// Constants and structures for the communication with TWAIN sources, following the TWAIN standard 1.9. Program and
// sources run in the same process, so texts can have any length.
#pragma once

#include <string>

#include "platform/base/message.h"

enum TwainGroup : uint32_t { DG_CONTROL = 1, DG_IMAGE = 2 };

enum TwainType : uint16_t {
    DAT_CAPABILITY = 1,          // TW_CAPABILITY
    DAT_EVENT = 2,               // TW_EVENT
    DAT_IDENTITY = 3,            // TW_IDENTITY
    DAT_PARENT = 4,              // HWND
    DAT_PENDINGXFERS = 5,        // TW_PENDINGXFERS
    DAT_STATUS = 8,              // TW_STATUS
    DAT_USERINTERFACE = 9,       // TW_USERINTERFACE
    DAT_IMAGEINFO = 0x101,       // TW_IMAGEINFO
    DAT_IMAGENATIVEXFER = 0x104, // HGLOBAL, a packed bitmap
};

enum TwainMessage : uint16_t {
    MSG_NULL = 0,
    MSG_GET = 1,
    MSG_GETDEFAULT = 3,
    MSG_GETFIRST = 4,
    MSG_GETNEXT = 5,
    MSG_SET = 6,
    MSG_RESET = 7,
    MSG_XFERREADY = 0x101,
    MSG_CLOSEDSREQ = 0x102,
    MSG_OPENDSM = 0x301,
    MSG_CLOSEDSM = 0x302,
    MSG_OPENDS = 0x401,
    MSG_CLOSEDS = 0x402,
    MSG_DISABLEDS = 0x501,
    MSG_ENABLEDS = 0x502,
    MSG_PROCESSEVENT = 0x601,
    MSG_ENDXFER = 0x701,
};

enum TwainAnswer : uint16_t {
    TWRC_SUCCESS = 0,
    TWRC_FAILURE = 1,
    TWRC_CHECKSTATUS = 2, // done, but with a different value
    TWRC_CANCEL = 3,
    TWRC_DSEVENT = 4,
    TWRC_NOTDSEVENT = 5,
    TWRC_XFERDONE = 6,
    TWRC_ENDOFLIST = 7,
};

enum TwainCondition : uint16_t {
    TWCC_SUCCESS = 0,
    TWCC_BUMMER = 1,
    TWCC_NODS = 3,
    TWCC_BADPROTOCOL = 9,
    TWCC_SEQERROR = 11
};

constexpr uint16_t CAP_XFERCOUNT = 1;
constexpr uint16_t TWON_ONEVALUE = 5, TWON_DONTCARE16 = 0xFFFF;
constexpr uint16_t TWTY_INT16 = 1, TWTY_UINT16 = 4;

struct TW_VERSION {
    uint16_t MajorNum = 0, MinorNum = 0;
    uint16_t Language = 0xFFFF, Country = 1;
    std::string Info;
};

struct TW_IDENTITY {
    uint32_t Id = 0; // assigned by the manager
    TW_VERSION Version;
    uint16_t ProtocolMajor = 1, ProtocolMinor = 9;
    uint32_t SupportedGroups = DG_CONTROL | DG_IMAGE;
    std::string Manufacturer, ProductFamily, ProductName;
};

struct TW_STATUS {
    uint16_t ConditionCode = TWCC_SUCCESS;
};

struct TW_USERINTERFACE {
    bool ShowUI = true, ModalUI = true;
    HWND hParent = nullptr;
};

struct TW_EVENT {
    MSG* pEvent = nullptr;
    uint16_t TWMessage = MSG_NULL;
};

struct TW_CAPABILITY {
    uint16_t Cap = 0, ConType = TWON_DONTCARE16;
    HGLOBAL hContainer = nullptr; // to be freed by the program that has sent the request
};

#pragma pack(push, 2)
struct TW_ONEVALUE { // content of TW_CAPABILITY::hContainer
    uint16_t ItemType = TWTY_UINT16;
    uint32_t Item = 0;
};
#pragma pack(pop)
static_assert(sizeof(TW_ONEVALUE) == 6);

struct TW_IMAGEINFO {
    double XResolution = 0, YResolution = 0; // dots per inch
    int ImageWidth = 0, ImageLength = 0, BitsPerPixel = 0;
};

struct TW_PENDINGXFERS {
    uint16_t Count = 0; // 0xFFFF if unknown
};

// The entry point of the manager. Without a destination, the request is for the manager itself, otherwise for that
// source.
using TwainEntry = uint16_t(TW_IDENTITY* origin, TW_IDENTITY* destination, uint32_t group, uint16_t type,
                            uint16_t message, void* data);
