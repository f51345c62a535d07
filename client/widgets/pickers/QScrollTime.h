#pragma once

#include <QFrame>
#include <QTime>

#include <array>

class QListView;

// Picks a time of day from up to three lists, each of which comes to rest with one value in the band in its middle.
class QScrollTime : public QFrame
{
    Q_OBJECT

public:
    // A column with a count below 1 is left out.
    QScrollTime(int hourCount, int minuteCount, int secondCount, QWidget *parent = nullptr);

    // A valid time is also what Cancel returns to.
    void setTime(QTime time);

    // "HH:mm:ss", without the columns that are left out.
    QString timeFormat() const { return m_format; }

signals:
    void signalCancelClicked(QTime time, QString format);
    void signalConfirmClicked();
    void timeChanged(QTime time, QString format);

protected:
    void showEvent(QShowEvent *event) override;

private:
    QListView *createList(std::size_t column, int count, bool colonFollows);
    QWidget *createButtons();
    void scrollToCurrentTime();
    void snapAndRead(std::size_t column, int position);

    std::array<QListView *, 3> m_lists{}; // hours, minutes, seconds; null where left out
    QString m_format;
    QTime m_committed{0, 0};
    QTime m_current{0, 0};
    bool m_positioning = false;
};
