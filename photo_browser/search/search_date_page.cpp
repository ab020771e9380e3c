/*
 * Turns the date and size controls into conditions of a KpxAdvFilter and back. On opening, the
 * values come from the settings, and then from the question if it has a date or size condition;
 * OnOK writes them to both. In between, a click on a button or box saves the controls into
 * `values`, from which enableControls derives what is usable. The take functions have to recognize
 * what the askFor functions wrote, so both use the same units and the same table of fixed limits.
 */
#include "photo_browser/search/search_date_page.h"

#include <algorithm>

#include "KPX5Res_search_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "platform/base/time.h"
#include "platform/windows/controls/combo_box.h"
#include "platform/windows/dialogs/control_order.h"

using namespace KPX5Res_ids;

namespace {
constexpr uint64_t hour = 3'600ull * 10'000'000; // in units of FILETIME
constexpr uint64_t day = 24 * hour;
// Twelve of these 730.5 hours make 8766 hours, which is 365.25 days.
constexpr uint64_t month = 730 * hour + hour / 2; // a twelfth of a year
constexpr uint64_t kB = 1024;

// None has to be 0, since SearchQuestion::AsksAnything takes any other value as a criterion.
enum SizeCondition { None, AtLeast, AtMost };
struct SizeLimit {
    int condition = None;
    uint64_t bytes = 0;
    bool operator==(const SizeLimit&) const = default;
};
// The index is the SizeRange of the button. OwnSize is 3, the length of this table, so takeSize
// gets OwnSize when it finds no match here.
constexpr SizeLimit fixedLimits[] = {{AtMost, 100 * kB}, {AtMost, 1024 * kB}, {AtLeast, 1024 * kB}}; // see SizeRange

// The local time without conversion to UTC, since the browser core compares such times.
FILETIME localNow() { return SystemTimeToFileTime(GetLocalTime()).value_or(FILETIME()); }
FILETIME startOfDay(SYSTEMTIME time) {
    time.wHour = time.wMinute = time.wSecond = time.wMilliseconds = 0;
    return SystemTimeToFileTime(time).value_or(FILETIME());
}
// Goes one day on from midnight and back by a millisecond, the finest step of SYSTEMTIME, which
// gives 23:59:59.999 on the same day.
FILETIME endOfDay(const SYSTEMTIME& time) {
    constexpr uint64_t millisecond = 10'000;
    return {startOfDay(time).ticks + day - millisecond};
}

void showDay(HWND picker, const FILETIME& date) {
    const SYSTEMTIME time = FileTimeToSystemTime(date);
    SendMessage(picker, DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&time));
}

void fill(HWND list, std::initializer_list<UINT> texts) {
    for (const UINT id : texts)
        SendMessage(list, CB_ADDSTRING, 0, LPARAM(GetAppText(id).c_str()));
}
} // namespace

// Ties a setting to a member of Values, so that OnInitDialog and OnOK can go through one table.
// The bounds are passed along when the setting is read.
struct CSearchDatePage::StoredValue {
    const char* name;
    int Values::*member;
    int least, most;
};
// The bounds have to change with the controls: 0 to 4 for the five kinds of date, 0 to 3 for the
// four size buttons, and the ranges that OnInitDialog gives to the number fields.
const CSearchDatePage::StoredValue CSearchDatePage::storedValues[] = {
    {"DateType", &Values::dateKind, 0, 4},     {"DateRadio", &Values::dateRange, 0, 2},
    {"Days", &Values::days, 1, 999},           {"Months", &Values::months, 1, 999},
    {"SizeRadio", &Values::sizeRange, 0, 3},   {"SizeType", &Values::sizeKind, 0, 1},
    {"SpecifySize", &Values::size, 1, 999999},
};

CSearchDatePage::CSearchDatePage(SearchQuestion& question)
    : CSearchPage(KPX5Res_ids::SearchDatePage, question) {}

const MessageMap& CSearchDatePage::GetMessageMap() const {
    using Page = CSearchDatePage;
    static const MessageMap map{
        CSearchPage::GetMessageMap(),
        command(SearchByDate, &Page::OnChoice),
        command(SearchLastDays, &Page::OnChoice),
        command(SearchLastMonths, &Page::OnChoice),
        command(SearchBetween, &Page::OnChoice),
        command(SearchHasFrom, &Page::OnChoice),
        command(SearchHasTo, &Page::OnChoice),
        command(SearchBySize, &Page::OnChoice),
        command(SearchSmall, &Page::OnChoice),
        command(SearchMedium, &Page::OnChoice),
        command(SearchLarge, &Page::OnChoice),
        command(SearchOwnSize, &Page::OnChoice),
    };
    return map;
}

