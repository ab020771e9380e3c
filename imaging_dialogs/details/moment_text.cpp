/*
 * Turns a UTC file time into local date and time texts, separated by a space.
 */
#include "imaging_dialogs/details/moment_text.h"

#include "platform/base/locale.h"
#include "platform/base/time.h"

std::string MomentText(FILETIME time) {
    const SYSTEMTIME local = FileTimeToSystemTime(FileTimeToLocalFileTime(time));
    return dateText(local, DateStyle::longDate) + " " + timeText(local);
}
