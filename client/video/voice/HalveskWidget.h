#pragma once

#include <QThreadPool>
#include <QWidget>

// The window of a cloud-broadcast call, through which the title bar reaches the voice session. The client starts no
// calls itself, so the window has no content.
class HalveskWidget : public QWidget
{
    Q_OBJECT

public:
    explicit HalveskWidget(QWidget *parent = nullptr);

    bool isCalling() const;
    int login(const QString &appKey, const QString &appSecret, const QString &account); // any thread; blocks
    void logout();
    void uploadLogFile(); // returns at once

private:
    QThreadPool m_uploads;
};
