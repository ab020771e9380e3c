// The base class of the pages of a search. Each page stores its controls' state in the settings and fills its part of
// the SearchQuestion.
#pragma once

#include "interface/check_property_page.h"
#include "photo_browser/search/search_question.h"

class CSearchPage : public CCheckPropertyPage {
public:
    CSearchPage(UINT templateId, SearchQuestion& question)
        : CCheckPropertyPage(templateId)
        , question(question) {}
    virtual void Reset() = 0; // removes all conditions; texts and folders stay, but not the name in a filter

protected:
    SearchQuestion& question;
};
