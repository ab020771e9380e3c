// The wallpaper of desktops that use GSettings. Their schemas differ only in a few names.
#include "platform/shell/desktop_service/wallpaper.h"

#include <gio/gio.h>

#include <memory>

namespace {
// Called by unique_ptr only for pointers that aren't null. Settings lose a reference, while text
// from GLib goes back through g_free().
struct Free {
    void operator()(GSettings* settings) const { g_object_unref(settings); }
    void operator()(char* text) const { g_free(text); }
};
struct Background {
    std::unique_ptr<GSettings, Free> settings;
    bool takesPaths = false; // false: it takes URIs
    const char* nameKey = "picture-uri";
};

// Takes the first entry whose name occurs in XDG_CURRENT_DESKTOP and whose schema is installed.
// The variable can hold several names, so "ubuntu:GNOME" finds the GNOME entry. Without a match,
// settings stays null, which both callers check first.
Background openBackground() {
    static constexpr struct {
        const char* desktop; // checked first, because the schemas may be installed without the desktop
        const char* schema;
        const char* key;
        bool takesPaths;
    } known[] = {
        {"Cinnamon", "org.cinnamon.desktop.background", "picture-uri", false},
        {"MATE", "org.mate.background", "picture-filename", true},
        {"GNOME", "org.gnome.desktop.background", "picture-uri", false},
        {"Budgie", "org.gnome.desktop.background", "picture-uri", false},
        {"Pantheon", "org.gnome.desktop.background", "picture-uri", false},
        {"Unity", "org.gnome.desktop.background", "picture-uri", false},
    };
    const char* current = g_getenv("XDG_CURRENT_DESKTOP");
    std::string desktop = current ? current : "";
    GSettingsSchemaSource* source = g_settings_schema_source_get_default();
    for (const auto& each : known) {
        if (desktop.find(each.desktop) == desktop.npos) continue;
        // g_settings_new() ends the program if the schema isn't installed, so it is looked up
        // before.
        GSettingsSchema* schema = source ? g_settings_schema_source_lookup(source, each.schema, true) : nullptr;
        if (!schema) continue;
        g_settings_schema_unref(schema);
        return {std::unique_ptr<GSettings, Free>(g_settings_new(each.schema)), each.takesPaths, each.key};
    }
    return {};
}

// GLib also ends the program when a key is written that the schema lacks. g_object_get() hands
// over a reference to the schema, which must be released.
void setIfKnown(GSettings* settings, const char* key, const char* value) {
    GSettingsSchema* schema = nullptr;
    g_object_get(settings, "settings-schema", &schema, nullptr);
    if (g_settings_schema_has_key(schema, key)) g_settings_set_string(settings, key, value);
    g_settings_schema_unref(schema);
}
} // namespace

Result<void> writeWallpaper(const std::string& picture, WallpaperStyle style) {
    Background background = openBackground();
    if (!background.settings) return Error{-1, "This desktop doesn't tell how to change its wallpaper"};
    // Indexed by the style's number: 0 is "centered", 2 is "stretched".
    constexpr const char* options[] = {"centered", "wallpaper", "stretched"};
    GSettings* settings = background.settings.get();
    std::unique_ptr<char, Free> address(picture.empty() || background.takesPaths
                                            ? g_strdup(picture.c_str())
                                            : g_filename_to_uri(picture.c_str(), nullptr, nullptr));
    if (!address) return Error{-1, "The wallpaper needs a full path"};
    setIfKnown(settings, "picture-options", picture.empty() ? "none" : options[int(style)]);
    setIfKnown(settings, "picture-uri-dark", address.get());
    // False if the key isn't writable, for example because an administrator has locked it.
    bool written = g_settings_set_string(settings, background.nameKey, address.get());
    // GSettings writes in the background. Without waiting, a program that ends soon could lose the
    // change.
    g_settings_sync();
    return written ? Result<void>() : Error{-1, "The wallpaper can't be changed here"};
}

std::string readWallpaper() {
    Background background = openBackground();
    if (!background.settings) return {};
    GSettings* settings = background.settings.get();
    std::unique_ptr<char, Free> options(g_settings_get_string(settings, "picture-options"));
    std::unique_ptr<char, Free> value(g_settings_get_string(settings, background.nameKey));
    // With this option no picture is shown, whatever the other key still contains.
    if (std::string_view(options.get()) == "none") return {};
    if (background.takesPaths) return value.get();
    // Null for an address that isn't a local file; the result is then empty.
    std::unique_ptr<char, Free> path(g_filename_from_uri(value.get(), nullptr, nullptr));
    return path ? path.get() : "";
}
