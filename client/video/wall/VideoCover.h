#pragma once

#include <QIcon>
#include <QTimer>
#include <QWidget>

class QPushButton;

// What a video window shows in place of the picture: a hint, a spinner, an error, or the end of a playback.
// It leaves out icon and text as the window gets small.
class VideoCover : public QWidget
{
    Q_OBJECT

public:
    enum Page { Idle, Loading, Error, Finished };

    explicit VideoCover(QWidget *parent);

    void setPage(Page page, const QString &text, bool offersRetry = false);
    Page page() const { return m_page; }
    QString text() const { return m_text; }

    // The height of the information bar that covers its top.
    void setTopInset(int inset);

signals:
    void signalRetry();

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *) override { arrange(); }
    void showEvent(QShowEvent *) override { updateSpinner(); }
    void hideEvent(QHideEvent *) override { m_spinTimer.stop(); }

private:
    void arrange();
    void updateSpinner();
    void paintSpinner(QPainter &painter) const;

    Page m_page = Idle;
    QString m_text;
    bool m_offersRetry = false;
    int m_topInset = 0;
    QIcon m_icon;
    QPushButton *m_retryButton;
    QTimer m_spinTimer;
    int m_spinAngle = 0;

    QFont m_textFont;
    QRect m_iconRect; // empty when there is no room
    QRect m_textRect;
};
