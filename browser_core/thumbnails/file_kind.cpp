#include "browser_core/thumbnails/file_kind.h"

#include "browser_core/thumbnails/drawings.h"
#include "browser_core/thumbnails/format_table.h"
#include "imaging/core/formats.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

bool isListed(const std::string& extension, const std::string& extensions) {
    return !extension.empty() && extensions.find(extension + ";") != extensions.npos;
}

KpxImageType typeOfName(const std::string& path) {
    const std::string extension = lowerText(path::extension(path));
    if (extension == ".fli" || extension == ".flc") return KpxFlic;
    if (isListed(extension, videoExtensions)) return KpxVideo;
    if (isListed(extension, audioExtensions)) return KpxAudio;
    if (isListed(extension, lowerText(Drawings::shared().extensions()))) return KpxDrawing;
    return KBLGetFormatFileNDA(path.c_str()) ? KpxBitmap : KpxNoImage;
}

KpxImageType imageTypeOf(const std::string& path) {
    const KpxImageType named = typeOfName(path);
    if (named != KpxBitmap) return named;
    const int format = KBLGetFormatFile(path.c_str());
    return format == gifFormat ? KpxUnseenGif : format != 0 ? KpxBitmap : KpxNoImage;
}

KpxImageType countFrames(const std::string& gif) {
    tagKblFileInfo info{};
    return KBLGetInfoFileOffset(gif.c_str(), 0, &info) && info.count > 1 ? KpxAnimatedGif : KpxBitmap;
}
