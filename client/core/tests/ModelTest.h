#pragma once

#include "records/DeviceMgr.h"
#include "records/StoreMgr.h"

#include <QAbstractItemModelTester>
#include <QSignalSpy>

#include <gmock/gmock.h>

// A model whose process ends with a message as soon as it breaks the rules of Qt's item models.
template <typename Model>
struct Watched : Model
{
    QAbstractItemModelTester tester{this, QAbstractItemModelTester::FailureReportingMode::Fatal};
};

// The tool tips of the rows below `parent`, with the rows below each in brackets: "root[a b[c]]".
inline std::string outline(const QAbstractItemModel &model, const QModelIndex &parent = {})
{
    std::string text;
    for (int row = 0; row < model.rowCount(parent); ++row) {
        const QModelIndex index = model.index(row, 0, parent);
        text += (row > 0 ? " " : "") + index.data(Qt::ToolTipRole).toString().toStdString();
        if (model.rowCount(index) > 0)
            text += '[' + outline(model, index) + ']';
    }
    return text;
}

// Registry records that are named after their ids.
inline void registerStore(const QString &id, int deviceCount = 0, int childCount = 0)
{
    const QSharedPointer<StoreInfo> store = StoreMgr::Instance()->GetStore(id);
    store->name = id;
    store->deviceCount = deviceCount;
    store->childCount = childCount;
}

inline QSharedPointer<DeviceInfo> registerDevice(const QString &id)
{
    const QSharedPointer<DeviceInfo> device = DeviceMgr::Instance()->GetDevice(id);
    device->name = id;
    return device;
}
