#pragma once

#include "widgets/pickers/QCalendarWidgetBase.h"

#include <QDateTime>

#include <functional>

// The date picker of the playback bar. It does not hide itself.
class QCalendarDateWidget : public QCalendarWidgetBase
{
    Q_OBJECT

public:
    explicit QCalendarDateWidget(QWidget *parent = nullptr);

    // How all pickers learn the id of the device that is playing back. The application sets it at start-up.
    static void setPlaybackDeviceSource(std::function<QString()> source);

signals:
    // The picked date, with the current time of day in the time zone of the device that is playing back.
    void signalSetCalendarTime(QDateTime data);

private:
    QDate today() const override;
};
