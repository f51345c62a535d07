#pragma once

#include "core/models/CardGridModel.h"

#include <Pennock/Pennock.h>

#include <QPointer>
#include <QThreadPool>

#include <functional>
#include <vector>

struct HISTORY_ITEM_INFO
{
    mutable qint16 hovered = 0; // written by the delegate
    QString name;
    QString deviceId;
    QString branchId;
    QString shareId;
};
Q_DECLARE_METATYPE(const HISTORY_ITEM_INFO *)

// The devices that the user has played, newest first and at most 64. Every addition is saved in the local database.
class ModelHistory : public CardGridModel<HISTORY_ITEM_INFO>
{
    Q_OBJECT

public:
    explicit ModelHistory(QObject *parent = nullptr);

    // The delegate's GetColumnCount() says from now on how many cards a row holds.
    template <typename Delegate>
    void set(Delegate *delegate)
    {
        beginResetModel();
        m_columnCount = [alive = QPointer<Delegate>(delegate)] { return alive ? alive->GetColumnCount() : 1; };
        endResetModel();
    }

    // Puts the device at the front.
    void AddHistoryRecord(const QString &deviceId);

    // Empties the list but not the database, which is up to date when this returns.
    void ResetHistory();

    // Makes the views paint again when the device has a card.
    void UpdateThumbnail(const QString &deviceId);

public slots:
    void slotAddHistoryFromDb(std::vector<StruHistoryInfo> aVecUserI);

private:
    int cardsPerRow() const override;
    void SaveHistory();

    std::function<int()> m_columnCount = [] { return 2; };
    QThreadPool m_writer; // one thread: a commit waits for the disk, and a full wall adds 64 records at once
};
