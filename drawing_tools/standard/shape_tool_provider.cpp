/*
 * Registers a provider class with the tool server, through which documents get their tools.
 * LoadTools() starts the two tools that a document needs from the beginning, while Start() starts
 * the dragging tool for one shape. A shape is known by its index in one table, which GetInfo(),
 * GetIndex() and Start() share.
 */
#include "drawing_tools/standard/shape_tool_provider.h"

#include "KVect5Res_standard_ids.h"
#include "drawing/plugins/tool_providers.h"
#include "drawing/services/class_ids.h"
#include "drawing/services/host.h"
#include "drawing_tools/base/tool_classes.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/standard/standard_tool_host.h"
#include "drawing_tools/standard/view_tool.h"
#include "platform/objects/component.h"
#include "platform/windows/resources.h"

namespace {
namespace ids = KVect5Res_ids;

struct Shape {
    UINT picture;
    const CLSID* object;
};
// The order is part of the interface: GetIndex() returns fixed positions in this table, and
// Start() passes the position on to the tool. The entries from 4 on have the same object class, so
// only the index tells a flower from a cogwheel.
constexpr Shape shapes[] = {
    {ids::RectanglePicture, &CLSID_VnxRectangle}, {ids::SquarePicture, &CLSID_VnxRectangle},
    {ids::EllipsePicture, &CLSID_VnxEllipse},     {ids::CirclePicture, &CLSID_VnxEllipse},
    {ids::PolygonPicture, &CLSID_VnxStar},        {ids::StarPicture, &CLSID_VnxStar},
    {ids::FlowerPicture, &CLSID_VnxStar},         {ids::RosettePicture, &CLSID_VnxStar},
    {ids::CogWheelPicture, &CLSID_VnxStar},       {ids::WhirlPicture, &CLSID_VnxStar},
};

class CShapeToolProvider final : public Component<IVnxToolProvider> {
public:
    // The server counts living providers, so the constructor and destructor must stay a pair.
    CShapeToolProvider() { toolServer().count(true); }
    ~CShapeToolProvider() override { toolServer().count(false); }

    HRESULT Init(IVnxLibraryServices*, int32_t* refuses) override {
        if (refuses) *refuses = 0;
        return S_OK;
    }
    HRESULT Done(IVnxLibraryServices*) override { return S_OK; }

    HRESULT LoadTools(IVnxToolHost* host, ToolPosition* position) override {
        if (!host || !position) return E_INVALIDARG;
        // `position` is both input and output: the host writes where it put the first tool, and
        // the second goes behind that. If a tool doesn't start, its result is returned at once and
        // the rest aren't tried.
        for (const auto& tool : {Holder<IVnxTool>::take(new CStandardToolHost), Holder<IVnxTool>::take(new CViewTool)})
            if (const HRESULT result = host->StartTool(tool.get(), {}, nullptr, {*position, true}, position);
                result != S_OK)
                return result;
        return S_OK;
    }

    uint32_t GetCount() override { return std::size(shapes); }
    // Both outputs are optional. There is no text for a shape, so the caller gets null.
    HRESULT GetInfo(uint32_t index, HBITMAP* picture, const char** text) override {
        if (index >= std::size(shapes)) return E_INVALIDARG;
        if (picture) *picture = LoadBitmap(KmfGetResourceInstExt(), shapes[index].picture);
        if (text) *text = nullptr;
        return S_OK;
    }
    HRESULT GetIndex(uint32_t* index, const CLSID& object) override {
        // Polygons are looked up by a class ID of their own, although the table draws them with
        // the star class. Without this entry a polygon would find no shape.
        constexpr CLSID polygon = classIds::object(0x1BE7FFD4);
        constexpr std::pair<CLSID, uint32_t> usual[] = {
            {CLSID_VnxRectangle, 0}, {CLSID_VnxEllipse, 2}, {polygon, 4}, {CLSID_VnxStar, 5}};
        if (!index) return E_INVALIDARG;
        // Gives one usual shape for a class, so a rectangle yields 0 and never the square at 1. An
        // unknown class returns S_FALSE and leaves `*index` untouched.
        for (const auto& [id, shape] : usual) {
            if (id != object) continue;
            *index = shape;
            return S_OK;
        }
        return S_FALSE;
    }
    HRESULT Start(IVnxToolHost* host, uint32_t index, ToolPosition where, bool after, ToolPosition* started) override {
        if (!host || index >= std::size(shapes)) return E_INVALIDARG;
        const Holder<IVnxTool> tool = createTool(CLSID_ShapeDragTool);
        // The object's class alone can't tell a circle from an ellipse, so the tool also gets the
        // index of the shape.
        tagEVUSERINITTOOLDATA data{.meaning = startShape, .value = index};
        return tool ? host->StartTool(tool.get(), *shapes[index].object, &data, {where, after}, started) : E_FAIL;
    }
};

// Constructing this object while the library loads registers the class, so nothing needs to call
// it by name.
const ServedClass served(toolServer(), CLSID_ShapeToolProvider,
                         [] { return static_cast<IUnknown*>(new CShapeToolProvider); });
} // namespace
