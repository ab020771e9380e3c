/*
 * Checks on real files how picture folders are found on cards and on cameras connected by cable,
 * what is read from them, and how pictures and their notes are matched with copies in a target
 * folder. The tests share a fixture that writes small files below a folder of its own. Within a
 * test the files accumulate, so later expectations also depend on what earlier steps wrote. The
 * result of ReadCardFolder() serves as a snapshot that WasExchanged() later compares with the
 * disk.
 */
#include "photo_browser/acquisition/card_folders.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

using testing::ElementsAre;

namespace {
// GoogleTest creates a new fixture for each test, so no test sees the files of another.
struct Card : testing::Test {
    // Creates missing parent folders. A failed assertion only leaves this function, and the test
    // goes on.
    void write(std::initializer_list<const char*> names) const {
        for (const std::string name : names) {
            (void)createFolders(path::parent(at(name)));
            const bool isPhotograph = path::hasExtension(name, ".jpg");
            // All photographs get the same bytes, so any two count as copies. Other files contain
            // their own relative name, so notes in different folders differ even if their file
            // names are equal.
            ASSERT_TRUE(replaceFile(at(name), isPhotograph ? "\xFF\xD8\xFF\xE0 and so on" : name));
        }
    }
    std::string at(const std::string& name) const { return disk.path + "/" + name; }
    const TestFolder disk;
};
} // namespace

TEST_F(Card, PhotographsAreLookedForBeforeAllElse) {
    EXPECT_EQ(FindMediaFolder(disk.path, SearchDepth::Tree), "");
    EXPECT_EQ(FindCardFolder(disk.path, {}), disk.path) << "nothing better is known";
    // The clip doesn't make DCIM/102 a picture folder, so the TIF in the root decides.
    write({"DCIM/102/CLIP.AVI", "ROOT.TIF"});
    EXPECT_EQ(FindMediaFolder(disk.path, SearchDepth::Tree), disk.path);
    // Now DCIM goes before the root and OLD, and 103 before 104.
    write({"DCIM/103/IMG_1.JPG", "DCIM/104/IMG_2.JPG", "OLD/IMG_0.JPG"});
    EXPECT_EQ(FindMediaFolder(disk.path, SearchDepth::Tree), at("DCIM/103"));
    EXPECT_EQ(FindMediaFolder(at("DCIM"), SearchDepth::Folder), "");

    // The earlier folders are tried in their order: the first isn't on this disk, DCIM has
    // pictures only in subfolders, and OLD comes before DCIM/104.
    EXPECT_EQ(FindCardFolder(disk.path, {"/elsewhere", at("DCIM"), at("OLD"), at("DCIM/104")}), at("OLD"))
        << "it was used before and has pictures itself";
    EXPECT_EQ(FindCardFolder(at("DCIM"), {at("OLD")}), at("DCIM/103")) << "that one is on another volume";
}

TEST_F(Card, CamerasAndPhonesOnACableAreFound) {
    const char* const before = std::getenv("XDG_RUNTIME_DIR");
    // Copied, since setenv() may invalidate the pointer from getenv().
    const std::string kept = before ? before : "";
    setenv("XDG_RUNTIME_DIR", disk.path.c_str(), 1);
    EXPECT_EQ(FindCameraOnCable(), "");
    // The server has a DCIM folder too, but isn't a camera. Of the phone's two storages, only one
    // has DCIM.
    write({"gvfs/Server/DCIM/0.JPG", "gvfs/mtp:host=Phone/Card/Music/1.mp3",
           "gvfs/mtp:host=Phone/Internal storage/DCIM/Camera/2.JPG"});
    EXPECT_EQ(FindCameraOnCable(), at("gvfs/mtp:host=Phone/Internal storage"));
    // Any path on the phone leads to the storage with DCIM, even a folder that doesn't exist or
    // one on the other storage.
    for (const char* shown : {"", "/Internal storage/DCIM/Camera", "/Internal storage/Pictures", "/Card/Music"})
        EXPECT_EQ(CameraWith(at("gvfs/mtp:host=Phone") + shown), FindCameraOnCable()) << shown;
    for (const char* copy : {"copy/DCIM/Camera", "gvfs/Server/DCIM"})
        EXPECT_EQ(CameraWith(at(copy)), "") << copy;
    // Pictures was never created, yet 2.JPG from DCIM/Camera is counted. The music isn't.
    EXPECT_THAT(ReadCardFolder(at("gvfs/mtp:host=Phone/Internal storage/Pictures")).left,
                ElementsAre(std::pair("JPG", 1)));
    // Here DCIM lies directly in the mounted folder, so that folder itself is the result.
    write({"gvfs/afc:host=1/DCIM/100APPLE/1.JPG"});
    EXPECT_EQ(FindCameraOnCable(), at("gvfs/afc:host=1"));
    before ? setenv("XDG_RUNTIME_DIR", kept.c_str(), 1) : unsetenv("XDG_RUNTIME_DIR");
}

