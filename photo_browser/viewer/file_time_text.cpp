/*
 * Converts a file time to local date and time text; zero ticks give an empty string before any
 * conversion.
 */
#include "photo_browser/viewer/file_time_text.h"

#include "platform/base/locale.h"
#include "platform/base/time.h"

std::string FormatFileTime(FILETIME time) {
    if (!time.ticks) return {};
    const SYSTEMTIME local = FileTimeToSystemTime(FileTimeToLocalFileTime(time));
    return dateText(local) + " " + timeText(local, TimeStyle::withoutSeconds);
}
