/*
 * Stores pictures of equal size as separate icons and draws them plain, tinted or in a single
 * colour. Bitmaps are cut into icons when they are added, and icons from callers are copied, so a
 * list owns what it holds. Tinting happens at drawing time on a temporary copy, which leaves the
 * stored pictures unchanged.
 */
#include "platform/windows/image_list.h"

#include <algorithm>
#include <vector>

#include "platform/base/handle_table.h"
#include "platform/graphics/gdi.h"
#include "platform/windows/icon.h"
#include "platform/windows/theme.h"

namespace {
// Takes over each icon handed to it and destroys it on replacement, removal or its own end.
// Callers must therefore pass copies.
class ImageList {
public:
    ImageList(int width, int height)
        : width(width)
        , height(height) {}
    ~ImageList() { removeAll(); }

    int add(HICON icon) {
        if (!icon) return -1;
        icons.push_back(icon);
        return int(icons.size()) - 1;
    }

    // Only whole pictures are taken: with a width of 16, a bitmap 70 pixels wide gives four, at 0,
    // 16, 32 and 48, and the last 6 columns are dropped. The result is the index of the first one,
    // or -1 if not even one fits.
    int cut(HBITMAP bitmap, COLORREF clear, bool keepAlpha) {
        HICON all = keepAlpha ? CreateIcon(pixelsOfBitmap(bitmap)) : CreateIcon(bitmap, clear);
        Pixels wide = GetIconPixels(all);
        int first = wide && wide->width >= width ? int(icons.size()) : -1;
        for (int x = 0; wide && x + width <= wide->width; x += width)
            add(CreateIcon(part(*wide, x)));
        DestroyIcon(all);
        return first;
    }

    HICON at(int index) const { return index >= 0 && size_t(index) < icons.size() ? icons[size_t(index)] : nullptr; }

    // The index must be valid, since it is not checked here; ImageList_ReplaceIcon() tests it with
    // at() first.
    void replace(int index, HICON icon) {
        DestroyIcon(icons[size_t(index)]);
        icons[size_t(index)] = icon;
    }
    void remove(int index) {
        DestroyIcon(icons[size_t(index)]);
        icons.erase(icons.begin() + index);
    }
    void removeAll() {
        for (HICON icon : icons)
            DestroyIcon(icon);
        icons.clear();
    }

    const int width, height;
    std::vector<HICON> icons;

private:
    Pixels part(const PixelMemory& wide, int x) const {
        Pixels pixels = createPixels({width, height, 32, true});
        // Rows beyond the list's height are cut off, and a lower bitmap fills only the upper rows.
        // The caller ensures that x + width lies within the source.
        for (int y = 0; pixels && y < std::min(height, wide.height); ++y)
            std::copy_n(wide.row(y) + 4 * x, 4 * width, pixels->row(y));
        return pixels;
    }
};

HandleTable<HIMAGELIST, ImageList>& lists() {
    // Never destroyed: when the program ends, the icons might be destroyed before the remaining lists.
    static auto& table = *new HandleTable<HIMAGELIST, ImageList>;
    return table;
}

// Mixes each pixel with the colour and keeps its alpha. As pixels are premultiplied, the colour is
// scaled by alpha first: for a channel of 40, alpha 128, target 200 and 50 percent, the target
// becomes 100 and the result 70. At 100 percent only the shape remains.
Pixels recolored(const PixelMemory& source, COLORREF color, int percent) {
    Pixels pixels = copyPixels(source);
    const int target[] = {GetBValue(color), GetGValue(color), GetRValue(color)};
    for (int y = 0; pixels && y < pixels->height; ++y)
        for (int x = 0; x < pixels->width; ++x) {
            uint8_t* pixel = pixels->row(y) + 4 * x;
            for (int i = 0; i < 3; ++i)
                pixel[i] = uint8_t((pixel[i] * (100 - percent) + target[i] * pixel[3] / 255 * percent) / 100);
        }
    return pixels;
}

bool drawRecolored(HDC dc, int x, int y, HICON icon, COLORREF color, int percent) {
    Pixels source = GetIconPixels(icon);
    if (!source) return false;
    HICON mixed = CreateIcon(recolored(*source, color, percent));
    bool drawn = DrawIconEx(dc, x, y, mixed);
    DestroyIcon(mixed);
    return drawn;
}

// Premultiplying scales the three channels alike, so a grey symbol stays grey at its soft edges. A
// single coloured pixel makes the whole picture count as coloured.
bool isGrey(const PixelMemory& pixels) {
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            const uint8_t* pixel = pixels.row(y) + 4 * x;
            if (pixel[0] != pixel[1] || pixel[1] != pixel[2]) return false;
        }
    return true;
}
} // namespace

