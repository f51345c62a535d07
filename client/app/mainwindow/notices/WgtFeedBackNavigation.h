#pragma once

#include <QWidget>

class QMovie;
class QStackedWidget;

// The floating button that leads to the feedback page, until the user closes it for good.
class WgtFeedBackNavigation : public QWidget
{
    Q_OBJECT

public:
    explicit WgtFeedBackNavigation(QWidget *parent = nullptr);

    // Reads the state of the user who has signed in.
    void loadUserState();

    // Returns whether the stored state could be read.
    bool getShowState(bool &isClosed) const;

signals:
    void signalShowFeedbackWgt();

private:
    void playClosingAnimation();
    void onFrameChanged(int frame);
    void dismiss();

    QStackedWidget *const m_pages;
    QMovie *const m_closingAnimation;
    QString m_userId;
    bool m_isClosed = false;
    bool m_isStateRead = false;
};
