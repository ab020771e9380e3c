/*
 * Offers HostData as Qt's MIME data: the format names are copied once at construction, while the
 * bytes are fetched anew for each request.
 */
#include "platform/desktop/qt_host/offered_data.h"

OfferedData::OfferedData(std::shared_ptr<HostData> data, size_t limit)
    : offered(std::move(data))
    , limit(limit) {
    for (const std::string& format : offered->formats())
        names.append(QString::fromStdString(format));
}

QVariant OfferedData::retrieveData(const QString& format, QMetaType) const {
    if (!hasFormat(format)) return {};
    const std::vector<uint8_t> bytes = offered->data(format.toStdString());
    // Oversized data are refused as a whole, not cut off.
    if (bytes.size() > limit) return {};
    return QByteArray(reinterpret_cast<const char*>(bytes.data()), qsizetype(bytes.size()));
}
