#include "photo_browser/acquisition/card_folders.h"

#include <gmock/gmock.h>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/replace_file.h"
#include "platform/base/test_folder.h"

using testing::ElementsAre;

namespace {
struct Card : testing::Test {
    void write(std::initializer_list<const char*> names) const {
        for (const std::string name : names) {
            (void)createFolders(path::parent(at(name)));
            ASSERT_TRUE(replaceFile(at(name), name));
        }
    }
    std::string at(const std::string& name) const { return disk.path + "/" + name; }
    const TestFolder disk;
};
} // namespace

TEST_F(Card, PhotographsAreLookedForBeforeAllElse) {
    EXPECT_EQ(FindMediaFolder(disk.path, SearchDepth::Tree), "");
    EXPECT_EQ(FindCardFolder(disk.path, {}), disk.path) << "nothing better is known";
    write({"DCIM/102/CLIP.AVI", "ROOT.TIF"});
    EXPECT_EQ(FindMediaFolder(disk.path, SearchDepth::Tree), disk.path);
    write({"DCIM/103/IMG_1.JPG", "DCIM/104/IMG_2.JPG", "OLD/IMG_0.JPG"});
    EXPECT_EQ(FindMediaFolder(disk.path, SearchDepth::Tree), at("DCIM/103"));
    EXPECT_EQ(FindMediaFolder(at("DCIM"), SearchDepth::Folder), "");

    EXPECT_EQ(FindCardFolder(disk.path, {"/elsewhere", at("DCIM"), at("OLD"), at("DCIM/104")}), at("OLD"))
        << "it was used before and has pictures itself";
    EXPECT_EQ(FindCardFolder(at("DCIM"), {at("OLD")}), at("DCIM/103")) << "that one is on another volume";
}

TEST_F(Card, NotesKeepTheNamesOfTheirPictures) {
    write({"card/IMG_1.JPG", "card/IMG_1.WAV", "card/IMG_2.JPG", "card/Img_2.wav", "card/IMG_3.JPG", "card/ALONE.WAV",
           "home/img_1.wav", "home/IMG_3.JPG", "home/IMG_3 (1).JPG"});
    const CardFolder card{at("card"),
                          {at("card/IMG_1.JPG"), at("card/IMG_2.JPG"), at("card/IMG_3.JPG")},
                          {at("card/ALONE.WAV"), at("card/IMG_1.WAV"), at("card/Img_2.wav")}};
    const FileTransfer all = PlanTransfer(card.pictures, card, at("home"));
    EXPECT_THAT(all.targets, ElementsAre(at("home/IMG_1 (1).JPG"), at("home/IMG_1 (1).WAV"), at("home/IMG_2.JPG"),
                                         at("home/Img_2.wav"), at("home/IMG_3 (2).JPG")));
    EXPECT_EQ(all.sources.size(), all.targets.size());
    EXPECT_THAT(PlanTransfer({card.pictures[2]}, card, at("home")).sources, ElementsAre(card.pictures[2]))
        << "the notes of others stay";
}
