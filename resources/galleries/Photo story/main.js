// Makes a cover and a page for each photograph. Options come as global variables; here is what holds without them.
function option(name, proposal) {
    return typeof this[name] == "undefined" ? proposal : this[name];
}

function html(text) {
    return String(text).trim().replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/>/g, "&gt;").replace(/"/g, "&quot;")
        .replace(/\r\n?|\n/g, "<br>");
}

function tag(name, text, kind) {
    return text ? "<" + name + (kind ? ' class="' + kind + '"' : "") + ">" + html(text) + "</" + name + ">" : "";
}

function about(path, text) {
    return ReplaceExifStrings(text, path, path).trim();
}

function shootingData(path) {
    var values = about(path, "{FL}|{F}|{ET}|{ISO}").split("|").map(function (value) { return value.trim(); });
    var lens = [values[0].replace(/\.?0+ mm/, " mm"), values[1].replace(/\.?0+$/, "").replace(/^(?=.)/, "f/"), values[2],
        values[3].replace(/^(?=.)/, "ISO ")];
    return lens.filter(function (part) { return part; }).join("  ·  ");
}

// The same photograph for large screens, for phones, and as a few soft colours behind it.
function save(picture, output, name, largeSize, quality) {
    return [["large", largeSize], ["medium", 1200], ["glow", 32]].map(function (size) {
        if (picture.GetWidth() > size[1] || picture.GetHeight() > size[1])
            picture.Resize(size[1], size[1], GFX_KEEP_ASPECT | GFX_INTERPOLATE);
        picture.SaveAs(output + size[0] + "\\" + name, JPGformat, quality, 0);
        return picture.GetWidth();
    });
}

// All at once, so that nothing in people's texts is taken for a marker.
function fill(page, parts) {
    return page.replace(/\$([A-Z]+)\$/g, function (marker, name) { return name in parts ? parts[name] : marker; });
}

function GenerateAlbum(home, output) {
    var pages = [], missing = [], cover = "";
    var now = "?" + Date.now(); // visitors' browsers may have kept a former story's pictures under the same names
    ["large", "medium", "glow"].forEach(function (folder) { CreateDir(output + folder); });
    // First: where the disk gets full, it is a picture that can't be saved, and the program tells.
    ["story.css", "story.js"].forEach(function (file) { CopyFile(home + file, output + file, FIL_OM_OVERWRITE); });

    for (var i = 0; i < lSelectedFiles.GetCount(); ++i) {
        var path = lSelectedFiles.GetAt(i), picture = new CImage();
        if (!picture.Load(path, 0)) {
            missing.push(path.slice(path.lastIndexOf("\\") + 1));
            continue;
        }
        var shape = 'width="' + picture.GetWidth() + '" height="' + picture.GetHeight() + '"';
        var number = pages.length + 1, file = IntToStr(number, 4) + ".jpg", name = file + now;
        var widths = save(picture, output, file, option("iLargeSize", 2400), option("iQuality", 85));
        var title = about(path, option("cPictureTitle", "{T}")), text = about(path, option("cPictureText", "{D}"));
        var shot = option("bShootingData", true);
        var words = tag("h2", title) + tag("p", text) + tag("p", shot ? about(path, "{PT}") : "", "shot") +
            tag("p", shot ? shootingData(path) : "", "shot");
        pages.push('<article id="' + number + '"' + (words ? "" : ' class="silent"') +
            ' style="--glow:url(glow/' + name + ')">\n<figure><img src="large/' + name + '" srcset="medium/' + name + " " +
            widths[1] + "w, large/" + name + " " + widths[0] + 'w" sizes="(min-width: 900px) 75vw, 100vw" ' + shape + ' alt="' +
            html(title || "Photograph " + number).replace(/<br>/g, " ") + '" loading="lazy" decoding="async"></figure>\n' +
            (words ? '<div class="words">' + words + "</div>\n" : "") + "</article>");
        cover = cover || name;
        picture.Close();
    }

    var page = new CTemplate();
    page.Load(home + "page.ktf", 0);
    SaveString(output + "index.html", fill(page.GetText(), {
        LOOK: { Dark: "dark", Light: "light" }[option("cLook", "")] || "glowing",
        LETTERS: option("cLetters", "") == "Without serifs" ? "plain" : "serifs",
        COVER: cover ? ' style="--cover:url(large/' + cover + ');--glow:url(glow/' + cover + ')"' : "",
        COUNT: pages.length + (pages.length == 1 ? " photograph" : " photographs"),
        AUTHOR: tag("p", option("cAuthor", ""), "author"),
        INTRODUCTION: tag("p", option("cIntroduction", ""), "introduction"),
        TITLE: html(option("cTitle", "A photo story")),
        PAGES: pages.join("\n")
    }), 0);
    if (missing.length)
        MessageBox("These pictures can't be read, so the story doesn't have them:\n\n" + missing.slice(0, 10).join("\n") +
            (missing.length > 10 ? "\n..." : ""), "", MB_OK | MB_ICONWARNING);
    return output + "index.html";
}
true;
