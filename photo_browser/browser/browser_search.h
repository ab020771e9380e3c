// A browser's search. It runs in the browser core and adds its results to a new folder, which the browser shows. When
// the user leaves that folder, the results can be kept or deleted.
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
    // startFolder: the proposed folder to search; by default the browser's folder.
    void AskAndStart(std::optional<ItemIdList> startFolder = {});
    void Leave();   // stops a running search, unless the user decides to continue it
    void OnTimer(); // to be called regularly while the search runs
    // To be called when the browser's folder has been read again, as the search asks after its end.
    void OnFolderRead();
    void Abandon(); // stops the search without a question and keeps the results, since the browser is being destroyed

    // To be called before and after the browser's folder changes. MayLeave() returns false if the user wants to stay.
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
    bool awaitsLastResults = false; // the search has ended, but the browser may not show all results yet
    std::string results;            // folder with the results of this search
    std::optional<ItemIdList> searched;
};
