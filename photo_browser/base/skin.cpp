/*
 * Loads a skin package into a Content object and draws frames, buttons and backgrounds from it.
 * Load reads into a new Content and exchanges it for the current one only when all pictures and
 * skin.ini have been read, so a failure changes nothing. The getters and drawing methods work on
 * the current Content; without one they return neutral values or draw nothing. Image handles
 * identify pictures: the getters give them out, and the drawing methods look them up again with
 * find.
 */
#include "photo_browser/base/skin.h"

#include <charconv>
#include <vector>

#include "KPX5Res_program_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/skin_picture.h"
#include "photo_browser/base/template_package.h"
#include "platform/base/file.h"
#include "platform/base/ini_file.h"
#include "platform/base/path.h"
#include "platform/graphics/scale.h"
#include "platform/graphics/text.h"
#include "platform/windows/format_text.h"

namespace {
// Indexes both the picture arrays of a frame and pieceNames, so the two lists must keep the same
// order.
enum Piece { LeftTop, Top, RightTop, Right, RightBottom, Bottom, LeftBottom, Left, PieceCount };
constexpr const char* pieceNames[PieceCount] = {"lefttop",     "top",    "righttop",   "right",
                                                "rightbottom", "bottom", "leftbottom", "left"};

// In the order of SkinButton, because read stores each picture under the index of its name. A name
// too few would compile and leave a null pointer at the end.
constexpr const char* buttonNames[SkinButtonCount] = {
    "main_menu",    "navigator",      "preview",          "browser",          "editor",          "workspace",
    "preferences",  "help",           "minimize",         "maximize",         "restore",         "close",
    "gallery_dock", "gallery_undock", "gallery_minimize", "gallery_maximize", "gallery_restore", "gallery_close"};
// DrawTextButton relies on this order: left end, stretched middle, right end.
constexpr const char* menuNames[] = {"gallery_menu_left", "gallery_menu_mid", "gallery_menu_right"};
// In the order of SkinMark.
constexpr const char* markNames[] = {"mark_shortcut", "mark_exif_camera", "mark_exif_description", "mark_audio",
                                     "background"};

struct SystemColor {
    int index;
    Color color;
};
// The colours that readTheme counts as given even if the skin doesn't set them. They then keep the
// dark theme's value instead of being mixed from others.
constexpr SystemColor skinColors[] = {
    {COLOR_3DFACE, Color::Face},
    {COLOR_BTNHILIGHT, Color::ButtonHighlight},
    {COLOR_BTNSHADOW, Color::ButtonShadow},
    {COLOR_BTNTEXT, Color::ButtonText},
    {COLOR_CAPTIONTEXT, Color::CaptionText},
    {COLOR_INACTIVECAPTIONTEXT, Color::InactiveCaptionText},
    {COLOR_INFOBK, Color::InfoBackground},
    {COLOR_INFOTEXT, Color::InfoText},
    {COLOR_WINDOW, Color::Window},
    {COLOR_WINDOWTEXT, Color::WindowText},
    {COLOR_MENU, Color::Menu},
    {COLOR_MENUTEXT, Color::MenuText},
    {COLOR_HIGHLIGHT, Color::Highlight},
    {COLOR_HIGHLIGHTTEXT, Color::HighlightText},
};

// Reads three decimal numbers from 0 to 255 with commas between them, such as "12, 34, 56". Spaces
// are accepted before a number but not before a comma, so "12 ,34,56" gives no colour. Text after
// the third number is ignored.
std::optional<COLORREF> readColor(std::string_view text) {
    int parts[3] = {};
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int i = 0; i < 3; ++i) {
        while (at < end && *at == ' ')
            ++at;
        const auto [next, problem] = std::from_chars(at, end, parts[i]);
        if (problem != std::errc() || parts[i] < 0 || parts[i] > 255 || (i < 2 && (next == end || *next != ',')))
            return {};
        at = next + 1;
    }
    return RGB(parts[0], parts[1], parts[2]);
}

