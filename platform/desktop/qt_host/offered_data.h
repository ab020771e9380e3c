// The data that this program offers on the clipboard or in a drag. They are rendered on request.
#pragma once

#include <QMimeData>

#include <memory>

#include "platform/windows/host.h"

class OfferedData : public QMimeData {
public:
    // Requests for more bytes than the limit get no data.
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
constexpr size_t dragLimit = 15 << 20; // the X server disconnects programs that send 16 MiB at once
