#include "pages/faces/records/FaceTableModel.h"

#include "pages/faces/FacePageTools.h"
#include "restmgr/faces/JxSuspectAlertModel.h"

#include <QSize>

#include <algorithm>
#include <utility>

FaceTableModel::FaceTableModel(QStringList headers, QObject *parent)
    : QAbstractTableModel(parent), m_headers(std::move(headers))
{
}

FaceTableModel::~FaceTableModel()
{
    qDeleteAll(m_records);
}

JxSuspectAlertModel *FaceTableModel::recordAt(const QModelIndex &index)
{
    return static_cast<JxSuspectAlertModel *>(index.internalPointer());
}

QModelIndex FaceTableModel::index(int row, int column, const QModelIndex &) const
{
    return row >= 0 && row < m_records.size() ? createIndex(row, column, m_records[row]) : QModelIndex();
}

QVariant FaceTableModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || role != Qt::DisplayRole)
        return {};
    const JxSuspectAlertModel *const record = m_records.value(index.row());
    switch (record ? index.column() : ColumnCount) {
    case Time:
        return record->time;
    case Device:
        return faces::placeText(record->orgName, record->macName);
    case Name:
        return record->suspectName;
    case Type:
        return record->typeName;
    case Similarity:
        return record->similarity;
    default:
        return QString("");
    }
}

QVariant FaceTableModel::headerData(int section, Qt::Orientation, int role) const
{
    if (role == Qt::DisplayRole && section >= 0 && section < m_headers.size())
        return m_headers[section];
    return role == Qt::SizeHintRole ? QSize(80, 40) : QVariant();
}

void FaceTableModel::refresh()
{
    emit layoutAboutToBeChanged();
    emit layoutChanged();
}

void FaceTableModel::refresh(const JxSuspectAlertModel *record)
{
    emit dataChanged(indexOf(record), indexOf(record, ColumnCount - 1));
}

void FaceTableModel::appendRecords(QList<JxSuspectAlertModel *> records)
{
    beginResetModel();
    m_records += records;
    endResetModel();
}

void FaceTableModel::clearRecords()
{
    removeRecords(m_records);
}

void FaceTableModel::removeRecords(QList<JxSuspectAlertModel *> records)
{
    beginResetModel();
    for (JxSuspectAlertModel *record : qAsConst(records)) {
        if (m_records.removeOne(record))
            delete record;
    }
    endResetModel();
}

QModelIndex FaceTableModel::indexOf(const JxSuspectAlertModel *record, int column) const
{
    return index(m_records.indexOf(const_cast<JxSuspectAlertModel *>(record)), column);
}

QList<JxSuspectAlertModel *> FaceTableModel::recordsWithIds(const QStringList &ids) const
{
    QList<JxSuspectAlertModel *> found;
    std::copy_if(m_records.begin(), m_records.end(), std::back_inserter(found),
                 [&](const JxSuspectAlertModel *record) { return ids.contains(record->id); });
    return found;
}

QList<JxSuspectAlertModel *> FaceTableModel::selectedRecords() const
{
    QList<JxSuspectAlertModel *> selected;
    std::copy_if(m_records.begin(), m_records.end(), std::back_inserter(selected),
                 [](const JxSuspectAlertModel *record) { return record->isSelected; });
    return selected;
}

bool FaceTableModel::isAllSelected() const
{
    return !m_records.isEmpty() && selectedRecords().size() == m_records.size();
}

void FaceTableModel::setAllSelected(bool selected)
{
    beginResetModel();
    for (JxSuspectAlertModel *record : qAsConst(m_records))
        record->isSelected = selected;
    endResetModel();
}