// Colours that the skin doesn't define are mixed from those that it defines, with the dark theme's colours as defaults.
Theme readTheme(const IniText& settings) {
    Theme theme = darkTheme();
    std::array<bool, size_t(Color::Count)> given{};
    // A colour that is in both sections gets its value from "Platform", which is read last.
    for (const char* section : {"Colors", "Platform"})
        for (const std::string& key : settings.keys(section)) {
            const auto color = colorByName(key);
            const auto value = readColor(settings.value(section, key).value_or(""));
            // An unknown name or a malformed value is skipped and doesn't make the skin unusable.
            if (!color || !value) continue;
            theme.colors[size_t(*color)] = *value;
            given[size_t(*color)] = true;
        }
    for (const SystemColor& each : skinColors)
        given[size_t(each.color)] = true;
    // Needs the complete `given` array, so it has to follow both loops.
    mixMissingColors(theme, given);
    return theme;
}
} // namespace

// All that comes from one package. The pictures own their images, so the handles that CSkin gives
// out end with this object.
struct CSkin::Content {
    SkinPicture main[PieceCount], gallery[PieceCount];
    SkinPicture buttons[SkinButtonCount], menu[3], marks[size_t(SkinMark::Count)];
    std::array<int, SkinElementCount> elements{};
    Theme theme;

    Result<void> read(const CTemplatePackage& package, const std::string& skin);
    void readElements(const IniText& settings);
    const SkinPicture* find(HIMAGE image) const;
};

namespace {
Error unusable(const std::string& member, const std::string& skin) {
    return {-1, formatText(GetAppText(KPX5Res_ids::SkinMemberMissing), {member, skin})};
}

// Skins may contain larger images for high resolutions. If one is missing, the normal image is used.
SkinPicture readPicture(const CTemplatePackage& package, const std::string& name) {
    if (screenScale() > 1.25)
        if (SkinPicture large(package.LoadImageMember("144/" + name)); large.isGood()) return large;
    return SkinPicture(package.LoadImageMember(name));
}
} // namespace

// Pairs each file name with the picture it belongs to, then loads them all in one loop. The first
// picture that fails ends the reading, and the error names it. The object is then only partly
// filled and must be discarded, as Load does.
Result<void> CSkin::Content::read(const CTemplatePackage& package, const std::string& skin) {
    std::vector<std::pair<std::string, SkinPicture*>> members;
    for (int i = 0; i < PieceCount; ++i)
        members.emplace_back(std::string("main_") + pieceNames[i], &main[i]);
    for (int i = 0; i < PieceCount; ++i)
        members.emplace_back(std::string("gallery_wnd_") + pieceNames[i], &gallery[i]);
    for (int i = 0; i < SkinButtonCount; ++i)
        members.emplace_back(buttonNames[i], &buttons[i]);
    for (size_t i = 0; i < std::size(menuNames); ++i)
        members.emplace_back(menuNames[i], &menu[i]);
    for (size_t i = 0; i < std::size(markNames); ++i)
        members.emplace_back(markNames[i], &marks[i]);

    for (const auto& [name, picture] : members) {
        *picture = readPicture(package, name + ".png");
        if (!picture->isGood()) return unusable(name + ".png", skin);
    }
    const int64_t size = package.GetMemberSize("skin.ini");
    const std::string text = package.ReadMember("skin.ini");
    // The text must have exactly the size that the package states, so a file that was read only in
    // part is refused.
    if (size < 0 || int64_t(text.size()) != size) return unusable("skin.ini", skin);
    const IniText settings(text);
    theme = readTheme(settings);
    // Comes after the pictures, because their sizes serve as elements and as defaults for missing
    // metrics.
    readElements(settings);
    return {};
}

void CSkin::Content::readElements(const IniText& settings) {
    // A number from the skin is limited and then scaled with px: 5000 becomes px(1000). The
    // default is returned as it is, so it must already be in screen pixels, like px(10) or the
    // size of a picture. A number too large for int also gives the default.
    const auto metric = [&](const char* key, int missing) {
        const auto text = settings.value("Metrics", key);
        int value = 0;
        if (!text || std::from_chars(text->data(), text->data() + text->size(), value).ec != std::errc())
            return missing;
        return px(std::clamp(value, -1000, 1000));
    };
    // The order is that of SkinElement, whose values GetElement uses as indexes.
    elements = {main[Left].size().cx,
                main[Top].size().cy,
                main[Right].size().cx,
                main[Bottom].size().cy,
                gallery[Left].size().cx,
                gallery[Top].size().cy,
                gallery[Right].size().cx,
                gallery[Bottom].size().cy,
                menu[1].size().cy / 3,
                metric("TextButtonLeftSpace", px(10)),
                metric("TextButtonRightSpace", px(20)),
                metric("TextButtonPressedOffsetX", 0),
                metric("TextButtonPressedOffsetY", 0),
                metric("MainMenuStartX", main[LeftTop].size().cx),
                metric("MainCloseOffsetX", main[Right].size().cx - 3),
                metric("GalleryCloseOffsetX", gallery[Right].size().cx - 3),
                metric("GalleryMenuOffset", px(10)),
                metric("CaptionTextOffsetX", gallery[Left].size().cx)};
}

