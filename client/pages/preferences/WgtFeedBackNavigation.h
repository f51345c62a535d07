#pragma once

#include <QWidget>

// PLACEHOLDER: the floating tip that leads to the feedback page. This one counts as closed by the user.
class WgtFeedBackNavigation : public QWidget
{
    Q_OBJECT

public:
    using QWidget::QWidget;

    // Returns whether the stored state could be read.
    bool getShowState(bool &isClosed) const
    {
        isClosed = true;
        return true;
    }

signals:
    void signalShowFeedbackWgt();
};