bool CSearchDatePage::OnInitDialog() {
    fill(GetDlgItem(*this, SearchDateKind),
         // In the order of KpxDateKind.
         {DateWritten, DateCreated, DateAccessed, DatePictureChanged, DatePictureTaken});
    fill(GetDlgItem(*this, SearchSizeKind), {SizeAtLeast, SizeAtMost});
    for (const StoredValue& each : storedValues)
        values.*each.member = SettingsReadInt(text, each.name, values.*each.member, each.least, each.most);
    // The table holds only int members, so these flags are read apart from it. hasFrom and hasTo
    // aren't stored; on opening, only takeDates can set them.
    values.byDate = SettingsReadInt(text, "Date", 0) != 0;
    values.bySize = SettingsReadInt(text, "Size", 0) != 0;
    const KpxAdvFilter& asked = question.conditions;
    const bool byDate = asked.hasFrom || asked.hasTo, bySize = asked.sizeCondition != None;
    if (byDate || bySize) { // a filter keeps its own conditions, whatever was searched since
        // Both flags are replaced even if only one condition is there. Otherwise a stored tick for
        // the size would add a limit to a filter that asks only for dates.
        values.byDate = byDate;
        values.bySize = bySize;
    }
    if (byDate) takeDates();
    if (bySize) takeSize();

    days.Attach(GetDlgItem(*this, SearchDays));
    months.Attach(GetDlgItem(*this, SearchMonths));
    size.Attach(GetDlgItem(*this, KPX5Res_ids::SearchSize));
    for (CNumberEdit* field : {&days, &months}) {
        field->SetRange(1, 999, 1);
        field->SetFormat("%3.0f");
    }
    size.SetRange(1, 999999, 1);
    size.SetFormat("%6.0f kB");
    from.Attach(GetDlgItem(*this, SearchFrom));
    to.Attach(GetDlgItem(*this, SearchTo));
    if (values.hasFrom) showDay(from, asked.from);
    if (values.hasTo) showDay(to, asked.to);
    CSearchPage::OnInitDialog();
    // On only for a filter with such conditions: those of the last search would go unseen on a page behind.
    SetEnabled(byDate || bySize, true);
    return true;
}

void CSearchDatePage::DoDataExchange(CDataExchange& data) {
    DDX_Check(data, SearchByDate, values.byDate);
    DDX_CBIndex(data, SearchDateKind, values.dateKind);
    // The index counts from the first button of the group, so the order of the buttons has to
    // match DateRange, and for the sizes below SizeRange.
    DDX_Radio(data, SearchLastDays, values.dateRange);
    DDX_NumberEdit(data, days, values.days);
    DDX_NumberEdit(data, months, values.months);
    DDX_Check(data, SearchHasFrom, values.hasFrom);
    DDX_Check(data, SearchHasTo, values.hasTo);
    DDX_Check(data, SearchBySize, values.bySize);
    DDX_Radio(data, SearchSmall, values.sizeRange);
    DDX_CBIndex(data, SearchSizeKind, values.sizeKind);
    DDX_NumberEdit(data, size, values.size);
}

// Digits that are typed on a chosen button or a ticked box go to its number or date. Letters and blanks stay there.
bool CSearchDatePage::PreTranslateMessage(MSG& message) {
    const std::pair<int, HWND> fields[] = {{SearchLastDays, days},
                                           {SearchLastMonths, months},
                                           {SearchHasFrom, from},
                                           {SearchHasTo, to},
                                           {SearchOwnSize, size}};
    const auto isTypedOn = [&](const auto& row) { return message.hwnd == GetDlgItem(*this, row.first); };
    const auto* const row = std::ranges::find_if(fields, isTypedOn);
    const bool isDigit = message.message == WM_CHAR && message.wParam >= '0' && message.wParam <= '9';
    if (!isDigit || row == std::end(fields) || !IsWindowEnabled(row->second))
        return CSearchPage::PreTranslateMessage(message);
    // With the focus moved, the digits that follow reach the field directly. Only this first one
    // has to be passed on, and returning true keeps it from the button.
    focusControl(row->second);
    SendMessage(row->second, WM_CHAR, message.wParam, message.lParam);
    return true;
}

// ---- enabling controls ----------------------------------------------------------------------------------------------

int CSearchDatePage::SetEnabled(bool on, bool updateTab) {
    const int shown = CSearchPage::SetEnabled(on, updateTab);
    // `size` is the last number field that OnInitDialog attaches. Before that the controls are
    // left alone, and OnInitDialog calls this method at its end.
    if (size) enableControls();
    return shown;
}

void CSearchDatePage::OnChoice() {
    // enableControls looks at `values` and not at the buttons, so their state has to be saved
    // first.
    UpdateData(Exchange::Save);
    enableControls();
}

