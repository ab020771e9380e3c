// The steps of the wizard for web galleries that follow the choice of pictures, in their order. Each has its own source
// file.
#pragma once

#include <memory>

#include "photo_browser/publishing/html_publish_dlg.h"

std::unique_ptr<CWizardPage> MakeTemplatePage(CHtmlPublishDlg& wizard);
std::unique_ptr<CWizardPage> MakeOptionsPage(CHtmlPublishDlg& wizard);
std::unique_ptr<CWizardPage> MakeFinishPage(CHtmlPublishDlg& wizard);
