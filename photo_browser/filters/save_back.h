// What other windows ask of the filter dialog's module: a changed picture is written over its file, and the user is
// asked in which format to save.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "imaging/core/image_types.h"
#include "imaging/core/owned_image.h"
#include "imaging/core/refusals.h"
#include "photo_browser/filters/filtered_pages.h"

enum class SaveAnswer { Failed = 0, Saved = 1, Cancelled = 3 };
// What happens when the file's format has fewer colours than the picture has now.
enum class DepthPolicy { Ask, Convert, AskFormat };

// In the file's own format and under its name, even where that says another one. Where the format can't be written the
// user chooses one, whose name the path then has, and whether camera data go along; it never replaces another file
// unasked. Colours are reduced as needed.
//
// In two steps: what is asked, on the main thread, and what takes time, on any. With a policy the user is asked about
// fewer colours, too; a remembered answer goes into it.
struct SavingPlan;
// What a file finds under its new name.
enum class AtTarget {
    Itself,   // written through its link, if it is one
    Nothing,  // if another program takes the name meanwhile, the saving fails with EEXIST
    OtherFile // that the user gives up: a link goes itself, and not what it leads to
};
// Whether a path is taken by a file, or by one that is being written.
using IsTakenPath = std::function<bool(const std::string& path)>;
SaveAnswer PlanSaveBack(HIMAGE image, const std::string& path, HWND owner, DepthPolicy* policy,
                        const IsTakenPath& isTaken, SavingPlan& plan); // Saved: it can be carried out
bool CarryOut(const SavingPlan& plan, HIMAGE image);
std::string WhyNotSaved(const std::string& path, const std::optional<Error>& refusal = KxlTakeRefusal());

// Gives the plan its target: the path with the format's extension, or as it is where it says the format already. False:
// there is such a file, and the user wants to keep it, or it would be a new one in the trash.
bool ChooseTarget(SavingPlan& plan, const std::string& path, HWND owner, const IsTakenPath& isTaken);

// What the file has and the picture hasn't that is to take its place.
enum class FileLoss { Nothing, RestOfDamaged, FinerData };
FileLoss LossOnReplacing(HIMAGE image, const std::string& path);
enum class AskedFor { OneFile, AllLikeIt };
bool AgreesToLoss(HWND owner, FileLoss loss, const std::string& path, AskedFor files = AskedFor::OneFile);

struct ChosenFormat {
    tagKxlFormatInfo format; // goes in as the dialog's start where it names one
    OwnedImage image;        // as it is to be saved
    CameraData data = CameraData::Keep;
};
struct SavingPlan {
    std::string target;
    AtTarget atTarget = AtTarget::Itself;
    tagKxlFormatInfo format;
    std::shared_ptr<OwnedImage> image; // the one to be saved, where it isn't the one that was asked about
    bool reducesColors = false;
    bool isChanged = false; // the picture of the file itself, which is written as finely as before
    CameraData data = CameraData::Keep;
    std::string origin = {}; // texts that lie beside this picture go along where the format has no place for them
};
// False: the user has cancelled. formatFixed: only its options can be chosen.
bool AskFormatOptions(HWND owner, HIMAGE image, ChosenFormat& choice, bool formatFixed = false);