void CSearchDatePage::enableControls() {
    const bool byDate = IsOn() && values.byDate, bySize = IsOn() && values.bySize;
    const bool between = byDate && values.dateRange == Between;
    const bool isOwnSize = bySize && values.sizeRange == OwnSize;
    // Each control stands in one row only; a later row would override an earlier one. With chosen
    // days and only the end ticked, SearchTo is usable, but SearchFrom, SearchDays and
    // SearchMonths are not.
    const std::pair<bool, std::vector<int>> rules[] = {
        {IsOn(), {SearchByDate, SearchBySize}},
        {byDate, {SearchDateLabel, SearchDateKind, SearchLastDays, SearchLastMonths, SearchBetween}},
        {byDate && values.dateRange == LastDays, {SearchDays, SearchDaysLabel}},
        {byDate && values.dateRange == LastMonths, {SearchMonths, SearchMonthsLabel}},
        {between, {SearchHasFrom, SearchHasTo}},
        {between && values.hasFrom, {SearchFrom}},
        {between && values.hasTo, {SearchTo}},
        {bySize, {SearchSmall, SearchMedium, SearchLarge, SearchOwnSize}},
        {isOwnSize, {SearchSizeKind, KPX5Res_ids::SearchSize}},
    };
    for (const auto& [isUsable, controls] : rules)
        for (const int control : controls)
            EnableWindow(GetDlgItem(*this, control), isUsable);
}

void CSearchDatePage::Reset() {
    // The days go back to 1 and the size to 500 kB, while the pickers keep their dates, which
    // aren't part of Values. SetEnabled comes last because it works with the cleared values.
    values = {};
    UpdateData(Exchange::Load);
    SetEnabled(false, true);
}

// ---- the criteria ---------------------------------------------------------------------------------------------------

void CSearchDatePage::takeDates() {
    const KpxAdvFilter& asked = question.conditions;
    values.dateKind = asked.dateKind;
    // Chosen days end a millisecond early, so their number is never whole.
    const uint64_t reach = asked.hasFrom && asked.hasTo ? asked.to.ticks - asked.from.ticks : 1;
    // askForDate makes the reach an exact multiple, so the remainder tells the unit: 1461 hours
    // are 2 months, 720 hours are 30 days. Months are tried first, so 487 days, which equal 16
    // months, appear as months with the same reach. A single end has the reach 1, which neither
    // unit divides, and so counts as chosen days.
    if (reach % month == 0) {
        values.dateRange = LastMonths;
        values.months = int(reach / month);
    } else if (reach % day == 0) {
        values.dateRange = LastDays;
        values.days = int(reach / day);
    } else {
        values.dateRange = Between;
        values.hasFrom = asked.hasFrom;
        values.hasTo = asked.hasTo;
    }
}

void CSearchDatePage::takeSize() {
    const SizeLimit limit{question.conditions.sizeCondition, question.conditions.sizeLimit};
    // At most 102,400 bytes is found at 0, the first button. At least 512,000 isn't in the table
    // and gives 3, then kind 0 and 500 kB.
    values.sizeRange = int(std::ranges::find(fixedLimits, limit) - fixedLimits);
    if (values.sizeRange != OwnSize) return;
    values.sizeKind = limit.condition == AtLeast ? 0 : 1;
    values.size = int(limit.bytes / kB);
}

void CSearchDatePage::OnOK() {
    UpdateData(Exchange::Save);
    // The state is stored even while the page is off; only the conditions set below depend on
    // IsOn().
    SettingsWriteInt(text, "Date", values.byDate);
    SettingsWriteInt(text, "Size", values.bySize);
    for (const StoredValue& each : storedValues)
        SettingsWriteInt(text, each.name, values.*each.member);
    askForDate();
    askForSize();
}

void CSearchDatePage::askForDate() {
    KpxAdvFilter& asked = question.conditions;
    asked.dateKind = std::max(0, values.dateKind);
    // Cleared first, so that a page that is off or an unticked box removes the conditions set
    // earlier.
    asked.hasFrom = asked.hasTo = false;
    if (!IsOn() || !values.byDate) return;
    if (values.dateRange == Between) {
        asked.hasFrom = values.hasFrom;
        asked.hasTo = values.hasTo;
        asked.from = startOfDay(from.GetTime());
        asked.to = endOfDay(to.GetTime());
        return;
    }
    const uint64_t reach = values.dateRange == LastDays ? uint64_t(values.days) * day : uint64_t(values.months) * month;
    asked.hasFrom = asked.hasTo = true;
    asked.to = localNow();
    // Counted back from the same `to`, so that takeDates can find the number again: two months
    // give exactly 2 * 730.5 = 1461 hours. Each OK takes the current time anew, so a filter that
    // is opened again and confirmed moves along with the clock.
    asked.from = {asked.to.ticks - reach};
}

void CSearchDatePage::askForSize() {
    SizeLimit limit;
    // A negative range means that no button is chosen, and must not index the table.
    if (IsOn() && values.bySize && values.sizeRange >= 0)
        limit = values.sizeRange == OwnSize
                    ? SizeLimit{values.sizeKind == 0 ? AtLeast : AtMost, uint64_t(values.size) * kB}
                    : fixedLimits[values.sizeRange];
    question.conditions.sizeCondition = limit.condition;
    question.conditions.sizeLimit = limit.bytes;
}
