// The steps of the wizard for web galleries behind the choice of pictures, in their order. Each stands in a file of its
// own.
#pragma once

#include <memory>

#include "photo_browser/publishing/html_publish_dlg.h"

std::unique_ptr<CWizardPage> MakeTemplatePage(CHtmlPublishDlg& wizard);
std::unique_ptr<CWizardPage> MakeOptionsPage(CHtmlPublishDlg& wizard);
std::unique_ptr<CWizardPage> MakeFinishPage(CHtmlPublishDlg& wizard);
