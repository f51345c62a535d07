/*
 * Draws the cells of the record table from the record behind each row and turns mouse presses into
 * signals that carry the row's index. It changes no record itself: selecting, deleting and showing
 * details are left to whoever receives the signals. Painting and hit testing share the static
 * rectangles, so a change to one of them moves the drawn text and its clickable area together. The
 * state read besides the record is whether the user's own organisation is shown, which is asked
 * afresh on every call and not stored.
 */
#include "pages/faces/records/FaceRecordDelegate.h"

#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/records/FaceTableModel.h"
#include "restmgr/faces/JxSuspectAlertModel.h"

#include <Gorrin/TimeText.h>

#include <QMouseEvent>

#include <algorithm>

namespace {

constexpr QSize photoSize{81, 108};
// Room for the check box before the time. sizeHint() reserves it in either organisation, while
// getTextRect() uses it only where the box is drawn.
constexpr int timeIndent = RecordTableStyle::boxMargin + RecordTableStyle::boxSize + 5;
constexpr int cellPadding = 48, narrowPadding = 12;
constexpr int narrowTable = 1280; // cellPadding would make the columns wider than this
constexpr int narrowestUnwrappedTime = 100;
constexpr int widestText = 160; // a long name wraps, or it would push the other columns out of sight
constexpr int centred = Qt::AlignCenter | Qt::TextJustificationForced;

bool isOwnOrg()
{
    return FaceManagerCenter::Instance()->isOwnOrg();
}

// Until the photo has been loaded its place is shaded.
void paintPhoto(QPainter *painter, const QRect &cell, const QPixmap &photo, const QString &url)
{
    // Centres the photo but never lets it start left of the cell: a cell 129 wide puts it 24
    // pixels in, one 70 wide puts it at the left edge.
    const QRect place({cell.left() + std::max(0, (cell.width() - photoSize.width()) / 2), cell.top()}, photoSize);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    // The shade starts one pixel lower than a photo would, which keeps the separator line that
    // paint() drew along the top visible. A record without a URL gets neither.
    if (!photo.isNull())
        painter->drawPixmap(place, photo);
    else if (!url.isEmpty())
        painter->fillRect(place.adjusted(0, 1, 0, 0), QColor(0xF5F6F8));
}

} // namespace

QRect FaceRecordDelegate::getTextRect(const QRect &cell)
{
    return isOwnOrg() ? cell.adjusted(timeIndent, 0, 0, 0) : cell;
}

QRect FaceRecordDelegate::getDetailRect(const QRect &cell)
{
    // Left half of the cell, less 5 pixels. In a cell 200 wide at x = 0 this covers 0 to 94 and
    // the delete area 105 to 199; the gap between them belongs to neither action.
    return isOwnOrg() ? QRect(cell.left(), cell.top(), cell.width() / 2 - 5, cell.height()) : cell;
}

QRect FaceRecordDelegate::getDeleteRect(const QRect &cell)
{
    // The empty rectangle contains no point, so editorEvent() can test it without asking for the
    // organisation again.
    return isOwnOrg() ? getDetailRect(cell).translated(cell.width() / 2 + 5, 0) : QRect();
}

QString FaceRecordDelegate::cellText(const QModelIndex &index)
{
    const JxSuspectAlertModel &record = *FaceTableModel::recordAt(index);
    switch (index.column()) {
    case FaceTableModel::Time:
        return Gorrin::timeText(record.time);
    case FaceTableModel::Library:
        // Any type other than "white" is shown as the black list.
        return record.libType == "white" ? tr("White list Library") : tr("Black list Library");
    case FaceTableModel::Similarity:
        // The similarity is a fraction: 0.875 becomes "87.5%".
        return QString::number(record.similarity * 100) + '%';
    default:
        return index.data().toString();
    }
}

