// The base of the pages of a search. Each keeps what it shows in the settings, and adds its part to the question.
#pragma once

#include "interface/check_property_page.h"
#include "photo_browser/search/search_question.h"

class CSearchPage : public CCheckPropertyPage {
public:
    CSearchPage(UINT templateId, SearchQuestion& question)
        : CCheckPropertyPage(templateId)
        , question(question) {}
    virtual void Reset() = 0; // to what asks nothing; texts and folders stay

protected:
    SearchQuestion& question;
};
