// Edits the frame of a picture on the page.
#include "KVect5Res_tools_ids.h"
#include "drawing/geometry/shapes.h"
#include "drawing_tools/base/tool_server.h"
#include "drawing_tools/shapes/frame_tool.h"

namespace {
constexpr CLSID CLSID_BitmapTool = {0x1BE7FFE2, 0xDC7B, 0x11D2, {0x94, 0xBC, 0x00, 0x4F, 0x4E, 0x01, 0xA5, 0x2F}};

class CBitmapTool final : public CFrameTool {
public:
    CBitmapTool() { mode = EditMode::bitmap; }

private:
    HRESULT readRecord(tagVNXTRANSPORTHEADER& record) override {
        if ((record.type & recordCodeMask) != recordBitmap) return E_FAIL;
        // The tool can read several records in turn, so the body of an earlier one must not remain
        // if this one has none.
        body.reset(); // records of old drawings have none
        BitmapBody read;
        if (::readRecord(record, sizeof(ObjectRecordHead), read)) body = read;
        return S_OK;
    }
    HRESULT writeFrame(const ObjectFrame& changed) override {
        // A record that came without a body is written without one again. Otherwise the body goes
        // back as it was read, and only the frame changes.
        auto record =
            body ? makeShapeRecord(recordBitmap, changed, *body, {}) : makeObjectRecord(recordBitmap, changed, 0, {});
        return writeObject(record, KVect5Res_ids::ChangePicture);
    }
    OutlineHolder outline() const override {
        // The outline follows the four dragged corners, so it needn't be an upright rectangle.
        return OutlineHolder(
            CreateMegaPPLineAsRectangle(&dragged[0], &dragged[1], &dragged[2], &dragged[3], cornerPlain, 0));
    }
    std::optional<BitmapBody> body;
};

const ServedClass served(toolServer(), CLSID_BitmapTool, makeTool<CBitmapTool>);
} // namespace