// Hidden folders contain deleted pictures, and other systems create hidden files.
TEST_F(Card, WhatIsHiddenCountsForNothing) {
    write({".Trash-1000/files/OLD.JPG", ".thumbnails/1.jpg", "Android/media/2.jpg", "DCIM/.hidden/3.jpg",
           "DCIM/100CANON/._MVI_3.AVI", "DCIM/100CANON/._IMG_4.WAV", "DCIM/100CANON/IMG_4.JPG",
           "DCIM/100CANON/.IMG_5.CR2", "DCIM/101CANON/._IMG_5.JPG"});
    const std::string canon = at("DCIM/100CANON");
    EXPECT_EQ(FindMediaFolder(disk.path, SearchDepth::Tree), canon);
    EXPECT_EQ(FindCardFolder(disk.path, {at(".Trash-1000/files"), at("DCIM/.hidden")}), canon);
    const CardFolder read = ReadCardFolder(canon);
    EXPECT_THAT(read.pictures, ElementsAre(canon + "/IMG_4.JPG"));
    EXPECT_THAT(read.notes, ElementsAre());
    EXPECT_THAT(read.others, ElementsAre());
    // Endings are counted in capitals, so 2.jpg appears as JPG.
    EXPECT_THAT(read.left, ElementsAre(std::pair("JPG", 1))) << "that of Android";
}

TEST_F(Card, WhateverIsNotOfferedIsCounted) {
    write({"DCIM/100GOPRO/1.MP4", "DCIM/100GOPRO/2.MP4", "PRIVATE/THMBNL/1.JPG"});
    EXPECT_EQ(FindCardFolder(disk.path, {at("PRIVATE/THMBNL")}), disk.path) << "previews aren't photographs";
    // The preview is missing from the count as well.
    EXPECT_THAT(ReadCardFolder(disk.path).left, ElementsAre(std::pair("MP4", 2)));

    write({"DCIM/101/1.JPG", "DCIM/102/2.JPG", "DCIM/102/2.CR2", "DCIM/PANORAMA/1/3.JPG", "Pictures/4.jpg",
           "MISC/5.MOV", "MISC/6.360", "MISC/6.GPR", "MISC/notes.txt"});
    const CardFolder shown = ReadCardFolder(at("DCIM/101"));
    EXPECT_THAT(shown.others, ElementsAre(at("DCIM/102")));
    // The two JPG are 3.JPG and 4.jpg. 2.JPG isn't counted because its folder is offered, but
    // 2.CR2 beside it is. The two MP4 are from the first write.
    EXPECT_THAT(shown.left, ElementsAre(std::pair("360", 1), std::pair("CR2", 1), std::pair("GPR", 1),
                                        std::pair("JPG", 2), std::pair("MOV", 1), std::pair("MP4", 2)));
}

