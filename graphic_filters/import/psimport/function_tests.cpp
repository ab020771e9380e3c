/*
 * Parses definitions from PostScript text and compares the results of functions and colour spaces
 * with values that can be worked out by hand. Both tests go through tables of cases, and each
 * failure names the definition it belongs to.
 */
#include "graphic_filters/import/psimport/color_space.h"

#include <gtest/gtest.h>

namespace {
Value parsed(std::string_view text) {
    EventLine line(text);
    Value value = line.value();
    EXPECT_FALSE(line.failed()) << text;
    return value;
}
} // namespace

TEST(Function, GivesWhatPostScriptGives) {
    struct Case {
        const char* definition;
        std::vector<double> inputs, outputs;
    };
    // In the first case 0.5 squared is 0.25, so the outputs are 1 - 0.25 and 0.25 * 10. In the
    // sampled one the rows are equal, so only the first input matters. Procedures that fail, for
    // example by an unknown operator, an empty stack or a division by zero, give no outputs.
    for (const auto& [definition, inputs, outputs] :
         {Case{"<< /FunctionType 2 /Domain [ 0 1 ] /C0 [ 1 0 ] /C1 [ 0 10 ] /N 2 >>", {0.5}, {0.75, 2.5}},
          Case{"<< /FunctionType 3 /Domain [ 0 1 ] /Bounds [ 0.5 ] /Encode [ 0 1 1 0 ] /Functions [ "
               "<< /FunctionType 2 /Domain [ 0 1 ] /N 1 >> << /FunctionType 2 /Domain [ 0 1 ] /N 1 >> ] >>",
               {0.75},
               {0.5}},
          Case{"<< /FunctionType 0 /Domain [ 0 1 0 1 ] /Range [ 0 1 ] /Size [ 2 2 ] /BitsPerSample 8 /DataSource "
               "<00ff00ff> >>",
               {0.25, 0.5},
               {0.25}},
          Case{"[ { 2 mul } { pop 7 } ]", {3}, {6, 7}},
          Case{"{ dup 0.5 gt { 1 exch sub } { dup mul } ifelse }", {0.75}, {0.25}},
          Case{"{ dup 0.5 gt { 1 exch sub } { dup mul } ifelse }", {0.5}, {0.25}},
          Case{"{ 1 2 3 4 3 1 roll 2 index 2 copy }", {}, {1, 4, 2, 3, 4, 3, 4}},
          Case{"{ 7 2 idiv exch 30 sin }", {9}, {3, 9, 0.5}}, Case{"{ findfont }", {1}, {}},
          Case{"{ pop pop pop }", {1}, {}}, Case{"{ 1 0 div }", {}, {}}}) {
        const std::vector<double> found = Function(parsed(definition))(inputs);
        ASSERT_EQ(found.size(), outputs.size()) << definition;
        for (size_t i = 0; i < outputs.size(); ++i)
            EXPECT_NEAR(found[i], outputs[i], 1e-9) << definition;
    }
}

TEST(ColorSpace, LeadsToRedGreenAndBlue) {
    struct Case {
        const char* definition;
        std::vector<double> parts;
        COLORREF color;
    };
    // For CMYK, 0.2 black leaves 0.8 * 255 = 204 of red. The component 2 is limited to 1, and
    // index 9 to the last entry, 1. The procedure for Gold turns 1 into 0 0 1 0, which is pure
    // yellow.
    for (const auto& [definition, parts, color] :
         {Case{"/DeviceGray", {0.5}, RGB(128, 128, 128)}, Case{"/DeviceCMYK", {0, 1, 1, 0.2}, RGB(204, 0, 0)},
          Case{"[ /ICCBased << /N 3 >> ]", {1, 0, 2}, RGB(255, 0, 255)},
          Case{"[ /Indexed /DeviceRGB 1 <0000001122ff> ]", {1}, RGB(0x11, 0x22, 0xFF)},
          Case{"[ /Indexed /DeviceRGB 1 <0000001122ff> ]", {9}, RGB(0x11, 0x22, 0xFF)},
          Case{"[ /Separation (Gold) /DeviceCMYK { 0 exch 0 exch 0 } ]", {1}, RGB(255, 255, 0)},
          Case{"[ /CIEBasedABC << /DecodeABC [ { [ 0 1 ] exch get } { [ 0 1 ] exch get } { [ 0 1 ] exch get } ] "
               "/MatrixABC "
               "[ 0.4124 0.2126 0.0193 0.3576 0.7152 0.1192 0.1805 0.0722 0.9505 ] /WhitePoint [ 0.9505 1 1.089 ] >> ]",
               {1, 1, 1},
               RGB(255, 255, 255)},
          Case{"[ /Unheard ]", {1}, RGB(255, 255, 255)}})
        EXPECT_EQ(ColorSpace(parsed(definition)).color(parts), ColorValue::rgb(color)) << definition;
}
