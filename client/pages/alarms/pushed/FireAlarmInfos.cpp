/*
 * Holds all alarms in one model, where the text in the state column decides which of two filter
 * proxies shows a row. Pushed alarms enter at row 0 as waiting; leading the operator to one and
 * opening it only rewrite that text, and the row moves between the proxies by itself. The mapper
 * walks through the opened rows. Requests for details go through a queue: one at a time runs on a
 * worker thread, and its end stores the result on the GUI thread and starts the next.
 */
#include "pages/alarms/pushed/FireAlarmInfos.h"

#include "core/QvCore.h"
#include "globals/GlobalObj.h"
#include "pages/alarms/pushed/AlarmMapper.h"
#include "pages/alarms/pushed/SensorHtml.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"

#include <Gorrin/TimeText.h>
#include <Tervain/Logger.h>

#include <QDateTime>
#include <QStandardItemModel>
#include <QtConcurrentRun>

#include <algorithm>
#include <utility>

namespace {

constexpr int maxAlarms = 1000; // that wait

struct Alarm
{
    FireAlarmInfos::Kind kind;
    QString deviceId;
    QString name;
    qint64 time;
    QString timeText;
    QString content;
};

Alarm parseAlarm(const QJsonObject &json)
{
    const auto field = [&](const char *key) { return GetJsonString(json, key); };
    // Without a type it is a fire-control alarm. Its own time comes only as text, so the time of
    // arrival stands in for the number.
    if (field("type").isEmpty()) {
        return {FireAlarmInfos::FireControlAlarm,    field("mac"),       field("deviceName"),
                QDateTime::currentMSecsSinceEpoch(), field("alarmTime"), field("alarmContent")};
    }
    const qint64 time = GetJsonInt64(json, "eventTime");
    const QString name = field("alarmName"); // some cameras' alarms have none
    // A button alarm gets the fixed text even if it has a name. For other types the name wins, and
    // the text for the type is looked up only when the name is empty.
    return {FireAlarmInfos::DeviceAlarm,
            field("macId"),
            field("orgName") + ' ' + field("macName"),
            time,
            Gorrin::timeText(time),
            field("type") == "button" ? FireAlarmInfos::buttonAlarmText()
            : name.isEmpty()          ? GlobalObj::Instance()->GetServerAlarmType(field("type"))
                                      : name};
}

void showOnly(FireAlarmInfos::State state, QAbstractItemModel *alarms, QSortFilterProxyModel &shown)
{
    // The fixed string matches any part of the text. That selects one state only as long as no
    // state's number contains another's, as with 0, 1 and 2.
    shown.setFilterKeyColumn(FireAlarmInfos::StateColumn);
    shown.setFilterFixedString(QString::number(state));
    shown.setSourceModel(alarms);
}

} // namespace

FireAlarmInfos::FireAlarmInfos()
    : m_model(new QStandardItemModel(0, ColumnCount, this)), m_mapper(new AlarmMapper(&m_opened, this))
{
    // Visited rows match neither filter, so they are in the model but in neither list.
    showOnly(Waiting, m_model, m_waiting);
    showOnly(Opened, m_model, m_opened);
    connect(m_mapper, &QDataWidgetMapper::currentIndexChanged, this, &FireAlarmInfos::announceCurrent);
    connect(&m_fetch, &QFutureWatcherBase::finished, this, &FireAlarmInfos::storeFetchedDetails);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &FireAlarmInfos::Clear);
}

QString FireAlarmInfos::buttonAlarmText()
{
    return tr("button alarm");
}

int FireAlarmInfos::unseenCount() const
{
    return m_model->rowCount() - m_opened.rowCount();
}

QPersistentModelIndex FireAlarmInfos::visit(int waitingIndex)
{
    // The index must be mapped to the model of all alarms before the state changes, since the row
    // then leaves m_waiting and waitingIndex means another alarm.
    const QPersistentModelIndex alarm = m_waiting.mapToSource(m_waiting.index(waitingIndex, 0));
    setState(alarm, Visited);
    return alarm;
}

void FireAlarmInfos::waitAgain(const QPersistentModelIndex &alarm)
{
    setState(alarm, Waiting);
}

void FireAlarmInfos::open(const QPersistentModelIndex &alarm)
{
    // The state comes first: only then does m_opened have a row for the alarm to which the mapper
    // can go.
    setState(alarm, Opened);
    m_mapper->setCurrentIndex(m_opened.mapFromSource(alarm).row());
}

void FireAlarmInfos::remove(const QPersistentModelIndex &alarm)
{
    if (alarm.isValid())
        m_model->removeRow(alarm.row());
}

void FireAlarmInfos::setState(const QPersistentModelIndex &alarm, State state)
{
    if (alarm.isValid())
        setText(alarm.row(), StateColumn, QString::number(state));
}

// In the model of all alarms.
QModelIndex FireAlarmInfos::current() const
{
    // An index of -1 or past the end gives an invalid index here, with row -1, for which text()
    // returns an empty string.
    return m_opened.mapToSource(m_opened.index(m_mapper->currentIndex(), 0));
}

