#pragma once

#include <QLabel>

// A frameless label with white text and no background, for showing text over video.
class JxRollingText : public QLabel
{
    Q_OBJECT

public:
    explicit JxRollingText(QWidget *parent = nullptr);
};
