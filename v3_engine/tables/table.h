// Tables. Their frame is always as large as all columns and rows together.
#pragma once

#include "v3_engine/objects/upright_box.h"
#include "v3_engine/tables/table_grid.h"

class CV3Table final : public CV3UprightBox {
public:
    static constexpr uint16_t typeCode = 20;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override;
    bool ConvertToTransport(V3Conversion& to) const override;
    bool Draw(CV3Painter& painter) const override;
    V3Hit HitTest(const V3Pointer& pointer) const override; // found anywhere in its frame

    // Divides the frame into equal cells, with the text style for new texts.
    void BuildGrid(size_t columns, size_t rows, const CV3Place* undo);
    const CV3TableGrid& GetGrid() const { return grid; }
    void SetGrid(CV3TableGrid to, const CV3Place* undo); // the frame gets the new size; its upper left corner stays
    // For cells of this table. Returns an existing style if one looks the same.
    CV3TextStyleUse ShareStyle(const CV3TextStyle& style) const;

    // These resize the columns and rows with the frame.
    void SetCorners(const Frame& to, const CV3Place* undo) override;
    void MapRect(const RECT& from, const RECT& to, const CV3Place* undo) override;

protected:
    CV3Bounds CalcBounds() const override;

private:
    struct State {
        RECT frame;
        CV3TableGrid grid;
    };
    void fitFrame(State& state) const;
    void setState(const State& to, const CV3Place* undo);

    CV3TableGrid grid;
};
