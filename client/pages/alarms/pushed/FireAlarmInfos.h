#pragma once

#include <Tervain/Singleton.h>

#include <QFutureWatcher>
#include <QJsonObject>
#include <QPersistentModelIndex>

class QDataWidgetMapper;
class QStandardItemModel;

// The device alarms that the pop-ups show, one row each, newest first, up to 1000. All pop-ups share one widget mapper,
// and so one current alarm. The details of sensors are fetched in the background, one at a time. GUI thread only.
class FireAlarmInfos : public QObject, public Base::CSingleton<FireAlarmInfos>
{
    Q_OBJECT

public:
    enum Kind { FireControlAlarm, DeviceAlarm };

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
        ColumnCount
    };

    FireAlarmInfos();

    // The content of an emergency button's alarm.
    static QString buttonAlarmText();

    QDataWidgetMapper *mapper() const { return m_mapper; }

    // 0 and empty without a current alarm.
    int currentType() const;
    QString currentText(int column) const;

    // Whether the details of the current alarm have been asked for and have not arrived yet.
    bool isFetchingCurrent() const;

public slots:
    // Adds a pushed alarm and makes it current, unless it repeats a listed one.
    void setAlarmInfos(QJsonObject json);

    // An empty object stands for a failed request: it keeps the details, or says that there are none yet.
    void setDetailInfos(int row, QJsonObject json);

    // An index out of range shows the current alarm again.
    void setCurrentIndex(int index);
    void slotPrevious();
    void slotNext();

    void Clear();
    void Remove();                                                             // the current alarm
    void changeIndex(QStandardItemModel *m, QDataWidgetMapper *mp, int index); // removes that row

    // Shows a sensor that has not raised an alarm.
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
    bool isListed(const QString &deviceId, const QString &timeText, const QString &content) const;
    void showNewest(); // and drops the oldest alarms when there are too many
    void announceCurrent();

    void shareHistory(const QString &deviceId, const QString &history);
    void queueDetails(int row);
    void fetchNextDetails();
    void storeFetchedDetails();

    QStandardItemModel *const m_model;
    QDataWidgetMapper *const m_mapper;

    // Persistent indexes follow their rows while alarms come and go, and become invalid when a row is removed.
    QList<QPersistentModelIndex> m_awaitingDetails;
    QPersistentModelIndex m_fetchedRow;
    bool m_isFetching = false;
    QFutureWatcher<QJsonObject> m_fetch;
};
