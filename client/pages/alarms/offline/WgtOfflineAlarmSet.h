#pragma once

#include "restmgr/RequestGuard.h"

#include <QJsonObject>
#include <QPropertyAnimation>
#include <QWidget>

class PhoneList;
class QCheckBox;
class QHBoxLayout;
class QLabel;
class QPushButton;
class QStackedWidget;
class QTimeEdit;

// Edits who gets a text message when a device goes offline, and at which times of day.
class WgtOfflineAlarmSet : public QWidget
{
    Q_OBJECT

public:
    explicit WgtOfflineAlarmSet(QWidget *parent = nullptr);

public slots:
    // Loads the device's setting, in a nested event loop, and shows the page. `deviceName` becomes its title.
    void showSetWgt(QString deviceId, QString deviceName);

private slots:
    // The fourth call resets the phone list.
    void checkCnt();

private:
    struct Period
    {
        QTimeEdit *start;
        QTimeEdit *end;

        void load(const QJsonObject &json) const;
        QJsonObject toJson() const;
        bool contains(const QTime &time) const;
        bool isReversed() const;
        QHBoxLayout *createRow(QWidget *owner) const;
    };

    QLayout *createHeader();
    void createBody();
    QLayout *createFooter();
    void setExpanded(bool isExpanded);

    void load(const RequestGuard &guard);
    void showSetting(const QJsonObject &setting);
    void resetWgtPhone();
    bool hasSecondPeriod() const;
    QString findPeriodError() const;
    QJsonObject enteredSetting() const;
    void save();

    QLabel *const m_title;
    QCheckBox *const m_switch;
    QWidget *const m_body;
    const Period m_first;
    const Period m_second;
    QStackedWidget *const m_secondPeriodPages;
    PhoneList *const m_phones;
    QPushButton *const m_save;
    QPropertyAnimation m_resize{this, "geometry"};

    QString m_deviceId;
    int m_settingId = -1;    // -1 when the device has no setting yet
    int m_loadedSwitch = -1; // likewise
    int m_countdown = 4;
    RequestSeries m_requests;
};
