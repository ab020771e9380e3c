// The commands that a host offers for one document or view, as the standard tools read and switch them.
#pragma once

#include "drawing/services/ui_manager.h"

class CommandSet {
public:
    CommandSet() = default; // without a host everything is off and does nothing
    CommandSet(Holder<IVnxUIManager> manager, const GUID& state);

    bool isOn(int item) const;
    void setOn(int item, bool on) const;       // enables it too; the host looks when it shows the command next
    void enable(int item, bool enabled) const; // the host hears of it at once, as of new data
    bool isEnabled(int item) const;

    int32_t data(int item) const;
    void put(int item, intptr_t data) const;
    void putSilently(int item, intptr_t data) const; // the host hears of nothing but the data
    void invoke(int item) const;
    void refresh() const;

    IVnxUIManager* manager() const { return owner.get(); }
    int index() const { return state; }

private:
    int value(int item) const;

    Holder<IVnxUIManager> owner;
    int state = -1;
};
