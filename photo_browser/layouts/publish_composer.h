// Fills pages with pictures as described by a template. The result is a drawing.
//
// Places are numbered across all pages, starting from 0; pages are numbered from 1. To be used on the main thread only.
// Errors have texts for the user.
#pragma once

#include <functional>
#include <optional>

#include "common/drawing/objects.h"
#include "common/drawing/views.h"
#include "drawing/document/undo.h"
#include "photo_browser/layouts/page_template.h"
#include "photo_browser/layouts/picture_reader.h"
#include "platform/base/file_stamp.h"
#include "platform/base/types.h"

class CAppContext;
struct MarksEvent;

// How a picture fits into its place.
struct PictureFit {
    enum Size : uint32_t { stretched, whole, trimmed };
    enum Turn : uint32_t { upright, turnedLeft, upsideDown, turnedRight, mirroredSideways, mirroredUpright };
    Size size = trimmed;
    Turn turn = upright;
    bool operator==(const PictureFit&) const = default;
};

class CPublishComposer {
public:
    explicit CPublishComposer(KpxContext previews) // `previews` is used for files that aren't pictures, such as films
        : reader(previews) {}
    ~CPublishComposer();
    CPublishComposer(const CPublishComposer&) = delete;
    CPublishComposer& operator=(const CPublishComposer&) = delete;

    Result<void> Initialize(); // to be called once, before all other functions

    struct Texts {
        std::string header, footer, title, description; // may contain placeholders like "{PAGE}"
    };
    void SetTexts(Texts newTexts);
    Result<void> OpenTemplate(const std::string& path); // starts again with a single empty page
    void Reset();                                       // removes all pages
    // Calls `make`, which makes other pages. If it returns false, the present pages and texts come back.
    bool ReplacePages(const std::function<bool()>& make);

    // ---- pages ----
    IVnxDocument* GetDocument() const { return document.get(); } // null if there are no pages
    int GetPageCount() const;
    bool InsertPageAfter(int page);
    bool DeletePage(int page); // fails for the only page
    void UpdatePageTexts();    // to be called after pages were added or deleted
    void UpdatePictureTexts(); // to be called after SetTexts()
    void HoldPage(int page);   // keeps its pictures in memory until ReleasePage() was called as often
    void ReleasePage(int page);

    // ---- places ----
    int GetPlacesPerPage() const { return int(layout.places.size()); }
    int GetPlaceCount() const { return int(placed.size()); }
    // Keeps the previous picture if it fails.
    Result<void> PlaceImage(int place, const std::string& path, PictureFit fit);
    void ExpectPictures(const std::vector<std::string>& paths);                  // reads them ahead
    bool IsReady(const std::string& path) const { return reader.IsReady(path); } // false: placing it may take long
    // Adds a page if `place` is the one after the last. `turns`: as PlaceTurned().
    Result<void> PlaceAutomatically(int place, const std::string& path, PictureFit::Size size, bool turns);
    // Rotates the picture if it doesn't have the orientation of the place.
    Result<void> PlaceTurned(int place, const std::string& path, PictureFit::Size size);
    bool ClearPlaceholder(int place);
    struct Placed {
        std::string path;
        PictureFit fit;
        bool isTurnedToFit = false; // PlaceTurned() has chosen the turn
    };
    const Placed* GetSlot(int place) const; // null if it is empty

    OwnedImage DrawTemplate(const std::string& path) const { return ::DrawTemplate(*services, path); }

    // ---- views of the pages ----
    Holder<IVnxView> CreatePreviewView(HWND window);
    struct PlaceRange {
        int first = 0, last = -1;
    };
    PlaceRange GetPageRange(IVnxView& view) const;                       // the places on the page that the view shows
    PlaceCorners GetPlaceholderCorners(IVnxView& view, int place) const; // in pixels of the view
    int current = -1;                                                    // the marked place; -1 if there is none

    void NoteSaved(const std::string& file); // to be called after the pages were saved
    // Passes the pages on to an editor. Returns false if that fails; then the composer keeps them.
    bool OpenInEditor(CAppContext& context);

private:
    struct Slot : Placed {
        tagOBJECTDATA object; // incomplete if the place is empty
    };
    const PlaceCorners& cornersOf(int place) const { return layout.places[size_t(place) % layout.places.size()]; }
    int pageOf(int place) const { return place / GetPlacesPerPage() + 1; }
    bool hasPlace(int place) const { return document && place >= 0 && place < GetPlaceCount(); }
    bool preparePage(int page);

    SIZE sizeIn(int place) const; // of the picture in this place
    PictureFit::Turn turnFor(int place, SIZE picture) const;
    int32_t pictureStyle(const Holder<IVnxStyleList>& styles, const std::string& path);
    std::optional<tagOBJECTDATA> insertPicture(int place, const std::string& path, PictureFit fit);
    void writePictureTexts(int place);
    void renumberPictures(int first); // updates the texts of moved pictures, since these may contain numbers
    void writeText(const std::vector<tagOBJECTDATA>& objects, const std::string& text);
    enum class LeftOut { End, Middle }; // of a text that is too long. Names of pictures often end with a number or time
    void writeShortened(const std::vector<tagOBJECTDATA>& objects, const std::string& text, LeftOut leftOut);
    bool hasRoom(const tagOBJECTDATA& object) const; // whether its text fits

    void drawMarks(IUnknown* source, const MarksEvent& event) const;
    void drawPlace(HDC dc, IVnxView& view, int place) const;

    PictureReader reader;
    Holder<IVnxLibraryServices> services;
    IVnxLibraryServices::ListenerHandle listener = nullptr;

    Holder<IVnxDocument> document;
    std::string savedAs;                 // the file with the present pages; "" if they have changed since
    std::optional<FileStamp> savedStamp; // of that file, since an editor may replace it later
    Holder<IVnxUndoManager> undo;
    CPageTemplate layout;
    std::vector<Slot> placed; // for the places of all pages
    Texts texts;
    SYSTEMTIME time; // used in texts
};
