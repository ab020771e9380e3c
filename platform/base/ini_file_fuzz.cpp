/*
 * Parses arbitrary bytes and traps if a listed key has no value, if a value just set isn't found
 * in other letter case, or if writing and parsing again changes the list of sections.
 */
#include "platform/base/ini_file.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    IniText ini(std::string_view(reinterpret_cast<const char*>(data), size));
    for (const std::string& section : ini.sections())
        for (const std::string& key : ini.keys(section))
            if (!ini.value(section, key)) __builtin_trap();
    ini.set("general", "a", "b");
    if (ini.value("General", "A") != "b") __builtin_trap();
    ini.removeSection("general");
    IniText again(ini.text());
    if (again.sections() != ini.sections()) __builtin_trap();
    return 0;
}
