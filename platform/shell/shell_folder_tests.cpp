/*
 * Checks folders, items, links and volumes against real files in temporary folders. The
 * ShellFolders fixture points HOME at a folder of its own, and its list() goes the whole way from
 * a path to identifiers, an opened folder and items. A server is imitated by a function that
 * answers with prepared entries. Two of the tests for links mount file systems in a mount
 * namespace of their own, and skip themselves where that isn't permitted. They leave the namespace
 * in place but unmount what they mounted, as later tests run in the same process.
 */
#include "platform/shell/shell_folder.h"

#include <fcntl.h>
#include <pwd.h>
#include <sched.h>
#include <sys/mount.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"
#include "platform/base/time.h"
#include "platform/objects/shell_link.h"
#include "platform/shell/desktop_service.h"
#include "platform/shell/server_list.h"
#include "platform/shell/special_folders.h"
#include "platform/shell/volumes.h"

namespace {
constexpr UINT everything = SHCONTF_FOLDERS | SHCONTF_NONFOLDERS | SHCONTF_INCLUDEHIDDEN;

class ShellFolders : public testing::Test {
protected:
    // The members are initialized before this body runs, so `before` still gets the real home
    // folder, which the destructor restores.
    ShellFolders() {
        setenv("HOME", home.c_str(), 1);
        (void)createFolders(home + "/Pictures/2003");
        (void)createFolders(SHGetSpecialFolderPath(CSIDL_BITBUCKET));
    }
    ~ShellFolders() override { setenv("HOME", before.c_str(), 1); }

    void write(const std::string& name, std::string_view text = "text") const {
        ASSERT_TRUE(replaceFile(home + "/" + name, text));
    }
    // A folder that can't be opened or read gives an empty list, so a test notices by the missing
    // items.
    std::vector<ShellItem> list(const std::string& folder, UINT flags = everything) const {
        auto opened = openShellFolder(*SHParseDisplayName(path::join(home, folder)));
        return opened ? (*opened)->EnumObjects(flags).valueOr({}) : std::vector<ShellItem>();
    }
    std::vector<std::string> names(const std::string& folder, UINT flags = everything) const {
        std::vector<std::string> result;
        for (const ShellItem& item : list(folder, flags))
            result.push_back(item.name);
        return result;
    }

    std::string before = homeFolder();
    TestFolder folder;
    std::string home = folder.path + "/anna";
};
using Names = std::vector<std::string>;
} // namespace

TEST_F(ShellFolders, PathsAndPlacesMeanTheSame) {
    // The single byte E1 isn't valid UTF-8. Such names must survive the way to identifiers and
    // back unchanged.
    write("Pictures/sk\xE1la.jpg");
    for (const std::string& path : {home, home + "/Pictures", home + "/Pictures/2003", home + "/Pictures/sk\xE1la.jpg",
                                    folder.path, std::string("/"), std::string("/usr/bin")}) {
        auto place = SHParseDisplayName(path);
        ASSERT_TRUE(place) << path;
        EXPECT_EQ(SHGetPathFromIDList(*place), path);
        // Spells the same place in a roundabout way, like "/Pictures" in the home folder as
        // "/.//Pictures", and expects equal identifiers.
        EXPECT_EQ(SHParseDisplayName(path::join(path::parent(path), ".//") + path::fileName(path)), place);
    }
    // The home folder is the desktop and thus the root of the namespace. What lies outside of it
    // is found below the computer, like /usr.
    EXPECT_TRUE(SHParseDisplayName(home)->isDesktop());
    EXPECT_EQ(SHParseDisplayName(home + "/Pictures/2003")->parent(), SHParseDisplayName(home + "/Pictures"));
    EXPECT_EQ(SHGetSpecialFolderLocation(CSIDL_MYPICTURES), SHParseDisplayName(home + "/Pictures"));
    EXPECT_TRUE(SHParseDisplayName("/usr")->below(*SHGetSpecialFolderLocation(CSIDL_DRIVES)));
    EXPECT_EQ(SHGetPathFromIDList(*SHGetSpecialFolderLocation(CSIDL_DRIVES)), "");
    EXPECT_FALSE(SHParseDisplayName(home + "/missing"));
    EXPECT_FALSE(SHParseDisplayName(""));
    EXPECT_FALSE(openShellFolder(ItemIdList({ItemKind::Name, "missing"})));
}

