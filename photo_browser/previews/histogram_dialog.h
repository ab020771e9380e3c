// Shows the histogram of a picture with statistics.
#pragma once

#include "imaging/core/owned_image.h"
#include "interface/color_controls.h"
#include "interface/histogram_ctrl.h"
#include "platform/classes/choice_controls.h"
#include "platform/classes/dialog.h"

class CHistogramDialog : public CDialog {
public:
    CHistogramDialog(HWND parent, HIMAGE image); // the caller keeps the ownership of the image

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnChannelChange();
    void OnPointer(UINT keys, POINT point);
    void show(int id, const std::string& text) { SetDlgItemText(*this, id, text); }

    const HIMAGE image;
    CComboBox channels;
    CButton sum;
    CHistogramCtrl histogram;
    CGradientBar colors;
};
