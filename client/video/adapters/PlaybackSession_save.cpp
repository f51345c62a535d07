// Saving a period of the played recording to a file.

#include "PlaybackSession.h"

#include <QDir>

namespace {

// The same period may have been saved before, and a save that fails removes its file.
QString unusedName(const QString &file)
{
    const QFileInfo wanted(file);
    QString name = file;
    for (int copy = 2; QFile::exists(name); ++copy)
        name = wanted.dir().filePath(wanted.completeBaseName() + QString(" (%1).").arg(copy) + wanted.suffix());
    return name;
}

} // namespace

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

        m_saveFile = unusedName(file);
        publishState([](PlayState &state) { state.controls.downloading = 1; });
        QDir().mkpath(QFileInfo(file).absolutePath());
        if (!controller()->startSave(m_saveFile, start, end, reports))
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
