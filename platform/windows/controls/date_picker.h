// The control "DatePicker": a date that can be typed or chosen from a calendar.
#pragma once

#include "platform/windows/messages.h"

enum : WPARAM { GDT_VALID = 0, GDT_NONE = 1 };
enum DatePickerMessage : UINT {
    DTM_GETSYSTEMTIME = 0x1001, // lParam: SYSTEMTIME*; keeps the time of day that was set; returns GDT_VALID
    DTM_SETSYSTEMTIME = 0x1002, // wParam: GDT_VALID, lParam: const SYSTEMTIME*; sends no notification
    DTM_SHOWCALENDAR = 0x10F0
};
enum DatePickerNotice : int { DTN_DATETIMECHANGE = -759 };
struct NMDATETIMECHANGE {
    NMHDR nmhdr;
    DWORD dwFlags = GDT_VALID;
    SYSTEMTIME st;
};