TEST_F(ShellFolders, TellsAllAboutItsItems) {
    write("Pictures/b.jpg", "12345");
    write("Pictures/.hidden");
    // The three symbolic links are relative, so their targets have to be found from the folder of
    // the link: a file, nothing, and a folder.
    ASSERT_EQ(symlink("b.jpg", (home + "/Pictures/c").c_str()), 0);
    ASSERT_EQ(symlink("nowhere", (home + "/Pictures/d").c_str()), 0);
    ASSERT_EQ(symlink("..", (home + "/Pictures/up").c_str()), 0);
    ASSERT_TRUE(createFolders(home + "/Pictures/2003/inside"));
    ASSERT_TRUE(createShellLink(home + "/Pictures/e.jpg.lnk", {home + "/Pictures/b.jpg", "b.jpg"}));

    auto items = list("Pictures");
    auto item = [&](std::string_view name) {
        auto found = std::ranges::find(items, name, &ShellItem::name);
        // An unknown name gives an item with default values, so the expectations fail rather than
        // the program.
        return found == items.end() ? ShellItem() : *found;
    };
    // Everything written above, with the hidden file and the broken link, and the folder 2003 from
    // the fixture.
    EXPECT_EQ(items.size(), 7u);
    EXPECT_EQ(item("b.jpg").size, 5u);
    EXPECT_EQ(item("b.jpg").typeName, "JPEG image");
    EXPECT_EQ(item("b.jpg").written, fileInfo(home + "/Pictures/b.jpg")->written);
    EXPECT_TRUE(item(".hidden").attributes & FILE_ATTRIBUTE_HIDDEN);
    EXPECT_TRUE(item("2003").isFolder && item("2003").hasSubFolders && !item("2003").isLink);
    EXPECT_TRUE(item("up").isFolder && item("up").isLink);
    EXPECT_FALSE(item("d").isLink); // its target is missing, so it is shown as a file
    for (const char* link : {"c", "e.jpg.lnk"}) {
        EXPECT_TRUE(item(link).isLink && !item(link).isFolder) << link;
        // Symbolic links and link files must both give the full path of the target, and its size
        // and icon.
        EXPECT_EQ(item(link).target, home + "/Pictures/b.jpg");
        EXPECT_EQ(item(link).icon, item("b.jpg").icon);
        EXPECT_EQ(item(link).size, 5u);
    }
    // Without SHCONTF_INCLUDEHIDDEN the hidden file is missing from both lists. A link to a folder
    // counts as a folder, a broken one as a file.
    EXPECT_EQ(names("Pictures", SHCONTF_FOLDERS), (Names{"2003", "up"}));
    EXPECT_EQ(names("Pictures", SHCONTF_NONFOLDERS), (Names{"b.jpg", "c", "d", "e.jpg.lnk"}));
    // By name alone, Computer would come before Pictures. It comes later because the kind is
    // compared first.
    EXPECT_EQ(names("", SHCONTF_FOLDERS), (Names{"Pictures", "Computer", "Trash"}));
}

