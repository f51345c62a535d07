/*
 * Gives a notice widget its timer for hiding and its button for opening the saved file; the
 * derived class starts the timer when it shows itself.
 */
#include "SavedFileNotice.h"

#include "widgets/FormParts.h"

#include <Gorrin/libGorrin.h>

#include <QPushButton>

namespace {

constexpr auto openButtonStyles = R"(
QPushButton { background: #26A5FF; border: none; border-radius: 11px; color: #FFFFFF; font-size: 12px; }
QPushButton:hover { background: #52B8FF; }
QPushButton:pressed { background: #0093E5; })";

} // namespace

SavedFileNotice::SavedFileNotice(QWidget *notice)
{
    m_hideTimer.setSingleShot(true);
    m_hideTimer.setInterval(5000);
    QObject::connect(&m_hideTimer, &QTimer::timeout, notice, &QWidget::hide);
}

QPushButton *SavedFileNotice::makeOpenButton(const QString &text)
{
    auto *button = form::named<QPushButton>("pBtn_Open", text);
    button->setFixedSize(56, 23);
    button->setStyleSheet(openButtonStyles);
    // The path is read at the click, so setFilePath() may be called after the button was made, and
    // again for each new file.
    QObject::connect(button, &QPushButton::clicked, button, [this] { Gorrin::openFilePath(m_filePath); });
    return button;
}
