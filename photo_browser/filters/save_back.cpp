#include "photo_browser/filters/save_back.h"

#include <algorithm>
#include <cerrno>

#include "KPX5Res_filters_ids.h"
#include "browser_core/formats.h"
#include "imaging/codecs/color_profile.h"
#include "imaging/core/formats.h"
#include "imaging/core/image_info.h"
#include "imaging/core/image_sources.h"
#include "imaging/core/images.h"
#include "imaging/core/pages.h"
#include "imaging/core/saving.h"
#include "imaging/effects/colors/depths.h"
#include "imaging/effects/transparency.h"
#include "imaging/metadata/audio_notes.h"
#include "imaging/metadata/exif_files.h"
#include "imaging/metadata/larger_files.h"
#include "imaging/metadata/saving_again.h"
#include "imaging/metadata/text_description.h"
#include "interface/modal_state.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/folders.h"
#include "photo_browser/base/image_depth.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/filters/convert_dialogs.h"
#include "photo_browser/filters/filter_dialog.h"
#include "photo_browser/filters/target_files.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/shell/companions.h"
#include "platform/shell/failure_reason.h"
#include "platform/shell/trash.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

namespace {
bool isGrey(HIMAGE image) {
    const BITMAPINFO* info = KBLGetBitmapInfoHeader(image);
    return info && IsGrayRampPalette({info->bmiColors, 256});
}

bool hasColors(HIMAGE image) { // of 24 bits
    for (int y = 0; y < KBLHeight(image); ++y) {
        const uint8_t* pixel = KBLGetBits(image) + size_t(y) * size_t(KBLGetScanBytes(image));
        for (const uint8_t* const end = pixel + 3 * KBLWidth(image); pixel < end; pixel += 3)
            if (pixel[0] != pixel[1] || pixel[1] != pixel[2]) return true;
    }
    return false;
}

bool isGreyFile(const tagKxlFormatInfo& format) {
    return format.colorMode == format.greyFromWhite || format.colorMode == format.grey;
}

// The picture of a grey file may have colours after the change.
void makeRoomForColors(HIMAGE image, tagKxlFormatInfo& format) {
    if (isGreyFile(format) && KBLbpp(image) == 24 && hasColors(image)) format.colorMode = format.rgb;
}

// Whether a page of a grey file is still grey, although the change has given it true colours.
bool isStillGrey(HIMAGE page) {
    tagKxlFormatInfo own;
    KxlGetFormatInfo(page, own);
    return isGreyFile(own) && KBLbpp(page) == 24 && !KBLIsImageTransparent(page) && !hasColors(page);
}

bool hasGreyPages(HIMAGE image) {
    for (int page = 1; page <= KblGetPageCount(image); ++page)
        if (isStillGrey(KblGetPage(image, page))) return true;
    return false;
}

OwnedImage withGreyPages(HIMAGE image) {
    return ChangedPages(image, [](HIMAGE page) {
        OwnedImage saved =
            isStillGrey(page) ? convertColors(page, 8, {.grey = true}) : OwnedImage(KBLCreateImageFrom(page, false));
        KblTransferFormatData(page, saved.get());
        KblTransferExifData(page, saved.get());
        return saved;
    });
}

std::string formatName(int format) {
    KblFormatRecord record;
    return format && KBLGetFormatName(format, &record) ? record.name : GetAppText(UnknownFormat);
}

enum class Colors { Fewer, OtherFormat, Cancelled };

// Doesn't ask if there is no policy.
Colors askColors(const std::string& path, HWND owner, DepthPolicy* policy) {
    if (!policy || *policy == DepthPolicy::Convert) return Colors::Fewer;
    if (*policy == DepthPolicy::AskFormat) return Colors::OtherFormat;
    const ModalScope modal(owner);
    CConvertChoiceDialog question(owner, std::string(path::fileName(path)));
    if (question.DoModal() != IDOK) return Colors::Cancelled;
    const bool fewer = question.choice == 0;
    if (question.remembers) *policy = fewer ? DepthPolicy::Convert : DepthPolicy::AskFormat;
    return fewer ? Colors::Fewer : Colors::OtherFormat;
}

// Saving the picture again uses the format that the user has chosen. Metadata that the user has left out are dropped.
void followSaved(HIMAGE saved, HIMAGE picture, CameraData data) {
    KblTransferFormatData(saved, picture);
    for (int page = KblGetPageCount(picture); data == CameraData::Drop && page > 0; --page)
        KblDropAllButProfile(KblGetPage(picture, page));
}
} // namespace

bool ChooseTarget(SavingPlan& plan, const std::string& path, HWND owner, const IsTakenPath& isTaken) {
    std::string extension;
    const bool isKnown = GetExportFormatExtension(extension, plan.format.format);
    plan.target = isKnown ? WithFormatExtension(path, extension) : path;
    if (!isTaken(plan.target)) {
        plan.atTarget = AtTarget::Nothing;
        const std::string folder = path::parent(plan.target);
        return !IsTrash(folder) || CheckFolderWritable(folder, owner);
    }
    plan.atTarget = IsSamePlace(plan.origin, plan.target) ? AtTarget::Itself : AtTarget::OtherFile;
    if (plan.target == path) return true;
    const std::string question = formatText(GetAppText(ReplaceOtherPicture), {path::fileName(plan.target)});
    return AppMessageBox(owner, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) == IDYES;
}

