/*
 * Applies one set of texts and dates to a picture file without showing a window. ApplyTo reads the
 * present texts, builds the wanted ones in a copy and lets ChangeTexts write the difference. All
 * changes are collected in memory and reach the file only with the final Write, so an earlier
 * error leaves it untouched.
 */
#include "imaging_dialogs/details/text_assignment.h"

#include <algorithm>

#include "KXL5Res_properties_ids.h"
#include "imaging_dialogs/base/imaging_dialog.h"
#include "imaging_dialogs/details/picture_texts.h"
#include "platform/base/file.h"
#include "platform/base/text.h"
#include "platform/base/time.h"

namespace {
// Ignores case, so "Sea" removes "sea" and isn't added beside it.
bool contains(const std::vector<std::string>& keywords, const std::string& keyword) {
    return std::ranges::any_of(keywords, [&](const std::string& each) { return equalNoCase(each, keyword); });
}
} // namespace

Result<void> TextAssignment::ApplyTo(const std::string& path) const {
    Result<KblPictureExif> exif = KblPictureExif::Open(path);
    if (!exif) return exif.error();
    const PictureTexts before = TextsOf(exif->Get());
    PictureTexts now = before;
    const std::pair<const std::optional<std::string>&, std::string&> texts[] = {{title, now.title},
                                                                                {author, now.author},
                                                                                {description, now.description},
                                                                                {photographer, now.photographer},
                                                                                {editor, now.editor}};
    // A text that is set but empty clears the old one; only an unset text keeps it.
    for (const auto& [given, text] : texts)
        if (given) text = *given;
    // Removing comes before adding, so a keyword in both lists is present in the end. From
    // "sea;beach", removing "Sea" and adding "sun" gives "beach;sun".
    std::erase_if(now.keywords,
                  [&](const std::string& each) { return replacesKeywords || contains(keywordsToRemove, each); });
    for (const std::string& keyword : keywordsToAdd)
        if (!contains(now.keywords, keyword)) now.keywords.push_back(keyword);

    // Description and keywords share an entry, so changing either would replace a text that can't
    // be read. The other texts aren't written then either.
    const bool keepsDescription = now.description == before.description && now.keywords == before.keywords;
    if (!keepsDescription && HasForeignDescription(exif->Get()))
        return Error{-1, ownText(KXL5Res_ids::ForeignTextReason)};
    ChangeTexts(*exif, before, now);
    // The date of the file is read before Write, which would renew it.
    const auto file = fileInfo(path);
    const SYSTEMTIME ofFile = file ? FileTimeToSystemTime(FileTimeToLocalFileTime(file->written)) : SYSTEMTIME();
    if (taken) SetPictureDate(*exif, PictureDate::Taken, *taken, ofFile);
    if (digitised) SetPictureDate(*exif, PictureDate::Digitised, *digitised, ofFile);
    return exif->Write();
}