TEST_F(Card, AnotherOneWithTheSameNamesIsRecognised) {
    // Replaces the whole content of DCIM, as if another card were inserted at the same path.
    const auto put = [&](const std::map<std::string, std::string>& pictures) {
        std::filesystem::remove_all(at("DCIM"));
        (void)createFolders(at("DCIM"));
        for (const auto& [name, content] : pictures)
            ASSERT_TRUE(replaceFile(at("DCIM/" + name), "\xFF\xD8\xFF\xE0 and so on " + content));
    };
    put({{"1.JPG", "one"}, {"2.JPG", "two"}, {"3.JPG", "three"}});
    std::filesystem::create_symlink(at("DCIM/1.JPG"), at("DCIM/0.JPG"));
    // Must be read before the first case replaces the files.
    const CardFolder card = ReadCardFolder(at("DCIM"));
    ASSERT_EQ(card.pictures.size(), 4U);
    // A card counts as another one only if names from the snapshot are there and none of them has
    // its old content. One unchanged picture is enough to recognise the card, and without common
    // names nothing is proven.
    const struct {
        const char* what;
        std::map<std::string, std::string> pictures;
        bool isOther;
    } cases[] = {
        {"the same", {{"1.JPG", "one"}, {"2.JPG", "two"}, {"3.JPG", "three"}}, false},
        {"the same, from which pictures were moved", {{"3.JPG", "three"}}, false},
        {"the same with a picture that was turned", {{"1.JPG", "turned"}, {"2.JPG", "two"}}, false},
        {"another one", {{"1.JPG", "other"}, {"2.JPG", "other"}, {"3.JPG", "another"}}, true},
        {"another one with fewer pictures", {{"3.JPG", "another"}}, true},
        {"another one with other names", {{"4.JPG", "one"}}, false},
        {"none", {}, false},
    };
    for (const auto& each : cases) {
        put(each.pictures);
        EXPECT_EQ(WasExchanged(card), each.isOther) << each.what;
    }
    // The last case left DCIM empty, and the target of this link doesn't exist.
    std::filesystem::create_symlink(at("elsewhere.jpg"), at("DCIM/1.JPG"));
    EXPECT_FALSE(WasExchanged(card)) << "a link";
    std::filesystem::remove_all(at("DCIM"));
    EXPECT_FALSE(WasExchanged(card)) << "not mounted";
}

TEST_F(Card, NotesKeepTheNamesOfTheirPictures) {
    write({"card/IMG_1.JPG", "card/IMG_1.WAV", "card/IMG_2.JPG", "card/Img_2.wav", "card/IMG_3.JPG", "card/ALONE.WAV",
           "home/img_1.wav", "home/IMG_3.JPG", "home/IMG_3 (1).JPG"});
    // Put together by hand: the folder, its pictures, then its notes.
    const CardFolder card{at("card"),
                          {at("card/IMG_1.JPG"), at("card/IMG_2.JPG"), at("card/IMG_3.JPG")},
                          {at("card/ALONE.WAV"), at("card/IMG_1.WAV"), at("card/Img_2.wav")}};
    const FileTransfer all = PlanTransfer(card.pictures, card, at("home"));
    // A picture and its note get the same number. img_1.wav occupies the name IMG_1 despite its
    // small letters, so both become (1). IMG_3 and IMG_3 (1) are taken, which gives (2). ALONE.WAV
    // belongs to no picture and isn't transferred.
    EXPECT_THAT(all.targets, ElementsAre(at("home/IMG_1 (1).JPG"), at("home/IMG_1 (1).WAV"), at("home/IMG_2.JPG"),
                                         at("home/Img_2.wav"), at("home/IMG_3 (2).JPG")));
    EXPECT_EQ(all.sources.size(), all.targets.size());
    EXPECT_THAT(PlanTransfer({card.pictures[2]}, card, at("home")).sources, ElementsAre(card.pictures[2]))
        << "the notes of others stay";

    // Reads the numbers anew in each call, since files are added to the target between the calls.
    const auto findCopy = [&](int picture) {
        return FindCopy(card.pictures[size_t(picture)], card, at("home"), ReadNumbers(at("home")),
                        CopyHas::SameContent);
    };
    EXPECT_EQ(findCopy(2), at("home/IMG_3.JPG"));
    // The picture equals the one on the card, but img_1.wav beside it has other content than the
    // card's note.
    write({"home/IMG_1.JPG"});
    EXPECT_EQ(findCopy(0), "") << "it came without its note";
    ASSERT_TRUE(copyFile(at("card/IMG_1.WAV"), at("home/IMG_1.WAV")));
    EXPECT_EQ(findCopy(0), at("home/IMG_1.JPG"));
    EXPECT_THAT(WithNotes({card.pictures[0]}, {}, card), ElementsAre(card.pictures[0], at("card/IMG_1.WAV")));
    // The second argument lists pictures that stay. IMG_1.TIF shares the note, so the note has to
    // stay with it.
    EXPECT_THAT(WithNotes({card.pictures[0]}, {at("card/IMG_1.TIF")}, card), ElementsAre(card.pictures[0]));
}
