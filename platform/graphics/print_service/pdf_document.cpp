/*
 * Turns drawing calls into a PDF file through cairo, with coordinates in pixels of the page shape.
 * startPage() creates the context that the drawing methods need, endPage() destroys it, and
 * finish() comes after the last page. cairo's output arrives in keep(), which passes it to the
 * writer at once or collects it in a temporary file for finish() to repack. Drawing methods return
 * no errors: cairo remembers them until endPage() and finish() ask.
 */
#include "platform/graphics/print_service/pdf_document.h"

#include <cerrno>
#include <cmath>
#include <utility>

#include <cairo-ft.h>
#include <cairo-pdf.h>

#include "platform/base/bytes.h"
#include "platform/graphics/print_service/jpeg_picture.h"
#include "platform/graphics/print_service/masked_picture.h"
#include "platform/graphics/print_service/packing.h"

namespace {
// The surface keeps the pixels alive until the page has been written.
cairo_surface_t* surfaceOf(const PagePicture& picture) {
    static const cairo_user_data_key_t owner{};
    // cairo gets a bare pointer, so this copy of the shared pointer travels with the surface and
    // is deleted with it, or right here if cairo doesn't take it.
    auto* kept = new std::shared_ptr<const uint8_t>(picture.pixels);
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        const_cast<uint8_t*>(picture.pixels.get()), picture.hasAlpha ? CAIRO_FORMAT_ARGB32 : CAIRO_FORMAT_RGB24,
        picture.width, picture.height, int(picture.rowBytes));
    const auto release = [](void* data) { delete static_cast<std::shared_ptr<const uint8_t>*>(data); };
    if (cairo_surface_set_user_data(surface, &owner, kept, release) != CAIRO_STATUS_SUCCESS) delete kept;
    return surface;
}

// The PDF surface embeds the JPEG file; its own pixels are never used, but copied several times, so there is only one.
// Of all surfaces with the same id, the file contains the first one.
cairo_surface_t* surfaceOf(std::vector<uint8_t> jpeg, std::string id = {}) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 1, 1);
    const auto attach = [&]<typename Bytes>(const char* kind, Bytes bytes) {
        auto* owner = new Bytes(std::move(bytes));
        const auto release = [](void* data) { delete static_cast<Bytes*>(data); };
        // The address has to come from the object on the heap: a short string stores its
        // characters inside itself, so moving it changes their address.
        const auto* const data = reinterpret_cast<const uint8_t*>(owner->data());
        if (cairo_surface_set_mime_data(surface, kind, data, owner->size(), release, owner) != CAIRO_STATUS_SUCCESS)
            delete owner;
    };
    attach(CAIRO_MIME_TYPE_JPEG, std::move(jpeg));
    if (!id.empty()) attach(CAIRO_MIME_TYPE_UNIQUE_ID, std::move(id));
    return surface;
}

// What FreeType holds for one font. The face goes before the library, which would otherwise
// release it first and leave a dangling pointer.
struct FontFile {
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    ~FontFile() {
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
};
const cairo_user_data_key_t fontFile{};

// If not, letters are written as outlines.
bool mayBeEmbedded(const FontFile& font) {
    return !(FT_Get_FSType_Flags(font.face) & FT_FSTYPE_RESTRICTED_LICENSE_EMBEDDING);
}
} // namespace

PdfDocument::PdfDocument(const PageShape& shape, std::function<bool(const uint8_t*, size_t)> chosen)
    : writer(std::move(chosen))
    , options(shape.pdf)
    , scale(72.0 / shape.resolution)
    , offset(shape.offset) {
    const auto write = [](void* self, const unsigned char* bytes, unsigned count) {
        return static_cast<PdfDocument*>(self)->keep(bytes, count) ? CAIRO_STATUS_SUCCESS : CAIRO_STATUS_WRITE_ERROR;
    };
    // A PDF page is measured in points of 1/72 inch: at 600 pixels per inch the scale is 0.12, and
    // 4960 pixels make 595.2 points. The stream holds `this`, so the object has to stay where it
    // is.
    surface = cairo_pdf_surface_create_for_stream(write, this, shape.pixels.cx * scale, shape.pixels.cy * scale);
    const auto tell = [this](cairo_pdf_metadata_t what, const std::string& text) {
        if (!text.empty()) cairo_pdf_surface_set_metadata(surface, what, text.c_str());
    };
    tell(CAIRO_PDF_METADATA_TITLE, shape.title);
    tell(CAIRO_PDF_METADATA_AUTHOR, options.author);
    tell(CAIRO_PDF_METADATA_SUBJECT, options.subject);
    tell(CAIRO_PDF_METADATA_KEYWORDS, options.keywords);
    tell(CAIRO_PDF_METADATA_CREATOR, options.creator);
}

