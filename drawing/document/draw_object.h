// What stands on a page: shapes, and the marks that begin and end groups.
#pragma once

#include <array>
#include <vector>

#include "drawing/geometry/outline.h"
#include "platform/geometry/matrix.h"
#include "platform/objects/unknown.h"

struct tagCOLORDATALITE;
struct tagOBJECTDATA;
struct tagVNXTRANSPORTHEADER;
class IVnxDrawContext;
class IVnxSelection;
class IVnxUIManager;
class IVnxView;

// What a style does for the object that refers to it.
enum StyleRole : uint32_t { fillRole = 1, penRole, shadowRole, transparencyRole, bitmapRole, textRole };

// A part of what an object shows: an outline that looks so by itself.
struct StyledShape {
    OutlineHolder outline;
    std::array<int32_t, 4> styles; // of the object's document, by StyleRole from fillRole on; -1: none
};

// A command of the host that may change what is selected.
struct ObjectCommand {
    int source = 0; // IVnxSelection::CommandSource
    IVnxView* view = nullptr;
    IVnxUIManager* manager = nullptr;
    int state = 0, item = 0; // of the manager
};

#pragma GCC visibility push(default)

// Objects keep uses of their styles in the document's style table. They belong to the document's thread; drawing
// threads may read them while the views are free to. Inside an undo step each change of a stored object is recorded,
// and the tools hear of it, but for Transform and Straighten: whoever asks for these tells of them.
class IVnxDrawObject : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE460, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Init(IUnknown* document) = 0; // once, before anything else
    virtual HRESULT GetClassID(CLSID* id) = 0;
    virtual int GetType() = 0;                                // one of ObjectKind
    virtual HRESULT Activate(bool /*shown*/) { return S_OK; } // its page is shown from now on, or no longer
    virtual HRESULT SetPlace(const tagOBJECTDATA* /*place*/) { return S_OK; } // it is stored there now; null: nowhere

    // Records of the object's own kind; every shape also gives its outline as a curve. S_FALSE: not that kind.
    enum RecordFlags : uint32_t { withoutStyles = 1 }; // and whoever loads such a record keeps its styles
    virtual HRESULT CanGiveRecord(uint32_t recordKind, uint32_t flags) = 0;
    virtual HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) = 0; // a refused record changes nothing
    virtual HRESULT GetDataSize(uint32_t recordKind, uint32_t* size, uint32_t flags) = 0; // kind 0: its own
    virtual HRESULT ReadData(uint32_t recordKind, uint32_t size, void* record, uint32_t flags) = 0;

    virtual HRESULT GetColor(uint32_t /*role*/, tagCOLORDATALITE* /*color*/) { return S_FALSE; } // S_FALSE: has none
    virtual int32_t GetStyle(uint32_t /*role*/) { return -1; } // by StyleRole; -1: none
    virtual HRESULT SetStyle(uint32_t /*role*/, int32_t /*style*/) { return E_NOTIMPL; }

    // The corners around the object, in order; S_FALSE: it has none.
    virtual HRESULT GetFrame(POINT* /*corners*/) { return S_FALSE; }
    virtual HRESULT SetFrame(const POINT* /*corners*/) { return S_FALSE; }
    // The second and third are quick, and often larger than what is seen; the last one has the shadow too.
    enum Extent { ownExtent = 1, withPen = 2, withShadow = 3, exactly = 4 };
    virtual HRESULT GetBounds(RECT* /*bounds*/, int /*extent*/) { return S_FALSE; } // S_FALSE: it covers nothing
    enum HitMode { visibleParts = 0, wholeArea = 2 }; // the second also where a shape isn't filled
    enum HitDetail : intptr_t { hitOutline = 1, hitInside = 8 };
    // Gives what of it was hit, also to null. S_FALSE: nothing was.
    virtual HRESULT HitTest(const POINT* /*point*/, int /*tolerance*/, int /*mode*/, intptr_t* /*detail*/) {
        return S_FALSE;
    }
    virtual HRESULT Transform(const tagTRANSFORMMATRIX2D* /*matrix*/) { return S_OK; }

    virtual HRESULT Straighten() { return S_FALSE; } // its frame stands upright again; S_FALSE: it did
    virtual HRESULT GetNodePoint(POINT* /*point*/) { return S_FALSE; } // a point of its outline, to mark it
    virtual HRESULT GetLine(POINT* /*ends*/) { return S_FALSE; } // both ends of a straight line; S_FALSE: it is none
    // S_FALSE: no such command. Tells whether it changed, and adds to the area what is to be drawn anew.
    virtual HRESULT Edit(const ObjectCommand& /*command*/, bool* /*changed*/, RECT* /*area*/) { return S_FALSE; }

    // Shows the object's values in the commands of the host. S_FALSE: not one object alone is selected.
    virtual HRESULT PublishCommands(IVnxSelection* /*selection*/, bool /*publish*/) { return S_FALSE; }

    virtual HRESULT Draw(IVnxDrawContext* /*context*/) { return S_OK; }
    virtual HRESULT GetShapes(std::vector<StyledShape>* /*shapes*/) {
        return S_FALSE;
    } // S_FALSE: it isn't made of outlines

    enum Ability : int { toBecomeShapes, toBeCombined }; // into curves that it isn't yet; with outlines of others
    virtual HRESULT CanDo(int /*ability*/) { return S_FALSE; }

    virtual HRESULT GetToolCLSID(CLSID* /*tool*/) {
        return S_FALSE;
    } // of the tool that edits it; S_FALSE: there is none
};

#pragma GCC visibility pop
