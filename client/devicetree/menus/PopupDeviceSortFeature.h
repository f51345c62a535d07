#pragma once

#include "core/models/DevSortRole.h"

#include <QFrame>

class QButtonGroup;

// The menu of the orders in which a branch lists its cameras; the content of a WgtPopup.
class PopupDeviceSortFeature : public QFrame
{
    Q_OBJECT

public:
    explicit PopupDeviceSortFeature(QWidget *parent = nullptr);

signals:
    void signalDeviceSort(DEV_SORT_ROLE_E enSortRole);

    // The order by label needs the label menu first.
    void signalStoreDevLabel(QString storeId, QPoint pos);

protected:
    void showEvent(QShowEvent *event) override;

private:
    void addOrder(DEV_SORT_ROLE_E role, const char *name, const QString &text);
    void choose(int role);

    QButtonGroup *const m_orders; // a button's id is its role
};
