/*
 * Checks the TWAIN client against an imitated source instead of a scanner. A plain function takes
 * the place of the manager's entry point and forwards each request to the Source object that the
 * fixture has made current; that object answers from its fields and notes page counts, page ends
 * and resets in heard. A test window counts and frees the pages posted to it. Two of the tests go
 * through tables of answers and compare what arrived and what was asked.
 */
#include "photo_browser/acquisition/twain.h"

#include <gtest/gtest.h>

#include "interface/own_messages.h"
#include "photo_browser/base/scanning.h"
#include "photo_browser/base/test_program.h"
#include "platform/base/memory_block.h"
#include "platform/classes/test_objects.h"

namespace {
// A TWAIN source with configurable answers, which records the requests.
struct Source {
    std::vector<std::string> names{"Flatbed", "Feeder"};
    // Answers to the first attempts to set the number of pages; afterwards TWRC_SUCCESS.
    std::vector<uint16_t> countAnswers;
    uint16_t container = TWON_ONEVALUE;
    uint32_t count = 3;              // number of pages that it proposes
    std::vector<uint16_t> transfers; // result of each transfer
    bool knowsPages = true;
    std::string heard;

    // An entry point is a plain function without any context, so the current source has to be
    // found through this pointer. It must be set before a CTwain makes its first request.
    static Source* now;
    static uint16_t entry(TW_IDENTITY*, TW_IDENTITY*, uint32_t, uint16_t type, uint16_t message, void* data) {
        return now->answer(type, message, data);
    }
    uint16_t answer(uint16_t type, uint16_t message, void* data);
    uint16_t identity(uint16_t message, TW_IDENTITY& source) const;
    uint16_t capability(uint16_t message, TW_CAPABILITY& capability);
};
Source* Source::now = nullptr;

// Messages other than the two for listing succeed and change nothing. An Id is one higher than its
// index, so it's also the next index: "Flatbed" gets 1, "Feeder" gets 2, and index 2 then ends the
// list.
uint16_t Source::identity(uint16_t message, TW_IDENTITY& source) const {
    if (message != MSG_GETFIRST && message != MSG_GETNEXT) return TWRC_SUCCESS;
    const uint32_t index = message == MSG_GETFIRST ? 0 : source.Id;
    if (index >= names.size()) return TWRC_ENDOFLIST;
    source.Id = index + 1;
    source.ProductName = names[index];
    return TWRC_SUCCESS;
}

uint16_t Source::capability(uint16_t message, TW_CAPABILITY& capability) {
    if (message == MSG_GET) {
        capability.ConType = container;
        // CTwain frees this block after reading it.
        capability.hContainer = GlobalAlloc(GHND, sizeof(TW_ONEVALUE));
        *BlockLock<TW_ONEVALUE>(capability.hContainer).get() = {TWTY_UINT16, count};
        return TWRC_SUCCESS;
    }
    const BlockLock<TW_ONEVALUE> value(capability.hContainer);
    // "s" marks a signed number and "u" another type, so "65535s" is the first request for any
    // number of pages, and "3u" confirms the source's own number.
    heard += "count " + std::to_string(value->Item) + (value->ItemType == TWTY_INT16 ? "s " : "u ");
    if (countAnswers.empty()) return TWRC_SUCCESS;
    const uint16_t next = countAnswers.front();
    countAnswers.erase(countAnswers.begin());
    return next;
}

uint16_t Source::answer(uint16_t type, uint16_t message, void* data) {
    switch (type) {
    case DAT_IDENTITY: return identity(message, *static_cast<TW_IDENTITY*>(data));
    case DAT_CAPABILITY: return capability(message, *static_cast<TW_CAPABILITY*>(data));
    case DAT_EVENT: {
        auto& event = *static_cast<TW_EVENT*>(data);
        // The tests put the TWAIN event into wParam of a WM_APP message.
        event.TWMessage = uint16_t(event.pEvent->wParam);
        return event.pEvent->message == WM_APP ? TWRC_DSEVENT : TWRC_NOTDSEVENT;
    }
    case DAT_IMAGEINFO: return knowsPages ? TWRC_SUCCESS : TWRC_FAILURE;
    case DAT_IMAGENATIVEXFER: {
        // Each transfer uses up one entry, so transfers mustn't be empty here. What is left is the
        // count reported for DAT_PENDINGXFERS: 2, 1 and 0 for three pages.
        const uint16_t end = transfers.front();
        transfers.erase(transfers.begin());
        if (end == TWRC_XFERDONE) *static_cast<HGLOBAL*>(data) = GlobalAlloc(GHND, 4);
        return end;
    }
    case DAT_PENDINGXFERS:
        heard += message == MSG_RESET ? "reset " : "end ";
        static_cast<TW_PENDINGXFERS*>(data)->Count = uint16_t(transfers.size());
        return TWRC_SUCCESS;
    default: return TWRC_SUCCESS;
    }
}

struct Frame : Ground {
    int pages = 0;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == MSG_IMAGE_SCANNED && lParam) {
            ++pages;
            GlobalFree(HGLOBAL(lParam));
        }
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

struct Twain : testing::Test {
    // Later assignments to source change its content but not its address, so this pointer stays
    // valid.
    Twain() { Source::now = &source; }
    void tell(CTwain& twain, uint16_t event) {
        twain.ProcessMessage({.hwnd = frame, .message = WM_APP, .wParam = event});
        // Pages are posted, not sent, so they reach the frame only when the messages are pumped.
        desktop.pump();
    }
    MemoryHost& desktop = memoryHost();
    const TestProgram program;
    Source source;
    Frame frame;
};
} // namespace

