#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The video wall: puts cameras into its windows and drives live view and playback.
class VideoManager : public QObject, public Base::CSingleton<VideoManager>
{
    Q_OBJECT
};