// Searches buttons and marks only; the pictures of frames and menus are never found. Handle 0
// finds nothing either, since read accepts no picture without an image.
const SkinPicture* CSkin::Content::find(HIMAGE image) const {
    for (const SkinPicture& button : buttons)
        if (button.handle() == image) return &button;
    for (const SkinPicture& mark : marks)
        if (mark.handle() == image) return &mark;
    return nullptr;
}

// ---- the skin ---------------------------------------------------------------------------------------------------

CSkin::CSkin() = default;
// Defined here and not in the header because deleting the content needs the complete type.
CSkin::~CSkin() = default;

// A skin that exists but can't be read gives an error; the default skin replaces only names that
// are empty, lead to another folder or have no file.
Result<void> CSkin::Load(const std::string& wanted) {
    std::string found = wanted;
    // fileName drops the folders, so a name that contains some differs from its result:
    // "../Skins/light.ksk" becomes "light.ksk".
    if (found.empty() || path::fileName(found) != found || !fileExists(GetSkinsFolder() + found))
        found = defaultSkinName;
    if (!fileExists(GetSkinsFolder() + found)) return Error{-1, GetAppText(KPX5Res_ids::DefaultSkinMissing)};

    auto fresh = std::make_unique<Content>();
    const CTemplatePackage package(GetSkinsFolder() + found);
    if (auto read = fresh->read(package, found); !read) return read;
    // From here on nothing can fail. The old pictures are deleted now, and with them the handles
    // that were given out earlier.
    content = std::move(fresh);
    name = found;
    return {};
}

// The name stays, so GetName doesn't tell whether a skin is loaded; IsLoaded does.
void CSkin::Unload() { content.reset(); }

// The reference may point into the content, so it must not be kept across Load or Unload.
const Theme& CSkin::GetTheme() const { return content ? content->theme : theme(); }

int CSkin::GetElement(int element) const {
    return content && element >= 0 && element < SkinElementCount ? content->elements[size_t(element)] : 0;
}

HIMAGE CSkin::GetButtonImage(int button) const {
    if (button < 0 || button >= SkinButtonCount) return HIMAGE(button);
    return content ? content->buttons[button].handle() : HIMAGE(0);
}

HIMAGE CSkin::GetMark(SkinMark mark) const {
    return content && mark < SkinMark::Count ? content->marks[size_t(mark)].handle() : HIMAGE(0);
}

// The three states lie one below the other, so an image 84 pixels high gives parts of 28. A handle
// that isn't from this skin gives an empty size.
SIZE CSkin::GetPartSize(int button) const {
    const SkinPicture* picture = content ? content->find(GetButtonImage(button)) : nullptr;
    return picture ? SIZE{picture->size().cx, picture->size().cy / 3} : SIZE{};
}

// Measures with the font that DrawTextButton uses; both must change together, or the text no
// longer fits its button.
SIZE CSkin::GetTextSize(std::string_view text) const {
    const CClientDC dc(nullptr);
    const Selected font(dc, GetInterfaceFont());
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    return {size.cx + GetElement(SkinTextButtonLeftSpace) + GetElement(SkinTextButtonRightSpace),
            GetElement(SkinGalleryMenuHeight)};
}

