// The objects on a page: shapes, and the marks that begin and end groups.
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

// What an object uses a style for.
enum StyleRole : uint32_t { fillRole = 1, penRole, shadowRole, transparencyRole, bitmapRole, textRole };

// A part of an object: an outline with its own styles.
struct StyledShape {
    OutlineHolder outline;
    std::array<int32_t, 4> styles; // style ids in the object's document, by StyleRole from fillRole on; -1: none
};

// A command of the host that may change selected objects.
struct ObjectCommand {
    int source = 0; // IVnxSelection::CommandSource
    IVnxView* view = nullptr;
    IVnxUIManager* manager = nullptr;
    int state = 0, item = 0; // state and item of the manager
};

#pragma GCC visibility push(default)

// Objects keep their styles in use in the document's style table. They belong to the document's thread; drawing threads
// may read them while the views have access to the document. Inside an undo step an object records each change of
// itself and notifies the tools, except for Transform and Straighten, whose callers notify them.
class IVnxDrawObject : public IUnknown {
public:
    static constexpr IID iid = {0xC5AFE460, 0x5203, 0x11D2, {0x99, 0x7E, 0x00, 0x4F, 0x49, 0x03, 0xAB, 0x62}};
    virtual HRESULT Init(IUnknown* document) = 0; // must be called once, before all other functions
    virtual HRESULT GetClassID(CLSID* id) = 0;
    virtual int GetType() = 0;                                // one of ObjectKind
    virtual HRESULT Activate(bool /*shown*/) { return S_OK; } // called when its page is shown or hidden
    // Called when it was stored there or moved; null: removed.
    virtual HRESULT SetPlace(const tagOBJECTDATA* /*place*/) { return S_OK; }

    // Objects return records of their own kind; shapes also return their outline as a curve. S_FALSE: unsupported kind.
    enum RecordFlags : uint32_t { withoutStyles = 1 }; // loading such a record keeps the object's styles
    virtual HRESULT CanGiveRecord(uint32_t recordKind, uint32_t flags) = 0;
    virtual HRESULT WriteData(const tagVNXTRANSPORTHEADER* record) = 0; // on failure the object is unchanged
    // Kind 0: the object's own kind.
    virtual HRESULT GetDataSize(uint32_t recordKind, uint32_t* size, uint32_t flags) = 0;
    virtual HRESULT ReadData(uint32_t recordKind, uint32_t size, void* record, uint32_t flags) = 0;

    virtual HRESULT GetColor(uint32_t /*role*/, tagCOLORDATALITE* /*color*/) { return S_FALSE; } // S_FALSE: no colour
    virtual int32_t GetStyle(uint32_t /*role*/) { return -1; } // by StyleRole; -1: none
    virtual HRESULT SetStyle(uint32_t /*role*/, int32_t /*style*/) { return E_NOTIMPL; }

    // The four corners of the object's frame, in order. S_FALSE: it has no frame.
    virtual HRESULT GetFrame(POINT* /*corners*/) { return S_FALSE; }
    virtual HRESULT SetFrame(const POINT* /*corners*/) { return S_FALSE; }
    // withPen and withShadow are fast estimates, often too large. `exactly` includes the shadow.
    enum Extent { ownExtent = 1, withPen = 2, withShadow = 3, exactly = 4 };
    virtual HRESULT GetBounds(RECT* /*bounds*/, int /*extent*/) { return S_FALSE; } // S_FALSE: it is empty
    enum HitMode { visibleParts = 0, wholeArea = 2 }; // wholeArea: also hits unfilled shapes inside their outline
    enum HitDetail : intptr_t { hitOutline = 1, hitInside = 8 };
    // Returns a HitDetail; `detail` may be null. S_FALSE: not hit.
    virtual HRESULT HitTest(const POINT* /*point*/, int /*tolerance*/, int /*mode*/, intptr_t* /*detail*/) {
        return S_FALSE;
    }
    virtual HRESULT Transform(const tagTRANSFORMMATRIX2D* /*matrix*/) { return S_OK; }

    virtual HRESULT Straighten() { return S_FALSE; } // makes its frame upright; S_FALSE: it was upright already
    // A point of its outline, for the mark of a selected object.
    virtual HRESULT GetNodePoint(POINT* /*point*/) { return S_FALSE; }
    // Ends of a straight line; S_FALSE: it isn't a straight line.
    virtual HRESULT GetLine(POINT* /*ends*/) { return S_FALSE; }
    // S_FALSE: not a command of this object. Returns whether the object has changed, and adds the area to be redrawn.
    virtual HRESULT Edit(const ObjectCommand& /*command*/, bool* /*changed*/, RECT* /*area*/) { return S_FALSE; }

    // Shows the object's values in the host's commands. S_FALSE: the selection isn't a single object.
    virtual HRESULT PublishCommands(IVnxSelection* /*selection*/, bool /*publish*/) { return S_FALSE; }

    virtual HRESULT Draw(IVnxDrawContext* /*context*/) { return S_OK; }
    virtual HRESULT GetShapes(std::vector<StyledShape>* /*shapes*/) {
        return S_FALSE;
    } // S_FALSE: the object isn't made of outlines

    // Conversion into a curve; combination with the outlines of other objects.
    enum Ability : int { toBecomeShapes, toBeCombined };
    virtual HRESULT CanDo(int /*ability*/) { return S_FALSE; }

    virtual HRESULT GetToolCLSID(CLSID* /*tool*/) {
        return S_FALSE;
    } // class id of the tool that edits the object; S_FALSE: none
};

#pragma GCC visibility pop
