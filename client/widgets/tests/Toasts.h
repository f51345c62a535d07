#pragma once

#include "widgets/notices/JxToastDlg.h"

#include <QApplication>
#include <QEvent>
#include <QStringList>

#include <utility>

// Keeps the texts of toasts, which a slow machine may close before a test looks.
class Toasts : public QObject
{
public:
    // With an owner, only those of this window.
    explicit Toasts(const QWidget *owner = nullptr) : m_owner(owner) { qApp->installEventFilter(this); }

    // Those shown since the last call.
    QStringList take() { return std::exchange(m_texts, {}); }

private:
    bool eventFilter(QObject *object, QEvent *event) override
    {
        auto *const toast = event->type() == QEvent::Show ? qobject_cast<JxToastDlg *>(object) : nullptr;
        if (toast && !event->spontaneous() && (!m_owner || m_owner->findChildren<JxToastDlg *>().contains(toast)))
            m_texts << toast->text();
        return false;
    }

    const QWidget *const m_owner;
    QStringList m_texts;
};
