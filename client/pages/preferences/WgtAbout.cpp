#include "pages/preferences/WgtAbout.h"

#include "cloudapi/files/Machine.h"
#include "widgets/frames/DialogCard.h"

#include <PlatformOs/Folders.h>

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

WgtAbout::WgtAbout(QWidget *parent) : QWidget(parent, Qt::FramelessWindowHint)
{
    setFixedSize(354, 335);
    const DialogCard card(this, tr("关于"));
    connect(card.closeButton, &QPushButton::clicked, this, &WgtAbout::on_pBtnClose_clicked);

    // Read from the program's own file, so the box has no version number to keep up to date.
    const std::string version = qv::GetFileVersion(os::programFile());
    QLabel *copyright = makeLabel("label_3", tr("Copyright © Dorvik. All rights reserved."));
    copyright->setProperty("role", "hint");

    card.body->setSpacing(14);
    card.body->addStretch();
    for (QLabel *line : {makeImage("labelLogo", ":/Orvane/Assets/Image/logo.png", {60, 60}),
                         makeImage("label", ":/Orvane/Assets/Image/logo/ico_logo.png", {165, 24}),
                         makeLabel("lab_Version", tr("Version %1").arg(QString::fromStdString(version)))})
        card.body->addWidget(line, 0, Qt::AlignHCenter);
    card.body->addStretch();
    card.body->addWidget(copyright, 0, Qt::AlignHCenter);
}
