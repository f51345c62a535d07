#pragma once

#include "devicetree/rows/CaptionTip.h"

#include <QStyledItemDelegate>

struct LISTVIEW_ITEM_INFO;

// Paints each row of a ModelListView as a line of alarm cards, which are centred on the widget that is its parent. A
// click plays a card; in selection mode it ticks the card's check box instead.
class DelegateListView : public QStyledItemDelegate
{
    Q_OBJECT

public:
    using QStyledItemDelegate::QStyledItemDelegate;

    // The room of one card, with its caption and the gaps around it.
    void setItemWidth(int width) { m_itemSize.setWidth(std::max(1, width)); }
    void setItemHeight(int height) { m_itemSize.setHeight(height); }

    // At least 1; 0 when the parent is no widget.
    int columnCount() const;

    void setSelectMode(bool isOn) { m_isSelectMode = isOn; }
    bool isSelectMode() const { return m_isSelectMode; }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;

signals:
    void signalPlay(QString startTime, QString endTime, QString deviceId, QString deviceName, QString alarmType,
                    QString videoUrl);
    void signalPlayForUpdateDevice(QString startTime, QString endTime, QString deviceId, QString deviceName,
                                   QString alarmType, QString videoUrl, int curPlatform);

private:
    struct Card
    {
        const LISTVIEW_ITEM_INFO *alarm;
        int column;
        QRect image;
        QRect caption;
    };

    std::vector<Card> cardsOf(const QModelIndex &index, const QRect &row) const;
    void play(LISTVIEW_ITEM_INFO alarm);

    QSize m_itemSize{340, 209};
    bool m_isSelectMode = false;
    CaptionTip m_tip;
};
