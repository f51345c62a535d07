#pragma once

#include <Pennock/Records.h>

#include <QWidget>

#include <vector>

class DelegateHistory;
class EmptyList;
class ModelHistory;

// The page of the devices that the user has played, newest first.
class WgtHistory : public QWidget
{
    Q_OBJECT

public:
    explicit WgtHistory(QWidget *parent = nullptr);

public slots:
    void slotGetHistory(std::vector<StruHistoryInfo> vecHistory);
    void onAddHistoryRecord(const QString &strDevId);
    void slotResetHistoryRecord(void *pObj);
    void slotUpdateDeviceStatus();
    void slotUpdateThumbnail(QString strDevId);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    EmptyList *const m_list;
    DelegateHistory *const m_pDelegate;
    ModelHistory *const m_pModel;
};
