// Saves a changed picture to its own file, and asks for a format. Used by the filter dialog and by other windows.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "imaging/core/image_types.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/refusals.h"
#include "photo_browser/filters/filtered_pages.h"

enum class SaveAnswer { Failed = 0, Saved = 1, Cancelled = 3 };
// What to do if the format of the file can't hold all colours of the changed picture.
enum class DepthPolicy { Ask, Convert, AskFormat };

// Saving has two steps: PlanSaveBack() asks all questions and must be called on the main thread; CarryOut() writes the
// file, on any thread.
//
// The file keeps its format and its name, even if the extension belongs to another format. If that format can't be
// written, the user chooses another one, and whether to keep metadata; then the file gets the extension of the new
// format, and no other file is replaced without a question. Colours are reduced if necessary. With a policy the user is
// asked about that first, and the policy remembers the answer.
struct SavingPlan;
// What exists at the target path.
enum class AtTarget {
    Itself,   // the source file; if it is a link, the file it points to is written
    Nothing,  // no file; if another program creates one meanwhile, saving fails with EEXIST
    OtherFile // a file that the user agreed to replace; if it is a link, the link itself is replaced
};
// Whether a file exists at the path, or is being written there.
using IsTakenPath = std::function<bool(const std::string& path)>;
SaveAnswer PlanSaveBack(HIMAGE image, const std::string& path, HWND owner, DepthPolicy* policy,
                        const IsTakenPath& isTaken, SavingPlan& plan); // Saved: CarryOut() can be called
bool CarryOut(const SavingPlan& plan, HIMAGE image);
std::string WhyNotSaved(const std::string& path, const std::optional<Error>& refusal = KxlTakeRefusal());

// Sets the target of the plan: the path with the extension of the format, or unchanged if its extension already means
// that format. Returns false if the file exists and the user wants to keep it, or if it would be a new file in the
// trash.
bool ChooseTarget(SavingPlan& plan, const std::string& path, HWND owner, const IsTakenPath& isTaken);

// What gets lost if the image replaces the file according to the plan, which PlanSaveBack() may still have to complete.
enum class FileLoss { Nothing, RestOfDamaged, FinerData, Film, FilmOrNote, MoreThanShown };
FileLoss LossOnReplacing(HIMAGE image, const std::string& path, const SavingPlan& plan);
bool LosesFilm(HIMAGE image, const std::string& path, const SavingPlan& plan); // a film that is inside the JPEG file
bool LosesNote(const std::string& path, const SavingPlan& plan);               // an audio note inside it
enum class AskedFor { OneFile, AllLikeIt };
bool AgreesToLoss(HWND owner, FileLoss loss, const std::string& path, AskedFor files = AskedFor::OneFile);

struct ChosenFormat {
    tagKxlFormatInfo format; // the initial choice if its format isn't 0; then the user's choice
    OwnedImage image;        // the picture in the chosen format
    CameraData data = CameraData::Keep;
};
struct SavingPlan {
    std::string target;
    AtTarget atTarget = AtTarget::Itself;
    tagKxlFormatInfo format;
    std::shared_ptr<OwnedImage> image; // the picture to be saved, if it isn't the one passed to PlanSaveBack()
    bool reducesColors = false;
    bool isChanged = false; // the file's own picture was changed: it is saved with the file's own quality
    CameraData data = CameraData::Keep;
    // The source file: other files get its date and audio note. Its camera data file is copied if the target format
    // can't hold metadata.
    std::string origin = {};
};
// Returns false if the user cancels. formatFixed: the user can only change the options of the format.
bool AskFormatOptions(HWND owner, HIMAGE image, ChosenFormat& choice, bool formatFixed = false);