QString FireAlarmInfos::currentText(int column) const
{
    return text(current().row(), column);
}

QString FireAlarmInfos::text(int row, int column) const
{
    return m_model->index(row, column).data().toString();
}

void FireAlarmInfos::setText(int row, Column column, const QString &text)
{
    m_model->setData(m_model->index(row, column), text);
}

void FireAlarmInfos::announceCurrent()
{
    emit signalEnableBtns(m_mapper->currentIndex(), m_opened.rowCount());
    emit signalChangeDeviceName(currentText(NameColumn));
}

void FireAlarmInfos::setAlarmInfos(QJsonObject json)
{
    const Alarm alarm = parseAlarm(json);
    Log::info("FireAlarmInfos::setAlarmInfos", "FireAlarmInfos: deviceId:{}, alarmContent:{}, time:{}",
              alarm.deviceId.toStdString(), alarm.content.toStdString(), alarm.timeText.toStdString());
    if (isListed(alarm.deviceId, alarm.timeText, alarm.content))
        return;

    insert(Waiting, {{KindColumn, QString::number(alarm.kind)},
                     {DeviceIdColumn, alarm.deviceId},
                     {NameColumn, alarm.name},
                     {TimeColumn, QString::number(alarm.time)},
                     {TimeTextColumn, alarm.timeText},
                     {ContentColumn, alarm.content}});
    // The new alarm is at row 0, where insert() puts it. Device alarms don't ask for details.
    if (alarm.kind == FireControlAlarm)
        queueDetails(0);
}

void FireAlarmInfos::insert(State state, const QMap<Column, QString> &texts)
{
    QList<QStandardItem *> row;
    // The state is in the row before the model gets it, so that the row appears in the right proxy
    // at once.
    for (int column = 0; column < ColumnCount; ++column)
        row << new QStandardItem(column == StateColumn ? QString::number(state) : texts.value(Column(column)));
    m_model->insertRow(0, row);
    // Only waiting alarms count towards the limit. When the 1001st arrives, the last row of
    // m_waiting, index 1000, is the oldest, and removing it there removes it from the model.
    if (m_waiting.rowCount() > maxAlarms)
        m_waiting.removeRow(maxAlarms);
}

bool FireAlarmInfos::isListed(const QString &deviceId, const QString &timeText, const QString &content) const
{
    // Rows in every state are compared, so a repeated push is also ignored while its alarm is
    // visited or opened.
    for (int row = 0; row < m_model->rowCount(); ++row) {
        if (text(row, TimeTextColumn) == timeText && text(row, DeviceIdColumn) == deviceId &&
            text(row, ContentColumn) == content)
            return true;
    }
    return false;
}

void FireAlarmInfos::attachmentDevice(QString deviceId, QString deviceName)
{
    // One hit is enough, since a sensor that is opened already is moved to the top rather than
    // added again.
    const QModelIndexList opened =
        m_opened.match(m_opened.index(0, DeviceIdColumn), Qt::DisplayRole, deviceId, 1, Qt::MatchExactly);
    if (opened.isEmpty())
        insert(Opened, {{DeviceIdColumn, deviceId}, {NameColumn, deviceName}});
    else
        m_model->insertRow(0, m_model->takeRow(m_opened.mapToSource(opened.first()).row()));
    // Both branches leave the sensor at row 0. Taking a row out makes persistent indexes to it
    // invalid, so details that were still on their way to it are dropped, and are requested anew
    // below.
    setText(0, TimeTextColumn, QDateTime::currentDateTime().toString(Gorrin::timeFormat));
    setText(0, ContentColumn, tr("查看告警信息"));
    queueDetails(0);
    m_mapper->toFirst();
}

void FireAlarmInfos::setDetailInfos(int row, QJsonObject json)
{
    if (json.isEmpty()) {
        if (text(row, HistoryColumn).isEmpty()) // what an earlier request has fetched stays
            setText(row, HistoryColumn, SensorHtml::missingHistory());
        return;
    }
    const QString history = SensorHtml::history(GetJsonArray(json, "alarmInfo"));
    setText(row, HistoryColumn, history);
    shareHistory(text(row, DeviceIdColumn), history);

    const QJsonObject device = GetJsonObject(json, "deviceInfo"), share = GetJsonObject(json, "shareInfo");
    // From here on the row has no kind, like one that attachmentDevice() has added. Readers of
    // this column must expect an empty text.
    setText(row, KindColumn, {});
    // An empty remark must not wipe out the name that came with the alarm.
    if (const QString remark = GetJsonString(share, "remark"); !remark.isEmpty())
        setText(row, NameColumn, remark);
    setText(row, ProductColumn, GetJsonString(device, "productName"));
    setText(row, ProtectionColumn, SensorHtml::protection(GetJsonInt(device, "protectionStatus")));
    setText(row, VoltageColumn, SensorHtml::voltage(GetJsonInt(device, "voltageStatus")));
    setText(row, SignalColumn, QString::number(GetJsonInt(device, "signalStrength")));
    setText(row, SharerColumn, GetJsonString(share, "userName"));
    setText(row, LocationColumn, GetJsonString(share, "location"));
    setText(row, ContactsColumn, SensorHtml::contacts(GetJsonArray(share, "emergencyContacts")));
}

