/*
 * Translates result codes of filters into texts for the user through a table that is searched from
 * the start. Several codes can share one text, such as the two for lack of memory, so a text can't
 * be turned back into its code.
 */
#include "graphic_filters/host/texts.h"

#include <algorithm>
#include <iterator>

#include "FltGdi32Res_messages_ids.h"
#include "graphic_filters/framework/filter_results.h"
#include "graphic_filters/settings/texts.h"

namespace {
namespace ids = FltGdi32Res_ids;

struct ResultText {
    int code;
    UINT id;
};
constexpr ResultText texts[] = {
    {cannotOpen, ids::CannotOpen},     {interpreterFailed, ids::NotInterpreted},
    {missingData, ids::Damaged},       {damagedCode, ids::Damaged},
    {noTiff, ids::OtherKind},          {unsupportedTag, ids::UnknownPicture},
    {pictureTooLarge, ids::TooLarge},  {tooLarge, ids::OutOfRoom},
    {outOfTime, ids::OutOfTime},       {noMemory, ids::NoMemory},
    {driverMemory, ids::NoMemory},     {driverFile, ids::CannotWrite},
    {noPictures, ids::NoPictures},     {onePageOnly, ids::OnePage},
    {noSetup, ids::BadSettings},       {noSiblingFilter, ids::NotInstalled},
    {cancelledByUser, ids::Cancelled}, {driverCancelled, ids::Cancelled},
    {refused, ids::Cancelled},
};
} // namespace

std::string textOfResult(int code) {
    // A code without an entry, even filterDone, gets the general text for failure, so a new result
    // needs a line in the table to be explained.
    const auto* found = std::ranges::find(texts, code, &ResultText::code);
    return filterText(found == std::end(texts) ? ids::Failed : found->id);
}
