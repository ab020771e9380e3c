// The steps of the wizard for web galleries, in their order. Each stands in a file of its own.
#pragma once

#include <memory>

#include "photo_browser/publishing/html_publish_page.h"

std::unique_ptr<CHtmlPublishPage> MakeImagePage(CHtmlPublishDlg& wizard);
std::unique_ptr<CHtmlPublishPage> MakeTemplatePage(CHtmlPublishDlg& wizard);
std::unique_ptr<CHtmlPublishPage> MakeOptionsPage(CHtmlPublishDlg& wizard);
std::unique_ptr<CHtmlPublishPage> MakeFinishPage(CHtmlPublishDlg& wizard);