// A sensor that keeps on raising alarms has a long history. All its alarms hold the same, latest text.
void FireAlarmInfos::shareHistory(const QString &deviceId, const QString &history)
{
    for (int row = 0; row < m_model->rowCount(); ++row) {
        if (text(row, DeviceIdColumn) == deviceId && !text(row, HistoryColumn).isEmpty())
            setText(row, HistoryColumn, history);
    }
}

void FireAlarmInfos::setCurrentIndex(int index)
{
    // With three opened alarms and index 1 current, a request for 5 sets 1 again. Without a
    // current alarm, the -1 becomes 0.
    m_mapper->setCurrentIndex(m_opened.hasIndex(index, 0) ? index : qMax(m_mapper->currentIndex(), 0));
}

void FireAlarmInfos::slotPrevious()
{
    m_mapper->toPrevious();
}

void FireAlarmInfos::slotNext()
{
    m_mapper->toNext();
}

void FireAlarmInfos::Clear()
{
    // This also makes the queued indexes and m_fetchedRow invalid, so a request that is still
    // running at logout can't write its result into a later alarm.
    m_model->setRowCount(0);
    m_mapper->revert(); // empties the views
    announceCurrent();
}

void FireAlarmInfos::closeOpened()
{
    m_opened.removeRows(0, m_opened.rowCount());
    m_mapper->revert();
    announceCurrent();
}

void FireAlarmInfos::Remove()
{
    changeIndex(&m_opened, m_mapper, m_mapper->currentIndex());
}

void FireAlarmInfos::changeIndex(QAbstractItemModel *m, QDataWidgetMapper *mp, int index)
{
    // removeRow() fails for an index out of range, such as the -1 of a mapper without a current
    // row, and nothing changes.
    if (!m || !mp || !m->removeRow(index))
        return;
    if (m->rowCount() > 0) {
        // The next row moves up to the same index. After the last of three, index 2, has gone, the
        // new last one, index 1, becomes current.
        mp->setCurrentIndex(qMin(index, m->rowCount() - 1));
    } else {
        mp->revert();
        emit QvCore::Instance()->signalAlarmWgtClose();
    }
}

void FireAlarmInfos::Reflash()
{
    // A second request for the same row would only fetch the same details twice.
    if (!current().isValid() || isFetchingCurrent())
        return;
    queueDetails(current().row());
    announceCurrent();
}

bool FireAlarmInfos::isFetchingCurrent() const
{
    const QModelIndex shown = current();
    return shown.isValid() && (m_fetchedRow == shown || m_awaitingDetails.contains(shown));
}

void FireAlarmInfos::queueDetails(int row)
{
    // Column 0, as in current(): indexes are compared with their columns, so another one would
    // never be found there.
    m_awaitingDetails.append(m_model->index(row, 0));
    fetchNextDetails();
}

// The alarms that the operator is looking at go first, so that they do not wait behind a burst of others: the current
// one, then the newest, which the pop-up shows.
void FireAlarmInfos::fetchNextDetails()
{
    if (m_isFetching)
        return;
    // Removed rows must go before the search below. Without a current alarm, current() is invalid
    // and would otherwise match one of them.
    const auto isRemoved = [](const QPersistentModelIndex &row) { return !row.isValid(); };
    m_awaitingDetails.erase(std::remove_if(m_awaitingDetails.begin(), m_awaitingDetails.end(), isRemoved),
                            m_awaitingDetails.end());
    if (m_awaitingDetails.isEmpty())
        return;

    const int shown = m_awaitingDetails.indexOf(current());
    // With A, B and C queued in that order and B current, B goes first, then C, then A.
    m_fetchedRow = shown >= 0 ? m_awaitingDetails.takeAt(shown) : m_awaitingDetails.takeLast();
    m_isFetching = true;
    // The id is read here, on the GUI thread. The worker gets its own copy and doesn't touch the
    // model. If the request leaves the object empty, setDetailInfos() treats it as failed.
    m_fetch.setFuture(QtConcurrent::run([deviceId = text(m_fetchedRow.row(), DeviceIdColumn)] {
        QJsonObject details;
        BmsNetClient::fetchSensorDetailInfos(deviceId, details);
        return details;
    }));
}

void FireAlarmInfos::storeFetchedDetails()
{
    // m_fetchedRow is reset before anything is announced, so that isFetchingCurrent() no longer
    // counts this request. The row is where the alarm is now, or -1 if it was removed meanwhile;
    // the result is then dropped.
    const int row = std::exchange(m_fetchedRow, {}).row();
    m_isFetching = false;
    if (row >= 0) {
        setDetailInfos(row, m_fetch.result());
        if (row == current().row())
            announceCurrent();
    }
    // This runs even after a dropped or failed result, or the queue would stand still until the
    // next request.
    fetchNextDetails();
}
