// Property sheets and their pages, and a date picker on one of them.
#include <gtest/gtest.h>

#include "platform/base/locale.h"
#include "platform/base/test_folder.h"
#include "platform/windows/controls/date_picker.h"
#include "platform/windows/controls/tab_control.h"
#include "platform/windows/controls/test_notices.h"
#include "platform/windows/dialogs/property_sheet.h"

namespace {
std::string heard; // "a-200": page a got the notification -200

// Empties heard while reading it, so each expectation sees only what came since the last call. The
// trim removes the space behind the last entry.
std::string take() { return std::string(trimText(std::exchange(heard, {}))); }

// What the pages answer to one notification code; pageProcedure() gives 0 for every other code. It
// outlives a single test, so the sheet tests reset it before they create a sheet.
struct Answers {
    int code = 0;
    intptr_t value = 0;
} answers;

// Serves all three pages. They are told apart by the letter that threePages() puts into lParam,
// which arrives with WM_INITDIALOG and is kept in the window for the notifications that follow.
intptr_t pageProcedure(HWND page, UINT message, WPARAM, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        SetWindowLong(page, GWL_USERDATA, lParam);
        heard += std::string(1, char(lParam)) + "+ ";
        return true;
    }
    if (message != WM_NOTIFY) return false;
    int code = reinterpret_cast<NMHDR*>(lParam)->code;
    heard += char(GetWindowLong(page, GWL_USERDATA)) + std::to_string(code) + " ";
    // A dialog procedure returns true for "handled" and leaves the real result in DWL_MSGRESULT.
    // The 0 is written too, as otherwise the answer to an earlier notification would still stand
    // there.
    SetWindowLong(page, DWL_MSGRESULT, answers.code == code ? answers.value : 0);
    return true;
}

// Builds a sheet of the pages a, b and c, at the indices 0, 1 and 2. Each has a single edit field
// with the id 1, which gives the focus a place to go.
PROPSHEETHEADER threePages(UINT flags = 0) {
    PROPSHEETHEADER header;
    header.dwFlags = flags;
    header.pszCaption = "Preferences";
    for (char name : {'a', 'b', 'c'}) {
        PROPSHEETPAGE page;
        page.description.title = std::string(1, name);
        page.description.width = 300;
        page.description.height = 100;
        DialogElement field;
        field.windowClass = "Edit";
        field.id = 1;
        field.style = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
        page.description.children = {field};
        page.pfnDlgProc = pageProcedure;
        page.lParam = name;
        header.pages.push_back(page);
    }
    return header;
}
} // namespace

TEST(PropertySheet, OnlyPagesThatWereShownTakePart) {
    memoryHost();
    answers = {};
    HWND sheet = CreatePropertySheet(threePages());
    ASSERT_TRUE(sheet);
    EXPECT_EQ(take(), "a+ a-200");
    // Index 1 is page b, which hasn't been shown and so has no window yet.
    EXPECT_EQ(SendMessage(sheet, PSM_GETPAGEHWND, 1), 0);
    SendMessage(sheet, PSM_SETCURSEL, 2);
    EXPECT_EQ(take(), "a-201 c+ c-200");
    EXPECT_EQ(SendMessage(HWND(SendMessage(sheet, PSM_GETTABCONTROL)), TCM_GETCURSEL), 2);

    HWND apply = GetDlgItem(sheet, ID_APPLY_NOW);
    EXPECT_FALSE(IsWindowEnabled(apply));
    // The marks are kept for each page: after 1 and 2 are set and 2 is cleared, the mark of page 1
    // still keeps the Apply button enabled.
    for (WPARAM page : {1, 2})
        SendMessage(sheet, PSM_CHANGED, page);
    SendMessage(sheet, PSM_UNCHANGED, 2);
    EXPECT_TRUE(IsWindowEnabled(apply)) << "another page has changes";
    SendMessage(sheet, WM_COMMAND, ID_APPLY_NOW);
    // The current page c must let go first, then the pages with a window are applied in their
    // order. Page b was marked as changed, but it has never been shown and hears nothing.
    EXPECT_EQ(take(), "c-201 a-202 c-202");
    EXPECT_FALSE(IsWindowEnabled(apply));

    answers = {PSN_KILLACTIVE, true};
    EXPECT_FALSE(SendMessage(sheet, PSM_SETCURSEL, 0)) << "the page doesn't let go";
    answers = {PSN_APPLY, PSNRET_INVALID};
    take();
    MemoryHost& desktop = memoryHost();
    // The steps are queued before RunPropertySheet(), which returns only when the sheet is closed.
    desktop.later([&] { desktop.press(VK_RETURN); });
    desktop.later([&] {
        // Page a refuses with PSNRET_INVALID, so c is not applied any more. The sheet stays open
        // and goes from c to a, hence the second -201 and the -200.
        EXPECT_EQ(take(), "c-201 a-202 c-201 a-200") << "what is wrong is shown";
        answers = {};
    });
    desktop.later([&] { desktop.press(VK_TAB, MK_CONTROL); });
    desktop.later([&] {
        EXPECT_EQ(take(), "a-201 b+ b-200");
        desktop.press(VK_ESCAPE);
    });
    EXPECT_EQ(RunPropertySheet(sheet), IDCANCEL);
    // Escape first asks the current page b alone. Then all pages that have a window hear -203, by
    // now including b.
    EXPECT_EQ(take(), "b-209 a-203 b-203 c-203");
    DestroyWindow(sheet);
}