// Without repacking, bytes go straight to the writer. Otherwise the first call creates the
// temporary file; if that fails or the disk is full, false becomes cairo's write error, which
// finish() reports.
bool PdfDocument::keep(const uint8_t* bytes, size_t count) {
    if (!wantsRepacking(options)) return writer(bytes, count);
    if (!kept) kept.reset(std::tmpfile());
    return kept && std::fwrite(bytes, 1, count, kept.get()) == count;
}

PdfDocument::~PdfDocument() {
    if (page) cairo_destroy(page);
    for (auto& [name, face] : fonts)
        cairo_font_face_destroy(face);
    forgetPhotographs();
    if (surface) {
        // Finishing may still write, so it happens while the writer and the temporary file exist.
        // Afterwards cairo no longer calls this object, even if something else refers to the
        // surface. After finish() it has no effect.
        cairo_surface_finish(surface);
        cairo_surface_destroy(surface);
    }
}

void PdfDocument::startPage() {
    page = cairo_create(surface);
    cairo_scale(page, scale, scale);
    cairo_translate(page, offset.x, offset.y);
}

void PdfDocument::endPage() {
    cairo_show_page(page);
    // The status has to be read before the context is gone. A later page doesn't replace the first
    // error.
    if (failure == CAIRO_STATUS_SUCCESS) failure = cairo_status(page);
    cairo_destroy(page);
    page = nullptr;
    forgetPhotographs();
}

void PdfDocument::forgetPhotographs() {
    for (auto& [id, image] : photographs)
        cairo_surface_destroy(image);
    photographs.clear();
}

Result<void> PdfDocument::finish() {
    cairo_surface_finish(surface);
    // An error from a page comes first. After an error the collected file may be incomplete, so it
    // isn't repacked.
    const cairo_status_t status = failure != CAIRO_STATUS_SUCCESS ? failure : cairo_surface_status(surface);
    const auto failed = [](int code, const std::string& why) {
        return Error{code, "The pages couldn't be written: " + why};
    };
    if (status != CAIRO_STATUS_SUCCESS) return failed(int(status), cairo_status_to_string(status));
    if (!wantsRepacking(options)) return {};
    try {
        if (kept) repack(kept.get(), options, writer);
        kept.reset();
        return {};
    } catch (const std::exception& error) {
        return failed(EIO, error.what());
    }
}

void PdfDocument::clip(const std::vector<PageArea>& areas) {
    // cairo can only narrow a clip, so the old one is dropped first. Each area then cuts down what
    // the previous ones left, and an empty list leaves the whole page.
    cairo_reset_clip(page);
    for (const PageArea& area : areas) {
        trace(area);
        cairo_clip(page);
    }
}

void PdfDocument::trace(const PageArea& area) {
    trace(area.outline);
    cairo_set_fill_rule(page, area.winding ? CAIRO_FILL_RULE_WINDING : CAIRO_FILL_RULE_EVEN_ODD);
}

void PdfDocument::trace(const Outline& outline) {
    cairo_new_path(page);
    for (const Outline::Contour& contour : outline.contours()) {
        cairo_move_to(page, contour.start().x, contour.start().y);
        contour.trace([&](const RealPoint& end) { cairo_line_to(page, end.x, end.y); },
                      [&](const RealPoint& a, const RealPoint& b, const RealPoint& end) {
                          cairo_curve_to(page, a.x, a.y, b.x, b.y, end.x, end.y);
                      });
        if (contour.isClosed) cairo_close_path(page);
    }
}

