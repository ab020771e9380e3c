/*
 * Checks the results for a null table and for versions 0 and 7, and that version 0 leaves the slot
 * empty.
 */
#include "imaging_dialogs/base/dialog_table.h"

#include "platform/base/message.h"

namespace {
TEST(DialogTable, FillsOnlyWhatACallerAsksFor) {
    EXPECT_EQ(KxlDlgsGetInterface(nullptr), 0);
    KxlDlgsInterface none{.version = 0}, later{.cbSize = 0, .version = 7};
    EXPECT_EQ(KxlDlgsGetInterface(&none), 1);
    EXPECT_FALSE(none.SetCallBack);
    EXPECT_EQ(KxlDlgsGetInterface(&later), 1);
    EXPECT_EQ(later.SetCallBack, KxlDlgsSetCallBack);
}
} // namespace
