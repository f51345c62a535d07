#pragma once

#include "pages/alarms/pushed/ShownAlarm.h"
#include "restmgr/RequestGuard.h"
#include "widgets/notices/AlarmSound.h"

#include <Fennick/WindowDrag.h>

#include <QDialog>
#include <QMap>
#include <QPointer>

#include <memory>

class CloseAllButton;
class JxSuspectAlertModel;
class PushPopupMsg;
class QLabel;
class QStackedWidget;
class QWindow;

// Open while pushed AI alarms (faces, thrown objects, e-bikes in lifts, family care) wait. It shows one at a time,
// newest first, until the operator closes it, or all of them, or watches its recording.
class JxSuspectAlertDlg : public QDialog
{
    Q_OBJECT

public:
    explicit JxSuspectAlertDlg(QWidget *parent = nullptr);

    bool hasAlerts() const { return !m_queue.isEmpty(); }
    int alertCount() const { return m_queue.size(); }

    // Whether the alarm has been shown long enough for a click to be meant for it.
    bool takesClicks() const { return m_shown.isSeen(); }

public slots:
    // `nType` is a PushedAlarm; health codes count as faces.
    void slot_SetAlarmInfo(QMap<QString, QString> mpParams, int nType);

    // Closes the alarm that is shown.
    void slotCloseBtn();

    // For the end of a session: forgets all alarms, whether or not the pop-up is visible.
    void slotClose();

protected:
    bool event(QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override { m_drag.start(this, *event); }
    void mouseMoveEvent(QMouseEvent *event) override { m_drag.follow(this, *event); }
    void mouseReleaseEvent(QMouseEvent *) override { m_drag.end(); }
    void reject() override { slotCloseBtn(); } // Escape, or the window manager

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
    void popUp();
    void putBack(const std::shared_ptr<PushPopupMsg> &alarm);
    void remove(const std::shared_ptr<PushPopupMsg> &alarm);
    void closeAll(int firstSeen);
    void leave();
    void forgetAlerts();
    void makeWayFor(const QWindow *dialog);
    void followMainWindow();

    // Never waits: the images arrive later, and only while their alarm is still shown.
    void m_setValues(int index);
    void showFace(const JxSuspectAlertModel &alarm);
    void showPage(Page page, const QString &title);
    void showSighting(qint64 time, const QString &device);
    void clearImages();
    void showNewest();
    void updateArrows(); // and the count

    struct
    {
        QLabel *titleLbl, *pageLbl;
        QLabel *timeCaption, *timeLbl, *addressCaption, *addressLbl;
        QLabel *leftImg, *rightImg, *similarTypeLbl, *similarLbl;
        QLabel *sceneImg, *strangerImg;
        QLabel *leftHealthName, *leftHealthImg, *rightHealthImg;
        QPushButton *left, *right;
        CloseAllButton *closeAll;
        QStackedWidget *pages;
    } ui = {};

    int m_currentIndex = 0;
    QList<std::shared_ptr<PushPopupMsg>> m_queue; // newest first
    ShownAlarm m_shown{this};
    QPoint m_corner; // where it popped up
    Fennick::WindowDrag m_drag;
    QPointer<QWindow> m_formerOwner; // while a modal dialog is open
    AlarmSound m_sound{"suspectAlert.wav"};
    RequestSeries m_playbackRequests;
};
