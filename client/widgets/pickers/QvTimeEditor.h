#pragma once

#include <QTime>
#include <QWidget>

#include <array>

class QLabel;
class QvNumberEdit;

// A time of day as three number fields with their units.
class QvTimeEditor : public QWidget
{
    Q_OBJECT

public:
    enum DisplayMode { HoursAndMinutes, MinutesAndSeconds, AllParts };

    explicit QvTimeEditor(QWidget *parent = nullptr);

    QTime getTime() const { return m_time; }
    void setTime(QTime time);

    // Only hides: a part that was hidden stays so.
    void setDisplayMode(int mode);

private:
    enum Part { Hour, Minute, Second };

    void addPart(Part part, const char *editName, const char *labelName, const QString &unit, int maximum);

    std::array<QvNumberEdit *, 3> m_edits{};
    std::array<QLabel *, 3> m_units{};
    QTime m_time{0, 0};
};
