// Tests how the search sheet converts the user's input to criteria.
#include <gtest/gtest.h>

#include "KPX5Res_search_ids.h"
#include "imaging/core/keywords.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/base/test_program.h"
#include "photo_browser/search/search_sheet.h"
#include "platform/base/test_folder.h"
#include "platform/base/time.h"
#include "platform/classes/test_objects.h"
#include "platform/shell/special_folders.h"

namespace ids = KPX5Res_ids;

namespace {
// Has to equal the text that CSearchSheet gives to its pages, since the tests write and read the
// pages' settings directly.
constexpr const char* section = "Dialogs\\Search";
constexpr uint64_t hour = 36'000'000'000;

// Opens real sheets and feeds them input. The settings are deleted before and after each test, as
// each OK stores the state of the controls, which would otherwise show up in the next test.
struct SearchSheet : testing::Test {
    SearchSheet() { forgetSettings(); }
    ~SearchSheet() override { forgetSettings(); }
    static void forgetSettings() {
        SettingsDeleteKeyTree(section);
        // The names that were searched for are kept apart from the section of the dialog.
        SettingsDeleteKeyTree("History");
    }

    // Opens the sheet, applies `change` and presses the button. If openMenu is given, it runs first and opens a menu,
    // whose first item is then chosen.
    int answer(const std::function<void(CSearchSheet&)>& change, int button = IDOK, SearchPlaces* places = nullptr,
               const std::function<void(CSearchSheet&)>& openMenu = {}) {
        CSearchSheet sheet(ground, question, places, context, SHParseDisplayName(disk.path));
        // DoModal() returns only when the sheet is closed, so all input is queued before it. The
        // order matters: the menu has to be open when the keys arrive, and `change` comes after
        // the choice from the menu.
        if (openMenu) {
            desktop.later([&] { openMenu(sheet); });
            desktop.later([this] {
                desktop.press(VK_HOME);
                desktop.press(VK_RETURN);
            });
        }
        desktop.later([&] {
            change(sheet);
            SendMessage(sheet, WM_COMMAND, WPARAM(button));
        });
        return sheet.DoModal();
    }
    // Looks through the pages one by one, because GetDlgItem finds only direct children and each
    // page is a window of its own.
    static HWND control(const CSearchSheet& sheet, int id) {
        for (int i = 0; i < sheet.GetPageCount(); ++i)
            if (const HWND found = GetDlgItem(*sheet.GetPage(i), id)) return found;
        return nullptr;
    }
    static void click(const CSearchSheet& sheet, int id) { SendMessage(control(sheet, id), BM_CLICK); }

