/*
 * Edits a time through three number fields that share one QTime. The constructor builds the fields
 * through addPart(), which ties each to its part of m_time. From then on an edit replaces only
 * that part, while setTime() writes m_time and the fields together.
 */
#include "widgets/pickers/QvTimeEditor.h"

#include "widgets/FormParts.h"
#include "widgets/pickers/QvNumberEdit.h"

#include <QLabel>

QvTimeEditor::QvTimeEditor(QWidget *parent) : QWidget(parent)
{
    setObjectName("QvTimeEditor");
    setFixedHeight(40);
    resize(291, 40);
    auto *row = form::row(this, 6);
    addPart(Hour, "lEdt_Hour", "lab_Hour", tr("hr"), 23);
    addPart(Minute, "lEdt_Min", "lab_Min", tr("min"), 59);
    addPart(Second, "lEdt_Sec", "lab_Sec", tr("sec"), 59);
    row->addStretch();
}

void QvTimeEditor::addPart(Part part, const char *editName, const char *labelName, const QString &unit, int maximum)
{
    QvNumberEdit *edit = m_edits[part] = form::named<QvNumberEdit>(editName);
    edit->setFixedSize(64, 32);
    edit->setRange(maximum, 0);
    m_units[part] = form::named<QLabel>(labelName, unit);
    layout()->addWidget(edit);
    layout()->addWidget(m_units[part]);

    // setHMS() makes m_time invalid if a part is out of range, so the limits given to addPart()
    // matter here.
    connect(edit, &QvNumberEdit::signalValueChanged, this, [this, part](int value) {
        std::array parts{m_time.hour(), m_time.minute(), m_time.second()};
        parts[part] = value;
        m_time.setHMS(parts[Hour], parts[Minute], parts[Second]);
    });
}

void QvTimeEditor::setTime(QTime time)
{
    // Set before the fields, so that a slot run by setValue() would build on the new time, not the
    // old.
    m_time = time;
    m_edits[Hour]->setValue(time.hour());
    m_edits[Minute]->setValue(time.minute());
    m_edits[Second]->setValue(time.second());
}

void QvTimeEditor::setDisplayMode(int mode)
{
    // AllParts ends here too. A hidden part still counts in getTime(): 10:20:30 keeps its 30
    // seconds.
    if (mode != HoursAndMinutes && mode != MinutesAndSeconds)
        return;
    const Part hidden = mode == HoursAndMinutes ? Second : Hour;
    m_edits[hidden]->hide();
    m_units[hidden]->hide();
}
