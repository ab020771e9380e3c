/*
 * Walks through a folder in its order and appends the files that the settings ask for, entering
 * subfolders at the place where they occur. One Collection serves the whole walk, so all levels
 * share the slide list, the chain of entered folders, the known audio notes and the stop flag. If
 * both pictures and sounds are shown, each folder is first searched for pictures, so that their
 * notes can be left out when its files are taken.
 */
#include "photo_browser/browser/slide_collection.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "browser_core/folders.h"
#include "photo_browser/files/side_files.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {
class Collection {
public:
    Collection(const SlideShowSettings& settings, const CItemSelection& selection, SlideList& slides,
               const std::function<bool()>& goOn)
        : settings(settings)
        , selection(selection)
        , slides(slides)
        , goOn(goOn) {}

    void Walk(KpxFolder folder) {
        KpxItemInfo info;
        const bool hasPath = KpxFolderGetItemInfo(folder, nullptr, &info, KpxSkipIcons);
        // Pushed even without a path, so that the pop at the end always removes this folder's own
        // entry.
        above.push_back(hasPath ? info.path : "");
        findNotes(folder);
        for (KpxItem item = nullptr; !isStopped && (item = KpxFolderGetNextItem(folder, item));) {
            if (!KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) continue;
            if (info.kind == KpxItemInfo::file)
                take(folder, item, info);
            else if (settings.Takes(SlideScope::SubFolders) && info.kind != KpxItemInfo::virtualItem)
                walkInside(folder, item, info.targetPath);
            // A stop inside a subfolder is kept, and goOn isn't asked again on the way out.
            isStopped = isStopped || !goOn();
        }
        above.pop_back();
    }
    // Index in the slide list, or -1 as long as no selected file has been taken.
    int firstSelected = -1;
    bool isStopped = false;

private:
    // Audio notes are played with their pictures. They would be heard again as slides of their own.
    void findNotes(KpxFolder folder) {
        if (!settings.show.sound || !settings.Shows(KpxBitmap)) return;
        KpxItemInfo info;
        std::vector<std::string> sounds;
        for (KpxItem item = nullptr; (item = KpxFolderGetNextItem(folder, item));) {
            if (!isWanted(item) || !KpxFolderGetItemInfo(folder, item, &info, KpxSkipIcons)) continue;
            const int type = KpxFolderGetImageType(folder, item);
            // The key is the lower-case path without its ending: "/a/IMG_1.JPG" gives "/a/img_1",
            // which also fits "/a/img_1.wav".
            if (type == KpxBitmap) pictures.insert(lowerText(path::withExtension(info.targetPath, "")));
            if (type == KpxAudio) sounds.emplace_back(info.targetPath);
        }
        // Sounds that were selected without any picture are meant themselves.
        if (settings.Takes(SlideScope::Selected) && pictures.empty()) return;
        // The note of a photograph that was sorted out stays with its raw file, which isn't shown.
        for (const std::string& file : RawFilesBeside(sounds))
            if (IsFromCamera(file)) // not an ".xmp"
                pictures.insert(lowerText(path::withExtension(file, "")));
    }
    bool isNote(const std::string& sound) const {
        // Only ".wav" files count as notes. Other sounds remain slides, even beside a picture of
        // the same name.
        return path::hasExtension(sound, ".wav") && pictures.contains(lowerText(path::withExtension(sound, "")));
    }
    bool isWanted(KpxItem item) const { return !settings.Takes(SlideScope::Selected) || selection.IsSelected(item); }

    void take(KpxFolder folder, KpxItem item, const KpxItemInfo& info) {
        if (!*info.targetPath || !isWanted(item)) return;
        const int type = KpxFolderGetImageType(folder, item);
        if (!settings.Shows(type) || (type == KpxAudio && isNote(info.targetPath))) return;
        // Must precede append(): with four slides so far, this one gets index 4.
        if (selection.IsSelected(item) && firstSelected < 0) firstSelected = int(slides.size());
        slides.append({info.targetPath, info.path});
    }

    // Compares only with the folders on the way down, so a folder linked from two separate places
    // is collected at both.
    void walkInside(KpxFolder folder, KpxItem item, const std::string& path) {
        // Skips folders that contain themselves through a link.
        if (std::ranges::any_of(above, [&](const std::string& each) { return path::sameFile(each, path); })) return;
        const KpxFolder inside = KpxFolderOpenFromItem(folder, item, true);
        if (!inside) return;
        KpxFolderAdvise(inside, nullptr);
        KpxFolderRescan(inside);
        Walk(inside);
        // Closed only after Walk(), which still uses its items.
        KpxFolderClose(inside, false);
    }

    // These four refer to the caller's objects, so a Collection mustn't outlive them.
    const SlideShowSettings& settings;
    const CItemSelection& selection;
    SlideList& slides;
    const std::function<bool()>& goOn;
    // Paths from the first folder down to the current one.
    std::vector<std::string> above;
    std::unordered_set<std::string> pictures; // without their extensions
};
} // namespace

bool CollectSlides(KpxFolder folder, const CItemSelection& selection, SlideShowSettings& settings, SlideList& slides,
                   const std::function<bool()>& goOn) {
    Collection collection(settings, selection, slides, goOn);
    collection.Walk(folder);
    // Stays -1 if no selected file was taken. For other scopes, the start index isn't touched.
    if (settings.Takes(SlideScope::Folder)) settings.show.startIndex = collection.firstSelected;
    return !collection.isStopped;
}
