#include "app/mainwindow/Orvane.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "widgets/FormParts.h"

#include <QLabel>
#include <QPushButton>

Orvane *g_pMainWindow = nullptr;
int g_loginProgress = 0;

// PLACEHOLDER: this whole file.
Orvane::Orvane(QWidget *parent) : QWidget(parent), m_account(form::named<QLabel>("lab_Account"))
{
    setObjectName("Orvane");
    resize(1120, 700);
    m_account->setTextFormat(Qt::PlainText);
    auto *signOutButton = form::named<QPushButton>("pBtn_Logout", tr("Sign out"));
    connect(signOutButton, &QPushButton::clicked, this, [this] { signOut({}); });

    auto *column = form::column(this, 12);
    column->setAlignment(Qt::AlignCenter);
    column->addWidget(m_account, 0, Qt::AlignCenter);
    column->addWidget(signOutButton, 0, Qt::AlignCenter);

    g_loginProgress = 100;
    emit QvDataCore::Instance()->signalLoginProgress(g_loginProgress);
}

void Orvane::completeSetup()
{
    connect(QvCore::Instance(), &QvCore::signalKickout, this,
            [this] { signOut(tr("Your session has ended. Please sign in again.")); });
}

void Orvane::slotBmsLoginSuccess(QString aParam, LOGIN_MODE_TYPE enLoginType)
{
    if (enLoginType == LOGIN_MODE_BMS)
        QvDataCore::Instance()->bmsUserLoginFinish(aParam.toStdString());
    m_account->setText(QvDataCore::Instance()->GetAccountName());
}

void Orvane::signOut(const QString &reason)
{
    hide();
    QvCore::Instance()->RequestLogout(false);
    emit QvCore::Instance()->signalShowLoginWiget(reason);
}
