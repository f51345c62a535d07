#pragma once

#include "widgets/notices/AlarmSound.h"

#include <QJsonObject>
#include <QPropertyAnimation>
#include <QWidget>

#include <functional>

class QLabel;
class QLayout;

// Slides into the lower right corner of the screen when a device alarm is pushed, and leads the operator to the
// sensor's details, the live view or the recording. It shows the current alarm of FireAlarmInfos.
class CPopMsgTipsDlg : public QWidget
{
    Q_OBJECT

public:
    static constexpr int windowWidth = 448;

    explicit CPopMsgTipsDlg(QWidget *parent = nullptr);

    // Asked before going to an alarm, which would interrupt a polling task; false cancels. It may open a dialog.
    void setViewCheck(std::function<bool()> check) { m_viewCheck = std::move(check); }

public slots:
    void slotSetAlarmInfos(QJsonObject obj);

signals:
    void signalExpand(); // asks for the fire-control dialog

private:
    QLayout *createHeader(QLabel *count);
    QLayout *createFields();

    QPoint cornerPosition() const;
    QPoint parkedPosition() const;
    void slideTo(const QPoint &position);
    void slideUp();
    void closeAnimation();

    void goToAlarm();
    void showLiveView(const QString &serialNo, const QString &name);
    void returnToAlarm(); // after a failure, since nothing else shows it

    QPropertyAnimation m_slide{this, "pos"};
    bool m_isClosing = false;
    AlarmSound m_sound{"smokeMsg.wav"};
    std::function<bool()> m_viewCheck;
};
