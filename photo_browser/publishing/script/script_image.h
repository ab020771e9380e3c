// The class for pictures in scripts. Functions return at once, and the work is done in the background (see
// picture_workshop.h).
#pragma once

#include "photo_browser/publishing/script/geometry.h"
#include "photo_browser/publishing/script/photo_shelf.h"
#include "photo_browser/publishing/script/pictures.h"

struct ScriptWorld;

class CScriptImage final : public ScriptObject {
public:
    explicit CScriptImage(ScriptWorld& world)
        : world(world) {}
    ~CScriptImage() override;
    const char* scriptClass() const override { return "CImage"; }

    int CreateNew(int width, int height, int color, int alpha);
    int Load(const std::string& file, int flags);
    int CopyImage(const CScriptImage& source);
    bool SaveAs(const std::string& file, int format, int quality, int flags);
    bool Close();
    bool IsLoaded() const { return bool(picture); }
    int GetWidth() const { return size.cx; }
    int GetHeight() const { return size.cy; }
    std::unique_ptr<CScriptRect> GetRect() const;
    int GetImageFormat() const { return format; }

    bool Resize(int width, int height, int flags);
    bool AddBorders(int left, int top, int right, int bottom, int color, int alpha);
    bool Rotate(double degrees, int color, int flags);
    bool Shadow(int color, int opacity, int dx, int dy, int blur, int unused);
    void Render(int color);
    bool SharpenBlur(double amount);

    bool Draw(CScriptImage& target, const CScriptRect& part, int x, int y, int alpha, int flags);
    bool DrawText(const std::string& text, const CScriptRect& place, const CScriptFont& font, int background, int alpha,
                  int outline, int outlineColor, int flags);
    bool CreateText(const std::string& text, int width, const CScriptFont& font, int background, int outline,
                    int outlineColor, int flags);

    bool Wave(double amplitude, double length, double phase, bool clampToEdge, bool radial);
    bool Convolve3x3(int a, int b, int c, int d, int e, int f, int g, int h, int i, int red, int green, int blue,
                     double divisor, int edgeMode);
    bool Buttonize(int bandWidth, int bandHeight, int strength, bool flat, int color, int light);
    using Changer = std::function<void(HIMAGE image, RECT rect)>;
    bool Change(Changer change); // changes the pixels in the background

private:
    using Picture = PictureWorkshop::Picture;
    using Maker = std::function<OwnedImage(HIMAGE)>;
    static constexpr COLORREF white = 0xFFFFFF;
    enum class Detail { whole, enough }; // enough: the reduced photograph in memory is large enough

    int hold(OwnedImage image);
    void keep(SIZE newSize, SIZE inMemory); // updates the size and the memory limit
    void needWhole();
    bool replace(SIZE newSize, Maker make, Detail detail = Detail::whole); // replaces the picture by one of this size

    ScriptWorld& world;
    PictureWorkshop::PictureRef picture; // null if there is no picture
    LoadedPhotoRef photo;                // null as soon as the picture was changed
    SIZE size{};
    size_t bytes = 0; // memory, including an alpha channel
    int format = 0;
    COLORREF ground = white; // background for file formats without transparency
};

ScriptClass imageClass(ScriptWorld& world);
