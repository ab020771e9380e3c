/*
 * Checks that a class is created by the module that knows it, and that failures clear the result.
 */
#include "platform/objects/classes.h"

#include <gtest/gtest.h>

namespace {
TEST(Classes, AreMadeByTheModuleThatKnowsThem) {
    constexpr CLSID known = {0x4E, 0x6F, 0x74, {0x65}}, unknown = {0x4E, 0x6F, 0x75, {0x65}};
    addComponentModule("NoSuchModule");
    addComponentModule("TestModule");
    Holder<IClassFactory> made;
    ASSERT_EQ(CoCreateInstance(known, nullptr, IClassFactory::iid, made.outVoid()), S_OK);
    // The count before was 1: the search left no extra reference behind.
    EXPECT_EQ(made->AddRef(), 2u);
    made->Release();

    // Starts non-null, so that the clearing is visible.
    void* nothing = &made;
    EXPECT_LT(CoCreateInstance(known, nullptr, IStream::iid, &nothing), 0);
    EXPECT_EQ(nothing, nullptr);
    EXPECT_EQ(CoCreateInstance(unknown, nullptr, IUnknown::iid, &nothing), CLASS_E_CLASSNOTAVAILABLE);
}
} // namespace