SaveAnswer PlanSaveBack(HIMAGE image, const std::string& path, HWND owner, DepthPolicy* policy,
                        const IsTakenPath& isTaken, SavingPlan& plan) {
    if (!image || path.empty()) return SaveAnswer::Failed;
    ChosenFormat choice;
    KxlGetFormatInfo(image, choice.format);
    makeRoomForColors(image, choice.format);
    std::string extension;
    const bool canWrite = choice.format.format && GetExportFormatExtension(extension, choice.format.format);
    Colors colors = canWrite ? Colors::Fewer : Colors::OtherFormat;
    if (!canWrite) {
        const std::string text = formatText(GetAppText(FormatNotWritten), {formatName(choice.format.format)});
        AppMessageBox(owner, text, MB_ICONWARNING);
    } else if (!abilitiesOf(choice.format.format).holds(KBLbpp(image), KBLbpp(image) == 8 && isGrey(image))) {
        colors = askColors(path, owner, policy);
        plan.reducesColors = colors == Colors::Fewer;
    } else {
        plan.reducesColors = choice.format.format == gifFormat && KBLGetImageTransparentImageEx(image);
    }
    if (colors == Colors::Cancelled) return SaveAnswer::Cancelled;
    if (colors == Colors::OtherFormat) {
        // Starts with PNG if the file's own format can't hold the colours, and for transparent pictures, else with the
        // format chosen last.
        choice.format = {.format = canWrite || KBLIsImageTransparent(image) ? pngFormat : 0};
        if (!AskFormatOptions(owner, image, choice)) return SaveAnswer::Cancelled;
        plan.image = std::make_shared<OwnedImage>(std::move(choice.image));
        if (choice.data == CameraData::Drop) plan.data = choice.data;
    }
    plan.isChanged = !plan.image;
    plan.format = choice.format;
    plan.origin = path;
    plan.target = path;
    return plan.isChanged || ChooseTarget(plan, path, owner, isTaken) ? SaveAnswer::Saved : SaveAnswer::Cancelled;
}

// A camera data file beside the target may describe the picture that was replaced.
static bool takeTextsAlong(const SavingPlan& plan) {
    const bool drops = plan.data == CameraData::Drop;
    if (drops || plan.atTarget != AtTarget::Itself) partFromReplaced(plan.target);
    const std::string texts = plan.origin + cameraDataEnding;
    const bool holdsTexts = plan.format.format == jpegFormat || plan.format.format == tiffFormat;
    if (plan.origin.empty() || drops || holdsTexts || !fileExists(texts)) return true;
    return path::sameFile(plan.origin, plan.target) ||
           copyFile(texts, plan.target + cameraDataEnding, Existing::replace);
}

static bool write(const SavingPlan& plan, HIMAGE image) {
    const Film film = plan.data == CameraData::Drop ? Film::goes : Film::stays;
    if (plan.isChanged) return KblSaveImageAgain(plan.target.c_str(), image, &plan.format, film);
    if (plan.atTarget == AtTarget::Itself)
        return KblSaveImageWithExif(nullptr, plan.target.c_str(), image, &plan.format);
    const Existing existing = plan.atTarget == AtTarget::Nothing ? Existing::keep : Existing::replace;
    return KxlSaveImageAs(plan.target, image, plan.format, existing);
}

// The copy gets the second only. Its fraction stays, since previews are found by the size and time of a file, and the
// next conversion may give a file of the same size.
static void takeTimeAlong(const std::string& from, const std::string& to) {
    constexpr uint64_t second = 10'000'000;
    const auto old = fileInfo(from), copy = fileInfo(to);
    if (old && copy) (void)setFileTimes(to, {old->written.ticks / second * second + copy->written.ticks % second});
}

static bool takeNoteAlong(const std::string& from, const std::string& to) {
    std::string note;
    if (!KblGetAssociatedAudioName(from.c_str(), note)) return true;
    const std::string copy = path::withExtension(to, soundEnding);
    // An embedded note is written directly to its place: a copy of a temporary file could be read by this user only.
    if (note.empty()) return !IsExistingFile(copy) && KxlJpegExtractAudio(from.c_str(), copy.c_str());
    const bool isSound = path::hasExtension(note, soundEnding); // a picture can name any file as its note
    return !isSound || copyFile(note, copy);
}

