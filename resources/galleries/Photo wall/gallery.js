// Shows the pictures large: arrow keys, swipes and buttons lead on, Escape or a swipe down lead back. The address names
// the picture, so that it can be shared and the browser's own Back closes it. Without this file links open the pictures.
(function () {
  "use strict";
  var links = Array.from(document.querySelectorAll(".wall a"));
  if (!links.length) return;
  var wall = document.querySelector(".wall");

  // Each row ends where its height comes nearest to the wanted one.
  function arrange() {
    var style = getComputedStyle(wall), gap = parseFloat(style.columnGap) || 0, width = wall.clientWidth;
    var wanted = Math.min(parseFloat(style.getPropertyValue("--row")), window.innerWidth * 0.34), row = [], shapes = 0;
    function height(count, sum) { return (width - gap * (count - 1)) / sum; }
    function end(rowHeight) {
      row.forEach(function (item) {
        item.style.flex = "none";
        item.style.height = rowHeight + "px"; // WebKit would stretch some of them
        item.style.width = item.style.getPropertyValue("--ratio") * rowHeight - 0.02 + "px";
      });
      row = [];
      shapes = 0;
    }
    Array.from(wall.children).forEach(function (item) {
      var shape = +item.style.getPropertyValue("--ratio"), low = height(row.length + 1, shapes + shape);
      if (row.length && wanted - low > height(row.length, shapes) - wanted) end(height(row.length, shapes));
      row.push(item);
      shapes += shape;
      low = height(row.length, shapes);
      if (low <= wanted) end(low);
    });
    end(wanted);
  }
  arrange();
  new ResizeObserver(arrange).observe(wall);

  var current = -1, opened = false, drag = null;

  function icon(path) { return '<svg viewBox="0 0 24 24" aria-hidden="true"><path d="' + path + '"/></svg>'; }
  var viewer = document.createElement("div");
  viewer.className = "viewer";
  viewer.tabIndex = -1;
  viewer.setAttribute("role", "dialog");
  viewer.setAttribute("aria-modal", "true");
  viewer.setAttribute("aria-label", "Picture");
  viewer.innerHTML = '<div class="stage"></div><div class="legend"><span class="text"></span><span class="shot"></span>' +
    '<a class="original" download>Original</a><span class="count" aria-live="polite"></span></div>' +
    '<button class="close" aria-label="Close">' + icon("M5 5l14 14M19 5L5 19") + "</button>" +
    '<button class="back" aria-label="Previous picture">' + icon("M15 4l-8 8 8 8") + "</button>" +
    '<button class="next" aria-label="Next picture">' + icon("M9 4l8 8-8 8") + "</button>";
  document.body.appendChild(viewer);
  function part(name) { return viewer.querySelector("." + name); }
  var stage = part("stage"), slides = {};

  // The picture and its neighbours are there, so that the next one comes without waiting.
  function fill() {
    Object.keys(slides).forEach(function (key) {
      if (Math.abs(key - current) > 1) { slides[key].remove(); delete slides[key]; }
    });
    [current, current + 1, current - 1].forEach(function (index) {
      if (!links[index] || slides[index]) return;
      var image = new Image();
      image.style.background = 'center / contain no-repeat url("' + links[index].querySelector("img").src + '")';
      image.onload = function () { image.style.background = ""; }; // until then, the small one is seen
      image.src = links[index].href;
      image.alt = links[index].dataset.text;
      image.draggable = false;
      slides[index] = stage.appendChild(image);
    });
    place(0, 0);
  }

  function place(x, y) {
    Object.keys(slides).forEach(function (key) {
      var apart = key - current; // in widths of the stage, which paper changes, too
      slides[key].style.transform =
        "translate(calc(" + apart * 100 + "% + " + (apart * 24 + x) + "px)," + (+key === current ? y : 0) + "px)";
    });
  }

  // Neither Tab nor a screen reader reaches the pictures behind the open one.
  function cover(isOpen) {
    viewer.classList.toggle("open", isOpen);
    document.documentElement.classList.toggle("viewing", isOpen);
    Array.from(document.body.children).forEach(function (each) { each.inert = isOpen && each !== viewer; });
  }

  function show(index) {
    current = index;
    var about = links[index].dataset;
    part("text").textContent = about.text;
    part("text").scrollTop = 0;
    part("shot").textContent = about.shot;
    part("count").textContent = index + 1 + " / " + links.length;
    part("original").hidden = !about.original;
    part("original").href = about.original || "#";
    part("back").hidden = index === 0;
    part("next").hidden = index === links.length - 1;
    cover(true);
    if (!viewer.contains(document.activeElement)) viewer.focus();
    fill();
  }

  function hide() {
    if (current < 0) return;
    cover(false);
    stage.textContent = "";
    slides = {};
    links[current].focus({ preventScroll: true });
    links[current].scrollIntoView({ block: "nearest" });
    current = -1;
  }

  function go(index) {
    stage.classList.add("settling");
    if (!links[index]) return place(0, 0);
    history.replaceState(null, "", "#" + (index + 1));
    show(index);
  }

  function close() {
    if (opened) return history.back(); // to the wall, where the visitor came from
    history.replaceState(null, "", location.pathname + location.search);
    hide();
  }

  function follow() {
    var index = parseInt(location.hash.slice(1), 10) - 1;
    if (links[index]) return show(index);
    opened = false;
    hide();
  }

  links.forEach(function (link, index) {
    link.addEventListener("click", function (event) {
      if (event.ctrlKey || event.metaKey || event.shiftKey) return;
      event.preventDefault();
      opened = true;
      location.hash = index + 1;
    });
  });
  part("close").addEventListener("click", close);
  part("back").addEventListener("click", function () { go(current - 1); });
  part("next").addEventListener("click", function () { go(current + 1); });
  window.addEventListener("hashchange", follow);

  document.addEventListener("keydown", function (event) {
    if (current < 0 || event.altKey || event.ctrlKey || event.metaKey) return;
    var target = { ArrowRight: current + 1, ArrowLeft: current - 1, PageDown: current + 1, PageUp: current - 1,
      Home: 0, End: links.length - 1 }[event.key];
    if (event.key === " " && event.target.tagName !== "BUTTON") target = current + 1;
    if (event.key === "Escape") close();
    else if (target === undefined) return;
    else if (links[target]) go(target);
    event.preventDefault();
  });

  stage.addEventListener("pointerdown", function (event) {
    var zoomed = window.visualViewport && window.visualViewport.scale > 1.05;
    if (!event.isPrimary || event.button || zoomed) return;
    drag = { x: event.clientX, y: event.clientY, time: event.timeStamp };
    stage.classList.remove("settling");
    stage.setPointerCapture(event.pointerId);
  });
  stage.addEventListener("pointermove", function (event) {
    if (!drag || !event.isPrimary) return;
    var x = event.clientX - drag.x, y = event.clientY - drag.y;
    drag.down = drag.down === undefined && Math.hypot(x, y) > 8 ? y > Math.abs(x) : drag.down;
    if (!links[current + (x < 0 ? 1 : -1)]) x /= 3; // nothing comes behind it
    place(drag.down ? 0 : x, drag.down ? Math.max(0, y) : 0);
  });
  function end(event) {
    if (!drag || !event.isPrimary) return;
    var x = event.clientX - drag.x, y = event.clientY - drag.y, quick = event.timeStamp - drag.time < 300;
    var enough = quick ? 30 : stage.clientWidth / 4, down = drag.down;
    drag = null;
    if (event.type === "pointercancel") return place(0, 0);
    if (down && y > (quick ? 40 : 120)) return close();
    go(!down && Math.abs(x) > enough ? current + (x < 0 ? 1 : -1) : current);
  }
  stage.addEventListener("pointerup", end);
  stage.addEventListener("pointercancel", end);

  follow();
})();
