#pragma once

#include "cloudapi/schema/CdsApi.pb.h"

#include <QMutex>
#include <QObject>

struct Qv_DEVICE_INFO;

// Fetches the cloud-recorded sections and the events of an own-family device for the playback timeline, and holds the
// last result of each. The requests block the calling thread.
class MgrNetPavro : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // Times are milliseconds since the epoch. Return the REST status; a device without an id gives 0 and an empty list.
    int SectionList(const Qv_DEVICE_INFO *device, qint64 startTime, qint64 endTime);
    int EventList(const Qv_DEVICE_INFO *device, qint64 startTime, qint64 endTime);

    // Read these only while no request runs.
    const iot::api::SectionListData &GetSectionListData() const { return m_sections; }
    const iot::api::EventListData &GetEventListData() const { return m_events; }

private:
    QMutex m_listLock; // lets one request at a time write the lists
    iot::api::SectionListData m_sections;
    iot::api::EventListData m_events;
};