// The test lists local files as a server would, whose mount tells whole seconds.
TEST_F(ShellFolders, AServersListSaysTheSameAsTheSystem) {
    const std::string place = home + "/Pictures";
    for (const char* name : {"a.jpg", "closed.jpg", ".hidden"})
        write(path::join("Pictures", name), "12345");
    // Gives one file the read-only attribute, which the list has to derive from the entry alone.
    ASSERT_EQ(chmod((place + "/closed.jpg").c_str(), S_IRUSR), 0);
    std::vector<ServerEntry> entries;
    for (const std::string name : {"a.jpg", "closed.jpg", ".hidden", "2003"}) {
        const std::string file = path::join(place, name);
        // Whole seconds are set because the entries below carry no fractions, which would make the
        // times differ from those of the system.
        ASSERT_TRUE(setFileTimes(file, fromUnixTime(1'600'000'000), fromUnixTime(1'700'000'000)));
        struct stat status;
        ASSERT_EQ(stat(file.c_str(), &status), 0);
        entries.push_back({name, S_ISDIR(status.st_mode), !(status.st_mode & S_IWUSR), uint64_t(status.st_size),
                           status.st_mtime, status.st_atime});
    }
    // Knows a single folder. For others it returns nothing, as for a place that isn't on a server.
    const auto ask = [&](const std::string& folder) { return folder == place ? entries : std::vector<ServerEntry>(); };
    const ServerList listed(place, ask);
    for (const ServerEntry& entry : entries) {
        const std::string file = path::join(place, entry.name);
        ASSERT_TRUE(listed.contains(file));
        const FileInfo told = *listed.info(file), own = *fileInfo(file);
        EXPECT_EQ(told.name, own.name);
        EXPECT_EQ(told.attributes, own.attributes) << own.name;
        EXPECT_EQ(told.size, own.size) << own.name;
        EXPECT_EQ(told.written, own.written) << own.name;
        EXPECT_EQ(told.accessed, own.accessed) << own.name;
    }
    // Written after the list was made, so info() has to ask the file system for it.
    write("Pictures/new.jpg", "123");
    EXPECT_EQ(listed.info(place + "/new.jpg").valueOr({}).size, 3u) << "what isn't listed is asked for";
    EXPECT_FALSE(listed.info(place + "/missing.jpg"));
    EXPECT_FALSE(ServerList(place).contains(place + "/a.jpg")) << "a local folder";

    // Without the file, only the list can tell where an album's links lead.
    const std::string album = home + "/album";
    ASSERT_TRUE(createFolders(album));
    // Exactly mostQuestions links, which is still too few for a list. The link to the folder below
    // is the one that exceeds the limit.
    for (size_t i = 0; i < ServerList::mostQuestions; ++i)
        ASSERT_TRUE(createShellLink(path::join(album, std::to_string(i) + ".lnk"), {place + "/a.jpg", "a.jpg"}));
    // From here on, a size or a target for this file can only come from the prepared entries.
    ASSERT_TRUE(deleteFile(place + "/a.jpg"));
    EXPECT_FALSE(ServerList(album, ask).contains(place + "/a.jpg")) << "not worth a list";
    ASSERT_TRUE(createShellLink(album + "/folder.lnk", {place + "/2003", "2003"}));
    // Both targets lie in the same folder, so a single list answers for all eleven links.
    const auto items = (*openShellFolder(*SHParseDisplayName(album)))->EnumObjects(everything, ServerList(album, ask));
    ASSERT_EQ(items->size(), ServerList::mostQuestions + 1);
    for (const ShellItem& item : *items) {
        EXPECT_TRUE(item.isLink) << item.path;
        EXPECT_EQ(item.target, place + (item.isFolder ? "/2003" : "/a.jpg"));
        // The 5 bytes are those of the deleted file, as the entry recorded them. Folders have no
        // size.
        EXPECT_EQ(item.size, item.isFolder ? 0u : 5u);
    }

    const std::string scattered = home + "/scattered"; // an album with one link into each folder
    ASSERT_TRUE(createFolders(scattered));
    const size_t links = ServerList::mostQuestions + 1;
    for (size_t i = 0; i < links; ++i)
        ASSERT_TRUE(createShellLink(path::join(scattered, std::to_string(i) + ".lnk"),
                                    {path::join(place, std::to_string(i) + "/a.jpg"), "a.jpg"}));
    // Eleven links allow 5,500 entries. With 200 files in each folder, all eleven give just 2,200,
    // so each is listed. With 3,000, the second folder is still asked for, as 3,000 is below the
    // limit, but then 6,000 ends it.
    for (const auto& [files, expected] : {std::pair(200, links), std::pair(3000, size_t(2))}) {
        std::vector<ServerEntry> many;
        for (int i = 0; i < files; ++i)
            many.push_back({.name = std::to_string(i)});
        size_t lists = 0;
        (void)ServerList(scattered, [&](const std::string& folder) {
            // The album itself must give nothing, or its links wouldn't be followed. It isn't
            // counted.
            return folder == scattered ? std::vector<ServerEntry>() : (++lists, many);
        });
        EXPECT_EQ(lists, expected) << files << " files in each folder";
    }
}

