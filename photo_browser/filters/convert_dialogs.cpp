/*
 * Fills and reads three modal questions of a conversion run. Each constructor stores the texts,
 * OnInitDialog() puts them into the controls, and the answer leaves either as the result of the
 * dialog or through DoDataExchange() in public fields, which the caller reads after DoModal().
 */
#include "photo_browser/filters/convert_dialogs.h"

#include "KPX5Res_conversion_steps_ids.h"
#include "KPX5Res_convert_ids.h"
#include "KPX5Res_filters_ids.h"
#include "photo_browser/base/application.h"
#include "photo_browser/base/message_boxes.h"
#include "photo_browser/filters/format_lists.h"
#include "platform/shell/failure_reason.h"
#include "platform/windows/format_text.h"

using namespace KPX5Res_ids;

CConvertPromptDialog::CConvertPromptDialog(HWND owner, std::string path, std::optional<Error> reason)
    : CDialog(NotSavedDialog, owner)
    , path(std::move(path))
    , reason(std::move(reason)) {}

const MessageMap& CConvertPromptDialog::GetMessageMap() const {
    // The map of the base class comes first, so that commands not listed here keep the handling of
    // CDialog.
    static const MessageMap map{CDialog::GetMessageMap(), command(TryAgain, &CConvertPromptDialog::OnRetry),
                                command(LeaveOut, &CConvertPromptDialog::OnSkip)};
    return map;
}

bool CConvertPromptDialog::OnInitDialog() {
    if (reason)
        ShowTextWithName(GetDlgItem(*this, NotSavedText), path, [this](const std::string& name) {
            return formatText(GetAppText(FileRefused), {name, FailureReason(*reason)});
        });
    else
        CompleteText(*this, NotSavedText, path);
    return CDialog::OnInitDialog();
}

CConvertNameDialog::CConvertNameDialog(HWND owner, std::string path, std::string proposedName)
    : CDialog(ExistingFileDialog, owner)
    , path(std::move(path))
    , proposedName(std::move(proposedName)) {}

bool CConvertNameDialog::OnInitDialog() {
    CompleteText(*this, ExistingFileText, path);
    SetDlgItemText(*this, ProposedName, proposedName);
    // The position in this list is cast straight to ExistingFiles in DoDataExchange(), so entries
    // can't be reordered here alone.
    FillCodes(GetDlgItem(*this, FollowingFiles),
              {{AskIfExists, 0}, {SkipIfExists, 1}, {ReplaceIfExists, 2}, {FreeNameIfExists, 3}}, 0);
    CDialog::OnInitDialog();
    SetFocus(GetDlgItem(*this, IDOK)); // on the radio buttons, an arrow key would choose "Replace the old one"
    // False tells Windows that the focus is already set. With true, it would move the focus to the
    // first control.
    return false;
}

void CConvertNameDialog::DoDataExchange(CDataExchange& data) {
    DDX_Radio(data, ReplaceExisting, choice);
    // The enumeration goes through an int in both directions. While the controls are being filled,
    // the index comes back unchanged, so the assignment below does no harm.
    auto index = int(following);
    DDX_CBIndex(data, FollowingFiles, index);
    following = ExistingFiles(index);
}

CConvertChoiceDialog::CConvertChoiceDialog(HWND owner, std::string text)
    : CDialog(FewerColoursDialog, owner)
    , text(std::move(text)) {}

bool CConvertChoiceDialog::OnInitDialog() {
    if (!text.empty()) CompleteText(*this, FewerColoursText, text);
    return CDialog::OnInitDialog();
}

void CConvertChoiceDialog::DoDataExchange(CDataExchange& data) {
    DDX_Radio(data, UseFewerColours, choice);
    DDX_Check(data, SameForOthers, remembers);
}