TEST_F(Twain, AgreesOnHowManyPages) {
    const struct {
        const char* name;
        std::vector<uint16_t> answers;
        uint16_t container;
        bool works;
        int count;
        std::string heard;
    } cases[] = {
        {"as asked", {}, TWON_ONEVALUE, true, -1, "count 65535s "},
        {"its own number", {TWRC_CHECKSTATUS}, TWON_ONEVALUE, true, 3, "count 65535s count 3u "},
        {"its own number, said in a way that can't be read", {TWRC_CHECKSTATUS}, 4, false, -1, "count 65535s "},
        {"its own number, and not even that",
         {TWRC_CHECKSTATUS, TWRC_FAILURE},
         TWON_ONEVALUE,
         false,
         -1,
         "count 65535s count 3u "},
        {"one by one", {TWRC_FAILURE}, TWON_ONEVALUE, true, 1, "count 65535s "},
        {"no", {TWRC_CANCEL}, TWON_ONEVALUE, false, -1, "count 65535s "},
    };
    for (const auto& each : cases) {
        source = {.countAnswers = each.answers, .container = each.container};
        // Created anew for each case, so a failed one shows the initial count of -1, and the
        // destructor clears TwainAcquireActive before the next case.
        CTwain twain(&Source::entry);
        ASSERT_TRUE(twain.OpenSourceManager(frame));
        EXPECT_EQ(twain.Acquire(-1), each.works) << each.name;
        EXPECT_EQ(twain.GetTransferCount(), each.count) << each.name;
        EXPECT_EQ(source.heard, each.heard) << each.name;
        EXPECT_EQ(TwainAcquireActive, each.works);
    }
    EXPECT_FALSE(TwainAcquireActive) << "they have gone";
}

TEST_F(Twain, BringsAllPagesThatAreThere) {
    const struct {
        const char* name;
        std::vector<uint16_t> transfers;
        bool knowsPages;
        int pages;
        std::string heard;
    } cases[] = {
        {"several", {TWRC_XFERDONE, TWRC_XFERDONE, TWRC_XFERDONE}, true, 3, "end end end "},
        {"one of them cancelled", {TWRC_XFERDONE, TWRC_CANCEL, TWRC_XFERDONE}, true, 2, "end end end "},
        {"a failure ends it", {TWRC_XFERDONE, TWRC_FAILURE, TWRC_XFERDONE}, true, 1, "end reset "},
        {"a source that isn't ready", {TWRC_XFERDONE}, false, 0, "reset "},
    };
    // One client serves all cases: closing the source at the end of each leaves the manager open,
    // so Acquire() can open the source again.
    CTwain twain(&Source::entry);
    ASSERT_TRUE(twain.OpenSourceManager(frame));
    for (const auto& each : cases) {
        source = {.transfers = each.transfers, .knowsPages = each.knowsPages};
        ASSERT_TRUE(twain.Acquire(-1)) << each.name;
        // Drops the count that Acquire() has requested, so that only the requests during the
        // transfers are compared.
        source.heard.clear();
        frame.pages = 0;
        tell(twain, MSG_XFERREADY);
        EXPECT_EQ(frame.pages, each.pages) << each.name;
        EXPECT_EQ(source.heard, each.heard) << each.name;
        EXPECT_TRUE(twain.IsSourceEnabled()) << "the user may want more";
        tell(twain, MSG_CLOSEDSREQ);
        EXPECT_FALSE(twain.IsSourceEnabled() || TwainAcquireActive);
    }
}

TEST_F(Twain, FindsSourcesByTheirNames) {
    CTwain twain(&Source::entry);
    EXPECT_FALSE(twain.Acquire(1)) << "nothing is open";
    // A refused window leaves entry unset, so the next call can still open the manager.
    EXPECT_FALSE(twain.OpenSourceManager(nullptr));
    ASSERT_TRUE(twain.OpenSourceManager(frame));
    EXPECT_TRUE(twain.SelectSourceByName("Feeder"));
    EXPECT_FALSE(twain.SelectSourceByName("feeder"));

    // Joins the name, the Info and both numbers, so that one comparison covers them.
    const auto said = [](const std::string& title) {
        const TW_IDENTITY program = DescribeProgram(title);
        return program.ProductName + "|" + program.Version.Info + "|" + std::to_string(program.Version.MajorNum) + "." +
               std::to_string(program.Version.MinorNum);
    };
    EXPECT_EQ(said("Pictures 3.12"), "Pictures|3.12|3.12");
    EXPECT_EQ(said("Pictures"), "Pictures||0.0");
    EXPECT_EQ(said("Pictures 5"), "Pictures|5|5.0");
}