TEST_F(ShellFolders, OrderIsTotalAndTheListsOwn) {
    // Pairs that a careless comparison would call equal: upper and lower case, two different bytes
    // that aren't valid UTF-8, and an accented letter in UTF-8 beside the same one as a single
    // byte.
    for (const char* name : {"b", "B", "a", "\xE1", "\xE2", "Z", "10", "9", "a b", "\xC3\xA1"})
        write(std::string("Pictures/") + name);
    auto folder = *openShellFolder(*SHParseDisplayName(home + "/Pictures"));
    auto items = *folder->EnumObjects(everything);
    ASSERT_EQ(items.size(), 11u);
    // Numbers go by their value, not digit by digit, and a folder gets no place ahead of the
    // files.
    EXPECT_EQ((Names{items[0].name, items[1].name, items[2].name}), (Names{"9", "10", "2003"}));
    for (size_t i = 0; i < items.size(); ++i)
        for (size_t j = 0; j < items.size(); ++j) {
            // Compares each pair in both directions. Only an item with itself may give 0, and the
            // sign must agree with the positions in the list.
            int order = folder->CompareIDs(items[i].id, items[j].id);
            EXPECT_EQ(order < 0 ? -1 : order > 0, i < j ? -1 : i > j) << items[i].name << " " << items[j].name;
        }
}

TEST(ShellLinks, LeadToTheirTargets) {
    TestFolder folder;
    auto at = [&](const std::string& name) { return path::join(folder.path, name); };
    // Percent sign, space, semicolon and number sign have a meaning in URLs or desktop entries,
    // and E1 isn't valid UTF-8 here. All must come back as they were.
    const std::string odd = at("100% sk\xE1la; #1.jpg");
    ASSERT_TRUE(replaceFile(odd, ""));
    // The line break and the backslash at the end would damage the file if they were written
    // without escapes.
    ASSERT_TRUE(createShellLink(at("a.lnk"), {odd, "two\nlines\\"}));
    EXPECT_EQ(readShellLink(at("a.lnk"))->target, odd);
    EXPECT_EQ(readShellLink(at("a.lnk"))->description, "two\nlines\\");
    EXPECT_FALSE(createShellLink(at("a.lnk"), {at("other"), ""})); // existing files are never replaced
    // readShellLink() takes one step, while resolveShellLink() follows link after link to the
    // file.
    ASSERT_TRUE(createShellLink(at("b.lnk"), {at("a.lnk"), ""}));
    EXPECT_EQ(resolveShellLink(at("b.lnk")), odd);

    // The circle leads through both sorts of links: circle.lnk names `back`, a symbolic link to
    // circle.lnk. Resolving has to end without a result.
    ASSERT_TRUE(createShellLink(at("circle.lnk"), {at("back"), ""}));
    ASSERT_EQ(symlink("circle.lnk", at("back").c_str()), 0);
    ASSERT_EQ(symlink("self", at("self").c_str()), 0);
    // Has a URL, but its type says that it starts a program, so it must not be taken for a link.
    ASSERT_TRUE(replaceFile(at("program.desktop"), "[Desktop Entry]\nType=Application\nURL=file:///usr\nExec=rm\n"));
    // Only the URL in the group [Desktop Entry] counts, not the one in the group after it.
    ASSERT_TRUE(replaceFile(at("folder.desktop"), "[Desktop Entry]\nType=Link\nURL=file:///usr\n[Other]\nURL=/etc\n"));
    EXPECT_EQ(resolveShellLink(at("folder.desktop")), "/usr");
    for (const char* none : {"circle.lnk", "back", "self", "program.desktop", "missing.lnk"})
        EXPECT_FALSE(resolveShellLink(at(none))) << none;
}

