#pragma once

#include "records/SharedText.h"

#include <QJsonArray>
#include <QObject>
#include <QVariantList>

#include <atomic>

// What the client knows of a store, which is a branch of the organisation; StoreMgr hands these out. Any thread may
// read and write each member.
class StoreInfo : public QObject
{
    Q_OBJECT

public:
    explicit StoreInfo(const QString &storeId, QObject *parent = nullptr) : QObject(parent), storeId(storeId) {}

    QString getLongitude() const { return longitude; }
    QString getLatitude() const { return latitude; }
    QString GetAreaId() const { return areaCode; }
    QVariantList GetLabelList() const { return labelList; }
    QJsonArray GetLabels() const { return labels; }

    void setLabelList(const QVariantList &ids) { labelList = ids; }
    void setLabels(const QJsonArray &objects) { labels = objects; }

    const QString storeId;
    SharedText name;
    SharedText location;
    SharedText longitude; // decimal degrees
    SharedText latitude;
    SharedText areaCode;
    std::atomic<bool> cloudMass{false};   // the branch may send mass messages
    std::atomic<int> levelDeviceCount{0}; // devices directly in this branch
    std::atomic<qint64> deviceCount{0};   // with those of all branches below it
    std::atomic<qint64> childCount{0};
    std::atomic<int> onlineCount{-1};    // of `deviceCount`; -1 until the service has told it
    SharedValue<QVariantList> labelList; // ids of the labels by which devices are sorted, in their order
    SharedValue<QJsonArray> labels;
};
