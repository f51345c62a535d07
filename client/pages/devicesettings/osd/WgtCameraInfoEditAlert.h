#pragma once

#include "core/OsdTextMap.h"

#include <QFrame>

class JxRollingText;
class QLabel;
class QTextEdit;

// The lower left text may hold none.
QString withoutWhitespace(QString text);

// The editor for the on-screen text of one corner. It keeps the text within the corner's limits while it is typed.
class WgtCameraInfoEditAlert : public QFrame
{
    Q_OBJECT

public:
    explicit WgtCameraInfoEditAlert(QWidget *parent = nullptr);

    void setOsdInfo(int type, QString text); // `type` is an OSDLocationType

signals:
    void signalwillSaveOsd(OSDLocationType locationType, QString osdText);
    void signalClose();
    void changeStackedWidgetIndex(); // follows signalClose

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget *createFields();
    bool isSingleLine() const { return m_location == OSD_LEFT_BOTTOM; }
    int maximumLength() const { return isSingleLine() ? 32 : 120; }
    QString tip() const;
    void enforceLimits();
    void showLength(int length);
    void save();

    QLabel *const m_cornerTitle;
    QTextEdit *const m_content;
    QLabel *const m_tip;
    JxRollingText *const m_counter;
    OSDLocationType m_location = OSD_LEFT_BOTTOM;
};
