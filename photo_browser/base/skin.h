// The skin: images of frames and caption buttons, and colours and sizes for the whole program.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>

#include "platform/base/result.h"
#include "platform/base/types.h"
#include "platform/windows/theme.h"

enum SkinElement : int {
    SkinMainLeft = 0, // thickness of the frame pieces
    SkinMainTop,
    SkinMainRight,
    SkinMainBottom,
    SkinGalleryLeft,
    SkinGalleryTop,
    SkinGalleryRight,
    SkinGalleryBottom,
    SkinGalleryMenuHeight,
    SkinTextButtonLeftSpace,
    SkinTextButtonRightSpace,
    SkinTextButtonPressedOffsetX,
    SkinTextButtonPressedOffsetY,
    SkinMainMenuStartX,
    SkinMainCloseOffsetX,
    SkinGalleryCloseOffsetX,
    SkinGalleryMenuOffset,
    SkinCaptionTextOffsetX,
    SkinElementCount
};

enum SkinButton : int {
    SkinMainMenu = 0,
    SkinNavigator,
    SkinPreview,
    SkinBrowser,
    SkinEditor,
    SkinWorkspace,
    SkinPreferences,
    SkinHelp,
    SkinMinimize,
    SkinMaximize,
    SkinRestore,
    SkinClose,
    SkinGalleryDock,
    SkinGalleryUndock,
    SkinGalleryMinimize,
    SkinGalleryMaximize,
    SkinGalleryRestore,
    SkinGalleryClose,
    SkinButtonCount
};

enum class SkinMark { Shortcut, CameraData, Description, Audio, Background, Count };
// SkinDisabled is for buttons only.
enum SkinState : int { SkinNormal = 0, SkinHot = 1, SkinPressed = 2, SkinDisabled = 3 };

class CSkin {
public:
    CSkin();
    ~CSkin();

    // If the skin can't be loaded completely, the current one stays, and the error tells the reason. If there is no
    // skin of that name, the default skin is loaded.
    Result<void> Load(const std::string& name);
    void Unload();
    bool IsLoaded() const { return content != nullptr; }
    const std::string& GetName() const { return name; }

    const Theme& GetTheme() const;     // colours for everything that the platform draws
    int GetElement(int element) const; // element: SkinElement; 0 for other values
    // Button: SkinButton; any other value is returned as the image handle that it already is.
    HIMAGE GetButtonImage(int button) const;
    HIMAGE GetMark(SkinMark mark) const;
    SIZE GetPartSize(int button) const;            // size of one state; the image contains three
    SIZE GetTextSize(std::string_view text) const; // size of a text button

    void DrawMainFrame(HDC dc, int left, int top, int right, int bottom) const;
    void DrawGalleryFrame(HDC dc, int left, int top, int right, int bottom) const; // resets the clipping region
    void DrawButton(HDC dc, POINT position, int button, SkinState state) const;
    void DrawTextButton(HDC dc, const RECT& rect, std::string_view text, SkinState state) const;
    void FillBackground(HDC dc, const RECT& area) const; // fills the area behind the panes
    // Draws one of the skin's own images with its transparency.
    void DrawImage(HDC dc, int x, int y, HIMAGE image) const;

private:
    struct Content;
    std::unique_ptr<Content> content;
    std::string name;
};

constexpr const char* defaultSkinName = "default.ksk";
std::string GetSkinsFolder(); // ends with "/"

CSkin* GetAppSkin(); // the program's current skin; may be null at the start
void SetAppSkin(std::unique_ptr<CSkin> skin);
int GetSkinElement(int element);

// Implemented by windows that draw themselves differently while active: the main frame and floating frames.
struct ActiveFrame {
    virtual bool IsFrameActive() const = 0;

protected:
    ~ActiveFrame() = default;
};
// Returns whether the frame around the window is active, or true if there is no such frame.
bool GetFrameSkinState(HWND window);
