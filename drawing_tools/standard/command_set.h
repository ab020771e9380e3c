// The commands that a host offers for a document or a view. The standard tools read and switch them.
#pragma once

#include "drawing/services/ui_manager.h"

class CommandSet {
public:
    CommandSet() = default; // without a host: all commands are off and do nothing
    CommandSet(Holder<IVnxUIManager> manager, const GUID& state);

    bool isOn(int item) const;
    void setOn(int item, bool on) const;       // also enables the command; the host isn't notified
    void enable(int item, bool enabled) const; // notifies the host, like put()
    bool isEnabled(int item) const;

    int32_t data(int item) const;
    void put(int item, intptr_t data) const;
    void putSilently(int item, intptr_t data) const; // without a notification of the change
    void invoke(int item) const;
    void refresh() const;

    IVnxUIManager* manager() const { return owner.get(); }
    int index() const { return state; }

private:
    int value(int item) const;

    Holder<IVnxUIManager> owner;
    int state = -1;
};