void FaceRecordDelegate::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const JxSuspectAlertModel &record = *FaceTableModel::recordAt(index);
    const QRect cell = option.rect;
    // The painter is shared with the other cells, so the pen and render hints set below must not
    // outlast this one.
    painter->save();
    m_style.prepare(painter);
    painter->fillRect(cell.left(), cell.top(), cell.width(), 1, QColor(232, 236, 241));
    switch (index.column()) {
    case FaceTableModel::Time:
        paintTime(painter, cell, index);
        break;
    case FaceTableModel::Snapshot:
        paintPhoto(painter, cell, record.picture, record.picUrl);
        break;
    case FaceTableModel::LibraryPhoto:
        paintPhoto(painter, cell, record.suspectPicture, record.suspectPicUrl);
        break;
    case FaceTableModel::Operation:
        paintActions(painter, cell);
        break;
    default:
        painter->drawText(cell.adjusted(3, 0, -3, 0), centred | Qt::TextWordWrap, cellText(index));
    }
    painter->restore();
}

void FaceRecordDelegate::paintTime(QPainter *painter, const QRect &cell, const QModelIndex &index) const
{
    if (isOwnOrg())
        m_style.drawCheckBox(painter, cell, FaceTableModel::recordAt(index)->isSelected);
    const QRect area = getTextRect(cell);
    // A narrow time cell may break at any character, as a time offers few word boundaries to wrap
    // at.
    painter->drawText(area, area.width() < narrowestUnwrappedTime ? centred | Qt::TextWrapAnywhere : centred,
                      cellText(index));
}

void FaceRecordDelegate::paintActions(QPainter *painter, const QRect &cell)
{
    if (isOwnOrg()) {
        painter->setPen(QColor(0xF84714));
        painter->drawText(getDeleteRect(cell), Qt::AlignCenter, tr("delete"));
    }
    painter->setPen(QColor(0x26A5FF));
    painter->drawText(getDetailRect(cell), Qt::AlignCenter, tr("showDetail"));
}

QSize FaceRecordDelegate::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const QFontMetrics metrics(m_style.font());
    // Measured with the font of m_style, which also prepares the painter in paint(); another font
    // here would give columns that don't fit their text.
    int width = metrics.horizontalAdvance(cellText(index));
    // The action column is twice as wide as its detail text because getDetailRect() gives that
    // text just half of the cell. Other text is capped: a name 300 pixels long asks for 160 + 48 =
    // 208, or 172 in a narrow table.
    if (index.column() == FaceTableModel::Time)
        width += timeIndent;
    else if (index.column() == FaceTableModel::Snapshot || index.column() == FaceTableModel::LibraryPhoto)
        width = photoSize.width();
    else if (index.column() == FaceTableModel::Operation)
        width = 2 * metrics.horizontalAdvance(tr("showDetail"));
    else
        width = std::min(width, widestText);
    const bool isNarrow = option.widget && option.widget->width() < narrowTable;
    return {width + (isNarrow ? narrowPadding : cellPadding), photoSize.height()};
}

bool FaceRecordDelegate::editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                                     const QModelIndex &index)
{
    const bool isActive = index.column() == FaceTableModel::Time || index.column() == FaceTableModel::Operation;
    // Other events and columns keep the standard handling.
    if (event->type() != QEvent::MouseButtonPress || !isActive)
        return QStyledItemDelegate::editorEvent(event, model, option, index);

    const QPoint position = static_cast<QMouseEvent *>(event)->pos();
    if (index.column() == FaceTableModel::Time) {
        // With a check box, a press on the time counts like one on the box; just the margin to the
        // left of the box is ignored.
        if (!isOwnOrg() || position.x() >= option.rect.left() + RecordTableStyle::boxMargin)
            emit signaldidSelected(index);
    } else if (getDetailRect(option.rect).contains(position)) {
        emit signaldidClickedShowDetailBtn(index);
    } else if (getDeleteRect(option.rect).contains(position)) {
        emit signaldidClickedDeleteBtn(index);
    }
    // The press is consumed even if it hit neither action.
    return true;
}
