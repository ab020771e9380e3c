// Identifiers of the classes that the library creates. Those for other libraries are in common/drawing.
#pragma once

#include "platform/objects/unknown.h"

namespace classIds {
// There are two families, whose identifiers differ in the first number only.
constexpr CLSID service(uint32_t number) {
    // service(0x83D40FB0) gives 83D40FB0-18B7-11D2-9FDB-000044050E60. Clients ask for a class by
    // the whole value, so changing any part of it makes the class unknown to them.
    return {number, 0x18B7, 0x11D2, {0x9F, 0xDB, 0x00, 0x00, 0x44, 0x05, 0x0E, 0x60}};
}
constexpr CLSID object(uint32_t number) {
    return {number, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};
}
} // namespace classIds

// These three belong to neither family and are written out in full. Being constexpr in a header,
// each identifier exists separately in every source file that includes it, so compare values and
// not addresses.
constexpr CLSID CLSID_VnxThreadLifetime = {
    0xDC4F7910, 0xCBE6, 0x4296, {0x95, 0x2B, 0xAA, 0x52, 0x4C, 0x3A, 0x30, 0x4D}};
constexpr CLSID CLSID_VnxImpersonation = {0xD40372B0, 0x8E1A, 0x4C3E, {0x92, 0xD1, 0x21, 0xC8, 0x08, 0x04, 0xA7, 0xBB}};
constexpr CLSID CLSID_VnxProcedureCall = {0x1B049201, 0xF66C, 0x4D95, {0x96, 0xA6, 0x33, 0xFF, 0xED, 0x8F, 0xBA, 0x28}};

// The numbers have gaps, such as FB1, FB2, FB4 and FC6 at the end, so a number can't be derived
// from the position in this list.
constexpr CLSID CLSID_VnxStyleTable = classIds::service(0x83D40FB0);
constexpr CLSID CLSID_VnxFontStyle = classIds::service(0x83D40FB3);
constexpr CLSID CLSID_VnxSystemFontProvider = classIds::service(0x83D40FB5);
constexpr CLSID CLSID_VnxParagraphStyle = classIds::service(0x83D40FB6);
constexpr CLSID CLSID_VnxArrowStyle = classIds::service(0x83D40FB7);
constexpr CLSID CLSID_VnxFontList = classIds::service(0x83D40FB8);
constexpr CLSID CLSID_VnxBitmapStyle = classIds::service(0x83D40FB9);
constexpr CLSID CLSID_VnxTextStyle = classIds::service(0x83D40FBA);
constexpr CLSID CLSID_VnxToolHost = classIds::service(0x83D40FBB);
constexpr CLSID CLSID_VnxUIManager = classIds::service(0x83D40FBC);
constexpr CLSID CLSID_VnxFillStyle = classIds::service(0x83D40FBD);         // record type 10
constexpr CLSID CLSID_VnxTransparencyStyle = classIds::service(0x83D40FC9); // a fill style with record type 11
constexpr CLSID CLSID_VnxUnitManager = classIds::service(0x83D40FBE);
// A unit's number is this one plus its position from 0 to 5: the pica is at 4, and FBF + 4 = FC3.
// A new unit can't be appended, since FC5 is taken by the selection.
constexpr CLSID CLSID_VnxMillimetre = classIds::service(0x83D40FBF); // the identifiers of the other five units follow
constexpr CLSID CLSID_VnxCentimetre = classIds::service(0x83D40FC0);
constexpr CLSID CLSID_VnxInch = classIds::service(0x83D40FC1);
constexpr CLSID CLSID_VnxPoint = classIds::service(0x83D40FC2);
constexpr CLSID CLSID_VnxPica = classIds::service(0x83D40FC3);
constexpr CLSID CLSID_VnxPixel = classIds::service(0x83D40FC4);
constexpr CLSID CLSID_VnxSelection = classIds::service(0x83D40FC5);
constexpr CLSID CLSID_VnxPenStyle = classIds::service(0x83D40FC7);
constexpr CLSID CLSID_VnxShadowStyle = classIds::service(0x83D40FC8);

// The kind doesn't follow from the number: the star has kind 4 and FD5, but the curve has kind 3
// and the higher FDB.
constexpr CLSID CLSID_VnxTextObject = classIds::object(0x1BE7FFD1);   // kind 6
constexpr CLSID CLSID_VnxRectangle = classIds::object(0x1BE7FFD2);    // kind 1
constexpr CLSID CLSID_VnxEllipse = classIds::object(0x1BE7FFD3);      // kind 2
constexpr CLSID CLSID_VnxStar = classIds::object(0x1BE7FFD5);         // kind 4
constexpr CLSID CLSID_VnxBitmapObject = classIds::object(0x1BE7FFDA); // kind 5
constexpr CLSID CLSID_VnxCurve = classIds::object(0x1BE7FFDB);        // kind 3
constexpr CLSID CLSID_VnxGroupBegin = classIds::object(0x1BE7FFDD);   // kind 8
constexpr CLSID CLSID_VnxGroupEnd = classIds::object(0x1BE7FFDE);     // kind 9, ends any container
constexpr CLSID CLSID_VnxTable = classIds::object(0x1BE7FFDF);        // kind 7
// Blends have no end of their own. An object of kind 9 closes kinds 8 and 10 alike, so it doesn't
// tell by itself what it ends.
constexpr CLSID CLSID_VnxBlendBegin = classIds::object(0x1BE7FFE3);   // kind 10
