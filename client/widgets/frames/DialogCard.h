#pragma once

#include <QSize>
#include <QString>

class QColor;
class QFrame;
class QLabel;
class QPushButton;
class QVBoxLayout;
class QWidget;

// The frame that the preferences, the polling editor and the update dialogs share: a white card with a shadow, a title
// and a close button. It fills its owner, whose children the widgets are.
struct DialogCard
{
    static constexpr int shadowWidth = 9;

    DialogCard(QWidget *owner, const QString &titleText);

    QFrame *frame;
    QLabel *title;
    QPushButton *closeButton;
    QVBoxLayout *body;
};

// A label that never takes its text for markup.
QLabel *makeLabel(const char *name, const QString &text = {});
QLabel *makeImage(const char *name, const QString &file, const QSize &size);

QPushButton *makeButton(const char *name, const QString &text, const QSize &minimumSize = {});
QPushButton *makePrimaryButton(const char *name, const QString &text, const QSize &minimumSize = {});
QPushButton *makeCloseButton(const char *name);

void addDropShadow(QWidget *widget, const QColor &colour, int blurRadius);
