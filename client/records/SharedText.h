#pragma once

#include <QString>

#include <mutex>

// A text that some threads read while others write it. It is used like a QString.
class SharedText
{
public:
    SharedText() = default;
    SharedText(const SharedText &) = delete;
    SharedText &operator=(const SharedText &) = delete;

    SharedText &operator=(const QString &text)
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_text = text;
        return *this;
    }

    operator QString() const
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        return m_text;
    }

    bool isEmpty() const { return QString(*this).isEmpty(); }

private:
    mutable std::mutex m_mutex; // guards m_text
    QString m_text;
};
