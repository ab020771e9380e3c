/*
 * Loads the module if the language files include it; otherwise the handle stays null and the
 * destructor frees nothing.
 */
#include "imaging/core/resource_library.h"

#include "common/language/language_files.h"
#include "platform/base/places.h"
#include "platform/windows/resources.h"

ResourceLibrary::ResourceLibrary() {
    if (const Result<std::string> file = LanguageFiles(programFolder()).find("KXL5Res"))
        module = LoadResourceLibrary(*file);
}

ResourceLibrary::~ResourceLibrary() {
    if (module) FreeResourceLibrary(module);
}
