#include "pages/faces/FacePageTools.h"

#include "restmgr/tools/Folders.h"
#include "widgets/FormParts.h"
#include "widgets/controls/CloseButton.h"

#include <QComboBox>
#include <QCoreApplication>
#include <QDir>
#include <QLabel>
#include <QListView>
#include <QPushButton>
#include <QStyledItemDelegate>

#include <cmath>

namespace faces {

const char buttonStyles[] = R"(
QPushButton[look] { border-radius: 4px; font-size: 12px; padding: 0 12px; }
QPushButton[look="outlined"] { border: 1px solid #26A5FF; background: white; color: #26A5FF; }
QPushButton[look="outlined"]:hover { background: rgb(235, 235, 235); }
QPushButton[look="filled"] {
    border: none; color: white;
    background: #26A5FF;
}
QPushButton[look="filled"]:hover { background: #52B8FF; }
QPushButton[look]:disabled { border: 1px solid #d9e0eb; background: #f5f6f8; color: #aaafb2; })";

QLabel *plainLabel(const char *name, const QString &text, Qt::Alignment alignment)
{
    auto *label = form::named<QLabel>(name);
    label->setTextFormat(Qt::PlainText);
    label->setAlignment(alignment);
    label->setText(text);
    return label;
}

QLabel *imageLabel(const char *name, int width, int height)
{
    QLabel *label = plainLabel(name, {}, Qt::AlignCenter);
    label->setFixedSize(width, height);
    return label;
}

QPushButton *button(const char *name, const QString &text, const char *look)
{
    auto *button = form::named<QPushButton>(name, text);
    button->setProperty("look", look);
    button->setFixedHeight(32);
    button->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    return button;
}

QPushButton *closeButton(const char *name)
{
    auto *button = form::named<CloseButton>(name);
    button->setIcon(QIcon(":/Button/Assets/Image/Button/icon_close.png"));
    button->setIconSize({12, 12});
    button->setFixedSize(20, 20);
    button->setStyleSheet("border: none;");
    return button;
}

QComboBox *comboBox(const char *name, const QStringList &items)
{
    auto *box = form::named<QComboBox>(name);
    box->setView(new QListView);
    box->setItemDelegate(new QStyledItemDelegate(box));
    box->setFixedHeight(32);
    box->addItems(items);
    return box;
}

void setElidedText(QLabel *label, const QString &text, Qt::TextElideMode mode, int width)
{
    label->ensurePolished();
    label->setText(label->fontMetrics().elidedText(text, mode, width));
    // Without a tag the tool tip would guess the format, and show escaped characters as they are.
    label->setToolTip(text.isEmpty() ? text : "<p style='white-space:pre'>" + text.toHtmlEscaped() + "</p>");
}

void hideWindowsOf(QWidget *page)
{
    for (QWidget *child : page->findChildren<QWidget *>()) {
        if (child->isWindow())
            child->hide();
    }
}

QString wholePercentText(double similarity)
{
    return QString::number(std::isfinite(similarity) ? std::floor(similarity * 100 + 0.5) : 0) + '%';
}

QString placeText(const QString &orgName, const QString &deviceName)
{
    return (orgName + ' ' + deviceName).trimmed();
}

QString networkFailureText()
{
    return QObject::tr("Net break");
}

QString failedFetchText(const QString &refusal)
{
    if (refusal == permissionDenied)
        return QCoreApplication::translate("FaceBaseLibraryWgt", "You do not have permission to see this library");
    return refusal.isEmpty() ? networkFailureText() : refusal;
}

int pageCount(int total, int pageSize)
{
    return total / pageSize + (total % pageSize != 0);
}

QString startFolder()
{
    const QString desktop = GetDesktopPath();
    return QFileInfo(desktop).isDir() ? desktop : QDir::homePath();
}

} // namespace faces
