/*
 * Converts components of CIE-based colours to red, green and blue for a display. The constructor
 * takes the decoding functions and matrices from the dictionary and fills in neutral values for
 * missing matrices. rgb() then applies them in a fixed order: decode, first matrix, decode, second
 * matrix, adaptation of the white point, display matrix and display curve. Results aren't clamped
 * here.
 */
#include "graphic_filters/import/psimport/calibrated_color.h"

namespace {
constexpr std::array displayWhite{0.9505, 1.0, 1.089};
constexpr std::array<double, 9> unchanged{1, 0, 0, 0, 1, 0, 0, 0, 1};
constexpr std::array<double, 9> toDisplay{3.2406, -0.9689, 0.0557, -1.5372, 1.8758, -0.2040, -0.4986, 0.0415, 1.0570};

// A missing key gives a Value without items, so its size differs from `count` and `other` is
// returned.
template <size_t count>
std::array<double, count> numbersOf(const Value& list, std::array<double, count> other) {
    const std::vector<double> numbers = list.numbers();
    if (numbers.size() == count) std::copy_n(numbers.begin(), count, other.begin());
    return other;
}

std::array<double, 3> multiplied(const std::array<double, 9>& matrix, const std::array<double, 3>& v) {
    std::array<double, 3> result{};
    for (size_t i = 0; i < 3; ++i)
        result[i] = matrix[i] * v[0] + matrix[3 + i] * v[1] + matrix[6 + i] * v[2];
    return result;
}

std::array<double, 3> decoded(const Function& decode, std::array<double, 3> parts) {
    const std::vector<double> result = decode(parts);
    if (result.size() == 3) std::copy_n(result.begin(), 3, parts.begin());
    return parts;
}

// Negative light takes the linear branch, so std::pow doesn't get a negative base, which would
// give NaN.
double forDisplay(double light) {
    return light <= 0.0031308 ? 12.92 * light : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
}
} // namespace

CalibratedColor::CalibratedColor(const Value& dictionary, bool isGray)
    : decodeParts(isGray ? Function(dictionary["DecodeA"]) : Function::each(dictionary["DecodeABC"]))
    , decodeLmn(Function::each(dictionary["DecodeLMN"]))
    , fromParts(numbersOf(dictionary["MatrixABC"], unchanged))
    , fromLmn(numbersOf(dictionary["MatrixLMN"], unchanged))
    , white(numbersOf(dictionary["WhitePoint"], displayWhite)) {
    if (!isGray) return;
    const Three column = numbersOf(dictionary["MatrixA"], Three{1, 1, 1});
    // Grey has one component. The other two columns become 0, so A = 0.5 with the default column
    // gives 0.5, 0.5, 0.5.
    fromParts = {column[0], column[1], column[2]};
}

std::array<double, 3> CalibratedColor::rgb(std::span<const double> parts) const {
    Three all{};
    const std::vector<double> decodedParts = decodeParts(parts);
    std::copy_n(decodedParts.begin(), std::min<size_t>(decodedParts.size(), 3), all.begin());
    Three seen = multiplied(fromLmn, decoded(decodeLmn, multiplied(fromParts, all)));
    // Maps the white of the colour space to that of the display: a white X of 0.9642 scales X by
    // 0.9505 / 0.9642, about 0.986.
    for (size_t i = 0; i < 3; ++i)
        seen[i] *= white[i] > 0 ? displayWhite[i] / white[i] : 1;
    Three result = multiplied(toDisplay, seen);
    for (double& part : result)
        part = forDisplay(part);
    return result;
}
