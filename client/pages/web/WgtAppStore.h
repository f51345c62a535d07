#pragma once

#include "widgets/notices/UnavailablePage.h"

#include <QMap>

// PLACEHOLDER: the application centre.
class WgtAppStore : public UnavailablePage
{
    Q_OBJECT

public:
    using UnavailablePage::UnavailablePage;

public slots:
    void onSuspectAlert(QMap<QString, QString> /*alarm*/, int /*type*/) {}

signals:
    void signalDownLoadFile(QString url, QString fileName);
    void signalRunJS(QString script);
};
