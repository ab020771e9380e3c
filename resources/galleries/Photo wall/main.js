// Makes one page with all pictures. Options come as global variables; here is what holds without them.
function option(name, proposal) {
    return typeof this[name] == "undefined" ? proposal : this[name];
}

function html(text) {
    return String(text).replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/>/g, "&gt;").replace(/"/g, "&quot;");
}

// A name that every server takes, and that still tells which picture it is.
function fileName(number, path) {
    var plain = GetFileName(path).toLowerCase().replace(/ß/g, "ss").normalize("NFD").replace(/[\u0300-\u036f]/g, "");
    var name = plain.replace(/[^a-z0-9]+/g, "-").replace(/^-+|-+$/g, "").slice(0, 40);
    return IntToStr(number, 4) + (name ? "-" + name : "");
}

function wholeName(path) {
    return path.slice(path.lastIndexOf("\\") + 1);
}

function ending(path) { // many a picture has none
    return (/\.[a-z0-9]+$/.exec(wholeName(path).toLowerCase()) || [""])[0];
}

function shrink(picture, width, height) {
    if (picture.GetWidth() > width || picture.GetHeight() > height)
        picture.Resize(width, height, GFX_KEEP_ASPECT | GFX_INTERPOLATE);
}

function mark(picture, text) {
    var height = Math.max(12, Math.round(picture.GetHeight() / 40));
    var font = NewFont("Inter", -height, FNT_BOLD, RGBColor(255, 255, 255));
    var place = NewRect(height, picture.GetHeight() - 3 * height, picture.GetWidth() - height, picture.GetHeight());
    picture.DrawText(text, place, font, RGBColor(0, 0, 0), 190, Math.max(1, Math.round(height / 12)),
        RGBColor(0, 0, 0), GFX_TEXT_TRANSPARENT | GFX_TEXT_RIGHT);
}

function shootingData(path) {
    var values = ReplaceExifStrings("{FL}|{F}|{ET}|{ISO}|{PT}", path, "").split("|");
    var parts = [values[0].replace(/\.?0+ mm/, " mm"), values[1] && "f/" + values[1].replace(/\.?0+$/, ""), values[2],
        values[3] && "ISO " + values[3], values[4]];
    return parts.filter(function (part) { return part; }).join("  ·  ");
}

// All at once, so that nothing in people's texts is taken for a marker.
function fill(page, parts) {
    return page.replace(/\$([A-Z]+)\$/g, function (marker, name) { return name in parts ? parts[name] : marker; });
}

function GenerateAlbum(home, output) {
    var largeSize = option("iLargeSize", 2048), rowHeight = option("iRowHeight", 240), quality = option("iQuality", 85);
    var caption = option("cCaption", "{T}"), watermark = option("cMark", ""), author = option("cAuthor", "");
    var figures = [], missing = [];
    var now = "?" + Date.now(); // visitors' browsers may have kept a former gallery's pictures under the same names
    CreateDir(output + "large");
    CreateDir(output + "small");
    if (option("bOriginals", false)) CreateDir(output + "originals");
    // First: where the disk gets full, it is a picture that can't be saved, and the program tells.
    ["gallery.css", "gallery.js"].forEach(function (file) { CopyFile(home + file, output + file, FIL_OM_OVERWRITE); });

    for (var i = 0; i < lSelectedFiles.GetCount(); ++i) {
        var path = lSelectedFiles.GetAt(i), large = new CImage(), small = new CImage();
        if (!large.Load(path, 0)) {
            missing.push(wholeName(path));
            continue;
        }
        var name = fileName(figures.length + 1, path), ratio = large.GetWidth() / large.GetHeight();
        shrink(large, largeSize, largeSize);
        if (watermark) mark(large, watermark);
        small.CopyImage(large);
        shrink(small, 8 * rowHeight, 2 * rowHeight); // sharp on screens with fine pixels
        small.SaveAs(output + "small\\" + name + ".jpg", JPGformat, quality, 0);
        large.SaveAs(output + "large\\" + name + ".jpg", JPGformat, quality, 0);

        var text = ReplaceExifStrings(caption, path, path).trim();
        var data = option("bShootingData", true) ? shootingData(path) : "";
        var original = "";
        if (option("bOriginals", false)) {
            original = "originals/" + name + ending(path);
            original = CopyFile(path, output + original.replace("/", "\\"), FIL_OM_OVERWRITE) ? original + now : "";
        }
        figures.push('<li style="--ratio:' + ratio.toFixed(4) + '"><a href="large/' + name + '.jpg' + now +
            '" data-text="' + html(text) + '" data-shot="' + html(data) + '" data-original="' + html(original) +
            '"><img src="small/' + name + '.jpg' + now + '" width="' + small.GetWidth() + '" height="' +
            small.GetHeight() + '" alt="' + html(text || "Picture " + (figures.length + 1)) +
            '" loading="lazy"></a></li>');
        small.Close();
        large.Close();
    }

    var page = new CTemplate();
    page.Load(home + "page.ktf", 0);
    var look = { Dark: "dark", Light: "light" }[option("cLook", "")] || "light dark";
    var introduction = String(option("cIntroduction", "")).trim();
    SaveString(output + "index.html", fill(page.GetText(), {
        LOOK: look,
        ROW: rowHeight,
        GAP: option("iGap", 6),
        AUTHOR: author ? "<footer>© " + html(author) + "</footer>" : "",
        INTRODUCTION: introduction ? "<p>" + html(introduction).replace(/\r?\n/g, "<br>") + "</p>" : "",
        TITLE: html(option("cTitle", "Photographs")),
        PICTURES: figures.join("\n")
    }), 0);
    if (missing.length)
        MessageBox("These pictures can't be read, so the gallery doesn't have them:\n\n" + missing.slice(0, 10).join("\n") +
            (missing.length > 10 ? "\n..." : ""), "", MB_OK | MB_ICONWARNING);
    return output + "index.html";
}
true;