// The flags and counts are ignored: pictures have 32 bits, and the list grows as needed.
HIMAGELIST ImageList_Create(int width, int height, UINT, int, int) {
    return width > 0 && height > 0 ? lists().add(std::make_shared<ImageList>(width, height)) : nullptr;
}
bool ImageList_Destroy(HIMAGELIST list) { return lists().remove(list) != nullptr; }

int ImageList_GetImageCount(HIMAGELIST list) {
    auto found = lists().find(list);
    return found ? int(found->icons.size()) : 0;
}

bool ImageList_GetIconSize(HIMAGELIST list, int* width, int* height) {
    auto found = lists().find(list);
    if (!found) return false;
    if (width) *width = found->width;
    if (height) *height = found->height;
    return true;
}

int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF clear) {
    auto found = lists().find(list);
    return found && GetBitmapInfo(bitmap) ? found->cut(bitmap, clear, false) : -1;
}

int ImageList_AddIcon(HIMAGELIST list, HICON icon) { return ImageList_ReplaceIcon(list, -1, icon); }

int ImageList_ReplaceIcon(HIMAGELIST list, int index, HICON icon) {
    auto found = lists().find(list);
    // Copying first lets the caller keep its icon, and a failed copy leaves the list unchanged.
    HICON copy = found ? CopyIcon(icon) : nullptr;
    if (!copy) return -1;
    if (index < 0) return found->add(copy);
    // An index equal to the count is refused too; only a negative one appends. The copy has no
    // owner yet, so it is destroyed here.
    if (!found->at(index)) {
        DestroyIcon(copy);
        return -1;
    }
    found->replace(index, copy);
    return index;
}

HICON ImageList_GetIcon(HIMAGELIST list, int index) {
    auto found = lists().find(list);
    return found ? CopyIcon(found->at(index)) : nullptr;
}

bool ImageList_Draw(HIMAGELIST list, int index, HDC dc, int x, int y, UINT flags) {
    auto found = lists().find(list);
    HICON icon = found ? found->at(index) : nullptr;
    if (!icon) return false;
    // If both blend flags are set, 50 percent wins. Other flags have no effect.
    if (flags & (ILD_BLEND25 | ILD_BLEND50))
        return drawRecolored(dc, x, y, icon, themeColor(Color::Highlight), flags & ILD_BLEND50 ? 50 : 25);
    return DrawIconEx(dc, x, y, icon);
}

bool ImageList_DrawDisabled(HIMAGELIST list, int index, HDC dc, int x, int y) {
    auto found = lists().find(list);
    // Mixing at 100 percent replaces the picture's own colours completely, while alpha preserves
    // its outline.
    return found && drawRecolored(dc, x, y, found->at(index), themeColor(Color::IconDisabled), 100);
}

bool ImageList_DrawSign(HIMAGELIST list, int index, HDC dc, int x, int y, COLORREF color) {
    auto found = lists().find(list);
    HICON icon = found ? found->at(index) : nullptr;
    Pixels pixels = GetIconPixels(icon);
    // A missing picture also takes this path, where DrawIconEx() finds no icon and returns false.
    if (!pixels || !isGrey(*pixels)) return DrawIconEx(dc, x, y, icon);
    return drawRecolored(dc, x, y, icon, color, 100);
}

bool ImageList_DrawChosen(HIMAGELIST list, int index, HDC dc, int x, int y) {
    return ImageList_DrawSign(list, index, dc, x, y, themeColor(Color::HighlightText));
}
