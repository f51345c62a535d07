#pragma once

#include <QDateTime>
#include <QFrame>

class BackPaintWidget;
class QCalendarDateTimeWidget;
class QLineEdit;

// A read-only date and time with a button that clears it. A click opens a calendar that ends today.
class DateTimeField : public QFrame
{
    Q_OBJECT

public:
    DateTimeField(const char *editName, const char *clearName, const QString &placeholder, QWidget *parent = nullptr);

    QDateTime dateTime() const; // invalid when it is empty
    void setDateTime(const QDateTime &time);

signals:
    // The owner decides what the field shows then.
    void picked(QDateTime time);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    QLineEdit *const m_edit;
    BackPaintWidget *const m_popup;
    QCalendarDateTimeWidget *const m_calendar;
};