TEST(ShellLinks, ChangeOnAFullDisk) {
    const TestFolder folder;
    const auto at = [&](const std::string& name) { return path::join(folder.path, name); };
    // The new namespace and the private mounts keep the small disk from appearing in the rest of
    // the system.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("none", folder.path.c_str(), "tmpfs", 0, "size=64k") != 0)
        GTEST_SKIP() << "only the administrator may mount";
    for (const char* name : {"a.lnk", "b.lnk"})
        ASSERT_TRUE(createShellLink(at(name), {"/photos/summer.jpg", "summer.jpg"}));
    // Gives the data of b.lnk a second name, so that writing into the file would change backup.lnk
    // as well.
    std::filesystem::create_hard_link(at("b.lnk"), at("backup.lnk"));
    // 1 MiB doesn't fit into 64 KB, so this takes all the room that is left. The next line proves
    // it, as a new file can't be written any more.
    std::ofstream(at("rest")) << std::string(1 << 20, 'x');
    ASSERT_FALSE(replaceFile(at("new"), "text")) << "the disk isn't full";
    const auto change = [&](const char* name, const std::string& target) {
        return bool(createShellLink(at(name), {target, path::fileName(target)}, Existing::replace));
    };
    // First a longer target than the old one, then a much shorter one, which would show if remains
    // of the longer were left behind.
    for (const std::string target : {"/photos/2024/summer at the lake.jpg", "/a.jpg"}) {
        EXPECT_TRUE(change("a.lnk", target));
        EXPECT_EQ(readShellLink(at("a.lnk"))->target, target);
    }
    EXPECT_FALSE(change("a.lnk", "/" + std::string(5000, 'x'))) << "would need more room than the old one has";
    // The change that failed must leave the old link whole.
    EXPECT_EQ(readShellLink(at("a.lnk"))->target, "/a.jpg");
    // There is no room for a new file, and the old one can't be overwritten without changing its
    // other name, so the change has to fail.
    EXPECT_FALSE(change("b.lnk", "/a.jpg"));
    EXPECT_EQ(readShellLink(at("backup.lnk"))->target, "/photos/summer.jpg");
    // The temporary folder can't be removed while something is mounted on it.
    ASSERT_EQ(umount(folder.path.c_str()), 0);
}

