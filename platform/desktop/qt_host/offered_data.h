// What we offer to the clipboard or a drag: rendered when somebody asks for it.
#pragma once

#include <QMimeData>

#include <memory>

#include "platform/windows/host.h"

class OfferedData : public QMimeData {
public:
    // Requests for more bytes than the limit get nothing.
    OfferedData(std::shared_ptr<HostData> data, size_t limit);
    std::shared_ptr<HostData> data() const { return offered; }

    QStringList formats() const override { return names; }
    bool hasFormat(const QString& format) const override { return names.contains(format); }

protected:
    QVariant retrieveData(const QString& format, QMetaType type) const override;

private:
    std::shared_ptr<HostData> offered;
    size_t limit;
    QStringList names;
};

constexpr size_t clipboardLimit = size_t(1) << 31;
constexpr size_t dragLimit = 15 << 20; // the display server ends a program that sends 16 MiB at once
