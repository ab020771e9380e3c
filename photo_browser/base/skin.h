// The skin: the pictures of frames and caption buttons, and the colours and measures that the whole program draws with.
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
enum SkinState : int { SkinNormal = 0, SkinHot = 1, SkinPressed = 2, SkinDisabled = 3 }; // the last one for buttons

class CSkin {
public:
    CSkin();
    ~CSkin();

    // Everything is read before anything changes: a skin that can't be used leaves the one that is shown, and the error
    // says what is wrong with it. A name without a package means the default one.
    Result<void> Load(const std::string& name);
    void Unload();
    bool IsLoaded() const { return content != nullptr; }
    const std::string& GetName() const { return name; }

    const Theme& GetTheme() const;           // for everything that the platform draws
    int GetElement(int element) const;       // SkinElement; 0 for any other
    HIMAGE GetButtonImage(int button) const; // SkinButton; any other value is an image already
    HIMAGE GetMark(SkinMark mark) const;
    SIZE GetPartSize(int button) const;            // of one of its three states
    SIZE GetTextSize(std::string_view text) const; // of a text button

    void DrawMainFrame(HDC dc, int left, int top, int right, int bottom) const;
    void DrawGalleryFrame(HDC dc, int left, int top, int right, int bottom) const; // takes away any clip
    void DrawButton(HDC dc, POINT position, int button, SkinState state) const;
    void DrawTextButton(HDC dc, const RECT& rect, std::string_view text, SkinState state) const;
    void FillBackground(HDC dc, const RECT& area) const; // where no pane is
    // One of the skin's own images over what is there already.
    void DrawImage(HDC dc, int x, int y, HIMAGE image) const;

private:
    struct Content;
    std::unique_ptr<Content> content;
    std::string name;
};

constexpr const char* defaultSkinName = "default.ksk";
std::string GetSkinsFolder(); // ends with "/"

CSkin* GetAppSkin(); // the program's; null before it has one
void SetAppSkin(std::unique_ptr<CSkin> skin);
int GetSkinElement(int element);

// A window whose look tells whether it is in front: the main frame and floating frames.
struct ActiveFrame {
    virtual bool IsFrameActive() const = 0;

protected:
    ~ActiveFrame() = default;
};
bool GetFrameSkinState(HWND window); // of the frame around it; true without one
