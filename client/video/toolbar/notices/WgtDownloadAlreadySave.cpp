/*
 * Shows a line of text with a button for opening the file, in a strip as wide as its text needs,
 * until the timer hides it.
 */
#include "WgtDownloadAlreadySave.h"

#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>

namespace {

constexpr auto styles = R"(
QFrame#WgtDownloadAlreadySave { background: #403E41; }
QLabel#lab_Desc { color: #FFFFFF; font-size: 12px; })";

} // namespace

WgtDownloadAlreadySave::WgtDownloadAlreadySave(QWidget *parent, const QString &text)
    : QFrame(parent), SavedFileNotice(this)
{
    setObjectName("WgtDownloadAlreadySave");
    setStyleSheet(styles);
    auto *label = form::named<QLabel>("lab_Desc", text.isEmpty() ? tr("Video saved to local album") : text);
    auto *row = form::row(this, 12, {16, 0, 16, 0});
    row->addWidget(label);
    row->addWidget(makeOpenButton(tr("Open")));
    // Applies the style sheet's font now; otherwise the text would be measured in another one.
    label->ensurePolished();
    // 100 is what surrounds the text: margins of 16 + 16, spacing of 12 and the button's 56.
    setFixedSize(label->fontMetrics().horizontalAdvance(label->text()) + 100, 48);
    hide();
}

void WgtDownloadAlreadySave::showWithTimer()
{
    show();
    m_hideTimer.start();
}