    MemoryHost& desktop = memoryHost();
    TestProgram program;
    CWinApp application;
    CAppContext context;
    Ground ground;
    TestFolder disk;
    // Stays between calls of answer(), so a second sheet in the same test opens with the
    // conditions that the first one left.
    SearchQuestion question;
};

// Each case chooses one size button and checks the condition and the bytes. An own size uses the
// default of 500 kB, which is 500 * 1024 = 512,000 bytes. In the last case the page is switched
// off, which must leave no condition although the box is ticked.
TEST_F(SearchSheet, LimitsSizesByTheChosenRange) {
    struct Case {
        // `list` is the index in SearchSizeKind: 0 for at least, 1 for at most. It matters only
        // with SearchOwnSize.
        int range, list;
        bool pageIsOn;
        // 0 for no condition, 1 for at least, 2 for at most.
        int condition;
        uint64_t limit;
    };
    for (const Case& each :
         {Case{ids::SearchSmall, 0, true, 2, 102'400}, Case{ids::SearchMedium, 0, true, 2, 1'048'576},
          Case{ids::SearchLarge, 0, true, 1, 1'048'576}, Case{ids::SearchOwnSize, 0, true, 1, 512'000},
          Case{ids::SearchOwnSize, 1, true, 2, 512'000}, Case{ids::SearchLarge, 0, false, 0, 0}}) {
        // Without this, the page would open with the button and the kind of size of the case
        // before.
        forgetSettings();
        question = {};
        answer([&](CSearchSheet& sheet) {
            sheet.SwitchPage(1, true);
            click(sheet, ids::SearchBySize);
            click(sheet, each.range);
            // CB_SETCURSEL sends no notification to the page, which reads the selection only on
            // OK.
            SendMessage(control(sheet, ids::SearchSizeKind), CB_SETCURSEL, WPARAM(each.list));
            sheet.SwitchPage(1, each.pageIsOn);
        });
        EXPECT_EQ(question.conditions.sizeCondition, each.condition) << each.range << " " << each.list;
        EXPECT_EQ(question.conditions.sizeLimit, each.limit) << each.range << " " << each.list;
    }
}

TEST_F(SearchSheet, ReachesBackFromNowOrTakesWholeDays) {
    const KpxAdvFilter& asked = question.conditions;
    // The number of months and the kind of date come from the settings here, so the test also
    // shows that stored values reach the criteria without being touched.
    SettingsWriteInt(section, "Months", 2);
    SettingsWriteInt(section, "DateType", 4);
    answer([&](CSearchSheet& sheet) {
        sheet.SwitchPage(1, true);
        click(sheet, ids::SearchByDate);
        click(sheet, ids::SearchLastMonths);
    });
    EXPECT_TRUE(asked.hasFrom && asked.hasTo);
    EXPECT_EQ(asked.dateKind, KpxDatePictureTaken);
    // A month counts as 730.5 hours, so two make 1461.
    EXPECT_EQ(asked.to.ticks - asked.from.ticks, 1461 * hour);
    const FILETIME now = *SystemTimeToFileTime(GetLocalTime());
    // The end has to be in local time. A UTC time would fail wherever the zone differs by an hour
    // or more; if it lay ahead, the unsigned difference would wrap to a huge number.
    EXPECT_LT(now.ticks - asked.to.ticks, hour);

    answer([&](CSearchSheet& sheet) { // the other controls keep their state
        click(sheet, ids::SearchBetween);
        click(sheet, ids::SearchHasTo);
        // The hour is set to show that it gets dropped: the end is the last millisecond of the
        // day, whatever time the picker holds.
        const SYSTEMTIME day{.wYear = 2024, .wMonth = 2, .wDay = 29, .wHour = 7};
        SendMessage(control(sheet, ids::SearchTo), DTM_SETSYSTEMTIME, GDT_VALID, LPARAM(&day));
        // Its box isn't ticked, and the months belong to a button that is no longer chosen.
        EXPECT_FALSE(IsWindowEnabled(control(sheet, ids::SearchFrom)));
        EXPECT_FALSE(IsWindowEnabled(control(sheet, ids::SearchMonths)));
    });
    EXPECT_FALSE(asked.hasFrom);
    const SYSTEMTIME end = FileTimeToSystemTime(asked.to);
    EXPECT_EQ(std::tie(end.wDay, end.wHour, end.wMinute, end.wSecond, end.wMilliseconds),
              std::make_tuple(29, 23, 59, 59, 999));
}

// Clicks each box or button and types right after it. The click enables the field, the first digit
// moves the focus there, and the others follow. This needs separate steps, so the test opens the
// sheet without answer().
TEST_F(SearchSheet, DatesAreTypedOnTheirBoxes) {
    CSearchSheet sheet(ground, question, nullptr, context, {}, 1);
    desktop.later([&] {
        sheet.SwitchPage(1, true);
        click(sheet, ids::SearchByDate);
        click(sheet, ids::SearchBetween);
        click(sheet, ids::SearchBySize);
    });
    // Day and month are the same in each date, so the test doesn't depend on the order in which
    // the picker shows them.
    const std::pair<int, const char*> typed[] = {
        {ids::SearchHasFrom, "11/11/2011"}, {ids::SearchHasTo, "12/12/2012"}, {ids::SearchOwnSize, "2048"}};
    for (const auto& [box, text] : typed) {
        // The tasks run in DoModal(), after this loop has ended, so `box` and `text` are captured
        // by copy.
        desktop.later([&, box] { desktop.click(control(sheet, box), {8, 8}); });
        desktop.later([&, text] { desktop.type(text); });
    }
    desktop.later([&] { SendMessage(sheet, WM_COMMAND, IDOK); });
    EXPECT_EQ(sheet.DoModal(), IDOK);
    const SYSTEMTIME from = FileTimeToSystemTime(question.conditions.from),
                     to = FileTimeToSystemTime(question.conditions.to);
    EXPECT_EQ(std::tie(from.wYear, from.wMonth, from.wDay), std::make_tuple(2011, 11, 11));
    EXPECT_EQ(std::tie(to.wYear, to.wMonth, to.wDay), std::make_tuple(2012, 12, 12));
    // The typed number takes the place of the default 500 and is in kB.
    EXPECT_EQ(question.conditions.sizeLimit, 2048 * 1024u);
}

// For each filter: creates it, makes a different search that fills the settings with other
// choices, then opens the filter again and confirms it unchanged. The conditions have to be the
// same as before, so they must come from the question and not from the settings.
TEST_F(SearchSheet, FiltersKeepTheirConditionsWhateverIsSearched) {
    using Choice = std::function<void(const CSearchSheet&)>;
    const std::pair<const char*, Choice> filters[] = {
        {"until a day",
         [](const CSearchSheet& sheet) {
             click(sheet, ids::SearchByDate);
             click(sheet, ids::SearchBetween);
             click(sheet, ids::SearchHasTo);
         }},
        {"the last months",
         [](const CSearchSheet& sheet) {
             click(sheet, ids::SearchByDate);
             SendMessage(control(sheet, ids::SearchDateKind), CB_SETCURSEL, KpxDatePictureTaken);
             click(sheet, ids::SearchLastMonths);
         }},
        {"small ones",
         [](const CSearchSheet& sheet) {
             click(sheet, ids::SearchBySize);
             click(sheet, ids::SearchSmall);
         }},
        {"up to a size",
         [](const CSearchSheet& sheet) {
             click(sheet, ids::SearchBySize);
             click(sheet, ids::SearchOwnSize);
             SendMessage(control(sheet, ids::SearchSizeKind), CB_SETCURSEL, 1);
         }},
    };
    const KpxAdvFilter& asked = question.conditions;
    const auto all = [&] {
        // The last months end at the current time, which moves on between two calls, so only the
        // distance between the ends is compared. With an end alone, the end itself is compared, as
        // it is fixed to a day.
        const uint64_t reach = asked.hasFrom ? asked.to.ticks - asked.from.ticks : asked.hasTo ? asked.to.ticks : 0;
        return std::tuple(asked.dateKind, asked.hasFrom, asked.hasTo, reach, asked.sizeCondition, asked.sizeLimit);
    };
    for (const auto& [what, choose] : filters) {
        forgetSettings();
        question = {};
        answer([&](CSearchSheet& sheet) {
            sheet.SwitchPage(1, true);
            choose(sheet);
        });
        EXPECT_TRUE(question.AsksAnything());
        const auto before = all();
        // Sets the filter aside and leaves an empty question, so that the search in between starts
        // without its conditions.
        SearchQuestion filter = std::exchange(question, {});
        forgetSettings();
        // Chooses the last days and large files, which none of the filters asks for. OK stores
        // both in the settings.
        answer([](CSearchSheet& sheet) {
            sheet.SwitchPage(1, true);
            click(sheet, ids::SearchByDate);
            click(sheet, ids::SearchLastDays);
            click(sheet, ids::SearchBySize);
            click(sheet, ids::SearchLarge);
        });
        question = std::move(filter);
        // Nothing is changed, so the result shows how well the page reads back its own conditions.
        answer([](CSearchSheet&) {});
        EXPECT_EQ(all(), before) << what;
    }
}

// Follows one search through cancelling, confirming, the next search, a filter and the reset, to
// show which parts each step keeps.
TEST_F(SearchSheet, TakesPlacesAndTextsAndResetsTheRest) {
    int words = KblCreateKeywordSet();
    KblAddKeyword(words, "sea");
    KblAddKeyword(words, "Boat");
    // The menu of keywords is filled from this set, which has to be in place before a sheet is
    // created, since the constructor passes it to the text page.
    GetApplicationState().keywords = words;
    SearchPlaces places;
    const auto openKeywords = [](CSearchSheet& sheet) {
        sheet.SwitchPage(2, true);
        sheet.SetActivePage(2);
        SetWindowText(control(sheet, ids::SearchKeywords), "sun");
        // Posted and not sent, so that this task can end before the menu waits for its choice.
        PostMessage(control(sheet, ids::ChooseKeyword), BM_CLICK); // sorted, so Boat is the first
    };
    const auto fill = [](CSearchSheet& sheet) {
        SetWindowText(control(sheet, ids::SearchName), "*.jpg");
        click(sheet, ids::SearchSubFolders);
        click(sheet, ids::SearchMatchCase);
    };
    EXPECT_EQ(answer(fill, IDCANCEL, &places, openKeywords), IDCANCEL);
    // `fill` has unticked the box, so a 0 here would mean that Cancel had stored it.
    EXPECT_EQ(SettingsReadInt(section, "SubFolders", 1), 1);
    EXPECT_EQ(answer([](CSearchSheet&) {}), IDOK);
    EXPECT_FALSE(question.AsksAnything());

    EXPECT_EQ(answer(fill, IDOK, &places, openKeywords), IDOK);
    EXPECT_EQ(question.name, "*.jpg");
    // The keyword from the menu is added to the typed text and doesn't replace it.
    EXPECT_EQ(question.keywords, "sun Boat");
    EXPECT_TRUE(question.conditions.caseSensitive);
    ASSERT_EQ(places.folders.size(), 1U);
    // Nobody chose a folder, so this is the start folder that answer() passes to the sheet.
    EXPECT_EQ(SHGetPathFromIDList(places.folders[0]), disk.path);
    EXPECT_FALSE(places.subFolders);

    SearchQuestion search = std::exchange(question, {});
    answer([](CSearchSheet&) {}, IDOK, &places);
    EXPECT_FALSE(question.AsksAnything()) << "the next search doesn't begin with this one";
    answer([](CSearchSheet&) {});
    EXPECT_FALSE(question.AsksAnything()) << "nor does a filter";
    question = std::move(search);
    // The stored value now contradicts the question, so a true below can only come from the
    // question.
    SettingsWriteInt(section, "MatchCase", 0);
    answer([](CSearchSheet&) {});
    EXPECT_TRUE(question.conditions.caseSensitive);
    EXPECT_EQ(question.name + " " + question.keywords, "*.jpg sun Boat") << "but with its own";

    const auto reset = [](CSearchSheet& sheet) { SendMessage(sheet, WM_COMMAND, ids::ResetSearch); };
    answer(reset, IDOK, &places);
    // In a search the reset keeps the name, but clears the keywords, the case and the choice of
    // subfolders.
    EXPECT_EQ(question.name, "*.jpg");
    EXPECT_EQ(question.keywords, "");
    EXPECT_FALSE(question.conditions.caseSensitive);
    EXPECT_TRUE(places.subFolders);
    answer(reset);
    EXPECT_EQ(question.name, "") << "a filter would go on hiding files";
    // Taken out of the application state first, so that it doesn't refer to a deleted set.
    GetApplicationState().keywords = 0;
    KblDeleteKeywordSet(words);
}
} // namespace