namespace {
// Corners keep their own size, and the edges are stretched between them. In a frame from 10 to 190
// with corners 20 wide, the top edge goes from 30 to 170. The inside isn't touched.
void drawFrame(HDC dc, const RECT& rect, const SkinPicture (&pieces)[PieceCount]) {
    if (rect.empty()) return;
    const auto corner = [&](Piece piece, bool right, bool bottom) {
        const SIZE size = pieces[piece].size();
        const int x = right ? rect.right - size.cx : rect.left, y = bottom ? rect.bottom - size.cy : rect.top;
        pieces[piece].draw(dc, {x, y, x + size.cx, y + size.cy});
    };
    const auto width = [&](Piece piece) { return pieces[piece].size().cx; };
    const auto height = [&](Piece piece) { return pieces[piece].size().cy; };

    pieces[Top].draw(dc, {rect.left + width(LeftTop), rect.top, rect.right - width(RightTop), rect.top + height(Top)});
    pieces[Bottom].draw(dc, {rect.left + width(LeftBottom), rect.bottom - height(Bottom),
                             rect.right - width(RightBottom), rect.bottom});
    pieces[Left].draw(
        dc, {rect.left, rect.top + height(LeftTop), rect.left + width(Left), rect.bottom - height(LeftBottom)});
    pieces[Right].draw(
        dc, {rect.right - width(Right), rect.top + height(RightTop), rect.right, rect.bottom - height(RightBottom)});
    corner(LeftTop, false, false);
    corner(RightTop, true, false);
    corner(RightBottom, true, true);
    corner(LeftBottom, false, true);
}
} // namespace

void CSkin::DrawMainFrame(HDC dc, int left, int top, int right, int bottom) const {
    if (content) drawFrame(dc, {left, top, right, bottom}, content->main);
}

void CSkin::DrawGalleryFrame(HDC dc, int left, int top, int right, int bottom) const {
    if (!content) return;
    // The caller's clipping region isn't put back afterwards.
    SelectClipRgn(dc, nullptr);
    drawFrame(dc, {left, top, right, bottom}, content->gallery);
}

void CSkin::DrawButton(HDC dc, POINT position, int button, SkinState state) const {
    const SkinPicture* picture = content ? content->find(GetButtonImage(button)) : nullptr;
    if (!picture) return;
    constexpr int faint = 90; // opacity; matches the colour of disabled icons
    // The image has no row for the disabled state, so the normal row is drawn faintly. With rows
    // 28 high, SkinHot selects the source from 28 to 56.
    const int width = picture->size().cx, height = picture->size().cy / 3, row = state == SkinDisabled ? 0 : state;
    picture->drawPart(dc, {position.x, position.y, position.x + width, position.y + height},
                      {0, row * height, width, (row + 1) * height}, state == SkinDisabled ? faint : 255);
}

// The state is used directly as the row of the image, so only the values 0 to 2 are possible. The
// three parts have the height of their pictures, whereas the text is centred in the height of
// `rect`.
void CSkin::DrawTextButton(HDC dc, const RECT& rect, std::string_view text, SkinState state) const {
    if (!content) return;
    const auto part = [&](int index, int left, int right) {
        const SkinPicture& picture = content->menu[index];
        const int height = picture.size().cy / 3;
        picture.drawPart(dc, {left, rect.top, right, rect.top + height},
                         {0, state * height, picture.size().cx, (state + 1) * height});
    };
    const int left = rect.left + content->menu[0].size().cx, right = rect.right - content->menu[2].size().cx;
    part(0, rect.left, left);
    part(1, left, right);
    part(2, right, rect.right);

    const SavedState saved(dc);
    SelectObject(dc, GetInterfaceFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(state == SkinPressed ? COLOR_HIGHLIGHTTEXT : COLOR_BTNTEXT));
    SIZE size;
    GetTextExtentPoint(dc, text, &size);
    // An odd remainder puts the extra pixel above the text: for 15 in 28 it is (28 - 15 + 1) / 2 =
    // 7 above and 6 below.
    POINT at{rect.left + GetElement(SkinTextButtonLeftSpace), rect.top + (rect.height() - size.cy + 1) / 2};
    if (state == SkinPressed) {
        at.x += GetElement(SkinTextButtonPressedOffsetX);
        at.y += GetElement(SkinTextButtonPressedOffsetY);
    }
    TextOut(dc, at.x, at.y, text);
}

void CSkin::FillBackground(HDC dc, const RECT& area) const {
    const SkinPicture* picture = content ? content->find(GetMark(SkinMark::Background)) : nullptr;
    if (picture) picture->tile(dc, area);
}

void CSkin::DrawImage(HDC dc, int x, int y, HIMAGE image) const {
    // Images that don't belong to the current skin's buttons or marks draw nothing.
    const SkinPicture* picture = content ? content->find(image) : nullptr;
    if (picture) picture->draw(dc, {x, y, x + picture->size().cx, y + picture->size().cy});
}
