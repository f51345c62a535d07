#pragma once

#include <QSize>
#include <QString>

class QComboBox;
class QFrame;
class QLabel;
class QPushButton;
class QWidget;

// Controls and questions that several settings pages share.
namespace settingsParts {

struct TitleBar
{
    QFrame *frame;
    QLabel *title;
    QPushButton *close;
};
TitleBar titleBar(const QString &title, int height, int closeSize = 26);

// Shows a string from a service as plain text that can be selected with the mouse.
QLabel *valueLabel(const char *name);

// A button that looks like a link.
QPushButton *linkButton(const char *name, const QString &text);

QComboBox *comboBox(const char *name);

void addShadow(QWidget *widget);

// Asks before an action on the manager's camera. False also when another camera has become current meanwhile.
bool confirmForCurrentDevice(const QString &title, const QString &question, QWidget *parent);

} // namespace settingsParts
