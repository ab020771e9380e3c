#include "graphic_filters/host/texts.h"

#include <algorithm>
#include <iterator>

#include "FltGdi32Res_messages_ids.h"
#include "common/language/language_resources.h"
#include "graphic_filters/framework/filter_results.h"
#include "platform/windows/resources.h"

namespace {
namespace ids = FltGdi32Res_ids;

struct ResultText {
    int code;
    UINT id;
};
constexpr ResultText texts[] = {
    {cannotOpen, ids::CannotOpen},
    {interpreterFailed, ids::NotInterpreted},
    {missingData, ids::Damaged},
    {damagedCode, ids::Damaged},
    {noTiff, ids::OtherKind},
    {unsupportedTag, ids::UnknownPicture},
    {pictureTooLarge, ids::TooLarge},
    {tooLarge, ids::TooLarge},
    {noMemory, ids::NoMemory},
    {driverMemory, ids::NoMemory},
    {driverFile, ids::CannotWrite},
    {noPictures, ids::NoPictures},
    {onePageOnly, ids::OnePage},
    {noSetup, ids::BadSettings},
    {noSiblingFilter, ids::NotInstalled},
    {cancelledByUser, ids::Cancelled},
    {driverCancelled, ids::Cancelled},
    {refused, ids::Cancelled},
};

HMODULE ownTexts() {
    static const HMODULE module = [] {
        HMODULE loaded = nullptr;
        LoadLanguageResources("FltGdi32Res", &loaded);
        return loaded;
    }();
    return module;
}
} // namespace

std::string hostText(UINT id) { return LoadString(ownTexts(), id); }

std::string textOfResult(int code) {
    const auto* found = std::ranges::find(texts, code, &ResultText::code);
    return hostText(found == std::end(texts) ? ids::Failed : found->id);
}
