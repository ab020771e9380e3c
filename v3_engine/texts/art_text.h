// Artistic texts: letters along a path, which can be visible or hidden. Path and letters have looks of their own.
#pragma once

#include "v3_engine/document/text_style.h"
#include "v3_engine/objects/polyline.h"
#include "v3_engine/texts/letter_shapes.h"

class CV3ArtText final : public CV3Polyline {
public:
    static constexpr uint16_t typeCode = 27;
    uint16_t GetTypeCode() const override { return typeCode; }
    void Exchange(CV3Archive& archive, uint32_t version) override;
    void SetDocument(CV3DocData* to) override;
    bool ConvertToTransport(V3Conversion& to) const override;

    // Bytes in the code page of the text style. Lines end with \r\n.
    const std::string& GetText() const { return text; }
    void SetText(std::string to, const CV3Place* undo);
    void WrapToPath(const CV3Place* undo); // breaks lines that are longer than the path

    struct Placement {
        int32_t fixedAngle = 0; // degrees; for all letters if they don't follow the path
        bool followsPath = true, hidesPath = false;
    };
    const Placement& GetPlacement() const { return placement; }
    void SetPlacement(const Placement& to, const CV3Place* undo);

    const CV3TextStyle* GetTextStyle() const; // null if it has none; then the letters are invisible
    void SetTextStyle(const CV3TextStyle& to, const CV3Place* undo);

    // The look of the path, and that of the letters.
    struct Looks {
        CV3Pen pen;
        CV3Fill fill;
        CV3Shadow shadow;
        CV3LetterLook letters;
    };
    Looks GetLooks() const { return {GetPen(), GetFill(), GetShadow(), letterLook}; }
    void SetLooks(const Looks& to, const CV3Place* undo);
    const CV3LetterLook* GetLetterLook() const override { return &letterLook; }
    void SetLetterLook(const CV3LetterLook& look, const CV3Place* undo) override;
    // These change the looks of both the path and the letters.
    void SetPen(const CV3Pen& with, const CV3Place* undo) override;
    void SetPenColor(const CV3Color* color, const CV3Place* undo) override;
    void SetFill(const CV3Fill& with, const CV3Place* undo) override;
    void SetShadow(const CV3Shadow& with, const CV3Place* undo) override;

    // Also scales the letters if the proportions of the text don't change much.
    void MapRect(const RECT& from, const RECT& to, const CV3Place* undo) override;
    std::vector<std::shared_ptr<CV3Object>> ConvertToCurves() const override;
    void AddLinesTo(Lines& lines) const override;
    bool Draw(CV3Painter& painter) const override;
    V3Hit HitTest(const V3Pointer& pointer) const override;

protected:
    void ReadGeometry(Geometry& geometry) const override;
    void WriteGeometry(const Geometry& geometry) override;
    CV3Bounds CalcShapeBounds() const override;
    CV3Bounds CalcBounds() const override;

private:
    std::vector<std::vector<NodePath>> getOutlines() const; // for each letter
    void setTextStyle(const CV3TextStyleUse& to, const CV3Place* undo);
    const std::vector<V3LetterShape>& getShapes() const;

    Placement placement;
    CV3TextStyleUse style;
    std::string text;
    CV3LetterLook letterLook;
    mutable std::vector<V3LetterShape> shapes; // computed together with the bounds
};
