#pragma once

#include "pages/alarms/list/AlarmSearch.h"
#include "pages/alarms/list/AlarmTypeCatalogue.h"
#include "restmgr/RequestGuard.h"

#include <QPointer>
#include <QTimer>
#include <QWidget>

#include <memory>

class DelegateListView;
class WgtFilePathConfig;
class WgtVideoDownloadStatus;
struct AlarmListForm;

// The alarms of one camera as pages of cards, filtered by type and period. A click on a card asks for its clip; in
// selection mode the clips of the checked cards are handed to the download page.
class WgtAlarmList : public QWidget
{
    Q_OBJECT

public:
    explicit WgtAlarmList(QWidget *parent = nullptr);
    ~WgtAlarmList() override;

    // Shows today's alarms, and returns when they are counted. `device` is copied and may be null. `listType` 1 is
    // titled as an alarm list, any other as a message list.
    void showList(const Qv_DEVICE_INFO *device, int listType);

public slots:
    void onEventListPlay(QString startTimeStr, QString endTimeStr, QString strDeviceId, QString strDeviceName,
                         QString alarmType, QString videoUrl);
    void onEventListPlayForUpdateDevice(QString startTimeStr, QString endTimeStr, QString strDeviceId,
                                        QString strDeviceName, QString alarmType, QString videoUrl, int curPlatform);
    void onSearch();
    void onLoginout(); // deletes the cached thumbnails
    void on_nextPage_clicked();
    void on_upPage_clicked();
    void on_pBtn_goto_clicked();
    void on_pBtn_more_clicked();
    void onConfirm(QWidget *parent = nullptr);

signals:
    void signalClose();

    // `family` is 1 for the own device family, 2 for the second, and 0 for that of the device.
    void signalPlayClip(QString startTime, QString endTime, QString deviceId, int alarmType, int family);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    void initConnect();
    void resetSearch();
    void sizeCards();

    void initAlarmTypes();
    void showAlarmTypes(const QVector<AlarmTypeCatalogue::Item> &types);

    // These wait, and return false when the page has been closed or reused meanwhile.
    bool countAlarms(AlarmSearch::Extent extent);
    bool requestPage(int page);

    void noteRowsInView();
    void showPageNumber();
    void showMessage(const QString &text);

    void setSelectionMode(bool isOn);
    void showPathDialog(QWidget *parent);
    void downloadCheckedAlarms();
    void showDownloadStatus(const QString &folder);

    const std::unique_ptr<AlarmListForm> ui;
    DelegateListView *const m_pDelegate;
    ModelListView *const m_pModel;
    QTimer m_pageTimer;

    Qv_DEVICE_INFO m_device;
    AlarmSearch m_search;
    int m_curPage = 1;
    bool m_hasCountFailed = false;
    bool m_isCountingMore = false; // while the first pages are shown
    RequestSeries m_typeRequests;
    RequestSeries m_requests;
    RequestSeries m_pageRequests; // the operator may turn pages during a count

    QPointer<QWidget> m_pathDialog;
    WgtFilePathConfig *m_pathConfig = nullptr;
    QPointer<WgtVideoDownloadStatus> m_pDownloadStatus;
};
