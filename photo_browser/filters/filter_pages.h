// The pages of the filter dialog by their numbers.
#pragma once

#include <memory>

#include "photo_browser/filters/filter_page.h"

constexpr int conversionPage = -1; // all steps of a conversion in one: conversion_page.h

std::unique_ptr<CFilterPage> MakeFilterPage(int id); // null: there is no such page
