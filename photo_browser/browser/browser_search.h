// The search of a browser. It runs in the browser core and fills a folder that the browser shows; when the user leaves
// that folder, he decides what becomes of it.
#pragma once

#include <string>

#include "photo_browser/search/search_question.h"

class CBrowserWnd;

class BrowserSearch {
public:
    explicit BrowserSearch(CBrowserWnd& browser)
        : browser(browser) {}
    ~BrowserSearch() { Abandon(); }
    BrowserSearch(const BrowserSearch&) = delete;
    BrowserSearch& operator=(const BrowserSearch&) = delete;

    bool IsRunning() const { return search != nullptr; }
    void AskAndStart(std::optional<ItemIdList> startFolder = {}); // it can be changed; else the browser's own
    void Leave();   // stops a search that runs; the user may think better of it
    void OnTimer(); // while it runs
    void Abandon(); // the browser goes: nobody is asked, and the results stay

    // Around each change of the browser's folder. False: the user wants to stay.
    bool MayLeave();
    void HasLeft();

private:
    enum class State { None, Running, Finished, Stopped, ResultsGo, ResultsStay };
    bool start(const SearchQuestion& question, const SearchPlaces& places, const std::string& resultsFolder);
    std::optional<ItemIdList> proposedFolder(const std::string& resultsFolder) const;
    void stop(State newState);
    void deleteResults();

    CBrowserWnd& browser;
    KpxSearch search = nullptr;
    State state = State::None;
    std::string results; // the folder that the search has made
    std::optional<ItemIdList> searched;
};
