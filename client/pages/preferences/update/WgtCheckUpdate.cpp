/*
 * Builds a fixed-size page with a logo, a centred status text, the current version and one button.
 * The status reads as no update found until setStatus() replaces it, so a failed check must set
 * its own text.
 */
#include "pages/preferences/update/WgtCheckUpdate.h"

#include "widgets/frames/DialogCard.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

WgtCheckUpdate::WgtCheckUpdate(QWidget *parent)
    : QWidget(parent, Qt::FramelessWindowHint)
    , m_status(makeLabel("labelUpdateStatus", tr("Did not find update.")))
    , m_version(makeLabel("labelCurrVersion"))
{
    setFixedSize(617, 332);
    const DialogCard card(this, tr("检查更新"));
    m_status->setProperty("role", "status");
    m_status->setAlignment(Qt::AlignCenter);
    m_status->setWordWrap(true);

    card.body->addStretch();
    card.body->addWidget(makeImage("labelLogo", ":/Orvane/Assets/Image/logo/sys_logo.ico", {60, 60}), 0,
                         Qt::AlignHCenter);
    card.body->addWidget(m_status);
    card.body->addWidget(m_version, 0, Qt::AlignHCenter);
    card.body->addStretch();
    card.body->addWidget(makePrimaryButton("pBtnSure", tr("Sure"), {122, 36}), 0, Qt::AlignHCenter);
    // Slots are matched to children by object name, pBtnSure to on_pBtnSure_clicked(), so the
    // buttons must exist by now.
    QMetaObject::connectSlotsByName(this);
}

void WgtCheckUpdate::setCurrentVersion(const char *version)
{
    m_version->setText(tr("current version") + ": " + version);
}

void WgtCheckUpdate::setStatus(const QString &text)
{
    m_status->setText(text);
}
