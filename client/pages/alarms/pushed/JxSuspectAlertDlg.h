#pragma once

#include "restmgr/RequestGuard.h"
#include "widgets/notices/AlarmSound.h"

#include <QDialog>
#include <QMap>

#include <memory>

class JxSuspectAlertModel;
class PushPopupMsg;
class QLabel;
class QStackedWidget;

// Pops up for pushed AI alarms (faces, thrown objects, e-bikes in lifts, family care) and lets the operator page
// through them, newest first. Hiding it forgets the alarms.
class JxSuspectAlertDlg : public QDialog
{
    Q_OBJECT

public:
    explicit JxSuspectAlertDlg(QWidget *parent = nullptr);

    bool hasAlerts() const { return !m_queue.isEmpty(); }

    // From now until the close button is pressed, hiding keeps the alarms.
    void keepAlertsOnHide() { m_keepsAlertsOnHide = true; }

public slots:
    // `nType` is a PushedAlarm; health codes count as faces.
    void slot_SetAlarmInfo(QMap<QString, QString> mpParams, int nType);
    void slotCloseBtn();

    // For the end of a session: forgets all alarms, whether or not the pop-up is visible.
    void slotClose();

protected:
    bool event(QEvent *event) override;
    void showEvent(QShowEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private slots:
    void m_didClickedLeftBtn();
    void m_didClickedRightBtn();
    void m_didClickedPlaybackBtn();

private:
    enum Page { ComparisonPage, ScenePage, FamilyCarePage, StrangerPage, HealthCodePage };

    void createForm();
    QWidget *createTitleBar();
    void createPages();

    void enqueue(std::shared_ptr<PushPopupMsg> alarm);
    void forgetAlerts();

    // Never waits: the images arrive later, and only while their alarm is still shown.
    void m_setValues(int index);
    void showFace(const JxSuspectAlertModel &alarm);
    void showPage(Page page, const QString &title);
    void showSighting(qint64 time, const QString &device);
    void clearImages();
    void updateArrows();

    struct
    {
        QLabel *titleLbl, *pageLbl;
        QLabel *timeCaption, *timeLbl, *addressCaption, *addressLbl;
        QLabel *leftImg, *rightImg, *similarTypeLbl, *similarLbl;
        QLabel *sceneImg, *strangerImg;
        QLabel *leftHealthName, *leftHealthImg, *rightHealthImg;
        QPushButton *left, *right;
        QStackedWidget *pages;
    } ui = {};

    int m_currentIndex = 0;
    QList<std::shared_ptr<PushPopupMsg>> m_queue; // newest first
    bool m_keepsAlertsOnHide = false;
    AlarmSound m_sound{"suspectAlert.wav"};
    RequestSeries m_playbackRequests;
};
