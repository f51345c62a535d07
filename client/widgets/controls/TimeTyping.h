#pragma once

#include <QDateTimeEdit>

class QKeyEvent;
class QLineEdit;

// Lets a QDateTimeEdit take times as people type them, separators included, and selects the part that a click hits.
// Without it, Qt skips a part: it moves on after the last digit of one, and once more with the separator that follows.
class TimeTyping : public QObject
{
public:
    static void installOn(QDateTimeEdit *field);

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    explicit TimeTyping(QDateTimeEdit *field);

    bool handleKey(const QKeyEvent &key);
    void startAnew();
    bool handleDigit(QChar digit);
    bool handleSeparator(QChar separator);
    void type(const QString &text);
    void selectClickedPart();

    QDateTimeEdit *const m_field;
    QLineEdit *const m_line;

    // What was typed since the operator last chose a part, where that began, and the value before it.
    QString m_typed;
    QDateTimeEdit::Section m_firstPart = QDateTimeEdit::NoSection;
    QDateTime m_former;
    int m_lastIndex = 0;          // the part that took the last digit
    bool m_isRestIgnored = false; // of what is being typed, as it began with an hour after 23
};
