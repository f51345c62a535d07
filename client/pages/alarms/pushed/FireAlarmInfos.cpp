#include "pages/alarms/pushed/FireAlarmInfos.h"

#include "core/QvCore.h"
#include "pages/alarms/pushed/SensorHtml.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"

#include <Tervain/Logger.h>

#include <QDataWidgetMapper>
#include <QDateTime>
#include <QItemDelegate>
#include <QStandardItemModel>
#include <QtConcurrentRun>

#include <algorithm>
#include <utility>

namespace {

constexpr auto timeFormat = "yyyy-MM-dd hh:mm:ss";
constexpr int maxAlarms = 1000;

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
    if (field("type").isEmpty()) {
        return {FireAlarmInfos::FireControlAlarm,    field("mac"),       field("deviceName"),
                QDateTime::currentMSecsSinceEpoch(), field("alarmTime"), field("alarmContent")};
    }
    const qint64 time = GetJsonInt64(json, "eventTime");
    return {FireAlarmInfos::DeviceAlarm,
            field("macId"),
            field("orgName") + ' ' + field("macName"),
            time,
            QDateTime::fromMSecsSinceEpoch(time).toString(timeFormat),
            field("type") == "button" ? FireAlarmInfos::buttonAlarmText() : field("alarmName")};
}

// The fields only show their values. Qt's delegate takes them for editors, and the Escape key for the end of the edit.
class DisplayDelegate : public QItemDelegate
{
public:
    using QItemDelegate::QItemDelegate;

protected:
    bool eventFilter(QObject *, QEvent *) override { return false; }
};

} // namespace

FireAlarmInfos::FireAlarmInfos()
    : m_model(new QStandardItemModel(0, ColumnCount, this)), m_mapper(new QDataWidgetMapper(this))
{
    m_mapper->setSubmitPolicy(QDataWidgetMapper::ManualSubmit); // the views must never write back
    m_mapper->setItemDelegate(new DisplayDelegate(m_mapper));
    m_mapper->setModel(m_model);
    connect(m_mapper, &QDataWidgetMapper::currentIndexChanged, this, &FireAlarmInfos::announceCurrent);
    connect(&m_fetch, &QFutureWatcherBase::finished, this, &FireAlarmInfos::storeFetchedDetails);
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &FireAlarmInfos::Clear);
}

QString FireAlarmInfos::buttonAlarmText()
{
    return tr("button alarm");
}

int FireAlarmInfos::currentType() const
{
    return currentText(KindColumn).toInt();
}

QString FireAlarmInfos::currentText(int column) const
{
    return text(m_mapper->currentIndex(), column);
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
    emit signalEnableBtns(m_mapper->currentIndex(), m_model->rowCount());
    emit signalChangeDeviceName(currentText(NameColumn));
}

void FireAlarmInfos::setAlarmInfos(QJsonObject json)
{
    const Alarm alarm = parseAlarm(json);
    Log::info("FireAlarmInfos::setAlarmInfos", "FireAlarmInfos: deviceId:{}, alarmContent:{}, time:{}",
              alarm.deviceId.toStdString(), alarm.content.toStdString(), alarm.timeText.toStdString());
    if (isListed(alarm.deviceId, alarm.timeText, alarm.content))
        return;

    m_model->insertRow(0);
    setText(0, KindColumn, QString::number(alarm.kind));
    setText(0, DeviceIdColumn, alarm.deviceId);
    setText(0, NameColumn, alarm.name);
    setText(0, TimeColumn, QString::number(alarm.time));
    setText(0, TimeTextColumn, alarm.timeText);
    setText(0, ContentColumn, alarm.content);
    if (alarm.kind == FireControlAlarm)
        queueDetails(0);
    showNewest();
}

void FireAlarmInfos::showNewest()
{
    m_mapper->toFirst();
    if (m_model->rowCount() <= maxAlarms)
        return;
    m_model->setRowCount(maxAlarms);
    announceCurrent();
}

