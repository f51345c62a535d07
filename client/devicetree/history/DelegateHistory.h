#pragma once

#include "devicetree/rows/CaptionTip.h"
#include "devicetree/rows/DeviceDrag.h"

#include <QStyledItemDelegate>

struct HISTORY_ITEM_INFO;

// Paints each row of a ModelHistory as a line of cards, which are centred on the page that is its parent.
class DelegateHistory : public QStyledItemDelegate
{
    Q_OBJECT

public:
    explicit DelegateHistory(QWidget *page);

    int GetColumnCount() const { return m_columnCount; }

    // Follows the page's width. When it returns true the model has other rows than before, and must be reset.
    bool UpdateColumnCount();

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;
    bool helpEvent(QHelpEvent *event, QAbstractItemView *view, const QStyleOptionViewItem &option,
                   const QModelIndex &index) override;

    // For enableDeviceDrag().
    DraggedDevice deviceToDrag(const QModelIndex &index, const QRect &row, QPoint point) const;

signals:
    void signalPlayDevice(QString aDeviceId);

private:
    struct Card
    {
        const HISTORY_ITEM_INFO *record;
        QRect thumbnail;
        QRect name;
    };

    std::vector<Card> cardsOf(const QModelIndex &index, const QRect &row) const;
    void moveMouse(const QMouseEvent &event, const QStyleOptionViewItem &option, const QModelIndex &index);

    const QWidget *const m_page;
    int m_columnCount = 2;
    CaptionTip m_tip;
};