// Does what the new file can't do itself: tell when the picture was taken, and play its audio note. A date that is left
// out with the camera data isn't given away by the file time either. Scans without such data keep their old time.
static bool completeCopy(const SavingPlan& plan) {
    const bool dropsData = plan.data == CameraData::Drop;
    int hasNote = 0;
    KblImageTextDescription told;
    KblDetectImageExtensions((dropsData ? plan.origin : plan.target).c_str(), nullptr, nullptr, &hasNote, &told);
    if (!told.timeTaken.ticks) takeTimeAlong(plan.origin, plan.target);
    return hasNote || dropsData || takeNoteAlong(plan.origin, plan.target);
}

bool CarryOut(const SavingPlan& plan, HIMAGE image) {
    KxlTakeRefusal(); // forgets the reason of an earlier failure
    tagKxlFormatInfo own;
    KxlGetFormatInfo(image, own);
    // JPEG files become grey by their colour mode, others by the depth of their pixels.
    const bool becomesGrey = plan.isChanged && plan.format.format != jpegFormat && hasGreyPages(image);
    OwnedImage reduced;
    if (plan.reducesColors)
        reduced.reset(KblConvertImageToProperDepth(image, plan.format));
    else if (becomesGrey)
        reduced = withGreyPages(image);
    const HIMAGE saved = plan.reducesColors || becomesGrey ? reduced.get() : plan.image ? plan.image->get() : image;
    if (!saved || !write(plan, saved)) return false;
    if (plan.isChanged) {
        // Keeps the format that the picture was loaded with, since undoing the change must bring back its greys.
        own.flags &= ~uint32_t(own.incomplete);
        KxlSetFormatInfo(image, own);
    } else if (saved != image) {
        followSaved(saved, image, plan.data);
    }
    return takeTextsAlong(plan) && (plan.atTarget == AtTarget::Itself || completeCopy(plan));
}

std::string WhyNotSaved(const std::string& path, const std::optional<Error>& refusal) {
    const std::string name(path::fileName(path));
    // ETXTBSY: the new picture is on the disk, under another name.
    const UINT text = refusal && refusal->code == ETXTBSY ? FileRefused : PictureRefused;
    if (refusal) return formatText(GetAppText(text), {name, FailureReason(*refusal)});
    return formatText(GetAppText(PictureNotSaved), {name});
}

bool LosesFilm(HIMAGE image, const std::string& path, const SavingPlan& plan) {
    const bool stays = plan.isChanged && plan.data == CameraData::Keep && KblFilmFits(path.c_str(), image);
    return !stays && KblHasFilm(path.c_str());
}

bool LosesNote(const std::string& path, const SavingPlan& plan) {
    return plan.data == CameraData::Drop && KxlJpegHasAudio(path.c_str());
}

FileLoss LossOnReplacing(HIMAGE image, const std::string& path, const SavingPlan& plan) {
    tagKxlFormatInfo own;
    KxlGetFormatInfo(image, own);
    if (own.flags & tagKxlFormatInfo::incomplete) return FileLoss::RestOfDamaged;
    // Commands leave animations out, but the browser takes a new "a.jpg" on a server for a picture until it was opened.
    const bool isAnimation = own.format == gifFormat && KpxGetImageType(path.c_str()) == KpxAnimatedGif;
    if (isAnimation || KblHoldsMoreThanImages(path.c_str())) return FileLoss::FinerData;
    if (!LosesFilm(image, path, plan) && !LosesNote(path, plan)) return FileLoss::Nothing;
    return plan.data == CameraData::Drop ? FileLoss::FilmOrNote : FileLoss::Film;
}

bool AgreesToLoss(HWND owner, FileLoss loss, const std::string& path, AskedFor files) {
    constexpr struct {
        FileLoss loss;
        UINT one, many;
    } questions[] = {{FileLoss::RestOfDamaged, FileIncomplete, FilesIncomplete},
                     {FileLoss::FinerData, FileHoldsMore, FilesHoldMore},
                     {FileLoss::Film, FileHoldsFilm, FilesHoldFilms},
                     {FileLoss::FilmOrNote, FileHoldsSound, FilesHoldSounds},
                     {FileLoss::MoreThanShown, FilesLoseMore, FilesLoseMore}};
    const auto* const question = std::ranges::find(questions, loss, [](const auto& each) { return each.loss; });
    if (question == std::end(questions)) return true;
    const UINT text = files == AskedFor::OneFile ? question->one : question->many;
    return AppMessageBox(owner, formatText(GetAppText(text), {path::fileName(path)}),
                         MB_YESNO | MB_DEFBUTTON2) == IDYES; // so that pressing Enter loses nothing
}

bool AskFormatOptions(HWND owner, HIMAGE image, ChosenFormat& choice, bool formatFixed) {
    static int last = 0; // for many pictures, the user needn't choose the format each time
    if (!choice.format.format) choice.format.format = last;
    const ModalScope modal(owner);
    CFilterDlg dialog(owner, image, &choice.format, formatFixed);
    if (dialog.DoModal() != IDOK) return false;
    choice.format = dialog.GetChosenFormat();
    if (!formatFixed) last = choice.format.format;
    choice.data = dialog.GetChosenData();
    choice.image.reset(dialog.TakeResult());
    return true;
}
