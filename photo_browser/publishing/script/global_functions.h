// The global functions of scripts.
#pragma once

#include "photo_browser/publishing/script/geometry.h"

struct ScriptWorld;

// Unscoped, so the values convert to int without a cast. They count 0, 1, 2 in this order, and
// inserting one in the middle would renumber those after it.
enum OverwriteMode : int { FIL_OM_ASK, FIL_OM_OVERWRITE, FIL_OM_FAIL }; // the constants in scripts have the same names

// Keeps nothing but the reference to the world, so anything that has to last from one call to the
// next can't be stored here.
class CScriptGlobal final : public ScriptObject {
public:
    explicit CScriptGlobal(ScriptWorld& world)
        : world(world) {}
    const char* scriptClass() const override { return "Cglobal"; }

    int MessageBox(const std::string& text, const std::string& caption, int type);
    int RGBColor(int red, int green, int blue);
    std::string HEXColor(int color);
    std::string IntToStr(int value, int width);
    std::string SafeHTML(const std::string& text);
    std::string ReplaceExifStrings(const std::string& text, const std::string& first, const std::string& second);

    std::string LoadString(const std::string& file, int flags);
    void SaveString(const std::string& file, const std::string& text, int flags);
    std::string GetFileName(const std::string& path);
    std::string GetFilePath(const std::string& path);
    std::string GetFileExt(const std::string& path);
    int GetImageType(const std::string& file);
    bool CopyFile(const std::string& source, const std::string& target, int mode);
    bool DeleteFile(const std::string& file);
    bool FileExists(const std::string& path);
    int GetFileSize(const std::string& file);
    bool CreateDir(const std::string& folder);

    // The functions that make a rectangle or font hand it over as a unique_ptr: the caller owns
    // it, and this object keeps no pointer to it.
    std::unique_ptr<CScriptRect> NewRect(int left, int top, int right, int bottom);
    std::unique_ptr<CScriptFont> NewFont(const std::string& face, int height, int style, int color);
    std::unique_ptr<CScriptRect> CalcRectBeforeRotate(double degrees, int width, int height);
    std::unique_ptr<CScriptRect> CalcRectAfterRotate(double degrees, int width, int height);
    std::string GetRotatedImageMap(const CScriptRect& rect, double degrees, int x, int y);

private:
    // Not owned. The world has to outlive this object, and the reference can't be pointed at
    // another world later.
    ScriptWorld& world;
};

ScriptClass globalClass(ScriptWorld& world);
