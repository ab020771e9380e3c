// A named list of colours of one model. Palette colours refer to a palette by its id, so a palette that is gone leaves
// them with the colour that they showed last.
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
    uint32_t id() const { return number; }             // never used twice in a process, never 0
    static Holder<CKWPalette> withId(uint32_t number); // null when it is gone; from any thread

    void Create(const std::string& newName, uint8_t newModel, bool isEditable); // the entries stay
    CColor* GetColor(uint32_t index);                                           // the palette's own; null outside
    // What isn't editable stays as it is, and a message box tells so.
    void SetColor(uint32_t index, const CColor* color);
    void AddColor(const CColor* color);              // a copy in the palette's model
    void InsertColor(uint32_t index, CColor* color); // takes the caller's reference, unless it is refused
    void DeleteColor(uint32_t index);
    void SetName(const std::string& newName);

    uint32_t GetCount() const { return entries->GetCount(); }
    const std::string& GetName() const { return name; }
    uint8_t GetType() const { return model; }
    void SetType(uint8_t newModel) { model = newModel; } // the entries keep theirs
    const char* GetTypeString() const { return GetColorTypeString(model); }
    static uint8_t GetTypeFromString(const std::string& text) { return GetColorTypeFromString(text); }
    bool GetEditable() const { return editable; }
    void SetEditable(bool isEditable) { editable = isEditable; }
    CStdServer* GetColors() const { return entries.get(); }
    uint32_t GetPaletteNumber(); // its place in the active document; 0 when it isn't there

    // Only entries that refer to palettes themselves change.
    void SetColorsToDeleted();
    void SetColorToDelete(uint32_t index);

    Result<void> SaveToFile(const std::string& path);
    // A palette file, or plain values of 4 bytes (red, green, blue, 0). Its colours follow those that are there.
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

// Of the active document; null when there is none.
CKWPalette* GetSelectedPalette();
CServer* GetPaletteServer();
extern "C" void UninstallPalettes(); // hosts call it at their end; palettes go with their documents, so nothing is left

#pragma GCC visibility pop
