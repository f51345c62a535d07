#pragma once

#include <QStyledItemDelegate>

// A device that was found on the local network. The list's model owns it.
struct LAN_PLAY_ITEM
{
    qint16 hovered = 0; // written by the delegate
    QString name;
    QString deviceId;
    QString model;
};
Q_DECLARE_METATYPE(const LAN_PLAY_ITEM *)
Q_DECLARE_METATYPE(LAN_PLAY_ITEM *)

// Paints devices of the local network, one in a row or as two cards in a row. No list uses it.
class DelegateLanPlay : public QStyledItemDelegate
{
    Q_OBJECT

public:
    // The first three hold a `const LAN_PLAY_ITEM *`, the last a bool.
    enum Role { ItemRole = Qt::UserRole, LeftCardRole, RightCardRole, CardModeRole };

    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;

signals:
    void signalPlayDevice(LAN_PLAY_ITEM *pItem);
};
