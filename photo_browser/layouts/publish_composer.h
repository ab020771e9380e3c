// Pages that are filled with pictures as a template says. The result is a drawing.
//
// Places are numbered over all pages, from 0; pages from 1. Main thread only. Errors are for the user to read.
#pragma once

#include <functional>
#include <optional>

#include "common/drawing/objects.h"
#include "common/drawing/views.h"
#include "drawing/document/undo.h"
#include "photo_browser/layouts/page_template.h"
#include "photo_browser/layouts/picture_reader.h"
#include "platform/base/types.h"

class CAppContext;
struct MarksEvent;

// How a picture stands in its place.
struct PictureFit {
    enum Size : uint32_t { stretched, whole, trimmed };
    enum Turn : uint32_t { upright, turnedLeft, upsideDown, turnedRight, mirroredSideways, mirroredUpright };
    Size size = trimmed;
    Turn turn = upright;
    bool operator==(const PictureFit&) const = default;
};

class CPublishComposer {
public:
    explicit CPublishComposer(KpxContext previews) // for files that aren't pictures, such as films
        : reader(previews) {}
    ~CPublishComposer();
    CPublishComposer(const CPublishComposer&) = delete;
    CPublishComposer& operator=(const CPublishComposer&) = delete;

    Result<void> Initialize(); // once, before anything else

    struct Texts {
        std::string header, footer, title, description; // with names of what is known: "{PAGE}"
    };
    void SetTexts(Texts newTexts);
    Result<void> OpenTemplate(const std::string& path); // begins anew, with one empty page
    void Reset();                                       // no pages

    // ---- pages ----
    IVnxDocument* GetDocument() const { return document.get(); } // null: there are no pages
    int GetPageCount() const;
    bool InsertPageAfter(int page);
    bool DeletePage(int page); // not the only one
    void UpdatePageTexts();    // after pages have come or gone
    void UpdatePictureTexts(); // after SetTexts()
    void HoldPage(int page);   // its pictures stay ready to be shown, until it is released as often
    void ReleasePage(int page);

    // ---- places ----
    int GetPlacesPerPage() const { return int(layout.places.size()); }
    int GetPlaceCount() const { return int(placed.size()); }
    Result<void> PlaceImage(int place, const std::string& path, PictureFit fit); // a failure keeps what is there
    void ExpectPictures(const std::vector<std::string>& paths); // they are read ahead, since they are placed next
    bool IsReady(const std::string& path) const { return reader.IsReady(path); } // else to place it may take long
    // A new page comes when all are full; pictures that lie the other way than their place are turned if wished.
    Result<void> PlaceAutomatically(int place, const std::string& path, PictureFit::Size size, bool turns);
    Result<void> PlaceTurned(int place, const std::string& path, PictureFit::Size size); // so that it lies as its place
    bool ClearPlaceholder(int place);
    struct Placed {
        std::string path;
        PictureFit fit;
    };
    const Placed* GetSlot(int place) const; // null: it is empty

    OwnedImage DrawTemplate(const std::string& path) const { return ::DrawTemplate(*services, path); }

    // ---- what a view of them shows ----
    Holder<IVnxView> CreatePreviewView(HWND window);
    struct PlaceRange {
        int first = 0, last = -1;
    };
    PlaceRange GetPageRange(IVnxView& view) const;                       // of the places on the page that it shows
    PlaceCorners GetPlaceholderCorners(IVnxView& view, int place) const; // in its pixels
    int current = -1;                                                    // the place that is marked; -1: none

    // The pages belong to an editor then. False: it didn't take them, and they stay.
    bool OpenInEditor(CAppContext& context);

private:
    struct Slot : Placed {
        tagOBJECTDATA object; // incomplete: the place is empty
    };
    const PlaceCorners& cornersOf(int place) const { return layout.places[size_t(place) % layout.places.size()]; }
    int pageOf(int place) const { return place / GetPlacesPerPage() + 1; }
    bool hasPlace(int place) const { return document && place >= 0 && place < GetPlaceCount(); }
    bool preparePage(int page);

    SIZE sizeIn(int place) const; // of the picture there
    PictureFit::Turn turnFor(int place, SIZE picture) const;
    int32_t pictureStyle(const Holder<IVnxStyleList>& styles, const std::string& path);
    std::optional<tagOBJECTDATA> insertPicture(int place, const std::string& path, PictureFit fit);
    void writePictureTexts(int place);
    void renumberPictures(int first); // whose places have moved
    void writeText(const std::vector<tagOBJECTDATA>& objects, const std::string& text);
    void writeShortened(const std::vector<tagOBJECTDATA>& objects, const std::string& text);
    bool hasRoom(const tagOBJECTDATA& object) const; // for its text

    void drawMarks(IUnknown* source, const MarksEvent& event) const;
    void drawPlace(HDC dc, IVnxView& view, int place) const;

    PictureReader reader;
    Holder<IVnxLibraryServices> services;
    IVnxLibraryServices::ListenerHandle listener = nullptr;

    Holder<IVnxDocument> document;
    Holder<IVnxUndoManager> undo;
    CPageTemplate layout;
    std::vector<Slot> placed; // of all pages
    Texts texts;
    SYSTEMTIME time; // of the texts
};
