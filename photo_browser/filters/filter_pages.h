// Creates the pages of the filter dialog by their ids.
#pragma once

#include <memory>

#include "photo_browser/filters/filter_page.h"

constexpr int conversionPage = -1; // all steps of a conversion on one page: conversion_page.h

// The steps of a conversion in the order of their tabs. The page for names and folders also implements TargetNames.
constexpr int conversionSteps[] = {1671, 1673, 1674, 1669, 1670, 1675, 1672};

std::unique_ptr<CFilterPage> MakeFilterPage(int id); // null if there is no such page
