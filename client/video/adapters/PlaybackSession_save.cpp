// Saving a period of the played recording to a file.

#include "PlaybackSession.h"

#include <QDir>

void PlaybackSession::save(const QString &file, qint64 start, qint64 end)
{
    request([=] {
        if (!m_player || !m_saveFile.isEmpty() || end <= start)
            return publish(&VideoPlayerListener::updateDownloadVideoStatus, true, QvStatus(PLAY_ERROR_GENERAL));

        SaveReports reports;
        reports.progress = [this, length = end - start](qint64 savedMs) {
            const int percent = int(std::min<qint64>(100, 100 * savedMs / length));
            request([this, percent] { publish(&VideoPlayerListener::updateDownloadProgress, percent); });
        };
        reports.end = [this](bool isSuccess) { request([this, isSuccess] { endSave(isSuccess); }); };

        m_saveFile = file;
        publishState([](PlayState &state) { state.controls.downloading = 1; });
        QDir().mkpath(QFileInfo(file).absolutePath());
        if (!controller()->startSave(file, start, end, reports))
            endSave(false);
    });
}

void PlaybackSession::endSave(bool isSuccess)
{
    const QString file = std::exchange(m_saveFile, {});
    if (file.isEmpty())
        return;
    controller()->stopSave();
    if (!isSuccess)
        QFile::remove(file);
    changeState([](PlayState &state) { state.controls.downloading = 0; });
    m_listeners->notify(&VideoPlayerListener::updateDownloadVideoStatus, true,
                        QvStatus(isSuccess ? 0 : PLAY_ERROR_GENERAL), m_windowIndex);
    if (isSuccess)
        m_listeners->notify(&VideoPlayerListener::openDownloadFile, file, m_windowIndex);
}
