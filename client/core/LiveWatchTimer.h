#pragma once

#include <QElapsedTimer>

// Measures a run of live plays: from the first window that plays until the last one has stopped.
class LiveWatchTimer
{
public:
    // For every report of a window, before the two below.
    void notePlayingWindows(int count)
    {
        m_playingWindows = count;
        if (count == 1)
            m_totalMs = 0;
    }

    void notePlaying()
    {
        if (m_run.isValid())
            return;
        m_totalMs = 0;
        m_run.start();
    }

    // Returns the duration of the last run that has ended, or 0 while one goes on.
    qint64 noteStopped()
    {
        if (m_playingWindows == 0 && m_run.isValid()) {
            m_totalMs += m_run.elapsed();
            m_run.invalidate();
        }
        return m_totalMs;
    }

private:
    int m_playingWindows = 0;
    qint64 m_totalMs = 0;
    QElapsedTimer m_run;
};
