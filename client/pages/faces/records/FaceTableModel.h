#pragma once

#include <QAbstractTableModel>
#include <QStringList>

class JxSuspectAlertModel;

// One page of recognition records, which it owns. Every index carries the record of its row.
class FaceTableModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    // A new column needs a header in FaceRecordWgt::createTable and a value in data(). FaceRecordDelegate formats it.
    enum Column { Time, Device, Snapshot, LibraryPhoto, Name, Library, Type, Similarity, Operation, ColumnCount };

    explicit FaceTableModel(QStringList headers, QObject *parent = nullptr);
    ~FaceTableModel() override;

    // Null for an invalid index.
    static JxSuspectAlertModel *recordAt(const QModelIndex &index);

    int rowCount(const QModelIndex & = {}) const override { return m_records.size(); }
    int columnCount(const QModelIndex & = {}) const override { return ColumnCount; }
    QModelIndex index(int row, int column, const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

    // Repaints the views after a record was changed directly.
    void refresh();
    void refresh(const JxSuspectAlertModel *record);

    void appendRecords(QList<JxSuspectAlertModel *> records);
    void clearRecords();
    void removeRecords(QList<JxSuspectAlertModel *> records);

    QModelIndex indexOf(const JxSuspectAlertModel *record, int column = 0) const;
    QList<JxSuspectAlertModel *> recordsWithIds(const QStringList &ids) const;
    QList<JxSuspectAlertModel *> selectedRecords() const;
    bool isAllSelected() const; // false without records
    void setAllSelected(bool selected);

private:
    const QStringList m_headers;
    QList<JxSuspectAlertModel *> m_records;
};
