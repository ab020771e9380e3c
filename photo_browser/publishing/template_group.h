// Arranges options of a template below or beside each other. Templates use dialog units.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/classes/basic_controls.h"

class COptionPage;

int unitsAcross(double units); // returns pixels
int unitsDown(double units);

// An option or a group of them. It isn't a window: its fields are children of the page.
class CTemplateControl {
public:
    virtual ~CTemplateControl() = default;
    virtual SIZE GetPreferredSize() const = 0;
    virtual void Move(const RECT& place) = 0;
    virtual void OnNotice(HWND, int) {} // called for notifications of its fields
    virtual bool StandsApart() const { return false; }
};

class CTemplateGroup : public CTemplateControl {
public:
    struct Layout {
        bool horizontal = false;
        RECT margins;
        int spacing = 0; // like the margins in pixels
        static int usualSpacing();
    };
    CTemplateGroup(COptionPage& page, const Layout& layout, const std::string& heading = {});

    void Add(std::unique_ptr<CTemplateControl> control) { children.push_back(std::move(control)); }

    SIZE GetPreferredSize() const override;
    void Move(const RECT& place) override; // the last child gets the remaining space
    bool StandsApart() const override { return heading; }

private:
    int gapBefore(size_t index) const;
    Layout layout;
    CStatic heading;
    std::vector<std::unique_ptr<CTemplateControl>> children;
};

// Empty space between options.
class CTemplateSpacer : public CTemplateControl {
public:
    explicit CTemplateSpacer(SIZE size)
        : size(size) {}
    SIZE GetPreferredSize() const override { return size; }
    void Move(const RECT&) override {}

private:
    SIZE size;
};
