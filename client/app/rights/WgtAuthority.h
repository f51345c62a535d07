#pragma once

#include <QWidget>

class QLabel;
class QStackedWidget;
class QVBoxLayout;

// Replaces the video wall while the user has no right to watch video.
class WgtAuthority : public QWidget
{
    Q_OBJECT

public:
    enum State { NoPermission, NotValidYet, UnderReview };

    explicit WgtAuthority(QWidget *parent = nullptr);

public slots:
    // `strText` explains the state UnderReview.
    void setCurrentIndex(int index, QString strText = {});

signals:
    void signalLoadAuth(int type); // 1 for a video administrator, else 0
    void signalAuthorityChanged();

private:
    QVBoxLayout *addState(const char *name, const char *iconName);
    void apply();
    void refresh();

    QStackedWidget *const m_states;
    QLabel *const m_validTime;
    QLabel *const m_reviewText;
};
