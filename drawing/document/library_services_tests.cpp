/*
 * Checks the library services object through its interface alone. The fixture fetches it after the
 * base class has set up and releases it before the base class tears down, so the tests run inside
 * that span. One test follows listeners while a thread is attached, notified and detached; the
 * other opens files as documents and asks for the extension list.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "common/drawing/library.h"
#include "drawing/document/notifications.h"
#include "drawing/document/test_document.h"
#include "platform/base/test_folder.h"

namespace {
using Services = IVnxLibraryServices;

class LibraryServices : public DocumentTest {
protected:
    void SetUp() override {
        DocumentTest::SetUp();
        services = stockObject<Services>(CLSID_VnxLibraryServices);
    }
    void TearDown() override {
        services.reset();
        DocumentTest::TearDown();
    }
    Holder<Services> services;
};

struct Hearer {
    static void hear(void* self, IUnknown*, uint32_t code, void*) {
        auto& it = *static_cast<Hearer*>(self);
        it.codes.push_back(code);
        // Leaving from inside the callback makes the service change its listeners while it is
        // still notifying them. AddListener must have filled in the handle by then.
        if (it.leavesAfter == code) it.services->RemoveListener(it.handle);
    }
    Services* services;
    uint32_t leavesAfter = 0;
    std::vector<uint32_t> codes;
    Services::ListenerHandle handle = nullptr;
};

TEST_F(LibraryServices, TellListenersOfTheirOwnThread) {
    std::thread([&] { // a thread that nothing else has attached
        // The code 0 isn't sent here, so the second and third listeners never remove themselves.
        Hearer first{services.get(), CoreNotify::originChange}, second{services.get()}, third{services.get()};
        EXPECT_EQ(services->AddListener(Hearer::hear, &first, &first.handle), E_UNEXPECTED);
        EXPECT_EQ(services->Notify(nullptr, 443, nullptr), S_FALSE);
        services->ThreadAttach();
        // Attachments are counted: after two of them, the first detach leaves the listeners in
        // place, and only the third detach fails.
        services->ThreadAttach();
        EXPECT_EQ(services->AddListener(nullptr, &first, nullptr), E_INVALIDARG);
        services->AddListener(Hearer::hear, &first, &first.handle);
        services->AddListenerEx(Hearer::hear, &second, Services::hearsFeedback, &second.handle);
        services->AddListener(Hearer::hear, &third, &third.handle);
        // The first listener removes itself during a notification.
        for (const uint32_t code : {399u, 12u, 443u, 441u, 599u, 600u})
            EXPECT_EQ(services->Notify(nullptr, code, nullptr), S_OK);
        EXPECT_EQ(first.codes, (std::vector<uint32_t>{443, 441}));
        // This listener asked for hearsFeedback and so gets 12 as well. The codes 399 and 600
        // reach none of the three.
        EXPECT_EQ(second.codes, (std::vector<uint32_t>{12, 443, 441, 599}));
        EXPECT_EQ(third.codes, (std::vector<uint32_t>{443, 441, 599}));
        EXPECT_EQ(services->RemoveListener(first.handle), E_INVALIDARG);
        services->ThreadDetach();
        EXPECT_EQ(services->Notify(nullptr, 443, nullptr), S_OK);
        services->ThreadDetach();
        EXPECT_EQ(services->ThreadDetach(), E_UNEXPECTED);
        // 443, 441 and 599 from the loop, then 443 again after the first detach.
        EXPECT_EQ(third.codes.size(), 4u);
    })
        .join();
}

TEST_F(LibraryServices, OpenAnEmptyFileAsANewDrawing) {
    const TestFolder folder;
    const std::string empty = folder.path + "/new.kmf", other = folder.path + "/old.kmf";
    std::ofstream(empty).close();
    std::ofstream(other) << "something";
    Holder<IUnknown> document;
    ASSERT_EQ(services->OpenDocument(empty.c_str(), document.out()), S_OK);
    EXPECT_EQ(Holder<IVnxDocument>::query(document.get())->GetPageCount(), 1);
    // The holder still has the first drawing here, so the failing call has to leave it empty.
    EXPECT_LT(services->OpenDocument(other.c_str(), document.out()), 0);
    EXPECT_FALSE(document);
    char extensions[256] = "x";
    uint32_t size = sizeof extensions;
    EXPECT_EQ(services->GetExtensionList(0, -1, 4, extensions, &size), S_OK);
    for (const char* own : {".kmf;", ".kcl;", ".kmp;"}) // the list also contains extensions of other programs
        EXPECT_NE(std::string(extensions).find(own), std::string::npos) << extensions;
}
} // namespace
