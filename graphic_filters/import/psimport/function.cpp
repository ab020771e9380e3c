/*
 * Converts a parsed definition into tables once, and then evaluates it for any inputs. For sampled
 * and joined functions, the constructor sets `kind` only after it has checked the sizes that the
 * evaluation relies on; if a check fails, the function returns its inputs. Calling the function
 * selects the method by `kind` and limits the results to the range, except for identities and
 * arrays. Joined functions and arrays contain further functions, which are called in turn.
 */
#include "graphic_filters/import/psimport/function.h"

#include "graphic_filters/import/psimport/calculator.h"
#include "platform/base/numbers.h"

namespace {
// sampled() visits 2 to the power of the inputs corners, thus at most 256.
constexpr size_t mostInputs = 8, mostFunctions = 64;

// The limits are pairs: index 1 uses elements 2 and 3. A missing or reversed pair leaves the value
// unchanged, since std::clamp requires that the lower limit isn't above the upper one.
double clampTo(const std::vector<double>& limits, size_t index, double value) {
    if (limits.size() < 2 * index + 2 || !(limits[2 * index] <= limits[2 * index + 1])) return value;
    return std::clamp(value, limits[2 * index], limits[2 * index + 1]);
}

// An interval without width gives `toLow` instead of a division by zero. 0.75 from 0.5 to 1,
// mapped to 1 to 0, gives 0.5.
double mapped(double value, double fromLow, double fromHigh, double toLow, double toHigh) {
    return fromHigh == fromLow ? toLow : toLow + (value - fromLow) * (toHigh - toLow) / (fromHigh - fromLow);
}

// Anything but an array gives `other`; an empty array stays empty.
std::vector<double> numbersOr(const Value& list, std::vector<double> other) {
    return list.kind == Value::Array ? list.numbers() : std::move(other);
}

// Reads packed samples of 1 to 32 bits.
class BitReader {
public:
    BitReader(std::string_view bytes, int width)
        : bytes(bytes)
        , width(width) {}
    // Takes the highest bit first, and samples follow each other without padding: the bits 101
    // with a width of 3 give 5/7. Doesn't check for the end, so the caller has to ensure that
    // there is enough data.
    double next() { // from 0 to 1
        uint64_t value = 0;
        for (int i = 0; i < width; ++i, ++at)
            value = value << 1 | (uint8_t(bytes[at / 8]) >> (7 - at % 8) & 1);
        return double(value) / double((uint64_t(1) << width) - 1);
    }

private:
    std::string_view bytes;
    int width;
    size_t at = 0;
};
} // namespace

Function::Function(const Value& definition) {
    if (definition.kind == Value::Procedure) {
        kind = Procedure;
        procedure = std::make_shared<Value>(definition);
        return;
    }
    if (definition.kind == Value::Array && definition.items.size() <= mostFunctions) {
        kind = Several;
        for (const Value& item : definition.items)
            functions.emplace_back(item);
        return;
    }
    domain = definition["Domain"].numbers();
    range = definition["Range"].numbers();
    switch (int(definition["FunctionType"].numberOr(-1))) {
    case 0: {
        const std::vector<double> wanted = definition["Size"].numbers();
        const int bits = int(definition["BitsPerSample"].numberOr(8));
        const std::string& data = definition["DataSource"].text;
        CheckedSize total = range.size() / 2;
        for (double size : wanted) {
            if (!(size >= 1 && size < 1 << 20)) return;
            sizes.push_back(size_t(size));
            total = total * uint64_t(size);
        }
        // A sample has at least one bit, so a valid count can't exceed the bits of the data. This
        // limits the memory for `samples`. A table of 2 by 2 with one output and 8 bits needs 4
        // bytes.
        const auto count = total.upTo(uint64_t(data.size()) * 8);
        if (!count || !*count || bits < 1 || bits > 32 || *count * size_t(bits) > data.size() * 8 || sizes.empty() ||
            sizes.size() > mostInputs || domain.size() < 2 * sizes.size())
            return;
        kind = Sampled;
        BitReader reader(data, bits);
        for (size_t i = 0; i < *count; ++i)
            samples.push_back(float(reader.next()));
        encode = numbersOr(definition["Encode"], {});
        encode.resize(encode.size() / 2 * 2);
        // An input without its own pair covers its whole table, for example 0 to 3 for 4 samples.
        for (size_t i = encode.size() / 2; i < sizes.size(); ++i)
            encode.insert(encode.end(), {0, double(sizes[i] - 1)});
        decode = numbersOr(definition["Decode"], range);
        decode.resize(range.size());
        return;
    }
    case 2:
        kind = Power;
        first = numbersOr(definition["C0"], {0});
        last = numbersOr(definition["C1"], {1});
        // power() reads both lists with the same index, so the second gets the length of the
        // first.
        last.resize(first.size());
        exponent = definition["N"].numberOr(1);
        return;
    case 3: {
        const Value& parts = definition["Functions"];
        bounds = definition["Bounds"].numbers();
        encode = definition["Encode"].numbers();
        // 3 functions need 2 bounds between them and 6 numbers in `encode`. joined() reads these
        // without further checks.
        if (parts.items.empty() || parts.items.size() > mostFunctions || bounds.size() + 1 != parts.items.size() ||
            encode.size() < 2 * parts.items.size() || domain.size() < 2)
            return;
        kind = Joined;
        for (const Value& part : parts.items)
            functions.emplace_back(part);
        return;
    }
    default: return;
    }
}

