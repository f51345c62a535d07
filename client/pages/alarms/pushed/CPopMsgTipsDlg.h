#pragma once

#include "pages/alarms/pushed/ShownAlarm.h"
#include "widgets/notices/AlarmSound.h"

#include <QJsonObject>
#include <QPropertyAnimation>
#include <QWidget>

#include <functional>

class AlarmMapper;
class AlarmPager;
class CloseAllButton;
class QLabel;
class QLayout;

// In the lower right corner of the screen while device alarms wait in FireAlarmInfos. It shows one at a time, until the
// operator closes it, or all of them, or goes to the sensor's details, the live view or the recording.
class CPopMsgTipsDlg : public QWidget
{
    Q_OBJECT

public:
    explicit CPopMsgTipsDlg(QWidget *parent = nullptr);

    // Asked before going to an alarm, which would interrupt a polling task; false cancels. It may open a dialog.
    void setViewCheck(std::function<bool()> check) { m_viewCheck = std::move(check); }

    // Whether the alarm has been shown long enough for a click to be meant for it.
    bool takesClicks() const { return m_shown.isSeen(); }

public slots:
    void slotSetAlarmInfos(QJsonObject obj);

signals:
    void signalExpand(); // asks for the fire-control dialog

private:
    QLayout *createHeader(QLabel *count);
    QLayout *createFields();

    void showAlarm(int index);
    void onAlarmRemoved(int index);
    void showCount();

    QPoint parkedPosition() const;
    void slideTo(const QPoint &position);
    void slideUp();
    void slideDown();
    void followMainWindow();

    void closeAlarm();
    void closeAll(int firstSeen);
    void goToAlarm();
    void finishVisit(const QPersistentModelIndex &alarm, bool isSeen);
    bool showCamera(const QString &serialNo, const QString &name, const std::function<void(bool)> &finish);

    AlarmMapper *const m_mapper;
    AlarmPager *const m_pager;
    CloseAllButton *const m_closeAll;
    QPropertyAnimation m_slide{this, "pos"};
    bool m_isClosing = false;
    bool m_isReturning = false; // an alarm that the operator has already gone to
    ShownAlarm m_shown{this};
    AlarmSound m_sound{"smokeMsg.wav"};
    std::function<bool()> m_viewCheck;
    struct
    {
        int current = -1; // the wall's window at that time
        int window = -1;
    } m_late; // where the last camera went that had been overtaken by the operator's next choice
};
