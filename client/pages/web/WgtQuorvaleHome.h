#pragma once

#include "widgets/notices/UnavailablePage.h"

#include <QJsonObject>

// PLACEHOLDER: the village home page.
class WgtQuorvaleHome : public UnavailablePage
{
    Q_OBJECT

public:
    using UnavailablePage::UnavailablePage;

    void LoadQuorlaneHome(const QString & /*url*/) {}
    void SetPendingApp(const QJsonObject &) {}

signals:
    void signalChangeToBigScreen();
    void signalOpenModelEdit(QJsonObject param);
};
