/*
 * Makes Qt cursors from stock numbers or from pixels. Cursors made from pixels are kept in a map
 * under a hash of their content, so the same picture is converted only once while it stays there.
 */
#include "platform/desktop/qt_host/cursors.h"

#include <QPixmap>
#include <iterator>

QCursor Cursors::stock(int number) {
    // In the order of StockCursor.
    static constexpr Qt::CursorShape shapes[] = {
        Qt::ArrowCursor,        Qt::IBeamCursor,     Qt::WaitCursor,    Qt::CrossCursor,   Qt::SizeAllCursor,
        Qt::SizeFDiagCursor,    Qt::SizeBDiagCursor, Qt::SizeHorCursor, Qt::SizeVerCursor, Qt::ForbiddenCursor,
        Qt::PointingHandCursor, Qt::WhatsThisCursor, Qt::BusyCursor};
    if (number < 0) return Qt::BlankCursor;
    return number < int(std::size(shapes)) ? shapes[number] : Qt::ArrowCursor;
}

const QCursor& Cursors::picture(const HostBuffer& picture, POINT hotSpot) {
    const QImage image = imageWithAlpha(picture);
    // The hot spot is part of the key, since the same picture with another hot spot is another
    // cursor.
    const size_t key =
        qHashBits(image.constBits(), size_t(image.sizeInBytes()), qHashMulti(0, image.width(), hotSpot.x, hotSpot.y));
    auto found = made.find(key);
    if (found == made.end()) {
        constexpr size_t enough = 64;
        // The whole cache is emptied when it is full. A reference from an earlier call is then
        // invalid, so callers shouldn't keep it.
        if (made.size() >= enough) made.clear();
        found = made.emplace(key, QCursor(QPixmap::fromImage(image), hotSpot.x, hotSpot.y)).first;
    }
    return found->second;
}

QImage imageWithAlpha(const HostBuffer& picture) {
    if (!picture.pixels) return {};
    // The QImage only refers to the caller's memory; the copy makes it independent of that.
    return QImage(picture.pixels, picture.width, picture.height, qsizetype(picture.rowBytes), QImage::Format_ARGB32)
        .copy();
}
