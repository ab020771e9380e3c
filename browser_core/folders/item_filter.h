// Decides which items a folder shows. The texts are parsed in the constructor; afterwards it can be used on any thread.
#pragma once

#include "browser_core/folders/item.h"
#include "browser_core/folders/picture_texts.h"
#include "browser_core/folders/text_query.h"

class ItemFilter {
public:
    ItemFilter() = default; // accepts every item
    explicit ItemFilter(const KpxAdvFilter& filter);

    int32_t classMask = KpxAllClasses;
    std::string extensions; // for example "*.jpg;"; empty: all

    bool passes(const ItemData& item) const;
    bool passesName(const std::string& name) const;
    // If so, ItemData::imageType must be set.
    bool readsTypes() const { return (classMask & fileClasses) != fileClasses; }
    bool wantsFolders() const { return classMask & (KpxVirtualFolders | KpxFolders); }
    bool wantsFiles() const { return classMask & (KpxVirtualItems | fileClasses); }

private:
    static constexpr int32_t fileClasses = 0xF8;
    bool passesClass(const ItemData& item) const;
    bool passesDate(const ItemData& item, std::optional<PictureTexts>& texts) const;
    bool passesSize(const ItemData& item) const;
    bool passesTexts(const ItemData& item, std::optional<PictureTexts>& texts) const;

    std::string namePattern;
    TextQuery description, author, comment, keywords;
    TextQuery::Options options;
    int32_t dateKind = KpxDateWritten;
    std::optional<FILETIME> from, to;
    int32_t sizeCondition = 0;
    uint64_t sizeLimit = 0;
};
