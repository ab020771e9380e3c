/*
 * Tells whether there are any criteria and passes them on as a KpxAdvFilter, with null for each
 * empty text.
 */
#include "photo_browser/search/search_question.h"

#include <algorithm>

// A kind of date or caseSensitive alone doesn't count.
bool SearchQuestion::AsksAnything() const {
    return std::ranges::any_of(std::initializer_list{&name, &title, &author, &description, &keywords},
                               [](const std::string* text) { return !text->empty(); }) ||
           conditions.hasFrom || conditions.hasTo || conditions.sizeCondition;
}

KpxAdvFilter SearchQuestion::GetFilter() const {
    const auto given = [](const std::string& text) { return text.empty() ? nullptr : text.c_str(); };
    KpxAdvFilter filter = conditions;
    filter.namePattern = given(name);
    filter.description = given(title);
    // Mind the names: the title goes to `description`, and the description to `comment`.
    filter.author = given(author);
    filter.comment = given(description);
    filter.keywords = given(keywords);
    return filter;
}
