#pragma once

#include <QLabel>

class QComboBox;
class QFrame;
class QPushButton;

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

// A small sign that something loads. It turns only while it can be seen, as that takes processor time.
class Spinner : public QLabel
{
public:
    explicit Spinner(const QString &animation = ":/UICommon/Assert/Image/ico_loading_small.gif");

protected:
    void showEvent(QShowEvent *) override;
    void hideEvent(QHideEvent *) override;
};

void addShadow(QWidget *widget);

// Asks before an action on the manager's camera. False also when another camera has become current meanwhile.
bool confirmForCurrentDevice(const QString &title, const QString &question, QWidget *parent);

} // namespace settingsParts
