// Pages and their layers. All pages have layers of the same names in the same order, see CV3DocData.
#pragma once

#include "v3_engine/document/guide_line.h"
#include "v3_engine/document/object.h"

class CV3Layer final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 4;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    // Copied from the layers of the master page to those of a new page.
    struct Settings {
        std::string name;
        bool isVisible = true, isLocked = false, isPrintable = true;
        bool IsOpen() const { return isVisible && !isLocked; } // true if its objects can be selected
    };
    Settings settings;
    CV3List<CV3Object> objects; // the lowest first
};

// A part of a page that is shown or printed instead of the whole page.
struct CV3PageArea {
    void Exchange(CV3Archive& archive);

    RECT rect;
    uint32_t flag = 0; // the kind of area, for the drawing library
};
static_assert(sizeof(CV3PageArea) == 20);

class CV3Page final : public CV3Persistent {
public:
    static constexpr uint16_t typeCode = 3;
    uint16_t GetTypeCode() const override { return typeCode; }
    uint16_t GetVersion() const override { return 1; }
    void Exchange(CV3Archive& archive, uint32_t version) override;

    CV3LayerNode* FindLayer(std::string_view name) const;

    CV3List<CV3Layer> layers;
    CV3List<CV3GuideBase> guides;
    uint32_t value = 1; // unknown, stored for other programs
    bool hasArea = false;
    CV3PageArea area;
};
