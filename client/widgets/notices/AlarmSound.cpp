/*
 * Plays and stops one sound file, keeping the sound object for later calls once it has been
 * created.
 */
#include "widgets/notices/AlarmSound.h"

#include <QCoreApplication>
#include <QSound>

AlarmSound::AlarmSound(const QString &fileName)
    : m_path(QCoreApplication::applicationDirPath() + "/Assets/sound/" + fileName)
{
}

// Defined here because the unique_ptr needs the complete QSound to delete it.
AlarmSound::~AlarmSound() = default;

void AlarmSound::play()
{
    if (!m_sound)
        m_sound = std::make_unique<QSound>(m_path);
    m_sound->play();
}

void AlarmSound::stop()
{
    if (m_sound)
        m_sound->stop();
}
