// Functions of PostScript, which gradients and colour spaces are made of: samples, powers, joined ones, and procedures.
#pragma once

#include <memory>
#include <span>

#include "graphic_filters/import/psimport/event_line.h"

class Function {
public:
    Function() = default;                           // gives its inputs
    explicit Function(const Value& definition);     // a dictionary, a procedure, or an array with one for each output
    static Function each(const Value& definitions); // an array with one for each input, which gives an output

    std::vector<double> operator()(std::span<const double> inputs) const;

private:
    std::vector<double> sampled(std::span<const double> inputs) const;
    std::vector<double> power(double input) const;
    std::vector<double> joined(double input) const;

    enum Kind { Identity, Sampled, Power, Joined, Procedure, Several, Each } kind = Identity;
    std::vector<double> domain, range, first, last, bounds, encode, decode;
    double exponent = 1;
    std::vector<size_t> sizes;  // of the table of samples, for each input
    std::vector<float> samples; // of each output, then along the first input
    std::vector<Function> functions;
    std::shared_ptr<const Value> procedure;
};
