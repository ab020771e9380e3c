/*
 * Checks loading, painting, editing and saving of animations against a second program. The fixture
 * has ImageMagick's convert build a GIF with five frames, and KBLLoadImageFramesOffset() turns it
 * into a chain that is held by its first handle. What the painting functions draw must match the
 * full pictures that convert makes of the same file, and a saved copy must look to convert like
 * its source. Other tests break off loads, build a chain by hand, and copy pixels through a mask.
 */
#include "imaging/animation/frames.h"
#include "imaging/core/formats.h"

#include "imaging/codecs/test_foreign.h"
#include "imaging/core/images.h"
#include "imaging/core/loading.h"
#include "imaging/core/saving.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/fills.h"
#include "imaging/effects/previews.h"

namespace {
struct Frames : testing::Test {
    // Frames of different sizes and palettes, with transparent pixels and each kind of disposal.
    Frames() {
        pictures.run(
            "convert -delay 7 -loop 3 -size 64x48 xc:white -fill red -draw 'circle 20,20 35,20' "
            "-dispose none -write mpr:a +delete mpr:a "
            "\\( -size 20x20 plasma:blue-lime -colors 40 -repage +7+9 -set dispose previous -set delay 9 \\) "
            "\\( -size 30x20 xc:none -fill navy -draw 'circle 15,10 15,2' -repage +30+20 "
            "-set dispose background -set delay 11 \\) "
            "\\( -size 9x9 xc:black -repage +40+25 -set dispose none \\) "
            "\\( -size 64x48 xc:none -fill orange -draw 'rectangle 0,40 63,47' -set dispose none \\) #/in.gif");
    }
    OwnedImage load(const std::string& name) {
        return OwnedImage(KBLLoadImageFramesOffset(pictures.path(name).c_str(), 0, nullptr, nullptr));
    }
    // Coalescing turns each frame into the full picture on the screen at that moment, with the
    // earlier frames and their disposal applied. The helper files are overwritten by each call.
    Pixels coalesced(const std::string& name, int frame) {
        pictures.run("convert '#/" + name + "' -coalesce #/all.miff && convert '#/all.miff[" + std::to_string(frame) +
                     "]' #/one.png");
        return pictures.shown("one.png");
    }
    const ForeignPictures pictures;
};

TEST_F(Frames, LookAsOtherProgramsShowThem) {
    const OwnedImage animation = load("in.gif");
    ASSERT_EQ(KBLGetImageFramesNum(animation.get()), 5);
    int delays[9];
    EXPECT_EQ(KBLGetImageFramesDelay(animation.get(), delays, 9), 5);
    EXPECT_EQ(std::vector<int>(delays, delays + 3), (std::vector<int>{7, 9, 11}));
    // -loop 3 asks for three showings, while this count holds the repeats: 1 + 2.
    EXPECT_EQ(KBLGetImagesRepeatCycle(animation.get()), 2) << "beside the first time";

    const OwnedImage screen = createImage(64, 48, 24);
    KBLFillImageByRGBColor(screen.get(), 0xFFFFFF);
    for (int round = 0; round < 2; ++round) // the second round starts with the picture that the first one has left
        for (int frame = 0; frame < 5; ++frame) {
            KBLStretchBltFrame(screen.get(), 0, 0, 64, 48, animation.get(), frame, 0, 0, 64, 48, 1, 0, 0, 0xFFFFFF, 0);
            const ReadLock reading(screen.get());
            // The threshold leaves no room for errors: by the usual formula with a peak of 255,
            // one channel off by 1 among 64 x 48 x 3 values already gives about 88.
            EXPECT_GT(psnr(reading.pixels(), *coalesced("in.gif", frame)), 99) << round << ", " << frame;
        }
    const OwnedImage whole = createImage(64, 48, 24);
    KBLFillImageByRGBColor(whole.get(), 0xFFFFFF);
    // The third frame is cleared to the background when it is disposed of; keepLastFrame leaves it
    // standing, as the coalesced picture shows it.
    EXPECT_EQ(KBLRenderFrames(animation.get(), whole.get(), 0, 0, 0, 2, 0xFFFFFF, 0, 1), 1);
    EXPECT_GT(psnr(ReadLock(whole.get()).pixels(), *coalesced("in.gif", 2)), 99);
}

TEST_F(Frames, KeepEverythingInFiles) {
    const OwnedImage animation = load("in.gif");
    const HIMAGE second = KBLGetImageFramesImage(animation.get(), 1);
    tagKblFramesInfo info;
    // The structure starts from the stored values, because setting it writes more than the fields
    // edited here; that is how disposal 3 and left 7 survive to be checked below.
    ASSERT_EQ(KBLGetImageFramesInfo(second, &info), 1);
    // GIF stores extension data in sub-blocks of at most 255 bytes. The lengths used here cross
    // that limit (300 = 255 + 45) or hit it exactly (255, and 510 = 2 x 255).
    info.comment = std::string(300, 'c');
    info.frameTitle = "a|b";
    info.records.text = {.text = "Łódź"};
    info.records.text->values[143] = 9;
    info.records.control = {.first = std::string(255, '1'), .second = std::string(300, '2')};
    info.records.control->values[23] = -5;
    info.records.vector = {.metafile = std::vector<uint8_t>(600, 7)};
    info.records.vector->values[23] = 6;
    info.records.image.emplace();
    info.records.image->values[5] = 8;
    info.records.image->blocks[1].assign(510, 4);
    info.records.image->blocks[3] = {1, 2, 3, 4};
    info.records.image->array = {5, 6};
    ASSERT_EQ(KBLSetImageFramesInfo(second, &info), 1);
    const tagKblAnimateInfo all{.screenWidth = 64, .screenHeight = 48, .loopCount = 0, .animationText = "for all"};
    ASSERT_EQ(KBLSetAnimateInfo(animation.get(), &all), 1);

    // The same animation is saved in each round, so saving must leave it as it was.
    for (int flags : {0, 0x400, 0x80}) {
        ASSERT_EQ(KBLSaveImageFrames(animation.get(), pictures.path("out.gif").c_str(), gifFormat, flags, 0, nullptr,
                                     nullptr),
                  1);
        const OwnedImage back = load("out.gif");
        ASSERT_EQ(KBLGetImageFramesNum(back.get()), 5);
        tagKblFramesInfo read;
        KBLGetImageFramesInfo(KBLGetImageFramesImage(back.get(), 1), &read);
        EXPECT_EQ(read.comment, info.comment);
        EXPECT_EQ(read.frameTitle, "a]b");
        EXPECT_EQ(read.disposal, 3);
        EXPECT_EQ(read.left, 7);
        EXPECT_EQ(read.records.text->text, "Łódź");
        EXPECT_EQ(read.records.text->values, info.records.text->values);
        EXPECT_EQ(read.records.control->first, info.records.control->first);
        EXPECT_EQ(read.records.control->second, info.records.control->second);
        EXPECT_EQ(read.records.control->values, info.records.control->values);
        EXPECT_EQ(read.records.vector->metafile, info.records.vector->metafile);
        EXPECT_EQ(read.records.vector->values, info.records.vector->values);
        EXPECT_EQ(read.records.image->blocks, info.records.image->blocks);
        EXPECT_EQ(read.records.image->array, info.records.image->array);
        EXPECT_EQ(read.records.image->values, info.records.image->values);
        tagKblAnimateInfo readAll;
        EXPECT_EQ(KBLGetAnimateInfo(back.get(), &readAll), 1);
        EXPECT_EQ(readAll.loopCount, 0);
        EXPECT_EQ(readAll.animationText, "for all");
        // The structure still holds the texts of the second frame. The first frame has none, so
        // the call must empty them.
        KBLGetImageFramesInfo(back.get(), &read);
        EXPECT_EQ(read.frameTitle + read.comment, "");
        for (int frame = 0; frame < 5; ++frame)
            EXPECT_GT(psnr(*coalesced("out.gif", frame), *coalesced("in.gif", frame)), 99) << flags << ", " << frame;
    }
}

// Fits the callbacks of loading and saving alike; the object itself travels in user. The default
// of -1 matches no frame, since frames count from 0.
struct Watcher {
    int cancelAt = -1, breakAt = -1, calls = 0;
    static int watch(HIMAGE first, int frame, void* user) {
        auto& self = *static_cast<Watcher*>(user);
        ++self.calls;
        if (frame == self.breakAt) KBLBreakLoadImageFrames(first);
        return frame == self.cancelAt;
    }
};

TEST_F(Frames, AreLeftOutOfPreviews) {
    const OwnedImage preview(KBLLoadImagePreviewOffset(nullptr, pictures.path("in.gif").c_str(), 0, 64, 64, nullptr));
    EXPECT_EQ(KBLWidth(preview.get()), 64);
    EXPECT_EQ(KBLGetImageFramesNum(preview.get()), 1);
    KblLoadRequest third;
    third.request = requestAll | requestIndex;
    third.index = 2;
    const auto file = pictures.bytes("in.gif");
    MemoryStream stream(file);
    findCodec(gifFormat)->reader->read(stream, third, Transfer(Transfer::load));
    EXPECT_EQ(ReadLock(third.image.get()).pixels().width, 30);
}

TEST_F(Frames, StopWhenAsked) {
    // Breaking off during frame 2 keeps frames 0 to 2, while cancelling there gives up the whole
    // animation. The calls are compared before the save below, which goes on counting in the same
    // object.
    Watcher breaking{.breakAt = 2}, cancelling{.cancelAt = 2};
    const std::string path = pictures.path("in.gif");
    const OwnedImage part(KBLLoadImageFramesOffset(path.c_str(), 0, Watcher::watch, &breaking));
    EXPECT_EQ(KBLGetImageFramesNum(part.get()), 3);
    EXPECT_EQ(KBLLoadImageFramesOffset(path.c_str(), 0, Watcher::watch, &cancelling), kblCancelled);
    EXPECT_EQ(cancelling.calls, 3);
    const auto before = pictures.bytes("in.gif");
    // The part has three frames, so the save is cancelled at the last one. Even then the file at
    // the target path, which is the one the frames came from, must keep its bytes.
    EXPECT_EQ(KBLSaveImageFrames(part.get(), path.c_str(), gifFormat, 0, 0, Watcher::watch, &cancelling), -1);
    EXPECT_EQ(pictures.bytes("in.gif"), before);
}

TEST_F(Frames, AreAddedAndSplit) {
    // Plain handles, because each added frame passes to the chain. After the split each image must
    // be deleted on its own.
    HIMAGE animation = KBLCreateImage(8, 8, 8);
    const HIMAGE last = KBLCreateImage(1, 1, 8), first = KBLCreateImage(2, 2, 8), middle = KBLCreateImage(3, 3, 24);
    EXPECT_EQ(KBLGetAnimateInfo(animation, std::make_unique<tagKblAnimateInfo>().get()), 0);
    // The chain grows from [animation] to [animation, last], as 9 lies beyond the end, then to
    // [animation, middle, last] and [first, animation, middle, last]. From then on `first` stands
    // for the animation.
    EXPECT_EQ(KBLAddImageFrame(animation, last, 9), 1);
    EXPECT_EQ(KBLAddImageFrame(animation, middle, 1), 1);
    EXPECT_EQ(KBLAddImageFrame(animation, first, 0), 1);
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(KBLGetImageFramesImage(first, i), (std::vector{first, animation, middle, last}[size_t(i)]));
    EXPECT_EQ(KBLGetImageFramesImage(first, 4), 0);
    EXPECT_EQ(KBLSaveImageFrames(first, pictures.path("new.gif").c_str(), gifFormat, 0, 0, nullptr, nullptr), 1);
    EXPECT_EQ(KBLGetImageFramesNum(load("new.gif").get()), 4);
    EXPECT_EQ(KBLSplitAllImageFrame(first), 1);
    for (const HIMAGE image : {first, animation, middle, last}) {
        EXPECT_EQ(KBLGetImageFramesNum(image), 1);
        KBLDeleteImage(image);
    }
}

// With 8 and 24 bits, and partly outside the target.
TEST_F(Frames, AreCopiedThroughMasks) {
    const OwnedImage source = createImage(5, 1, 1), mask = createImage(5, 1, 1);
    // 0xF8 sets all five source pixels, 0x20 only pixel 2 of the mask. With x = -1, source pixel 0
    // falls outside and pixel 2 belongs to target column 1, which therefore stays black.
    WriteLock(source.get()).pixels().row(0)[0] = 0xF8;
    WriteLock(mask.get()).pixels().row(0)[0] = 0x20;
    for (int depth : {8, 24}) {
        const OwnedImage target = createImage(4, 2, depth);
        EXPECT_EQ(KBLRenderImageTo(target.get(), source.get(), mask.get(), -1, 1), 1);
        for (int x = 0; x < 4; ++x)
            EXPECT_EQ(colorAt(target.get(), x, 1), x == 1 ? 0 : 0xFFFFFFu) << x;
        EXPECT_EQ(colorAt(target.get(), 0, 0), 0u);
        EXPECT_EQ(KBLRenderImageTo(target.get(), source.get(), createImage(4, 1, 1).get(), 0, 0), 0);
    }
}
} // namespace
