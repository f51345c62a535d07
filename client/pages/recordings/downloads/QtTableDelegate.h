#pragma once

#include <QDateTime>
#include <QPixmap>
#include <QStyledItemDelegate>

#include <vector>

struct RecordDownInfo;

// Paints the rows of a QtTableModel: check box and name, state with a progress bar, and text buttons.
class QtTableDelegate : public QStyledItemDelegate
{
    Q_OBJECT

public:
    enum Action { Pause, Start, Delete, ViewFile, DownloadFirst };
    struct Button
    {
        Action action;
        QRect rect;
    };

    explicit QtTableDelegate(QObject *parent = nullptr);

    static QString stateText(const RecordDownInfo &task, const QDateTime &now);

    // Those that are shown in a cell of the last column.
    std::vector<Button> buttonsOf(const QModelIndex &index, const QRect &cell) const;

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    bool editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                     const QModelIndex &index) override;

public slots:
    void setDataType(int nType) { m_dataType = nType; }

signals:
    void signalopen(QString filePath);
    void signalitemDel(QString taskName, QString deviceId);
    void signalupdate();
    void signalprior(int row, int opt = 0);

private:
    static QString textOf(Action action);
    void paintState(QPainter *painter, const QRect &cell, const RecordDownInfo &task) const;
    void trigger(Action action, QAbstractItemModel *model, const QModelIndex &index);

    const QFont m_font;
    const QPixmap m_successIcon;
    int m_dataType = 0;
};
