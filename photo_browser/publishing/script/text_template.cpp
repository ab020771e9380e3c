/*
 * Holds the text of a page and an ordered list of pairs, each a text to search and its
 * replacement. Scripts load or set the text, collect pairs and call Replace(), which returns the
 * finished page and leaves both text and pairs as they are, so one template can serve for many
 * pages. Files are reached through the ScriptWorld, which decides about access and asks the user.
 * The methods that change pairs keep replaceBytes in step with the list.
 */
#include "photo_browser/publishing/script/text_template.h"

#include <algorithm>
#include <cstring>

#include "KPX5Res_galleries_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/publishing/script/script_binding.h"
#include "photo_browser/publishing/script/script_world.h"

namespace {
std::string replaced(const std::string& text, const std::string& search, const std::string& replacement) {
    // An empty text is found at the start again and again, so the rest would never get shorter.
    if (search.empty()) return text;
    std::string result;
    std::string_view rest = text;
    // memmem() takes linear time, whatever is searched.
    while (const void* found = memmem(rest.data(), rest.size(), search.data(), search.size())) {
        const auto before = size_t(static_cast<const char*>(found) - rest.data());
        result.append(rest.substr(0, before)) += replacement;
        // Goes on behind the place that was found, so a replacement isn't searched again for the
        // same text. With "$X$" replaced by "1", "a$X$b" gives "a1" and leaves "b".
        rest.remove_prefix(before + search.size());
        if (result.size() > longestScriptText) throw ScriptStop{"the text grows too long"};
    }
    return result.append(rest);
}
} // namespace

bool CScriptTemplate::Load(const std::string& file, int flags) {
    const auto chosen =
        world.chosenFile(file, flags, FileUse::read, GetAppText(KPX5Res_ids::PageTemplateFilter), "ktf");
    auto loaded = loadScriptText(chosen);
    // If loading fails, the template keeps its former text.
    if (loaded) text = std::move(*loaded);
    return bool(loaded);
}

bool CScriptTemplate::Save(const std::string& file, int flags) {
    const auto chosen =
        world.chosenFile(file, flags, FileUse::write, GetAppText(KPX5Res_ids::PageTemplateFilter), "ktf");
    // An empty path means that access was refused or the user has cancelled. Nothing is written
    // then, and isWritten() isn't told of an error.
    return !chosen.empty() && world.isWritten(chosen, saveScriptText(chosen, text));
}

int CScriptTemplate::AddHeadReplace(const std::string& search, const std::string& replacement) {
    // The new pair is applied before all others, and the indexes of those grow by one.
    replaceBytes += replaces.insert(replaces.begin(), {search, replacement})->bytes();
    return 0;
}

int CScriptTemplate::AddTailReplace(const std::string& search, const std::string& replacement) {
    replaceBytes += replaces.emplace_back(Pair{search, replacement}).bytes();
    return int(replaces.size()) - 1;
}

int CScriptTemplate::SetReplace(const std::string& search, const std::string& replacement) {
    const auto known = std::ranges::find(replaces, search, &Pair::search);
    if (known == replaces.end()) return AddTailReplace(search, replacement);
    // The old size has to be subtracted before the replacement changes, because it can't be found
    // out afterwards.
    replaceBytes -= known->bytes();
    known->replacement = replacement;
    replaceBytes += known->bytes();
    return int(known - replaces.begin());
}

// Removes every pair with this text, whereas SetReplace() changes just the first. The size is
// subtracted in the condition, which runs once for each pair while the pair still exists.
void CScriptTemplate::RemoveReplace(const std::string& search) {
    std::erase_if(replaces, [&](const Pair& pair) {
        if (pair.search != search) return false;
        replaceBytes -= pair.bytes();
        return true;
    });
}

void CScriptTemplate::RemoveAllReplaces() {
    replaces.clear();
    replaceBytes = 0;
}

// Each pair works on the result of the one before it, so their order matters: "A" with the pairs A
// to B and B to C gives "C", in the reverse order "B".
std::string CScriptTemplate::Replace() const {
    std::string result = text;
    for (const Pair& pair : replaces) {
        world.checkLimits();
        result = replaced(result, pair.search, pair.replacement);
    }
    return result;
}

// The class keeps a reference to the world for creating objects, so the world has to outlive it.
ScriptClass templateClass(ScriptWorld& world) {
    return {"CTemplate",
            [&world] { return std::make_unique<CScriptTemplate>(world); },
            {method<&CScriptTemplate::Load>("Load"), method<&CScriptTemplate::Save>("Save"),
             method<&CScriptTemplate::SetText>("SetText"), method<&CScriptTemplate::GetText>("GetText"),
             method<&CScriptTemplate::RemoveAllReplaces>("RemoveAllReplaces"),
             method<&CScriptTemplate::AddHeadReplace>("AddHeadReplace"),
             method<&CScriptTemplate::AddTailReplace>("AddTailReplace"),
             method<&CScriptTemplate::SetReplace>("SetReplace"),
             method<&CScriptTemplate::RemoveReplace>("RemoveReplace"), method<&CScriptTemplate::Replace>("Replace")}};
}
