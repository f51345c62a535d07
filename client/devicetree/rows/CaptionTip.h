#pragma once

#include <QElapsedTimer>
#include <QToolTip>

// The tool tip that follows the mouse along the captions of cards, at most five times a second.
class CaptionTip
{
public:
    // On every mouse move; `caption` is empty while the cursor is over none.
    void update(const QString &caption, QPoint screenPosition)
    {
        if (caption.isEmpty()) {
            QToolTip::hideText();
        } else if (!m_sinceShown.isValid() || m_sinceShown.hasExpired(intervalMs)) {
            QToolTip::showText(screenPosition, "<nobr>" + caption.toHtmlEscaped() + "</nobr>");
            m_sinceShown.start();
        }
    }

private:
    static constexpr int intervalMs = 200;

    QElapsedTimer m_sinceShown;
};
