#pragma once

#include "video/wall/DialogPanel.h"

#include <QDateTime>

class QDateTimeEdit;
class QLabel;
class QLineEdit;

// The content of the dialog in which the user chooses a period of the playback device's recordings to download.
class WgtVideoDownload : public DialogPanel
{
    Q_OBJECT

public:
    explicit WgtVideoDownload(QWidget *parent = nullptr);

    // Turns to the device that is being played back. Both times are shown on the clock of `start`, which is the
    // device's.
    void setStartDateTime(const QDateTime &start);

private:
    void confirm() override;
    void chooseFolder();
    void showZone();
    QDateTime timeIn(const QDateTimeEdit *field) const;
    QString findMistake() const;

    QDateTimeEdit *m_start;
    QDateTimeEdit *m_end;
    QLineEdit *m_folder;
    QLabel *m_hint;
    QString m_deviceId;
};
