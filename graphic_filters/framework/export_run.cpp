/*
 * Runs one export: it fetches the player from "wmfimport", opens the driver on a new output, has
 * the pages performed and commits the output, where each step runs only if those before it
 * returned 0.
 */
#include "graphic_filters/framework/export_run.h"

int exportPages(const FilterRequest& request, std::span<const GraphicPage> pages, DeviceDriver& driver,
                const Profile& profile) {
    const auto fail = [&](int code, const std::string& text) {
        if (request.session) request.session->message(Severity::Error, code, text);
        return code;
    };
    if (request.fileName.empty() && !request.written) return fail(driverFile, {});
    const auto player = loadModule("wmfimport");
    auto* play = player ? procAddress<decltype(ImportFile)>(*player, "ImportFile") : nullptr;
    if (!play) return fail(noSiblingFilter, {});
    auto output = OutputFile::create(request.fileName);
    if (!output) return fail(driverFile, output.error().text);
    int error = driver.open({request.fileName, *output, profile, request.session});
    const auto perform = [&](std::span<const GraphicPage> some) { return play(some, driver, request.session); };
    // After an error, neither close() nor commit() is reached, so an existing file keeps its
    // content.
    if (!error) error = driver.takePages(pages, perform);
    if (!error) error = driver.close();
    if (!error) error = output->commit();
    // The check at the start ensures that written isn't null if the file name is empty.
    if (!error && request.fileName.empty()) *request.written = output->memory();
    return error;
}
