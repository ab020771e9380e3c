// For tests: draws with the mouse on the grid of a page. Two digits are a position on it: "31" is three steps to the
// right and one down.
#pragma once

#include <cctype>

#include "platform/base/text.h"
#include "platform/windows/test_window.h"
#include "v3_engine/base/archive.h"
#include "v3_engine/document/change.h"
#include "v3_engine/editing/edit_input.h"
#include "v3_engine/editing/editors.h"
#include "v3_engine/objects/polyline.h"

// Puts the document, its text styles and its pictures one after another into the same archive, so
// two states can be compared by their bytes.
inline std::vector<uint8_t> written(CV3DocData& document) {
    CV3Archive writer;
    writer.Record(document);
    document.GetTextStyles()->Exchange(writer); // including the numbers of their uses
    document.GetPictures()->Exchange(writer);
    return writer.TakeBytes();
}

// The fixture is also the view that the input and the editors work with. Members are built in the
// order in which they stand at the end of the class: `page` and `mapper` read from `document`, so
// it must come before them.
class OldPage : public testing::Test, protected V3EditView {
protected:
    // A step is 20 * 100 = 2000 document units. The digit 9 is 180 pixels from the edge, which is
    // still inside the window of 300.
    static constexpr int step = 20, unit = 100; // pixels of a step; document units in a pixel

    OldPage() {
        mapper.SetScale(25400 / unit, 1);
        mapper.SetRulerOrigin({0, 0});
        document.settings.gridX = document.settings.gridY = step * unit;
        document.ShowGrid(true);
    }
    // Editing ends here because the members are destroyed only after this body, and an editor
    // still changes the document when it goes.
    ~OldPage() override { stopEditing(document); }

    HWND GetWindow() const override { return window; }
    const CV3Mapper& GetMapper() const override { return mapper; }
    const std::shared_ptr<CV3PageNode>& GetPage() const override { return page; }
    void ScrollPixels(const SIZE&) override {}

    // "31" gives {6000, 2000}. Only the first two characters are read, so a longer text may be
    // passed.
    static POINT at(std::string_view digits) {
        return {(digits[0] - '0') * step * unit, (digits[1] - '0') * step * unit};
    }
    // The division drops remainders: 6999 units still give the digit 3.
    static std::string digitsOf(POINT point) {
        return std::to_string(point.x / (step * unit)) + std::to_string(point.y / (step * unit));
    }

    // A line as text: "00-30~32~52~50" has a straight link and a curve.
    static std::vector<PathNode> nodesOf(std::string_view text) {
        NodePath path;
        path.moveTo(at(text));
        for (text.remove_prefix(2); !text.empty();) {
            // A straight link takes three characters and a curve nine: in "~32~52~50" the points
            // begin at 1, 4 and 7.
            const bool isCurve = text[0] == '~';
            if (isCurve)
                path.curveTo(at(text.substr(1)), at(text.substr(4)), at(text.substr(7)));
            else
                path.lineTo(at(text.substr(1)));
            text.remove_prefix(isCurve ? 9 : 3);
        }
        return path.nodes;
    }
    static std::string textOf(const std::vector<PathNode>& nodes) {
        std::string text;
        // The sign before a point tells how the link that comes into it is drawn; a node without
        // such a link begins the line.
        for (const PathNode& node : nodes)
            text += (node.in == NodeLink::none ? "" : node.in == NodeLink::straight ? "-" : "~") + digitsOf(node.point);
        return text;
    }
    // All lines of the page as text, the lowest first.
    std::string lines() const {
        std::string all;
        for (const auto& layer : (*page)->layers)
            for (const auto& object : (*layer)->objects)
                if (const auto* line = dynamic_cast<const CV3Polyline*>(object->object.get()))
                    all += (all.empty() ? "" : " ") + textOf(line->GetNodes()) + (line->IsClosedShape() ? "!" : "");
        return all;
    }
    CV3Place insert(std::shared_ptr<CV3Object> object) {
        const CV3Place layer{page, (*page)->layers.GetFirst()->shared_from_this(), nullptr};
        // The returned place holds the node that the document made for the object, so it can be
        // given to an editor.
        return {page, layer.layer, document.InsertObject(layer, std::move(object), nullptr, false).shared_from_this()};
    }
    CV3Place insertLine(std::string_view nodes, bool closed = false) {
        const auto line = std::make_shared<CV3Polyline>();
        line->SetNodes(nodesOf(nodes), closed, nullptr);
        return insert(line);
    }

    bool mouse(UINT message, std::string_view digits, WPARAM keys = 0) {
        const POINT pixel = mapper.DocToDevicePoint(at(digits));
        // The position is packed as in a real mouse message, x in the low 16 bits and y above
        // them: pixel {20, 40} gives 40 * 65536 + 20. A negative x would spoil y with its sign
        // bits.
        return input.Process({window, message, keys, LPARAM(pixel.y << 16 | pixel.x)});
    }
    void press(std::string_view from, WPARAM keys = 0) { mouse(WM_LBUTTONDOWN, from, keys | MK_LBUTTON); }
    void move(std::string_view to, WPARAM keys = 0) { mouse(WM_MOUSEMOVE, to, keys | MK_LBUTTON); }
    // Windows reports the buttons as they are after the event, so the left one is missing here.
    void release(std::string_view to, WPARAM keys = 0) { mouse(WM_LBUTTONUP, to, keys); }
    void click(std::string_view where, WPARAM keys = 0) {
        press(where, keys);
        release(where, keys);
    }
    void drag(std::string_view from, std::string_view to, WPARAM keys = 0) {
        press(from, keys);
        move(to, keys);
        release(to, keys);
    }
    // Types letters, and keys that are written as signs: < and > are arrows, { and } the same with Shift, ^ and _ up
    // and down, [ and ] Home and End, the hyphen is Backspace, + is Delete.
    void write(std::string_view keys) {
        constexpr std::string_view signs = "<>{}^_[]-+";
        // Runs parallel to `signs`: "[" is at index 6 and so gives VK_HOME. A sign in this list
        // can't be typed as a letter.
        constexpr WPARAM codes[] = {VK_LEFT, VK_RIGHT, VK_LEFT, VK_RIGHT, VK_UP,
                                    VK_DOWN, VK_HOME,  VK_END,  VK_BACK,  VK_DELETE};
        for (size_t at = 0; at < keys.size();) {
            const size_t sign = signs.find(keys[at]);
            if (sign == std::string_view::npos)
                input.Process({window, WM_CHAR, nextCodePoint(keys, at)});
            else
                document.editor->Key(codes[sign], keys[at] == '{' || keys[at] == '}', false), ++at;
        }
    }
    void key(WPARAM code) { input.Process({window, WM_KEYDOWN, code}); }
    void loseMouse() { input.Process({window, WM_CAPTURECHANGED}); }

    TestWindow window{"page", {0, 0, 300, 300}, {.style = WS_VISIBLE | WS_POPUP}};
    CV3DocData document{CV3PageSetup()};
    std::shared_ptr<CV3PageNode> page = document.pages.GetAt(1)->shared_from_this();
    CV3Mapper mapper{document.GetMeasure(), CV3Unit::Of(CV3Unit::millimetres), {0, 0, 300, 300}};
    V3EditInput input{document, *this};
};
