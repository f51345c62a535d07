#pragma once

#include <QPointer>
#include <QWidget>

// Keeps clicks and keys from a page for as long as this object exists, or until the session ends. Questions and notices
// that the page opens meanwhile can be answered.
class InputBlocker : public QObject
{
public:
    explicit InputBlocker(QWidget *page);

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    bool isOnPage(const QObject *receiver) const;

    const QPointer<QWidget> m_page;
};
