#pragma once

#include "video/toolbar/notices/SavedFileNotice.h"

#include <QFrame>

// The strip that says that a recording has been downloaded, or another file saved. Its owner places it.
class WgtDownloadAlreadySave : public QFrame, public SavedFileNotice
{
    Q_OBJECT

public:
    explicit WgtDownloadAlreadySave(QWidget *parent = nullptr, const QString &text = {});

    void showWithTimer();
};
