// Kinds of files and their programs, from the settings that all desktops share, and folders on servers.
#include <gio/gdesktopappinfo.h>
#include <gio/gio.h>

#include <algorithm>
#include <chrono>
#include <memory>
#include <thread>

#include "platform/objects/uri_list.h"
#include "platform/shell/desktop_service.h"
#include "platform/shell/desktop_service/wallpaper.h"

namespace {
// One deleter for all GLib types used here; the overload picks the matching function.
// std::unique_ptr doesn't call it for null.
struct Free {
    void operator()(char* text) const { g_free(text); }
    void operator()(GError* error) const { g_error_free(error); }
    void operator()(GAppInfo* object) const { g_object_unref(object); }
    void operator()(GFile* object) const { g_object_unref(object); }
    void operator()(GFileInfo* object) const { g_object_unref(object); }
    void operator()(GFileEnumerator* object) const { g_object_unref(object); }
};
template <typename T>
using Owned = std::unique_ptr<T, Free>;

// Takes ownership of `error`, which may be null. If GLib failed without giving an error, the code
// is -1 and the text is `fallback`.
Result<void> result(bool done, GError* error, const char* fallback) {
    Owned<GError> held(error);
    if (done) return {};
    return Error{error ? error->code : -1, error ? error->message : fallback};
}

// Null if no application has this id, which is the name of its desktop file.
Owned<GAppInfo> application(const std::string& id) {
    GDesktopAppInfo* info = g_desktop_app_info_new(id.c_str());
    return Owned<GAppInfo>(info ? G_APP_INFO(info) : nullptr);
}

// Reads the attributes as gvfsd-fuse does, the desktop's mount, so that both describe a file alike.
ServerEntry serverEntry(GFileInfo* info) {
    // GLib's getters return 0 or false for a missing attribute, so each case where "unknown"
    // matters must ask this first.
    const auto has = [&](const char* name) { return g_file_info_has_attribute(info, name); };
    // True only if the server says no. A server that says nothing leaves the file writable.
    const auto isFalse = [&](const char* name) { return has(name) && !g_file_info_get_attribute_boolean(info, name); };
    constexpr guint32 writeRights = 0222;
    ServerEntry entry{.name = g_file_info_get_name(info)};
    entry.isFolder = g_file_info_get_file_type(info) == G_FILE_TYPE_DIRECTORY;
    // The mode decides if there is one: 0444 has no write bit and is read-only, while 0644 & 0222
    // is 0200, so it is writable. The bits of owner, group and others count alike.
    entry.isReadOnly = has(G_FILE_ATTRIBUTE_UNIX_MODE)
                           ? !(g_file_info_get_attribute_uint32(info, G_FILE_ATTRIBUTE_UNIX_MODE) & writeRights)
                           : isFalse(G_FILE_ATTRIBUTE_ACCESS_CAN_WRITE);
    entry.size = g_file_info_get_attribute_uint64(info, G_FILE_ATTRIBUTE_STANDARD_SIZE);
    entry.written = int64_t(g_file_info_get_attribute_uint64(info, G_FILE_ATTRIBUTE_TIME_MODIFIED));
    // WebDAV servers and phones don't tell the last access.
    entry.accessed = has(G_FILE_ATTRIBUTE_TIME_ACCESS)
                         ? int64_t(g_file_info_get_attribute_uint64(info, G_FILE_ATTRIBUTE_TIME_ACCESS))
                         : entry.written;
    return entry;
}

// Has no data of its own; each call asks GLib again. Queries answer failures with empty values,
// actions with an Error.
class GioService : public DesktopService {
public:
    // Passes no content, so GLib can judge by the name alone. A guess that it calls uncertain is
    // dropped, and the empty result tells the caller that the name isn't enough.
    ContentType typeOfName(const std::string& fileName) override {
        gboolean uncertain = false;
        Owned<char> type(g_content_type_guess(fileName.c_str(), nullptr, 0, &uncertain));
        if (uncertain || !type || g_content_type_is_unknown(type.get())) return {};
        Owned<char> description(g_content_type_get_description(type.get()));
        return {type.get(), description ? description.get() : ""};
    }

    // Unlike typeOfName(), this needs an existing file. It returns "" if the file can't be
    // queried.
    std::string typeOfFile(const std::string& path) override {
        Owned<GFile> file(g_file_new_for_path(path.c_str()));
        Owned<GFileInfo> info(g_file_query_info(file.get(), G_FILE_ATTRIBUTE_STANDARD_CONTENT_TYPE,
                                                G_FILE_QUERY_INFO_NONE, nullptr, nullptr));
        const char* type = info ? g_file_info_get_content_type(info.get()) : nullptr;
        return type ? type : "";
    }

