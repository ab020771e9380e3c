// The basic types that all functions of the platform layer use.
#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>

using BYTE = uint8_t;
using WORD = uint16_t;
using DWORD = uint32_t;
using UINT = uint32_t;
using LONG = int32_t;
using BOOL = int; // 0 or not 0; for records and callbacks that need this size

// As wide as a pointer, since messages carry image handles and the addresses of texts and records.
using WPARAM = uintptr_t;
using LPARAM = intptr_t;
using LRESULT = intptr_t;

constexpr WORD LOWORD(uintptr_t value) { return WORD(value & 0xFFFF); }
constexpr WORD HIWORD(uintptr_t value) { return WORD((value >> 16) & 0xFFFF); }
constexpr int GET_X_LPARAM(LPARAM value) { return int16_t(LOWORD(uintptr_t(value))); }
constexpr int GET_Y_LPARAM(LPARAM value) { return int16_t(HIWORD(uintptr_t(value))); }
constexpr LPARAM MAKELPARAM(int low, int high) { return LPARAM(uint32_t(WORD(low)) | uint32_t(WORD(high)) << 16); }
constexpr WPARAM MAKEWPARAM(int low, int high) { return WPARAM(MAKELPARAM(low, high)); }

struct POINT {
    LONG x = 0, y = 0;
    bool operator==(const POINT&) const = default;
};

struct SIZE {
    LONG cx = 0, cy = 0;
    bool operator==(const SIZE&) const = default;
};

// Right and bottom are excluded.
struct RECT {
    LONG left = 0, top = 0, right = 0, bottom = 0;
    bool operator==(const RECT&) const = default;
    constexpr LONG width() const { return right - left; }
    constexpr LONG height() const { return bottom - top; }
    constexpr bool empty() const { return right <= left || bottom <= top; }
    constexpr bool contains(POINT p) const { return p.x >= left && p.x < right && p.y >= top && p.y < bottom; }
};

// 0x00BBGGRR: red in the lowest byte, then green and blue.
using COLORREF = uint32_t;
constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
constexpr COLORREF RGB(int red, int green, int blue) {
    return COLORREF(BYTE(red)) | COLORREF(BYTE(green)) << 8 | COLORREF(BYTE(blue)) << 16;
}
constexpr BYTE GetRValue(COLORREF color) { return BYTE(color); }
constexpr BYTE GetGValue(COLORREF color) { return BYTE(color >> 8); }
constexpr BYTE GetBValue(COLORREF color) { return BYTE(color >> 16); }

// A time in steps of 100 ns since 1601 (UTC), compared and stored as one number.
struct FILETIME {
    uint64_t ticks = 0;
    auto operator<=>(const FILETIME&) const = default;
};

struct SYSTEMTIME {
    WORD wYear = 0, wMonth = 0, wDayOfWeek = 0, wDay = 0, wHour = 0, wMinute = 0, wSecond = 0, wMilliseconds = 0;
};

// The layout of these 16 bytes must not change: identifiers are stored in files and on the clipboard.
struct GUID {
    uint32_t Data1 = 0;
    uint16_t Data2 = 0, Data3 = 0;
    uint8_t Data4[8] = {};
    bool operator==(const GUID&) const = default;
};
static_assert(sizeof(GUID) == 16);
using CLSID = GUID;
using IID = GUID;

using HRESULT = int32_t; // negative = failure; S_FALSE = success, but nothing was done
constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT E_UNEXPECTED = HRESULT(0x8000FFFF);
constexpr HRESULT E_NOTIMPL = HRESULT(0x80004001);
constexpr HRESULT E_NOINTERFACE = HRESULT(0x80004002);
constexpr HRESULT E_POINTER = HRESULT(0x80004003);
constexpr HRESULT E_ABORT = HRESULT(0x80004004);
constexpr HRESULT E_FAIL = HRESULT(0x80004005);
constexpr HRESULT E_ACCESSDENIED = HRESULT(0x80070005);
constexpr HRESULT E_OUTOFMEMORY = HRESULT(0x8007000E);
constexpr HRESULT E_INVALIDARG = HRESULT(0x80070057);
constexpr HRESULT CLASS_E_NOAGGREGATION = HRESULT(0x80040110);
constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = HRESULT(0x80040111);
constexpr bool SUCCEEDED(HRESULT result) { return result >= 0; }
constexpr bool FAILED(HRESULT result) { return result < 0; }

// Handles are numbers that their owner looks up in a table, never addresses. The structs are never defined.
using HWND = struct HwndTag*;
using HMENU = struct HmenuTag*;
using HACCEL = struct HaccelTag*;
using HCURSOR = struct HcursorTag*;
using HICON = struct HiconTag*;
using HIMAGELIST = struct HimagelistTag*;
using HDC = struct HdcTag*;
using HBITMAP = struct HbitmapTag*;
using HPEN = struct HpenTag*;
using HBRUSH = struct HbrushTag*;
using HFONT = struct HfontTag*;
using HRGN = struct HrgnTag*;
using HPALETTE = struct HpaletteTag*;
using HMETAFILE = struct HmetafileTag*;
using HENHMETAFILE = struct HenhmetafileTag*;
using HGLOBAL = struct HglobalTag*;
using HMODULE = struct HmoduleTag*;

using HIMAGE = uint16_t; // an image of the imaging library; 0 = none
