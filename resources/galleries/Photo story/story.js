// Keys and buttons turn the pages; swipes do so by themselves. The address names the page, so that it can be shared.
(function () {
  "use strict";
  var story = document.querySelector("main"), pages = Array.from(story.children), current = -1;
  var aim = 0, settling = 0; // where the last key leads, until the page is there
  var calm = window.matchMedia("(prefers-reduced-motion: reduce)");

  function icon(path) { return '<svg viewBox="0 0 24 24" aria-hidden="true"><path d="' + path + '"/></svg>'; }
  var where = document.createElement("nav"), line = document.createElement("div");
  where.innerHTML = '<button aria-label="Previous photograph">' + icon("M15 4l-8 8 8 8") + '</button><span aria-live="polite">' +
    '</span><button aria-label="Next photograph">' + icon("M9 4l8 8-8 8") + "</button>";
  line.className = "line";
  document.body.append(where, line);
  var buttons = where.querySelectorAll("button"), number = where.querySelector("span");

  function go(index, atOnce) {
    aim = Math.max(0, Math.min(pages.length - 1, index));
    story.scrollTo({ left: aim * story.clientWidth, behavior: atOnce || calm.matches ? "instant" : "smooth" });
  }

  // The photographs beside this one are loaded before somebody turns the page.
  function arrive(index) {
    if (index === current) return;
    current = index;
    [index, index + 1, index + 2, index - 1].forEach(function (near) {
      var image = pages[near] && pages[near].querySelector("img");
      if (image) image.loading = "eager";
    });
    where.className = index ? "where" : "where cover";
    number.textContent = index ? index + " / " + (pages.length - 1) : "";
    buttons[0].disabled = index === 0;
    buttons[1].disabled = index === pages.length - 1;
    line.style.transform = "scaleX(" + index / Math.max(1, pages.length - 1) + ")";
    try { history.replaceState(null, "", index ? "#" + index : location.pathname + location.search); } catch (error) { /* a file */ }
  }
  function look() {
    arrive(Math.round(story.scrollLeft / story.clientWidth));
    clearTimeout(settling);
    settling = setTimeout(function () { aim = current; }, 150);
  }

  function follow() {
    go(parseInt(location.hash.slice(1), 10) || 0, true);
    look();
  }

  story.addEventListener("scroll", look, { passive: true });
  window.addEventListener("hashchange", follow);
  window.addEventListener("resize", function () { go(current, true); });
  buttons[0].addEventListener("click", function () { go(aim - 1); });
  buttons[1].addEventListener("click", function () { go(aim + 1); });

  document.addEventListener("keydown", function (event) {
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    if (event.key === " " && event.target.tagName === "BUTTON") return;
    var target = { ArrowRight: aim + 1, PageDown: aim + 1, " ": aim + (event.shiftKey ? -1 : 1),
      ArrowLeft: aim - 1, PageUp: aim - 1, Home: 0, End: pages.length - 1 }[event.key];
    if (target === undefined) return;
    event.preventDefault();
    go(target);
  });

  // A wheel turns one page with each push, unless the page itself has more to read.
  var rested = 0;
  story.addEventListener("wheel", function (event) {
    if (event.ctrlKey || Math.abs(event.deltaX) > Math.abs(event.deltaY)) return;
    var inside = event.target.closest(".words, article");
    for (; inside && inside !== story; inside = inside.parentElement)
      if (inside.scrollHeight > inside.clientHeight + 1) return;
    event.preventDefault();
    var isNew = event.timeStamp - rested > 160;
    rested = event.timeStamp;
    if (isNew) go(aim + (event.deltaY > 0 ? 1 : -1));
  }, { passive: false });

  follow();
})();
