#include "photo_browser/transfer/web_crawl.h"

#include <algorithm>

WebCrawl::WebCrawl(CrawlOrder given, std::function<void()> wake)
    : order(std::move(given))
    , wake(std::move(wake)) {
    order.files.accept = "text/*";
    for (const PictureKind* kind : order.kinds)
        for (const std::string_view type : kind->types)
            order.files.accept += ", " + std::string(type);
    for (auto& slot : slots)
        slot = std::make_unique<CGetWebFileThread>();
    UrlParts first;
    ParseUrl(order.url, first);
    add(pages, {ResolveUrl({}, first)}, 0);
}

void WebCrawl::add(std::deque<Entry>& queue, std::vector<std::string> urls, int level) {
    for (std::string& url : urls) {
        if (known.contains(url)) continue;
        const size_t bytes = BytesOfAddress(url);
        if (addressBytes + bytes > order.mostAddressBytes) {
            areLeftOut = true;
            return;
        }
        addressBytes += bytes;
        known.insert(url);
        queue.push_back({std::move(url), level});
    }
}

bool WebCrawl::Step() {
    for (size_t slot = 0; slot < slots.size(); ++slot)
        collect(slot);
    bool isBusy = false;
    for (size_t slot = 0; slot < slots.size(); ++slot)
        isBusy |= findings[slot] || start(slot);
    return isBusy;
}

void WebCrawl::collect(size_t slot) {
    if (!findings[slot] || !slots[slot]->IsOver()) return;
    const auto finding = std::move(findings[slot]);
    const auto [status, url, error, isUnwanted] = slots[slot]->GetStatus();
    slots[slot]->Reset();
    known.insert(finding->url);
    saved += finding->isSaved;
    missed += finding->isPicture && !error.empty() && !isUnwanted;
    hasFirstPage |= error.empty();
    if (finding->isLost || (finding->level == 0 && !error.empty())) problem = error;
    areLeftOut |= finding->links.areLeftOut;
    add(pictures, std::move(finding->links.pictures), finding->level + 1);
    if (finding->level < order.depth) add(pages, std::move(finding->links.pages), finding->level + 1);
}

// Pictures have priority over pages, so that their list stays short.
bool WebCrawl::start(size_t slot) {
    const bool isPicture = !pictures.empty();
    std::deque<Entry>& queue = isPicture ? pictures : pages;
    if (queue.empty()) return false;
    const Entry next = std::move(queue.front());
    queue.pop_front();
    const auto finding = std::make_shared<Finding>(Finding{.level = next.level, .isPicture = isPicture});
    WebFileOrder file = order.files;
    file.url = next.url;
    file.use = [order = order, finding](const WebFile& received) { return use(received, order, *finding); };
    file.ended = wake;
    findings[slot] = finding;
    return slots[slot]->Start(std::move(file));
}

// Called on the thread of a slot.
Result<void> WebCrawl::use(const WebFile& file, const CrawlOrder& order, Finding& finding) {
    finding.url = file.url;
    if (file.contentType.find("text/htm") != std::string::npos) {
        if (finding.level > order.depth) return {};
        const auto text = readTextFile(file.path);
        if (!text) return text.error();
        finding.links =
            FindPageLinks(file.url, *text, order.kinds, order.files.domain, order.mostAddressBytes / slotCount);
        return {};
    }
    const auto isOfType = [&](std::string_view type) { return file.contentType.find(type) != std::string::npos; };
    for (const PictureKind* kind : order.kinds) {
        if (std::ranges::none_of(kind->types, isOfType)) continue;
        const std::string target = WebTarget(file.url, order.layout, kind->extension);
        const auto kept = KeepWebFile(file.path, order.folder, target, kind->extension);
        finding.isSaved = bool(kept);
        finding.isLost = !kept;
        if (!kept) return kept.error();
    }
    return {};
}