void PdfDocument::setColor(COLORREF color) {
    cairo_set_source_rgb(page, GetRValue(color) / 255.0, GetGValue(color) / 255.0, GetBValue(color) / 255.0);
}

void PdfDocument::fill(const PageArea& area, const PagePaint& paint) {
    trace(area);
    if (paint.tile.pixels) {
        cairo_surface_t* tile = surfaceOf(paint.tile);
        cairo_pattern_t* pattern = cairo_pattern_create_for_surface(tile);
        cairo_matrix_t toTile;
        // The matrix leads from the page to the tile: first minus the origin, then divided by the
        // scale. With an origin of 100 and a tileScale of 4, x = 108 falls on (108 - 100) / 4 = 2
        // in the tile.
        cairo_matrix_init_scale(&toTile, 1 / paint.tileScale, 1 / paint.tileScale);
        cairo_matrix_translate(&toTile, -paint.origin.x, -paint.origin.y);
        cairo_pattern_set_matrix(pattern, &toTile);
        cairo_pattern_set_extend(pattern, CAIRO_EXTEND_REPEAT);
        cairo_pattern_set_filter(pattern, CAIRO_FILTER_NEAREST);
        cairo_set_source(page, pattern);
        cairo_fill(page);
        cairo_pattern_destroy(pattern);
        cairo_surface_destroy(tile);
        return;
    }
    setColor(paint.color);
    cairo_fill(page);
}

void PdfDocument::stroke(const Outline& outline, const PagePen& pen) {
    // Indexed by the numeric values of the pen's cap and join, so the order here has to match
    // those enumerations.
    static constexpr cairo_line_cap_t caps[] = {CAIRO_LINE_CAP_ROUND, CAIRO_LINE_CAP_SQUARE, CAIRO_LINE_CAP_BUTT};
    static constexpr cairo_line_join_t joins[] = {CAIRO_LINE_JOIN_ROUND, CAIRO_LINE_JOIN_BEVEL, CAIRO_LINE_JOIN_MITER};
    trace(outline);
    cairo_set_line_width(page, pen.width);
    cairo_set_line_cap(page, caps[int(pen.cap)]);
    cairo_set_line_join(page, joins[int(pen.join)]);
    cairo_set_miter_limit(page, pen.miterLimit);
    cairo_set_dash(page, pen.dashes.data(), int(pen.dashes.size()), 0);
    setColor(pen.color);
    cairo_stroke(page);
}

cairo_surface_t* PdfDocument::imageOf(const PagePicture& picture) {
    if (picture.photograph) {
        // Size and hash of the bytes identify the photograph, here and as cairo's unique id, so
        // one that a page shows several times is prepared only once. The map keeps its own
        // reference until the page ends.
        const std::string_view bytes = asText(*picture.photograph);
        const std::string id =
            std::to_string(bytes.size()) + " " + std::to_string(std::hash<std::string_view>()(bytes));
        cairo_surface_t*& known = photographs[id];
        if (!known) known = surfaceOf(pictureOnly(*picture.photograph), id);
        return cairo_surface_reference(known);
    }
    if (options.photographs == PdfOptions::Packing::jpeg && !picture.hasAlpha && !hasFewColors(picture))
        if (auto jpeg = packJpeg(picture, options.jpegQuality); !jpeg.empty()) return surfaceOf(std::move(jpeg));
    return surfaceOf(picture);
}