bool FireAlarmInfos::isListed(const QString &deviceId, const QString &timeText, const QString &content) const
{
    for (int row = 0; row < m_model->rowCount(); ++row) {
        if (text(row, TimeTextColumn) == timeText && text(row, DeviceIdColumn) == deviceId &&
            text(row, ContentColumn) == content)
            return true;
    }
    return false;
}

void FireAlarmInfos::attachmentDevice(QString deviceId, QString deviceName)
{
    const QList<QStandardItem *> listed = m_model->findItems(deviceId, Qt::MatchExactly, DeviceIdColumn);
    if (listed.isEmpty()) {
        m_model->insertRow(0);
        setText(0, DeviceIdColumn, deviceId);
        setText(0, NameColumn, deviceName);
    } else {
        m_model->insertRow(0, m_model->takeRow(listed.first()->row()));
    }
    setText(0, TimeTextColumn, QDateTime::currentDateTime().toString(timeFormat));
    setText(0, ContentColumn, tr("查看告警信息"));
    queueDetails(0);
    showNewest();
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
    setText(row, KindColumn, {});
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
    m_mapper->setCurrentIndex(m_model->hasIndex(index, 0) ? index : qMax(m_mapper->currentIndex(), 0));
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
    m_model->setRowCount(0);
    m_mapper->revert(); // empties the views
    announceCurrent();
}

void FireAlarmInfos::Remove()
{
    changeIndex(m_model, m_mapper, m_mapper->currentIndex());
}

void FireAlarmInfos::changeIndex(QStandardItemModel *m, QDataWidgetMapper *mp, int index)
{
    if (!m || !mp || !m->removeRow(index))
        return;
    if (m->rowCount() > 0) {
        mp->setCurrentIndex(qMin(index, m->rowCount() - 1));
    } else {
        mp->revert();
        emit QvCore::Instance()->signalAlarmWgtClose();
    }
}

void FireAlarmInfos::Reflash()
{
    if (m_mapper->currentIndex() < 0 || isFetchingCurrent())
        return;
    queueDetails(m_mapper->currentIndex());
    announceCurrent();
}

bool FireAlarmInfos::isFetchingCurrent() const
{
    const QModelIndex current = m_model->index(m_mapper->currentIndex(), 0);
    return current.isValid() && (m_fetchedRow == current || m_awaitingDetails.contains(current));
}

void FireAlarmInfos::queueDetails(int row)
{
    m_awaitingDetails.append(m_model->index(row, 0));
    fetchNextDetails();
}

// The alarm that the operator is looking at goes first, so that it does not wait behind a burst of others.
void FireAlarmInfos::fetchNextDetails()
{
    if (m_isFetching)
        return;
    const auto isRemoved = [](const QPersistentModelIndex &row) { return !row.isValid(); };
    m_awaitingDetails.erase(std::remove_if(m_awaitingDetails.begin(), m_awaitingDetails.end(), isRemoved),
                            m_awaitingDetails.end());
    if (m_awaitingDetails.isEmpty())
        return;

    const int current = m_awaitingDetails.indexOf(m_model->index(m_mapper->currentIndex(), 0));
    m_fetchedRow = m_awaitingDetails.takeAt(qMax(current, 0));
    m_isFetching = true;
    m_fetch.setFuture(QtConcurrent::run([deviceId = text(m_fetchedRow.row(), DeviceIdColumn)] {
        QJsonObject details;
        BmsNetClient::fetchSensorDetailInfos(deviceId, details);
        return details;
    }));
}

void FireAlarmInfos::storeFetchedDetails()
{
    const int row = std::exchange(m_fetchedRow, {}).row();
    m_isFetching = false;
    if (row >= 0) {
        setDetailInfos(row, m_fetch.result());
        if (row == m_mapper->currentIndex())
            announceCurrent();
    }
    fetchNextDetails();
}
