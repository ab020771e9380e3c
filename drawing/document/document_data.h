// The data of a drawing: pages (the first one is the master page), palettes, units, and the modified flag. The document
// component owns it and stores the settings; all editing goes through the component.
#pragma once

#include <functional>
#include <memory>

#include "common/drawing/document.h"
#include "drawing/document/document_settings.h"
#include "drawing/document/page_data.h"
#include "drawing/services/palette.h"

class CDocUnknown;
class CMapper;
class CPaintServer;

#pragma GCC visibility push(default)

class CKWDoc final : public CObjBase {
public:
    // With 0 pages not even a master page is created: all pages will be read from a file.
    CKWDoc(CDocUnknown* owner, int pages, bool marginGuidelines);
    ~CKWDoc() override;
    void InitDefaults(); // adds the palette "Standard" if there is no palette yet

    // ---- pages: number 0 is the master page ----
    CStdNode* AddPage(CStdNode* where, bool after); // null: inserts at the head if `after` is set, else at the end
    uint32_t GetPageNum(const CStdNode* page) const { return pages->GetAbsIndex(page); }
    CStdNode* GetPage(int number) const { return number < 0 ? nullptr : pages->GetNode(uint32_t(number)); }
    CStdNode* GetMasterPage() const { return pages->GetFirst(); }
    CStdNode* GetFirstPage() const; // the first one after the master page
    CStdNode* GetLastPage() const { return pages->GetLast(); }
    CStdNode* GetNextPage(CStdNode* page) const { return pages->GetNext(page); }
    CStdNode* GetPrevPage(CStdNode* page) const;
    int GetPageCount() const { return int(pages->GetCount()) - 1; } // excluding the master page
    CStdServer* GetPageServer() const { return pages.get(); }
    // Gives the page the same layers as the model: missing ones are added empty, surplus ones are deleted with their
    // objects.
    void MatchLayers(CPageData& page, const CPageData& model);
    CStdNode* AddLayer(CPageData& page, CStdNode* behind); // null: as the first layer
    uint32_t newLayerNumber() { return ++lastLayer; }

    // ---- objects ----
    // Takes over the reference. With a null `where` it inserts at the head if `after` is set, else at the end.
    CStdNode* AddObject(CStdNode* page, CStdNode* layer, CCustomObject* object, CStdNode* where, bool after);
    void DeleteObject2(CStdNode* node);
    CObjBase* RemoveObject(CStdNode* node); // returns it with its reference
    int CountPageObjects(int page) const;   // a group counts as one object

    // Calls the visitor for the objects of a page that match the WalkFlags, from the topmost one down, until it returns
    // true; *current is then that object. With behindGiven the walk starts below *current.
    using Visitor = std::function<bool(const tagOBJECTDATA& object)>;
    bool WalkPage(CStdNode* page, uint32_t flags, const Visitor& visit, tagOBJECTDATA* current) const;

    // ---- settings: stored in the component, changed through its special layers ----
    POINT GetOrigin() const;
    void SetOrigin(const POINT& origin);
    const tagCOLORDATALITE* GetPaperColor() const;
    const tagVNXGRIDSETTINGS* GetGuidelineData() const;
    const RECT* GetPageRect() const { return &sheet.page; }
    tagVNXDOCSETTINGS GetSettings() const;
    CSheetUnit& GetSheetUnit() { return sheet; }
    CUserUnit& GetUserUnit() { return unit; }
    void SetUserUnit(const CUserUnit& other) { unit = other; }

    int SetMPVisible(int shown);
    int GetMPVisible() const;
    int GetMPPrintable() const;
    int SetGridVisible(int shown);
    int GetGridVisible() const;
    int SetGridSnap(int snaps);
    int GetGridSnap() const;
    int SetGridType(int type);
    int GetGridType() const;
    int SetGridStep(int x, int y);
    int SetGridStep(POINT step) { return SetGridStep(step.x, step.y); }
    void GetGridStep(int& x, int& y) const;
    int SetGLVisible(int shown);
    int GetGLVisible() const;
    int SetGLLock(int locked);
    int GetGLLock() const;
    int SetGLSnap(int snaps);
    int GetGLSnap() const;
    int SetGLSnapRange(int range);
    int GetGLSnapRange() const;
    int SetMPGLVisible(int shown);
    int GetMPGLVisible() const;

    // ---- state ----
    void SetComment(const char* text); // null is ignored
    const char* GetComment() const { return comment ? comment->c_str() : nullptr; }
    bool IsDirty(bool includePristine) const { return dirty || (includePristine && pristine); }
    void SetDirty(bool changed);
    void SetUpdateCallback(IVnxDocument::ModifiedCallback callback, intptr_t value);
    IUnknown* GetKWDocIUnknown() const; // with a reference; null if there is no owner
    void SetKWDocIUnknown(CDocUnknown* newOwner) { owner = newOwner; }
    CPaintServer* GetPaintServer() const; // with a reference
    CPaintServer* views() const { return viewList.get(); }
    CMapper* GetMapper() const { return mapper.get(); }

    // ---- palettes ----
    int InsertPalette(CKWPalette* palette, int position); // takes over the reference; negative position: appends
    int DeletePalette(int index);
    int AddColorToPalette(int palette, int after, CColor* color); // takes over the reference
    int DeleteColorFromPalette(int palette, int index);
    int GetNumPalettes() const { return int(palettes->GetCount()); }
    CKWPalette* GetPalette(int index) const;
    CStdServer* GetPaletteServer() const { return palettes.get(); }
    int GetActivePalette() const { return activePalette; }
    int SetActivePalette(int index);
    int SetActivePalette(const CKWPalette* palette);

private:
    intptr_t property(int layer, int id) const;
    int setProperty(int layer, int id, intptr_t value);

    CDocUnknown* owner = nullptr;
    const Holder<CStdServer> pages = Holder<CStdServer>::take(new CStdServer);
    const Holder<CStdServer> palettes = Holder<CStdServer>::take(new CStdServer);
    CSheetUnit sheet;
    CUserUnit unit;
    std::unique_ptr<CMapper> mapper;
    Holder<CPaintServer> viewList;
    std::unique_ptr<std::string> comment;
    bool dirty = false;
    bool pristine = true;
    IVnxDocument::ModifiedCallback updated = nullptr;
    intptr_t updateValue = 0;
    int activePalette = 0;
    uint32_t lastLayer = 0;
};

#pragma GCC visibility pop
