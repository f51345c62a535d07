#pragma once

#include <Tervain/Singleton.h>

#include <QFutureWatcher>
#include <QJsonObject>
#include <QPersistentModelIndex>
#include <QSortFilterProxyModel>

class QDataWidgetMapper;
class QStandardItemModel;

// The device alarms, one row each, newest first. An alarm waits in the pop-up, with up to 1000 others, until the
// operator acts on it. That opens a fire alarm: it is then in the fire-control dialog until that is closed. The details
// of sensors are fetched in the background, one at a time. GUI thread only.
//
// The current alarm, its mapper and signals are those of the fire-control dialog.
class FireAlarmInfos : public QObject, public Base::CSingleton<FireAlarmInfos>
{
    Q_OBJECT

public:
    enum Kind { FireControlAlarm, DeviceAlarm };
    enum State { Waiting, Visited, Opened };

    enum Column {
        KindColumn,
        NameColumn,
        ProductColumn,
        ProtectionColumn, // HTML
        VoltageColumn,    // HTML
        SignalColumn,
        SharerColumn,
        LocationColumn,
        ContactsColumn, // HTML
        HistoryColumn,  // HTML
        DeviceIdColumn,
        TimeColumn, // milliseconds since the epoch
        TimeTextColumn,
        ContentColumn,
        StateColumn,
        ColumnCount
    };

    FireAlarmInfos();

    // The content of an emergency button's alarm.
    static QString buttonAlarmText();

    QAbstractItemModel *waitingAlarms() { return &m_waiting; }

    // The waiting ones, and those to which the operator is being led.
    int unseenCount() const;

    // Takes an alarm out of the waiting ones while the operator is led to it. Its index is one of all alarms;
    // afterwards it is for one of the next three functions.
    QPersistentModelIndex visit(int waitingIndex);
    void waitAgain(const QPersistentModelIndex &alarm);
    void open(const QPersistentModelIndex &alarm);
    void remove(const QPersistentModelIndex &alarm);

    QDataWidgetMapper *mapper() const { return m_mapper; }

    // Empty without a current alarm.
    QString currentText(int column) const;

    // Whether the details of the current alarm have been asked for and have not arrived yet.
    bool isFetchingCurrent() const;

public slots:
    // Adds a pushed alarm, unless it repeats a listed one.
    void setAlarmInfos(QJsonObject json);

    // An empty object stands for a failed request: it keeps the details, or says that there are none yet.
    void setDetailInfos(int row, QJsonObject json);

    // An index out of range shows the current alarm again.
    void setCurrentIndex(int index);
    void slotPrevious();
    void slotNext();

    void Clear();                                                              // all alarms, at the end of a session
    void closeOpened();                                                        // the waiting ones stay
    void Remove();                                                             // the current alarm
    void changeIndex(QAbstractItemModel *m, QDataWidgetMapper *mp, int index); // removes that row

    // Opens a sensor that has not raised an alarm.
    void attachmentDevice(QString deviceId, QString deviceName);

    // Fetches the details of the current alarm again.
    void Reflash();

signals:
    // Both are emitted when another alarm becomes current, or the current one changes.
    void signalEnableBtns(int currIndex, int Total);
    void signalChangeDeviceName(QString deviceName);

private:
    QString text(int row, int column) const;
    void setText(int row, Column column, const QString &text);
    void setState(const QPersistentModelIndex &alarm, State state);
    bool isListed(const QString &deviceId, const QString &timeText, const QString &content) const;
    void insert(State state, const QMap<Column, QString> &texts); // and drops the oldest alarm when too many wait
    QModelIndex current() const;
    void announceCurrent();

    void shareHistory(const QString &deviceId, const QString &history);
    void queueDetails(int row);
    void fetchNextDetails();
    void storeFetchedDetails();

    QStandardItemModel *const m_model;
    QSortFilterProxyModel m_waiting, m_opened;
    QDataWidgetMapper *const m_mapper;

    // Persistent indexes follow their rows while alarms come and go, and become invalid when a row is removed.
    QList<QPersistentModelIndex> m_awaitingDetails;
    QPersistentModelIndex m_fetchedRow;
    bool m_isFetching = false;
    QFutureWatcher<QJsonObject> m_fetch;
};
