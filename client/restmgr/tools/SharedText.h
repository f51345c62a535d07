#pragma once

#include <QMutex>
#include <QString>

// A text that some threads read while others write it. It is used like a QString.
class SharedText
{
public:
    SharedText() = default;
    SharedText(const SharedText &) = delete;
    SharedText &operator=(const SharedText &) = delete;

    SharedText &operator=(const QString &text)
    {
        const QMutexLocker lock(&m_mutex);
        m_text = text;
        return *this;
    }

    operator QString() const
    {
        const QMutexLocker lock(&m_mutex);
        return m_text;
    }

    bool isEmpty() const { return QString(*this).isEmpty(); }

private:
    mutable QMutex m_mutex; // guards m_text
    QString m_text;
};
