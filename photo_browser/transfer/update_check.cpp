/*
 * Asks a server for a short INI text and compares the version in it with the program's own.
 * StartUpdateCheck only starts the download; its `use` callback passes the finished file to
 * ReadVersionFile and stores the result in the shared answer. The same two-letter language code
 * selects the section of that text and the language of the web page.
 */
#include "photo_browser/transfer/update_check.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "common/language/language_files.h"
#include "photo_browser/base/ini_readers.h"
#include "photo_browser/base/settings.h"
#include "photo_browser/transfer/update_dialogs.h"
#include "platform/base/text.h"

namespace {
constexpr const char* productCode = "kpx5";
constexpr const char* signature = "Kavex Pictorium 5"; // must be contained in the server's file
constexpr uint64_t largestAnnouncement = 1 << 20;

// "cz" prefers the section "kpx5" if it has a signature, and otherwise reads "kpx5_cz". Other
// languages use only their own section, such as "kpx5_us".
std::string sectionFor(const std::string& file, const std::string& language) {
    const bool hasGeneral = language == "cz" && !IniFileReadString(productCode, "signature", "", file).empty();
    return hasGeneral ? productCode : fmt::format("{}_{}", productCode, language);
}
} // namespace

std::string VersionText(const ProgramVersion& version) { return fmt::format("{}", fmt::join(version, ".")); }

UpdateAnswer ReadVersionFile(const std::string& file, const std::string& language) {
    const std::string section = sectionFor(file, language);
    // A web page sent in place of the file has no signature, so the answer stays NotChecked.
    if (!equalNoCase(IniFileReadString(section, "signature", "", file), signature)) return {};
    if (IniFileReadString(section, "majorversion", "", file).empty()) return {};
    UpdateAnswer answer;
    constexpr const char* keys[] = {"majorversion", "minorversion", "majorbuild", "minorbuild"};
    for (size_t i = 0; i < std::size(keys); ++i)
        answer.newest[i] = IniFileReadInt(section, keys[i], 0, file);
    // Arrays compare from the first number on: 5.0.3201.0 is newer than 5.0.3200.4, although its
    // last number is smaller.
    answer.kind = answer.newest > ownVersion ? UpdateAnswer::Newer : UpdateAnswer::UpToDate;
    return answer;
}

std::unique_ptr<CGetWebFileThread> StartUpdateCheck(const std::string& address, std::shared_ptr<UpdateAnswer> answer,
                                                    std::function<void()> ended) {
    const WebWay way = LoadUpdateWay();
    auto thread = std::make_unique<CGetWebFileThread>();
    // The language is read here, before the thread needs it. The callback shares ownership of the
    // answer, so the answer outlives a caller that goes away early.
    thread->Start(
        {.url = address + "version.txt",
         .accept = "text/*",
         .maximumSize = largestAnnouncement,
         .way = way.way,
         .proxy = way.proxy,
         .userAgent = "Mozilla/4.0 (compatible; MSIE 4.01; Windows NT)",
         .use = [answer = std::move(answer), language = GetUpdateLanguage()](const WebFile& file) -> Result<void> {
             *answer = ReadVersionFile(file.path, language);
             return {};
         },
         .ended = std::move(ended)});
    return thread;
}

std::string GetUpdateLanguage() {
    const std::string code = LanguageFiles(programFolder()).ReadLanguageCode().valueOr({});
    return code.empty() ? "us" : lowerText(code.substr(0, 2));
}

std::string UpdatePageAddress(const std::string& address, const std::string& language, bool hasFS, bool hasFL) {
    // With both clients this gives "FSFL". With none, the whole parameter is left out of the
    // address.
    const std::string clients = std::string(hasFS ? "FS" : "") + (hasFL ? "FL" : "");
    return fmt::format("{}update.asp?lang={}{}&majorver={}&minorver={}&majorbuild={}&minorbuild={}", address,
                       upperText(language), clients.empty() ? "" : "&xferclient=" + clients, ownVersion[0],
                       ownVersion[1], ownVersion[2], ownVersion[3]);
}
