// PostScript functions, as used by gradients and colour spaces: sampled, exponential, stitched and calculated ones.
#pragma once

#include <memory>
#include <span>

#include "graphic_filters/import/psimport/event_line.h"

class Function {
public:
    Function() = default; // returns its inputs
    // `definition` is a dictionary, a procedure, or an array with one function for each output.
    explicit Function(const Value& definition);
    static Function each(const Value& definitions); // an array with one function for each input

    std::vector<double> operator()(std::span<const double> inputs) const;

private:
    std::vector<double> sampled(std::span<const double> inputs) const;
    std::vector<double> power(double input) const;
    std::vector<double> joined(double input) const;

    enum Kind { Identity, Sampled, Power, Joined, Procedure, Several, Each } kind = Identity;
    std::vector<double> domain, range, first, last, bounds, encode, decode;
    double exponent = 1;
    std::vector<size_t> sizes;  // of the table of samples, for each input
    std::vector<float> samples; // all outputs of a sample, then the next sample along the first input
    std::vector<Function> functions;
    std::shared_ptr<const Value> procedure;
};