Function Function::each(const Value& definitions) {
    if (definitions.kind != Value::Array) return {};
    Function function(definitions);
    function.kind = Each;
    return function;
}

std::vector<double> Function::sampled(std::span<const double> inputs) const {
    // Interpolates between the neighbouring samples in each dimension.
    std::vector<size_t> low(sizes.size());
    std::vector<double> part(sizes.size());
    for (size_t i = 0; i < sizes.size(); ++i) {
        const double input = clampTo(domain, i, i < inputs.size() ? inputs[i] : 0);
        const double at = std::clamp(mapped(input, domain[2 * i], domain[2 * i + 1], encode[2 * i], encode[2 * i + 1]),
                                     0.0, double(sizes[i] - 1));
        low[i] = std::min(size_t(at), sizes[i] - 1);
        part[i] = at - double(low[i]);
    }
    const size_t outputs = range.size() / 2;
    std::vector<double> result(outputs);
    // Each bit of `corner` selects the lower or upper neighbour in one dimension. With two inputs,
    // corner 2 is the lower one in the first and the upper one in the second.
    for (size_t corner = 0; corner < size_t(1) << sizes.size(); ++corner) {
        double weight = 1;
        size_t index = 0, step = 1;
        for (size_t i = 0; i < sizes.size(); ++i) {
            const bool isHigh = corner >> i & 1;
            weight *= isHigh ? part[i] : 1 - part[i];
            // The first input varies fastest. At the last sample, the upper neighbour is that
            // sample itself.
            index += std::min(low[i] + isHigh, sizes[i] - 1) * step;
            step *= sizes[i];
        }
        if (weight == 0) continue;
        for (size_t output = 0; output < outputs; ++output)
            result[output] += weight * double(samples[index * outputs + output]);
    }
    for (size_t output = 0; output < outputs; ++output)
        result[output] = mapped(result[output], 0, 1, decode[2 * output], decode[2 * output + 1]);
    return result;
}

std::vector<double> Function::power(double input) const {
    const double part = exponent == 1 ? input : std::pow(input, exponent);
    std::vector<double> result;
    for (size_t i = 0; i < first.size(); ++i)
        result.push_back(first[i] + (std::isfinite(part) ? part : 0) * (last[i] - first[i]));
    return result;
}

std::vector<double> Function::joined(double input) const {
    size_t index = 0;
    // An input that equals a bound belongs to the function after it: with bounds 0.3 and 0.6, 0.3
    // selects index 1.
    while (index < bounds.size() && input >= bounds[index])
        ++index;
    const double low = index ? bounds[index - 1] : domain[0];
    const double high = index < bounds.size() ? bounds[index] : domain[1];
    const double inner = mapped(input, low, high, encode[2 * index], encode[2 * index + 1]);
    return functions[index](std::span(&inner, 1));
}

std::vector<double> Function::operator()(std::span<const double> inputs) const {
    const double input = clampTo(domain, 0, inputs.empty() ? 0 : inputs[0]);
    std::vector<double> result;
    switch (kind) {
    case Identity: return {inputs.begin(), inputs.end()};
    case Sampled: result = sampled(inputs); break;
    case Power: result = power(input); break;
    case Joined: result = joined(input); break;
    case Procedure: result = calculate(*procedure, inputs); break;
    case Several:
    case Each:
        for (size_t i = 0; i < functions.size(); ++i) {
            // Several functions share all inputs, while with Each every function gets just its
            // own. The comparison serves as a length of 1 or 0, so a missing input becomes an
            // empty span.
            const auto own =
                kind == Several ? inputs : inputs.subspan(std::min(i, inputs.size())).first(i < inputs.size());
            const std::vector<double> part = functions[i](own);
            // Colour profiles contain table lookups, which calculate() doesn't know. Nearly all tables are close to
            // this gamma curve.
            constexpr double usualGamma = 2.2;
            const bool isTable = part.empty() && kind == Each && !own.empty();
            result.push_back(isTable ? std::pow(std::max(own[0], 0.0), usualGamma) : part.empty() ? 0 : part[0]);
        }
        return result;
    }
    for (size_t i = 0; i < result.size(); ++i)
        result[i] = clampTo(range, i, result[i]);
    return result;
}