TEST(ShellLinks, MeanThisUsersDiskAndHomeIfTheOthersAreMissing) {
    // Empty disks over /media and /home hide what the computer has there, so only the folders made
    // below exist.
    if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        mount("none", "/media", "tmpfs", 0, nullptr) != 0 || mount("none", "/home", "tmpfs", 0, nullptr) != 0)
        GTEST_SKIP() << "only the administrator may mount";
    const std::string user = getpwuid(getuid())->pw_name, own = "/media/" + user + "/PHOTOS";
    // The first two targets are missing, but the disk of the same name belongs to this user. The
    // third has no such counterpart, and the link of the fourth lies on a disk that isn't this
    // user's. Case four must stay last: it creates /media/anna/PHOTOS, which has to be missing for
    // the first two.
    const struct {
        std::string link, target, meant;
    } cases[] = {{own + "/Albums/Best/a.lnk", "/media/anna/PHOTOS/2024/a.jpg", own + "/2024/a.jpg"},
                 {"/home/b.lnk", "/run/media/anna/PHOTOS/b.jpg", own + "/b.jpg"},
                 {own + "/c.lnk", "/media/anna/OTHER/c.jpg", "/media/anna/OTHER/c.jpg"},
                 {"/media/shelf/PHOTOS/d.lnk", "/media/anna/PHOTOS/d.jpg", "/media/anna/PHOTOS/d.jpg"}};
    for (const auto& each : cases) {
        ASSERT_TRUE(createFolders(path::parent(each.link)) && createFolders(path::parent(each.meant)));
        ASSERT_TRUE(replaceFile(each.meant, "picture"));
        ASSERT_TRUE(createShellLink(each.link, {each.target, ""}));
        EXPECT_EQ(readShellLink(each.link)->target, each.meant);
        EXPECT_EQ(resolveShellLink(each.link), each.meant);
    }
    const std::string home = homeFolder();
    EXPECT_EQ(pathForThisUser("/home/anna/a.jpg"), home + "/a.jpg");
    EXPECT_EQ(pathForThisUser("/home/anna"), home);
    // A path in this user's own home stays as it is, even if nothing is there.
    EXPECT_EQ(pathForThisUser(home + "/missing/a.jpg"), home + "/missing/a.jpg");
    ASSERT_TRUE(createFolder("/home/anna"));
    // As soon as the other user's folder exists, its paths keep their meaning, even those of
    // missing files.
    EXPECT_EQ(pathForThisUser("/home/anna/missing.jpg"), "/home/anna/missing.jpg");
    ASSERT_EQ(chmod("/home/anna", S_IRWXU), 0);
    constexpr uid_t nobody = 65534;
    // The administrator could enter the closed folder, so the test continues as a user who can't.
    ASSERT_EQ(seteuid(nobody), 0);
    EXPECT_EQ(pathForThisUser("/home/anna/a.jpg"), home + "/a.jpg") << "the folder of the other user is closed";
    // The second argument is the path of the link. One in this user's home means this user's
    // files, while one in a shared place keeps the target it names.
    EXPECT_EQ(pathForThisUser("/home/anna/a.jpg", home + "/Albums/a.lnk"), home + "/a.jpg");
    EXPECT_EQ(pathForThisUser("/home/anna/a.jpg", "/data/Albums/a.lnk"), "/home/anna/a.jpg") << "a shared album";
    // The mounts below need the administrator's rights again.
    ASSERT_EQ(seteuid(0), 0);

    constexpr unsigned patience = 30;
    // A call that waits for such a disk can't be ended from within the test, but the signal's
    // default action ends the whole program.
    alarm(patience); // ends the test program if it waits for the disks
    for (const std::string disk : {"/home/a nas", "/media/nas"}) {
        // Nobody reads the requests from this descriptor, so looking at anything on the disk would
        // block. pathForThisUser() has to answer without doing so.
        const int server = open("/dev/fuse", O_RDWR | O_CLOEXEC); // never answers
        // The mode is octal and says that the root of the disk is a folder.
        const std::string options = "fd=" + std::to_string(server) + ",rootmode=40000,user_id=0,group_id=0";
        ASSERT_TRUE(createFolder(disk));
        if (server < 0 || mount("server", disk.c_str(), "fuse", 0, options.c_str()) != 0) continue;
        EXPECT_EQ(pathForThisUser(disk + "/PHOTOS/a.jpg"), disk + "/PHOTOS/a.jpg");
        // Closing the descriptor ends the connection, so that nothing can wait for the disk any
        // longer, and it is then detached.
        close(server);
        EXPECT_EQ(umount2(disk.c_str(), MNT_DETACH), 0);
    }
    // Otherwise the signal would end the program during a later test.
    alarm(0);
    ASSERT_EQ(umount("/media"), 0);
    ASSERT_EQ(umount("/home"), 0);
}

TEST(Volumes, AreThoseForPeople) {
    // Lines in the format of /proc/self/mountinfo. The number of fields before the single "-"
    // varies, here from none to two like "shared:3", and the last line has to be skipped without
    // spoiling the others.
    const std::string_view table =
        "22 1 8:2 / / rw,relatime shared:1 - ext4 /dev/sda2 rw\n"
        "23 22 0:21 / /proc rw - proc proc rw\n"
        "24 22 8:1 / /boot/efi rw - vfat /dev/sda1 rw\n"
        "25 22 8:17 / /media/anna/EOS\\040DIGITAL ro,nosuid shared:3 master:4 - vfat /dev/sdb1 rw\n"
        "26 22 0:40 / /data/photos rw - nfs4 server:/photos rw\n"
        "27 22 7:1 / /snap/core/1 ro - squashfs /dev/loop1 ro\n"
        "damaged line\n";
    std::vector<std::string> paths;
    for (const Mount& mount : readMounts(table))
        if (isForPeople(mount)) paths.push_back(mount.path + (mount.readOnly ? " ro" : ""));
    // The octal \040 stands for a space. The card is read-only by the options of its mount,
    // "ro,nosuid", although those of its file system at the end of the line say "rw".
    EXPECT_EQ(paths, (std::vector<std::string>{"/", "/media/anna/EOS DIGITAL ro", "/data/photos"}));
    ASSERT_FALSE(mountedVolumes().empty());
    // This asks the running system, where the root comes first.
    EXPECT_EQ(mountedVolumes()[0].path, "/");
}
