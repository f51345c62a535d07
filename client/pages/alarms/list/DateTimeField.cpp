#include "DateTimeField.h"

#include "widgets/FormParts.h"
#include "widgets/pickers/BackPaintWidget.h"
#include "widgets/pickers/QCalendarDateTimeWidget.h"

#include <Gorrin/TimeText.h>

#include <QLineEdit>
#include <QMouseEvent>
#include <QPushButton>

DateTimeField::DateTimeField(const char *editName, const char *clearName, const QString &placeholder, QWidget *parent)
    : QFrame(parent)
    , m_edit(form::named<QLineEdit>(editName, this))
    , m_popup(new BackPaintWidget(this, true))
    , m_calendar(new QCalendarDateTimeWidget(m_popup))
{
    setFixedSize(220, 30);
    m_edit->setReadOnly(true);
    m_edit->setPlaceholderText(placeholder);
    m_edit->setCursor(Qt::PointingHandCursor);
    m_edit->installEventFilter(this);
    auto *clear = form::named<QPushButton>(clearName, this);
    clear->setFixedSize(15, 15);
    clear->setFocusPolicy(Qt::NoFocus);
    auto *row = form::row(this, 15, {2, 0, 6, 0});
    row->addWidget(m_edit);
    row->addWidget(clear);

    m_popup->makePickerPopup();
    const int border = BackPaintWidget::borderWidth;
    form::row(m_popup, 0, {border, border, border, border})->addWidget(m_calendar);

    connect(clear, &QPushButton::clicked, m_edit, &QLineEdit::clear);
    connect(m_calendar, &QCalendarDateTimeWidget::signalSetCalendarTime, this, [this](const QDateTime &time) {
        m_popup->hide();
        emit picked(time);
    });
}

QDateTime DateTimeField::dateTime() const
{
    return QDateTime::fromString(m_edit->text(), Gorrin::timeFormat);
}

void DateTimeField::setDateTime(const QDateTime &time)
{
    m_edit->setText(time.toString(Gorrin::timeFormat));
}

bool DateTimeField::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress && static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton) {
        m_calendar->setMaximumDate(QDate::currentDate());
        m_calendar->setDateTime(dateTime().isValid() ? dateTime() : QDateTime::currentDateTime());
        m_popup->showAt(this);
    }
    return false;
}

void DateTimeField::hideEvent(QHideEvent *)
{
    m_popup->hide();
}