void PdfDocument::picture(const PagePicture& picture, const PageCorners& to, double opacity) {
    cairo_save(page);
    const auto& [start, right, down] = to;
    cairo_matrix_t place;
    // Leads from picture pixels to the page: (0, 0) to start, (width, 0) to right, (0, height) to
    // down. If 200 pixels reach from x = 50 to 450, each is 2 wide and pixel 100 begins at 250.
    cairo_matrix_init(&place, (right.x - start.x) / picture.width, (right.y - start.y) / picture.width,
                      (down.x - start.x) / picture.height, (down.y - start.y) / picture.height, start.x, start.y);
    cairo_transform(page, &place);
    const auto take = [&](cairo_surface_t* image) {
        cairo_set_source_surface(page, image, 0, 0);
        if (picture.isSharp || !options.smoothPictures)
            cairo_pattern_set_filter(cairo_get_source(page), CAIRO_FILTER_NEAREST);
    };
    if (picture.hasAlpha && !picture.photograph) {
        const MaskedPicture masked(picture, opacity);
        take(masked.colors);
        cairo_mask_surface(page, masked.mask, 0, 0);
    } else {
        cairo_surface_t* image = imageOf(picture);
        const int width = cairo_image_surface_get_width(image), height = cairo_image_surface_get_height(image);
        // A JPEG's surface has just 1 by 1 pixels: for a picture of 800 by 600, scales of 800 and
        // 600 stretch it over the same area. For a surface with the picture's own pixels, both
        // scales are 1.
        cairo_scale(page, double(picture.width) / width, double(picture.height) / height);
        take(image);
        cairo_rectangle(page, 0, 0, width, height);
        // Painting with alpha covers the whole clip, so that is narrowed to the picture first.
        if (opacity < 1) {
            cairo_clip(page);
            cairo_paint_with_alpha(page, opacity);
        } else {
            cairo_fill(page);
        }
        cairo_surface_destroy(image);
    }
    cairo_restore(page);
}

cairo_font_face_t* PdfDocument::fontFace(const PageText& text) {
    // The map owns the font, and callers must not destroy it. If the file can't be opened, the
    // entry stays null and the next text tries again.
    cairo_font_face_t*& face = fonts[{text.fontFile, text.fontIndex, text.thickened}];
    if (face) return face;
    auto* file = new FontFile;
    if (FT_Init_FreeType(&file->library) != 0 ||
        FT_New_Face(file->library, text.fontFile.c_str(), text.fontIndex, &file->face) != 0) {
        delete file;
        return nullptr;
    }
    face = cairo_ft_font_face_create_for_ft_face(file->face, FT_LOAD_NO_HINTING);
    if (text.thickened) cairo_ft_font_face_set_synthesize(face, CAIRO_FT_SYNTHESIZE_BOLD);
    // cairo may need the font until the file is complete, after the destructor has given up its
    // reference. As user data, the FreeType face lives exactly as long as cairo's font.
    cairo_font_face_set_user_data(face, &fontFile, file, [](void* data) { delete static_cast<FontFile*>(data); });
    return face;
}

void PdfDocument::text(const PageText& text) {
    cairo_font_face_t* face = fontFace(text);
    if (!face) return;
    cairo_set_font_face(page, face);
    cairo_matrix_t matrix;
    // cairo's own fonts already have y downwards.
    cairo_matrix_init(&matrix, text.letter.m11, text.letter.m12, -text.letter.m21, -text.letter.m22, 0, 0);
    cairo_set_font_matrix(page, &matrix);
    setColor(text.color);
    std::vector<cairo_glyph_t> glyphs;
    std::vector<cairo_text_cluster_t> clusters;
    // Each letter is one cluster of its UTF-8 bytes and one glyph, so "é" counts 2 bytes and 1
    // glyph. cairo refuses the text unless the bytes of all clusters add up to its length.
    for (const PageLetter& letter : text.letters) {
        glyphs.push_back({letter.glyph, letter.origin.x, letter.origin.y});
        clusters.push_back({int(letter.textBytes), 1});
    }
    if (FontFile* file = static_cast<FontFile*>(cairo_font_face_get_user_data(face, &fontFile));
        !mayBeEmbedded(*file)) {
        cairo_new_path(page);
        cairo_glyph_path(page, glyphs.data(), int(glyphs.size()));
        cairo_fill(page);
        return;
    }
    cairo_show_text_glyphs(page, text.text.data(), int(text.text.size()), glyphs.data(), int(glyphs.size()),
                           clusters.data(), int(clusters.size()), {});
}
