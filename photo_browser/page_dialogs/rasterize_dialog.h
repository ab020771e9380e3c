// Asks for the size of a page that becomes a picture: by a resolution, or in pixels with the page's proportions.
#pragma once

#include "interface/number_edit.h"
#include "platform/classes/dialog.h"

class CRasterizeDialog : public CDialog {
public:
    CRasterizeDialog(HWND owner, double width, double height);    // size of the page in inches
    SIZE GetPixelSize() const;                                    // valid after OK, like the next one
    double GetResolution() const { return width / inchesAcross; } // in dots per inch

private:
    const MessageMap& GetMessageMap() const override;
    bool OnInitDialog() override;
    void OnOK() override;
    void DoDataExchange(CDataExchange& data) override;
    void OnChoice();
    void OnOwnResolution();
    void OnWidth();
    void OnHeight();

    void limitPixels();
    void takeResolution(int dotsPerInch);
    int chosenResolution() const;
    void showPixels();
    void follow(CNumberEdit& typedIn, double& own, CNumberEdit& other, double& otherSide, double ratio);

    const double inchesAcross, inchesDown, shape; // width / height
    double width = 0, height = 0;                 // in pixels
    enum Kind : int { byResolution, inPixels };
    int kind = byResolution, choice = 0, ownResolution = 300;
    CNumberEdit resolutionField, widthField, heightField;
    bool isShowing = false; // ignore notifications: the program sets the fields
};
