/*
 * Wraps the data of Qt's clipboard and drags as HostData, and translates drop actions in both
 * directions. Data from this program are unwrapped to the object that was offered. For others,
 * ForeignData asks the given function for the source at each reading, because the source may have
 * gone meanwhile.
 */
#include "platform/desktop/qt_host/drop_data.h"

#include <QPointer>

#include "platform/desktop/qt_host/offered_data.h"

namespace {
class ForeignData : public HostData {
public:
    explicit ForeignData(std::function<const QMimeData*()> current)
        : current(std::move(current)) {
        const QMimeData* data = this->current();
        // The formats are requested only once, since each request may have to wait for a program that hangs.
        if (data)
            for (const QString& format : data->formats())
                names.push_back(format.toStdString());
    }

    std::vector<std::string> formats() const override { return names; }

    std::vector<uint8_t> data(const std::string& format) const override {
        // Without formats there was nothing to read at the beginning, so the source isn't asked
        // again.
        const QMimeData* source = names.empty() ? nullptr : current();
        if (!source) return {};
        const QByteArray bytes = source->data(QString::fromStdString(format));
        return {bytes.begin(), bytes.end()};
    }

private:
    std::function<const QMimeData*()> current;
    std::vector<std::string> names;
};

struct Action {
    DropAction ours;
    Qt::DropAction theirs;
};
// The order is the order of preference in toDropAction(): if copy and move are both allowed, it
// returns copy.
constexpr Action actionTable[] = {{DropCopy, Qt::CopyAction}, {DropMove, Qt::MoveAction}, {DropLink, Qt::LinkAction}};
} // namespace

std::shared_ptr<HostData> hostData(std::function<const QMimeData*()> current) {
    // The type tells whether the data are our own: only those are wrapped in OfferedData.
    if (auto* own = dynamic_cast<const OfferedData*>(current())) return own->data();
    return std::make_shared<ForeignData>(std::move(current));
}

std::shared_ptr<HostData> droppedData(const QMimeData* data) {
    // Qt owns the data. The QPointer becomes null when they are deleted, and reading then gives
    // nothing instead of using a dangling pointer.
    return hostData([kept = QPointer<const QMimeData>(data)] { return kept.data(); });
}

Qt::DropActions toDropActions(unsigned actions) {
    Qt::DropActions result;
    for (const Action& action : actionTable)
        if (actions & action.ours) result |= action.theirs;
    return result;
}

Qt::DropAction toDropAction(unsigned actions) {
    for (const Action& action : actionTable)
        if (actions & action.ours) return action.theirs;
    return Qt::IgnoreAction;
}

unsigned fromDropActions(Qt::DropActions actions) {
    unsigned result = DropNone;
    for (const Action& action : actionTable)
        if (actions & action.theirs) result |= action.ours;
    return result;
}
