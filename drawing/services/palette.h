// A named list of colours in one model. Palette colours refer to their palette by its id, so that they keep their last
// value if the palette is deleted.
#pragma once

#include "drawing/services/color.h"
#include "drawing/services/node_list.h"
#include "platform/base/result.h"

#pragma GCC visibility push(default)

class CKWPalette : public CObjBase {
public:
    CKWPalette();
    CKWPalette(const CKWPalette&) = delete;
    ~CKWPalette() override;
    uint32_t id() const { return number; }             // unique in the process, never 0
    static Holder<CKWPalette> withId(uint32_t number); // null if it was deleted; may be called on any thread

    void Create(const std::string& newName, uint8_t newModel, bool isEditable); // keeps the entries
    CColor* GetColor(uint32_t index); // borrowed; null if there is no such entry
    // If the palette isn't editable, these functions show a message box and change nothing.
    void SetColor(uint32_t index, const CColor* color);
    void AddColor(const CColor* color); // adds a copy, converted into the palette's model
    // Takes over the caller's reference, unless the palette isn't editable.
    void InsertColor(uint32_t index, CColor* color);
    void DeleteColor(uint32_t index);
    void SetName(const std::string& newName);

    uint32_t GetCount() const { return entries->GetCount(); }
    const std::string& GetName() const { return name; }
    uint8_t GetType() const { return model; }
    void SetType(uint8_t newModel) { model = newModel; } // doesn't convert the entries
    const char* GetTypeString() const { return GetColorTypeString(model); }
    static uint8_t GetTypeFromString(const std::string& text) { return GetColorTypeFromString(text); }
    bool GetEditable() const { return editable; }
    void SetEditable(bool isEditable) { editable = isEditable; }
    CStdServer* GetColors() const { return entries.get(); }
    uint32_t GetPaletteNumber(); // index in the active document; 0 if it isn't there

    // Only affect entries that are palette colours themselves.
    void SetColorsToDeleted();
    void SetColorToDelete(uint32_t index);

    Result<void> SaveToFile(const std::string& path);
    // Reads a palette file, or plain values of 4 bytes (red, green, blue, 0). The colours are appended.
    Result<void> LoadFromFile(const std::string& path);

private:
    bool refuses() const;
    void append(CColor* color);
    Result<void> loadValues(const std::string& path, std::string_view bytes);
    Result<void> loadText(const std::string& text);

    const uint32_t number;
    std::string name = "noname";
    uint8_t model = ColorModel::rgb;
    bool editable = true;
    Holder<CStdServer> entries;
};

// Return those of the active document, or null if there is none.
CKWPalette* GetSelectedPalette();
CServer* GetPaletteServer();
extern "C" void UninstallPalettes(); // called by hosts when they end; does nothing, since documents own their palettes

#pragma GCC visibility pop
