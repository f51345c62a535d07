#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// The names and pictures of the video wall.
class GlobalObj : public QObject, public Base::CSingleton<GlobalObj>
{
    Q_OBJECT
};
