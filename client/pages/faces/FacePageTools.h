#pragma once

#include <QString>
#include <QStringList>

class QComboBox;
class QLabel;
class QPushButton;
class QWidget;

// Helpers that the face pages and their dialogs share.
namespace faces {

// The message with which the service refuses a user who lacks a right.
inline constexpr char permissionDenied[] = "PERMISSION_DENIED";

// The style of buttons with the property "look": "filled" or "outlined".
extern const char buttonStyles[];

// A label that never interprets its text as markup.
QLabel *plainLabel(const char *name, const QString &text = {},
                   Qt::Alignment alignment = Qt::AlignLeft | Qt::AlignVCenter);
QLabel *imageLabel(const char *name, int width, int height);
QPushButton *button(const char *name, const QString &text, const char *look);
QPushButton *closeButton(const char *name);
QComboBox *comboBox(const char *name, const QStringList &items = {});

// Shows `text` elided to `width`, and all of it in the tool tip.
void setElidedText(QLabel *label, const QString &text, Qt::TextElideMode mode, int width);

// Hides the dialogs and toasts that belong to a page.
void hideWindowsOf(QWidget *page);

QString wholePercentText(double similarity);
QString placeText(const QString &orgName, const QString &deviceName);
QString networkFailureText();

// Why libraries or records could not be listed. `refusal` is the service's message, empty when there was no response.
QString failedFetchText(const QString &refusal);

int pageCount(int total, int pageSize);

// The desktop folder, or the home folder if there is none.
QString startFolder();

} // namespace faces
