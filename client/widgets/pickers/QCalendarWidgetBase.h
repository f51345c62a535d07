#pragma once

#include <QCalendarWidget>

class QHBoxLayout;
class QLabel;
class QPushButton;

// The look of the client's calendars: a white month grid under a bar with the month and four arrows. Derived classes
// add a bar with buttons. It follows the application's default locale.
class QCalendarWidgetBase : public QCalendarWidget
{
    Q_OBJECT

public:
    explicit QCalendarWidgetBase(QWidget *parent = nullptr);

    // While set, days after today, before the minimum date and outside the shown month are painted light grey.
    void setPastOnly(bool pastOnly) { m_pastOnly = pastOnly; }

protected:
    QHBoxLayout *addBottomBar(const char *name, int height, int spacing);
    static QPushButton *addBarButton(QHBoxLayout *bar, const char *name, const QString &text, const QSize &size);

    // Emits activated() with the selected day, as a double-click on a day does. So do the Return keys.
    void addConfirmButton(QHBoxLayout *bar, const QString &text, const QSize &size);

    void paintCell(QPainter *painter, const QRect &rect, const QDate &date) const override;
    virtual QDate today() const { return QDate::currentDate(); }

private:
    void setUpGrid();
    void addTopBar();
    void updateMonthLabel(int year, int month);

    QLabel *const m_caption;
    bool m_pastOnly = true;
};