    std::vector<ServerEntry> listServer(const std::string& folder) override {
        // All that serverEntry() reads must be named here. An attribute left out would look as if
        // the server didn't tell it.
        constexpr char wanted[] = G_FILE_ATTRIBUTE_STANDARD_NAME
            "," G_FILE_ATTRIBUTE_STANDARD_TYPE "," G_FILE_ATTRIBUTE_STANDARD_SIZE "," G_FILE_ATTRIBUTE_UNIX_MODE
            "," G_FILE_ATTRIBUTE_ACCESS_CAN_WRITE "," G_FILE_ATTRIBUTE_TIME_MODIFIED "," G_FILE_ATTRIBUTE_TIME_ACCESS;
        std::vector<ServerEntry> entries;
        Owned<GFile> place(g_file_new_for_path(folder.c_str()));
        // GLib recognizes paths inside the desktop's mount and gives them a file object that isn't
        // native. Ordinary local folders end here.
        if (g_file_is_native(place.get())) return entries;
        // Without the flag for not following links, a link to a folder is described as a folder.
        Owned<GFileEnumerator> children(
            g_file_enumerate_children(place.get(), wanted, G_FILE_QUERY_INFO_NONE, nullptr, nullptr));
        // Null ends the loop below, whether the folder couldn't be opened, its end is reached or
        // the connection broke. Entries read before a failure are kept.
        const auto next = [&] {
            return Owned<GFileInfo>(children ? g_file_enumerator_next_file(children.get(), nullptr, nullptr) : nullptr);
        };
        while (const auto info = next()) {
            const GFileType type = g_file_info_get_file_type(info.get());
            // Links without a target and the like are left to the system.
            if (type == G_FILE_TYPE_REGULAR || type == G_FILE_TYPE_DIRECTORY)
                entries.push_back(serverEntry(info.get()));
        }
        return entries;
    }

    std::vector<Application> applicationsFor(const std::string& contentType) override {
        std::vector<Application> result;
        std::string first = defaultFor(contentType);
        GList* all = g_app_info_get_all_for_type(contentType.c_str());
        for (GList* each = all; each; each = each->next) {
            auto* info = G_APP_INFO(each->data);
            const char* id = g_app_info_get_id(info);
            // Without an id, setDefault() and openFiles() couldn't find the application again.
            if (id && g_app_info_should_show(info)) result.push_back({id, g_app_info_get_display_name(info)});
        }
        // Frees the list together with the reference it holds to each application.
        g_list_free_full(all, g_object_unref);
        // Moves the default program to the front and keeps GLib's order for the rest: with b as
        // the default, a, b, c becomes b, a, c.
        std::ranges::stable_partition(result, [&](const Application& each) { return each.id == first; });
        return result;
    }

    std::string defaultFor(const std::string& contentType) override {
        // `false` means that the program needn't support addresses; one that only takes local
        // files is enough.
        Owned<GAppInfo> info(g_app_info_get_default_for_type(contentType.c_str(), false));
        const char* id = info ? g_app_info_get_id(info.get()) : nullptr;
        return id ? id : "";
    }

    // GLib caches the list of applications, and updates it a moment after their folder has changed.
    void awaitApplication(const std::string& id) override {
        // Waits about a second at most, 200 times 5 ms. It returns in the same way if the
        // application never appears, so callers must not take its return as proof.
        for (int i = 0; i < 200 && !application(id); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }

    Result<void> setDefault(const std::string& contentType, const std::string& id) override {
        if (id.empty()) {
            // Removes all of the user's changes for this type, not only the default, so the
            // system's choice applies again.
            g_app_info_reset_type_associations(contentType.c_str());
            return {};
        }
        auto info = application(id);
        if (!info) return Error{-1, "There is no program " + id};
        // Both calls below may share this variable, because the second runs only if the first
        // succeeded and left it null. GLib doesn't allow passing an error that is already set.
        GError* error = nullptr;
        // Some desktops ignore a default program that isn't associated with the type as well. GLib adds the
        // association, but removes it if the same program is made the default again.
        bool done = g_app_info_set_as_default_for_type(info.get(), contentType.c_str(), &error) &&
                    g_app_info_add_supports_type(info.get(), contentType.c_str(), &error);
        return result(done, error, "The program couldn't be chosen");
    }

    Result<void> openFiles(const std::string& applicationId, const std::vector<std::string>& files) override {
        auto info = application(applicationId);
        if (!info) return Error{-1, "There is no program " + applicationId};
        // The program gets the files in the given order. The list owns its file objects, so it is
        // freed after the launch, whether that succeeded or not.
        GList* list = nullptr;
        for (const std::string& file : files)
            list = g_list_append(list, g_file_new_for_path(file.c_str()));
        GError* error = nullptr;
        bool done = g_app_info_launch(info.get(), list, nullptr, &error);
        g_list_free_full(list, g_object_unref);
        return result(done, error, "The program couldn't be started");
    }

    Result<void> openLink(const std::string& address) override {
        GError* error = nullptr;
        // GLib chooses the program by the scheme of the address, for example "https".
        bool done = g_app_info_launch_default_for_uri(address.c_str(), nullptr, &error);
        return result(done, error, "There is no program for this address");
    }

    Result<void> setWallpaper(const std::string& picture, WallpaperStyle style) override {
        return writeWallpaper(picture, style);
    }
    std::string wallpaper() override { return readWallpaper(); }
};
} // namespace

#pragma GCC visibility push(default)
// The plain C name is what openDesktopService() looks up. The object is never deleted, so callers
// may keep the pointer.
extern "C" DesktopService* desktopService() {
    static auto* service = new GioService;
    return service;
}

extern "C" void findMountedPath(const std::string& address, std::string& path) {
    const Owned<GFile> file(g_file_new_for_uri(address.c_str()));
    // GLib gives a path only if the place can be reached through the file system. Otherwise `path`
    // keeps its old value, by which the caller can tell.
    if (const Owned<char> mounted(g_file_get_path(file.get())); mounted) path = mounted.get();
}
#pragma GCC visibility pop