TEST(PropertySheet, StandsInAnotherDialog) {
    answers = {};
    NoticeLog log;
    PROPSHEETHEADER header = threePages(PSH_CHILD);
    header.hwndParent = log.window;
    HWND sheet = CreatePropertySheet(header);
    ShowWindow(sheet, SW_SHOW);
    EXPECT_EQ(GetParent(sheet), log.window);
    EXPECT_TRUE(GetWindowLong(sheet, GWL_EXSTYLE) & WS_EX_CONTROLPARENT);
    EXPECT_FALSE(IsWindowVisible(GetDlgItem(sheet, IDOK)));
    take();
    // The OK button isn't visible here, so a message presses it. Only page a has a window and
    // takes part.
    SendMessage(sheet, PSM_PRESSBUTTON, PSBTN_OK);
    EXPECT_EQ(take(), "a-201 a-202");
    // The Tab key moves the focus from the tabs into the page.
    HWND tabs = HWND(SendMessage(sheet, PSM_GETTABCONTROL)), page = HWND(SendMessage(sheet, PSM_GETCURRENTPAGEHWND));
    EXPECT_EQ(GetNextDlgTabItem(log.window, tabs, false), GetDlgItem(page, 1));
    SetFocus(GetDlgItem(page, 1));
    // Once its field is disabled, nothing has the focus. A change of page must give it to the new
    // page's field even then.
    EnableWindow(GetDlgItem(page, 1), false);
    EXPECT_EQ(GetFocus(), nullptr);
    SendMessage(sheet, PSM_SETCURSEL, 1);
    EXPECT_EQ(GetFocus(), GetDlgItem(HWND(SendMessage(sheet, PSM_GETCURRENTPAGEHWND)), 1));
}

TEST(DatePicker, GivesALocalDay) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    HWND picker = log.add("DatePicker", WS_TABSTOP, {0, 0, 104, 26}, 5);
    SYSTEMTIME start;
    start.wYear = 2026;
    start.wMonth = 1;
    start.wDay = 31;
    start.wHour = 9;
    SendMessage(picker, DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&start));
    EXPECT_EQ(log.take(), "") << "code is not told";
    // Reads into a time of its own, so start keeps the day 31 for the last check. The hour must
    // stay 9 through every step, since only the date is edited.
    auto day = [&] {
        SYSTEMTIME time;
        SendMessage(picker, DTM_GETSYSTEMTIME, 0, LPARAM(&time));
        EXPECT_EQ(time.wHour, 9);
        return std::to_string(time.wYear) + "-" + std::to_string(time.wMonth) + "-" + std::to_string(time.wDay);
    };
    SetFocus(picker);
    // Each step goes on from the day the one before has left: 2026-1-31 becomes 2026-2-28 since
    // that February has no 31st, then the day and the year are typed over.
    const struct {
        const char* name;
        std::function<void()> act;
        const char* day;
    } steps[] = {{"next month, cut to its last day", [&] { desktop.press(VK_UP); }, "2026-2-28"},
                 {"typed day", [&] { desktop.press(VK_RIGHT), desktop.type("7"); }, "2026-2-7"},
                 {"typed year", [&] { desktop.type("1999"); }, "1999-2-7"},
                 {"from the calendar",
                  [&] {
                      // The keys are queued before the click and go to the calendar that it opens:
                      // a month on from 1999-2-7 is 1999-3-7, a day on is 1999-3-8, and Return
                      // takes it.
                      desktop.later([&] { desktop.press(VK_NEXT), desktop.press(VK_RIGHT), desktop.press(VK_RETURN); });
                      desktop.click(picker, {95, 13});
                  },
                  "1999-3-8"},
                 {"given up",
                  [&] {
                      desktop.later([&] { desktop.press(VK_NEXT), desktop.press(VK_ESCAPE); });
                      SendMessage(picker, DTM_SHOWCALENDAR);
                  },
                  "1999-3-8"}};
    for (const auto& [name, act, expected] : steps) { // the tests' own dates begin with the month
        // Compared before the step acts. The notification must come exactly when the day changes,
        // so the step that is given up has to stay silent.
        bool changes = day() != expected;
        act();
        EXPECT_EQ(day(), expected) << name;
        EXPECT_EQ(log.take().find("n-759") != std::string::npos, changes) << name;
    }
    // The day is still 31, and a date set by code is refused rather than cut to the end of the
    // month.
    start.wMonth = 2;
    EXPECT_FALSE(SendMessage(picker, DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&start))) << "no such day";
}

