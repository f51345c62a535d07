#pragma once

#include <Pennock/Pennock.h>

#include <QAbstractListModel>

#include <vector>

// A grid of the local database's alarm messages, five to a row. No page fills it.
class ModelAlarmMsg : public QAbstractListModel
{
    Q_OBJECT

public:
    using QAbstractListModel::QAbstractListModel;

    int rowCount(const QModelIndex &parent = {}) const override
    {
        return parent.isValid() ? 0 : (int(m_messages.size()) + 1) / 5 + 1;
    }
    QVariant data(const QModelIndex &, int = Qt::DisplayRole) const override { return {}; }

private:
    std::vector<StruAlarmMsgInfo> m_messages;
};
