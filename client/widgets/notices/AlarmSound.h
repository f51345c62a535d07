#pragma once

#include <QString>

#include <memory>

class QSound;

// A sound file of the program's "Assets/sound" folder. Silent when the file or a sound device is missing.
class AlarmSound
{
public:
    explicit AlarmSound(const QString &fileName);
    ~AlarmSound();

    // Plays the file once, from its start.
    void play();
    void stop();

private:
    const QString m_path;
    std::unique_ptr<QSound> m_sound; // created at the first play(), since it connects to the sound server
};
