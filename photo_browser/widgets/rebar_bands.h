// The user's arrangement of the bands of a rebar, for storing it in the settings.
#pragma once

#include <string>
#include <vector>

#include "platform/classes/bars.h"

class CReBarBands {
public:
    bool Load(const std::string& section); // returns false if nothing is stored
    void Save(const std::string& section) const;
    void Capture(const CReBarCtrl& rebar);
    void Apply(CReBarCtrl& rebar) const;

private:
    struct Band {
        UINT id = 0;
        int cx = 0;
        bool beginsLine = false;
    };
    std::vector<Band> bands; // from top left to bottom right
};