TEST(DatePicker, TakesTypedDatesAsTheyAreWritten) {
    NoticeLog log;
    MemoryHost& desktop = memoryHost();
    const TestFolder locales;
    for (const std::string name : {"en_GB", "sv_SE"}) {
        const std::string make = "localedef -i " + name + " -f UTF-8 " + locales.path + "/" + name + ".UTF-8";
        ASSERT_EQ(std::system((make + " 2> /dev/null").c_str()), 0) << "the package locales is missing";
    }
    // The C library looks for compiled locales in LOCPATH, so the ones just built are found
    // without being installed.
    setenv("LOCPATH", locales.path.c_str(), 1);
    // Horizontal places of the three parts, named after the order of en_GB. In en_US the middle
    // one is the day.
    constexpr int first = 14, month = 34, year = 60;
    // Parts that a case doesn't type stay as in 2026-6-30, so "7" gives 2026-7-30 in en_US, where
    // the month comes first. A 0 in clicked means that there is no click.
    const struct {
        const char *language, *typed, *day; // typed: ">" stands for the right arrow key
        int clicked = 0;                    // a place in the field
        const char* inYear = nullptr;       // typed into the year before
    } cases[] = {
        {"en_US", "05/03/2024", "2024-5-3"},
        {"en_US", "1/2/2024", "2024-1-2"},
        {"en_US", "10/11/24", "2024-10-11"},
        {"en_US", "4-9-62", "1962-4-9"},
        {"en_US", "2/29/2024", "2024-2-29"}, // invalid until the year is typed
        {"en_US", "12312024", "2024-12-31"},
        {"en_US", "2/31/2024", "2024-2-29"},
        {"en_US", "7", "2026-7-30"},
        {"en_US", "10/11/2", "2026-10-11"},
        {"en_GB", "03/05/2024", "2024-5-3"},
        {"en_GB", "31/05/2024", "2024-5-31"},
        {"en_GB", "31.5.68", "1968-5-31"},
        {"en_GB", "1/2/2024", "2024-2-1"},
        {"en_GB", "3,5,24", "2024-5-3"},
        // A whole date after a click on the month or the year.
        {"en_GB", "24.12.2025", "2025-12-24", month},
        {"en_GB", "24.12.25", "2025-12-24", year},
        {"en_GB", "1.2.2024", "2024-2-1", year},
        {"en_GB", "24122025", "2025-12-24", month},
        {"en_GB", "24.12.2025 1.2.2024", "2024-2-1", month},
        {"en_US", "2/29/2024", "2024-2-29", month},
        {"en_GB", "190165", "1965-1-19", year},
        // A second date without another click.
        {"en_GB", "24.12.25 11.10.24", "2024-10-11"},
        {"en_GB", "24.12.25.11.10.24", "2024-10-11"},
        {"en_US", "12/24/25 98", "1998-12-24"}, // the field is still in the year
        // A day and a month.
        {"en_GB", "12.10", "2026-10-12", month},
        {"en_US", "12/25", "2026-12-25", month},
        {"en_GB", "24.12", "2026-12-24", month},
        {"en_GB", "24.12", "2026-12-24", year},
        {"en_GB", "24.12", "2024-12-24", first, "2024"},
        {"en_GB", "2024", "2024-2-29", year, "29.2."},
        {"en_GB", "31.52024", "2024-5-31", month},
        {"en_GB", "24..2025", "2025-6-24"}, // the month is left out
        // Right behind a number, and before one.
        {"en_US", "12>24>2025", "2025-12-24"},
        {"en_US", ">>23>5", "2023-5-30"},
        {"en_US", ">>2024>4", "2024-4-30"},
        {"en_US", ">3>10>5", "2010-5-3"},
        {"en_US", ">24>12", "2012-6-24"},
        // Right behind a complete date.
        {"en_US", "12/22/2024>25", "2024-12-25"},
        {"en_US", "12/22/24>11", "2024-11-22"}, // the field is still in the year
        {"en_GB", "24.12.2025>11", "2025-11-24", month},
        // A day above 12 tells that the order is that of another country.
        {"en_US", "24.12.2025", "2025-12-24"},
        {"en_GB", "2/13/24", "2024-2-13"},
        // Single parts.
        {"en_GB", "5", "2026-5-30", month},
        {"en_GB", "5.2024", "2024-5-30", month},
        {"en_GB", "20122412", "2012-12-24", year},
        // Backspace.
        {"en_GB", "25\b4.12", "2026-12-24"},
        {"en_GB", "24.12\b1.2025", "2025-11-24"},
        {"en_GB", "25\b\b24.12.2025", "2025-12-24", month},
        {"en_GB", "24..\b12", "2026-12-24", year},
        {"en_GB", "24.12.2025\b4", "2024-12-24", year},
        {"en_US", "12/31/2024\b\b\b\b\b\b\b\b\b\b\b", "2026-6-30"},
        {"en_GB", "24.12.20244\b", "2024-12-24"},
        // The order of another country.
        {"en_US", "2025-12-24", "2025-12-24"},
        {"en_GB", "2025-12-11", "2025-12-11", year},
        {"sv_SE", "7.2.2025", "2025-2-7"},
        {"sv_SE", "251224", "2025-12-24"},
        {"sv_SE", "201224", "2020-12-24"}, // not 4 February 2012
        {"sv_SE", "24/12", "2026-12-24"},
        {"en_GB", "53-12-06", "1953-12-6"},
        // A month or a year.
        {"en_US", "12/2025", "2025-12-30"},
        {"en_GB", "12/2025", "2025-12-30"},
        {"en_US", "1998", "1998-6-30"},
        {"en_US", "2005", "2005-6-30"},
        {"en_GB", "2005", "2026-5-20"}, // the field has gone on to the month
    };
    for (const auto& [language, typed, day, clicked, inYear] : cases) {
        setUserLocale(language);
        HWND picker = log.add("DatePicker", WS_TABSTOP, {0, 0, 104, 26}, 5);
        SetFocus(picker);
        desktop.type("4/4/24"); // an earlier date, left in its last part
        // Leaving the field and setting a new date must end the earlier typing. Otherwise the
        // first keys of a case would still go to the year.
        SetFocus(log.window);
        SYSTEMTIME time;
        time.wYear = 2026;
        time.wMonth = 6;
        time.wDay = 30;
        SendMessage(picker, DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&time));
        SetFocus(picker);
        // This comes before the click of the case itself. With "29.2." here and "2024" typed after
        // another click on the year, the result is 2024-2-29, though 2026 has no such day.
        if (inYear) {
            desktop.click(picker, {year, 13});
            desktop.type(inYear);
        }
        if (clicked) desktop.click(picker, {clicked, 13});
        for (const char key : std::string(typed))
            key == '>' ? desktop.press(VK_RIGHT) : desktop.type(std::string(1, key));
        SendMessage(picker, DTM_GETSYSTEMTIME, 0, LPARAM(&time));
        EXPECT_EQ(std::to_string(time.wYear) + "-" + std::to_string(time.wMonth) + "-" + std::to_string(time.wDay), day)
            << typed << " " << language;
        DestroyWindow(picker);
    }
    // The locale and the environment outlast this test, so both are put back for those that
    // follow.
    setUserLocale("");
    unsetenv("LOCPATH");
}
