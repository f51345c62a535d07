#pragma once

#include <Fennick/GraphicsTextItem.h>

#include <QPointer>
#include <QWidget>

// A row that edits one floor label of a canvas.
class WgtFloorEdit : public QWidget
{
    Q_OBJECT

public:
    explicit WgtFloorEdit(Fennick::GraphicsTextItem *label, QWidget *parent = nullptr);

    bool isBoundTo(const QGraphicsItem *item) const { return m_label && m_label.data() == item; }

    // Takes the label off its scene, if it is still on one.
    void detach();

signals:
    void floorTextChanged(QString text);

public slots:
    void onTextChanged(const QString &text);

private:
    QPointer<Fennick::GraphicsTextItem> m_label;
};
